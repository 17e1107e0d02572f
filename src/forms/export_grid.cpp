#include "forms/export_grid.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "controls/grid.h"
#include "core/observer.h"
#include "shell/guard.h"
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

namespace {
QString NewExportFile(const QString& extension)
{
    const QString name = GetTempDirectory() + "fwExport";
    QString file = name + '.' + extension;
    for (int number = 1; QFileInfo::exists(file); ++number) file = QString("%1_%2.%3").arg(name).arg(number).arg(extension);
    return file;
}

QString AskExportFile(GridExport format, const QString& title)
{
    static constexpr const char* kFilters[] = {"Excel files|*.XLSX", "HTML files|*.HTML;*.HTM", "XML files|*.XML", "Text files|*.TXT"};
    const QString file = GetObserver().AskFile({.save = true,
        .filter = QString::fromLatin1(kFilters[int(format)]),
        .folder = TextToFileName(title) + '.' + GridExportExtension(format).toLower()});
    return file.isEmpty() || !QFileInfo(file).suffix().isEmpty() ? file : file + '.' + GridExportExtension(format).toLower();
}

void OfferToSave(const QString& file, GridExport format, const QString& title)
{
    const QString question =
        QString("Soubor %1 nelze otevřít: žádný program na tomto počítači ho nezobrazí.\n\nUložit ho jinam?").arg(file);
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    const QString target = AskExportFile(format, title);
    if (target.isEmpty()) return;
    QFile::remove(target); // the dialog asked
    if (!QFile::copy(file, target)) throw Error(QString("Soubor %1 nelze uložit.").arg(target));
}

// The opener ends at once, or with the program that shows the file; what it answers after a while is that program's own affair.
void OpenExport(const QString& file, GridExport format, const QString& title)
{
    constexpr int kOpeningMs = 15000;
    auto* const opener = new QProcess; // outlives the main window, and so does the program that it started
    QElapsedTimer time;
    time.start();
    const auto ended = [=](bool opened) {
        opener->deleteLater();
        if (!opened && time.elapsed() < kOpeningMs) Guarded([&] { OfferToSave(file, format, title); });
    };
    QObject::connect(opener, &QProcess::finished, opener, [=](int code, QProcess::ExitStatus) { ended(code == 0); });
    QObject::connect(opener, &QProcess::errorOccurred, opener, [=](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) ended(false);
    });
    opener->start("xdg-open", {file});
}
}

void ExportGrid(TfwGrid& grid, GridExport format, bool open, const QString& title)
{
    TfwGridView* view = grid.ActiveView();
    if (!view) return;
    try {
        const QString file = open ? NewExportFile(GridExportExtension(format)) : AskExportFile(format, title);
        if (file.isEmpty()) return;
        {
            const CursorGuard busy(CursorKind::Hourglass);
            SaveGridAs(*view, format, file);
        }
        if (open) OpenExport(file, format, title);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
    }
}
