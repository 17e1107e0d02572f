/*
 * Fetches a URL into a QSaveFile, which replaces the target only at commit. A listener that
 * cancels while connecting causes an Error, so this ends like a failed open or commit: kFailed is
 * reported, and the uncommitted data is dropped.
 */
#include "shell/download.h"
#include "core/http_client.h"
#include <QSaveFile>

bool TfwDownLoadURL::Tell(const Progress& progress) const
{
    bool cancel = false;
    if (OnDownloadProgress) OnDownloadProgress(progress, cancel);
    return cancel;
}

bool TfwDownLoadURL::DownloadFile()
{
    QSaveFile file(FileName);
    try {
        if (!file.open(QIODevice::WriteOnly)) throw Error(file.errorString());
        const auto progress = [this](qint64 done, qint64 total, bool& cancel) { cancel = Tell({done, total, kDownloading, {}}); };
        if (Tell({0, 0, kConnecting, {}})) throw Error(URL);
        SendHttp({.url = URL, .target = &file, .progress = progress});
        if (!file.flush() || !file.commit()) throw Error(file.errorString());
    } catch (const Error&) {
        // A wish to cancel no longer matters here, so the answer is ignored.
        Tell({100, 100, kFailed, "Error downloading URL: " + URL});
        return false;
    }
    Tell({1, 1, kFinished, {}});
    return true;
}
