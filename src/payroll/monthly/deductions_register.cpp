/*
 * Shows the deductions and additions of one wage code for all persons and lets many be entered,
 * deleted or copied together. The user picks a group, which fills the list of codes, and then a
 * code, which LoadDeductionCode turns into rows, lookup lists and columns. The member code_ drives
 * nearly everything: the queries, the visible columns, the filters and the actions; 0 means that
 * no code is chosen. Before the rows change, the pending one has to be posted, or the choice goes
 * back to what it was.
 */
#include "payroll/monthly/deductions_register.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/db.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/deductions.h"
#include "payroll/registers/people_rows.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/wage_code_inputs.h"
#include "payroll/screens/deductions.h"
#include "payroll/screens/select_people.h"
#include "shell/guard.h"
#include "shell/main_form.h"

namespace codes = payroll::codes;

namespace {

constexpr char kAdvanceOrders[] = "HpuZal", kOrdersAction[] = "actPlatebniPrikaz", kAccountsAction[] = "actUcty4Zalohy";

// Four amount and date columns have no caption here, because SetDeductionColumns names them
// according to the code. The hidden lookups at the end aren't for the user: UseOf and
// ApplyRowRules read the code numbers from them.
constexpr EditColumn kRegisterColumns[] = {
    Band("Zaměstnanec"),
    EditColumn{"kdoOsCis", "Os. číslo", 65}.ReadOnly(),
    EditColumn{"kdaCisPrac", "Číslo PPV", 65}.ReadOnly(),
    EditColumn{"kdoInternalName", "Jméno", 160}.ReadOnly(),
    Band("Středisko"),
    EditColumn{"hsCislo", "Číslo", 55}.ReadOnly(),
    EditColumn{"hsNazev", "Název", 110}.ReadOnly(),
    Band("Platnost"),
    {"kdsDatZac", "od", 80},
    {"kdsDatKonec", "do", 80},
    {"kdsNesrazet", "nesrážet", 90},
    Band("Údaje pro výpočet"),
    EditColumn{"ZvPrispLook", "způsob výpočtu", 120}.Picks("kdsZvPrisp_cisId", "cis350", "cisPopis"),
    {"kdsDatDoruc", "", 100},
    {"kdsDluh", "dluh", 100},
    {"kdsPocet", "", 60},
    {"kdsSplatka", "", 100},
    {"kdsSplatkaM", "", 120},
    Band("Způsob odeslání"),
    EditColumn{"ZpusOdesLook", "způsob", 120}.Picks("kdsZpOdes_cisId", "cis340", "cisPopis"),
    {"kdsNeodesilat", "neodesílat", 75},
    Band("Příjemce"),
    EditColumn{"SubjPrijLook", "příjemce", 140}.Picks("kds_subId", "payees", "subZkracNazev;subNazev"),
    EditColumn{"SubjHromPlLook", "hromadně", 70}.Picks("kds_subId", "payees", "subHromPl").ReadOnly(),
    Band("Individuální platba"),
    {"kdsPoplatek", "poplatek", 65},
    EditColumn{"UcetLook", "účet příjemce", 175}.Picks("kds_cucId", "ownAccounts", "Ucet"),
    EditColumn{"AdresaLook", "adresa příjemce", 180}.Picks("kds_adrId", "ownAddresses", "Adresa"),
    Band("Identifikace / popis"),
    {"kdsEvidCis1", "EČ1(ČS/VS)", 100},
    {"kdsEvidCis2", "EČ2(RČ/SS)", 100},
    {"kdsDoklad", "doklad", 100},
    {"kdsNote", "poznámka", 140},
    EditColumn{"kdsCisloDavky", "dávka", 60}.ReadOnly(),
    EditColumn{"kdsId", ""}.Hidden(),
    EditColumn{"kds_kdoId", ""}.Hidden(),
    EditColumn{"kds_mdkodId", ""}.Hidden(),
    EditColumn{"ZvPrispNumKodLook", ""}.Picks("kdsZvPrisp_cisId", "cis350", "cisNumKod").Hidden(),
    EditColumn{"ZpOdKodLook", ""}.Picks("kdsZpOdes_cisId", "cis340", "cisNumKod").Hidden(),
    EditColumn{"SubjNumKodLook", ""}.Picks("kds_subId", "payees", "cisNumKod").Hidden(),
};

// These are the columns that depend on the wage code. A column returned by ColumnsOfAddition or
// ColumnsOfDeduction has an effect only if it is listed here too.
constexpr const char* kDecidedColumns[] = {"kdsNesrazet", "ZvPrispLook", "kdsDatDoruc", "kdsDluh", "kdsPocet", "kdsSplatka", "kdsSplatkaM",
    "ZpusOdesLook", "kdsNeodesilat", "SubjPrijLook", "SubjHromPlLook", "kdsPoplatek", "UcetLook", "AdresaLook"};

bool IsAdvance(int code) { return code == codes::kStandingAdvance || code == codes::kCashAdvance; }

using Columns = std::vector<std::pair<QString, QString>>; // those that a code shows, with their captions; empty: the usual one

// A standing addition has an amount or a percentage, what another payer leaves the debtor two amounts.
Columns ColumnsOfAddition(int code)
{
    if (codes::kForeignInsurance.Has(code)) return {{"kdsPocet", "%"}};
    if (!codes::kProtectedElsewhere.Has(code)) return {{"kdsSplatka", "Kč"}};
    return {{"kdsSplatka", "uplatněno(stálá)"}, {"kdsSplatkaM", "uplatněno(+/-)"}};
}

// Flags of the wage code decide which columns appear, and the code sets decide how they are
// called. In the chains of captions the first match wins, so the special kinds have to stand
// before the general text.
Columns ColumnsOfDeduction(int code, const std::function<bool(const char*)>& takes)
{
    const bool isAdvance = codes::kAdvances.Has(code), isContribution = codes::kContributions.Has(code);
    const bool isLifeInsurance = code == codes::kToLifeInsuranceMonthly, isPerMille = codes::kPerMille.Has(code);
    Columns columns;
    const auto add = [&](bool isShown, const char* column, const char* caption) {
        if (isShown) columns.emplace_back(column, QString::fromUtf8(caption));
    };
    // No flag stands behind this column: it is shown for all codes but the advances. Contributions
    // and life insurance are granted rather than deducted, hence the other word.
    add(!isAdvance, "kdsNesrazet", isContribution || isLifeInsurance ? "neposkytovat" : "nesrážet");
    add(takes("mdkodKl_zvprisp"), "ZvPrispLook", "");
    add(takes("mdkodKl_doruc"), "kdsDatDoruc", codes::kContracts.Has(code) ? "dt.uzavření smlouvy" : "dt.1.doručení");
    add(takes("mdkodKl_dluh"), "kdsDluh", "");
    add(takes("mdkodKl_hod"), "kdsPocet", "Pocet");
    add(takes("mdkodKl_splatka"), "kdsSplatka",
        isContribution                        ? "přísp(max)"
            : isLifeInsurance                 ? "přísp(stálý)"
            : code == codes::kStandingAdvance ? "stálá"
            : isPerMille                      ? "srážka v ‰"
                                              : "stálá srážka");
    // An ordinary code that also takes the standing amount uses this one as its correction, "+/-
    // stálá srážka". A code with only this flag, or one in per mille, uses it as a single
    // deduction, "jednorázová srážka".
    add(takes("mdkodKl_splatkam"), "kdsSplatkaM",
        isContribution                                ? "přísp(min)"
            : isLifeInsurance                         ? "přísp(+/-)"
            : code == codes::kStandingAdvance         ? "+/- stálá"
            : code == codes::kCashAdvance             ? "Kč"
            : takes("mdkodKl_splatka") && !isPerMille ? "+/- stálá srážka"
                                                      : "jednorázová srážka");
    return columns;
}

}

