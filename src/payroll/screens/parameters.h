// Payroll parameters: what each holds in a period, and its dated values.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"

class TfwCustomLabel;

class TfrmParams final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmParams() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool ask) override; // also that no values overlap
    void NewRecord() override;

private:
    void MakeTypes();
    void MakeValues();
    void LayOut();
    void ReadTypes();
    void ReadValues();
    void ShowFittingColumns();
    void ChooseList();
    void PeriodChanged();
    void ValuesChanged();
    void EditPacked();
    bool MayLeaveValues();
    const TfwStyle* StyleOfType(int record, const TfwGridColumn* column) const;
    CustomEdit& Editor(const char* name) const;
    IfwDEO& Types() const { return types_->GetDataSet(); }
    IfwDEO& Values() const { return values_->GetDataSet(); }
    int TypeId() const { return int(Types().Value("tpId").ToInt()); }
    bool IsUserParameter() const;

    std::unique_ptr<TfwDataSet> entries_, types_, values_;
    DataSource srcEntries_, srcTypes_, srcValues_;
    TfwGrid *grdMaster_ = nullptr, *grdDetail_ = nullptr;
    IfwToolBar* valuesBar_ = nullptr;
    TfwCustomLabel* description_ = nullptr;
    int period_ = 0, shownType_ = 0;
    bool entered_ = false; // somebody worked in the values shown
};
