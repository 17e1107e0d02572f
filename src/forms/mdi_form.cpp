// How a screen is made, shown, activated and closed.
#include "forms/mdi_form.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "core/row_writer.h"
#include "forms/edit_form.h"
#include "forms/filter_params.h"
#include "forms/form_container.h"
#include "forms/form_storage.h"
#include "forms/toolbar_proxy.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTabBar>
#include <QVBoxLayout>

namespace {

// One for the whole program. It empties by itself when the form is destroyed.
QPointer<TfwMDIForm> activeForm;
// True while Activate runs: a nested activation does nothing then, and CloseQuery refuses to
// close.
bool activating = false;

bool NumbersNewWindows() { return GetApp().GetParam(0, 4).ToBool(); }

// Whose record an editor on a page shows; nullptr: none's.
const DataSet* ShownBy(const QWidget& control)
{
    // The focus may be on a part inside an editor, so the search goes up through the parents and
    // stops at the window.
    for (const QWidget* part = &control; part && !part->isWindow(); part = part->parentWidget())
        if (const auto* const edit = dynamic_cast<const CustomEdit*>(part))
            return edit->Binding() ? edit->Binding()->GetDataSet() : nullptr;
    return nullptr;
}

// An editor in a cell is gone when the user comes back: his list is there still.
QWidget* WithoutCell(QWidget& control)
{
    for (QWidget* part = &control; part && !part->isWindow(); part = part->parentWidget())
        if (dynamic_cast<TfwGridSite*>(part)) return part;
    return &control;
}

}

TfwMDIForm* GetActiveMDIForm() { return activeForm; }

TfwMDIForm* FindMDIForm(QWidget* control)
{
    // The window itself is still tested, but not what lies above it, so a dialog does not count as
    // part of the form that owns it.
    for (; control; control = control->isWindow() ? nullptr : control->parentWidget())
        if (auto* const form = dynamic_cast<TfwMDIForm*>(control)) return form;
    return nullptr;
}

IfwFormContainer* GetFormContainer(const TfwMDIForm& form) { return form.Container(); }

TfwMDIForm::TfwMDIForm(const FormCreation& creation)
    : creation_(creation)
    , client_(new QWidget(this))
{
    // An inner form is reached through its container. It gets no window number and is not entered
    // among the open forms.
    if (creation_.container)
        setObjectName(creation_.formName);
    else {
        // A plain click finds the unnumbered window again. A form that has one window at most is always found.
        instance_ = SetInstanceName(*this, creation_.formName, creation_.context.NewWindow && !creation_.reusable && NumbersNewWindows());
        GetFormsSys().AddOpenForm(*this);
    }
    ownToolbar_ = CreateToolBar(*this, *this, false);
    activeToolbar_ = ownToolbar_.get();
    ownToolbar_->SetActive(true); // its shortcuts work
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    rows->addWidget(&ownToolbar_->Widget());
    rows->addWidget(client_, 1);
    storage_ = std::make_unique<TfwFormStorage>(creation_.formName);
}

TfwMDIForm::~TfwMDIForm()
{
    // The grids are child widgets and are destroyed only after this body, so the toolbars still
    // find them alive here.
    childToolbars_.clear(); // they let go of their grids
    ownToolbar_.reset();
}

bool TfwMDIForm::CreateFormInstance(const MDIFormClass& create, const FormCreation& creation, const TfwParams& params)
{
    if (!GetForms()->HasFormRight(creation.formName)) return false;
    const CursorGuard cursor(CursorKind::Hourglass);
    // The form may be destroyed while it is being opened; the guarded pointer then keeps Discard
    // from touching it.
    QPointer<TfwMDIForm> form;
    bool opened = false;
    Guarded([&] {
        form = create(creation);
        opened = form->Prepare(params) && form->Show(params);
    });
    // Reached after a refusal as well as after an error, since Guarded leaves opened false in both
    // cases.
    if (!opened && form) form->Discard();
    return opened;
}

