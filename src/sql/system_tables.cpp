#include "sql/system_tables.h"
#include "sql/names.h"
#include "sql/parser.h"

namespace sql {

namespace {

struct Definition {
    std::string_view name;
    std::string_view columns; // T-SQL
    std::string_view query; // SQLite; $ stands for the file
};

constexpr Definition kDefinitions[] = {
    {"sysobjects", "name sysname, id int, xtype char(2), type char(2), uid int, parent_obj int, crdate datetime",
        "SELECT name, id, xtype, xtype AS type, 1 AS uid, parent AS parent_obj, created AS crdate FROM $.sql_objects"},
    {"syscolumns", "name sysname, id int, colid int, length int, prec int, scale int, isnullable int",
        "SELECT name, object AS id, position AS colid, length, precision AS prec, scale, is_nullable AS isnullable FROM $.sql_columns"},
    // status: 2 unique, 2048 primary key, 4096 unique constraint
    {"sysindexes", "name sysname, id int, indid smallint, status int, keycnt int",
        "SELECT name, object AS id, indid, is_unique*2+is_key*2048+(is_constraint AND NOT is_key)*4096 AS status,"
        " (SELECT count(*) FROM $.sql_index_columns c WHERE c.object=i.object AND c.indid=i.indid) AS keycnt FROM $.sql_indexes i"},
    {"sys.objects",
        "name sysname, object_id int, schema_id int, parent_object_id int, type char(2), create_date datetime, modify_date datetime",
        "SELECT name, id AS object_id, 1 AS schema_id, parent AS parent_object_id, xtype AS type, created AS create_date,"
        " created AS modify_date FROM $.sql_objects"},
    {"sys.tables", "name sysname, object_id int, schema_id int, type char(2), create_date datetime, modify_date datetime",
        "SELECT name, id AS object_id, 1 AS schema_id, xtype AS type, created AS create_date, created AS modify_date FROM $.sql_objects"
        " WHERE xtype='U'"},
    {"sys.columns",
        "object_id int, name sysname, column_id int, max_length smallint, precision tinyint, scale tinyint, is_nullable bit,"
        " is_identity bit",
        "SELECT object AS object_id, name, position AS column_id, length AS max_length, precision, scale, is_nullable, is_identity"
        " FROM $.sql_columns"},
    {"sys.indexes", "object_id int, name sysname, index_id int, is_unique bit, is_primary_key bit, is_unique_constraint bit",
        "SELECT object AS object_id, name, indid AS index_id, is_unique, is_key AS is_primary_key,"
        " is_constraint AND NOT is_key AS is_unique_constraint FROM $.sql_indexes"},
    {"sys.sql_modules", "object_id int, definition nvarchar(max)",
        "SELECT id AS object_id, source AS definition FROM $.sql_objects WHERE xtype<>'U'"},
    {"INFORMATION_SCHEMA.TABLES", "TABLE_SCHEMA sysname, TABLE_NAME sysname, TABLE_TYPE varchar(10)",
        "SELECT 'dbo' COLLATE CZ AS TABLE_SCHEMA, name AS TABLE_NAME,"
        " iif(xtype='U','BASE TABLE','VIEW') COLLATE CZ AS TABLE_TYPE FROM $.sql_objects WHERE xtype IN ('U','V')"},
    {"INFORMATION_SCHEMA.COLUMNS",
        "TABLE_SCHEMA sysname, TABLE_NAME sysname, COLUMN_NAME sysname, ORDINAL_POSITION int, COLUMN_DEFAULT nvarchar(4000),"
        " IS_NULLABLE varchar(3), DATA_TYPE nvarchar(128), CHARACTER_MAXIMUM_LENGTH int, NUMERIC_PRECISION tinyint, NUMERIC_SCALE int,"
        " COLLATION_NAME sysname",
        "SELECT 'dbo' COLLATE CZ AS TABLE_SCHEMA, o.name AS TABLE_NAME, c.name AS COLUMN_NAME, c.position AS ORDINAL_POSITION,"
        " nullif(c.default_text,'') COLLATE CZ AS COLUMN_DEFAULT, iif(c.is_nullable,'YES','NO') COLLATE CZ AS IS_NULLABLE,"
        " c.type AS DATA_TYPE, nullif(c.length,0) AS CHARACTER_MAXIMUM_LENGTH, nullif(c.precision,0) AS NUMERIC_PRECISION,"
        " iif(c.precision,c.scale,NULL) AS NUMERIC_SCALE, nullif(c.collation,'') COLLATE CZ AS COLLATION_NAME"
        " FROM $.sql_objects o JOIN $.sql_columns c ON c.object=o.id"},
};

}

TablePtr SystemTable(std::string_view name, const std::string& file)
{
    for (const Definition& definition : kDefinitions) {
        if (!SameName(definition.name, name)) continue;
        const auto batch = ParseBatch("CREATE TABLE t (" + std::string(definition.columns) + ")");
        ObjectName object;
        object.name = name;
        Table table = DescribeTable(object, batch->statements[0]->As<CreateTableStatement>().table);
        table.name = definition.name;
        table.file = file;
        table.systemQuery = WithFile(definition.query, file);
        return std::make_shared<const Table>(std::move(table));
    }
    return nullptr;
}

} // namespace sql
