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
    bool CheckPendingChanges(bool canStay) override; // posts without a question
    virtual void OpenMesic(); // the employment or the period is another one
    void ReadResults(); // the payroll ran

    struct MonthKeys {
        Variant employment, period;
        bool operator==(const MonthKeys&) const = default;
    };

protected:
    virtual MonthKeys GetMonthKeys() const = 0;
    void ReadMonth(IfwDEO& rows) const; // a query with #KDAID# and #OBDOBI#
    virtual void MakeInputPages() { } // AddPage for those that stand before the results
    TfwTabSheet& AddPage(const char* name, const char* caption, QWidget& content);
    TfwPageControl& Pages() const { return *pgcUVP_; }
    virtual void PageShown(); // its list is the one that the toolbar works on
    enum class ResultKind { Payslip, WageSheet, Benefits, RunLog };
    void ShowResult(ResultKind kind); // its page, with the focus in it

private:
    struct Result {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwGrid* grid = nullptr;
    };
    void BuildResults();
    Result& ResultOf(ResultKind kind) { return results_[size_t(kind)]; }
    bool IsResultShown() const;
    void FollowMasterRecord(Variant&) { OpenMesic(); }
    std::array<Result, 4> results_;
    MonthKeys shown_;
    TfwPageControl* pgcUVP_ = nullptr;
};

constexpr char kMonthCalculated[] = "can_MonthCalculated"; // all screens are told
void ReloadShownMonths(); // the payroll ran, or its check
constexpr char kMonthChanged[] = "can_MonthChanged"; // all screens are told, with the obdId before, and read again after that
