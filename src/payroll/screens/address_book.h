// "Adresář subjektů": whom the payroll deals with, one type at a time. Addresses and accounts are kept below it.
#pragma once
#include "forms/edit_list.h"

class TfrmAdresar final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void ActiveChanged(bool active) override;
    void UpdateActionStates() override;
    bool PrepareCalledForm(FormCall& call) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void InitNewRow(DataSet& subject) override { subject.SetValue("sub_tsId", type_); }
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& subject) override;
    void AfterPostHook(DataSet& subject) override;
    void RowSaved() override;
    bool CanAdd() const override;
    QString WhyKept() const override;
    int GetOwnerKind() const override { return type_; }
    void FitColumns(int type) override;

private:
    void ChooseType();
    void ShowType(int type);
    void TellDetails(); // another subject is current

    int type_ = 0;
    CustomEdit* cboTypSubj_ = nullptr;
};
