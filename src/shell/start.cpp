/*
 * Takes the program from its look and paths through login to a shown main window, then into the
 * event loop. RunProgram calls StartApplication, which stops at the first step that refuses and
 * then returns nullptr, so the process ends with 0 and no loop. The start and each later event
 * delivery run inside Guarded.
 */
#include "shell/start.h"
#include "controls/look.h"
#include "core/app.h"
#include "core/pump.h"
#include "shell/guard.h"
#include "shell/main_window.h"
#include "shell/shell_observer.h"
#include "shell/splash.h"
#include <QApplication>

std::unique_ptr<TfrmKorvatMain> StartApplication(const QStringList& commandLine, const ProgramParts& parts, ShellObserver& observer)
{
    std::unique_ptr<TfrmKorvatMain> window;
    Guarded([&] {
        TfwCoreExeParams params;
        if (!params.Parse(commandLine)) params = {};
        TfrmSplash splash(params);
        splash.show();
        if (!splash.RunLogin() || !GetAppSys().CheckCoreVersion() || !splash.FinishLogin()) return;
        const CursorGuard cursor(CursorKind::Hourglass);
        auto created = std::make_unique<TfrmKorvatMain>(parts, observer);
        if (!created->InitMainWindow([&](const QString& text) { splash.ShowStatusText(text); })) return;
        created->ShowFirst();
        TfrmKorvatMain* shown = created.get();
        // The move into window below changes only the owner, so this raw pointer goes on naming
        // the same object.
        Later(shown, [shown, action = params.action] { shown->RunStartupAction(action); });
        window = std::move(created);
    });
    return window;
}

bool GuardedApplication::notify(QObject* receiver, QEvent* event)
{
    // Keeps this value when the receiver throws, so the event then counts as handled.
    bool handled = true;
    Guarded([&] { handled = QApplication::notify(receiver, event); });
    return handled;
}

int RunProgram(QApplication& app, const ProgramParts& parts)
{
    SetUpLook(app);
    QApplication::setApplicationName(QStringLiteral("KORVAT"));
    GetApp().SetAppPath(QApplication::applicationDirPath());
    GetApp().SetIniPath(GetApp().GetIniPath());
    // Declared before window, which holds on to it: locals die in reverse order, so the observer
    // outlives the window.
    ShellObserver observer;
    const std::unique_ptr<TfrmKorvatMain> window = StartApplication(app.arguments().mid(1), parts, observer);
    return window ? QApplication::exec() : 0;
}
