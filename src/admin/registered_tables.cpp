/*
 * Enters database tables in _Tables and keeps a log table of old row values beside a table, by
 * means of SQL Server DDL and a trigger. Both public functions first read the table's columns from
 * INFORMATION_SCHEMA and throw when there are none. RegisterTable then writes the row and its text
 * in one transaction. StartChangeLog creates the log or brings its columns into line, and last
 * replaces the trigger, whose INSERT names columns that must be in the log by then. The column
 * lists pass from step to step by value or reference; no state is kept between calls.
 */
#include "admin/registered_tables.h"
#include "base/sql_literals.h"
#include "core/db.h"
#include <QSet>
#include <algorithm>

namespace {

// CreateLog puts these four first in a new log, in this order. CheckIsLog knows a log by their
// names, and AlignLog skips as many columns from the front, so a change here must be made in
// CreateLog's SQL and in the trigger's INSERTs too.
constexpr const char* kLogColumns[] = {"logID", "logType", "logDate", "logHost"};

struct Column {
    QString name, type; // as CREATE TABLE takes it
};

// Without its length a column of texts or bytes would hold one of them.
QString TypeText(const ResultSet& columns, int row)
{
    // Gives "varchar(50)" for varchar with length 50, "varbinary(MAX)" for length -1,
    // "decimal(10,2)" for precision 10 and scale 2, and plain "int" or "datetime" as they are.
    // AlignLog compares these texts to see whether a column has changed.
    const QString type = columns.At(row, 1).ToText();
    const Variant length = columns.At(row, 2);
    if (type == "decimal" || type == "numeric")
        return QStringLiteral("%1(%2,%3)").arg(type, columns.At(row, 3).ToText(), columns.At(row, 4).ToText());
    if (!type.endsWith("char") && !type.endsWith("binary")) return type;
    return type + '(' + (length.ToInt() < 0 ? QStringLiteral("MAX") : length.ToText()) + ')';
}

// An unknown table gives an empty list, not an error; StartChangeLog learns from that whether the
// log exists. The order by position matters to AlignLog, which takes the log's own columns off the
// front.
std::vector<Column> ColumnsOf(const QString& table)
{
    const ResultSet found = GetDB()
                                .Run("SELECT COLUMN_NAME,DATA_TYPE,CHARACTER_MAXIMUM_LENGTH,NUMERIC_PRECISION,NUMERIC_SCALE FROM "
                                     "INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME=@table ORDER BY ORDINAL_POSITION",
                                    {{"table", table}})
                                .sets.at(0);
    std::vector<Column> columns;
    for (int row = 0; row < found.Rows(); ++row) columns.push_back({found.At(row, 0).ToText(), TypeText(found, row)});
    return columns;
}

// After this the list has at least one column, which CommonPrefix relies on when it takes the
// first.
std::vector<Column> RequireColumns(const QString& table)
{
    std::vector<Column> columns = ColumnsOf(table);
    if (columns.empty()) throw Error(QStringLiteral("Tabulka \"%1\" v databázi není.").arg(table));
    return columns;
}

bool SameName(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

// The pointer leads into the vector passed in, so it holds only while that vector lives and isn't
// changed. Null means that there is no such column.
const Column* Find(const std::vector<Column>& columns, const QString& name)
{
    const auto found = std::ranges::find_if(columns, [&](const Column& column) { return SameName(column.name, name); });
    return found == columns.end() ? nullptr : &*found;
}

// Starts with the whole first name and shortens it until each name begins with it. With kdoID and
// kdoName, "kdoID" loses two letters and "kdo" is left. A table with one column gives that
// column's full name, and names with nothing in common give an empty prefix.
QString CommonPrefix(const std::vector<Column>& columns)
{
    QString prefix = columns.front().name;
    for (const Column& column : columns)
        while (!column.name.startsWith(prefix, Qt::CaseInsensitive)) prefix.chop(1);
    return prefix;
}

// Name and type alone: an identity of the table isn't carried over, so the trigger can insert the
// old key value into the log like any other.
QString ColumnDefinition(const Column& column) { return GetDB().QuoteName(column.name) + ' ' + column.type; }

void CreateLog(const QString& log, const std::vector<Column>& columns)
{
    // Each definition ends with a comma, the last one too, because CONSTRAINT follows %2 in the
    // statement without one of its own.
    QString definitions;
    for (const Column& column : columns) definitions += ColumnDefinition(column) + ',';
    GetDB().Run(QStringLiteral("CREATE TABLE %1 (logID integer IDENTITY (1, 1) not null, logType char(1), logDate datetime, logHost "
                               "varchar(128), %2 CONSTRAINT %3 PRIMARY KEY clustered (logID))")
                    .arg(GetDB().QuoteName(log), definitions, GetDB().QuoteName("PK_" + log)));
}

// Another table may have a name that ends so: its columns stay.
void CheckIsLog(const QString& log, const std::vector<Column>& logged)
{
    for (const char* const name : kLogColumns)
        if (!Find(logged, QString::fromLatin1(name)))
            throw Error(QStringLiteral("Změny nelze zaznamenávat: tabulka \"%1\" už slouží něčemu jinému.").arg(log));
}

// Takes `logged` by value because it removes the log's own columns from it. They have no
// counterpart in the table, and the loop below would drop them.
void AlignLog(const QString& log, std::vector<Column> logged, const std::vector<Column>& columns)
{
    const QString alter = "ALTER TABLE " + GetDB().QuoteName(log);
    logged.erase(logged.begin(), logged.begin() + std::size(kLogColumns));
    // The values logged so far in such a column go with it.
    for (const Column& old : logged)
        if (!Find(columns, old.name)) GetDB().Run(alter + " DROP COLUMN " + GetDB().QuoteName(old.name));
    for (const Column& column : columns) {
        // A column that went from varchar(50) to varchar(80) differs in its type text and is
        // altered; one whose type is the same costs no statement.
        const Column* const old = Find(logged, column.name);
        if (!old)
            GetDB().Run(alter + " ADD " + ColumnDefinition(column));
        else if (old->type != column.type)
            GetDB().Run(alter + " ALTER COLUMN " + ColumnDefinition(column));
    }
}

// A later version of the program may drop or widen columns of the table, and its changes must go on. Until the log is ticked anew, it takes
// what it has a column for, texts cut to its length.
void CreateTrigger(const QString& table, const QString& log, const std::vector<Column>& columns)
{
    QStringList names, lengths;
    for (const Column& column : columns) {
        names += GetDB().QuoteName(column.name);
        lengths += QStringLiteral("COL_LENGTH(%1,%2)").arg(VarToSQLStr(table), VarToSQLStr(column.name));
    }
    // The sum is put into the trigger twice: as the expression, worked out at each run, and as the
    // number it has now. For an int and a varchar(50) it is 0+4+50=54; once the text is widened to
    // 80 it gives 84, and the trigger takes its slower branch. A null sum isn't equal to anything,
    // so it leads there too.
    const QString length = "0+" + lengths.join('+'); // null when one is gone
    const QString trigger = "TL_" + table;
    // The name must be free before CREATE TRIGGER, and a trigger from an earlier call has the old
    // column list and length built in.
    GetDB().Run(QStringLiteral("IF EXISTS (SELECT * FROM sysobjects WHERE xtype='TR' AND name=%1) DROP TRIGGER %2")
                    .arg(VarToSQLStr(trigger), GetDB().QuoteName(trigger)));
    // `deleted` holds the old values for an update as well as a delete; `inserted` has rows only
    // for an update, which tells 'U' from 'D'. The slower branch builds its INSERT from the
    // columns that log and table still share. It copies the rows to #old first, because a
    // statement run by EXEC can't see `deleted` but does see the temporary table. A length of -1,
    // for MAX, isn't cut. The arguments are filled in by one call, so a percent sign within a name
    // isn't taken for a place marker.
    GetDB().Run(QString(R"(CREATE TRIGGER %1 ON %2
FOR UPDATE, DELETE
AS
BEGIN
  DECLARE @LogType char(1);
  IF dbo.IsLogActive(%3) = 1
  BEGIN
    IF (SELECT COUNT(*) FROM inserted) > 0
      SET @LogType = 'U'
    ELSE
      SET @LogType = 'D'
    IF %6 = %7
      INSERT INTO %4 ([logType],[logDate],[logHost],%5)
      SELECT @LogType,GETDATE(),dbo.GetHostName(),%5 FROM deleted
    ELSE
    BEGIN
      DECLARE @log varchar(300) = QUOTENAME(%8), @into varchar(MAX) = '', @from varchar(MAX) = ''
      SELECT @into = @into+','+QUOTENAME(L.COLUMN_NAME), @from = @from+','+CASE
          WHEN L.DATA_TYPE LIKE '%char' AND L.CHARACTER_MAXIMUM_LENGTH > 0
          THEN 'LEFT('+QUOTENAME(L.COLUMN_NAME)+','+CAST(L.CHARACTER_MAXIMUM_LENGTH AS varchar(10))+')'
          ELSE QUOTENAME(L.COLUMN_NAME) END
        FROM INFORMATION_SCHEMA.COLUMNS L INNER JOIN INFORMATION_SCHEMA.COLUMNS T ON T.COLUMN_NAME = L.COLUMN_NAME AND T.TABLE_NAME = %3
        WHERE L.TABLE_NAME = %8
      SELECT * INTO #old FROM deleted
      EXEC('INSERT INTO '+@log+' ([logType],[logDate],[logHost]'+@into+') SELECT '''+@LogType
        +''',GETDATE(),dbo.GetHostName()'+@from+' FROM #old')
      DROP TABLE #old
    END
  END
END)")
                    .arg(GetDB().QuoteName(trigger), GetDB().QuoteName(table), VarToSQLStr(table), GetDB().QuoteName(log), names.join(','),
                        length, GetDB().Value("SELECT " + length).ToText(), VarToSQLStr(log)));
}

}

void RegisterTable(const QString& table)
{
    const std::vector<Column> columns = RequireColumns(table);
    const QString id = CreateGuidID();
    GetDB().RunInTransaction([&] {
        GetDB().Run("INSERT INTO _Tables (tblID,tblName,tblReplicTypeUp,tblReplicTypeDown,tblPrefix,tblKeys,tblLastUpdated) VALUES "
                    "(@id,@name,0,0,@prefix,@keys,GETDATE())",
            {{"id", id}, {"name", table}, {"prefix", CommonPrefix(columns)}, {"keys", GetDB().GetKeyFields(table)}});
        // Throwing leaves the transaction's body before it can return true, so the row isn't
        // reported as written without its text.
        if (!GetDB().GetLangTexts(obt::kTable, id, false, {{1033, {}, table, {}}})) throw SilentAbort();
        return true;
    });
}

void StartChangeLog(const QString& table)
{
    const std::vector<Column> columns = RequireColumns(table);
    const QString log = table + "Log";
    // No columns means no log yet. Otherwise the check comes before AlignLog, which would drop
    // columns of a table that isn't a log.
    if (std::vector<Column> logged = ColumnsOf(log); logged.empty()) {
        CreateLog(log, columns);
    } else {
        CheckIsLog(log, logged);
        AlignLog(log, std::move(logged), columns);
    }
    CreateTrigger(table, log, columns);
}
