// Parts of queries that users write.
#include "base/formats.h"
#include "core/tools.h"
#include "data/database.h"
#include "sql/ast_statement.h"
#include "sql/error.h"
#include "sql/lexer.h"
#include "sql/parser.h"

// What macros stand for comes later, as literals. Within a text, a name or a comment their quotes would end it, and the rest of an answer
// would be SQL: each has to be read as a value of its own.
void CheckSqlPart(SqlPart part, const QString& text)
{
    constexpr std::string_view kMark = "7041958236";
    int macros = 0;
    const std::string tried = ReplaceMacros(text, [&](const QString&, QString& value) {
        value = QString::fromLatin1(kMark.data(), qsizetype(kMark.size()));
        return ++macros > 0;
    }).toStdString();
    bool isOne = true;
    try {
        if (part == SqlPart::Condition)
            sql::ParseCondition(tried);
        else
            isOne = sql::ParseBatch("SELECT 1 ORDER BY " + tried)->statements.size() == 1;
        sql::Lexer lexer(tried);
        for (sql::Token token = lexer.Next(); token.kind != sql::TokenKind::End; token = lexer.Next())
            if (token.kind == sql::TokenKind::Integer && token.text == kMark) --macros;
    } catch (const sql::SqlError& error) {
        throw DatabaseError(error.Number(), QString::fromStdString(error.Text()), text);
    }
    if (!isOne) throw Error(InLanguage("Za řazením nesmí stát další příkaz.", "No other statement may follow the order."));
    if (macros != 0)
        throw Error(
            InLanguage("Makro nesmí stát uvnitř textu, názvu ani poznámky.", "A macro can't be part of a text, a name or a comment."));
}
