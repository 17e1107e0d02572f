#include "personnel/screens/competence_lists.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/db.h"
#include "payroll/registers/employment_rules.h"
#include "personnel/competence_orders.h"
#include "personnel/competences.h"

namespace {

constexpr EditColumn kPlanColumns[] = {
    Band("Zaměstnanec"),
    {"kdoOsCis", "Číslo", 50},
    {"kdoInternalName", "Příjmení a jméno, titul", 155},
    {"hsCislo", "HS", 40},
    {"pwpName", "Pracovní pozice", 125},
    Band("Způsobilost"),
    {"ZpKat", "Kategorie", 115},
    {"ZpTyp", "Typ", 75},
    {"Zpusob", "Způsobilost", 190},
    {"SpecUrov", "Specifikace / Úroveň", 130},
    {"Perioda", "Perioda", 75},
    Band("Plán"),
    {"DtPriste", "Dt.plánu", 80},
    {"CisObj", "Objednáno", 75},
    {"zpeDate1", "Ke dni", 80},
    {"zpeDate2", "Omezeno do", 85},
    {"CntHist", "Záznamů", 65},
    {"VazbaText", "Vazba", 75},
    {"BezPozadavku", "Bez požadavku", 95},
    Band("Mimoevidenční stav"),
    {"kdcDruhES", "MimoES", 130},
    {"kdcDatumOd", "Od", 80},
    {"kdcDatumDo", "Do", 80},
    Band("Pracovní poměr"),
    {"ppsName", "Status", 90},
    {"Kateg", "Kategorie", 110},
    {"kdaCisPrac", "Číslo PPV", 70},
    {"kdaDatVzPV", "Dt.vzniku PV", 90},
    {"kdaDatKonPV", "Dt.ukončení PV", 105},
};

constexpr EditColumn kOrderColumns[] = {
    {"zpoCisObj", "Číslo", 55},
    {"zpoKodObj", "Kód akce", 80},
    {"zpoNazev", "Název akce", 200},
    EditColumn{"Zpusob", "Způsobilost", 200}.Picks("zpoZpu_eitId", "nodes", "Nazev;ZpTyp;ZpKat"),
    EditColumn{"ZpTyp", "Typ způsobilosti", 110}.Picks("zpoZpu_eitId", "nodes", "ZpTyp").ReadOnly(),
    EditColumn{"SpecUrov", "Specifikace / Úroveň", 130}.Picks("zpoZpu_eitId", "nodes", "SpecUrov").ReadOnly(),
    EditColumn{"Perioda", "Perioda", 100}.Picks("zpoZpu_eitId", "nodes", "Perioda").ReadOnly(),
    EditColumn{"Pocet", "Účastníků", 70}.ReadOnly(),
    {"zpoDate1", "Termín od", 80},
    {"zpoDate2", "Termín do", 80},
    EditColumn{"TypDod", "Typ", 65}.Picks("zpoTypIntExt", "kinds", "Typ"),
    EditColumn{"Dodavatel", "Dodavatel", 150}.Picks("zpoDodavatelId", "suppliers", "dodNazev"),
    EditColumn{"ZpusOrg", "Organizace", 110}.Picks("zpoZpOrg_cisId", "cis1007", "cisPopis"),
    EditColumn{"zpoOsoba", "Školitel", 130}.Learns(),
    EditColumn{"zpoMisto", "Místo konání", 130}.Learns(),
    {"zpoDotaceHod", "Hod.dotace", 75},
    {"zpoCena1", "Přímé náklady", 95},
    {"zpoCena2", "Nepřímé náklady", 105},
    EditColumn{"ZkForma", "Forma zkoušky", 100}.Picks("zpoZkForma_cisId", "cis1019", "cisPopis"),
    EditColumn{"Zkouska", "Osvědčení", 100}.Picks("zpoZkouska_cisId", "cis1020", "cisPopis"),
    EditColumn{"TypOsEv", "TOE", 90}.Picks("zpoKOE_pinId", "documents", "pinName;pinCode"),
    {"zpoText1", "Text 1", 120},
    {"zpoText2", "Text 2", 120},
    {"zpoNote", "Popis", 160},
    {"zpoArchiv", "Archiv", 55},
};

constexpr EditColumn kParticipantColumns[] = {
    EditColumn{"Objednavka", "Obj.č.", 55}.Picks("zpo_zpoId", "orders", "zpoCisObj;zpoNazev"),
    EditColumn{"OsCisloLook", "Os.číslo", 70}.Picks("zpo_kdoId", "persons", "kdoOsCis;kdoInternalName"),
    EditColumn{"OsJmenoLook", "Přímení a jméno", 170}.Picks("zpo_kdoId", "persons", "kdoInternalName;kdoOsCis").Beside(),
    EditColumn{"Nazev", "Specifikace / Úroveň", 240}.Picks("zpoZpu_eitId", "competences", "Nazev"),
    EditColumn{"Stav", "Stav", 90}.ReadOnly(),
    EditColumn{"zpeDate1", "Ke dni", 80}.ReadOnly(),
    EditColumn{"ZkForma", "Forma zkoušky", 100}.Picks("zpeZkForma_cisId", "cis1019", "cisPopis"),
    EditColumn{"Zkouska", "Osvědčení", 100}.Picks("zpeZkouska_cisId", "cis1020", "cisPopis"),
    EditColumn{"zpeZnamka", "Známka", 60}.AtMost(99.99),
    {"pieDocNo", "KOE", 90},
    {"zpoZnamka", "Hodnocení školitele", 140},
    {"zpoText1", "Text 1", 110},
    {"zpoText2", "Text 2", 110},
    EditColumn{"kdcDruhES", "MimoES", 130}.ReadOnly(),
    EditColumn{"kdcDatumDo", "Do", 80}.ReadOnly(),
};

}

