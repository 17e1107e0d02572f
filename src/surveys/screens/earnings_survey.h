// "ISPV": the survey of average earnings is built, looked through, corrected and sent; by an employer, or for all plants.
#pragma once
#include "forms/mdi_form.h"
#include "surveys/screens/earnings_lists.h"

class TfwButton;
class TfwTabSheet;

// Common screen of both surveys. The derived classes differ only in the TFormInfo they give, and
// its Consolidated flag switches columns, bar, conditions and steps.
class TfrmExportISPVBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmExportISPVBase() override;
    // Virtual, so it cannot be asked in the constructor; InitForm asks once and keeps the answer
    // in shown_.
    virtual TFormInfo GetFormInfo() const = 0;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void RefreshForm() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;

private:
    bool OfferQuarters(); // false: there is none
    void MakeBar();
    QWidget* MakePart(QWidget& parent, const char* name, const char* caption, EditedGrid& list);
    void NestBands();
    void ShowQuarters();
    void SelectQuarter(int last);
    void ReadLists();
    // Needs at least one quarter. InitForm gives up without one, and ActionNotify never takes over
    // an empty list.
    const Quarter& Latest() const { return quarters_.back(); }
    bool FocusEntered(QWidget& control) override;
    void LinkProtocol(SurveyRows& list); // shows the findings of its current row
    void UpdateButtons();
    // In the order of the parts from top to bottom. The pointers are null until InitForm has made
    // the lists.
    std::array<EditedGrid*, 3> Lists() const { return {employer_.get(), employees_.get(), findings_.get()}; }

    void Build();
    void Check();
    void Export();

    // Declared before the lists so that it is destroyed after them: they hold references to it.
    std::unique_ptr<ShownSurvey> shown_;
    std::vector<Quarter> quarters_;
    std::unique_ptr<SurveyRows> employer_, employees_;
    std::unique_ptr<SurveyFindings> findings_;
    SurveyRows* linked_ = nullptr; // whose findings are shown
    TfwTabSheet* tabProtocol_ = nullptr;
    CustomEdit* cboObdobi_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnKontrola_ = nullptr, *btnExport_ = nullptr;
    // The first two are set only for the time of one call, through QScopedValueRollback.
    bool isLoading_ = false, followsFocus_ = false, hasTotal_ = false;
};

class TfrmExportISPV final : public TfrmExportISPVBase {
public:
    using TfrmExportISPVBase::TfrmExportISPVBase;
    TFormInfo GetFormInfo() const override { return kOwnSurvey; }
};

class TfrmExportISPVPZ final : public TfrmExportISPVBase {
public:
    using TfrmExportISPVBase::TfrmExportISPVBase;
    TFormInfo GetFormInfo() const override { return kSurveyOfPlants; }
};
