/*
 * Repeats tries to connect behind a single notice. Lost pauses the session, shows the notice and
 * starts the one-shot timer; Reconnect then either ends the loss or shows the notice again and
 * sets the timer for a later try. lost_ stays set all the while, so further reports of the same
 * loss change nothing.
 */
#include "shell/connection_watch.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"

namespace {
constexpr int kFirstTry = 4000;
// In milliseconds: the first try comes 4 s after the loss, each later one 15 s after the last has
// failed.
constexpr int kNextTry = 15000;
}

TfwConnectionWatch::TfwConnectionWatch(std::function<bool()> closeProgram)
    : closeProgram_(std::move(closeProgram))
{
    retry_.setSingleShot(true);
    retry_.callOnTimeout(this, &TfwConnectionWatch::Reconnect);
}

void TfwConnectionWatch::ShowLoss()
{
    IfwSpecDialogWin& notice = GetSpecDialogWin();
    notice.Show(QStringLiteral("Došlo k přerušení spojení s db serverem"));
    notice.SetButtonCaption(QStringLiteral("Zavřít aplikaci"));
    notice.SetButtonHandler([this] {
        // No try may start while closeProgram_ is at work.
        retry_.stop();
        if (closeProgram_()) return;
        ShowLoss(); // a screen wants to stay: without another try nothing could be saved any more
        retry_.start(kFirstTry);
    });
    notice.EnableButton(true);
}

void TfwConnectionWatch::Lost()
{
    if (lost_) return;
    lost_ = true;
    GetAppSys().PauseSession(true);
    ShowLoss();
    retry_.start(kFirstTry);
}

void TfwConnectionWatch::Reconnect()
{
    GetSpecDialogWin().SetText(QStringLiteral("Pokus o připojení k db serveru..."));
    // ShowLoss enables it again after a failed try.
    GetSpecDialogWin().EnableButton(false);
    try {
        const auto connection = GetDBSys().GetDefaultFactory();
        connection->CloseConnection();
        connection->OpenConnection();
    } catch (const std::exception&) {
        ShowLoss();
        retry_.start(kNextTry);
        return;
    }
    lost_ = false;
    GetAppSys().PauseSession(false);
    GetSpecDialogWin().Close();
}
