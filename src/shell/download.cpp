#include "shell/download.h"
#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSaveFile>
#include <memory>

bool TfwDownLoadURL::Fail(const QString& text) const
{
    bool ignored = false;
    if (OnDownloadProgress) OnDownloadProgress({100, 100, kFailed, text}, ignored);
    return false;
}

bool TfwDownLoadURL::DownloadFile()
{
    const QString failure = "Error downloading URL: " + URL;
    QSaveFile file(FileName);
    if (!file.open(QIODevice::WriteOnly)) return Fail(failure);
    QNetworkAccessManager network;
    QNetworkRequest request{QUrl(URL)};
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    const std::unique_ptr<QNetworkReply> reply(network.get(request));
    const auto tell = [&](qint64 done, qint64 total, int status) {
        bool cancel = false;
        if (OnDownloadProgress) OnDownloadProgress({done, std::max<qint64>(total, 0), status, {}}, cancel);
        if (cancel) reply->abort();
    };
    bool written = true;
    const auto store = [&] {
        const QByteArray part = reply->readAll();
        written = file.write(part) == part.size() && written;
        if (!written) reply->abort();
    };
    QEventLoop loop;
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &loop, store);
    QObject::connect(
        reply.get(), &QNetworkReply::downloadProgress, &loop, [&](qint64 done, qint64 total) { tell(done, total, kDownloading); });
    QObject::connect(reply.get(), &QNetworkReply::finished, &loop, &QEventLoop::quit);
    tell(0, 0, kConnecting);
    if (!reply->isFinished()) loop.exec(QEventLoop::ExcludeUserInputEvents);
    if (reply->error() == QNetworkReply::NoError) store();
    if (reply->error() != QNetworkReply::NoError || !written || !file.commit()) return Fail(failure);
    tell(1, 1, kFinished);
    return true;
}
