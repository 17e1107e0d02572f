// From the program's start to its end: login, main window, run loop.
#pragma once
#include "shell/screens.h"
#include <QStringList>

class QApplication;
class ShellObserver;
class TfrmKorvatMain;

// Packages must be registered by now. The value is the process's exit code.
int RunProgram(QApplication& app, const ProgramParts& parts);

// Login and main window, which is shown. nullptr: cancelled or refused, and the user was told.
std::unique_ptr<TfrmKorvatMain> StartApplication(const QStringList& commandLine, const ProgramParts& parts, ShellObserver& observer);
