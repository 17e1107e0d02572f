// How a stored list is built, opened and closed.
#include "forms/viewer.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/form_storage.h"
#include "forms/grid_filters.h"
#include "forms/toolbar_proxy.h"
#include "forms/viewer_tree.h"
#include "shell/guard.h"
#include <QKeyEvent>
#include <QScopeGuard>
#include <QScrollBar>
#include <QVBoxLayout>

// The timer fires once, 250 ms after its last start. Starting it again while it runs begins the
// time anew, so quick moves through the rows lead to one TestDocuments() at the end.
TfwViewer::TfwViewer(const FormCreation& creation)
    : TfwMDIForm(creation)
{
    constexpr int kRowRestsMs = 250;
    documentsTimer_.setInterval(kRowRestsMs);
    documentsTimer_.setSingleShot(true);
    connect(&documentsTimer_, &QTimer::timeout, this, [this] { Guarded([this] { TestDocuments(); }); });
}

// The control has to go here, while root_ is still alive. Left to its parent widget, it would be
// deleted only after the members of this class are gone.
TfwViewer::~TfwViewer()
{
    delete mainControl_; // its views call the levels
}

bool TfwViewer::IsMasterViewer() const { return Container() && Container()->IsMasterForm(*this); }

// Building

bool TfwViewer::InitForm(const TfwParams&)
{
    // Only the first root level is used; without one the list can't be built and the method
    // returns false.
    std::vector<StoredLevel> roots = ReadRootLevels(GetForms()->GetFormID(GetFormName()));
    if (roots.empty()) return false;
    // The order counts: the main control is placed on the grid page, and its building asks root_
    // for the kind of list.
    BuildPages();
    root_ = std::make_unique<TfwViewerLevel>(*this, std::move(roots.front()), nullptr);
    // Points into the levels that root_ owns. In a grid it moves to a detail level when the focus
    // enters that level's view.
    current_ = root_.get();
    ToolBar().SetPageActionsVisible(true);
    // The data set is prepared only when there is a control to show it; for an unknown kind
    // BuildMainControl() has already told the user.
    if (!BuildMainControl() || !PrepareRootDataSet(root_->Data())) return false;
    if (IsMasterViewer()) Container()->SetMasterDataSet(&root_->Data());
    PrepareDocumentsTest();
    return true;
}

// Makes two pages, one for the list and one for the edit form. The tabs are hidden, so only the
// program switches between them.
void TfwViewer::BuildPages()
{
    pages_ = new TfwPageControl(&Client());
    pages_->SetHideTabs(true);
    for (TfwTabSheet** page : {&gridPage_, &editPage_}) {
        *page = new TfwTabSheet;
        (*page)->SetPageControl(pages_);
        (new QVBoxLayout(*page))->setContentsMargins(0, 0, 0, 0);
    }
    // Done before the handlers below are attached, so the first page comes up without any
    // callbacks to the container.
    pages_->SetActivePage(gridPage_);
    auto* const column = new QVBoxLayout(&Client());
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(pages_);

    // Runs before the switch and only for the form's page. It returns true in any case, so it
    // announces the change but never stops it.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet& next) {
        if (IsMasterViewer() && &next == editPage_) Container()->FireCallbacks(QStringLiteral("_SysEditSheetOpening_"));
        return true;
    };
    // Runs after the switch, when ViewerFlag() already tells which of the two pages is in front.
    pages_->OnChange = [this](TfwPageControl&) {
        if (IsMasterViewer())
            Container()->FireCallbacks(ViewerFlag() ? QStringLiteral("_SysEditSheetOpened_") : QStringLiteral("_SysSeekSheetOpened_"));
    };
}

