/*
 * Builds the queries on what competences people need and have, and answers a few direct questions
 * about them. The functions ending in SQL return text for the caller to run; the others ask the
 * database at once. Conditions of the caller are glued behind a WHERE, so each has to begin with "
 * AND" and may use the aliases of that query. Competences are compared by their lowest node
 * throughout, which LowestNode finds and ShownNode turns back into a node the tree shows.
 */
#include "personnel/competences.h"
#include "core/db.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/visible_people.h"

namespace {

// {today} is a day, so that what ends today still holds.
constexpr char kToday[] = "CONVERT(DATE, GETDATE())";

// The activities that ask for the competence on a day. Both checks read the same rows.
Variant AskRequirements(const char* what, const Variant& person, const Variant& competence, const Variant& day)
{
    // {what} becomes part of the text, so it takes only fixed expressions, while the values go as
    // parameters. The beginning of the employment isn't tested: rows of employments yet to begin
    // are what CountsFrom looks for. An employment that ends on @day itself no longer asks.
    return GetDB().Value(QStringLiteral("SELECT %1 FROM acvCinnOsobaGuid INNER JOIN EI2EI Z ON Z.e2eParent_eitID=CinnGuid AND "
                                        "Z.e2e_esuID=5307 WHERE kdoId=@person AND Z.e2e_eitID=@competence AND @day BETWEEN EIDtOd AND "
                                        "EIDtDo AND PPDtDo>@day")
                             .arg(QLatin1StringView(what)),
        {{"person", person}, {"competence", competence}, {"day", day}});
}

}

QString BelowNodeCondition(const char* column, const Variant& node, Nodes nodes)
{
    if (node.IsEmpty()) return {};
    const Variant kind = GetDB().Value("SELECT eit_entID FROM EntityItem WHERE eitID=@node", {{"node", node}});
    // A placeholder is looked for in the column of the lowest level, where records and
    // requirements name it.
    const int level = kind == entity::kPlaceholder ? entity::kLevel : int(kind.ToInt());
    // Answering no condition here would show everything instead of nothing.
    if (level < entity::kCompetenceGroup || level > entity::kLevel) return QStringLiteral(" AND 1=0"); // somebody has deleted it
    QStringList parts;
    // Lowest gives one part, All one for each level from the node down: for an entity 3304 those
    // are E3304Guid, E3305Guid and E3306Guid. The key is filled in last, since a later arg would
    // also search its text for markers.
    for (int shown = nodes == Nodes::All ? level : entity::kLevel; shown <= entity::kLevel; ++shown)
        parts.append(QStringLiteral("%1 IN (SELECT E%2Guid FROM acvZpusTreeGuid WHERE E%3Guid=%4)")
                         .arg(QLatin1StringView(column))
                         .arg(shown)
                         .arg(level)
                         .arg(GetDB().FormatVariant(node)));
    // Without the brackets the ORs would escape the conditions that stand before them.
    return " AND (" + parts.join(" OR ") + ')';
}

Variant LowestNode(const Variant& node)
{
    // An empty node is answered without a query.
    return node.IsEmpty() ? Variant() : GetDB().Value("SELECT dbo.acfGetE3306Guid(@node)", {{"node", node}});
}

// Climbs from the lowest node to the first that is no placeholder. A level placeholder below a
// real specification gives the specification; if that is a placeholder too, the competence.
Variant ShownNode(const Variant& lowest)
{
    return GetDB().Value("SELECT CASE WHEN L.eit_entID<>9002 THEN E3306Guid WHEN S.eit_entID<>9002 THEN E3305Guid ELSE E3304Guid END FROM "
                         "acvZpusTreeGuid INNER JOIN EntityItem L ON L.eitID=E3306Guid INNER JOIN EntityItem S ON S.eitID=E3305Guid WHERE "
                         "E3306Guid=@node",
        {{"node", lowest}});
}

QString CompetencesSQL()
{
    // Adding a null SpecUrov makes the whole ' / ' part null, so ISNULL drops the separator along
    // with it and Nazev is the bare Zpusob.
    return QStringLiteral("SELECT T.*, Zpusob+ISNULL(' / '+SpecUrov,'') AS Nazev, S.eitName AS Specifikace, L.eitName AS Uroven FROM "
                          "acvZpusTreeGuid T INNER JOIN EntityItem S ON "
                          "S.eitID=E3305Guid INNER JOIN EntityItem L ON L.eitID=E3306Guid ORDER BY ZpKat, ZpTyp, Zpusob, SpecUrov");
}

