/*
 * Builds and runs a screen with two pages: on one a month's accounting entries are assembled and
 * exported, on the other the definitions behind the posting are edited. The lists are members of
 * the form; the main toolbar follows the upper list of the page in front, and a list below has a
 * toolbar of its own. The chosen month is copied to both entry lists and also answers the queries
 * that ask for it by name. Changing page, refreshing or picking rows first settles pending
 * changes, and once entries have been read the counts that enable the buttons are taken again.
 */
#include "exports/screens/accounting.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/db.h"
#include "exports/accounting_entries.h"
#include "exports/accounting_interface.h"
#include "exports/export.h"
#include "exports/screens/parts.h"
#include "exports/screens/user_exports.h"
#include "forms/select_grid.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/select_ticked.h"
#include "shell/guard.h"
#include "shell/main_form.h"

namespace {

// OfferCopying looks the menu entries up by these names and ActionNotify compares with them, so
// both sides have to share one text.
constexpr char kCopyCodes[] = "actCopyItems", kInsertCodes[] = "actInsertItems";
constexpr char kReversedCodes[] = "550,852"; // tens of wage codes that are posted with a minus
constexpr int kClosed = 2; // vucStav: the state of the month when it was built

// The order matters: tab index plus one is cast to ConditionKind, so the first caption, at index
// 0, stands for kind 1.
constexpr const char* kKindTabs[] = {
    "Podle středisek", "Podle kategorií", "Podle skupin zaměstnanců", "Podle čísel pracovních poměrů", "Podle subjektů"};

const std::vector<TfrmShdSelectGrid::Column> kCodeColumns = {{"mdkodKod", "Kód"}, {"mdkodNazev", "Název"}, {"mdkodId", "Syst"},
    {"cisPopis", "Fond"}, {"mdkodPlatnostOd", "Platnost od"}, {"mdkodPlatnostDo", "Platnost do"}};

// The table name goes into the statement as it stands, which is why callers pass literals from the
// code.
bool HasAny(const char* table) { return GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM %1").arg(table)) > 0; }

TfwPageControl* AddPages(QWidget& parent, const char* name)
{
    auto* const pages = new TfwPageControl(&parent);
    pages->setObjectName(name);
    pages->setFocusPolicy(Qt::NoFocus); // keys go from grid to grid, and with Ctrl+Tab from page to page
    pages->tabBar()->setFocusPolicy(Qt::NoFocus);
    return pages;
}

// A list, and below it what belongs to it
std::pair<QWidget*, QWidget*> Split(QWidget& page)
{
    // When the window grows, the extra height is shared 3 to 2 by the factors below: of 100 more
    // pixels the upper part gets about 60.
    auto* const split = new TfwSplitter(&page);
    split->setOrientation(Qt::Vertical);
    Filled(page).addWidget(split);
    auto* const upper = new QWidget(split);
    auto* const lower = new QWidget(split);
    split->setStretchFactor(0, 3);
    split->setStretchFactor(1, 2);
    return {upper, lower};
}

// This can only take actions away. A list that may be added to keeps whatever the form has
// decided; a list without canAdd, or whose canAdd says no, loses all four.
void AllowChanges(IfwToolBar& bar, const AccountingList& list)
{
    if (list.canAdd && list.canAdd()) return;
    for (const char* const name : {"actNew", "actSave", "actCancel", "actDelete"}) bar.GetAction(name).SetEnabled(false);
}

}

// The lists are members and die right after this body, while the base class would destroy the
// widgets later still. The grids are therefore deleted here, as long as their lists exist. If
// InitForm has not run, pages_ is null and deleting a null grid does nothing.
TfrmUcto::~TfrmUcto()
{
    if (pages_) pages_->setParent(&Client()); // its toolbars outlive it
    for (AccountingList* const list : Lists()) delete list->GetGrid().data(); // they tell the screen, which is gone
}

// Making it

bool TfrmUcto::InitForm(const TfwParams&)
{
    // These rules are asked again whenever the action states are updated, so they look at the
    // state of that moment. The one for values_ uses at(), which throws until AddLower has
    // registered its toolbar; nothing may ask it before the pages are made.
    accounts_.canAdd = [] { return true; };
    values_.canAdd = [this] { return !lowerBars_.at(&values_)->IsReadOnly(); }; // its lists of values are picked, not typed
    pairs_.canAdd = [] { return HasAny("ucaSeznam"); };
    conditions_.canAdd = [] { return HasAny("ucPodmDef"); };
    codes_.canAdd = formulas_.canAdd = [this] { return pairs_.CurrentPair() > 0; };

    pages_ = AddPages(Client(), "pgcUcto");
    Filled(Client()).addWidget(pages_);
    MakeAssemblyPage(*AddSheet(*pages_, "tabSestaveni", "Sestavení a export účetních dokladů"));
    MakeDefinitionPages(*AddSheet(*pages_, "tabDefinice", "Definice naúčtování mzdových položek"));
    // The handlers are attached after both page controls are filled, so adding a sheet cannot run
    // PageChanged on a half-built screen. pairPages_ is left out on purpose: ShowPairDetails turns
    // it to suit the current pair, with no question about pending changes.
    for (TfwPageControl* const pages : {pages_, tabs_}) {
        pages->JoinsInnerPages = true;
        pages->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
        pages->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    }
    return true;
}

void TfrmUcto::MakeAssemblyPage(TfwTabSheet& page)
{
    const auto [upper, lower] = Split(page);
    AddUpper(*upper, entries_);
    AddLower(*lower, unposted_);
    TfwGridView& view = entries_.View();
    view.OptionsView.Footer = true;
    view.DataController.SetSummary(entries_.FindItem("vucNazevUct")->Data(), SummaryKind::Count, false);
    view.DataController.SetSummary(entries_.FindItem("vucPen")->Data(), SummaryKind::Sum, false);

    ChoiceBar bar(page, [](const QString& name) { return ShdGlob().Lists().Source(name); });
    cboObdobi_ = bar.Add("Období: ", Lookup("cboObdobi", {}, "usedPeriods", "obdId", "Obdobi"), 90);
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit& edit) {
        Guarded([&] { SetAccountingPeriod(int(edit.EditValue().ToInt())); });
    };
    QBoxLayout& line = bar.AddButtons();
    btnSestav_ = AddButton(line, *this, "btnSestav", "&Sestavení", [this] { AssembleEntries(); });
    btnSestav_->setAutoDefault(true); // Enter presses it
    btnExport_ = AddButton(line, *this, "btnExport", "&Export", [this] { ExportEntries(); });
    bar.Finish();
}

