// What the payroll run made of one employment's month: payslip, sickness benefits and the run's findings.
#pragma once
#include "controls/page_control.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include <array>

class TfrmUVPDetailBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmUVPDetailBase() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void RefreshForm() override;
    void UpdateActionStates() override;
    virtual void OpenMesic(); // reads the month again

    struct MonthKeys {
        Variant employment, period;
    };

protected:
    virtual MonthKeys GetMonthKeys() const = 0;
    void ReadMonth(IfwDEO& rows) const; // a query with #KDAID# and #OBDOBI#
    TfwTabSheet& InputPage() const { return *tabMDA_; } // the first one; hidden until somebody fills it

private:
    struct Result {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwGrid* grid = nullptr;
    };
    void BuildResults();
    void FollowMasterRecord(Variant&) { OpenMesic(); }
    void pgcUVPChange();
    std::array<Result, 4> results_;
    TfwPageControl* pgcUVP_ = nullptr;
    TfwTabSheet* tabMDA_ = nullptr;
};

// Of the employment in hand, in the current period.
class TfrmPracPomerMesData final : public TfrmUVPDetailBase {
public:
    using TfrmUVPDetailBase::TfrmUVPDetailBase;

protected:
    MonthKeys GetMonthKeys() const override;
};

void ReloadShownMonths(); // the payroll ran