// Chooses the control by the kind of the root level, puts it on the grid page and connects it.
// Returns false only for a kind that none of the branches knows.
bool TfwViewer::BuildMainControl()
{
    if (root_->Info().IsGrid())
        mainControl_ = BuildGrid();
    else if (root_->IsTree())
        mainControl_ = BuildTree();
    else if (root_->Info().kind == ViewerKind::Pivot)
        mainControl_ = BuildPivot();
    else if (root_->Info().kind == ViewerKind::Chart)
        mainControl_ = BuildChart();
    else if (root_->Info().IsGantt())
        mainControl_ = BuildGantt();
    else {
        FwMessageDlg(QStringLiteral("Chybný základní typ objektu."), DialogType::Information);
        return false;
    }
    gridPage_->layout()->addWidget(mainControl_);
    // A Gantt chart is finished here: it gets neither row events nor the setup of browse grids,
    // and the toolbar works directly on its data set.
    if (Gantt()) {
        dynamic_cast<TfwToolBarProxy&>(ToolBar()).SetDataSet(&root_->Data());
        ToolBar().SetRecordCounterVisible(false);
        return true;
    }
    AttachRowEvents(*root_);
    RegisterGrids({mainControl_});
    GetForms()->SetupBrowseGrid(*mainControl_);
    if (IsTreeViewer()) {
        root_->Tree()->List().View().OptionsSelection.MultiSelect = true;
        // The cast is to a reference, so a toolbar of another type would throw std::bad_cast
        // instead of being passed over.
        dynamic_cast<TfwToolBarProxy&>(ToolBar()).SetDataSet(&root_->Data());
    }
    return true;
}

QWidget* TfwViewer::BuildGrid()
{
    auto* const grid = new TfwGrid(gridPage_);
    grid->setObjectName("grd" + root_->Info().name);
    root_->ShowInGrid(grid->Levels().Add(root_->Info().name));
    grid->OnFocusedViewChanged = [this](TfwGrid&, TfwGridView* now, TfwGridView*) {
        // Views that belong to no level are ignored, and so are changes of focus while the edit
        // form is shown; the form keeps the level it was opened for.
        if (TfwViewerLevel* const level = root_->FindLevel(now); level && level != current_ && !ViewerFlag()) {
            current_ = level;
            TellContext();
            UpdateToolbar();
        }
    };
    if (grid->Site()) // rows come before somebody who scrolls reaches the last ones
        connect(
            grid->Site()->verticalScrollBar(), &QScrollBar::valueChanged, this, [this, bar = grid->Site()->verticalScrollBar()](int value) {
                // True within one page of the end: with a maximum of 1000 and a page of 40, from
                // 960 on. It can come many times in one scroll, which FetchNextRows() allows for.
                if (value >= bar->maximum() - bar->pageStep()) FetchNextRows();
            });
    // Such a grid holds only the rows fetched so far, so a search within the grid would miss the
    // later ones.
    if (root_->LoadsInBlocks()) SearchInDatabase(*root_->View());
    return grid;
}

QWidget* TfwViewer::BuildTree()
{
    auto* const tree = new TfwTreeList(gridPage_);
    tree->setObjectName("dbt" + root_->Info().name);
    root_->ShowInTree(*tree);
    root_->Tree()->AcceptNode = [this](const TfwTreeListNode& node) { return AcceptTreeNode(node); };
    // Trees report a new row here; AttachRowEvents() leaves out its own row handler for them, so
    // that RowChanged() isn't called from two places.
    tree->OnFocusedNodeChanged = [this](TfwCustomTreeList&) { Guarded([this] { RowChanged(); }); };
    return tree;
}

bool TfwViewer::AcceptTreeNode(TfwTreeListNode) { return true; }

// Connects the view of a level and then, by calling itself, those of its details. The handlers
// keep a reference to the level, which is why the destructor deletes the control before the
// levels.
void TfwViewer::AttachRowEvents(TfwViewerLevel& level)
{
    TfwGridView* const view = level.Tree() ? &level.Tree()->List().View() : level.View();
    if (!view) return;
    // While the viewer itself is busy or closing, the focus moves freely. Otherwise pending
    // changes have to be settled first, and if they aren't, the row can't be left.
    view->OnCanFocusRecord = [this](TfwGridView&) { return busy_ != Busy::No || IsClosing() || CheckPendingChanges(true); };
    if (!level.Tree())
        view->OnFocusedRecordChanged = [this, &level](TfwGridView&) {
            // A level that isn't current may move its row as well, but that must not count as a
            // change of the row the viewer works with.
            if (&level == current_) Guarded([this] { RowChanged(); });
        };
    view->OnCellDblClick = [this, &level](TfwGridView&, const GridCell&) {
        if (!level.HasEditForm()) return false;
        // Put off so that the grid can finish handling the click before the page under it changes.
        // Returning true tells it that the click was used; false leaves the click to the grid.
        Later(this, [this] { Guarded([this] { RowDoubleClicked(); }); });
        return true;
    };
    for (const auto& detail : level.Details()) AttachRowEvents(*detail);
}