// The plan

EditedGrid::Setup CompetencePlanList::GetSetup() const { return {"Plan", "", "PlanKey", kPlanColumns}; }
QString CompetencePlanList::GetSQL() const { return CompetencePlanSQL(conditions); }

const TfwStyle* CompetencePlanList::StyleOf(int record, const TfwGridColumn& column) const
{
    if (column.FieldName() != "DtPriste") return nullptr;
    const Variant text = ValueAt(record, "FontColor"), back = ValueAt(record, "BackColor");
    if (text.IsNull() && back.IsNull()) return nullptr;
    const auto [style, isNew] = styles_.try_emplace({text.ToInt(-1), back.ToInt(-1)});
    if (isNew) {
        if (!text.IsNull()) style->second.TextColor = ColorFromValue(text);
        if (!back.IsNull()) style->second.Color = ColorFromValue(back);
    }
    return &style->second;
}

// Orders

EditedGrid::Setup CompetenceOrderList::GetSetup() const { return {"ObjMaster", "pZpusobObj", "zpoId", kOrderColumns}; }
QString CompetenceOrderList::GetSQL() const { return OrdersSQL(conditions); }

void CompetenceOrderList::MakeLists()
{
    AddList("nodes", OrderedNodesSQL(), "Uzel");
    AddList("kinds", "SELECT Typ FROM (VALUES ('Interní'), ('Externí')) T (Typ)", "Typ");
    AddList("suppliers", SuppliersSQL(), "dodId");
    AddList("documents", "SELECT pinId, pinCode, pinName FROM pInfo WHERE pin_picId=54 ORDER BY pinCode", "pinId");
}

Variant CompetenceOrderList::CurrentOrder() const
{
    return Rows().Active() && !Rows().IsEmpty() && Rows().State() != DataSetState::Insert ? Rows().Value("zpoId") : Variant();
}

// Whoever takes part was ordered for that competence.
FieldUse CompetenceOrderList::UseOf(const QString& field, int record) const
{
    return field == "zpoZpu_eitId" && ValueAt(record, "Pocet").ToInt() > 0 ? FieldUse::Shown : FieldUse::Edited;
}

std::optional<QString> CompetenceOrderList::GetLookupFilter(const QString& column) const
{
    if (column == "Zpusob") return QStringLiteral("JeVeStromu=1"); // placeholders have the names of what stands above them
    if (column != "Dodavatel") return QString();
    return QStringLiteral("dodTyp='%1'").arg(SupplierKind(Rows().Value("zpoTypIntExt")));
}

bool CompetenceOrderList::CheckBeforePost(DataSet& order)
{
    const QString fault = CompleteOrder(order);
    return fault.isEmpty() || Refuse(fault, "zpoZpu_eitId");
}

void CompetenceOrderList::RowSaved()
{
    EditedGrid::RowSaved();
    if (saved) saved();
}

QString CompetenceOrderList::WhyKept() const { return WhyOrderIsKept({KeyText(Rows().Value("zpoId"))}); }

// Who takes part

EditedGrid::Setup ParticipantList::GetSetup() const { return {"ObjDetail", "pZpusobObj", "zpoId", kParticipantColumns}; }
QString ParticipantList::GetSQL() const { return ParticipantsSQL(); }

void ParticipantList::MakeLists()
{
    AddList("orders", OrdersSQL({}), "zpoId");
    AddList("competences", CompetencesSQL(), "E3306Guid");
}

void ParticipantList::ShowOrders() { GetList("orders").Refresh(); }

bool ParticipantList::Takes(const Variant& competence) const
{
    const Variant node = orders_.ValueAt(orders_.CurrentRecord(), "zpoZpu_eitId");
    return GetDB().Exists("EntityItem WHERE eitID=@competence" + BelowNodeCondition("eitID", node), {{"competence", competence}});
}

FieldUse ParticipantList::UseOf(const QString& field, int record) const
{
    const bool isRecorded = !ValueAt(record, "zpeId").IsNull();
    if (field.startsWith("zpeZ")) return isRecorded ? FieldUse::Edited : FieldUse::Shown;
    if (field == "pieDocNo") return orders_.ValueAt(orders_.CurrentRecord(), "zpoKOE_pinId").IsNull() ? FieldUse::Shown : FieldUse::Edited;
    const bool saysWho = field == "zpo_kdoId" || field == "zpoZpu_eitId" || field == "zpo_zpoId";
    return saysWho && isRecorded ? FieldUse::Shown : FieldUse::Edited;
}

std::optional<QString> ParticipantList::GetLookupFilter(const QString& column) const
{
    const Variant node = orders_.ValueAt(orders_.CurrentRecord(), "zpoZpu_eitId");
    if (column == "Objednavka") return "zpoZpu_eitId=" + GetDB().FormatVariant(node);
    if (column == "Nazev") return "1=1" + BelowNodeCondition("E3306Guid", node);
    return QStringLiteral("ISNULL(kdo_ppsId,0)<>2");
}

bool ParticipantList::CheckBeforePost(DataSet& participant)
{
    QStringList missing;
    for (const auto& [field, caption] :
        {std::pair("zpo_zpoId", "Obj.č."), {"zpo_kdoId", "Přímení a jméno"}, {"zpoZpu_eitId", "Specifikace / Úroveň"}})
        if (participant.Value(field).IsEmpty()) missing.append(QString::fromUtf8(caption));
    if (!missing.isEmpty()) return Refuse(MissingValuesText(missing));
    const QString fault = CompleteParticipant(participant);
    return fault.isEmpty() || Refuse(fault);
}
