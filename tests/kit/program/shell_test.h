// The program's windows over a database of their own, and somebody who works with them while they wait.
#pragma once
#include "shell/main_window.h"
#include "shell/shell_observer.h"
#include "test_session.h"
#include <QApplication>
#include <QPointer>

struct ShellTest : DatabaseTest {
    ShellObserver shell; // real dialogs: answer them with kit::answer or with steps

    ShellTest()
    {
        qputenv("XDG_CONFIG_HOME", folder.path().toUtf8()); // what the program remembers on this machine
        GetApp().SetGlobalIniFile(folder.filePath("ini/Global.ini"));
    }
    std::unique_ptr<TfrmKorvatMain> OpenMainWindow(const ProgramParts& parts = {})
    {
        auto window = std::make_unique<TfrmKorvatMain>(parts, shell);
        EXPECT_TRUE(window->InitMainWindow([](const QString&) {}));
        window->ShowFirst();
        return window;
    }
};

// Each step is tried until it answers true; then the next one has its turn. Works through dialogs that wait.
class Steps {
public:
    explicit Steps(std::vector<std::function<bool()>> steps);
    ~Steps() { EXPECT_TRUE(steps_.empty()) << steps_.size() << " steps were never reached"; }

private:
    void Try();
    std::vector<std::function<bool()>> steps_;
    bool isWorking_ = false;
    QPointer<QWidget> workedIn_; // the dialog or list in front when the present step began
    QObject owner_;
};

template <typename Widget = QWidget> Widget* Shown(const QString& name)
{
    for (QWidget* widget : QApplication::allWidgets())
        if (widget->objectName() == name && widget->isVisible()) return dynamic_cast<Widget*>(widget);
    return nullptr;
}
bool TypeInto(const QString& editor, const QString& text); // false: it is not there
bool Press(const QString& button);
bool Answer(const QString& text, const QString& button); // in a message that says so

QStringList MenuEntries(const QWidget& menuOrBar); // what the user sees, "-" for separators