void TfwViewer::HideTechnicalColumns(TfwGridView& view)
{
    for (int i = 0; i < view.ItemCount(); ++i) {
        const QString& field = view.Items(i).FieldName();
        // The loop goes on to the next column unless the name begins with FS__ or is exactly
        // HasChildren, in upper or lower case alike.
        if (!field.startsWith(QLatin1StringView("FS__"), Qt::CaseInsensitive)
            && field.compare(QLatin1StringView("HasChildren"), Qt::CaseInsensitive) != 0)
            continue;
        view.Items(i).SetVisible(false);
        view.Items(i).SetHidden(true);
    }
}

void TfwViewer::LoadStoredLayouts()
{
    root_->BeginUpdate();
    // Ends the update on every way out, also when loading a layout throws.
    const auto done = qScopeGuard([this] { root_->EndUpdate(); });
    std::vector<TfwGridView*> views;
    // Pivots and charts are no TfwGrid, so for them the list of views stays empty and only the
    // base class loads something.
    if (auto* const grid = dynamic_cast<TfwGrid*>(mainControl_.data())) views = grid->Views();
    if (IsTreeViewer()) views = {&root_->Tree()->List().View()};
    const bool isStored = HasStoredLayout();
    // DoAfterShow() reads this: columns are widened only if no stored layout has arranged them.
    isArranged_ = isStored;
    if (isStored)
        for (TfwGridView* view : views) // a column that came later isn't in the stored layout
            for (int i = 0; i < view->ItemCount(); ++i) view->Items(i).SetVisible(false);
    TfwMDIForm::LoadStoredLayouts();
    for (TfwGridView* view : views) {
        // Grouped columns count as well: a view can have no visible column and still be in use
        // because it is grouped. If there is neither, the layout fits nothing any more and all
        // columns are shown.
        if (isStored && view->VisibleItems().empty()
            && view->DataController.GroupedColumns().empty()) { // it was stored before the list got other columns, or another name
            for (int i = 0; i < view->ItemCount(); ++i) view->Items(i).SetVisible(true);
            if (view == views.front()) isArranged_ = false;
        }
        // Has to come last, as both the stored layout and the step above can make technical
        // columns visible again.
        HideTechnicalColumns(*view);
        HookProgressBars(*view);
    }
}

// Opening and closing

bool TfwViewer::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // Set before Reload(), which is to read the rows with this filter.
    root_->ExtraFilter = params.GetValue(QStringLiteral("cp_ExtraFilter")).ToText();
    opensForm_ =
        params.GetValue(QStringLiteral("_ShiftKeyPressed_")).ToBool() || params.GetValue(QStringLiteral("cp_SwitchToForm")).ToBool();
    // Taken before the reload, which can move the current row. On the first call there is no row
    // to return to.
    const Variant key = repeated ? root_->GetKeyValue() : Variant();
    {
        // Lets the focus move during the reload without a question about pending changes; see
        // OnCanFocusRecord in AttachRowEvents().
        const QScopedValueRollback busy(busy_, Busy::Saving);
        root_->Reload();
        const bool takesKey = IsInDetailContainer() || IsTreeViewer();
        const Variant wanted = takesKey ? params.GetValue(QStringLiteral("LocateID")) : Variant();
        // The row asked for by LocateID goes first, then the row that was current before; if the
        // key isn't found, the list starts at the top. Outside detail containers and trees
        // LocateID isn't looked at.
        if (!LocateKey(wanted.IsNull() ? key : wanted)) GoToTop();
    }
    if (IsInDetailContainer() && ViewerFlag()) ShowGridPage();
    MakeFocusedRowVisible();
    RestartDocumentsTest();
    // Asked again because the line above may have gone back to the list; a form that is still open
    // has to show the row found now.
    if (ViewerFlag()) ShowRow();
    return true;
}

