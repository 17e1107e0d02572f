// The program that payroll offices work with.
#include "forms/forms_impl.h"
#include "shell/start.h"
#include <QApplication>

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    return RunProgram(app, {.screens = CreateFormRegistry});
}
