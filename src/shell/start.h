// From the program's start to its end: login, main window, run loop.
#pragma once
#include "shell/screens.h"

class QApplication;

// Packages must be registered by now. The value is the process's exit code.
int RunProgram(QApplication& app, ProgramParts parts);
