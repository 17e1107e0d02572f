#include "personnel/screens/career_history.h"
#include "controls/grid_view.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"

namespace {

constexpr EditColumn kHistoryColumns[] = {
    EditColumn{"pphTypeLook", "Událost", 190}.Picks("pph_cisId", "cis80", "cisPopis"),
    {"pphDate1", "Od"},
    {"pphDate2", "Do"},
    {"pphText", "Pracovní pozice", 180},
    {"pphHsCode", "Číslo HS", 80},
    {"pphHsName", "Středisko", 160},
    {"pphProfCode", "Č. profese", 80},
    {"pphProfName", "Profese", 160},
    EditColumn{"pphRPVDuvod_cisLook", "Způsob ukončení", 150}.Picks("pphRPVDuvod_cisID", "cis180", "cisPopis"),
    EditColumn{"pphPPVDruh_cisLook", "Druh PPV", 150}.Picks("pphPPVDruh_cisID", "cis140", "cisPopis"),
    EditColumn{"pphPPVDoba_cisLook", "Sjednaná doba", 130}.Picks("pphPPVDoba_cisID", "cis150", "cisPopis"),
    {"pphSalary", "Měsíční mzda"},
    EditColumn{"pphTarif", "Tarif"}.Format("0.00"),
    {"pphEmployer", "Zaměstnavatel", 170},
    EditColumn{"pph_kdaLook", "Číslo PPV", 80}.Picks("pph_kdaId", "employments", "kdaCisPrac"),
    {"pphDesc", "Poznámka", 170},
};

// Texts that can be taken over from another list: which one, and which of its fields go where
struct TakenText {
    const char *column, *keyField, *call;
    std::initializer_list<std::pair<const char*, const char*>> fields;
};
const TakenText kTakenTexts[] = {
    {"pphText", "pwpId", "_pwpId", {{"pphText", "pwpName"}}},
    {"pphHsName", "hsId", "_hsId", {{"pphHsCode", "hsCislo"}, {"pphHsName", "hsNazev"}}},
    {"pphProfName", "saaId", "_saaId", {{"pphProfCode", "saaProfCis"}, {"pphProfName", "saaProfNazev"}}},
};

}

TfrmEditList::Setup TfrmPerHistory::GetSetup() const { return {"History", "pHistory", "pphID", kHistoryColumns}; }

QString TfrmPerHistory::GetSQL() const
{
    QString visible = OfVisibleEmployments("pph_kdaId"); // the rows tell of pay
    if (!visible.isEmpty()) visible = " AND (pph_kdaId IS NULL OR 1=1" + visible + ')';
    return "SELECT * FROM pHistory WHERE pph_kdoId=" + KeyText(MasterValue("kdoId")) + visible + " ORDER BY pphDate1, pphID";
}

bool TfrmPerHistory::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    for (const TakenText& text : kTakenTexts) {
        if (!GetForms()->HasFormCallForField(text.call)) continue;
        TfwGridColumn& column = *FindItem(text.column);
        column.SetPropertiesClass("TfwButtonEditProperties");
        column.GetProperties().OnButtonClick = [this, &text, &column](CustomEdit&, int) {
            Guarded([&] { GetForms()->CallForm(*this, &column, true, text.keyField, text.call); });
        };
    }
    return true;
}

bool TfrmPerHistory::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    const auto* const column = dynamic_cast<TfwGridColumn*>(GetLookupColumn());
    const auto text = std::ranges::find_if(kTakenTexts, [&](const TakenText& one) { return column && column->FieldName() == one.column; });
    if (text == std::end(kTakenTexts)) return TfrmEditList::AcceptLookupValue(data, keyField, check);
    if (!Rows().IsEditing() && !Rows().Edit()) return false;
    for (const auto& [field, source] : text->fields) Rows().SetValue(field, data.GetFieldValue(source));
    return true;
}

void TfrmPerHistory::InitNewRow(DataSet& event)
{
    event.SetValue("pph_kdoId", MasterValue("kdoId"));
    event.SetValue("pphType", 0); // typed; a request leaves its kind
}

std::optional<QString> TfrmPerHistory::GetLookupFilter(const QString& column) const
{
    return column == "pph_kdaLook" ? "kda_kdoID=" + KeyText(MasterValue("kdoId")) : QString();
}

bool TfrmPerHistory::CheckBeforePost(DataSet& event)
{
    return event.State() != DataSetState::Insert || !event.Value("pph_cisId").IsNull()
        || Refuse(QStringLiteral("Položka %1 musí být vyplněna!").arg(FindItem("pphTypeLook")->DisplayCaption()), "pph_cisId");
}
