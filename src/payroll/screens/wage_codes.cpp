/*
 * Shows the wage codes of mdkodZVP in one grid under seven tabs and lets the user edit the cells
 * that the row itself permits. The chosen tab, kept in tab_, decides the rows through GetSQL, the
 * columns through ShowTab, and also what can be edited, greyed or picked. ChooseTab changes it
 * once pending edits are settled, then lays out the columns and reads the rows again. The shared
 * list "wageCodes" is refreshed when the screen is left or closed, so that other screens get the
 * changes.
 */
#include "payroll/screens/wage_codes.h"
#include "controls/check_box.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "controls/page_control.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/wage_code_rules.h"
#include "shell/guard.h"
#include <QBoxLayout>

namespace {

// By the letters of the tabs on which a column stands.
enum WageCodeTab { kMonthly, kSickness, kDeductions, kAdditions, kBenefits, kOutput, kAccounting };
// One entry for each tab, in the order of WageCodeTab and kTabLetters. The same index reads all
// three, so a tab has to be added or moved in each of them. A null condition drops the whole
// WHERE, so that tab also lists codes whose mdkodKl_Zobraz isn't 1.
constexpr struct {
    const char *caption, *condition;
} kWageCodeTabs[] = {
    {"Měsíční data", "mdkodKl_Ucto=0 AND mdkodTyp=1"},
    {"Nemocenské dávky", "mdkodKl_Ucto=0 AND mdkodTyp=2"},
    {"Srážky ze mzdy", "mdkodKl_Ucto=0 AND mdkodTyp=3"},
    {"Přípočty", "mdkodKl_Ucto=0 AND mdkodTyp=4"},
    {"Nezdaněné benefity", "mdkodKl_Ucto=0 AND mdkodTyp=5"},
    {"Výstupní kódy", "(mdkodKl_Ucto=1 OR mdkodTyp=9)"},
    {"Zúčtování (pam703)", nullptr},
};
constexpr char kTabLetters[] = "MNSPBVZ";

constexpr char kMethod[] = "VypocetLook", kTaxation[] = "ZpusZdanLook", kFund[] = "FondLook", kInUse[] = "mdkodPlati";

constexpr EditColumn kWageCodeColumns[] = {
    Band("Položka"),
    {kInUse, "Použít"},
    {"mdkodKod", "Kód"},
    {"mdkodNazev", "Název", 250},
    EditColumn{"mdkodId", "Sys", 50}.ReadOnly(),
    {"mdkodTrid", "Pořadí", 60},
    Band(""),
    EditColumn{"KDM", "SMS", 45}.ReadOnly(),
    EditColumn{kFund, "Fond", 130}.Picks("mdkodFond_cisId", "cis120", "cisPopis"),
    Band(""),
    EditColumn{kMethod, "Výpočet", 170}.Picks("mdkodVypocet_cisId", "cis280", "cisKodPopis"),
    {"mdkodProcVyp", "%,sazba", 60},
    Band(""),
    {"mdkodKl_zakazka", "Zakázka", 60},
    Band("Zápočet pro"),
    {"mdkodPrumPu", "Průměr", 55},
    EditColumn{"ZuctLook", "- rozpočítat", 120}.Picks("mdkodZuct_cisId", "cis290", "cisKodPopis"),
    {"mdkodKontoPd", "Konto PD", 70},
    EditColumn{"mdkodSysDoplMinMzda", "Min.mzda", 70}.ReadOnly(),
    {"mdkodPodily", "Podíly", 50},
    {"mdkodExekuce", "Exekuce", 64},
    {"mdkodVzp", "Zdravotní pojištění", 126},
    {"mdkodSoz", "Sociální pojištění", 114},
    EditColumn{kTaxation, "Daň", 180}.Picks("mdkod_zpzId", "taxations", "zpzNazev"),
    Band(""),
    {"mdkodKl_odes", "Odesílat", 60},
    {"mdkodKl_vyp", "Zdanit nad limit", 95},
    Band("Platnost"),
    {"mdkodPlatnostOd", "od"},
    {"mdkodPlatnostDo", "do"},
    EditColumn{"Plati", "Platí", 86}.ReadOnly(),
    Band("Zúčtování (pam703)"),
    EditColumn{"tucRadek", "Pořadí", 60}.ReadOnly(),
    EditColumn{"tucNazev", "Text", 250}.ReadOnly(),
    EditColumn{"tucPlatnostOd", "Platnost od"}.ReadOnly(),
    EditColumn{"tucPlatnostDo", "Platnost do"}.ReadOnly(),
};

// The tabs on which a column stands; one that isn't here stands on all.
struct ColumnPlaces {
    const char *field, *tabs;
};
// "MPB", for instance, puts the taxation on the monthly, additions and benefits tabs. Each field
// has to be among kWageCodeColumns too, because ShowTab uses the column it finds without a check.
constexpr ColumnPlaces kColumnPlaces[] = {
    {kInUse, "MNSPB"},
    {"mdkodTrid", "MV"}, // and only at some customers
    {"KDM", "M"},
    {kFund, "M"},
    {kMethod, "MS"},
    {"mdkodProcVyp", "MS"},
    {"mdkodKl_zakazka", "M"},
    {"mdkodPrumPu", "M"},
    {"ZuctLook", "M"},
    {"mdkodKontoPd", "M"},
    {"mdkodSysDoplMinMzda", "MNP"},
    {"mdkodPodily", "M"},
    {"mdkodExekuce", "MN"},
    {"mdkodVzp", "MP"},
    {"mdkodSoz", "MP"},
    {kTaxation, "MPB"},
    {"mdkodKl_odes", "S"},
    {"mdkodKl_vyp", ""},
    {"tucRadek", "Z"},
    {"tucNazev", "Z"},
    {"tucPlatnostOd", "Z"},
    {"tucPlatnostDo", "Z"},
};
constexpr const char* kFlags[] = {"mdkodKl_zakazka", "mdkodKl_odes", "mdkodKl_vyp"}; // stored as numbers
constexpr const char* kSystemFields[] = {"KDM", "mdkodId", "mdkodSysDoplMinMzda"};

const TfwStyle kLockedCell{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

bool IsSystemField(const QString& field) { return std::ranges::find(kSystemFields, field) != std::end(kSystemFields); }

}

bool TfrmMdkod::InitForm(const TfwParams& params)
{
    // Paired with the call with false in FormClosing.
    UpdateWageCodeVisibility(true);
    if (!TfrmEditList::InitForm(params)) return false;
    // Adding and deleting are shut off at each way in: the grid's options, the data set's own
    // insert at the end, and the toolbar, where the actions are hidden here and kept disabled by
    // UpdateActionStates.
    View().OptionsData.Appending = false;
    View().OptionsData.Inserting = false;
    View().OptionsData.Deleting = false;
    Rows().BeforeInsertLast = [](DataSet&) { return false; };
    for (const char* flag : kFlags) {
        FindItem(flag)->SetPropertiesClass("TfwCheckBoxProperties");
        // A null in these number fields is to look like a plain unticked box, not like a third
        // state.
        dynamic_cast<TfwCheckBoxProperties&>(FindItem(flag)->GetProperties()).NullStyle = NullStyle::Unchecked;
    }
    for (const char* name : {"actNew", "actDelete"}) ToolBar().GetAction(name).SetVisible(false);

    tbcTyp_ = new TfwTabControl(&Client());
    tbcTyp_->setObjectName("tbcTyp");
    QStringList captions;
    for (const auto& tab : kWageCodeTabs) captions.append(QString::fromUtf8(tab.caption));
    tbcTyp_->SetTabs(captions);
    // Set after SetTabs, so that filling the tabs can't reach ChooseTab.
    tbcTyp_->OnChange = [this](TfwTabControl& tabs) { Guarded([&] { ChooseTab(tabs.TabIndex()); }); };
    // Place 0 puts the tabs above the grid. The cast throws if the client area has no box layout.
    dynamic_cast<QBoxLayout&>(*Client().layout()).insertWidget(0, tbcTyp_);
    return true;
}

void TfrmMdkod::FormClosing()
{
    TfrmEditList::FormClosing();
    // The order matters: the base class closes first, then the codes are brought into line, and
    // the shared list is read last so that it holds the outcome.
    AlignWageCodeFamilies();
    UpdateWageCodeVisibility(false);
    ShdGlob().Lists().Refresh("wageCodes");
}

void TfrmMdkod::RefreshForm()
{
    TfrmEditList::RefreshForm();
    ShowPeriod();
}

void TfrmMdkod::ActiveChanged(bool active)
{
    TfrmEditList::ActiveChanged(active);
    if (!active) ShdGlob().Lists().Refresh("wageCodes");
}

void TfrmMdkod::ActionNotify(const QString& name, const std::any& data)
{
    TfrmEditList::ActionNotify(name, data);
    if (name != "can_AfterLocalize") return;
    // ChooseTab returns at once while tab_ is already 0, so the columns have to be laid out by the
    // call below.
    tbcTyp_->SetTabIndex(0);
    ShowTab(); // stored captions and layouts know nothing of tabs
}

void TfrmMdkod::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // Has to follow the base class, which sets the states of the toolbar's actions and could
    // enable these two again.
    for (const char* name : {"actNew", "actDelete"}) ToolBar().GetAction(name).SetEnabled(false);
}

