// "Výplatní pásky e-mailem": sends everybody his payslip as a PDF that only he can open, and shows who got what.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "reports/mailing/mail_settings.h"
#include "reports/mailing/payslip_run.h"
#include "reports/printing/mail_people.h"

class CustomEdit;
class MailSettingsPage;
class QProgressBar;
class TfwButton;
class TfwListBox;
class TfwPageControl;
struct GridColumn;

class TfrmVP2EMail final : public TfwMDIForm, private PayslipRunObserver {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmVP2EMail() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void RefreshForm() override;
    void DeleteRecord() override; // of a batch
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool) override { return PostPending(); } // without a question
    bool GetParamValue(const QString& name, Variant& value) override;

private:
    struct List { // that is only looked at
        std::unique_ptr<TfwDataSet> rows;
        DataSource source;
        QPointer<TfwGrid> grid;
        bool isStale = true;
    };
    struct Choice { // of who stands in the list of recipients
        int period = -1;
        QString join, filter;
        bool operator==(const Choice&) const = default;
    };

    void MakePages();
    void AddPage(const char* name, const char* caption, QWidget& content);
    QWidget* MakeParameters();
    QWidget* MakeMailPeople();
    TfwGrid* MakeList(List& list, const char* name, const char* keyField, std::span<const GridColumn> columns);
    void ShowSettings(const MailSettings& settings);
    MailSettings Settings() const;

    bool IsTicked(const char* box) const;
    int Period() const; // 0: none
    QString PayslipType() const;
    void KindsChanged(const char* box); // it was ticked or not
    void ShowWhatIsReady();
    void ReadRecipients(bool again);
    void Read(List& list);
    void PageChanged();
    void AddFiles();
    void RemoveFiles();

    void Send();
    PayslipRun ChosenRun() const;
    bool AskCommonMessage(PayslipRun& run) const;
    void TellResult(const PayslipRunResult& result);
    void Log(const QString& line) override;
    void Progress(int done, int all) override;
    bool AskStop(const QString& error) override;

    List recipients_, served_, batches_;
    MailPeople people_{*this};
    Choice choice_;
    bool isGuarded_ = false; // a box unticks another one
    bool mayBeTogether_ = false; // one message about several people
    TfwPageControl *pages_ = nullptr, *parameters_ = nullptr;
    MailSettingsPage* connection_ = nullptr;
    MailSettings saved_; // as they stand in the file
    CustomEdit* protocol_ = nullptr;
    TfwListBox* files_ = nullptr;
    QProgressBar* progress_ = nullptr;
    TfwButton *btnOdeslat_ = nullptr, *btnGenerHesla_ = nullptr;
};