// Makes and prepares the form but opens no data: that happens in ActivateInnerForm, when the form
// is first shown.
TfwMDIForm* TfwMDIForm::CreateInnerForm(const MDIFormClass& create, const FormCreation& creation, QWidget& host, const TfwParams& params)
{
    QPointer<TfwMDIForm> form;
    bool prepared = false;
    Guarded([&] {
        form = create(creation);
        prepared = form->Prepare(params);
        if (!prepared) return;
        // Several inner forms may share one host, so its layout is made only once.
        if (!host.layout()) (new QVBoxLayout(&host))->setContentsMargins(0, 0, 0, 0);
        host.layout()->addWidget(form);
        creation.container->RegisterInnerForm(*form);
    });
    if (!prepared && form) form->Discard();
    return prepared ? form : nullptr;
}

bool TfwMDIForm::Prepare(const TfwParams& params)
{
    // Remembered for DoClose, which calls FormClosing only if InitForm succeeded. InitContext
    // comes second, since it works on the grids and toolbars that the form has by then.
    initialized_ = InitForm(params);
    return initialized_ && InitContext(params);
}

bool TfwMDIForm::Show(const TfwParams& params)
{
    // Data and texts come before anything is shown. If either fails, CreateFormInstance discards
    // the form unseen.
    if (!OpenData(params, false) || !GetForms()->LocalizeForm(*this, GetFormName())) return false;
    BindCaller();
    SetUpCaption(params);
    // The caller has to know this form before SetLookupColumn is called there, or it would take
    // the form for closed and not wait.
    if (Caller()) Caller()->SetCalledForm(this);
    created_ = true;
    UpdateToolbar(); // nobody sees what it hides
    const WindowLock lock;
    DoBeforeShow();
    ShowInWorkArea();
    DoAfterShow();
    Activate();
    Later(this, [this] { // the menu that opened it has to close first
        // By then another form may be active, or the focus may already be somewhere in this one;
        // both are left alone.
        if (activeForm == this && !isAncestorOf(QApplication::focusWidget())) FocusContent();
    });
    return true;
}

// Nothing of a half-made form may reach the user.
void TfwMDIForm::Discard()
{
    // An error while closing must not prevent the deletion below, and there is nobody left to
    // handle it.
    try {
        DoClose();
    } catch (...) {
    }
    // The form is gone after this, so callers may not use it; both hold it by a guarded pointer.
    delete this;
}

bool TfwMDIForm::ActivateInnerForm(const TfwParams& params, bool repeated)
{
    bool shown = false;
    Guarded([&] {
        // The data are opened at each activation, while the rest of the setup is done only the
        // first time.
        if (!OpenData(params, repeated)) return;
        if (!shownOnce_) {
            if (!GetForms()->LocalizeForm(*this, GetFormName())) return;
            BindCaller();
            if (Caller()) Caller()->SetCalledForm(this);
            if (Container()->IsDocking() || !Container()->IsMasterForm(*this)) UpdateToolbar();
        }
        // Set only when all went well, so a failed first attempt is repeated in full at the next
        // activation.
        shownOnce_ = created_ = shown = true;
        show();
    });
    return shown;
}

bool TfwMDIForm::InitContext(const TfwParams& params)
{
    const IfwFormRegInfo& info = GetFormsSys().GetFormRegInfo(GetFormName());
    formID_ = info.GetFormID();
    formViewID_ = info.GetViewID();
    // An access value of null sets no limit. Only an explicit false makes the form read-only.
    if (!info.GetAccess().IsNull() && !info.GetAccess().ToBool()) SetReadOnlyAccess();
    LoadContextViews();
    ctxDefaultFilter_ = params.GetValue(QStringLiteral("CtxDefaultFilter"));
    ctxFilterText_ = params.GetValue(QStringLiteral("CtxFilterText")).ToText();
    ctxNoDefaultFilter_ = params.GetValue(QStringLiteral("CtxNoDefaultFilter")).ToBool();
    for (QWidget* grid : grids_) // where nothing is typed, letters look for a row
        for (TfwGridView* view : MakeListControl(grid)->GetViews())
            if (!view->OptionsData.Editing()) view->OptionsBehavior.IncSearch = true;
    // One toolbar that refuses ends the preparation, and the form is discarded.
    for (TfwToolBarProxy* toolbar : ToolBars())
        if (!toolbar->ApplyDefaultFilter()) return false;
    LoadStoredLayouts();
    return true;
}

