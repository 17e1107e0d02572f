// The program that payroll offices work with.
#include "forms/forms_impl.h"
#include "payroll/core/package.h"
#include "shell/start.h"
#include <QApplication>

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    RegisterPayrollPackage();
    return RunProgram(app, {.screens = CreateFormRegistry, .reportManager = {}});
}
