// From the login's OK to the main window on a new database, several times; the first one also loads fonts and pictures.
#include "controls/look.h"
#include "core/app.h"
#include "core/db.h"
#include "core/new_database.h"
#include "shell/main_window.h"
#include "shell/shell_observer.h"
#include <QApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <cstdio>

int main(int argc, char** argv)
{
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    SetUpLook(app);
    const QTemporaryDir folder;
    constexpr char kPassword[] = "heslo123";
    MakeDatabase({folder.filePath("Korvat.db"), "database", kPassword});
    GetApp().SetIniPath(folder.filePath("ini"));
    GetApp().SetDataPath(folder.path());
    ShellObserver observer;
    for (int run = 0; run < 5; ++run) {
        QElapsedTimer since;
        since.start();
        GetDBSys().Connect("Host=file\nDatabase=Korvat");
        if (GetAppSys().LoginUser({.userName = "admin", .password = kPassword}) != LoginResult::OK) return 1;
        const qint64 login = since.elapsed();
        TfrmKorvatMain window({}, observer);
        if (!window.InitMainWindow([](const QString&) {})) return 1;
        window.ShowFirst();
        QCoreApplication::processEvents();
        std::printf("login %4lld ms, main window %4lld ms\n", login, since.elapsed() - login);
    }
    return 0;
}
