// "ISP": the survey of salaries paid from public budgets is built, completed and sent.
#pragma once
#include "forms/edited_grid.h"
#include "forms/mdi_form.h"
#include "surveys/salary_survey.h"

class TfwButton;
class TfwPageControl;

class SalaryList final : public EditedGrid { // of the employments
public:
    SalaryList(TfwMDIForm& form, const SurveyPeriod& period);
    void NestBands(); // each column stands below the number of its element

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    bool CanAdd() const override { return false; } // they are only built

private:
    const SurveyPeriod& period_;
    std::vector<EditColumn> columns_;
};

class TfrmExportISP final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmExportISP() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void RefreshForm() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool CheckPendingChanges(bool canStay) override;
    void SaveRecord() override;
    void NewRecord() override { }
    void DeleteRecord() override { }

private:
    enum Page { kEmployees, kProvider };
    bool HasResults() const;
    void MakeProvider();
    void MakeBar();
    void Open();
    void ReadLists();
    QString MissingForEmployees() const; // empty when nothing is
    bool MayShow(int page);
    void PageChanged();
    void UpdateButtons();
    void ProviderSaved();
    bool IsProviderShown() const;

    void Build();
    void Export();
    QString AskForFile() const; // empty: the user cancelled

    SurveyPeriod period_;
    std::unique_ptr<SalaryList> employees_;
    std::unique_ptr<TfwDataSet> provider_;
    DataSource providerSource_;
    std::map<QString, std::pair<std::unique_ptr<TfwDataSet>, std::unique_ptr<DataSource>>> lists_; // for its editors
    TfwPageControl* pages_ = nullptr;
    QWidget* card_ = nullptr;
    CustomEdit* edObdobi_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnExport_ = nullptr;
    Variant tariffBefore_; // the provider's, until his record is saved
    int providers_ = 0, employments_ = 0; // built ones
};
