// Work calendars: their list, the days of their months, planned funds of a year, and an overview of them all.
#pragma once
#include "forms/mdi_form.h"
#include "payroll/screens/calendar_funds.h"

class TfwPageControl;
class TfwTabSheet;

class TfrmPracKal final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void ApplyCalledFormState() override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    void SwitchPage(int page) override; // of the months: shifts or days
    void DeleteRecord() override;

private:
    enum Page { kCalendars, kFunds, kOverview, kPages };

    void MakeCalendars();
    void MakeMonths();
    void MakeOverview();
    void LayOut();

    bool AskAboutMonths(DataSet& calendar);
    void CalendarSaved();
    void ShowShifts(bool shifts);
    void ReadMonths();
    void FollowCalendar(); // another one is current
    void ChooseRange();
    void BuildMonths();
    void PageChanged();
    bool IsOpenMonth() const; // the current one, or one to come
    bool HasMonth() const { return months_.Rows().Active() && !months_.Rows().IsEmpty(); }
    bool CanDeleteMonth() const;
    void DeleteMonths();

    std::unique_ptr<TfwDataSet> statutory_;
    DataSource srcStatutory_;
    CalendarDays days_;
    CalendarList calendars_, months_, overview_;
    CalendarFunds funds_;
    TfwPageControl* pages_ = nullptr;
    TfwTabSheet* sheets_[kPages] = {};
    IfwToolBar *monthBar_ = nullptr, *quarterBar_ = nullptr;
    class TfwButton* range_ = nullptr;
    int from_ = 0, to_ = 0; // months shown
    bool showsShifts_ = false; // instead of days
    bool correctsMonths_ = false; // the calendar that is being posted has another statutory one, and its months follow
};
