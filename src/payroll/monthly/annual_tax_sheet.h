// One person's settlement: the lines that the tax office prescribes, entered and calculated.
#pragma once
#include "controls/label_edit.h"
#include "payroll/monthly/annual_tax_details.h"

constexpr char kTaxedInsurance[] = "rdaOdpPoj"; // up to 2020

bool IsEnteredAmount(const QString& field); // nobody's is below 0
void CheckEnteredAmounts(DataSet& settlements, const payroll::AnnualTaxLimits& limits); // while they are typed
void AddCalculatedTax(TfwDataSet& settlements, const payroll::AnnualTaxLimits& limits); // follows each change

class AnnualTaxSheet final : public QWidget {
public:
    AnnualTaxSheet(QWidget& page, DataSource& settlements, QWidget& wanted); // `wanted`: whether it is to be settled
    void FitToYear(const payroll::AnnualTaxLimits& limits);
    void ShowPerson(); // the current one
    void ShowHint(const QString& text); // what is still to be done; empty: nothing
    void ShowAmounts(const payroll::AnnualTaxLimits& limits); // their bounds, and what is owed

private:
    QLayout* MakeHead(QWidget& wanted);
    const DataSet& Rows() const { return *settlements_.GetDataSet(); }

    DataSource& settlements_;
    TfwCustomLabel *lblOsoba_ = nullptr, *lblVyrovnano_ = nullptr, *lblUpozorneni_ = nullptr;
    std::vector<QWidget*> ofInsurance_;
};
