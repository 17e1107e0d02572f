// The days on which somebody worked while a sickness benefit ran: clicked in the month in hand, or typed as ranges.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/modal_form.h"
#include "payroll/registers/sickness_work.h"

class TfwButton;
class TfwGrid;
class TfwPageControl;

class TfrmCSSZPracePriND : public TfwModalForm {
public:
    explicit TfrmCSSZPracePriND(
        const SicknessWork& work, const QString& caption = QStringLiteral("Práce při DPN"), bool isReadOnly = false);
    ~TfrmCSSZPracePriND() override;
    void done(int result) override; // asks about what isn't saved

private:
    class DayGrid;
    IfwDEO& Rows() const { return ranges_.GetDataSet(); }
    void MakeRanges();
    void MakeButtons();
    bool IsMonthPage() const;
    void ShowPage();
    bool LeavePage(QWidget* page, bool canStay); // false: the user stays, or it can't be saved
    bool MayLeave(QWidget* page, bool canStay);
    void ReadMonth();
    bool SaveMonth();
    void Save();
    void NewRange();
    void CancelRange();
    void DeleteRange();
    void TakeRange(DataSet& range);
    bool CheckRange(DataSet& range);

    const SicknessWork work_;
    TfwDataSet ranges_;
    DataSource source_;
    TfwPageControl* pages_;
    TfwGrid* grid_ = nullptr;
    DayGrid* days_ = nullptr;
    MonthDays stored_{}; // as last read or saved
    std::vector<TfwButton*> rangeButtons_; // new, cancel, delete
};
