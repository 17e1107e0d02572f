// "Stálé měsíční sazby": the dated rates of one wage code, of all employees; new ones for many at once; proposals of premiums.
#pragma once
#include "forms/edit_list.h"
#include "payroll/monthly/rate_choice.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/mass_update.h"
#include "payroll/screens/select_periods.h"

class TfwButton;

class TfrmMesSazby final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    ~TfrmMesSazby() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool canStay) override; // posts without a question
    void NewRecord() override { EnterNewRates(); }
    void DeleteRecord() override;
    bool DeleteCurrentRecord() override;
    bool CloseQuery() override;
    bool SettleForRun() override;

    void EnterNewRates(); // for each employee that the user chooses

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    FieldUse UseOf(const QString& field, int record) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    bool CanAdd() const override { return false; } // one by one
    bool CheckBeforePost(DataSet& rate) override;
    void RowSaved() override { } // nothing in it depends on others

private:
    enum Page { kRates, kPremiums };
    struct ReadOnlyList {
        std::unique_ptr<TfwDataSet> rows;
        DataSource source;
        TfwGrid* grid = nullptr;
    };
    void MakeList(ReadOnlyList& list, const char* name, std::span<const struct GridColumn> columns);
    void LayOut();
    void ChooseParameters();
    void ChoosePremiumBase();
    void LoadRates(const RateChoice& choice);
    bool MayLeaveEmptyRates(); // asks; false: he stays
    void LayOutRateColumns();
    void ReadHistory();
    void ReadPremiums();
    void SwitchPremiums();
    void ShowTexts();
    void ReadAgain();
    void FocusAmount();
    bool IsEditable() const; // what held in closed months stays as it was
    bool TakesRate(const QString& field, int record) const; // the basic wage: by the month or by time
    bool IsPremium() const;
    bool IsOnRates() const;

    RateChoice loaded_;
    PayrollPeriod period_;
    ReadOnlyList history_, premiums_;
    std::unique_ptr<TfrmVpaVyberPar> premiumBase_; // keeps its ticks while the screen is open
    QString basePeriods_, baseCodes_; // ids joined by ","
    struct Texts {
        QString code, period;
    } texts_[2]; // by page
    QWidget* rates_ = nullptr; // its grid
    TfwPageControl *pages_ = nullptr, *pgcSazby_ = nullptr;
    TfwButton *btnVyberPar_ = nullptr, *btnPremie_ = nullptr;
    CustomEdit *memKod_ = nullptr, *memObd_ = nullptr;
    QPointer<CustomEdit> historyOf_; // whose history it is
    MassUpdateEntry massUpdate_;
};
