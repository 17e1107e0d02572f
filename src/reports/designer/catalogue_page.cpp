#include "reports/designer/catalogue_page.h"
#include "core/app.h"
#include "core/db.h"
#include "reports/designer/report_folders.h"
#include "shell/guard.h"

CatalogueLists::List::List(const QString& sql, const char* keyField)
    : data(std::make_unique<TfwDataSet>(sql, TfwDataSetOptions{.keyField = QString::fromLatin1(keyField), .editable = false}))
{
    source.SetDataSet(&data->GetDataSet());
}

CatalogueLists::CatalogueLists()
    : folders(SelectReportFolders(), "folID")
    , dataSets("SELECT * FROM [_DataSets] WHERE dstType=2 AND dstValid<>0 ORDER BY dstName", "dstID")
    , objectGroups("SELECT * FROM [_ObjectGroup] ORDER BY otgName", "otgID")
{
}

void CatalogueLists::Refresh()
{
    for (List* const list : {&folders, &dataSets, &objectGroups}) list->data->Refresh();
}

Variant LevelRows::KeyBeside() const
{
    const TfwGridDBDataController& shown = view->DataController;
    for (const int row : {shown.FocusedRow() + 1, shown.FocusedRow() - 1})
        if (const int record = shown.RecordOfRow(row); record >= 0)
            return Rows().ValueAt(record, Rows().FieldByName(Rows().GetSQLIntf().GetKeyField()).Index());
    return {};
}

CataloguePage::CataloguePage(const char* name, const QString& caption, TfwMDIForm& form, CatalogueLists& lists)
    : form_(form)
    , lists_(lists)
{
    setObjectName(name);
    SetCaption(caption);
    (new QVBoxLayout(this))->setContentsMargins(0, 0, 0, 0);
}

void CataloguePage::Close()
{
    for (LevelRows* const level : Levels()) level->data->Close();
}

void CataloguePage::Offer(const char* action, bool enabled, Changes changes)
{
    IfwAction& offered = form_.ToolBar().GetAction(QString::fromLatin1(action));
    offered.SetVisible(true);
    offered.SetEnabled(enabled && (changes == Changes::No || !form_.ToolBar().IsReadOnly()));
}

LevelRows* CataloguePage::FocusedRows()
{
    const auto* const grid = dynamic_cast<const TfwGrid*>(Grid());
    for (LevelRows* const level : Levels())
        if (grid && level->view == grid->FocusedView()) return level;
    return nullptr;
}

bool CataloguePage::Settle(bool canStay)
{
    const auto* const grid = dynamic_cast<const TfwGrid*>(Grid());
    for (LevelRows* const level : Levels()) {
        TfwGridSite* const site = grid ? grid->SiteOf(*level->view) : nullptr;
        bool isSettled = false;
        Guarded([&] { isSettled = (!site || site->HandOverInput()) && level->Rows().AskSave(canStay) != DialogResult::Cancel; });
        if (!isSettled) return false;
    }
    return true;
}

void CataloguePage::SaveRecord()
{
    const auto* const grid = dynamic_cast<const TfwGrid*>(Grid());
    for (LevelRows* const level : Levels()) {
        TfwGridSite* const site = grid ? grid->SiteOf(*level->view) : nullptr;
        if (site && !site->HandOverInput()) return;
        level->Rows().PostIfEditing();
    }
}

void CataloguePage::CancelRecord()
{
    for (LevelRows* const level : Levels())
        if (level->Rows().IsEditing()) level->Rows().AskCancel(true);
}

bool CataloguePage::IsEditing()
{
    return std::ranges::any_of(Levels(), [](const LevelRows* level) { return level->Rows().IsEditing(); });
}

void CataloguePage::FocusGrid()
{
    const QWidget* const focused = window()->focusWidget();
    if (!focused || form_.isAncestorOf(focused)) Grid()->setFocus();
}

void CataloguePage::FollowMasters(TfwGridView& masters)
{
    masters.OnCanFocusRecord = [this](TfwGridView& view) {
        for (LevelRows* const level : Levels())
            if (level->view != &view) Guarded([&] { level->Rows().PostIfEditing(); });
        return std::ranges::none_of(Levels(), [&](const LevelRows* level) { return level->view != &view && level->Rows().IsEditing(); });
    };
    masters.OnFocusedRecordChanged = [](TfwGridView& view) {
        TfwGridDBDataController& data = view.DataController;
        if (data.DetailRecord() >= 0 && data.DetailRecord() != data.FocusedRecord()) data.CloseDetail();
    };
}

bool MayChange(const DataSet& rows, const char* groupField)
{
    if (rows.State() == DataSetState::Insert) return true;
    return GetApp().CanEditObjectGroup(rows.FieldByName(QString::fromLatin1(groupField)).OldValue().ToText());
}

bool MayChange(const DataSet& rows, const char* groupField, int record)
{
    if (record + 1 == rows.RecNo()) return MayChange(rows, groupField); // as it is stored, whatever is being chosen
    return GetApp().CanEditObjectGroup(rows.ValueAt(record, rows.FieldByName(QString::fromLatin1(groupField)).Index()).ToText());
}

bool ReadToEdit(DataSet& rows, const char* groupField)
{
    IfwDEO& engine = *GetDEOIntf(&rows);
    const QString key = engine.GetSQLIntf().GetKeyField();
    const Variant before = rows.Value(key);
    engine.RefreshRecords();
    return !rows.IsEmpty() && rows.Value(key).IsSame(before) && MayChange(rows, groupField);
}

bool MayChangeGroups() { return GetApp().IsInObjectGroup(kBaseObjectGroupID); }
