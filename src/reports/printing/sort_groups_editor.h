// Creates, names, changes and deletes the stored orders of a report.
#pragma once
#include "controls/combo_edit.h"
#include "forms/modal_form.h"
#include "reports/manager/sort_groups.h"

class TfwGrid;

class TfrmRepOrderBy : public TfwModalForm {
public:
    explicit TfrmRepOrderBy(const QString& repID); // Execute() answers true when anything was stored
    ~TfrmRepOrderBy() override;
    void reject() override;

private:
    void BuildGrid();
    void LoadGroups();
    bool MayChange(const SortGroup& group) const; // whoever runs a report may add orders; those that are there belong to who changes it
    SortGroup* Current(); // nullptr: none is chosen
    void ShowGroups(const QString& chosen);
    void ShowItems();
    void SetModified(bool modified);
    bool Settle(); // asks what becomes of changes; false: the user stays
    bool AskNames(const QString& caption, SortGroup& group);
    void CreateGroup();
    void EditGroup();
    void DeleteGroup();
    void AddRow();
    void DeleteRow();
    bool Save(); // false: refused, the user was told

    QString repID_;
    bool mayChangeReport_;
    std::vector<SortGroup> groups_;
    MemTable dstOrderByRows; // of the chosen group
    DataSource source_;
    TfwImageComboBox* cboOrderBy;
    TfwGrid* grid_;
    TfwButton *btnEdit, *btnDelete, *btnNewRow, *btnDeleteRow, *btnSave;
    bool modified_ = false, saved_ = false, loading_ = false;
};
