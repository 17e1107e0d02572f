#include "forms/export_grid.h"
#include "base/temp_folder.h"
#include "controls/grid.h"
#include "core/observer.h"
#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

namespace {
QString NewExportFile(const QString& extension)
{
    const QString name = GetTempDirectory() + "fwExport";
    QString file = name + '.' + extension;
    for (int number = 1; QFileInfo::exists(file); ++number) file = QString("%1_%2.%3").arg(name).arg(number).arg(extension);
    return file;
}

QString AskExportFile(GridExport format, const QString& extension)
{
    static constexpr const char* kFilters[] = {"Excel files|*.XLSX", "HTML files|*.HTML;*.HTM", "XML files|*.XML", "Text files|*.TXT"};
    const QString file = GetObserver().AskFile({.save = true, .filter = QString::fromLatin1(kFilters[int(format)])});
    return file.isEmpty() || !QFileInfo(file).suffix().isEmpty() ? file : file + '.' + extension.toLower();
}
}

void ExportGrid(TfwGrid& grid, GridExport format, bool open)
{
    TfwGridView* view = grid.ActiveView();
    if (!view) return;
    try {
        const QString extension = GridExportExtension(format);
        const QString file = open ? NewExportFile(extension) : AskExportFile(format, extension);
        if (file.isEmpty()) return;
        {
            const CursorGuard busy(CursorKind::Hourglass);
            SaveGridAs(*view, format, file);
        }
        if (open && !QDesktopServices::openUrl(QUrl::fromLocalFile(file)))
            FwMessageDlg(QString("Soubor %1 nelze otevřít.").arg(file), DialogType::Warning);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
    }
}