void TfrmUcto::MakeDefinitionPages(TfwTabSheet& page)
{
    tabs_ = AddPages(page, "pgcDefinice");
    Filled(page).addWidget(tabs_);
    AddUpper(*AddSheet(*tabs_, "tabOsnova", "Účtová osnova"), accounts_);

    const auto [pairs, details] = Split(*AddSheet(*tabs_, "tabNauctovani", "Naúčtování položek"));
    AddUpper(*pairs, pairs_);
    pairPages_ = AddPages(*details, "pgcNauctovani");
    Filled(*details).addWidget(pairPages_);
    AddLower(*AddSheet(*pairPages_, "tabKody", "Seznam kódů k naúčtování"), codes_);
    AddLower(*AddSheet(*pairPages_, "tabVzorec", "Vzorec pro výpočet"), formulas_);
    // Codes and formulas follow the current row of pairs_ through the field that holds the pair's
    // key, so pairs_ has to be positioned before the two mean anything.
    codes_.FwRows().SetMasterDataSet(&pairs_.FwRows(), "uck_ucuId");
    formulas_.FwRows().SetMasterDataSet(&pairs_.FwRows(), "ucv_ucuId");
    // A closed list counts as one without rows; it is asked for Active first, so IsEmpty is not
    // called on it.
    pairs_.hasDetails = [this] {
        return (codes_.Rows().Active() && !codes_.Rows().IsEmpty()) || (formulas_.Rows().Active() && !formulas_.Rows().IsEmpty());
    };
    pairs_.scrolled = [this] { ShowPairDetails(); };
    pairs_.FindItem("TypLook")->SetVisible(false); // users who need formulas show it
    // Each text ends in the column to be compared, so the first becomes DELETE FROM ucKodyNauct
    // WHERE uck_ucuId=#ucuId#. The third removes rows in the formulas of other pairs that use this
    // pair as a source; without it they would point to a pair that is gone.
    for (const char* const table : {"ucKodyNauct WHERE uck_ucuId", "ucVypNauct WHERE ucv_ucuId", "ucVypNauct WHERE ucvTypX_ucuId"})
        pairs_.FwRows().AddSubDataSet(TfwDataSet::SubKind::BeforeDelete, QStringLiteral("DELETE FROM %1=#ucuId#").arg(table));

    const auto [conditions, values] = Split(*AddSheet(*tabs_, "tabPodminky", "Podmínky naúčtování"));
    AddUpper(*conditions, conditions_);
    auto* const kinds = new TfwTabControl(values); // keys come to it before its list
    AddLower(*values, values_);
    kinds->setObjectName("tbcPodminky");
    QStringList captions;
    for (const char* const caption : kKindTabs) captions.append(QString::fromUtf8(caption));
    kinds->SetTabs(captions);
    // ConditionKind counts from 1 and the tabs from 0. The index is set before OnChange is
    // attached, so ChooseKind does not run while the screen is being built.
    kinds->SetTabIndex(int(values_.kind) - 1);
    kinds->OnChange = [this](TfwTabControl& tabs) { Guarded([&] { ChooseKind(tabs.TabIndex()); }); };
    // The tabs were created before the grid for the sake of the key order, but AddLower has filled
    // the layout meanwhile. Position 0 puts them on top, and the cast relies on the box layout
    // that AddLower made.
    static_cast<QBoxLayout*>(values->layout())->insertWidget(0, kinds);
    // DeleteRecord calls this hook as well, so the conditions above are also read again after a
    // value has been deleted.
    values_.saved = [this] { conditions_.ReadAgain(); };

    AddUpper(*AddSheet(*tabs_, "tabPrehled", "Přehled naúčtování"), overview_);
}

