// "Přehled vybraných položek mezd": what chosen months paid under chosen wage codes, line by line.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "payroll/registers/pay_items.h"

class TfwButton;
class TfwGrid;
class TfwGridView;

class TfrmVpaVyber final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmVpaVyber() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;

    void ChooseParameters();

private:
    void LayOut();
    void Requery();
    void AdaptColumns();
    TfwGridView& View() const;

    PayItemChoice choice_;
    std::optional<PayItemValues> fitted_; // what the columns were fitted to; empty: nothing was shown yet
    std::unique_ptr<TfwDataSet> items_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    TfwButton* btnVyberPar_ = nullptr;
    CustomEdit *memObd_ = nullptr, *memKod_ = nullptr;
};