void TfwViewer::CallInitialization(const TfwParams& params)
{
    // With pending changes the new call is ignored as a whole, so neither filter nor row changes
    // under the user's edits.
    if (!HasPendingChanges()) ApplyCallParams(params, true);
}

// Opens the update that DoAfterShow() ends; the two must stay a pair.
void TfwViewer::DoBeforeShow() { root_->BeginUpdate(); }

void TfwViewer::DoAfterShow()
{
    root_->EndUpdate();
    if (IsTreeViewer()) {
        TfwTreeList& tree = root_->Tree()->List();
        if (!tree.FocusedNode() && !tree.TopNodes().empty()) tree.TopNodes().front().Focus();
        if (IsCalledForm()) root_->Tree()->ExpandOnlyBranch();
    }
    if (TfwGridView* const view = IsTreeViewer() ? &root_->Tree()->List().View() : root_->View(); view && !isArranged_)
        WidenColumns(*view, IsTreeViewer());
    FocusOrderColumn();
    MakeFocusedRowVisible();
    // Put off until the window is up. FocusMainControl() tests its conditions only when it runs,
    // as by then the window may be closing or another one active.
    Later(this, [this] { FocusMainControl(); });
}

void TfwViewer::FormClosing()
{
    // Stopped first, so that no test of documents starts on a level that is being closed.
    documentsTimer_.stop();
    const QScopedValueRollback busy(busy_, Busy::Saving);
    if (ViewerFlag()) ShowGridPage();
    root_->Close();
}

void TfwViewer::ApplyCalledFormState()
{
    TfwMDIForm::ApplyCalledFormState();
    // A called list that its context filter narrows to a single row opens the form at once, since
    // there is nothing to choose. Trees are left out.
    const bool onlyRow = IsCalledForm() && IsContextFilterActive() && !IsTreeViewer() && root_->GetRecordCount() == 1;
    if (opensForm_ || onlyRow)
        Later(this, [this] { // a window that isn't shown yet would not fill the work area
            Guarded([this] {
                SwitchPage(1);
                // The lock is applied once more here, because the call below runs before the form
                // is opened.
                ApplyEditLock();
            });
        });
    ApplyEditLock();
}

void TfwViewer::ActionNotify(const QString& name, const std::any& data)
{
    if (name == "can_BeforeLocalize" && root_) return root_->BeginUpdate();
    // The notification is handled inside the update begun by can_BeforeLocalize, and only then is
    // the update ended.
    if (name == "can_AfterLocalize" && root_) {
        HandleNotification(name, data);
        return root_->EndUpdate();
    }
    if (name.startsWith("act") && root_) root_->GoToMarked();
    bool handled = false;
    // The edit form is asked first, then this class, and the base class last; whoever handles the
    // notification keeps it from the next.
    if (ViewerFlag() && GetEditForm()) GetEditForm()->ActionNotify(name, data, handled);
    if (!handled && !HandleNotification(name, data)) TfwMDIForm::ActionNotify(name, data);
}

// The list on the screen

void TfwViewer::MakeFocusedRowVisible()
{
    if (auto* const grid = dynamic_cast<TfwGrid*>(mainControl_.data()); grid && grid->Site()) grid->Site()->MakeFocusVisible();
    if (IsTreeViewer()) root_->Tree()->List().MakeFocusVisible();
}

// Typed letters are looked for in the column that has the focus: at first in that by which the list is ordered.
void TfwViewer::FocusOrderColumn()
{
    TfwGridView* const view = root_->View();
    if (!view) return;
    // From the list "t.[Name] DESC, ID" this takes the first part and cuts it at the space, which
    // gives "t.[Name]". Below, the table and the brackets are dropped, so the column "Name" is
    // looked for.
    const QString field = GetDB().ParseSelect(root_->Info().sql).GetOrderByList().section(',', 0, 0).trimmed().section(' ', 0, 0);
    if (TfwGridColumn* const column = view->GetColumnByFieldName(field.section('.', -1).remove('[').remove(']')))
        view->Controller.SetFocusedItem(column);
}

