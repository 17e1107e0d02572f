// The program that payroll offices work with.
#include "shell/start.h"
#include <QApplication>

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    return RunProgram(app, {});
}