// Serves the lists below too, as AddLower starts with it. MakeGrid has to come first, because the
// lines after it use the grid it creates.
void TfrmUcto::AddUpper(QWidget& part, AccountingList& list)
{
    list.MakeGrid(part);
    Filled(part).addWidget(list.GetGrid());
    RegisterGrids({list.GetGrid()});
    list.FinishGrid();
}

void TfrmUcto::AddLower(QWidget& part, AccountingList& list)
{
    AddUpper(part, list);
    lowerBars_[&list] = &AddToolBar(part);
    lowerBars_[&list]->SetGrid(list.GetGrid());
}

// A new list member has to be added here. CurrentList would not recognise a list left out,
// FormClosing would not close its rows, and the destructor would leave its grid to outlive it.
std::vector<AccountingList*> TfrmUcto::Lists()
{
    return {&entries_, &unposted_, &accounts_, &pairs_, &codes_, &formulas_, &conditions_, &values_, &overview_};
}

AccountingList* TfrmUcto::CurrentList()
{
    // The first test keeps a list that has no grid yet from matching when there is no main grid
    // either. Callers have to expect null.
    for (AccountingList* const list : Lists())
        if (list->GetGrid() && list->GetGrid() == GetMainGrid()) return list;
    return nullptr;
}

AccountingList& TfrmUcto::UpperList()
{
    // The array follows the order of enum Tab. currentIndex() is -1 while no tab is current, and
    // max() turns that into the first list.
    if (!IsDefining()) return entries_;
    AccountingList* const lists[] = {&accounts_, &pairs_, &conditions_, &overview_};
    return *lists[std::max(0, tabs_->currentIndex())];
}

bool TfrmUcto::IsDefining() const { return pages_->currentIndex() == kDefinitions; }

// Pages

bool TfrmUcto::ApplyCallParams(const TfwParams&, bool repeated)
{
    // A repeated call finds the screen in use, so the month and the page stay as the user left
    // them.
    if (repeated) return true;
    TfwDataSet& periods = ShdGlob().Lists().Get("usedPeriods");
    periods.Refresh();
    // A pair counts as a definition when its two accounts differ. A row where either is null does
    // not match, since in SQL such a comparison is not true.
    const bool isDefined = GetDB().Exists("ucUctySeznam WHERE ucuUcet1_ucaId<>ucuUcet2_ucaId");
    if (!periods.IsEmpty()) {
        // The first row is taken for the newest month, so this depends on the order in which
        // usedPeriods delivers its rows.
        periods.GetDataSet().First();
        newestPeriod_ = int(periods.GetDataSet().Value("obdId").ToInt());
        cboObdobi_->SetEditValue(newestPeriod_);
        SetAccountingPeriod(newestPeriod_);
    }
    // With no definition or no month there is nothing to assemble, so the user starts among the
    // definitions.
    if (!isDefined || periods.IsEmpty()) pages_->setCurrentIndex(kDefinitions);
    UpdateAccountingButtons();
    return true;
}

