/*
 * A screen of tabs over one shared set of catalogue lists. The form does little itself: it passes
 * actions, record commands and the question about unsaved changes to the page in front. InitForm
 * builds the lists first and then the pages that refer to them; until it has run, pages_ is null,
 * which several methods test for. Leaving a tab, a repeated call and a refresh all go through
 * CheckPendingChanges before anything is replaced.
 */
#include "reports/designer/report_administration.h"
#include "core/pump.h"
#include "reports/designer/data_sets_page.h"
#include "reports/designer/report_texts.h"
#include "reports/designer/report_tree_page.h"
#include "reports/designer/reports_page.h"
#include "reports/printing/rep_manager.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {
// Each page offers those that it has a use for.
constexpr const char* kOffered[] = {"actNew", "actEdit", "actSave", "actCancel", "actDelete", "actBuild", "actRepSelectParams",
    "actRepOrderBy", "actRepFolders", "actRepLocalization", "actRepImportXls", "actCopyAndReplaceDataset", "actCopyDataset",
    "actSwitchToRepository", "actEditLangText", "actTranslatePanel", "actExpand", "actColapse"};
}

TfrmRepMan::~TfrmRepMan()
{
    delete pages_; // before the lists that their columns read
}

bool TfrmRepMan::InitForm(const TfwParams&)
{
    lists_ = std::make_unique<CatalogueLists>();
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcMaster");
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(pages_);
    // Made before the loop, as the page of texts takes the reports page by reference. The list in
    // the loop sets the order in which pages join the control.
    reports_ = new ReportsPage(*this, *lists_);
    dataSets_ = new DataSetsPage(*this, *lists_);
    for (CataloguePage* const page : std::initializer_list<CataloguePage*>{
             reports_, new ReportTextsPage(*this, *lists_, *reports_), dataSets_, new ReportTreePage(*this, *lists_)}) {
        page->SetPageControl(pages_);
        for (LevelRows* const level : page->Levels()) level->source.setParent(this); // who may only read the screen finds them here
        if (page->Grid()) RegisterGrids({page->Grid()});
    }
    // Connected after the pages are in, so filling the control doesn't run these handlers. The
    // answer decides whether the tab may be left.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    return true;
}

void TfrmRepMan::LoadStoredLayouts()
{
    TfwMDIForm::LoadStoredLayouts();
    // After the base class, so that the pages arrange the columns as loaded.
    reports_->ArrangeColumns();
    dataSets_->ArrangeColumns();
}

// Needs pages_ and an active page; the cast throws if that isn't a CataloguePage.
CataloguePage& TfrmRepMan::Page() const { return dynamic_cast<CataloguePage&>(*pages_->GetActivePage()); }

void TfrmRepMan::PageChanged()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    ToolBar().SetGrid(Page().Grid());
    // The grid follows the toolbar: it can be edited only if the toolbar isn't read-only.
    if (const auto list = MakeListControl(Page().Grid())) list->SetEditing(!ToolBar().IsReadOnly());
    Page().Enter();
    // Last, to show the actions for the state in which Enter left the page.
    UpdateToolbar();
}

bool TfrmRepMan::ApplyCallParams(const TfwParams& params, bool)
{
    // Before Open, so that the report is looked up in fresh lists.
    lists_->Refresh();
    pages_->SetActivePage(reports_);
    reports_->Open(params.GetValue("LocateID").ToText());
    Later(this, [this] { reports_->Grid()->setFocus(); }); // once it is shown, also when a side panel called it
    return true;
}

void TfrmRepMan::CallInitialization(const TfwParams& params)
{
    // If the user stays with unsaved changes, the new call is dropped.
    if (CheckPendingChanges(true)) TfwMDIForm::CallInitialization(params);
}

void TfrmRepMan::FormClosing()
{
    for (int i = 0; pages_ && i < pages_->PageCount(); ++i) dynamic_cast<CataloguePage&>(*pages_->GetPage(i)).Close();
}

void TfrmRepMan::ActionNotify(const QString& name, const std::any& data)
{
    // The pointer form of any_cast gives null for other data instead of throwing.
    // "RefreshModified" without a text then goes to the page like other actions, while with one it
    // reaches the reports page even when another is in front.
    const auto* const report = std::any_cast<QString>(&data);
    if (name == "RefreshModified" && report)
        reports_->ReportChanged(*report);
    else if (pages_)
        Page().Run(name);
}

void TfrmRepMan::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!pages_) return;
    // Everything offered is switched off first; UpdateActions of the page in front, called at the
    // end, turns on what it uses. Otherwise actions of the page just left would remain.
    for (const char* const name : kOffered) {
        IfwAction& action = ToolBar().GetAction(QString::fromLatin1(name));
        action.SetEnabled(false);
        action.SetVisible(false);
    }
    ToolBar().GetRefreshAction().SetVisible(Page().Grid());
    ToolBar().SetRecordCounterVisible(Page().Grid());
    Page().UpdateActions();
}

// Without pages nothing can be pending.
bool TfrmRepMan::CheckPendingChanges(bool canStay) { return !pages_ || Page().Settle(canStay); }

void TfrmRepMan::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    lists_->Refresh();
    TfwMDIForm::RefreshForm();
    ReloadReportPanel();
}
