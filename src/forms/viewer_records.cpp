// The edit page of a stored list: which row it shows, and what the record actions do.
#include "base/formats.h"
#include "controls/control_data.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/input_dialogs.h"
#include "forms/toolbar.h"
#include "forms/viewer.h"
#include "forms/viewer_tree.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QLayout>
#include <QScopeGuard>
#include <numeric>

// The edit form

TfwEditForm* TfwViewer::EnsureEditForm()
{
    // Each level keeps its own form once it is made. A failure on the way stores nothing, so the
    // next call tries again, and callers must be ready for null.
    if (current_->EditForm) return current_->EditForm;
    if (!current_->HasEditForm()) return nullptr;
    const CursorGuard cursor(CursorKind::Hourglass);
    const EditFormClass create = GetFormsSys().GetEditFormClass(current_->Info().editForm);
    if (!create) return nullptr;
    // Until the last line the pointer owns the form, so a failed InitEditForm destroys it. Adding
    // it to the layout makes it a child of the edit page, which owns it from then on; release()
    // only gives up the second claim.
    std::unique_ptr<TfwEditForm> form(create(*this));
    if (form->objectName().isEmpty()) form->setObjectName(current_->Info().editForm);
    if (!form->InitEditForm()) return nullptr;
    form->LoadStoredLayout();
    form->hide();
    editPage_->layout()->addWidget(form.get());
    return current_->EditForm = form.release();
}

// The items of vwsEditFields, then the row's key and what is above it.
TfwParams TfwViewer::BuildEditParams(bool forNew)
{
    TfwParams params;
    PrepareEditParams(params, forNew);
    for (const NamedItems::Item& item : current_->Info().editFields.All())
        params.SetValue(item.name, current_->GetTypedOrFieldValue(item.name, item.value.trimmed()));
    // The key and the parent are written after the stored items, so that an item of the same name
    // does not displace them.
    params.SetValue(QStringLiteral("ID"), current_->GetKeyValue());
    if (current_->IsTree()) params.SetValue(QStringLiteral("ParentID"), current_->GetParentKeyValue());
    return params;
}

bool TfwViewer::LoadEditForm()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    // An empty level does not even create the form. False therefore means no row, no form or a
    // record that would not load, and callers decide which page to show then.
    TfwEditForm* const form = current_->IsDataEmpty() ? nullptr : EnsureEditForm();
    if (!form || !form->LoadRecord(BuildEditParams(false))) return false;
    ApplyEditLock();
    return true;
}

// The test for a missing level must stay before the call on it.
bool TfwViewer::IsEditLocked() { return ToolBar().IsReadOnly() || !current_ || current_->IsReadOnly() || !editable_; }

void TfwViewer::ApplyEditLock()
{
    if (GetEditForm()) GetEditForm()->SetReadOnly(IsEditLocked());
}

void TfwViewer::SetEditable(bool editable)
{
    editable_ = editable;
    ApplyEditLock();
    UpdateToolbar();
}

void TfwViewer::TreeStateChanged()
{
    // When the user chooses to stay, or saving fails, the tree state is left as it was.
    if (!CheckPendingChanges(true)) return;
    TfwMDIForm::TreeStateChanged();
    if (IsInFront()) ApplyEditLock();
}

bool TfwViewer::HasPendingChanges() const
{
    return ViewerFlag() && GetEditForm() && (GetEditForm()->IsInserting() || GetEditForm()->IsEditing());
}
bool TfwViewer::IsInserting() const { return ViewerFlag() && GetEditForm() && GetEditForm()->IsInserting(); }
bool TfwViewer::IsEditing() const { return ViewerFlag() && GetEditForm() && GetEditForm()->IsEditing(); }

// Pages

// A page that goes hands the focus to whatever comes next: in a container that may be another screen.
void TfwViewer::KeepFocusHere()
{
    if (isAncestorOf(window()->focusWidget())) Client().setFocus(); // also behind a question that is still closing
}

void TfwViewer::ShowEditPage()
{
    MakeFocusedRowVisible();
    FollowMaster();
    // The form must exist here: callers have either loaded a record into it or begun a new one.
    TfwEditForm& form = *GetEditForm();
    KeepFocusHere();
    // The forms of all levels share this page, so those of the other levels are hidden.
    for (QWidget* other : editPage_->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) other->setVisible(other == &form);
    pages_->SetActivePage(editPage_);
    FocusFirstEditor();
    UpdateToolbar();
}

