// What belongs to the employer besides addresses and accounts: who acts for it, whom offices may ask, when it pays.
#pragma once
#include "forms/edit_list.h"

class TfrmOrgZastupci final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override { return QStringLiteral("SELECT * FROM pStatutZast ORDER BY statCode"); }
    void InitNewRow(DataSet& row) override { row.SetValue("statValid", true); }
    bool CheckBeforePost(DataSet& row) override;
};

// Employees: they are marked as contact persons, and unmarked.
class TfrmOrgKontOsoby final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    void NewRecord() override;
    void DeleteRecord() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CheckBeforePost(DataSet& person) override;
    void RowSaved() override;

private:
    bool CanChange() const; // the employer's data can be changed, and none of these rows is being edited
};

class TfrmOrgDatVyplat final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; } // months begin by themselves
};