// A default filter that fails must not lock people out of the list, nor out of the window in which it is put right.
bool TfwMDIForm::OpenData(const TfwParams& params, bool repeated)
{
    try {
        return ApplyCallParams(params, repeated);
    } catch (const Error&) {
        bool isFiltered = false;
        // DropFilter stands before the "or" so that every toolbar drops its filter, even after one
        // has reported success.
        for (TfwToolBarProxy* toolbar : ToolBars()) isFiltered = toolbar->DropFilter() || isFiltered;
        // If no filter was dropped, the error has another cause, and a second attempt would only
        // meet it again.
        if (!isFiltered) throw;
    }
    // Outside the try block, so an error without the filter reaches the caller. The user hears of
    // the dropped filter only once this attempt has ended without one.
    const bool opened = ApplyCallParams(params, repeated);
    TfwToolBarProxy::TellFilterFailed();
    return opened;
}

void TfwMDIForm::SetReadOnlyAccess()
{
    // Also locks grids that are added later, because RegisterGrids looks at this flag.
    editable_ = false;
    for (QWidget* grid : grids_)
        if (grid) MakeListControl(grid)->SetEditing(false);
    for (DataSource* source : DescendantsOf<DataSource>(*this)) SetDataSourceReadOnly(*source, true);
}

void TfwMDIForm::SetUpCaption(const TfwParams& params)
{
    // A caption from the parameters goes before the registered one; OpeningCaption then adds the
    // number or the caller's path.
    const QString given = params.GetValue(QStringLiteral("FormCaption")).ToText();
    const QString own = given.isEmpty() ? GetForms()->GetFormCaption(GetFormName()) : given;
    setWindowTitle(OpeningCaption(own, instance_, creation_.context, params));
}

bool TfwMDIForm::IsInDetailContainer() const { return Container() && !Container()->IsMasterForm(*this); }

// Grids and toolbars

void TfwMDIForm::RegisterGrids(std::initializer_list<QWidget*> grids)
{
    for (QWidget* grid : grids) {
        // A grid named twice is kept once, so a form may register its grids again.
        if (std::find(grids_.begin(), grids_.end(), grid) != grids_.end()) continue;
        const std::unique_ptr<ListControl> list = MakeListControl(grid);
        // Thrown before the grid is added, so the list holds only controls that show records.
        if (!list) throw Error(QStringLiteral("%1 shows no records.").arg(grid->objectName()));
        grids_.push_back(grid);
        GetForms()->SetupEditGrid(*grid);
        // After SetupEditGrid, so that a read-only form has the last word on editing.
        if (!editable_) list->SetEditing(false);
    }
    // The first grid becomes the main one, unless the toolbar already has a grid.
    if (!ownToolbar_->GetGrid() && !grids_.empty()) ownToolbar_->SetGrid(grids_.front());
}

void TfwMDIForm::ShowStoredForm(const QString& name)
{
    // The toolbar must let go of its grid before the grids are deleted.
    ownToolbar_->SetGrid(nullptr);
    for (const QPointer<QWidget>& grid : grids_) delete grid;
    grids_.clear();
    // The new name comes first, because the storage and the IDs below are looked up by the stored
    // name.
    storedName_ = name;
    storage_ = std::make_unique<TfwFormStorage>(GetStoredName());
    const IfwFormRegInfo& info = GetFormsSys().GetFormRegInfo(GetStoredName());
    formID_ = info.GetFormID();
    formViewID_ = info.GetViewID();
}

