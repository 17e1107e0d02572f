/*
 * Marks the rows that an export batch covers as sent, and takes that back when the export fails.
 * The creation time of the batch links the two: MarkSent writes it into the rows, and ReturnMarks
 * finds them by it. What had been sent before is first written as text into eipFileContains of the
 * batch, from where ReturnMarks restores it. A table of prefixes and conditions lets the same
 * statements serve orders and insurers' rows.
 */
#include "exports/marks.h"
#include "core/db.h"
#include "exports/amounts.h"
#include <QStringList>

namespace {

struct MarkedTable {
    const char *group, *subgroup;
    const char* prefix;
    const char* table; // nullptr: the batch's payment orders
    const char* rows; // %1: the chosen ones
    bool hasPayment; // an amount and a due date
};
// Payment orders are chosen by their mark and type, so the ids passed to MarkSent have no effect
// on them. The insurers' rows are chosen by those ids.
constexpr MarkedTable kTables[] = {
    {"PLATBY", "HPU", "vhp", nullptr, "vhp_obdId=@period AND vhpKOdeslani=1 AND vhpTyp BETWEEN 10 AND 99", true},
    {"PLATBY", "CS", "vhp", nullptr, "vhp_obdId=@period AND vhpKOdeslani=1 AND vhpTyp=120", true},
    {"ZDRPOJ", "HOZ", "kdzp", "kdZmenyPoj", "kdzpCisloZP_subId=@fkId AND kdzpId IN (%1)", false},
    {"ZDRPOJ", "PPZ", "ppz", "ppzZdrPoj", "ppz_subId=@fkId AND ppzId IN (%1)", false},
};

const MarkedTable* FindTable(const ExportBatch& batch)
{
    const auto found = std::find_if(std::begin(kTables), std::end(kTables),
        [&](const MarkedTable& table) { return batch.format.group == table.group && batch.format.subgroup == table.subgroup; });
    return found == std::end(kTables) ? nullptr : found;
}

// "#" is the table's prefix, "$" its name.
QString Statement(const MarkedTable& table, const ExportBatch& batch, QString sql)
{
    // For PPZ "UPDATE $ SET #Odeslano=1" becomes "UPDATE ppzZdrPoj SET ppzOdeslano=1". Conditions
    // from kTables are appended after this step, as they name their columns in full.
    return sql.replace('#', table.prefix).replace('$', table.table ? table.table : batch.OrderTable());
}

// Rows that had been sent before: number, time, due date. Kept with the batch, so that a failure brings it all back.
constexpr char kRowEnd = '\n', kCellEnd = ';';

QString Remember(const ResultSet& rows)
{
    QStringList before;
    for (int row = 0; row < rows.Rows(); ++row) {
        // Rows sent for the first time need no entry: ReturnMarks resets whatever is not listed
        // here.
        if (!rows.At(row, rows.Find("Odeslano")).ToBool()) continue;
        QStringList cells{rows.At(row, 0).ToText()};
        for (const char* column : {"DtOdeslani", "DtSplat"}) {
            // Tables without payments have no due date column. Their cell stays empty, as it does
            // for NULL, so the cells keep their places.
            const int place = rows.Find(column);
            const bool isKnown = place >= 0 && !rows.At(row, place).IsNull();
            cells.append(isKnown ? rows.At(row, place).ToDateTime().ToQDateTime().toString(Qt::ISODateWithMs) : QString());
        }
        before.append(cells.join(kCellEnd));
    }
    return before.join(kRowEnd);
}

Variant ReadTime(const QString& text)
{
    return text.isEmpty() ? Variant() : Variant(DateTime(QDateTime::fromString(text, Qt::ISODateWithMs)));
}

}

std::optional<SentRows> MarkSent(const ExportBatch& batch, const std::vector<int>& ids)
{
    const MarkedTable* const table = FindTable(batch);
    if (!table) return {};
    // The 0 keeps the IN list valid when no ids are given; 5 and 9 give "0,5,9".
    QStringList chosen{"0"};
    for (const int id : ids) chosen.append(QString::number(id));
    const QString where = " WHERE " + QString::fromUtf8(table->rows).replace("%1", chosen.join(','));
    const std::vector<SqlParameter> parameters{
        {"period", batch.period}, {"fkId", batch.fkId}, {"sent", batch.created}, {"due", batch.Value("eipHodnD1")}};
    // Has to run before the UPDATE, which overwrites the old times and clears the mark by which
    // payment orders are chosen.
    const SqlResult result = GetDB().Run(Statement(*table, batch,
                                             QStringLiteral("SELECT #Id, #Odeslano AS Odeslano, #DtOdeslani AS DtOdeslani")
                                                 + (table->hasPayment ? ", #DtSplat AS DtSplat, #Castka AS Castka" : "") + " FROM $")
            + where,
        parameters);
    const ResultSet& rows = result.sets.at(0);
    SentRows sent{.count = rows.Rows()};
    if (const int amount = rows.Find("Castka"); amount >= 0)
        for (int row = 0; row < rows.Rows(); ++row) sent.hellers += Hellers(rows.At(row, amount));
    // The time written here must stay equal to batch.created, or ReturnMarks will not find the
    // rows.
    GetDB().Run(
        Statement(*table, batch,
            QStringLiteral("UPDATE $ SET #KOdeslani=0, #Odeslano=1, #DtOdeslani=@sent") + (table->hasPayment ? ", #DtSplat=@due" : ""))
            + where,
        parameters);
    const bool isFile = batch.contents.isEmpty(); // else another program reads its query there, and nothing can fail any more
    if (const QString before = Remember(rows); isFile && !before.isEmpty())
        GetDB().Run("UPDATE eiParams SET eipFileContains=@before WHERE eipId=@id", {{"before", before}, {"id", batch.id}});
    return sent;
}

int ReturnMarks(const ExportBatch& batch)
{
    int returned = 0;
    GetDB().RunInTransaction([&] {
        if (const MarkedTable* const table = FindTable(batch)) {
            const QString due = table->hasPayment ? QStringLiteral(", #DtSplat=@due") : QString();
            // Matching the batch's time leaves alone rows that another batch has sent since.
            const QString update = "UPDATE $ SET #KOdeslani=1, #Odeslano=@wasSent, #DtOdeslani=@before" + due + " WHERE #DtOdeslani=@sent";
            const auto put = [&](const QString& further, const Variant& before, const Variant& dueBefore, bool wasSent, const Variant& id) {
                returned += int(GetDB()
                                    .Run(Statement(*table, batch, update + further),
                                        {{"sent", batch.created}, {"before", before}, {"due", dueBefore}, {"wasSent", wasSent}, {"id", id}})
                                    .affected);
            };
            const QString stored = GetDB().Value("SELECT eipFileContains FROM eiParams WHERE eipId=@id", {{"id", batch.id}}).ToText();
            // Remembered rows go first. Once they have their old time back, the last call no
            // longer matches them: of 5 rows with 2 remembered, it resets the other 3, and the
            // answer is 5.
            for (const QString& row : stored.split(kRowEnd, Qt::SkipEmptyParts)) {
                const QStringList cells = row.split(kCellEnd);
                put(" AND #Id=@id", ReadTime(cells.value(1)), ReadTime(cells.value(2)), true, cells[0].toInt());
            }
            // The rest had not been sent before, so they lose their time and, where there is one,
            // their due date.
            put({}, {}, {}, false, 0);
        }
        // Also runs for groups that mark no rows.
        GetDB().Run("UPDATE eiParams SET eipPocExp=NULL, eipFileContains=NULL WHERE eipId=@id", {{"id", batch.id}});
        return true;
    });
    return returned;
}
