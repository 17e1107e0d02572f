#include "forms/open_file.h"
#include "base/texts.h"
#include "shell/guard.h"
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

QString AskTargetFile(const QString& title, const QString& ending, const QString& filter)
{
    const QString file = GetObserver().AskFile({.save = true,
        .filter = filter.isEmpty() ? QStringLiteral("%1|*.%1").arg(ending.toUpper()) : filter,
        .folder = TextToFileName(title) + '.' + ending.toLower()});
    return file.isEmpty() || !QFileInfo(file).suffix().isEmpty() ? file : file + '.' + ending.toLower();
}

namespace {
void OfferToSave(const QString& file, const QString& title, const QString& filter)
{
    const QString question =
        QString("Soubor %1 nelze otevřít: žádný program na tomto počítači ho nezobrazí.\n\nUložit ho jinam?").arg(file);
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    const QString target = AskTargetFile(title, QFileInfo(file).suffix(), filter);
    if (target.isEmpty()) return;
    QFile::remove(target); // the dialog asked
    if (!QFile::copy(file, target)) throw Error(QString("Soubor %1 nelze uložit.").arg(target));
}
}

// The opener ends at once, or with the program that shows the file; what it answers after a while is that program's own affair.
void OpenFileOutside(const QString& file, const QString& title, const QString& filter)
{
    constexpr int kOpeningMs = 15000;
    auto* const opener = new QProcess; // outlives the main window, and so does the program that it started
    QElapsedTimer time;
    time.start();
    const auto ended = [=](bool opened) {
        opener->deleteLater();
        if (!opened && time.elapsed() < kOpeningMs) Guarded([&] { OfferToSave(file, title, filter); });
    };
    QObject::connect(opener, &QProcess::finished, opener, [=](int code, QProcess::ExitStatus) { ended(code == 0); });
    QObject::connect(opener, &QProcess::errorOccurred, opener, [=](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) ended(false);
    });
    opener->start("xdg-open", {file});
}
