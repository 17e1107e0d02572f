// What the record and layout actions do on a screen that doesn't say otherwise.
#include "base/formats.h"
#include "controls/chart_view.h"
#include "controls/control_data.h"
#include "controls/org_chart.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include "core/db.h"
#include "core/fw_data_set.h"
#include "core/pump.h"
#include "forms/form_storage.h"
#include "forms/input_dialogs.h"
#include "forms/mdi_form.h"
#include "forms/screen_controls.h"
#include "forms/toolbar_proxy.h"
#include "shell/guard.h"
#include <QApplication>
#include <QScopeGuard>
#include <QScopedValueRollback>

std::function<void()> TfwMDIForm::SavePosition() const
{
    return MainList() ? MainList()->SavePosition() : [] {};
}

bool TfwMDIForm::FocusMainGrid()
{
    ListControl* const list = MainList();
    if (!list) return true;
    if (list->Widget().isVisible()) list->Widget().setFocus(); // a viewer's record page keeps it
    return list->PostEditing();
}

void TfwMDIForm::NewRecord()
{
    DataSet* const dataSet = GetDataSet();
    if (!FocusMainGrid() || !dataSet) return;
    IfwDEO* const engine = GetDEOIntf(dataSet, true);
    if (!engine) {
        dataSet->Append();
        return;
    }
    if (engine->GetSQLIntf().HasFilterItems()) {
        FwMessageDlg(QStringLiteral("Nejdříve ukončete kontextový filtr."), DialogType::Warning);
        return;
    }
    if (MainList() && MainList()->IsTree())
        engine->InsertRecord();
    else
        engine->AppendRecord();
}

void TfwMDIForm::SaveRecord()
{
    if (FocusMainGrid() && GetDSIntf(GetDataSet(), true)) PostPending();
}

void TfwMDIForm::CancelRecord()
{
    if (IfwDS* const dataSet = GetDSIntf(GetDataSet(), true)) dataSet->AskCancel(true);
}

// Those that are selected, or the current one. The newest goes first, since it may rest on one before it.
void TfwMDIForm::DeleteRecord()
{
    DataSet* const dataSet = GetDataSet();
    std::vector<Bookmark> rows;
    if (const TfwGridView* const view = GetGridView(GetMainGrid()); view && !IsInserting())
        for (const int record : view->DataController.SelectedRecords()) rows.push_back(view->DataController.BookmarkOf(record));
    std::ranges::sort(rows, std::greater());
    const bool areSeveral = rows.size() > 1;
    const bool isElsewhere = rows.size() == 1 && rows[0] != dataSet->GetBookmark(); // it was marked, and the focus walked on
    if (isElsewhere && !dataSet->GotoBookmark(rows[0])) return;
    if (areSeveral ? !CheckPendingChanges(true) || !ConfirmDelete(int(rows.size())) : !GetDB().AskDelete(dataSet, GetDSIntf(dataSet, true)))
        return;
    const std::function<void()> restorePosition = SavePosition();
    QString problem;
    const auto deleteRow = [&](Bookmark row) { return dataSet->GotoBookmark(row) && DeleteInTransaction(problem); };
    const auto deleteAll = [&] {
        const DataSet::RecordMark mark = dataSet->GetMark();
        dataSet->DisableControls(); // the list would sort the rest after each
        const auto shown = qScopeGuard([&] { dataSet->EnableControls(); });
        if (!GetDB().RunInTransaction([&] { return std::ranges::all_of(rows, deleteRow); })) return false;
        dataSet->GotoMark(mark);
        return true;
    };
    const bool deleted = areSeveral ? deleteAll() : DeleteInTransaction(problem);
    if (!deleted) RefreshData(false); // as the database has it after the rollback
    restorePosition();
    if (!problem.isEmpty()) FwMessageDlg(problem, DialogType::Warning);
}

bool TfwMDIForm::DeleteInTransaction(QString& problem)
{
    try {
        return GetDB().RunInTransaction([this] { return DeleteCurrentRecord(); });
    } catch (const SilentAbort&) {
    } catch (const DatabaseError&) {
        problem = QStringLiteral("Záznam nelze odstranit, pravděpodobně na něj existuje odkaz.");
    } catch (const Error& error) {
        problem = error.Text();
    }
    return false;
}

bool TfwMDIForm::DeleteCurrentRecord()
{
    DataSet* const dataSet = GetDataSet();
    if (!dataSet) return false;
    const bool isNew = dataSet->State() == DataSetState::Insert;
    if (dataSet->IsEditing() && !dataSet->Cancel()) return false;
    return isNew || dataSet->Delete();
}

