/*
 * Turns the chosen workbooks into reports one after another, each in its own transaction. A file
 * that fails the check is reported and skipped, while an error during the import itself ends the
 * loop.
 */
#include "reports/designer/import_workbooks.h"
#include "base/formats.h"
#include "core/db.h"
#include "reports/manager/import_workbook.h"
#include <QDir>

namespace {

bool CanBeImported(const QString& file)
{
    try {
        CheckWorkbook(file);
        return true;
    } catch (const Error& error) {
        FwMessageDlg(InLanguage("Soubor nelze importovat:\r\n%1\r\n%2", "Unable to import file:\r\n%1\r\n%2")
                         .arg(QDir::toNativeSeparators(file), error.Text()),
            DialogType::Information);
        return false;
    }
}

}

QString ImportWorkbooks()
{
    const QString chosen = GetObserver().AskFile({.filter = "Excel (*.xls,*.xlsx,*.xlsm)|*.xls;*.xlsx;*.xlsm",
        .title = InLanguage("Vyberte soubory k importu", "Select files to import"),
        .several = true});
    QString last;
    QStringList imported;
    try {
        // It ends with the try block, so it is gone before the closing message or the error is
        // shown.
        const CursorGuard busy;
        // An empty answer has no parts: nothing is imported and no message appears.
        for (const QString& file : chosen.split('\n', Qt::SkipEmptyParts)) {
            if (!CanBeImported(file)) continue;
            QString report;
            GetDB().RunInTransaction([&] {
                report = ImportWorkbook(file);
                return true;
            });
            // Set only after the transaction has returned, so a failed import is never the answer.
            last = report;
            imported.append(QDir::toNativeSeparators(file));
        }
    } catch (const Error& error) { // what was imported before it stays
        FwMessageDlg(error.Text(), DialogType::Error);
        return last;
    } catch (const SilentAbort&) {
        return last;
    }
    if (!imported.isEmpty())
        FwMessageDlg(
            InLanguage("Tyto soubory Excelu byly úspěšně importovány: \r\n%1", "These Excel files were successfully imported: \r\n%1")
                .arg(imported.join("\r\n")),
            DialogType::Information);
    return last;
}
