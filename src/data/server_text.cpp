/*
 * Finds out, before a server gets a text, whether it writes what others see, whether its changed
 * rows can be counted, and what must be put around it so that it ends at its first error. The
 * constructor parses the text with the program's own parser and walks through the statements,
 * nested ones included. A text that this parser refuses is judged by its words instead. The
 * answers then decide what is added to toSend.
 */
#include "data/server_text.h"
#include "sql/error.h"
#include "sql/lexer.h"
#include "sql/names.h"
#include "sql/parser.h"
#include <algorithm>

namespace {

using Sources = std::vector<sql::TableSourcePtr>;

// An empty name stands for no table at all, as for a SELECT without INTO.
bool IsShared(const sql::ObjectName& table) { return !table.Empty() && !table.IsTemporary() && !table.IsTableVariable(); }

// The table that FROM calls `name`.
const sql::ObjectName* FindAlias(const sql::TableSource* source, const std::string& name)
{
    // A join is a tree with its two sides in left and right; the search goes down both.
    if (!source) return nullptr;
    if (sql::SameName(source->alias, name)) return &source->name;
    const sql::ObjectName* const left = FindAlias(source->left.get(), name);
    return left ? left : FindAlias(source->right.get(), name);
}

// In "UPDATE w SET .. FROM #work w" the target is only an alias, so the table behind it decides,
// and #work isn't shared. A target that is nobody's alias is taken for a table's own name.
bool IsShared(const sql::ObjectName& target, const Sources& from)
{
    for (const sql::TableSourcePtr& source : from)
        if (const sql::ObjectName* const table = FindAlias(source.get(), target.name)) return IsShared(*table);
    return IsShared(target);
}

bool Writes(const sql::Statement* statement);
bool AnyWrites(const std::vector<sql::StatementPtr>& statements)
{
    return std::any_of(statements.begin(), statements.end(), [](const sql::StatementPtr& statement) { return Writes(statement.get()); });
}

// SELECT .. INTO
bool MakesShared(const sql::Query& query)
{
    // A UNION is a tree of bodies, and INTO stands in its first SELECT, the leftmost one.
    const sql::QueryBody* first = query.body.get();
    while (!first->core) first = first->left.get();
    return IsShared(first->core->into);
}

bool Writes(const sql::Statement* statement)
{
    if (!statement) return false;
    switch (statement->kind) {
    case sql::StatementKind::Select: return MakesShared(*statement->As<sql::SelectStatement>().query);
    case sql::StatementKind::Insert:
        return IsShared(statement->As<sql::InsertStatement>().table) || Writes(statement->As<sql::InsertStatement>().execute.get());
    case sql::StatementKind::Update:
        return IsShared(statement->As<sql::UpdateStatement>().target, statement->As<sql::UpdateStatement>().from);
    case sql::StatementKind::Delete:
        return IsShared(statement->As<sql::DeleteStatement>().target, statement->As<sql::DeleteStatement>().from);
    case sql::StatementKind::Truncate: return IsShared(statement->As<sql::TruncateStatement>().table);
    case sql::StatementKind::CreateTable: return IsShared(statement->As<sql::CreateTableStatement>().name);
    case sql::StatementKind::AlterTable: return IsShared(statement->As<sql::AlterTableStatement>().name);
    case sql::StatementKind::CreateIndex: return IsShared(statement->As<sql::CreateIndexStatement>().table);
    case sql::StatementKind::Drop: {
        const auto& items = statement->As<sql::DropStatement>().items;
        return std::any_of(
            items.begin(), items.end(), [](const auto& item) { return IsShared(item.table.Empty() ? item.name : item.table); });
    }
    case sql::StatementKind::Block: return AnyWrites(statement->As<sql::BlockStatement>().body);
    // Which branch will run isn't known here, so one that writes is enough.
    case sql::StatementKind::If:
        return Writes(statement->As<sql::IfStatement>().then.get()) || Writes(statement->As<sql::IfStatement>().otherwise.get());
    case sql::StatementKind::While: return Writes(statement->As<sql::WhileStatement>().body.get());
    case sql::StatementKind::TryCatch:
        return AnyWrites(statement->As<sql::TryCatchStatement>().tried) || AnyWrites(statement->As<sql::TryCatchStatement>().caught);
    // These count as writing without a look inside; a text put together at run time couldn't be
    // judged here anyway.
    case sql::StatementKind::CreateModule:
    case sql::StatementKind::SwitchTrigger:
    case sql::StatementKind::ExecuteText: return true;
    case sql::StatementKind::Execute: return !statement->As<sql::ExecuteStatement>().procedure.name.starts_with("sp_"); // the server's own
    default: return false;
    }
}

bool ChangesRows(sql::StatementKind kind)
{
    return kind == sql::StatementKind::Insert || kind == sql::StatementKind::Update || kind == sql::StatementKind::Delete;
}

// A server goes on after many errors with the next statement of a body, so even a single statement
// of these kinds may run on after one.
bool RunsOthers(sql::StatementKind kind)
{
    using enum sql::StatementKind;
    return kind == Block || kind == If || kind == While || kind == TryCatch || kind == Execute || kind == ExecuteText;
}

// The words of a text that only the server knows: one that may change something, and the first one.
struct UnknownText {
    explicit UnknownText(const std::string& text)
    {
        try {
            sql::Lexer lexer(text);
            for (sql::Token token = lexer.Next(); token.kind != sql::TokenKind::End; token = lexer.Next()) {
                if (token.kind != sql::TokenKind::Word) continue;
                if (first.empty()) first = token.text;
                mayWrite =
                    mayWrite || IsAmong(token.text, {"INSERT", "UPDATE", "DELETE", "MERGE", "TRUNCATE", "CREATE", "ALTER", "DROP", "EXEC"});
            }
        } catch (const sql::SqlError&) { // the server refuses it
        }
    }
    static bool IsAmong(std::string_view word, std::initializer_list<const char*> words)
    {
        return std::ranges::any_of(words, [&](const char* one) { return sql::SameName(word, one); });
    }
    // Only a view, so the characters behind it must outlive its use. Empty for a text without
    // words.
    std::string_view first;
    bool mayWrite = false;
};

}