void TfrmUcto::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    // On an empty first page the focus goes to the assemble button, which is an auto default, so
    // Enter builds the entries at once.
    if (!IsDefining() && entries_.Rows().IsEmpty())
        btnSestav_->setFocus();
    else
        GetMainGrid()->setFocus(); // not the tabs
}

void TfrmUcto::FormClosing()
{
    for (AccountingList* const list : Lists()) list->Rows().Close();
}

void TfrmUcto::PageChanged()
{
    // The tab is chosen once, at the first visit to the definitions: accounts while there are
    // none, pairs after that. The && leaves the flag alone on the first page. The flag is already
    // set when the tab changes, so the nested call skips this block, sets the toolbar and reads
    // the tab, and the focus is all that remains to be done here.
    if (IsDefining() && !std::exchange(wasDefined_, true)) {
        const int first = HasAny("ucaSeznam") ? kPairs : kAccounts;
        if (tabs_->currentIndex() != first) {
            tabs_->setCurrentIndex(first); // comes here again
            return UpperList().GetGrid()->setFocus();
        }
    }
    ToolBar().SetActive(true);
    ToolBar().SetGrid(UpperList().GetGrid());
    if (IsDefining())
        ReadTab();
    else
        UpdateAccountingButtons();
}

void TfrmUcto::ReadTab()
{
    // The pairs are read before their codes and formulas, which follow the current pair, and
    // ShowPairDetails comes after them because it asks what kind that pair is.
    switch (tabs_->currentIndex()) {
    case kAccounts: accounts_.ReadAgain(); break;
    case kPairs:
        pairs_.ReadAgain();
        codes_.ReadAgain();
        formulas_.ReadAgain();
        codes_.HideColumns({"PodminkaLook"}, !HasAny("ucPodminky"));
        ShowPairDetails();
        break;
    case kConditions:
        values_.ReadAgain();
        conditions_.ReadAgain();
        break;
    default: overview_.ReadAgain();
    }
    UpdateToolbar();
}

// A pair has either codes or a formula, so the page that does not apply is hidden and the other
// comes to the front. Page 0 holds the codes and page 1 the formula, in the order
// MakeDefinitionPages adds them. It runs at each move to another pair and after the tab is read.
void TfrmUcto::ShowPairDetails()
{
    const bool isFormula = pairs_.IsFormula();
    pairPages_->GetPage(0)->SetTabVisible(!isFormula);
    pairPages_->GetPage(1)->SetTabVisible(isFormula);
    pairPages_->setCurrentIndex(isFormula ? 1 : 0);
}

void TfrmUcto::ChooseKind(int index)
{
    auto& kinds = RequireControl<TfwTabControl>(Client(), "tbcPodminky");
    // The tab has already moved when this runs, so a refusal has to turn it back. Say kind 1 is
    // shown and the user clicks index 2: the tab is set to 0 again, and if that calls this method
    // once more, 0 + 1 equals the kind and it ends here.
    if (index + 1 == int(values_.kind)) return;
    if (!CheckPendingChanges(true)) return kinds.SetTabIndex(int(values_.kind) - 1);
    values_.kind = ConditionKind(index + 1);
    values_.Read();
}

void TfrmUcto::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    if (IsDefining())
        ReadTab();
    else
        ReadEntries();
}

void TfrmUcto::UpdateActionStates()
{
    // The base class goes first, so that what it enables can still be turned off below. The flags
    // for the two buttons are as fresh as the last UpdateAccountingButtons.
    TfwMDIForm::UpdateActionStates();
    btnSestav_->setEnabled(IsEditable() && canAssemble_);
    btnExport_->setEnabled(IsEditable() && hasEntries_);

    AllowChanges(ToolBar(), UpperList());
    if (!IsDefining()) ToolBar().GetTreeStateAction().SetEnabled(false);
    for (const auto& [list, bar] : lowerBars_) AllowChanges(*bar, *list);
    for (const char* const name : {"actNew", "actSave", "actCancel", "actDelete", "actTreeState"})
        lowerBars_[&unposted_]->GetAction(name).SetVisible(false);
    OfferUserExportDefinitions(ToolBar(), true, !IsInserting());
}