TfrmSrazky::~TfrmSrazky()
{
    // The members codes_ and srcCodes_ are destroyed before Qt deletes the child widgets, so the
    // lookup has to go first.
    delete cboKod_; // it reads the codes
}

TfrmEditList::Setup TfrmSrazky::GetSetup() const
{
    return {.name = "Srazky", .table = "kdSrazky", .keyField = "kdsId", .columns = kRegisterColumns};
}

// The base class may ask for the SQL before BuildChoice has made the check box. The null pointer
// then counts as ticked, which is also how the box starts.
QString TfrmSrazky::GetSQL() const { return DeductionsOfCodeSQL(code_, !ckbNeukoncene_ || ckbNeukoncene_->EditValue().ToBool()); }

// The accounts and addresses start with "0" in place of persons. ReadAccounts puts in the people
// of the code once one is chosen.
void TfrmSrazky::MakeLists()
{
    AddList("payees", kDeductionPayeesSQL, "subId");
    AddList("ownAccounts", DeductionAccountsSQL("0"), "cucId");
    AddList("ownAddresses", DeductionAddressesSQL("0"), "adrId");
}

// Narrows both lists to people who have a deduction of code_, so the code has to be set before the
// call. It is repeated wherever rows or accounts may have been added or removed.
void TfrmSrazky::ReadAccounts()
{
    const QString people = PeopleWithDeductionSQL(code_);
    for (const auto& [name, sql] :
        {std::pair("ownAccounts", DeductionAccountsSQL(people)), {"ownAddresses", DeductionAddressesSQL(people)}}) {
        GetList(name).SetSQL(sql);
        GetList(name).Refresh();
    }
}

