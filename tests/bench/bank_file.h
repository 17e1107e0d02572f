// A month's payment orders as the bank takes them.
#pragma once
#include "exports/export.h"
#include <QDate>

inline void WriteForBank(int period, int account, const QString& file)
{
    const ExportRequest request{.group = "PLATBY", .subgroup = "HPU", .period = period};
    ExportBatch batch;
    // Without a format of the code ABO the batch keeps its default format.
    for (const ExportFormat& format : ReadExportFormats(request.group, request.subgroup))
        if (format.code == "ABO") batch.format = format;
    batch.period = period;
    batch.fkId = account;
    batch.fileName = file;
    // Period 202604 gives 1 April 2026 and, 40 days on, 11 May: a day in the following month,
    // whatever the month's length.
    batch.values["eipHodnD1"] = DateTime(QDate(period / 100, period % 100, 1).addDays(40));
    ExportFormatToTextFile(ReadBatch(AddBatch(batch)), request);
}
