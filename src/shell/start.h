// From the program's start to its end: login, main window, run loop.
#pragma once
#include "shell/screens.h"
#include <QApplication>
#include <QStringList>

class ShellObserver;
class TfrmKorvatMain;

// What a handler lets through is shown, and the program goes on.
class GuardedApplication final : public QApplication {
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override;
};

// Packages must be registered by now. The value is the process's exit code.
int RunProgram(QApplication& app, const ProgramParts& parts);

// Login and main window, which is shown. nullptr: cancelled or refused, and the user was told.
std::unique_ptr<TfrmKorvatMain> StartApplication(const QStringList& commandLine, const ProgramParts& parts, ShellObserver& observer);