bool TfrmSrazky::InitForm(const TfwParams& params)
{
    ShdGlob().Lists().Refresh("wageCodes"); // somebody may have changed what they take
    // BuildChoice below takes the names of the groups from here.
    groups_ = ReadDeductionGroups();
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().SetAutoCreateUpdateUser({}, {}, "kdsZmeKdo", "kdsZmeKdy");
    View().OptionsSelection.MultiSelect = true;
    View().OptionsView.Footer = true;
    View().DataController.SetSummary(FindItem("kdoInternalName")->Data(), SummaryKind::Count, false);
    // The choices come before SetDeductionColumns, which shows or hides the copy button made
    // there.
    BuildChoice();
    PostOnLeaving();
    SetDeductionColumns();
    return true;
}

// Above the list: a group of wage codes, and the code.
void TfrmSrazky::BuildChoice()
{
    // The condition 1=0 returns no codes but still opens the list with its fields, so the lookup
    // can be bound before a group is chosen.
    codes_ = std::make_unique<TfwDataSet>(EnteredWageCodesSQL("1=0"), TfwDataSetOptions{.keyField = "mdkodId", .editable = false});
    codes_->Refresh();
    srcCodes_.SetDataSet(&codes_->GetDataSet());
    QStringList names;
    for (const DeductionGroup& group : groups_) names.append(QString::fromUtf8(group.name));

    // The source ignores the name it is asked for, since the lookup of codes is the only choice
    // here that needs one.
    ChoiceBar bar(Client(), [this](const QString&) { return &srcCodes_; });
    cboSkupina_ = bar.Add("Skupina", Choice("cboSkupina", {}, names), 210);
    cboKod_ = bar.Add("Mzdová složka", Lookup("cboKod", {}, "codes", "mdkodId", "KodNazev"), 420);
    ckbNeukoncene_ = bar.Add("", Check("ckbNeukoncene", QStringLiteral("Nezobrazovat ukončené")), 180);
    btnKopie_ = new TfwButton(QStringLiteral("Kopie řádku"), &Client());
    btnKopie_->setObjectName("btnKopie");
    connect(btnKopie_, &QPushButton::clicked, this, [this] { Guarded([this] { CopyPensionRows(); }); });
    bar.Add(*btnKopie_);
    bar.Finish();

    // The tick is set before the handlers are attached, so the starting value causes no reading.
    ckbNeukoncene_->SetEditValue(true);
    cboSkupina_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { SelectDeductionGroup(); }); };
    cboKod_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChooseCode(); }); };
    ckbNeukoncene_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) {
        Guarded([this] {
            if (CheckPendingChanges(false)) ReadAgain();
        });
    };
}

void TfrmSrazky::DoAfterShow()
{
    TfrmEditList::DoAfterShow();
    // A negative group means that none has been chosen yet, and the user has to begin there.
    if (group_ < 0) cboSkupina_->Input()->setFocus();
}

// Which rows. A row that can't be posted keeps the code that it belongs to.

