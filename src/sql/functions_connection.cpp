// Functions that ask the catalogue or know who is connected.
#include "sql/catalog.h"
#include "sql/executor.h"
#include "sql/functions_impl.h"
#include "sql/lexer.h"

namespace sql {

namespace {

// References, not copies: a function reads the catalogue and the connection at the moment of its
// call, so later changes show without registering again.
struct ConnectionData {
    const Catalog& catalog;
    const ConnectionState& state;
};

using ConnectionCode = Value (*)(const ConnectionData&, const FunctionCall&);
struct ConnectionFunction {
    const char* name;
    ConnectionCode code;
};

// 'Db.dbo.[name]' as a text names an object.
ObjectName NameWithin(std::string_view text)
{
    // Starts with one empty part, so parts.back() exists before the first token. A dot opens the
    // next part, and other tokens are appended to the current one.
    std::vector<std::string> parts(1);
    Lexer lexer(text);
    for (Token token = lexer.Next(); token.kind != TokenKind::End; token = lexer.Next()) {
        if (token.text == ".") {
            parts.emplace_back();
        } else {
            // The last character of the token in the source goes along, as names in brackets and
            // in quotation marks end differently.
            parts.back() += token.kind == TokenKind::QuotedName ? Undouble(token.text, text[token.end - 1]) : std::string(token.text);
        }
    }
    ObjectName name;
    // Filled from the right: 'Db.dbo.t' gives name t, schema dbo and database Db, while 't' leaves
    // the other two unset. Parts further left are ignored.
    name.name = parts.back();
    if (parts.size() > 1) name.schema = parts[parts.size() - 2];
    if (parts.size() > 2) name.database = parts[parts.size() - 3];
    return name;
}

Value TextOrNull(std::string text) { return text.empty() ? Value() : Value(std::move(text)); }

// The pointer leads into the table, so the caller must hold its TablePtr while using the column.
const TableColumn* ColumnNamed(const Table& table, std::string_view name)
{
    const int column = table.FindColumn(name);
    return column < 0 ? nullptr : &table.columns[static_cast<size_t>(column)];
}

Value ObjectIdOf(const ConnectionData& data, const FunctionCall& call)
{
    std::string xtype;
    const int64_t id = data.catalog.ObjectId(NameWithin(call.Text(0)), &xtype);
    // An id of 0 means not found. The second argument is optional; if given, it must match the
    // object's xtype, or the answer is NULL as for a missing object.
    const bool fits = id && (!call.Has(1) || SameName(xtype, call.Text(1)));
    return fits ? Value(id) : Value();
}

Value ObjectNameOfId(const ConnectionData& data, const FunctionCall& call)
{
    return TextOrNull(data.catalog.ObjectNameOf(call.Integer(0)));
}

Value IndexColumnOf(const ConnectionData& data, const FunctionCall& call)
{
    return TextOrNull(data.catalog.IndexColumn(NameWithin(call.Text(0)), call.Integer(1), call.Integer(2)));
}

// Goes from the id to a name and from the name to the table; if either step finds nothing, the
// result is NULL.
Value ColumnNameOf(const ConnectionData& data, const FunctionCall& call)
{
    ObjectName name;
    name.name = data.catalog.ObjectNameOf(call.Integer(0));
    const TablePtr table = name.name.empty() ? nullptr : data.catalog.FindTable(name);
    const int64_t place = call.Integer(1);
    // Places count from 1. The check comes before the subtraction and the cast, as place 0 would
    // otherwise become a huge index.
    if (!table || place < 1 || place > static_cast<int64_t>(table->columns.size())) return {};
    return table->columns[static_cast<size_t>(place - 1)].name;
}

Value ColumnLengthOf(const ConnectionData& data, const FunctionCall& call)
{
    const TablePtr table = data.catalog.FindTable(NameWithin(call.Text(0)));
    // The column goes through NameWithin as well, so it may be written in brackets; only its last
    // part is used.
    const TableColumn* column = table ? ColumnNamed(*table, NameWithin(call.Text(1)).name) : nullptr;
    if (!column) return {};
    const bool isWide = column->type.kind == Kind::NChar || column->type.kind == Kind::NVarChar;
    // The result is in bytes: 40 for nvarchar(20), 20 for varchar(20). kMaxLength is a mark rather
    // than a length and must not be doubled.
    return column->type.length == kMaxLength ? kMaxLength : column->type.length * (isWide ? 2 : 1);
}

// Reads the counter that SQLite keeps for AUTOINCREMENT tables, over the same connection that is
// running the calling statement.
Value IdentityOf(const ConnectionData& data, const FunctionCall& call)
{
    const TablePtr table = data.catalog.FindTable(NameWithin(call.Text(0)));
    if (!table || table->IdentityColumn() < 0) return {};
    sqlite3_stmt* query = nullptr;
    // Each attached database has a sqlite_sequence of its own, so the table's file has to qualify
    // it.
    const std::string text = "SELECT seq FROM " + QuoteName(table->file) + ".sqlite_sequence WHERE name=?";
    sqlite3* db = sqlite3_context_db_handle(call.Context());
    // SQLite creates sqlite_sequence only with the first AUTOINCREMENT table, so preparing can
    // fail; the seed is then the answer, and there is no statement to finalize.
    if (sqlite3_prepare_v2(db, text.c_str(), -1, &query, nullptr) != SQLITE_OK) return table->identitySeed;
    const std::string& stored = table->StoredName();
    // Bound without a copy: the stored name must stay unchanged until the statement is finalized.
    sqlite3_bind_text(query, 1, stored.data(), static_cast<int>(stored.size()), SQLITE_STATIC);
    // A table that never had a row inserted has no entry yet and answers with its seed. The value
    // is taken out before finalizing ends the row.
    const Value last = sqlite3_step(query) == SQLITE_ROW ? Value(int64_t{sqlite3_column_int64(query, 0)}) : Value(table->identitySeed);
    sqlite3_finalize(query);
    return last;
}

constexpr ConnectionFunction kConnectionFunctions[] = {
    {"t_object_id", ObjectIdOf},
    {"t_object_name", ObjectNameOfId},
    {"t_index_col", IndexColumnOf},
    {"t_col_name", ColumnNameOf},
    {"t_col_length", ColumnLengthOf},
    {"t_ident_current", IdentityOf},
    {"t_db_name", [](const ConnectionData& data, const FunctionCall&) -> Value { return data.state.databaseName; }},
    {"t_host_name", [](const ConnectionData& data, const FunctionCall&) -> Value { return data.state.hostName; }},
    {"t_app_name", [](const ConnectionData& data, const FunctionCall&) -> Value { return data.state.applicationName; }},
    {"t_suser_sname", [](const ConnectionData& data, const FunctionCall&) -> Value { return data.state.loginName; }},
    {"t_user_name", [](const ConnectionData&, const FunctionCall&) -> Value { return "dbo"; }},
    {"t_scope_identity", [](const ConnectionData& data, const FunctionCall&) -> Value { return data.state.identity; }},
};

// One for each registered function, on the heap, because SQLite passes just a single pointer back
// to the callback.
struct ConnectionBinding {
    ConnectionData data;
    ConnectionCode code;
};

// One NULL argument makes the result NULL before the function's code runs, so the functions above
// need no check of their own. OBJECT_ID('t', NULL) is NULL even if t exists.
void CallConnectionFunction(sqlite3_context* context, int count, sqlite3_value** values)
{
    for (int i = 0; i < count; ++i) {
        if (sqlite3_value_type(values[i]) == SQLITE_NULL) return;
    }
    const auto& binding = *static_cast<const ConnectionBinding*>(sqlite3_user_data(context));
    FunctionCall call(context, count, values);
    Guarded(context, [&] { call.Return(binding.code(binding.data, call)); });
}

}

void RegisterConnectionFunctions(sqlite3* db, const Catalog& catalog, const ConnectionState& state)
{
    for (const ConnectionFunction& function : kConnectionFunctions) {
        // Not marked as deterministic, since the answers change with the catalogue and the
        // connection. SQLite calls the deleter when the function is replaced, when the connection
        // closes and also when registering fails, so the binding must not be deleted here.
        CheckRegistered(db,
            sqlite3_create_function_v2(db, function.name, -1, SQLITE_UTF8, new ConnectionBinding{{catalog, state}, function.code},
                CallConnectionFunction, nullptr, nullptr, [](void* data) { delete static_cast<ConnectionBinding*>(data); }));
    }
}

} // namespace sql