// Tabs

void TfrmMdkod::ChooseTab(int index)
{
    // Also ends the round trip when the line below puts the old tab back and the control reports
    // that as a change.
    if (index == tab_) return;
    // tab_ still names the old tab here, so the pending row is checked by the rules under which it
    // was edited. If it can't be settled, the control returns to that tab.
    if (!CheckPendingChanges(true)) return tbcTyp_->SetTabIndex(tab_);
    const CursorGuard cursor(CursorKind::Hourglass);
    // Set before the next two calls, since both the layout and the query read it.
    tab_ = index;
    ShowTab();
    RefreshFromMaster();
}

void TfrmMdkod::ShowTab()
{
    for (const ColumnPlaces& column : kColumnPlaces) {
        const bool isHere = QLatin1StringView(column.tabs).contains(QLatin1Char(kTabLetters[tab_]));
        FindItem(column.field)->SetVisible(isHere && (qstrcmp(column.field, "mdkodTrid") != 0 || ShdGlob().Customer().sortsWageCodes));
    }
    // Done after the columns, because a band shows only if at least one of its columns does;
    // otherwise an empty heading would remain.
    for (int i = 0; i < View().Bands.Count(); ++i) {
        const std::vector<TfwGridColumn*> columns = View().Bands.Items(i).Columns();
        View().Bands.Items(i).Visible = std::ranges::any_of(columns, [](const TfwGridColumn* column) { return column->Visible(); });
    }
    // On the deductions tab the full stop key empties the method; 0 takes that key away on the
    // others.
    FindItem(kMethod)->GetProperties().ClearKey = tab_ == kDeductions ? int(Qt::Key_Period) : 0;
    ShowPeriod();
}