void TfrmSrazky::SelectDeductionGroup()
{
    // The index in the box is also the index in groups_, because BuildChoice adds the names in
    // that order.
    const int chosen = dynamic_cast<TfwCustomComboBox&>(*cboSkupina_).ItemIndex();
    if (chosen == group_ || chosen < 0) return;
    // The former group is put back, or an empty value if there was none. If this triggers the
    // handler again, the test above ends it at once.
    if (!CheckPendingChanges(false)) {
        cboSkupina_->SetEditValue(group_ < 0 ? Variant() : Variant(QString::fromUtf8(groups_[size_t(group_)].name)));
        return;
    }
    group_ = chosen;
    const QStringList& codesOfGroup = groups_[size_t(chosen)].codes;
    codes_->Close();
    // A group without codes gets "0", because an empty IN () isn't valid SQL. Codes 11 and 12 give
    // "mdkodId IN (11,12)".
    codes_->SetSQL(EnteredWageCodesSQL("mdkodId IN (" + (codesOfGroup.isEmpty() ? "0" : codesOfGroup.join(',')) + ')'));
    codes_->Refresh();
    cboKod_->Clear();
    // This runs even when the code was already 0, because the message in the empty grid has to
    // change from asking for a group to asking for a wage code.
    LoadDeductionCode(0);
}

// As with the groups, a row that can't be posted puts the former code back, and the rows stay.
void TfrmSrazky::ChooseCode()
{
    const int chosen = int(cboKod_->EditValue().ToInt());
    if (chosen == code_) return;
    if (CheckPendingChanges(false))
        LoadDeductionCode(chosen);
    else
        cboKod_->SetEditValue(code_);
}

// The order matters: the queries read code_, the rows look up their accounts in lists that have to
// be filled before them, and the columns come after the rows because ApplyRowRules reads the
// current one.
void TfrmSrazky::LoadDeductionCode(int code)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    code_ = code;
    ReadAccounts();
    RefreshFromMaster();
    SetDeductionColumns();
    UpdateToolbar();
}

// For the same code with other data or another filter. The columns depend on the code, so they
// needn't be set again.
void TfrmSrazky::ReadAgain()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    ReadAccounts();
    Read();
    UpdateToolbar();
}

// Collects the columns that the code uses with their captions, hides the remaining ones of
// kDecidedColumns, and then adjusts the bands and the copy button.
void TfrmSrazky::SetDeductionColumns()
{
    DataSet& wageCodes = ShdGlob().Lists().Get("wageCodes").GetDataSet();
    const auto takes = [&](const char* flag) { return wageCodes.LookupValue("mdkodId", {code_}, flag).ToBool(); };
    const auto showBandOf = [&](const char* column, bool shown) {
        if (TfwGridBand* const band = FindItem(column)->Band()) band->Visible = shown;
    };
    // A code of 0, or one missing from the shared list, isn't known: the amounts, the dispatch
    // columns and their bands are hidden, and the grid asks for a choice instead.
    const bool isKnown = !wageCodes.LookupValue("mdkodId", {code_}, "mdkodId").IsNull(), isPayOut = code_ == codes::kPayOut;
    const bool isSent = isKnown && takes("mdkodKl_odes");

    View().MissingChoice = isKnown ? QString()
        : group_ < 0               ? QStringLiteral("Vyberte skupinu.")
                                   : QStringLiteral("Vyberte mzdovou složku.");
    Columns columns;
    // The first group, index 0, is treated as additions, so the order in which ReadDeductionGroups
    // returns the groups matters. Codes in kProtectedElsewhere take the same columns in whichever
    // group they are. The final payment has nothing to calculate and shows only how it is sent.
    if (isKnown && !isPayOut)
        columns = codes::kProtectedElsewhere.Has(code_) || group_ == 0 ? ColumnsOfAddition(code_) : ColumnsOfDeduction(code_, takes);
    if (isSent) {
        for (const char* column : {"ZpusOdesLook", "kdsNeodesilat", "SubjPrijLook", "SubjHromPlLook", "UcetLook", "AdresaLook"})
            columns.emplace_back(column, QString());
        if (!isPayOut) columns.emplace_back("kdsPoplatek", QString());
    }
    for (const char* column : kDecidedColumns) {
        const auto shown = std::ranges::find(columns, column, &Columns::value_type::first);
        HideColumns({column}, shown == columns.end());
        // An empty caption leaves the present one alone. A column whose name varies therefore
        // needs a caption each time it is shown, or it would keep that of the previous code.
        if (shown != columns.end() && !shown->second.isEmpty()) FindItem(column)->Caption = shown->second;
    }
    // A band is reached through one of its columns, even a hidden one. It is switched separately,
    // so that no empty heading remains above columns that are gone.
    showBandOf("kdsSplatka", isKnown && !isPayOut);
    if (TfwGridBand* const amounts = FindItem("kdsSplatka")->Band())
        amounts->Caption = codes::kAdvances.Has(code_) ? QStringLiteral("Záloha") : QStringLiteral("Údaje pro výpočet");
    for (const char* column : {"ZpusOdesLook", "SubjPrijLook", "UcetLook"}) showBandOf(column, isSent);
    showBandOf("kdsEvidCis1", isKnown);
    // The copy makes sense only where GetCodeForRisk knows a target code; 0 means that there is
    // none.
    btnKopie_->setVisible(GetCodeForRisk(code_) != 0);
    // This comes last, since it may replace captions that the loop has just set.
    ApplyRowRules();
}

