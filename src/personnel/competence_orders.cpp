/*
 * Reads and writes orders of competences and their participants, which share one table: an order
 * has a null zpo_zpoId, a participant has the order's zpoId there. The first part lists orders,
 * nodes and suppliers, and completes, copies or protects an order. The second finds candidates,
 * adds them and checks a participant whom somebody edits. Functions that return a text give the
 * reason for a refusal, and an empty text lets the caller go on. People are filtered by
 * VisiblePersonsCondition where they are listed, added or checked.
 */
#include "personnel/competence_orders.h"
#include "core/app.h"
#include "core/db.h"
#include "payroll/registers/references.h"
#include "payroll/registers/visible_people.h"
#include "personnel/competences.h"

namespace {

// In brackets, so that it can stand as a column of the SELECT in CopyOrder as well as alone in
// CompleteOrder. With 41 as the highest number it gives 42, in an empty table 1; participants are
// added without a number and MAX passes over them.
constexpr char kNextNumber[] = "(SELECT ISNULL(MAX(zpoCisObj),0)+1 FROM pZpusobObj)";

}

QString OrdersSQL(const QString& conditions)
{
    return "SELECT H.*, (SELECT COUNT(*) FROM pZpusobObj U WHERE U.zpo_zpoId=H.zpoId) AS Pocet FROM pZpusobObj H WHERE H.zpo_zpoId IS NULL"
        + conditions + " ORDER BY zpoCisObj DESC, zpoId DESC";
}

// Each participant has to stay one row, so the joined record, change of employment and document
// are each picked by MAX of their key. Without a record the state is 'Objednáno'; with one it is
// the text from cisCisel, or the bare zpeStav where that has none. The kind of employment is the
// one valid on the order's zpoDate1 in the primary employment, not today's.
QString ParticipantsSQL()
{
    return "SELECT U.*, zpeId, zpeDate1, zpeStav, zpeZkForma_cisId, zpeZkouska_cisId, zpeZnamka, CASE WHEN zpeId IS NULL THEN 'Objednáno' "
           "ELSE ISNULL(S.cisPopis, zpeStav) END AS Stav, A.cisPopis AS kdcDruhES, kdcDatumDo, pieID, pie_pinId, pie_kdoId, pieDocNo FROM "
           "pZpusobObj U INNER JOIN pZpusobObj H ON H.zpoId=U.zpo_zpoId LEFT JOIN pZpusobEvid ON zpeId=(SELECT MAX(zpeId) FROM pZpusobEvid "
           "WHERE zpe_zpoId=U.zpoId) LEFT JOIN cisCisel S ON S.cis_tcId=70 AND S.cisKod=zpeStav LEFT JOIN kdcKdZmeny ON kdcId=(SELECT "
           "MAX(kdcId) FROM kdcKdZmeny INNER JOIN kdaPracPom ON kdaId=kdc_kdaId AND kdaPrimarniPP=1 WHERE kda_kdoId=U.zpo_kdoId AND "
           "kdc_tcId=170 AND H.zpoDate1 BETWEEN kdcDatumOd AND dbo.acfGetNull2Date(kdcDatumDo, 1)) LEFT JOIN cisCisel A ON "
           "A.cisId=kdc_cisId LEFT JOIN pInfo2Entity ON pieID=(SELECT MAX(pieID) FROM pInfo2Entity WHERE pie_pinId=H.zpoKOE_pinId AND "
           "pie_kdoId=U.zpo_kdoId) WHERE U.zpo_kdoId IN (SELECT kdoId FROM kdOsoba WHERE 1=1"
        + VisiblePersonsCondition() + ") ORDER BY zpoId";
}

// The view has a row for each lowest node, so the nodes above repeat in it; UNION merges the equal
// rows. Each branch fills the names down to its own level and leaves the deeper ones null, and
// Nazev takes the deepest that is there: a row with only ZpKat and ZpTyp is called by its ZpTyp.
// Levels that a path lacks have a null Uzel and drop out in the join to EntityItem.
QString OrderedNodesSQL()
{
    return QStringLiteral(
        "SELECT N.*, ISNULL(SpecUrov, ISNULL(Zpusob, ISNULL(ZpTyp, ZpKat))) AS Nazev, CONVERT(BIT, CASE WHEN eit_entID<9002 THEN 1 ELSE 0 "
        "END) AS JeVeStromu FROM (SELECT E3306Guid AS Uzel, ZpKat, ZpTyp, Zpusob, SpecUrov, Perioda FROM acvZpusTreeGuid UNION SELECT "
        "E3305Guid, ZpKat, ZpTyp, Zpusob, eitName, Perioda FROM acvZpusTreeGuid INNER JOIN EntityItem ON eitID=E3305Guid AND "
        "eit_entID=3305 UNION SELECT E3304Guid, ZpKat, ZpTyp, Zpusob, NULL, Perioda FROM acvZpusTreeGuid UNION SELECT E3303Guid, ZpKat, "
        "ZpTyp, NULL, NULL, NULL FROM acvZpusTreeGuid UNION SELECT E3302Guid, ZpKat, NULL, NULL, NULL, NULL FROM acvZpusTreeGuid UNION "
        "SELECT eitID, eitName, NULL, NULL, NULL, NULL FROM EntityItem WHERE eit_entID=3301) N INNER JOIN EntityItem ON eitID=Uzel ORDER "
        "BY ZpKat, ZpTyp, Zpusob, SpecUrov");
}

