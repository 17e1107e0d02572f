// "Seznam tiskových sestav": reports in their groups, beside them what the chosen one asks for. It is looked at as a table, or printed.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "reports/manager/report_offer.h"
#include "reports/printing/parameter_card.h"
#include "reports/printing/program_reports.h"

class TfwButton;
class TfwGrid;
class TfwPageControl;
class TfwTreeList;
class TfwTreeListNode;

class TfrmSestavyBase : public TfwMDIForm, public IfwPreparedRun {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmSestavyBase() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void ActiveChanged(bool active) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool CloseQuery() override; // with the windows that show rows of reports
    std::optional<ReportRun> PreparedRun() const override;

    void ShowData(); // of the chosen report, in a table
    void Print();
    void Export(); // a file for the tax office

protected:
    virtual ReportOffer GetOffer() const = 0;

private:
    void MakeTree(QWidget& page);
    void MakeOffer(QWidget& page);
    void MakeParameters(QWidget& panel);
    void FillTree();
    void PageChanged();
    void ReportChosen();
    void RenewParameters();
    void SaveParameters();
    void ForgetParameters();
    bool ShowsOffer() const;

    TfwPageControl* pages_ = nullptr;
    TfwTreeList* tree_ = nullptr;
    std::unique_ptr<TfwDataSet> offered_; // which reports stand in the tree
    DataSource source_;
    TfwGrid* offer_ = nullptr;
    bool isOfferChanged_ = false;
    QWidget* panel_ = nullptr;
    std::unique_ptr<ParameterCard> card_;
    TfwButton *btnParams_ = nullptr, *btnNahled_ = nullptr, *btnTisk_ = nullptr, *btnExport_ = nullptr;
    QString output_ = QStringLiteral("Printer");
};

class TfrmSestavy final : public TfrmSestavyBase {
public:
    using TfrmSestavyBase::TfrmSestavyBase;

private:
    ReportOffer GetOffer() const override;
};

class TfrmSestavyPZ final : public TfrmSestavyBase { // of all plants together
public:
    using TfrmSestavyBase::TfrmSestavyBase;

private:
    ReportOffer GetOffer() const override { return ReportOffer::Plants; }
};
