#include "reports/manager/file_report.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"
#include "core/right_keys.h"
#include "reports/manager/packed_template.h"
#include "reports/templates/document.h"
#include "reports/templates/fill_workbook.h"
#include <QRegularExpression>
#include <QSaveFile>
#include <QScopeGuard>

TemplateFile ReadTemplateFile(const QString& repID)
{
    const SqlResult found = GetDB().Run("SELECT repExtInfo,repTemplate FROM _Reports WHERE repID=@report", {{"report", repID}});
    const ResultSet& rows = found.sets.at(0);
    static const QRegularExpression folders("^.*[/\\\\]");
    const QString name = rows.Rows() ? rows.At(0, 0).ToText().remove(folders).trimmed() : QString();
    const QByteArray packed = rows.Rows() ? rows.At(0, 1).ToBytes() : QByteArray();
    if (name.isEmpty() || packed.isEmpty()) throw Error(QStringLiteral("Šablona nebo jméno šablony je prázdné."));
    return {TextToFileName(name), DecompressStreamLzh(packed)};
}

namespace {

QString WriteHandoverFile(const TemplateFile& file)
{
    const QString name = MakeHandoverFolder() + file.name;
    QSaveFile out(name);
    if (!out.open(QIODevice::WriteOnly) || out.write(file.content) != file.content.size() || !out.commit())
        throw Error(QStringLiteral("Soubor %1 nelze uložit: %2").arg(name, out.errorString()));
    return name;
}

}

QString MakeWorkbook(const StoredReport& stored, int language, const Report& report)
{
    TemplateFile file = ReadTemplateFile(stored.repID);
    GetStatusWin().Show(QStringLiteral("Připravuji excelový soubor..."));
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