void TfwMDIForm::Go(ListControl::Move move)
{
    ListControl* const list = MainList();
    if (!list || !FocusMainGrid() || GetDB().IsDataSetEmpty(list->GetDataSet())) return;
    const CursorGuard cursor(move == ListControl::Move::Last ? CursorKind::Hourglass : CursorKind::Normal);
    if (IfwDEO* const engine = GetDataEngine(); engine && move == ListControl::Move::Last) engine->FetchMore(true);
    list->Go(move);
}

void TfwMDIForm::TreeStateChanged() { ApplyGridEditing(!ActiveToolBar().IsReadOnly()); }

void TfwMDIForm::ApplyGridEditing(bool readOnly)
{
    readOnly = readOnly || !editable_;
    if (ListControl* const list = MainList()) {
        if (readOnly || ControlsGridEditing(list->Widget())) list->SetEditing(!readOnly);
        if (list->GetDataSource()) SetDataSourceReadOnly(*list->GetDataSource(), readOnly);
    }
    if (activeToolbar_) activeToolbar_->SetReadOnly(readOnly);
}

void TfwMDIForm::ExpandAll()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    if (MainList()) MainList()->ExpandAll(true);
}

void TfwMDIForm::CollapseAll()
{
    if (MainList()) MainList()->ExpandAll(false);
}

void TfwMDIForm::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    if (TfwDataSet* const main = DataSetToFwDataSet(GetDataSet())) main->RefreshLookups();
    ListControl* const list = MainList();
    if (!list) {
        RefreshData(false);
        return;
    }
    const Variant shown = KeyOfRecord();
    const std::function<void()> restorePosition = list->SavePosition();
    const std::vector<DataSet*> dataSets = list->GetDataSets();
    for (auto dataSet = dataSets.rbegin(); dataSet != dataSets.rend(); ++dataSet) // details first: masters load them again
        if (IfwDEO* const stored = GetDEOIntf(*dataSet, true); stored && stored->Active()) {
            stored->GetSQLIntf().ForgetChangedRows();
            stored->ReopenChecked(true);
        }
    restorePosition();
    if (!ActiveToolBar().IsReadOnly() && !showsOthers_) TellWhenGone(shown, KeyOfRecord());
}

void TfwMDIForm::ShowOthers()
{
    const QScopedValueRollback others(showsOthers_, true);
    RefreshForm();
}

// Who comes back by the menu goes on typing where he was: in another row it would be somebody else's amount.
void TfwMDIForm::CallInitialization(const TfwParams& params)
{
    DataSet* const rows = GetDataSet();
    const DataSet::RecordMark mark = rows && rows->Active() ? rows->GetMark() : DataSet::RecordMark();
    const auto read = [&] { ApplyCallParams(params, true); };
    const TfwDataSet* const main = DataSetToFwDataSet(rows);
    auto* const grid = dynamic_cast<TfwGrid*>(GetMainGrid());
    if (main && grid && grid->ActiveView())
        grid->ActiveView()->DataController.KeepPlaces(main->GetKeyField(), read);
    else
        read();
    const bool isMeant = params.GetValue("LocateID").IsNull() && mark.number > 0;
    if (isMeant && GetDataSet() == rows && rows->Active()) rows->GotoMark(mark);
    Later(this, [this] { // where he was may be gone, as the record page of a month that was closed: nothing would hear his keys
        if (!FindMDIForm(QApplication::focusWidget()) && Activate()) FocusContent();
    });
}

Variant TfwMDIForm::KeyOfRecord() const
{
    const TfwDataSet* const main = DataSetToFwDataSet(GetDataSet());
    return main && !main->IsEmpty() ? GetFieldValue(main->GetKeyField()) : Variant();
}

// Else what is typed next would change the record that stands in its place.
bool TfwMDIForm::TellWhenGone(const Variant& shown, const Variant& now)
{
    if (shown.IsNull() || now.IsSame(shown)) return false;
    FwMessageDlg(InLanguage("Záznam už v seznamu není: byl mezitím odstraněn nebo změněn.",
                     "The record is no longer in the list: it has been deleted or changed."),
        DialogType::Information);
    return true;
}

bool TfwMDIForm::RefreshData(bool soft)
{
    IfwDS* const dataSet = GetDSIntf(GetDataSet(), true);
    if (!dataSet) return true;
    if (!soft) return dataSet->ReopenChecked(true);
    dataSet->RefreshRecords();
    return true;
}