// Works from the inside out. R counts the days to DtPriste and to the end of an absence, D takes
// the later of the two as Day2End, and the outer query picks colours by it. The caller's
// conditions go into R, so that rows are dropped before the rest is worked out. PlanKey replaces a
// missing PP_kdaId by an empty text, otherwise the whole key would be null.
QString CompetencePlanSQL(const QString& conditions)
{
    // The first limit that fits wins, so D1 to D3 should rise. With 0, 30 and 60, a Day2End of -5
    // gets the first colour, 20 the second, 45 the third and 60 none. Without an absence Day2NowES
    // is null, the comparison fails and Day2Now is used. The settings are joined on 1=1 from the
    // left, so without any the plan still shows, just uncoloured.
    return "SELECT D.*, ZpusGuid+'/'+CONVERT(VARCHAR, kdoId)+'/'+ISNULL(CONVERT(VARCHAR, PP_kdaId), '') AS PlanKey, CASE Vazba WHEN 5327 "
           "THEN 'Osoba' WHEN 5310 THEN 'PrPoz' ELSE 'PrPoz(Sk)' END AS VazbaText, CASE WHEN Day2End<D1 "
           "THEN zpcFontColor1 WHEN Day2End<D2 THEN zpcFontColor2 WHEN Day2End<D3 THEN zpcFontColor3 END "
           "AS FontColor, CASE WHEN Day2End<D1 THEN zpcBackColor1 WHEN Day2End<D2 THEN zpcBackColor2 WHEN Day2End<D3 THEN zpcBackColor3 "
           "END AS BackColor FROM (SELECT R.*, CASE WHEN Day2NowES>Day2Now THEN Day2NowES ELSE Day2Now END AS Day2End FROM (SELECT "
           "P.kdoId, P.OsobaGuid, ZpusGuid, PP_kdaId, Vazba, PPDtDo, EIDtOd, EIDtDo, DtDnes, DtPriste, zpeStav, zpeDate1, zpeDate2, "
           "BezPozadavku, ZpKat, ZpTyp, Zpusob, SpecUrov, Perioda, kdoOsCis, kdoInternalName, ppsCode, ppsName, kdaCisPrac, kdaDatVzPV, "
           "kdaDatKonPV, hsCislo, hsNazev, pwpCode, pwpName, "
           "saaProfCis, saaProfNazev, Kateg, (SELECT MAX(H.zpoCisObj) FROM pZpusobObj U INNER JOIN pZpusobObj H ON H.zpoId=U.zpo_zpoId "
           "WHERE U.zpoKdo_eitId=OsobaGuid AND U.zpoZpu_eitId=ZpusGuid AND NOT EXISTS (SELECT * FROM pZpusobEvid WHERE "
           "zpe_zpoId=U.zpoId)) AS CisObj, (SELECT COUNT(*) FROM pZpusobEvid WHERE zpeKdo_eitId=OsobaGuid AND zpeZpu_eitId=ZpusGuid) AS "
           "CntHist, CASE WHEN DtPriste>PPDtDo THEN 'Konec PP' ELSE cisPopis END AS kdcDruhES, kdcDatumOd, kdcDatumDo, DATEDIFF(day, "
           "DtDnes, DtPriste) AS Day2Now, CASE WHEN kdcId>0 THEN DATEDIFF(day, DtDnes, dbo.acfGetNull2Date(kdcDatumDo, 1)) END AS "
           "Day2NowES FROM acvZpusobPlan P INNER JOIN kdOsoba O ON O.kdoId=P.kdoId LEFT JOIN pPersonStatus ON ppsId=kdo_ppsId LEFT JOIN "
           "acvPracPomIdent ON kdaId=PP_kdaId LEFT JOIN kdcKdZmeny ON kdcId=(SELECT MAX(kdcId) FROM kdcKdZmeny WHERE kdc_kdaId=PP_kdaId "
           "AND kdc_tcId=170 AND dbo.acfGetMaxDate(DtPriste, DtDnes) BETWEEN kdcDatumOd AND dbo.acfGetNull2Date(kdcDatumDo, 1)) LEFT "
           "JOIN cisCisel ON cisId=kdc_cisId WHERE 1=1"
        + conditions + VisibleEmploymentsCondition()
        + ") R) D LEFT JOIN (SELECT TOP 1 ISNULL(zpcPocetDnu1,0) AS D1, ISNULL(zpcPocetDnu2,0) AS D2, ISNULL(zpcPocetDnu3,0) AS D3, C.* "
          "FROM pZpusobConfig C ORDER BY zpcId) C ON 1=1";
}

