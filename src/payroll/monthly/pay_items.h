// "Přehled vybraných položek mezd": what chosen months paid under chosen wage codes, line by line.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/pay_items.h"

class TfrmVpaVyberPar;
class TfwButton;
class TfwGrid;
class TfwGridView;

class TfrmVpaVyberBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmVpaVyberBase() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;

    void ChooseParameters();

protected:
    virtual bool HasMonths() const = 0; // that were paid: else there is nothing to choose from
    virtual std::span<const GridColumn> GetColumns() const = 0; // of the lines
    virtual std::vector<const char*> GetSummedColumns() const = 0;
    virtual void OfferMonthsAndCodes(TfrmVpaVyberPar& dialog) const = 0;
    virtual QString GetItemsSQL(const PayItemChoice& choice) const = 0;
    virtual QString GetEmploymentsSQL(const PayItemChoice& choice) const = 0; // to choose from, by "Id"
    virtual void FitColumns(const QString& codes) = 0; // to what their lines say

    TfwGridView& View() const;

private:
    void LayOut();
    void Requery();

    PayItemChoice choice_;
    std::unique_ptr<TfwDataSet> items_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    TfwButton* btnVyberPar_ = nullptr;
    CustomEdit *memObd_ = nullptr, *memKod_ = nullptr;
};

class TfrmVpaVyber final : public TfrmVpaVyberBase {
public:
    using TfrmVpaVyberBase::TfrmVpaVyberBase;

protected:
    bool HasMonths() const override;
    std::span<const GridColumn> GetColumns() const override;
    std::vector<const char*> GetSummedColumns() const override;
    void OfferMonthsAndCodes(TfrmVpaVyberPar& dialog) const override;
    QString GetItemsSQL(const PayItemChoice& choice) const override { return PayItemsSQL(choice); }
    QString GetEmploymentsSQL(const PayItemChoice& choice) const override { return EmploymentsWithItemsSQL(choice); }
    void FitColumns(const QString& codes) override;

private:
    std::optional<PayItemValues> fitted_; // what the columns were fitted to; empty: nothing was shown yet
};
