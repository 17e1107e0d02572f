// "Složky sestav": the tree of folders in which the panel "Reporty" shows the reports.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/modal_form.h"

class TfwDBTreeList;

QString SelectReportFolders(); // with their names in the user's language

class TfrmFolders : public TfwModalForm {
public:
    TfrmFolders();
    ~TfrmFolders() override;
    bool IsChanged() const { return changed_; }
    void reject() override; // asks what becomes of something unsaved

private:
    void AddFolder(bool below); // the current one, or beside it
    void EditNames();
    void DeleteCurrent();
    bool Post(); // false: refused, the user was told
    void Reload(const Variant& folder);
    void ShowStates();

    TfwDataSet folders_;
    DataSource source_;
    TfwDBTreeList* treFolders;
    TfwButton *btnAddChild, *btnDelete, *btnLangs, *btnSave, *btnCancel;
    bool changed_ = false;
};
