// Work calendars: their list, the days of their months, planned funds of a year, and an overview of them all.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include <set>

class TfwGridColumn;
class TfwPageControl;
class TfwTabSheet;

class TfrmPracKal final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPracKal() override;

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
    struct List { // a grid with its records
        std::unique_ptr<TfwDataSet> stored;
        MemTable counted; // in place of stored ones
        DataSource source;
        TfwGrid* grid = nullptr;
        IfwDEO& Rows() const { return stored->GetDataSet(); }
        TfwGridView& View() const { return *grid->ActiveView(); }
    };

    void MakeCalendars();
    void MakeMonths();
    void MakeFunds();
    void MakeQuarters();
    void MakeOverview();
    bool PlanFund(int record, DialogResult& forAll); // false: the user stops it
    void MakeGrid(List& list, const char* name, const char* kind = "TfwGridDBBandedTableView");
    void LayOut();
    void UseDayEditor(TfwGridView& view, const QString& field, bool isShift);
    void AddDays(List& months); // and what they add up to
    void FitDays();

    bool AskAboutMonths(DataSet& calendar);
    void CalendarSaved();
    void ShowShifts(bool shifts);
    void ReadMonths();
    void FollowCalendar(); // another one is current
    void ChooseRange();
    void BuildMonths();
    void CountQuarters();
    void PlanFunds();
    void PageChanged();
    bool IsOpenMonth() const; // the current one, or one to come
    bool HasMonth() const { return months_.Rows().Active() && !months_.Rows().IsEmpty(); }
    bool CanDeleteMonth() const;
    void DeleteMonths();

    std::unique_ptr<TfwDataSet> statutory_;
    DataSource srcStatutory_;
    List calendars_, months_, funds_, quarters_, overview_;
    std::set<double> dayValues_; // what the cells take besides whole quarters of an hour
    int dayWidth_ = 0;
    QObject editors_;
    TfwPageControl* pages_ = nullptr;
    TfwTabSheet* sheets_[kPages] = {};
    IfwToolBar *monthBar_ = nullptr, *quarterBar_ = nullptr;
    class TfwButton* range_ = nullptr;
    int from_ = 0, to_ = 0; // months shown
    bool showsShifts_ = false; // instead of days
    bool correctsMonths_ = false; // the calendar that is being posted has another statutory one, and its months follow
};
