// "Dovolená": entitlements and balances of all employees in the current year, and what its closed months used.
#pragma once
#include "forms/edited_grid.h"
#include "forms/mdi_form.h"
#include "payroll/screens/mass_update.h"

class TfwPageControl;

class VacationBalances final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    void SetUp(); // once the grid is registered
    void ApplyCustomerRules(); // once it has its captions
    void DetermineEntitlements(); // of the selected employments

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& employment) override;
    void RowSaved() override { } // nothing in it depends on others
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    bool isLeftToRequests_ = false;
};

class VacationMonths final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    void SetUp(); // once the grid is registered

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    void ButtonPressed(const QString& column) override; // the month and those after it are put right
};

class TfrmDovolena final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmDovolena() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void RefreshForm() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool) override { return PostPending(); } // without a question

private:
    bool ShowsBalances() const;
    void PageChanged();

    VacationBalances balances_{*this};
    VacationMonths months_{*this};
    TfwPageControl* pages_ = nullptr;
    MassUpdateEntry massUpdate_;
};
