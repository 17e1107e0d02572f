/*
 * Keeps exports as rows of eiParams, each belonging to a format in eiFormats. AddBatch() stores a
 * batch with its text and its loose values, and gives it a time of its own. Reading goes through
 * FindBatch(), to which ReadBatch() and FindLastBatch() pass their conditions, and which puts the
 * row and its format back together.
 */
#include "exports/batch.h"
#include "core/app.h"
#include "core/db.h"

namespace {

// The columns that come back in ExportBatch::values. One that is missing here would be stored by
// AddBatch() but not read again.
constexpr const char* kValueColumns[] = {"eipHodnS1", "eipHodnS2", "eipHodnS3", "eipHodnS4", "eipHodnS5", "eipHodnI1", "eipHodnI2",
    "eipHodnI3", "eipHodnI4", "eipHodnI5", "eipHodnB1", "eipHodnB2", "eipHodnD1", "eipHodnD2", "eipHodnD3"};

constexpr QLatin1StringView kNumberMacro("#EIPID#");

// Refers to the result without owning it, so the result has to outlive the row.
struct Row {
    const ResultSet& rows;
    int row;
    const Variant& operator()(const char* column) const { return rows.At(row, rows.Find(column)); }
};

ExportFormat MakeFormat(const Row& row)
{
    return {int(row("eifId").ToInt()), row("eifSkupina").ToText(), row("eifPodSkup").ToText(), row("eifFormat").ToText(),
        row("eifPopis").ToText(), row("eifSqlOri").ToText(), row("eifSqlUsr").ToText().trimmed(), row("eifBankaD").ToText()};
}

// Returns the newest match by eipId, or nothing. The condition becomes part of the query as it
// stands, so values belong in the parameters. A batch whose format is gone isn't found, because of
// the inner join.
std::optional<ExportBatch> FindBatch(const QString& condition, const std::vector<SqlParameter>& parameters)
{
    const SqlResult result = GetDB().Run(
        "SELECT TOP 1 * FROM eiParams INNER JOIN eiFormats ON eifId=eip_eifId WHERE " + condition + " ORDER BY eipId DESC", parameters);
    if (result.sets.at(0).Rows() == 0) return {};
    const Row row{result.sets[0], 0};
    ExportBatch batch{int(row("eipId").ToInt()), MakeFormat(row), int(row("eipObdobi").ToInt()), row("eipPodnik").ToBool(),
        int(row("eipFkId").ToInt()), row("eipDatExp").ToDateTime(), row("eipUserName").ToText(), row("eipFileName").ToText(),
        row("eipFileContains").ToText(), {}, {}};
    if (!row("eipPocExp").IsNull()) batch.exported = int(row("eipPocExp").ToInt());
    // Nulls are left out, and Value() answers for them with an empty Variant.
    for (const char* column : kValueColumns)
        if (!row(column).IsNull()) batch.values[column] = row(column);
    return batch;
}

DateTime NewBatchTime()
{
    const Variant taken = GetDB().Value( // of others that began just now: a date that was mistyped isn't followed
        "SELECT MAX(eipDatExp) FROM eiParams WHERE eipDatExp>=@now AND eipDatExp<DATEADD(MINUTE, 1, @now)", {{"now", DateTime::Now()}});
    constexpr int kTick = 10; // the database keeps times to 3 ms
    // If the latest of these times is 20 ms ahead of now, the new one is 30 ms ahead. The step is
    // wider than the database's rounding, so the two stay distinct.
    return taken.IsNull() ? DateTime::Now() : DateTime(taken.ToDateTime().ToQDateTime().addMSecs(kTick));
}

}

Variant ExportBatch::Value(const QString& column) const
{
    const auto found = values.find(column);
    return found == values.end() ? Variant() : found->second;
}

std::vector<ExportFormat> ReadExportFormats(const QString& group, const QString& subgroup)
{
    const SqlResult result = GetDB().Run("SELECT * FROM eiFormats WHERE eifSkupina=@group AND eifPodSkup=@subgroup ORDER BY eifPopis",
        {{"group", group}, {"subgroup", subgroup}});
    std::vector<ExportFormat> formats;
    for (int row = 0; row < result.sets.at(0).Rows(); ++row) formats.push_back(MakeFormat({result.sets[0], row}));
    return formats;
}

// Takes a copy, because the number is filled into its contents below. Returns the new eipId.
int AddBatch(ExportBatch batch)
{
    int id = 0;
    GetDB().RunInTransaction([&] { // others can't take the same time meanwhile
        std::vector<SqlParameter> cells = {{"eip_eifId", batch.format.id}, {"eipObdobi", batch.period}, {"eipPodnik", batch.central},
            {"eipFkId", batch.fkId}, {"eipDatExp", NewBatchTime()}, {"eipUserName", GetApp().GetUserLogin()},
            {"eipFileName", batch.fileName}};
        if (!batch.contents.isEmpty()) cells.push_back({"eipFileContains", batch.contents});
        // The keys become column names in the INSERT, so they have to be columns of eiParams that
        // aren't among those above.
        for (const auto& [column, value] : batch.values) cells.push_back({column, value});
        QStringList names;
        for (const SqlParameter& cell : cells) names.append(cell.name);
        id = int(GetDB().Run("INSERT INTO eiParams (" + names.join(',') + ") VALUES (@" + names.join(",@") + ')', cells).identity.ToInt());
        // The number is known only after the INSERT, hence a second statement: in batch 57 each
        // #EIPID# in the contents becomes 57. The file name is stored unchanged.
        if (batch.contents.contains(kNumberMacro, Qt::CaseInsensitive))
            GetDB().Run("UPDATE eiParams SET eipFileContains=@text WHERE eipId=@id",
                {{"text", batch.contents.replace(kNumberMacro, QString::number(id), Qt::CaseInsensitive)}, {"id", id}});
        return true;
    });
    return id;
}

ExportBatch ReadBatch(int id)
{
    const auto batch = FindBatch("eipId=@id", {{"id", id}});
    if (!batch) throw Error(QStringLiteral("Dávka exportu %1 neexistuje.").arg(id));
    return *batch;
}

void RemoveBatch(int id) { GetDB().Run("DELETE FROM eiParams WHERE eipId=@id", {{"id", id}}); }

// A format or fkId of 0 in the question matches any batch, another value just its own. A batch
// without eipPodnik counts as not central.
std::optional<ExportBatch> FindLastBatch(const BatchQuestion& question)
{
    return FindBatch(
        "eifSkupina=@group AND eifPodSkup=@subgroup AND ISNULL(eipPodnik,0)=@central AND @format IN (0,eifId) AND @fkId IN (0,eipFkId)",
        {{"group", question.group}, {"subgroup", question.subgroup}, {"central", question.central}, {"format", question.formatId},
            {"fkId", question.fkId}});
}
