// "Přípočty, srážky, zálohy, doplatek": the standing deductions of one wage code, of all people.
#pragma once
#include "forms/edit_list.h"
#include "payroll/registers/deductions_by_code.h"
#include "payroll/screens/mass_update.h"

class TfwButton;

class TfrmSrazky final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    ~TfrmSrazky() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool canStay) override; // posts without a question
    bool CloseQuery() override;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    void NewRecord() override { AddDeductionRows(); }
    void DeleteRecord() override;

    void AddDeductionRows(); // one for each person that the user chooses
    void CopyFinalPaymentAccounts();
    void OpenAdvanceOrders();
    void CopyPensionRows();

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void ApplyRowRules() override;
    bool CheckBeforePost(DataSet& deduction) override;
    bool CanAdd() const override { return false; } // a row has to be somebody's
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    void RowSaved() override { } // nothing in it depends on others

private:
    void BuildChoice();
    void SelectDeductionGroup();
    void ChooseCode();
    void LoadDeductionCode(int code); // 0: none
    void SetDeductionColumns();
    void ReadAccounts();
    void ReadAgain();
    bool MayLeaveEmptyRows(); // asks; false: he stays

    std::vector<DeductionGroup> groups_;
    std::unique_ptr<TfwDataSet> codes_; // of the group
    DataSource srcCodes_;
    CustomEdit *cboSkupina_ = nullptr, *cboKod_ = nullptr, *ckbNeukoncene_ = nullptr;
    TfwButton* btnKopie_ = nullptr;
    int group_ = -1, code_ = 0;
    MassUpdateEntry massUpdate_{{}, {"UcetLook", "AdresaLook"}};
};
