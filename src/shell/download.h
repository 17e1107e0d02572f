// Downloads one address into one file. The file is there whole, or as it was before.
#pragma once
#include <QString>
#include <functional>

class TfwDownLoadURL {
public:
    enum Status { kConnecting = 1, kDownloading = 4, kFinished = 5, kFailed = 47 };
    struct Progress {
        qint64 done = 0, total = 0; // total 0: not known
        int status = kConnecting;
        QString text;
    };
    QString URL, FileName;
    std::function<void(const Progress&, bool& cancel)> OnDownloadProgress; // hears of errors too

    bool DownloadFile(); // waits; the program goes on painting
private:
    bool Tell(const Progress& progress) const; // true: the listener wants it to end
};
