/*
 * Moves a whole database onto a server: tables first, then rows, then views and triggers of the
 * firm's own. MoveToServer runs the same scripts against a scratch file and against the server, so
 * the scratch file shows what the scripts alone produce, and whatever the source has beyond that
 * is added to the server. Rows travel table by table in batches, and each table is counted on both
 * sides before the next one begins. Adding, filling and comparing share one server transaction,
 * while the schema scripts run before it and outlast a failure.
 */
#include "core/database_move.h"
#include "base/code_pages.h"
#include "base/nearest_letters.h"
#include "core/new_database.h"
#include "data/engine_file.h"
#include "data/server_columns.h"
#include "data/transaction.h"
#include <QTemporaryDir>
#include <cmath>

namespace {

// While this table exists on the server, a move is unfinished. MoveToServer looks for it at the
// start and drops it together with the arrival of the rows.
const QString kMoving = QStringLiteral("_MoveScripts"); // registers the scripts until the rows are there, with the usual register
// Counted in cells, so wide tables are sent after fewer rows: with 50 columns a batch holds 2,000
// rows.
constexpr size_t kCellsAtOnce = 100'000;

Variant Ask(Database& database, const QString& query) { return database.Execute(query).Value(); }

// Who works there is the server's own affair.
bool IsOfSessions(const QString& table)
{
    return table == QLatin1StringView("_AppSessions") || table == QLatin1StringView("_SessionScripts");
}

// Closed months keep their texts for good, and nobody could write them otherwise.
void ReplaceLetters(const QString& table, std::vector<Variant>& cells, QStringList& replaced)
{
    constexpr int kCodePage = 1250, kShown = 100;
    constexpr char kMissing = 0x1A; // no text holds it
    for (Variant& cell : cells) {
        if (cell.GetType() != Variant::Type::Text) continue;
        const QString before = cell.ToText();
        // A letter that the code page lacks comes back as kMissing. A text without that mark fits
        // as it is and stays untouched.
        if (!WideToStringCP(before, kCodePage, kMissing).contains(kMissing)) continue;
        const QString after = StringToWideCP(EncodeNearest(before, kCodePage), kCodePage);
        const QString line = QStringLiteral("%1: „%2“ → „%3“").arg(table, before.left(kShown), after.left(kShown));
        // Only the first kShown characters make up the line, so long texts that differ further on
        // share one.
        if (!replaced.contains(line)) replaced.append(line);
        cell = after;
    }
}

void CopyRows(Database& file, Database& server, const QString& table, QStringList& replaced)
{
    const std::unique_ptr<RowReader> rows = file.Read("SELECT * FROM [" + table + ']');
    const size_t width = rows->Columns().size();
    std::vector<Variant> cells;
    const auto store = [&] {
        QStringList names;
        std::vector<size_t> places;
        for (size_t place = 0; place < width; ++place) {
            bool isEmpty = rows->Columns()[place].type == FieldType::Blob; // a server takes no text for bytes, not even NULL
            // Walks down one column of the batch: with width 3 and place 1 it looks at cells 1, 4
            // and 7. One value is enough to keep the column, and each batch decides anew.
            for (size_t cell = place; isEmpty && cell < cells.size(); cell += width) isEmpty = cells[cell].IsNull();
            if (isEmpty) continue;
            names.append(rows->Columns()[place].name);
            places.push_back(place);
        }
        std::vector<Variant> stored;
        stored.reserve(cells.size());
        // Packs the rows again without the omitted columns, in the order of names. With width 3
        // and column 1 left out, cells 0, 2, 3 and 5 remain.
        for (size_t row = 0; row < cells.size(); row += width)
            for (const size_t place : places) stored.push_back(std::move(cells[row + place]));
        ReplaceLetters(table, stored, replaced);
        if (!stored.empty()) server.InsertRows(table, names, stored);
        cells.clear();
    };
    while (rows->Next()) {
        for (size_t place = 0; place < width; ++place) cells.push_back(rows->At(int(place)));
        if (cells.size() >= kCellsAtOnce) store();
    }
    // Sends the rest that stayed below the limit. When nothing is left, stored is empty and no
    // insert runs.
    store();
}

// A new record never gets the number of a deleted one, which logs still name.
void GoOnNumbering(Database& file, Database& server, const QString& table)
{
    const qint64 last = file.Execute("SELECT IDENT_CURRENT(@table)", {{"table", table}}).Value().ToInt();
    if (last <= 1) return;
    const bool isEmpty = Ask(file, "SELECT COUNT(*) FROM [" + table + ']').ToInt() == 0; // then the server begins with the number itself
    // With 57 as the last number, a table with rows is set to 57 and goes on with 58. An empty one
    // is set to 58, so 57 isn't given out again.
    server.Execute(QStringLiteral("DBCC CHECKIDENT('%1',RESEED,%2) WITH NO_INFOMSGS").arg(table).arg(last + int(isEmpty)));
}

void Compare(Database& file, Database& server, const QString& table, const QString& sum)
{
    constexpr double kHaler = 0.01;
    const QString query = "SELECT " + sum + " FROM [" + table + ']';
    const double before = Ask(file, query).ToDouble(), after = Ask(server, query).ToDouble();
    // Sums are compared as floating-point numbers, so differences below 0.01 pass. A single
    // missing row changes COUNT(*) by 1 and is noticed.
    if (std::abs(before - after) >= kHaler)
        throw Error(QStringLiteral("Tabulka %1 se nepřenesla celá: %2 v souboru %3, na serveru %4.")
                        .arg(table, sum)
                        .arg(before, 0, 'f', 2)
                        .arg(after, 0, 'f', 2));
}

// Triggers of logs, and whatever else the firm has added. They come after the rows, which they would log.
void CopyOwnModules(Database& file, Database& shipped, Database& server)
{
    const ResultSet modules =
        file.Execute(
                "SELECT name,definition FROM sys.objects O INNER JOIN sys.sql_modules M ON M.object_id=O.object_id ORDER BY O.object_id")
            .sets.at(0);
    // Only the name decides. A module that the scripts also create is already on the server and
    // keeps its shipped definition there.
    for (int row = 0; row < modules.Rows(); ++row)
        if (shipped.Execute("SELECT OBJECT_ID(@name)", {{"name", modules.At(row, 0)}}).Value().IsNull())
            server.Execute(modules.At(row, 1).ToText());
}

}