void TfwViewer::FocusMainControl()
{
    if (mainControl_ && !IsClosing() && !ViewerFlag() && GetActiveMDIForm() == this) mainControl_->setFocus();
}

void TfwViewer::FetchNextRows()
{
    // A request that is already queued covers the later ones, so a long scroll doesn't pile up
    // fetches.
    if (fetchQueued_ || !root_->LoadsInBlocks() || !root_->Data().Active() || root_->Data().AllRowsLoaded()) return;
    fetchQueued_ = true;
    Later(this, [this] {
        // Cleared before fetching, so that scrolling caused by the new rows can ask for the next
        // block, and an error doesn't stop fetching for good.
        fetchQueued_ = false;
        Guarded([this] { root_->FetchMore(false); });
    });
}

// Trees and events over time stay where they are.
void TfwViewer::GoToTop()
{
    if (!IsTreeViewer() && !Gantt() && current_->Data().Active()) current_->Data().First();
}

// The root level anew, on its first row.
void TfwViewer::ReloadFromTop()
{
    {
        // Holds only to the end of this block; the steps after it run with the former state again.
        const QScopedValueRollback busy(busy_, Busy::Saving);
        root_->Reload();
        GoToTop();
    }
    MakeFocusedRowVisible();
    RestartDocumentsTest();
    UpdateToolbar();
}

void TfwViewer::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Enter on the number pad carries the keypad modifier, which is masked out here. With Shift,
    // Ctrl or Alt, or while the form is shown, the key goes to the base class.
    if (!isEnter || ViewerFlag() || (event->modifiers() & ~Qt::KeypadModifier)) return TfwMDIForm::keyPressEvent(event);
    Guarded([this] { SwitchPage(1); });
}

bool TfwViewer::HandlesEnterKey() const { return ViewerFlag() && GetEditForm() && GetEditForm()->HandlesEnterKey(); }

void TfwViewer::ExpandAll()
{
    if (!IsTreeViewer()) return TfwMDIForm::ExpandAll();
    // Nodes that open can move the focus; while this is set, OnCanFocusRecord lets it pass without
    // checking for pending changes.
    const QScopedValueRollback busy(busy_, Busy::Expanding);
    root_->Tree()->ExpandAll();
}

void TfwViewer::CollapseAll()
{
    if (!IsTreeViewer()) return TfwMDIForm::CollapseAll();
    const QScopedValueRollback busy(busy_, Busy::Expanding);
    root_->Tree()->CollapseAll();
}

// Layouts and default values: of the edit form while it is shown

void TfwViewer::SaveLayout() { ViewerFlag() && IsInFront() ? GetEditForm()->SaveLayout() : TfwMDIForm::SaveLayout(); }
// When the form is shown but this window isn't in front, the layout of the list is meant.
void TfwViewer::SaveLayoutTo() { ViewerFlag() && IsInFront() ? GetEditForm()->SaveLayoutTo() : TfwMDIForm::SaveLayoutTo(); }
void TfwViewer::LoadLayout() { ViewerFlag() && IsInFront() ? GetEditForm()->LoadLayout() : TfwMDIForm::LoadLayout(); }
void TfwViewer::DeleteLayout() { ViewerFlag() && IsInFront() ? GetEditForm()->DeleteLayout() : TfwMDIForm::DeleteLayout(); }

void TfwViewer::SaveDefValues()
{
    // Only the edit form has default values, so on the list page nothing happens.
    if (ViewerFlag()) GetEditForm()->SaveDefValues();
}

void TfwViewer::EditLangText()
{
    const std::optional<int> objectType = current_->Info().langTextObject;
    // Lists whose level names no object type for texts have nothing to edit. Pending changes are
    // settled before the dialog, since the list is read again after it.
    if (!objectType || !CheckPendingChanges(true)) return;
    const Variant object = EntityItemValue();
    // A row without a key opens no dialog, and the list is refreshed only if EditLangTexts()
    // returns true.
    if (!object.IsNull() && GetForms()->EditLangTexts(*objectType, object.ToText())) RefreshData(true);
}
