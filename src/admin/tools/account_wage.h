// "Stanovení stálé mzdy pro konto pracovní doby": what the months behind an employee propose as the fixed wage of his account.
#pragma once
#include "forms/modal_form.h"

class CustomEdit;

struct AccountWage {
    double average = 0, wage = 0; // by the month, in whole crowns
};
// From the wage sheets of so many months, up to `last`; `percent` of the average is paid. 0 without hours; throws.
AccountWage ComputeAccountWage(int kdaId, int last, int months, double percent);

class TfrmPrumerKontoPd final : public TfwModalForm {
public:
    TfrmPrumerKontoPd(int kdaId, const QString& whose);

private:
    CustomEdit& Editor(const char* name) const;
    void Compute();

    int kdaId_;
    double percent_; // 0: none holds now
};

void ShowAccountWage(); // for the current row of the standing rates in front