// Vazba: what asks for the competence today. CisObj: the order that brought the record, "x" when it is gone.
QString CompetenceRecordsSQL(const QString& conditions)
{
    // When several activities ask, MAX picks the highest relation: 5308 together with 5310 gives
    // 'PrPoz'. Vazba is null when nothing asks today. LastEvid needs the alias E, which
    // kLatestRecord refers to. For DuplEvid a missing zpeDate3 counts as zpeDate1, so a record of
    // 1 May without an end equals one that ends on 1 May, and both are marked.
    return "SELECT E.*, kdo_ppsId, Status, hsCisloNazev, CASE (SELECT MAX(A.e2e_esuID) FROM acvCinnOsobaGuid A INNER JOIN EI2EI Z ON "
           "Z.e2eParent_eitID=CinnGuid AND Z.e2e_esuID=5307 WHERE A.kdoId=zpe_kdoId AND Z.e2e_eitID=zpeZpu_eitId AND "
        + QString(kToday) + " BETWEEN PPDtOd AND PPDtDo AND " + kToday + " BETWEEN EIDtOd AND EIDtDo AND " + kToday
        + " BETWEEN Z.e2eFrom AND Z.e2eTo) WHEN 5327 THEN 'Osoba' WHEN 5310 THEN 'PrPoz' WHEN 5308 THEN 'PrPoz(Sk)' END AS Vazba, "
          "CONVERT(BIT, CASE WHEN zpeId="
        + kLatestRecord
        + " THEN 1 ELSE 0 END) AS LastEvid, CASE WHEN zpe_zpoId>0 THEN ISNULL((SELECT CONVERT(VARCHAR(10), H.zpoCisObj) FROM pZpusobObj U "
          "INNER JOIN pZpusobObj H ON H.zpoId=U.zpo_zpoId WHERE U.zpoId=zpe_zpoId),'x') END AS CisObj, CONVERT(BIT, CASE WHEN EXISTS "
          "(SELECT * FROM pZpusobEvid D WHERE D.zpeKdo_eitId=E.zpeKdo_eitId AND D.zpeZpu_eitId=E.zpeZpu_eitId AND D.zpeDate1=E.zpeDate1 "
          "AND ISNULL(D.zpeDate3, D.zpeDate1)=ISNULL(E.zpeDate3, E.zpeDate1) AND D.zpeId<>E.zpeId) THEN 1 ELSE 0 END) AS DuplEvid FROM "
          "pZpusobEvid E INNER JOIN acvOsobaIdent ON kdoId=zpe_kdoId WHERE 1=1"
        + conditions + VisiblePersonsCondition();
}

QString RecordHistorySQL(const Variant& person, const Variant& competence)
{
    // Sorts by the same three columns as kLatestRecord; a change of one needs the other. A state
    // without a name in cisCisel shows its code. The values go in by a single arg call, so none of
    // them is searched for markers.
    return QStringLiteral("SELECT zpeId, ISNULL(cisPopis, zpeStav) AS Stav, zpeDate1, zpeDtAkce, zpeDate2, zpeDate3, zpeBezPozadavku, "
                          "zpeText1, zpeText2, zpeArchiv FROM pZpusobEvid INNER JOIN kdOsoba ON kdoId=zpe_kdoId LEFT JOIN cisCisel ON "
                          "cis_tcId=70 AND cisKod=zpeStav WHERE zpe_kdoId=%1 AND zpeZpu_eitId=%2%3 ORDER BY zpeDate1 DESC, zpeDate3 DESC, "
                          "zpeId DESC")
        .arg(GetDB().FormatVariant(person), GetDB().FormatVariant(competence), VisiblePersonsCondition());
}

bool IsCompetenceAsked(const Variant& person, const Variant& competence, const Variant& day)
{
    return AskRequirements("COUNT(*)", person, competence, day).ToInt() > 0;
}

Variant CountsFrom(const Variant& person, const Variant& competence, const Variant& day)
{
    // Employments that have already begun give null, which MIN skips. For 10 March, an employment
    // from 1 April whose activity dates already cover that day gives 1 April; if all have begun,
    // or none asks, the answer is null.
    return AskRequirements("MIN(CASE WHEN PPDtOd>@day THEN PPDtOd END)", person, competence, day);
}