QStringList MoveToServer(Database& file, const QString& scripts, const DatabaseOpening& open)
{
    const std::unique_ptr<Database> server = open(false);
    // With the kMoving table there, the objects on the server come from an earlier attempt, so the
    // check for emptiness is left out.
    if (Ask(*server, "SELECT OBJECT_ID('" + kMoving + "')").IsNull()) CheckEmptyDatabase(*server);
    QStringList replaced;
    bool isWhole = false;
    try {
        const QTemporaryDir folder;
        const auto openShipped = [&](bool forSession) {
            return OpenEngineFile(folder.filePath(QStringLiteral("shipped.db")), {.create = true, .sessions = forSession});
        };
        UpgradeFromFolder(openShipped, scripts, {.asOne = true, .onlySchema = true, .registerTable = kMoving});
        UpgradeFromFolder(open, scripts, {.onlySchema = true, .registerTable = kMoving});

        // Declared after the folder and therefore destroyed before it: the scratch file is closed
        // by the time its folder is removed.
        const std::unique_ptr<Database> shipped = openShipped(false);
        const Transaction unchanged(file); // others write afterwards
        Transaction all(*server);
        // Part of the transaction, so that a rollback brings the table back and the next attempt
        // still recognizes the unfinished move.
        server->Execute("DROP TABLE " + kMoving);
        for (const QString& change : TableChanges(*shipped, file)) server->Execute(change);
        for (const QString& table : file.Tables()) {
            if (IsOfSessions(table)) continue;
            server->Execute("DELETE FROM [" + table + ']'); // some tables are made with their first row
            CopyRows(file, *server, table, replaced);
            GoOnNumbering(file, *server, table);
            Compare(file, *server, table, QStringLiteral("COUNT(*)"));
        }
        Compare(file, *server, QStringLiteral("vpaVyplPaska"), QStringLiteral("SUM(vpaPen)"));
        CopyOwnModules(file, *shipped, *server);
        // Set before the commit: an error from Commit itself must not be reported as if nothing
        // had been moved.
        isWhole = true;
        all.Commit();
        return replaced;
    } catch (const Error& error) {
        if (isWhole) throw; // it may have got there: the same command finds out
        throw Error(error.Text() + '\n' + QStringLiteral("Nic se nepřeneslo. Tentýž příkaz naváže na to, co je už na serveru připraveno."));
    }
}