void TfrmUcto::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name == kMonthCalculated || name == kMonthChanged) {
        FollowUsedPeriods(*cboObdobi_, newestPeriod_);
        return ReadEntries(); // they are gone
    }
    if (name == kDefineExports) return OpenUserExportDefinitions("UCTO", "UCT");
    // This stands before the test for codes_, so that the two entries are hidden again when the
    // menu opens over another list.
    if (name == "can_BeforePopup") OfferCopying();
    if (CurrentList() != &codes_) return;
    massUpdate_.ActionNotify(name, codes_.GetGrid());
    if (name == kCopyCodes) copiedCodes_ = codes_.ValuesOf("uck_mdkodId", true);
    // CheckPendingChanges may ask the user something, so it comes last, when the action is the
    // right one and there is a pair to receive the codes.
    if (name == kInsertCodes && pairs_.CurrentPair() > 0 && CheckPendingChanges(true)) {
        AddWageCodes(pairs_.CurrentPair(), copiedCodes_);
        codes_.ReadAgain();
    }
}

bool TfrmUcto::GetParamValue(const QString& name, Variant& value)
{
    // The name may come with or without a colon and in either case: ":obdobi" and "OBDOBI" both
    // give period_. Other names go to the base class unchanged.
    const QString bare = name.startsWith(':') ? name.mid(1) : name;
    if (bare.compare(QLatin1StringView("OBDOBI"), Qt::CaseInsensitive) == 0)
        value = period_;
    else if (bare.compare(QLatin1StringView("SEZNAM"), Qt::CaseInsensitive) == 0)
        value = kReversedCodes;
    else
        return TfwMDIForm::GetParamValue(name, value);
    return true;
}

// The month

void TfrmUcto::SetAccountingPeriod(int period)
{
    // ApplyCallParams sets the box and also calls this itself; the test for the same month keeps a
    // second call from reading everything again.
    if (period == 0 || period == period_) return;
    // The lists keep copies of the month for their own queries, so the three have to be changed
    // together.
    period_ = entries_.period = unposted_.period = period;
    ReadEntries();
}

void TfrmUcto::ReadEntries()
{
    entries_.Read();
    unposted_.Read();
    UpdateAccountingButtons();
}

void TfrmUcto::UpdateAccountingButtons()
{
    // Assembling needs a chosen month and at least one wage code assigned to some pair.
    // UpdateActionStates works from these two flags, so they are set before the toolbar is
    // updated.
    canAssemble_ = period_ > 0 && HasAny("ucKodyNauct");
    hasEntries_ = CountEntries(true) > 0;
    UpdateToolbar();
}

// The lists may be filtered, and others assemble too.
qint64 TfrmUcto::CountEntries(bool isPosted) const
{
    // A row without an error id is posted. For month 7, false gives "vuc_obdId=7 AND vucErr_Id IS
    // NOT NULL", that is, the items that could not be posted.
    return GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM vucUcto WHERE vuc_obdId=%1 AND vucErr_Id IS %2NULL")
                              .arg(period_)
                              .arg(isPosted ? QString() : QStringLiteral("NOT ")));
}

void TfrmUcto::AssembleEntries()
{
    if (period_ == 0) return;
    // The question comes when a complete result would be replaced. While some items are still
    // unposted, assembling again is the expected next step and needs no question.
    if (CountEntries(true) > 0 && CountEntries(false) == 0 && !Asks(QStringLiteral("Účetní doklady jsou již sestaveny. Sestavit znovu?")))
        return;
    AssembledEntries built;
    try {
        built = BuildAccountingEntries(period_);
    } catch (const Error& error) {
        // The lists are read before the message, so that behind it they show what the table holds
        // after the failure.
        ReadEntries();
        FwMessageDlg(QStringLiteral("Došlo k výjímce při sestavení účtů.") + "\r\n" + error.Text(), DialogType::Error);
        return;
    }
    ReadEntries();
    QString text = QStringLiteral("Sestavení účtů bylo dokončeno.");
    if (built.unposted > 0) text += QStringLiteral("\r\nNěkteré položky se nepodařilo naúčtovat !");
    if (!built.endedCentres.isEmpty())
        text += QStringLiteral("\r\nÚčtováno na střediska s ukončenou platností !\r\n(%1)").arg(built.endedCentres.join(','));
    if (built.lacksFees) text += QStringLiteral("\r\nChybí poplatky banky: platební příkazy ještě nejsou sestaveny.");
    // Unposted items alone make this a warning; ended centres and missing fees are added to the
    // text but leave it an information.
    FwMessageDlg(text, built.unposted > 0 ? DialogType::Warning : DialogType::Information);
    GetMainGrid()->setFocus();
}

