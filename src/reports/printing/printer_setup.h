// Where payslips for a dot-matrix printer go, and how they are printed. The user's last choice is remembered.
#pragma once
#include <QString>
#include <optional>

struct MatrixPrinterSetup {
    QString output; // "LPT1" to "LPT3", or a file
    int margin = 0; // characters on the left
    bool doubleStrike = false, bold = false;
    bool test = false; // one sample, to set the printer by
};
std::optional<MatrixPrinterSetup> AskPrinterSetup(bool offersTest); // none: cancelled