// There may be no active toolbar. Then there is no main list, grid or data set either, while
// ActiveToolBar falls back to the form's own.
ListControl* TfwMDIForm::MainList() const { return activeToolbar_ ? activeToolbar_->GetListControl() : nullptr; }
QWidget* TfwMDIForm::GetMainGrid() const { return activeToolbar_ ? activeToolbar_->GetGrid() : nullptr; }
DataSet* TfwMDIForm::GetDataSet() const { return activeToolbar_ ? activeToolbar_->GetDataSet() : nullptr; }
bool TfwMDIForm::HasMainGrid() const { return MainList() && !MainList()->IsTree(); }
QString TfwMDIForm::GetMainDataSetName() const { return GetDataSet() ? GetDataSet()->objectName() : QString(); }
IfwToolBar& TfwMDIForm::ToolBar() const { return *ownToolbar_; }
IfwToolBar& TfwMDIForm::ActiveToolBar() const { return activeToolbar_ ? *activeToolbar_ : *ownToolbar_; }
IfwFormStorage& TfwMDIForm::Storage() const { return *storage_; }

TfrmFilterParams& TfwMDIForm::FilterParams()
{
    // Made at first use. AskedParams does not make it, so merely asking leaves a form without
    // parameters as it is.
    if (!filterParams_) filterParams_ = new TfrmFilterParams(this);
    return *filterParams_;
}

TfrmFilterParams* TfwMDIForm::AskedParams() const
{
    return filterParams_ && filterParams_->CountParams(fpDataSetParam, TfrmFilterParams::Count::Shown) > 0 ? filterParams_ : nullptr;
}

IfwToolBar& TfwMDIForm::AddToolBar(QWidget& part)
{
    childToolbars_.push_back(CreateToolBar(*this, part, true));
    return *childToolbars_.back();
}

std::vector<TfwToolBarProxy*> TfwMDIForm::ToolBars() const
{
    // The form's own toolbar comes first, so loops over this list meet it before those of the
    // parts.
    std::vector<TfwToolBarProxy*> all{ownToolbar_.get()};
    for (const auto& toolbar : childToolbars_) all.push_back(toolbar.get());
    return all;
}

bool TfwMDIForm::SetActiveToolBar(IfwToolBar* toolbar)
{
    if (toolbar == activeToolbar_) return true;
    if (activeToolbar_) {
        // The check works on the data set of the active toolbar, so it must run before the switch.
        // If the user wants to stay, the old toolbar remains active.
        if (!CheckPendingChanges(true)) return false;
        activeToolbar_->SetActive(false);
    }
    activeToolbar_ = static_cast<TfwToolBarProxy*>(toolbar);
    return true;
}

QWidget* TfwMDIForm::WhereUserWas() const
{
    const auto windowOf = [](const TfwMDIForm& form) { return form.Container() ? static_cast<const QWidget*>(form.Container()) : &form; };
    // Forms in one container share its window, so moving between them does not count as coming
    // back.
    const bool isInFront = activeForm && windowOf(*activeForm) == windowOf(*this);
    if (isInFront || QApplication::mouseButtons() != Qt::NoButton) return nullptr; // a click says where
    const TfwMDIForm* const form = Container() && Container()->GetActiveForm() ? Container()->GetActiveForm() : this;
    QWidget* const last = form->lastFocus_;
    // A control that is hidden or disabled by now is no place to return to.
    return last && last->isVisible() && last->isEnabled() ? last : nullptr;
}

