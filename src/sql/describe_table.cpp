// From the syntax tree of CREATE TABLE to the catalogue's description.
#include "sql/catalog.h"
#include "sql/error.h"
#include <algorithm>

namespace sql {

namespace {

std::vector<int> PlacesOf(const Table& table, const std::vector<std::string>& names)
{
    std::vector<int> places;
    for (const std::string& name : names) {
        places.push_back(table.FindColumn(name));
        if (places.back() < 0) Fail(kUnknownColumn, {name});
    }
    return places;
}

std::string NameOf(const ConstraintDef& constraint, std::string_view prefix, const Table& table, size_t number)
{
    if (!constraint.name.empty()) return constraint.name;
    std::string name = std::string(prefix) + "__" + table.name;
    if (constraint.kind != ConstraintKind::PrimaryKey) name += "__" + std::to_string(number + 1);
    return name;
}

}

void CheckKey(const Table& table, const std::vector<int>& columns)
{
    for (const int place : columns) {
        const TableColumn& column = table.columns[static_cast<size_t>(place)];
        if (column.type.length == kMaxLength) Fail(kKeyTooLong, {column.name, table.name});
    }
}

void AddConstraint(Table& table, const ConstraintDef& constraint)
{
    const std::vector<int> columns = PlacesOf(table, constraint.columns);
    switch (constraint.kind) {
    case ConstraintKind::PrimaryKey:
        CheckKey(table, columns);
        if (table.PrimaryKey()) Fail(kObjectExists, {"PRIMARY KEY"});
        for (int column : columns) table.columns[column].nullable = false;
        table.indexes.insert(
            table.indexes.begin(), {NameOf(constraint, "PK", table, 0), true, true, true, columns, constraint.descending, {}});
        break;
    case ConstraintKind::Unique:
        CheckKey(table, columns);
        table.indexes.push_back(
            {NameOf(constraint, "UQ", table, table.indexes.size()), true, false, true, columns, constraint.descending, {}});
        break;
    case ConstraintKind::ForeignKey:
        table.foreignKeys.push_back({NameOf(constraint, "FK", table, table.foreignKeys.size()), columns, constraint.references.name,
            constraint.referencedColumns, constraint.onDelete, constraint.onUpdate});
        break;
    case ConstraintKind::Check: table.checks.push_back({NameOf(constraint, "CK", table, table.checks.size()), constraint.text}); break;
    case ConstraintKind::Default:
        table.columns[columns[0]].defaultText = constraint.text;
        table.columns[columns[0]].defaultName = NameOf(constraint, "DF", table, columns[0]);
        break;
    }
}

// Servers keep temporary tables in a database of their own, whose order of letters may be another one.
void RequireCollation(const Table& table, const ColumnDef& definition)
{
    if (table.name.starts_with('#') && IsPlainText(definition.type) && definition.collation.empty())
        Fail(kCollationNeeded, {definition.name, table.name});
}

void AddColumn(Table& table, const ColumnDef& definition)
{
    RequireCollation(table, definition);
    if (table.FindColumn(definition.name) >= 0) Fail(kColumnExists, {definition.name, table.name});
    TableColumn column;
    column.name = definition.name;
    column.type = definition.type;
    column.nullable = definition.nullable.value_or(!definition.identity);
    column.identity = definition.identity;
    column.defaultText = definition.defaultText;
    column.defaultName = definition.defaultName;
    column.collation = definition.collation;
    if (column.identity) {
        const bool isWhole = FamilyOf(column.type) == Family::Integer || (column.type.kind == Kind::Decimal && column.type.scale == 0);
        if (table.IdentityColumn() >= 0 || !isWhole) Fail(kBadOption, {"IDENTITY", definition.name});
        if (definition.identityStep != 1) Fail(kNotSupported, {"IDENTITY s krokem " + std::to_string(definition.identityStep)});
        table.identitySeed = definition.identitySeed;
        column.nullable = false;
    }
    if (!column.defaultText.empty() && column.defaultName.empty()) column.defaultName = "DF__" + table.name + "__" + column.name;
    table.columns.push_back(std::move(column));
}

Table DescribeTable(const ObjectName& name, const TableDef& definition)
{
    Table table;
    table.name = name.name;
    for (const ColumnDef& column : definition.columns) AddColumn(table, column);
    for (const ConstraintDef& constraint : definition.constraints) AddConstraint(table, constraint);
    return table;
}

} // namespace sql
