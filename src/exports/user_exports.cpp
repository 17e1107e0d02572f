#include "exports/user_exports.h"
#include "core/db.h"
#include "core/progress.h"
#include "data/data_set.h"
#include "exports/file_text.h"
#include "exports/part_file.h"
#include "exports/stored_query.h"
#include <QRegularExpression>

int SaveUserExport(const ExportFormat& format)
{
    static const QRegularExpression kParameter("#\\w+#"); // has its value when the query runs, which is tested then
    CheckStoredQuery(QString(format.query).replace(kParameter, "0"));
    const std::vector<SqlParameter> cells{{"id", format.id}, {"group", format.group}, {"subgroup", format.subgroup},
        {"name", format.description}, {"pattern", format.pattern}, {"query", format.query}};
    if (!format.id)
        return int(GetDB()
                       .Run("INSERT INTO eiFormats (eifSkupina,eifPodSkup,eifFormat,eifPopis,eifSqlOri,eifSqlUsr) "
                            "VALUES (@group,@subgroup,'USER',@name,@pattern,@query)",
                           cells)
                       .identity.ToInt());
    const SqlResult saved = GetDB().Run("UPDATE eiFormats SET eifSkupina=@group,eifPodSkup=@subgroup,eifPopis=@name,eifSqlOri=@pattern,"
                                        "eifSqlUsr=@query WHERE eifId=@id AND eifFormat='USER'",
        cells);
    if (saved.affected != 1) throw Error(QStringLiteral("Formát mezitím někdo zrušil."));
    return format.id;
}

void DeleteUserExport(int id)
{
    const SqlResult deleted = GetDB().Run(
        "DELETE FROM eiFormats WHERE eifId=@id AND eifFormat='USER' AND NOT EXISTS (SELECT * FROM eiParams WHERE eip_eifId=@id)",
        {{"id", id}});
    if (deleted.affected != 1) throw Error(QStringLiteral("Formát nelze zrušit: patří k provedeným exportům."));
}

ExportBatch FindTrialBatch(const QString& group, const QString& subgroup)
{
    ExportBatch batch = FindLastBatch({.group = group, .subgroup = subgroup}).value_or(ExportBatch());
    if (!batch.period) batch.period = int(GetDB().Value("SELECT MAX(vpa_obdId) FROM vpaVyplPaska").ToInt());
    return batch;
}

int WriteSeparated(DataSet& rows, const QString& separator, const QString& file)
{
    const ProgressForm progress(QStringLiteral("Export"));
    StartDetail(rows.RecordCount());
    static const QRegularExpression kLineBreaks("[\\r\\n]+"); // a row would end there
    QByteArray bytes;
    int lines = 0;
    for (int row = 0; row < rows.RecordCount(); ++row) {
        QStringList cells;
        for (int column = 0; column < rows.FieldCount(); ++column)
            cells.append(rows.ValueAt(row, column).ToText().replace(kLineBreaks, " "));
        if (const QString line = cells.join(separator); !line.isEmpty()) {
            bytes += EncodeForFile(line, FileCoding::Windows) + "\r\n";
            ++lines;
        }
        StepDetail();
    }
    PartFile part(file, 0);
    try {
        part.Write(bytes);
        part.Finish();
    } catch (...) {
        part.Remove();
        throw;
    }
    return lines;
}