// Both halves must keep the same order of columns, as the names come from the first. The >''
// leaves out suppliers whose key is null or empty, since an order couldn't refer to them.
// Organisations have no dates here, so Plati is 1 for them.
QString SuppliersSQL()
{
    return QStringLiteral(
        "SELECT 'I' AS dodTyp, hsEntityID AS dodId, hsId AS IntId, hsCislo+' - '+hsNazev AS dodNazev, hsDatumOd AS dodOd, "
        "hsDatumDo AS dodDo, CONVERT(BIT, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN dbo.acfGetNull2Date(hsDatumOd, 0) "
        "AND dbo.acfGetNull2Date(hsDatumDo, 1) THEN 1 ELSE 0 END) AS Plati FROM cisStred WHERE hsEntityID>'' UNION ALL "
        "SELECT 'E', sub_pperId, subId, subZkracNazev, NULL, NULL, 1 FROM cisSubject WHERE sub_tsId=1003 AND sub_pperId>'' "
        "ORDER BY dodTyp, dodNazev");
}

// Orders

QString CompleteOrder(DataSet& order)
{
    if (order.Value("zpoZpu_eitId").IsEmpty()) return QStringLiteral("Není uvedena způsobilost");
    // Participants carry a competence of their own, which would no longer belong to the order if
    // its node changed. A new order can't have participants yet and skips the query.
    if (order.State() != DataSetState::Insert && order.FieldByName("zpoZpu_eitId").IsChanged()
        && !WhyOrderIsKept({order.Value("zpoId").ToText()}).isEmpty())
        return QStringLiteral("Objednávka už má účastníky, způsobilost nelze změnit.");
    if (order.Value("zpoNazev").ToText().trimmed().isEmpty()) order.SetValue("zpoNazev", order.Value("Zpusob"));
    // Only an empty number is filled in; one that was typed stays.
    if (order.Value("zpoCisObj").IsNull()) order.SetValue("zpoCisObj", GetDB().Value("SELECT " + QString(kNextNumber)));
    return {};
}

QChar SupplierKind(const Variant& orderKind) { return orderKind.ToText().trimmed().startsWith('I', Qt::CaseInsensitive) ? 'I' : 'E'; }

QString WhyOrderIsKept(const QStringList& orders)
{
    // The test for an empty list comes first because IN () isn't valid SQL. The keys go into the
    // text as they are, so they must be numbers.
    const bool hasPeople = !orders.isEmpty() && GetDB().Exists("pZpusobObj WHERE zpo_zpoId IN (" + orders.join(',') + ')');
    return hasPeople ? QString::fromUtf8(kIsReferenced) : QString();
}

// The copy gets the next number, today's stamp and the current user. Dates of the order, such as
// zpoDate1, aren't among the columns and have to be filled in again. If the order is gone, the
// SELECT has no row and nothing is inserted.
void CopyOrder(const Variant& order)
{
    GetDB().RunInTransaction([&] {
        GetDB().Run(
            "INSERT INTO pZpusobObj (zpoCisObj, zpoNazev, zpoZpu_eitId, zpoTypIntExt, zpoZpOrg_cisId, zpoDodavatelId, zpoKOE_pinId, "
            "zpoOsoba, zpoMisto, zpoZkForma_cisId, zpoZkouska_cisId, zpoNote, zpoWhoCreated, zpoWhenCreated) SELECT "
                + QString(kNextNumber)
                + ", zpoNazev, zpoZpu_eitId, zpoTypIntExt, zpoZpOrg_cisId, zpoDodavatelId, zpoKOE_pinId, zpoOsoba, zpoMisto, "
                  "zpoZkForma_cisId, zpoZkouska_cisId, zpoNote, LEFT(@user,50), GETDATE() FROM pZpusobObj WHERE zpoId=@order",
            {{"user", GetApp().GetUserName()}, {"order", order}});
        return true;
    });
}

