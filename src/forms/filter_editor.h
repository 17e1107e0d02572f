// The window in which the stored filters of a list or a report are made, tried and saved.
#pragma once
#include "controls/combo_edit.h"
#include "core/ds.h"
#include "forms/modal_form.h"
#include "forms/stored_filters.h"

class TfrmFilterParams;
class TfwGrid;
class TfwGridColumn;
class TfwGridView;
class TfwMDIForm;
enum class CellUse;

// `object`: the key of a data set of the active screen (type 1) or of a report (type 2); `filter`: chosen at first, or empty.
// True when anything was stored.
bool EditObjectFilters(int type, const QString& object, const QString& filter);

class TfrmFilterAgend : public TfwModalForm {
public:
    TfrmFilterAgend(FilterObject type, const QString& object);
    ~TfrmFilterAgend() override;
    bool OpenObject(); // false: it can't be filtered, and the user was told
    void ShowFilters(const QString& chosen);
    bool IsStored() const { return stored_; }
    void reject() override;

private:
    struct Row;
    void BuildHeader(class QBoxLayout& rows);
    void BuildGrid();
    void BuildColumns(TfwGridView& view);
    void BuildButtons(QBoxLayout& rows);
    bool OpenScreenData();
    bool OpenReportData();
    std::vector<FilterColumn> ShownColumns() const; // of a screen whose controls are not described

    StoredFilter* Current(); // nullptr: none is chosen
    bool CanModify() const; // the group that owns it
    void ShowChosen();
    void UpdateControls();
    void SetModified(bool modified);
    bool Settle(bool canStay); // asks what becomes of changes; false: the user stays
    bool HandOver();
    void CreateFilter();
    void EditFilter();
    void CopyFilter();
    void DeleteFilter();
    void OwnerChanged();
    bool Save(); // false: refused, the user was told
    void Try(const QString& condition, const std::vector<FilterRow>& rows); // throws what the database says

    // Rows of the condition
    void AddRow();
    void DeleteRow();
    void ShowRows();
    Row* FocusedRow() const;
    const FilterColumn* ColumnOf(const FilterRow& row) const;
    void CellChanged(const TfwGridColumn& item);
    void MakeValueEditor(Row& row);
    void OpenList(Row& row);
    EditProperties& Operations(const FilterRow& row);
    CellUse UseOf(const TfwGridColumn& item, int record) const;
    void LoadCommands(); // shared lists by name
    void ChooseCommand(QString FilterRow::*command);
    void EditText(); // in a window of its own

    const FilterObject type_;
    const QString object_;
    TfwMDIForm* form_ = nullptr; // answers the macros of its data
    TfrmFilterParams* params_; // those of the object's query
    std::unique_ptr<IfwDEO> reportData_;
    IfwDEO* data_ = nullptr;
    std::vector<FilterColumn> columns_;
    std::vector<StoredFilter> filters_;
    std::vector<std::unique_ptr<Row>> rows_; // as the grid's records
    std::unique_ptr<EditProperties> operations_[4];

    class QLabel* label_;
    TfwImageComboBox *cboFilters, *cboOwner;
    TfwGrid* grid_;
    TfwGridColumn *number_, *open_, *column_, *operation_, *ask_, *valueType_, *value_, *default_, *close_, *next_;
    TfwButton *btnEdit, *btnCopy, *btnDelete, *btnNewRow, *btnDeleteRow, *btnSave;
    bool modified_ = false, stored_ = false, loading_ = false;
};
