// Shows and asks what the program's windowless parts have to say.
#pragma once
#include "shell/status_window.h"

bool MayReplace(const QString& file); // asks when there is such a file

class ShellObserver : public Observer {
public:
    ShellObserver() { SetObserver(this); }
    ~ShellObserver() override { SetObserver(nullptr); }
    DialogResult ShowMessage(const Message& message) override;
    QString AskFile(const FileQuestion& question) override;
    void SetCursor(CursorKind cursor) override;
    IfwStatusWin& StatusWin() override { return windows_.Status(); }
    IfwProgressWin& ProgressWin() override { return windows_.Progress(); }
    IfwSpecDialogWin& SpecDialogWin() override { return windows_.Notice(); }
    void ConnectionLost() override;

    std::function<void()> OnConnectionLost; // the main window's

private:
    TWinHandler windows_;
};