// What a row takes

FieldUse TfrmSrazky::UseOf(const QString& field, int record) const
{
    // The dispatch method and the kind of payee are taken from the given record, so two rows of
    // the same code can differ in the payment details they allow.
    const auto number = [&](const char* lookup) { return int(ValueAt(record, lookup).ToInt()); };
    return KeepsPaymentDetail(field, number("ZpOdKodLook"), number("SubjNumKodLook")) ? FieldUse::Edited : FieldUse::None;
}

// Under this code the captions depend on the calculation method of the current row and not only on
// the code, so they have to be set again when another row or method becomes current.
void TfrmSrazky::ApplyRowRules()
{
    if (code_ != codes::kInsolvency) return;
    const DeductionCaptions captions = CaptionsOf({.code = code_, .method = int(ValueAt(CurrentRecord(), "ZvPrispNumKodLook").ToInt())});
    FindItem("kdsSplatka")->Caption = QString::fromUtf8(captions.monthly);
    FindItem("kdsSplatkaM")->Caption = QString::fromUtf8(captions.once);
}

// The lists hold the accounts and addresses of all people with the code, so the choice is narrowed
// to the person of the row: for person 17 the condition is "sub_kdoId=17". Methods and dispatches
// depend on the code, and other columns get an empty condition.
std::optional<QString> TfrmSrazky::GetLookupFilter(const QString& column) const
{
    if (column == "ZvPrispLook") return MethodsOfCode(code_);
    if (column == "ZpusOdesLook") return DispatchesOfCode(code_);
    if (column == "UcetLook" || column == "AdresaLook") return "sub_kdoId=" + KeyText(ValueAt(CurrentRecord(), "kds_kdoId"));
    return QString();
}

bool TfrmSrazky::CheckBeforePost(DataSet& deduction)
{
    // Set at each post, before the check, so a notice about a former account belongs to this row
    // and not to one posted earlier.
    Rows().Notice = TellOfFormerAccount(deduction);
    return KontrolaSrazky(deduction, Rows().Refusal);
}

// The argument makes no difference here: a pending row is posted in each case, and false tells the
// caller to stay where it is.
bool TfrmSrazky::CheckPendingChanges(bool) { return PostPending(); }

bool TfrmSrazky::PrepareCalledForm(FormCall& call)
{
    // The payment orders started by OpenAdvanceOrders get the current code as KODZAL. Other calls
    // are first tried as a payee of the row's person and then left to the base class.
    if (call.fieldName == QLatin1StringView(kAdvanceOrders)) {
        call.handler.SetMasterValue("KODZAL", code_);
        call.handled = true;
        return true;
    }
    return PrepareOwnPayee(call, Rows().Value("kds_kdoId")) || TfrmEditList::PrepareCalledForm(call);
}

bool TfrmSrazky::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    ReadAccounts(); // it may be a new one
    return TfrmEditList::AcceptLookupValue(data, keyField, check);
}

// Many rows at once