void TfwViewer::FocusFirstEditor() { ::FocusFirstEditor(GetEditForm()->FocusPanel()); }

void TfwViewer::ShowGridPage()
{
    KeepFocusHere();
    if (ViewerFlag() && GetEditForm()) {
        // The record is let go while the edit page is still active, before the pages change.
        GetEditForm()->CloseRecord();
        GetEditForm()->hide();
    }
    pages_->SetActivePage(gridPage_);
    if (IsClosing()) return;
    Later(this, [this] { FocusMainControl(); });
    UpdateToolbar();
}

void TfwViewer::FollowMaster()
{
    if (!IsMasterViewer()) return;
    Container()->SetParam(QStringLiteral("fc_MasterKeyValue"), GetEditForm() ? GetEditForm()->GetKeyValue() : Variant());
    Container()->SetParam(QStringLiteral("MasterDMSKeyValue"), EntityItemValue());
    if (!ViewerFlag()) return; // opening the page makes the details
    Container()->RefreshActiveDetail();
    Container()->FireCallbacks(QStringLiteral("fc_AfterMasterSeek"));
}

void TfwViewer::ShowRow()
{
    // Here the row has changed under an open form, so a record that does not load sends the user
    // back to the list. OpenEditSheet instead leaves the page as it is.
    if (LoadEditForm())
        FollowMaster();
    else
        ShowGridPage();
}

void TfwViewer::OpenEditSheet()
{
    if (!HasCurrentRow()) return;
    if (!LoadEditForm()) return;
    if (ViewerFlag())
        FollowMaster();
    else
        ShowEditPage();
}

void TfwViewer::SwitchPage(int page)
{
    // Page 1 is the edit page and any other number means the list, which is reached only when
    // unsaved changes are settled.
    if (page == 1)
        OpenEditSheet();
    else if (ViewerFlag() && CheckPendingChanges(true))
        ShowGridPage();
}

void TfwViewer::RowChanged()
{
    // Saving, deleting and rereading move through rows that the user never chose. Code that sets
    // busy_ must therefore show the final row and restart the documents test itself.
    if (busy_ != Busy::No || IsClosing()) return;
    if (root_->LoadsInBlocks() && root_->Data().HasMoreRows()) FetchNextRows();
    RestartDocumentsTest();
    if (ViewerFlag()) ShowRow();
}

void TfwViewer::ViewerHook()
{
    // The question is put without Cancel, as the caller cannot be held back; what is left to stop
    // the reload is a save or a detail that fails.
    if (!CheckPendingChanges(false)) return;
    // The reload starts from the root, so a form of a lower level would lose its row. While the
    // master is still being inserted there is no saved record whose details could be edited.
    if (ViewerFlag() && (current_ != root_.get() || (Container() && Container()->IsMasterInserting()))) ShowGridPage();
    ReloadFromTop();
    if (ViewerFlag()) ShowRow();
}

// Unsaved changes

bool TfwViewer::CheckPendingChanges(bool canStay)
{
    // Details are settled before the master's own record; if one of them refuses, the master is
    // not asked about at all.
    if (IsMasterViewer() && !Container()->SettleDetails(canStay)) return false;
    if (!IsInFront()) return TfwMDIForm::CheckPendingChanges(canStay);
    if (!HasPendingChanges() || (GetMainFormIntf() && GetMainFormIntf()->IsConnectionLost())) return true;
    // Yes is the answer when nobody is asked: with confirmation switched off, changes are saved
    // silently. A form that was not touched counts as No, so a new record opened by mistake
    // vanishes without a question.
    DialogResult answer = DialogResult::Yes;
    if (GetEditForm()->IsUntouched())
        answer = DialogResult::No;
    else if (GetDB().GetConfirmSave())
        answer = FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, canStay ? mbYesNoCancel : mbYesNo);
    if (answer == DialogResult::Yes) return SaveEditSheet();
    if (answer == DialogResult::No) CancelEditing();
    // Cancel gives false and leaves the form as it is. Yes has returned above with the result of
    // the save, so a failed save keeps the caller from moving on too.
    return answer == DialogResult::No;
}

void TfwViewer::CancelEditing()
{
    // This has to be read first, since cancelling ends the inserting state.
    const bool wasNew = GetEditForm()->IsInserting();
    GetEditForm()->CancelRecord();
    RestartDocumentsTest();
    // The form goes back to the row on which the list stands. After a new record that is a
    // different key, so the details have to follow; after an edit the key is the same.
    if (!LoadEditForm())
        ShowGridPage();
    else if (wasNew)
        FollowMaster();
    UpdateToolbar();
}

