// Payslips for a dot-matrix printer: pam792 lists items, pam7921 and pam7922 fill in pre-printed forms.
#pragma once
#include "reports/engine/matrix_printer.h"
#include "reports/manager/container.h"

bool IsMatrixPayslip(const QString& code);
bool IsMatrixForm(const QString& code);

class MatrixPayslips {
public:
    // A sample is one form with something in every place, to set a printer by.
    explicit MatrixPayslips(const ReportRun& run, const ReportWindows& windows = {}, bool sample = false);
    int Count() const;
    void Print(int number, TMatrixPrinter& printer, int margin) const; // from 0; margin: characters on the left

private:
    class Sheet;
    void PrintItems(int number, Sheet& sheet) const;
    void PrintForm(int number, Sheet& sheet) const;
    const ReportSet* FindSet(const char* name) const;

    TacContainer run_;
    std::vector<ReportSet> sets_;
    const ReportSet *slips_ = nullptr, *items_ = nullptr;
    std::map<int, std::vector<int>> itemsOf_; // rows by employment
    QString organisation_;
};