ServerText::ServerText(const QString& sql)
    : toSend(sql)
{
    const std::string text = sql.toStdString();
    // True while an error ends the text without help, because nothing follows the statement that
    // failed.
    bool stopsByItself = true;
    try {
        const auto batch = sql::ParseBatch(text);
        writes = AnyWrites(batch->statements);
        // The last statement decides, since @@ROWCOUNT tells of that one only: an UPDATE followed
        // by a SELECT isn't counted.
        counts = !batch->statements.empty() && ChangesRows(batch->statements.back()->kind);
        // A module has to be alone in its batch, so nothing may be put around it.
        stopsByItself =
            batch->singleModule || batch->statements.empty() || (batch->statements.size() == 1 && !RunsOthers(batch->statements[0]->kind));
    } catch (const sql::SqlError&) {
        const UnknownText unknown(text);
        writes = unknown.mayWrite;
        counts = UnknownText::IsAmong(unknown.first, {"INSERT", "UPDATE", "DELETE", "MERGE"});
        stopsByItself = !writes || UnknownText::IsAmong(unknown.first, {"CREATE", "ALTER"}); // those may have to stand alone
    }
    // It has to follow the change directly, as a further statement would set @@ROWCOUNT anew. The
    // line break keeps it out of a "--" comment that ends the text.
    if (counts) toSend += QStringLiteral("\nSELECT @@ROWCOUNT,CAST(SCOPE_IDENTITY() AS bigint)");
    // An error within TRY skips all that is left, the count too, and THROW hands it on unchanged.
    if (counts || !stopsByItself) toSend = "BEGIN TRY\n" + toSend + "\nEND TRY BEGIN CATCH THROW END CATCH";
}
