// Small reports for tests, and what their files say when other programs read them.
#pragma once
#include "reports/engine/compose.h"
#include "reports/engine/files.h"
#include <QProcess>
#include <QTemporaryDir>
#include <testkit.h>

inline std::unique_ptr<MemTable> MakeTable(std::vector<FieldDef> fields, std::vector<std::vector<Variant>> rows)
{
    auto table = std::make_unique<MemTable>();
    table->Define(std::move(fields));
    table->Open();
    for (std::vector<Variant>& row : rows) table->AppendRow(std::move(row));
    table->Resync();
    return table;
}

inline QString OutputOf(const QString& program, const QStringList& arguments)
{
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    return QString::fromUtf8(process.readAllStandardOutput() + process.readAllStandardError());
}

// One text for each page, as pdftotext sees it.
inline QStringList PagesOfPdf(const ReportPages& pages)
{
    const QTemporaryDir folder;
    const QString file = SaveReport([&](bool) { return pages; }, "Test", folder.filePath("test.pdf"));
    QStringList texts = OutputOf("pdftotext", {"-layout", file, "-"}).split('\f');
    texts.removeLast();
    return texts;
}
