// "Minimální mzda": what the law sets in an interval of validity, and the employer's rates for other weekly hours.
#pragma once
#include "controls/combo_edit.h"
#include "forms/edit_list.h"
#include "payroll/registers/minimum_wages.h"

class QLabel;
class TfrmMinMzda final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    void NewRecord() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    QString WhyKept() const override;

private:
    struct Interval {
        StatutoryWage wage;
        Variant from, to;
        int lastPeriod;
        QString text;
    };
    void ReadIntervals();
    void OfferIntervals(); // the current one is chosen, else the newest
    void ShowInterval(const Interval& interval);
    void FollowChoice();
    bool IsOpen() const; // rows can still be added and changed
    bool IsUserRow(int record) const;

    std::vector<Interval> intervals_;
    Interval interval_{};
    std::optional<MinimumWageRules> shownRules_;
    double weeklyHours_ = 0; // of the row that is being added
    bool adding_ = false;
    TfwComboBox* cboPlatnost_ = nullptr;
    QLabel* lblPravidla_ = nullptr;
};
