// The program that payroll offices work with.
#include "forms/forms_impl.h"
#include "payroll/screens/package.h"
#include "programs/packages.h"
#include "shell/start.h"

int main(int argc, char** argv)
{
    GuardedApplication app(argc, argv);
    RegisterPayrollPackage(PayrollParts());
    RegisterOtherPackages();
    return RunProgram(app, {.screens = CreateFormRegistry, .reportManager = CreateReportManager});
}