bool TfwMDIForm::FocusEntered(QWidget& control)
{
    if (followsFocus_) return true; // a question was answered, and the focus comes back
    lastFocus_ = WithoutCell(control);
    const QScopedValueRollback guard(followsFocus_, true);
    const auto serves = [&control, shown = ShownBy(control)](const TfwToolBarProxy* toolbar) { // the list, or the record page beside it
        const QWidget* const grid = toolbar->GetGrid();
        return grid && (grid->isAncestorOf(&control) || (shown && shown == toolbar->GetDataSet()));
    };
    for (TfwToolBarProxy* toolbar : ToolBars()) {
        // While the active toolbar serves the control it keeps its role, even if another one would
        // serve it too.
        if ((activeToolbar_ && serves(activeToolbar_)) || !serves(toolbar)) continue;
        if (toolbar->SetActive(true)) break;
        // The switch was refused, so the focus returns to the list whose toolbar stays active.
        // That calls this method again, and the flag above ends the call at once.
        if (GetMainGrid()) GetMainGrid()->setFocus();
        return false;
    }
    if (activeToolbar_) activeToolbar_->ControlFocused(control);
    return true;
}

void TfwMDIForm::UpdateToolbar()
{
    if (toolbarUpdateSuspended_ || IsClosing()) return;
    const ActionUpdate update;
    UpdateReturnValueAction();
    UpdateActionStates();
    for (TfwToolBarProxy* toolbar : ToolBars()) {
        toolbar->UpdateActions(2);
        toolbar->UpdateExtFunctions();
    }
}

void TfwMDIForm::UpdateActionStates()
{
    for (TfwToolBarProxy* toolbar : ToolBars()) toolbar->UpdateActions(1);
}

// Activation

bool TfwMDIForm::Activate()
{
    if (activeForm == this || activating || IsClosing()) return true;
    const QScopedValueRollback guard(activating, true);
    const QPointer<TfwMDIForm> previous = activeForm;
    // Only forms in the same container have to settle first. Separate windows may each keep an
    // unfinished record.
    if (previous && Container() && previous->Container() == Container() && !previous->CheckPendingChanges(true)) {
        if (!previous->isActiveWindow()) previous->activateWindow(); // a panel may have one of its own
        previous->FocusContent(); // what is typed there waits for an answer
        return false;
    }
    // Set before anybody is told, so whoever asks for the active form during the notices gets the
    // new one. The previous form hears first that it is no longer active.
    activeForm = this;
    const ActionUpdate update;
    if (previous) {
        previous->ActiveChanged(false);
        for (TfwToolBarProxy* toolbar : previous->ToolBars()) toolbar->UpdateShortcutState();
    }
    if (Container()) Container()->SetActiveForm(this);
    for (TfwToolBarProxy* toolbar : ToolBars()) toolbar->UpdateShortcutState();
    ActiveChanged(true);
    TellContext();
    if (IfwMainForm* const main = GetMainFormIntf()) {
        main->HideAutoHidePanels();
        main->ActionsSys().UpdateMainActions();
    }
    Later(this, [this] { // a window that comes forward again may put the focus on the heading of its pages
        const QWidget* const focus = QApplication::focusWidget();
        if (activeForm == this && qobject_cast<const QTabBar*>(focus) && isAncestorOf(focus)) FocusContent();
    });
    return true;
}

void TfwMDIForm::TellContext(bool closing)
{
    // A closing form is reported even if it is not the active one. An error in the listener is
    // caught here and does not stop the activation or the closing.
    if (GetForms() && GetFormsSys().ContextChanged && (closing || activeForm == this))
        Guarded([&] { GetFormsSys().ContextChanged(*this, closing); });
}

void TfwMDIForm::FocusContent()
{
    QWidget *const last = focusWidget(), *const grid = GetMainGrid();
    const bool isHeading = qobject_cast<QTabBar*>(last); // of pages: a new one puts the focus there by itself
    // Visibility is tested relative to the form, so this works even while the window itself is not
    // shown. The last used control goes first, then the main grid, then the first editor.
    if (last && last != this && !isHeading && last->isVisibleTo(this) && last->isEnabledTo(this))
        last->setFocus();
    else if (grid && grid->isVisibleTo(this))
        grid->setFocus();
    else
        FocusFirstEditor(FocusPanel());
}