// The caption names the period for which GetSQL works out "Plati", so it is set again at each
// refresh.
void TfrmMdkod::ShowPeriod() { FindItem("Plati")->Caption = QStringLiteral("pro %1").arg(ShdGlob().CurrentPeriod().obdId); }

// Rows

TfrmEditList::Setup TfrmMdkod::GetSetup() const { return {"Mdkod", "mdkodZVP", "mdkodId", kWageCodeColumns}; }

void TfrmMdkod::MakeLists()
{
    AddList("cis280", CodeListSQL(280, "cisKod"), "cisId");
    AddList("cis290", CodeListSQL(290, "cisKod"), "cisId");
    AddList("taxations", "SELECT zpzId, zpzNazev FROM cisZpusZdan ORDER BY zpzNazev", "zpzId");
}

QString TfrmMdkod::GetSQL() const
{
    const char* const condition = kWageCodeTabs[tab_].condition;
    // The left join keeps codes without an accounting row; their tuc columns are null. On the
    // sickness tab %2 becomes " WHERE mdkodKl_Zobraz=1 AND mdkodKl_Ucto=0 AND mdkodTyp=2". The
    // condition for output codes needs its own brackets, or its OR would let in codes that aren't
    // to be shown.
    return QStringLiteral("SELECT M.*, CONVERT(BIT, CASE WHEN mdkodKl_KDM>0 THEN 1 ELSE 0 END) AS KDM, CONVERT(BIT, "
                          "dbo.acfPlati4Obdobi(mdkodPlatnostOd, mdkodPlatnostDo, %1)) AS Plati, tucRadek, tucNazev, tucPlatnostOd, "
                          "tucPlatnostDo FROM mdkodZVP M LEFT JOIN tzucMezd ON tucRadek=mdkod_tucId%2 ORDER BY mdkodId")
        .arg(ShdGlob().CurrentPeriod().obdId)
        .arg(condition ? QStringLiteral(" WHERE mdkodKl_Zobraz=1 AND ") + condition : QString());
}