void TfwMDIForm::RefreshUnasked()
{
    const auto hasSelection = [](const TfwGridView* view) { return view->DataController.SelectedCount() > 1; };
    if (HasUnsavedInput() || (MainList() && std::ranges::any_of(MainList()->GetViews(), hasSelection))) return;
    const std::function<void()> restorePosition = SavePosition();
    if (RefreshData(false)) restorePosition();
}

bool TfwMDIForm::LocateKey(const Variant& key)
{
    const TfwDataSet* const main = DataSetToFwDataSet(GetDataSet());
    return main && !main->GetKeyField().isEmpty() && LocateField(main->GetKeyField(), key);
}

// The current record

bool TfwMDIForm::IsInserting() const { return GetDataSet() && GetDataSet()->State() == DataSetState::Insert; }
bool TfwMDIForm::IsEditing() const { return GetDataSet() && GetDataSet()->State() == DataSetState::Edit; }
bool TfwMDIForm::IsDataEmpty() const { return GetDB().IsDataSetEmpty(GetDataSet()); }
int TfwMDIForm::GetRecordCount() const { return GetDataSet() ? GetDataSet()->RecordCount() : 0; }
bool TfwMDIForm::FieldExists(const QString& name) const { return GetDataSet() && GetDataSet()->FindField(name); }
Variant TfwMDIForm::GetFieldValue(const QString& name) const { return FieldExists(name) ? GetDataSet()->Value(name) : Variant(); }
IfwDEO* TfwMDIForm::GetDataEngine() const { return GetDEOIntf(GetDataSet(), true); }

bool TfwMDIForm::LocateField(const QString& name, const Variant& value)
{
    return GetDataSet() && GetDataSet()->Active() && GetDataSet()->Locate(name, {value});
}

// Layouts

QString TfwMDIForm::LayoutKey() const { return formViewID_.isEmpty() ? formID_ : formViewID_; }

void TfwMDIForm::LoadStoredLayouts()
{
    for (QWidget* list : grids_)
        if (auto* grid = dynamic_cast<TfwGrid*>(list))
            storage_->AddGrid(*grid);
        else if (auto* tree = dynamic_cast<TfwCustomTreeList*>(list))
            storage_->AddTreeList(*tree);
        else if (auto* pivot = dynamic_cast<TfwDBPivotGrid*>(list))
            storage_->AddPivotGrid(*pivot);
        else if (auto* chart = dynamic_cast<TfwDBChart*>(list))
            storage_->AddComponent(*chart);
        else if (auto* tree = dynamic_cast<TfwOrgChart*>(list)) {
            storage_->AddProperties(*tree, {"Rotated", "Zoom"});
            storage_->AddPrintPreview(*tree);
        }
    LoadStoreItems({0});
    ActionNotify(QStringLiteral("can_StorageLoaded"), {});
}

bool TfwMDIForm::HasStoredLayout() const { return !LayoutKey().isEmpty() && storage_->HasStoredLayout(LayoutKey(), 0, GetStoreItem(0)); }

void TfwMDIForm::LoadStoreItems(const std::vector<int>& stores)
{
    if (LayoutKey().isEmpty()) return;
    for (const int store : stores) storage_->LoadStore(LayoutKey(), store, GetStoreItem(store));
}

void TfwMDIForm::SaveLayout()
{
    if (LayoutKey().isEmpty()) {
        FwMessageDlg(QStringLiteral("Aktuální formulář nemá záznam v databázi. Nastavení nelze uložit."), DialogType::Warning);
        return;
    }
    const CursorGuard cursor(CursorKind::Hourglass);
    for (int store = 0; store < storage_->StoreCount(); ++store) storage_->SaveStore(LayoutKey(), store, GetStoreItem(store));
}

void TfwMDIForm::SaveLayoutTo() { storage_->SaveToFile(); }

void TfwMDIForm::LoadLayout()
{
    storage_->LoadFromFile();
    ActionNotify(QStringLiteral("can_StorageLoaded"), {});
}

void TfwMDIForm::DeleteLayout()
{
    if (LayoutKey().isEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    for (int store = 0; store < storage_->StoreCount(); ++store) storage_->ResetStore(LayoutKey(), store, GetStoreItem(store));
}

void TfwMDIForm::ClearGridFilter()
{
    if (GridOptionEnabled() && MainList()) MainList()->ClearFilter();
}