bool TfrmUcto::ConfirmExport()
{
    if (CountEntries(false) > 0 && !ConfirmRisk(QStringLiteral("Nebyly zaúčtovány všechny položky. Exportovat ?"))) return false;
    // MIN makes one early row enough: with states 2, 2 and 1 the result is 1, not kClosed, and
    // ConfirmBuiltEarly asks. If the result is kClosed, the || skips that question.
    const QString state = QStringLiteral("SELECT MIN(vucStav) FROM vucUcto WHERE vuc_obdId=%1 AND vucErr_Id IS NULL");
    return GetDB().GetInt(state.arg(period_)) == kClosed || ConfirmBuiltEarly("Účetní doklady", period_);
}

void TfrmUcto::ExportEntries()
{
    // The button reflects an earlier count, so the entries are counted again. If none are left,
    // reading the lists also turns the button off.
    if (CountEntries(true) == 0) return ReadEntries(); // the payroll has run again
    if (!ConfirmExport()) return;
    if (IsIfsItem("UCTO"))
        ExportToIfs({.period = period_}, "D");
    else
        RunFormatExport({.group = "UCTO", .subgroup = "UCT", .period = period_});
}

// Records

void TfrmUcto::NewRecord()
{
    AccountingList* const list = CurrentList();
    if (list == &codes_)
        PickWageCodesForRow();
    else if (list == &formulas_)
        PickFormulaRows();
    else
        TfwMDIForm::NewRecord();
}

void TfrmUcto::DeleteRecord()
{
    AccountingList* const list = CurrentList();
    // canAdd is tested for being set, not called: a list without it is there to be looked at. The
    // saved hook below runs once the base class returns, whatever came of the deletion.
    if (!list || !list->canAdd) return;
    TfwMDIForm::DeleteRecord();
    if (list->saved) list->saved();
}

// Wage codes of a pair

void TfrmUcto::PickWageCodesForRow()
{
    const int pair = pairs_.CurrentPair();
    if (pair == 0 || !CheckPendingChanges(true)) return;
    ShowPicker("Chyba při vytváření gridu", [&] {
        TfwDataSet codes(OfferedWageCodesSQL(pair), {.keyField = "mdkodId", .editable = false});
        // mdkodId is the key and also one of the columns of the dialog, so the dataset must not
        // hide it.
        codes.HideKeyField = false;
        codes.Refresh();
        TfrmShdSelectGrid dialog;
        dialog.setWindowTitle(QStringLiteral("Výběr mzdových položek"));
        dialog.srcVyber.SetDataSet(&codes.GetDataSet());
        dialog.Columns = kCodeColumns;
        dialog.SetColumns(false);
        if (!dialog.Execute()) return;
        AddWageCodes(pair, dialog.SelectedValues("mdkodId"));
        codes_.ReadAgain();
        codes_.View().Controller.SetFocusedItem(codes_.FindItem("PodminkaLook"));
    });
}

void TfrmUcto::PickFormulaRows()
{
    const int pair = pairs_.CurrentPair();
    if (pair == 0 || !CheckPendingChanges(true)) return;
    ShowPicker(kTickingFailed, [&] {
        TfrmHromVyber dialog(QStringLiteral("Seznam řádků"), FormulaSourcesSQL(int(pairs_.Rows().Value("ucuPomRad").ToInt())));
        // The sources already in the formula are handed over as the starting selection, and what
        // comes back replaces them as a whole. An empty selection is treated like a cancel, so a
        // formula is not emptied this way.
        dialog.Ids = formulas_.ValuesOf("ucvTypX_ucuId");
        if (!dialog.Execute() || dialog.Ids.isEmpty()) return;
        SetFormulaSources(pair, dialog.Ids);
        formulas_.ReadAgain();
        formulas_.View().Controller.SetFocusedItem(formulas_.FindItem("ucvProcento"));
    });
}

void TfrmUcto::OfferCopying()
{
    // The entries belong to the main form and are shared, so for other lists they are hidden and
    // not just left alone. Without a main form, or without such an action, nothing happens.
    const auto offer = [isShown = CurrentList() == &codes_](const char* name, bool enabled) {
        IfwAction* const entry = GetMainFormIntf() ? GetMainFormIntf()->Actions().GetAction(name, true) : nullptr;
        if (!entry) return;
        entry->SetVisible(isShown);
        entry->SetEnabled(isShown && enabled);
    };
    offer(kCopyCodes, !codes_.Rows().IsEmpty());
    offer(kInsertCodes, !lowerBars_.at(&codes_)->IsReadOnly() && !copiedCodes_.isEmpty() && pairs_.CurrentPair() > 0);
}