void TfwMDIForm::keyPressEvent(QKeyEvent* event)
{
    const bool arrow = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down,
               isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (arrow && (event->modifiers() & Qt::ControlModifier) && focusWidget())
        StepFocus(*focusWidget(), event->key() == Qt::Key_Up);
    else if (isEnter && event->modifiers() == Qt::NoModifier && dynamic_cast<TfwGridSite*>(focusWidget()) && ChooseRow())
        event->accept();
    else if (!HandlesEnterKey() || !GoToNextControl(*this, *event))
        TfwAdvancedForm::keyPressEvent(event);
}

// Closing

bool TfwMDIForm::PostPending()
{
    DataSet* const dataSet = GetDataSet();
    // With the connection lost nothing can be saved, so the answer is true and the user is not
    // held back.
    if (!dataSet || (GetMainFormIntf() && GetMainFormIntf()->IsConnectionLost())) return true;
    bool posted = false;
    Guarded([&] {
        try {
            // What is typed in a cell has to reach the record before the record is posted. A
            // failed Post counts as done if the data set is no longer editing.
            posted = (!MainList() || MainList()->PostEditing()) && (!dataSet->IsEditing() || dataSet->Post() || !dataSet->IsEditing());
        } catch (const ChangedByOthers& error) { // reading the data again begins with saving, which ends here
            const QString question = error.Text() + QStringLiteral("\r\n\r\nPřejete si zrušit změny?");
            // If the user keeps his changes, or cancelling them fails, the record stays in editing
            // and the answer is false.
            if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes || !dataSet->Cancel()) return;
            IfwDS* const stored = GetDSIntf(dataSet, true);
            posted = !stored || stored->ReopenChecked(true);
        }
    });
    return posted;
}

bool TfwMDIForm::CheckPendingChanges(bool canStay)
{
    IfwDS* const dataSet = GetDSIntf(GetDataSet(), true);
    if (!dataSet || (GetMainFormIntf() && GetMainFormIntf()->IsConnectionLost())) return true;
    // The open cell is posted first, because the data set can only ask about changes that have
    // reached it.
    if (MainList() && !MainList()->PostEditing()) return false;
    bool settled = false;
    // An error during saving leaves settled false, so the caller stops just as if the user had
    // cancelled.
    Guarded([&] { settled = dataSet->AskSave(canStay) != DialogResult::Cancel; });
    return settled;
}

bool TfwMDIForm::SettleForRun()
{
    // Without input in progress the window is not brought forward. Otherwise it comes to the front
    // first, so the user sees what the question is about.
    if (!HasUnsavedInput()) return true;
    (Container() ? static_cast<TfwAdvancedForm*>(Container()) : this)->BringToFront();
    return CheckPendingChanges(true);
}

bool TfwMDIForm::HasUnsavedInput() const
{
    // Looks at every toolbar and data source of the form, not just the active list. A record
    // opened for editing counts even if nothing in it was changed.
    const auto isEdited = [](const auto& owner) { return owner->GetDataSet() && owner->GetDataSet()->IsEditing(); };
    return std::ranges::any_of(ToolBars(), isEdited) || std::ranges::any_of(DescendantsOf<DataSource>(*this), isEdited);
}

// A form that waits for a called one cannot be closed. The question about changes stands last, so
// it is asked only if closing is possible at all.
bool TfwMDIForm::CloseQuery() { return !waits_ && !activating && CheckPendingChanges(true); }

void TfwMDIForm::DoClose()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    // Told first, while the form and its data are still complete.
    TellContext(true);
    if (activeForm == this) {
        const ActionUpdate update;
        ActiveChanged(false);
        activeForm = nullptr;
    }
    if (initialized_) FormClosing(); // else its data were never made
    if (IfwCallerForm* const caller = Caller()) {
        // The caller forgets this form before it is enabled again, so nothing there can still take
        // it for the called one.
        caller->ClearCalledForm(this);
        caller->SetLookupColumn(nullptr);
    }
}
