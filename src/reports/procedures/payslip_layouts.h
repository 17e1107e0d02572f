// Layouts of the payslips, shipped with the program.
#pragma once
#include <QString>

QString PayslipLayout(const QString& code); // empty: that code is none of them
