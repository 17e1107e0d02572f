/*
 * Takes a report's stored template out of the catalogue, fills it in memory with the report's data
 * sets and writes the result into a hand-over folder. MakeWorkbook and MakeDocument share both
 * ends, ReadTemplateFile and WriteHandoverFile, and differ in the filler between them. A template
 * that is missing or can't be filled throws before the output file is written.
 */
#include "reports/manager/file_report.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "core/right_keys.h"
#include "reports/manager/packed_template.h"
#include "reports/templates/document.h"
#include "reports/templates/fill_workbook.h"
#include <QRegularExpression>
#include <QScopeGuard>

TemplateFile ReadTemplateFile(const QString& repID)
{
    QueryRows report("SELECT repExtInfo,repTemplate FROM _Reports WHERE repID=@report", {{"report", repID}});
    if (!report.Next()) throw Error(QStringLiteral("Sestava už neexistuje."));
    static const QRegularExpression folders("^.*[/\\\\]");
    // The stored name may be a whole path with either slash. The greedy pattern cuts up to the
    // last one: "C:\Vzory\Smlouva.docx" leaves "Smlouva.docx".
    const QString name = report["repExtInfo"].ToText().remove(folders).trimmed();
    const QByteArray packed = report["repTemplate"].ToBytes();
    if (name.isEmpty() || packed.isEmpty()) throw Error(QStringLiteral("Šablona nebo jméno šablony je prázdné."));
    return {TextToFileName(name), DecompressStreamLzh(packed)};
}

namespace {

QString WriteHandoverFile(const TemplateFile& file)
{
    const QString name = MakeHandoverFolder() + file.name;
    WriteFile(name, file.content);
    return name;
}

}

QString MakeWorkbook(const StoredReport& stored, int language, const Report& report)
{
    TemplateFile file = ReadTemplateFile(stored.repID);
    GetStatusWin().Show(QStringLiteral("Připravuji excelový soubor..."));
    // Closes the status window when the filler throws, too.
    const auto filled = qScopeGuard([] { GetStatusWin().Close(); });
    file.content = FillWorkbook(file.content, report.sets,
        {.captions = ReadReportTexts(stored.frmID, language), .lockSheets = GetApp().GetRight(rights::kOpenSheets, true) != Right::Full});
    return WriteHandoverFile(file);
}

QString MakeDocument(const QString& repID, const Report& report)
{
    TemplateFile file = ReadTemplateFile(repID);
    GetStatusWin().Show(QStringLiteral("Připravuji soubor Wordu..."));
    const auto filled = qScopeGuard([] { GetStatusWin().Close(); });
    file.content = FillDocument(file.content, report.sets);
    return WriteHandoverFile(file);
}
