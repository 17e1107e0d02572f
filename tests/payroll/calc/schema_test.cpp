// The calculation's column lists and the database's tables must name the same columns with fitting types.
#include "../all_rows.h"
#include "data/database.h"
#include <QDir>
#include <QTemporaryDir>
#include <map>
#include <testkit.h>

using namespace payroll;

namespace {

using ColumnTypes = std::map<QString, QString>; // lower-case name -> type

// Builds a new database from the project's own scripts in a temporary folder, so the test compares
// against what an installation would create. Table and column names are lowered here and again at
// lookup, which makes the comparison ignore case.
std::map<QString, ColumnTypes> ReadSchema()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("schema.db");
    UpgradeEmbeddedDatabase(file, kit::source("database"), {.create = true});
    const SqlResult read =
        OpenEmbeddedDatabase(file)->Execute("SELECT LOWER(TABLE_NAME),LOWER(COLUMN_NAME),DATA_TYPE FROM INFORMATION_SCHEMA.COLUMNS");
    const ResultSet& columns = read.sets.at(0);
    std::map<QString, ColumnTypes> tables;
    for (int i = 0; i < columns.Rows(); ++i) tables[columns.At(i, 0).ToText()][columns.At(i, 1).ToText()] = columns.At(i, 2).ToText();
    return tables;
}

// Nullable and plain kinds share a type name, so nullability isn't compared. A kind without a case
// yields an empty name, which matches no column type and fails the check.
QString TypeOf(ColumnKind kind)
{
    switch (kind) {
    case ColumnKind::Id:
    case ColumnKind::Int:
    case ColumnKind::IntN: return "int";
    case ColumnKind::Num:
    case ColumnKind::NumN: return "float";
    case ColumnKind::Flag: return "bit";
    case ColumnKind::Text: return "varchar";
    case ColumnKind::Date:
    case ColumnKind::Stamp: return "datetime";
    }
    return {};
}

// Checks one direction only: columns the database has beyond the list go unnoticed. A failed
// ASSERT leaves just this function, so the remaining row types are still compared, while a wrong
// type is reported and the loop goes on.
template <typename Row> void Compare(const std::map<QString, ColumnTypes>& schema)
{
    const auto table = schema.find(QString(RowInfo<Row>::table).toLower());
    ASSERT_NE(table, schema.end()) << RowInfo<Row>::table;
    for (const Column<Row>& column : RowInfo<Row>::columns) {
        // A joined column is read from another table, so looking for it in this one would fail.
        if (column.source == ColumnSource::Joined) continue;
        const auto found = table->second.find(QString(column.name).toLower());
        ASSERT_NE(found, table->second.end()) << RowInfo<Row>::table << " has no " << column.name;
        EXPECT_EQ(found->second, TypeOf(column.kind)) << column.name;
    }
}

}

TEST(Schema, HasTheColumnsOfTheCalculation)
{
    const std::map<QString, ColumnTypes> schema = ReadSchema();
    // The RowInfo argument carries no data; it only lets the compiler deduce Row for Compare.
    const auto compare = [&]<typename Row>(RowInfo<Row>) { Compare<Row>(schema); };
    ResultRows::ForEach(compare);
    PastRows::ForEach(compare);
    InputRows::ForEach(compare);
    // Catches a new column list that was added to the folder but to none of the three groups,
    // which would otherwise go unchecked.
    const qsizetype lists = QDir(kit::source("src/payroll/calc/columns")).entryList({"*.def"}).size() - 1; // without the parameters
    EXPECT_EQ(ResultRows::count + PastRows::count + InputRows::count, lists) << "tests/payroll/all_rows.h lacks a list of columns";
}
