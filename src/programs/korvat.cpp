// The program that payroll offices work with.
#include "forms/forms_impl.h"
#include "payroll/screens/package.h"
#include "programs/packages.h"
#include "shell/start.h"
#include <QApplication>

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    RegisterPayrollPackage(PayrollParts());
    RegisterOtherPackages();
    return RunProgram(app, {.screens = CreateFormRegistry, .reportManager = CreateReportManager});
}