void TfwViewer::CancelRecord()
{
    if (!IsInFront()) return TfwMDIForm::CancelRecord();
    if (HasPendingChanges()
        && FwMessageDlg(QStringLiteral("Přejete si zrušit změny?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes)
        CancelEditing();
}

// Saving

void TfwViewer::SaveRecord()
{
    if (!IsInFront())
        TfwMDIForm::SaveRecord();
    else if (ViewerFlag())
        SaveEditSheet();
}

// Saves the record and then brings the list up to date, in two guarded steps. The result speaks of
// the first step only: true means the record is stored, even when the list could not be read
// again. Without a form there is nothing to save, which counts as success.
bool TfwViewer::SaveEditSheet()
{
    TfwEditForm* const form = GetEditForm();
    if (!form) return true;
    const bool wasNew = form->IsInserting();
    TfwSaveInfo info;
    bool saved = false;
    // If the save breaks off midway the flag keeps its false, and the form stays open with the
    // user's input.
    Guarded([&] { saved = form->SaveRecord(info); });
    if (!saved) return false;

    Guarded([&] { // the record is saved: what fails now is the list
        // A new record may belong anywhere in the list, so it is searched for after a full reread.
        // A plain edit gets by with a soft refresh in the branch below.
        if (wasNew || info.reload || current_->Info().multiEdit)
            ShowSavedRow(form->GetKeyValue());
        else {
            // Comparing the key before and after the refresh shows whether the row is still there:
            // an edit can make it fail the filter, and the list then stands on another row.
            const Variant row = current_->GetKeyValue();
            {
                const QScopedValueRollback busy(busy_, Busy::Saving);
                current_->Refresh(true);
                if (info.expand && current_->Tree()) current_->Tree()->ReloadChildren();
            }
            if (!current_->GetKeyValue().IsSame(row)) { // it left the list
                // Taken now, because ShowSavedRow may load another record into the form.
                const Variant saved = form->GetKeyValue();
                ShowSavedRow(saved);
                if (ViewerFlag() && !form->GetKeyValue().IsSame(saved)) ShowGridPage(); // nobody may type into the next one by mistake
            }
        }
    });
    RestartDocumentsTest();
    ApplyEditLock();
    if (ViewerFlag()) FollowMaster();
    MakeFocusedRowVisible();
    UpdateToolbar();
    return true;
}

// The saved row comes first and passes the filter, so that it is found in a list of any length.
void TfwViewer::ShowSavedRow(const Variant& key)
{
    bool found = false;
    {
        const QScopedValueRollback busy(busy_, Busy::Saving);
        current_->BeginUpdate();
        IfwSQL& sql = current_->Data().GetSQLIntf();
        sql.SetKeepID(key);
        // Both must be undone even when the refresh throws: otherwise the key would go on passing
        // the filter in later queries, and the list would stay in its update state.
        const auto done = qScopeGuard([&] {
            sql.SetKeepID({});
            current_->EndUpdate();
        });
        current_->Refresh(false);
        found = current_ == root_.get() ? LocateKey(key) : current_->LocateKey(key);
        if (!found) GoToTop();
    }
    if (found) return;
    // The caption is read while the form still holds the saved record; LoadEditForm below replaces
    // it with the row at the top.
    const QString caption = GetEditForm()->GetRecordCaption();
    FwMessageDlg(QStringLiteral("Záznam %1byl úspěšně uložen,\r\nale nevyhověl aplikovanému filtru/pohledu.\r\nNebude tedy zobrazen.\r\n"
                                "Aby jste jej zobrazili zrušte filtr nebo změňte pohled.\r\n")
                     .arg(caption.isEmpty() ? QString() : '\'' + caption + "' "),
        DialogType::Information);
    if (!LoadEditForm()) ShowGridPage();
}

// New rows

void TfwViewer::AddRecord(bool child)
{
    if (!IsInFront()) return TfwMDIForm::NewRecord();
    if (!current_->HasEditForm() || !CheckPendingChanges(true)) return;
    TfwEditForm* const form = EnsureEditForm();
    if (!form) return;
    if (IsEditLocked() || !current_->CanInsert()) {
        FwMessageDlg(InLanguage("Nový řádek zde nelze přidat.", "It is not allowed to insert new row."), DialogType::Information);
        return;
    }
    // The parameters describe the row on which the list stands, as the new one has no key yet. In
    // a tree ChildNew tells the form whether the node is to lie below that row.
    TfwParams params = BuildEditParams(true);
    if (current_->IsTree()) params.SetValue(QStringLiteral("ChildNew"), child);
    if (!form->NewRecord(params)) {
        if (ViewerFlag()) ShowRow(); // the form may have let go of the row before
        return;
    }
    // ApplyEditLock is not run on this path, so a form left read-only by the last record is opened
    // here; the lock was tested above.
    form->SetReadOnly(false);
    for (const TfwTabSheet* page :
        DescendantsOf<TfwTabSheet>(*form)) // each begins with its first editor, not where the last record was left
        if (QWidget* const last = page->focusWidget(); last && !last->hasFocus()) last->clearFocus();
    if (ViewerFlag()) {
        FollowMaster();
        FocusFirstEditor();
    } else
        ShowEditPage();
    UpdateToolbar();
}

// Deleting

bool TfwViewer::ConfirmDelete(int below)
{
    // In a tree the selected nodes are counted here, and those lying below them come separately as
    // the second number.
    return ::ConfirmDelete(current_->Tree() ? int(current_->Tree()->Selected(false).size()) : current_->SelectedCount(), below);
}

void TfwViewer::DeleteRecord()
{
    if (!IsInFront()) return TfwMDIForm::DeleteRecord();
    const bool isNew = ViewerFlag() && GetEditForm()->IsInserting();
    // A record not yet saved has nothing to delete in the database, so deleting it means dropping
    // the input.
    if (isNew) {
        if (ConfirmDelete(0)) CancelEditing();
        return;
    }
    if (!HasCurrentRow()) return;
    // Read before the question, so that it can state the full extent: two result sets with 3 and 2
    // rows add 5 records to the selected ones.
    const std::vector<ResultSet> below = current_->Tree() ? current_->Tree()->ReadAllBelowSelected() : std::vector<ResultSet>();
    if (!ConfirmDelete(std::accumulate(below.begin(), below.end(), 0, [](int sum, const ResultSet& rows) { return sum + rows.Rows(); })))
        return;
    TfwEditForm* const form = EnsureEditForm();
    if (!form) return;
    QString problem;
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        const QScopedValueRollback busy(busy_, Busy::Deleting);
        toDelete_.clear();
        // Parameters of every record are collected before the first is deleted, since they are
        // read from rows of the list. If the form refuses one of them, the method ends with
        // nothing deleted.
        const auto prepare = [&] {
            toDelete_.push_back(BuildEditParams(false));
            return form->PrepareDelete(toDelete_.back());
        };
        for (const ResultSet& rows : below)
            if (!current_->ForEachOf(rows, prepare)) return;
        // Selected nodes are put behind everything that lies below them, and DeleteCurrentRecord
        // keeps that order, so children go before their parents.
        if (!ForEachSelected(prepare)) return;
        // The position is remembered while the rows still exist and restored only after the
        // reread.
        const std::function<void()> restorePosition = SavePosition();
        if (ViewerFlag()) form->CloseRecord();
        // A problem is kept as text and shown at the very end, when the list is current again and
        // no longer busy.
        DeleteInTransaction(problem);
        root_->Refresh(false);
        restorePosition();
    }
    RestartDocumentsTest();
    if (ViewerFlag()) ShowRow();
    UpdateToolbar();
    if (!problem.isEmpty()) FwMessageDlg(problem, DialogType::Warning);
}

bool TfwViewer::DeleteCurrentRecord()
{
    if (!IsInFront()) return TfwMDIForm::DeleteCurrentRecord();
    // The first record that cannot be deleted ends the run, and the false tells the caller.
    return std::all_of(toDelete_.begin(), toDelete_.end(), [this](const TfwParams& row) { return GetEditForm()->DeleteRecord(row); });
}

// Reading again

void TfwViewer::RefreshForm()
{
    if (!IsInFront()) return TfwMDIForm::RefreshForm();
    if (!CheckPendingChanges(true)) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const Variant shown = ShownRecord();
    RefreshData(ViewerFlag());
    LeaveWhenGone(shown);
}

bool TfwViewer::RefreshData(bool soft)
{
    {
        const QScopedValueRollback busy(busy_, Busy::Saving);
        // On the edit page of the root the form's record is what the user is looking at, so its
        // key is the one to find again. Otherwise the root's current row is.
        const Variant key = ViewerFlag() && current_ == root_.get() ? GetEditForm()->GetKeyValue() : root_->GetKeyValue();
        root_->BeginUpdate();
        const auto done = qScopeGuard([this] { root_->EndUpdate(); });
        // The key is searched for only when Refresh returns false; if it has gone, the list starts
        // from the top.
        if (!root_->Refresh(soft) && !LocateKey(key)) GoToTop();
    }
    MakeFocusedRowVisible();
    RestartDocumentsTest();
    // RowChanged was silenced during the refresh, so the form is loaded here, after busy_ has been
    // restored.
    if (ViewerFlag()) ShowRow();
    return true;
}

void TfwViewer::RefreshUnasked()
{
    const Variant shown = ShownRecord();
    TfwMDIForm::RefreshUnasked();
    LeaveWhenGone(shown);
}

Variant TfwViewer::ShownRecord() { return ViewerFlag() ? GetEditForm()->GetKeyValue() : Variant(); }

// When somebody else deleted the record that was shown, the list comes back: nobody may type into the next one by mistake.
void TfwViewer::LeaveWhenGone(const Variant& shown)
{
    // Null means that no edit page was open, so nobody can lose sight of a record.
    if (shown.IsNull()) return;
    // Read before the page changes, because ShownRecord gives null once the list is in front.
    const Variant now = ShownRecord();
    if (!now.IsSame(shown) && ViewerFlag()) SwitchPage(0);
    TellWhenGone(shown, now);
}

// Toolbar

void TfwViewer::UpdateActionStates()
{
    // The base sets its states first; what follows overrides them for the screen in front.
    TfwMDIForm::UpdateActionStates();
    if (!current_ || !IsInFront()) return;
    IfwToolBar& bar = ToolBar();
    const bool onForm = ViewerFlag(), empty = !HasCurrentRow(), hasForm = current_->HasEditForm();
    const bool locked = IsEditLocked(), pending = HasPendingChanges();
    // A detail row needs a saved master to belong to, so nothing can be added while the master is
    // empty or still being inserted.
    const bool masterReady = !IsInDetailContainer() || (!Container()->IsMasterEmpty() && !Container()->IsMasterInserting());
    const bool canInsert = hasForm && !locked && current_->CanInsert() && masterReady;
    bar.SetPageState(onForm, onForm, hasForm && !onForm && !empty);
    bar.GetNewAction().SetEnabled(canInsert);
    bar.GetNewChildAction().SetVisible(IsTreeViewer());
    bar.GetNewChildAction().SetEnabled(canInsert && !empty);
    // This does not use the common lock: whether the level permits deleting is left to CanDelete.
    // An empty list still allows it during an insert, where DeleteRecord just drops the new
    // record.
    bar.GetDeleteAction().SetEnabled(hasForm && !bar.IsReadOnly() && editable_ && current_->CanDelete() && (!empty || IsInserting()));
    bar.GetSaveAction().SetEnabled(onForm && !locked && pending);
    bar.GetCancelAction().SetEnabled(onForm && !locked && pending);
    bar.GetAction(QStringLiteral("actEdit")).SetVisible(false); // rows open on the edit page
    bar.GetTreeStateAction().SetVisible(false);
    // A tree always shows it. A list without details keeps the visibility it already had, and one
    // with details hides it; collapsing then copies the result.
    bar.GetExpandAction().SetVisible(IsTreeViewer() || (root_->Details().empty() && bar.GetExpandAction().GetVisible()));
    bar.GetCollapseAction().SetVisible(bar.GetExpandAction().GetVisible());
    for (IfwAction* action : {&bar.GetExpandAction(), &bar.GetCollapseAction()}) action->SetEnabled(!onForm);
    for (IfwAction* action : {&bar.GetFirstAction(), &bar.GetPriorAction(), &bar.GetNextAction(), &bar.GetLastAction()}) {
        // Only a tree sets these here, by whether it has a row; other lists keep the states from
        // the base.
        if (IsTreeViewer()) action->SetEnabled(!empty);
        if (Gantt()) action->SetVisible(false);
    }
    bar.GetEditLangTextAction().SetVisible(current_->Info().langTextObject.has_value());
    bar.GetEditLangTextAction().SetEnabled(!bar.IsReadOnly() && !empty && !EntityItemValue().IsNull());
    if (IfwAction* const defaults = bar.FindAction(QStringLiteral("actSaveDefValues"))) {
        defaults->SetVisible(hasForm);
        defaults->SetEnabled(onForm && !locked);
    }
}
