// "Podniková spořitelna": what employees have deposited with the employer from a month's pay. The file for it comes from a query of the
// users' own.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"

class TfwButton;
class TfwGrid;
class TfwGridColumn;

class TfrmPodnikSpor final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPodnikSpor() override;

    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;

private:
    void LayOut();
    void ShowPeriod(int period);
    void ReadDeposits();
    const TfwStyle* StyleOf(int record, const TfwGridColumn* column) const;

    std::unique_ptr<TfwDataSet> deposits_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    CustomEdit* cboObdobi_ = nullptr;
    TfwButton* btnExport_ = nullptr;
    int period_ = 0, newestPeriod_ = 0;
};