// People

namespace {

// `person` is the name of the column as the outer query knows it. Each participant must have a
// zpo_kdoId: with a single null among them, NOT IN would hold for nobody and the list would be
// empty.
QString NotInOrder(const Variant& order, const char* person)
{
    return QStringLiteral(" AND %1 NOT IN (SELECT zpo_kdoId FROM pZpusobObj WHERE zpo_zpoId=%2)")
        .arg(QLatin1StringView(person))
        .arg(order.ToInt());
}

}

QString OrderCandidatesSQL(const Variant& order, const QString& planConditions)
{
    const Variant node = GetDB().Value("SELECT zpoZpu_eitId FROM pZpusobObj WHERE zpoId=@order", {{"order", order}});
    // The plan's query has to call its table P, which is the alias used here for kdoId.
    return CompetencePlanSQL(planConditions + BelowNodeCondition("ZpusGuid", node) + NotInOrder(order, "P.kdoId"));
}

// A person without kdo_ppsId counts as 0 and stays in the list; a plain <>2 would drop him.
QString FreeCandidatesSQL(const Variant& order)
{
    return "SELECT kdoId, kdoOsCis, kdoInternalName, Kateg, hsCislo, Status AS ppsName, kdaDatVZPV, kdaDatKonPV FROM acvOsobaIdent WHERE "
           "ISNULL(kdo_ppsId,0)<>2"
        + NotInOrder(order, "kdoId") + VisiblePersonsCondition() + " ORDER BY kdoInternalName";
}

// Each INSERT joins one order with one person, so it writes one row or none: none if either is
// gone, the person isn't visible, or he is there with the same competence. With another competence
// the same person can be added again.
void AddParticipants(const Variant& order, const std::vector<Participant>& participants)
{
    GetDB().RunInTransaction([&] {
        for (const Participant& one : participants)
            GetDB().Run("INSERT INTO pZpusobObj (zpo_zpoId, zpo_kdoId, zpoKdo_eitId, zpoZpu_eitId, zpoWhoCreated, zpoWhenCreated) SELECT "
                        "zpoId, kdoId, kdoEntityID, @competence, LEFT(@user,50), GETDATE() FROM pZpusobObj H CROSS JOIN kdOsoba WHERE "
                        "H.zpoId=@order AND kdoId=@person AND NOT EXISTS (SELECT * FROM pZpusobObj WHERE zpo_zpoId=@order AND "
                        "zpo_kdoId=@person AND zpoZpu_eitId=@competence)"
                    + VisiblePersonsCondition(),
                {{"order", order}, {"person", one.person}, {"competence", one.competence}, {"user", GetApp().GetUserName()}});
        return true;
    });
}

QString CompleteParticipant(DataSet& participant)
{
    const Variant person = participant.Value("zpo_kdoId");
    // Somebody outside the user's people gives null here and is refused just like one who doesn't
    // exist.
    const Variant entity =
        GetDB().Value("SELECT kdoEntityID FROM kdOsoba WHERE kdoId=@person" + VisiblePersonsCondition(), {{"person", person}});
    if (entity.IsNull()) return QStringLiteral("Osoba nebyla nalezena.");
    // zpoId<>@own keeps the row from being taken for its own duplicate.
    const bool isTwice =
        GetDB().Exists("pZpusobObj WHERE zpo_zpoId=@order AND zpo_kdoId=@person AND zpoZpu_eitId=@competence AND zpoId<>@own",
            {{"order", participant.Value("zpo_zpoId")}, {"person", person}, {"competence", participant.Value("zpoZpu_eitId")},
                {"own", participant.Value("zpoId")}});
    if (isTwice) return QStringLiteral("Osoba je už v objednávce.");
    // When another person was chosen, his entity key has to follow zpo_kdoId.
    if (!(participant.Value("zpoKdo_eitId") == entity)) participant.SetValue("zpoKdo_eitId", entity);

    Field& document = participant.FieldByName("pieDocNo");
    if (!document.IsChanged()) return {};
    // A document number can't be erased from here: a blank brings the old one back.
    if (document.AsString().trimmed().isEmpty()) {
        document.SetValue(document.OldValue());
    } else if (participant.Value("pieID").IsNull()) {
        // There is no document yet, so the new one gets its person and kind. ParticipantsSQL looks
        // it up by these two; without them it wouldn't appear at the participant.
        participant.SetValue("pie_kdoId", person);
        participant.SetValue("pie_pinId",
            GetDB().Value("SELECT zpoKOE_pinId FROM pZpusobObj WHERE zpoId=@order", {{"order", participant.Value("zpo_zpoId")}}));
    }
    return {};
}
