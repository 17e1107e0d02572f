/*
 * Saves the active view of a grid, either to a file that the user picks or to a fresh temporary
 * one that is opened at once.
 */
#include "forms/export_grid.h"
#include "base/temp_folder.h"
#include "controls/grid.h"
#include "core/observer.h"
#include "forms/open_file.h"
#include <QFileInfo>

namespace {
// Finds a name not yet taken: fwExport.XLSX, then fwExport_1.XLSX, fwExport_2.XLSX. The folder is
// shared by later exports and made again if it has disappeared.
QString NewExportFile(const QString& extension)
{
    static QString folder;
    if (!QFileInfo::exists(folder)) folder = MakeHandoverFolder();
    const QString name = folder + "fwExport";
    QString file = name + '.' + extension;
    for (int number = 1; QFileInfo::exists(file); ++number) file = QString("%1_%2.%3").arg(name).arg(number).arg(extension);
    return file;
}
}

void ExportGrid(TfwGrid& grid, GridExport format, bool open, const QString& title)
{
    // Indexed by the value of GridExport, so the order must match that enum.
    static constexpr const char* kFilters[] = {"Excel files|*.XLSX", "HTML files|*.HTML;*.HTM", "XML files|*.XML", "Text files|*.TXT"};
    const QString filter = QString::fromLatin1(kFilters[int(format)]), ending = GridExportExtension(format);
    TfwGridView* view = grid.ActiveView();
    if (!view) return;
    try {
        const QString file = open ? NewExportFile(ending) : AskTargetFile(title, ending, filter);
        // No file was chosen, which is not an error.
        if (file.isEmpty()) return;
        {
            const CursorGuard busy(CursorKind::Hourglass);
            SaveGridAs(*view, format, file);
        }
        if (open) OpenFileOutside(file, title, filter);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
    }
}
