// Rows of the column lists into the database: whole blocks at once, edited ones by their keys.
#pragma once
#include "payroll/calc/inputs.h"
#include "payroll/calc/log.h"
#include "payroll/calc/row_sql.h"
#include <functional>
#include <span>
#include <string_view>

namespace payroll {

// The columns of a table that are written, and rows as their values.
template <typename Row> class Block {
public:
    // Names and column pointers are filled in the same pass, so the values that Add appends stand
    // in the order of names. The pointers lead into RowInfo<Row>::columns, which has to outlive
    // the block.
    template <typename Wanted> explicit Block(Wanted wanted)
    {
        for (const Column<Row>& column : RowInfo<Row>::columns) {
            if (!wanted(column)) continue;
            names.append(QString::fromLatin1(column.name));
            columns_.push_back(&column);
        }
    }
    void Add(const Row& row)
    {
        for (const Column<Row>* column : columns_) cells.push_back(ValueOf(row, *column));
    }

    QStringList names;
    // One flat list, row after row: with 3 names the second row starts at cell 3.
    std::vector<Variant> cells;

private:
    std::vector<const Column<Row>*> columns_;
};

class Writer {
public:
    Writer(Database& database, int obdId, RunLog& log)
        : database_(database)
        , obdId_(obdId)
        , log_(log)
    {
    }

    // If set, Insert calls it before each block; Update does not.
    std::function<void()> BetweenBlocks;

    // Rows in their order. One that the database refuses becomes a finding of its employment, the others are written.
    template <typename Row> void Insert(const std::vector<const Row*>& rows, int Row::*kdaId)
    {
        // 2500 rows go out as blocks of 1000, 1000 and 500.
        constexpr size_t atOnce = 1000;
        for (size_t from = 0; from < rows.size(); from += atOnce) {
            if (BetweenBlocks) BetweenBlocks();
            const std::span block(rows.data() + from, std::min(atOnce, rows.size() - from));
            if (TryInsert<Row>(block)) continue;
            // Going through the refused block again row by row relies on the failed attempt having
            // left none of its rows in the table. The loop variable is a reference so that its
            // address is that of the element, a span of one. A null kdaId reports the finding
            // under 0.
            for (const Row* const& row : block)
                if (!TryInsert<Row>(std::span(&row, 1))) ReportLost(RowInfo<Row>::table, kdaId ? row->*kdaId : 0);
        }
    }

    // Writes the edited columns of those rows that differ from what was loaded, into the table that they came from or another one.
    template <typename Row, int Row::*Key>
    void Update(const Table<Row, Key>& rows, const Table<Row, Key>& loaded, std::initializer_list<const char*> keys,
        const char* into = RowInfo<Row>::table)
    {
        auto isKey = [&](const Column<Row>& column) {
            return std::ranges::any_of(keys, [&](const char* key) { return std::string_view(key) == column.name; });
        };
        // Keys are sent along even if they are not edited, because the join below needs them.
        Block<Row> edited([&](const Column<Row>& column) { return column.source == ColumnSource::Edited || isKey(column); });
        const auto now = rows.All(), before = loaded.All();
        // Rows are paired by position, so both tables must hold the same rows in the same order.
        for (size_t i = 0; i < now.size(); ++i)
            if (IsEdited(now[i], before[i])) edited.Add(now[i]);
        if (edited.cells.empty()) return;

        QStringList changes, conditions;
        for (const Column<Row>& column : RowInfo<Row>::columns) {
            const QString name = QString::fromLatin1(column.name);
            // A key goes only into the join, even when it is an edited column, and so is never
            // changed itself.
            if (isKey(column))
                conditions.append(QStringLiteral("t.%1=e.%1").arg(name));
            else if (column.source == ColumnSource::Edited)
                changes.append(QStringLiteral("%1=e.%1").arg(name));
        }
        const QString table = QString::fromLatin1(into);
        // The condition that never holds copies no rows, just the column types of the target
        // table. The temporary table belongs to the session, so the statements up to the DROP have
        // to share one connection.
        database_.Execute(QStringLiteral("SELECT %1 INTO #edited FROM %2 WHERE 1=0").arg(edited.names.join(','), table));
        database_.InsertRows(QStringLiteral("#edited"), edited.names, edited.cells);
        database_.Execute(QStringLiteral("UPDATE t SET %1 FROM %2 t INNER JOIN #edited e ON %3")
                              .arg(changes.join(','), table, conditions.join(QStringLiteral(" AND "))));
        database_.Execute(QStringLiteral("DROP TABLE #edited"));
    }

private:
    template <typename Row> static bool IsEdited(const Row& row, const Row& before)
    {
        return std::ranges::any_of(RowInfo<Row>::columns, [&](const Column<Row>& column) {
            // Values are compared exactly, so even a tiny difference in a double counts as an
            // edit.
            return column.source == ColumnSource::Edited
                && std::visit([&](auto field) { return !(row.*field == before.*field); }, column.field);
        });
    }

    template <typename Row> bool TryInsert(std::span<const Row* const> rows)
    {
        Block<Row> block(
            [](const Column<Row>& column) { return column.source != ColumnSource::Identity && column.source != ColumnSource::Joined; });
        for (const Row* row : rows) block.Add(*row);
        try {
            database_.InsertRows(QString::fromLatin1(RowInfo<Row>::table), block.names, block.cells);
            return true;
        } catch (const ConnectionLost&) {
            // A lost connection ends the whole Insert, as trying the rows singly would be
            // pointless; other database errors merely return false.
            throw;
        } catch (const DatabaseError& error) {
            reason_ = error.Text();
            return false;
        }
    }

    void ReportLost(const char* table, int kdaId)
    {
        // Must directly follow the failed TryInsert, since reason_ keeps just the latest refusal.
        // The log gets the full text, the protocol row its first 255 characters.
        log_.messages.append(QStringLiteral("%1: %2").arg(QString::fromLatin1(table), reason_));
        ZapisProtokol(log_, kdaId, obdId_,
            {.zprava = QStringLiteral("řádek výsledku nelze zapsat (%1): %2").arg(QString::fromLatin1(table), reason_).left(255),
                .znak = "E",
                .priznak = kFault,
                .defect = true});
    }

    Database& database_;
    const int obdId_;
    RunLog& log_;
    QString reason_;
};

} // namespace payroll