bool TfrmMdkod::CanBeSwitched(int record) const
{
    // A code in use can be switched off at any time. One that isn't can be switched on only if the
    // current period lies within its validity, the first and last period included.
    if (ValueAt(record, kInUse).ToBool()) return true;
    const int now = ShdGlob().CurrentPeriod().obdId;
    return DateToObdobi(ValueAt(record, "mdkodPlatnostOd"), kFirstObdobi) <= now
        && now <= DateToObdobi(ValueAt(record, "mdkodPlatnostDo"), kLastObdobi);
}

FieldUse TfrmMdkod::UseOf(const QString& field, int record) const
{
    const auto editedIf = [](bool free) { return free ? FieldUse::Edited : FieldUse::Shown; };
    // The accounting tab is for reading only, whatever the row permits.
    if (tab_ == kAccounting || IsSystemField(field)) return FieldUse::Shown;
    if (field == kInUse) return editedIf(CanBeSwitched(record));
    if (field == "mdkodKl_odes") return editedIf(!IsPaidOutAsUsual(int(ValueAt(record, "mdkodId").ToInt())));
    // The right is the name of another field in the same row, whose value opens or locks this one.
    // Null means that the field depends on no such right.
    const char* const right = GetWageCodeRight(field);
    return editedIf(!right || ValueAt(record, right).ToBool());
}

const TfwStyle* TfrmMdkod::StyleOf(int record, const TfwGridColumn& column) const
{
    if (tab_ == kOutput) return nullptr;
    const Field* const shown = column.GetField();
    // Rights belong to the stored field, not to the column that shows its text: VypocetLook is
    // judged by mdkodVypocet_cisId.
    const QString field = shown && shown->Kind() == FieldKind::Lookup ? shown->KeyFields : column.FieldName();
    const char* const right = GetWageCodeRight(field);
    // Follows the conditions in UseOf, so that cells look locked where they are; change the two
    // together.
    const bool isLocked = IsSystemField(field) || (right && !ValueAt(record, right).ToBool())
        || (field == "mdkodKl_odes" && IsPaidOutAsUsual(int(ValueAt(record, "mdkodId").ToInt())));
    return isLocked ? &kLockedCell : nullptr;
}

std::optional<QString> TfrmMdkod::GetLookupFilter(const QString& column) const
{
    if (column == kFund) return QStringLiteral("cisNumKod BETWEEN 1 AND 4");
    if (column == kTaxation && tab_ == kAdditions) return QStringLiteral("zpzId<2");
    if (column == kTaxation && tab_ == kBenefits) return QStringLiteral("zpzId IN (50,51,52)");
    if (column != kMethod) return QString();
    QStringList methods;
    // Each piece goes through toInt, so that only numbers get into the condition: "3,7" gives
    // cisNumKod IN (3,7), and a piece that isn't a number counts as 0. An empty list sets no
    // condition.
    for (const QString& method : ValueAt(CurrentRecord(), "mdkodVypocetFilter").ToText().split(',', Qt::SkipEmptyParts))
        methods.append(QString::number(method.toInt()));
    return methods.isEmpty() ? QString() : QStringLiteral("cisNumKod IN (%1)").arg(methods.join(','));
}
