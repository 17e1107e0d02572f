/*
 * Opens files in other programs and offers to save a copy where that fails. OpenFileOutside starts
 * xdg-open through StartOutside, which doesn't wait for it; an early failure comes back through
 * the callback to OfferToSave, which asks for a target and copies the file.
 */
#include "forms/open_file.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "shell/guard.h"
#include "shell/shell_observer.h"
#include <QElapsedTimer>
#include <QFileInfo>
#include <QProcess>

QString AskTargetFile(const QString& title, const QString& ending, const QString& filter)
{
    // Ending "pdf" without a filter gives "PDF|*.PDF" and a suggested name ending in ".pdf".
    return GetObserver().AskFile({.save = true,
        .filter = filter.isEmpty() ? QStringLiteral("%1|*.%1").arg(ending.toUpper()) : filter,
        .folder = TextToFileName(title) + '.' + ending.toLower()});
}

QString AddEnding(const QString& file, const QString& ending)
{
    const QString whole = file + '.' + ending;
    return MayReplace(whole) ? whole : QString();
}

namespace {
void OfferToSave(const QString& file, const QString& title, const QString& filter)
{
    const QString question =
        QString("Soubor %1 nelze otevřít: žádný program na tomto počítači ho nezobrazí.\n\nUložit ho jinam?").arg(file);
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    const QString target = AskTargetFile(title, QFileInfo(file).suffix(), filter);
    // Choosing the same file again would only write it over itself.
    if (target.isEmpty() || QFileInfo(target) == QFileInfo(file)) return;
    WriteFile(target, ReadFile(file)); // the dialog asked about a file that is there
}
}

// It outlives the main window, and so does the program that it started.
void StartOutside(const QString& program, const QStringList& arguments, std::function<void(int)> failed)
{
    constexpr int kOpeningMs = 15000;
    auto* const opener = new QProcess;
    for (const QString& argument : arguments) HandOver(argument);
    QElapsedTimer time;
    time.start();
    const auto ended = [=](int code) {
        opener->deleteLater();
        // Exit code 3 after 2 seconds calls failed(3); after 20 seconds it only frees the process.
        if (code != 0 && time.elapsed() < kOpeningMs) Guarded([&] { failed(code); });
    };
    QObject::connect(opener, &QProcess::finished, opener, [=](int code, QProcess::ExitStatus) { ended(code); });
    // A program that can't be started sends no finished signal, so it is reported here. Other
    // errors are left to finished, else a crash would be handled twice.
    QObject::connect(opener, &QProcess::errorOccurred, opener, [=](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) ended(-1);
    });
    // Started only after both connections, so that no early signal is lost.
    opener->start(program, arguments);
}

void OpenFileOutside(const QString& file, const QString& title, const QString& filter)
{
    StartOutside("xdg-open", {file}, [=](int) { OfferToSave(file, title, filter); });
}