void TfrmSrazky::AddDeductionRows()
{
    if (code_ == 0 || !CheckPendingChanges(false)) return;
    const QStringList chosen = ChoosePeople(ReceiversSQL());
    if (chosen.isEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const int first = EnterDeductions(code_, chosen);
    // The people just added now count among those with the code, so their accounts have to be in
    // the lists before the user types into the rows.
    ReadAccounts();
    TypeIntoNew(first);
}

// Fewer than two selected rows are left to the base class. After a joint deletion the accounts are
// read again too, because some people may no longer have the code.
void TfrmSrazky::DeleteRecord()
{
    if (View().DataController.SelectedCount() < 2) return TfrmEditList::DeleteRecord();
    if (!ConfirmDeleteSelected() || !CheckPendingChanges(false)) return;
    DeleteDeductions(SelectedKeys());
    ReadAgain();
}

// With a lost connection the empty rows are passed over, as counting them needs the database and
// the form could otherwise not be closed.
bool TfrmSrazky::CloseQuery() { return TfrmEditList::CloseQuery() && (GetMainFormIntf()->IsConnectionLost() || MayLeaveEmptyRows()); }

// Yes deletes the empty rows and leaves, No keeps them and leaves, and any other answer keeps the
// form open. The question is left out without a code, for the final payment, in a read-only list
// and when the count is 0.
bool TfrmSrazky::MayLeaveEmptyRows()
{
    if (code_ == 0 || code_ == codes::kPayOut || !IsEditable()) return true;
    const int empty = CountEmptyDeductions(code_);
    if (empty == 0) return true;
    const DialogResult answer =
        FwMessageDlg(FillText("Zrušit prázdné řádky (%d)?", {empty}), DialogType::Confirmation, mbYes | mbNo | mbAbort);
    if (answer == DialogResult::Yes) DeleteEmptyDeductions(code_);
    return answer == DialogResult::Yes || answer == DialogResult::No;
}

void TfrmSrazky::CopyFinalPaymentAccounts()
{
    // The copy works from keys, so what was typed into the current row has to be stored first.
    if (!CheckPendingChanges(false)) return;
    CopyPayOutAccounts(SelectedKeys());
    ReadAgain();
}

void TfrmSrazky::OpenAdvanceOrders()
{
    if (!CheckPendingChanges(false)) return;
    // Without an advance sent to an account there is nothing to order, so the user gets a message
    // instead of an empty screen. PrepareCalledForm adds the code to the call.
    if (HasAdvancesToAccounts(code_))
        GetForms()->CallForm(*this, nullptr, false, {}, kAdvanceOrders);
    else
        FwMessageDlg(QStringLiteral("Žádná záloha na účet"), DialogType::Information);
}

// Copies the selected rows to the code that GetCodeForRisk pairs with the current one. The list
// isn't read again afterwards, because the copies belong to the target code and not to the one
// shown.
void TfrmSrazky::CopyPensionRows()
{
    if (!CheckPendingChanges(false)) return;
    const int target = GetCodeForRisk(code_);
    const QStringList rows = SelectedKeys();
    if (rows.isEmpty()) {
        FwMessageDlg(QStringLiteral("Není vybrán žádný záznam"), DialogType::Information);
        return;
    }
    if (FwMessageDlg(FillText("Kopie %d do %d?", {code_, target}), DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    const int copied = CopyContributions(rows, target);
    // The number reported is what CopyContributions returned, not the size of the selection.
    FwMessageDlg(FillText("Zkopírováno %d záznamů pod kód %d", {copied, target}), DialogType::Information);
}

// Actions

void TfrmSrazky::ActionNotify(const QString& name, const std::any& data)
{
    TfrmEditList::ActionNotify(name, data);
    massUpdate_.ActionNotify(name, GetMainGrid());
    if (name == kAccountsAction) CopyFinalPaymentAccounts();
    if (name == kOrdersAction) OpenAdvanceOrders();
    // The captions that depend on the code are set once more after this notice, so that they
    // prevail over the general ones.
    if (name == "can_AfterLocalize") SetDeductionColumns();
}

void TfrmSrazky::UpdateActionStates()
{
    // The base class goes first, as the lines below override its states.
    TfrmEditList::UpdateActionStates();
    const bool isLocked = ToolBar().IsReadOnly();
    ToolBar().GetNewAction().SetEnabled(code_ != 0 && !isLocked);
    // Without a code there is no row to save, cancel or delete, whatever the base class has
    // decided.
    if (code_ == 0)
        for (const char* action : {"actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
    for (const char* action : {kOrdersAction, kAccountsAction}) ToolBar().GetAction(action).SetVisible(true);
    ToolBar().GetAction(kOrdersAction).SetEnabled(IsAdvance(code_));
    // Filling in accounts changes rows, so it needs an unlocked form and a selection. The orders
    // above need only an advance code and stay available in a locked form.
    ToolBar().GetAction(kAccountsAction).SetEnabled(IsAdvance(code_) && !isLocked && View().DataController.SelectedCount() > 0);
}
