// Parts of queries that users write.
#include "base/formats.h"
#include "core/app.h"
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
    constexpr qsizetype kMostMacros = 1000;
    qint64 prefix = 7041958;
    while (text.contains(QString::number(prefix))) ++prefix; // no number of the text passes for a macro
    const auto markOf = [&](qsizetype macro) { return QString::number(prefix * kMostMacros + macro); };
    QStringList macros;
    const std::string tried = ReplaceMacros(text, [&](const QString& name, QString& value) {
        value = markOf(macros.size());
        macros.append('#' + name + '#');
        return true;
    }).toStdString();
    bool isOne = true, hasQuery = false;
    qsizetype values = 0;
    try {
        if (part == SqlPart::Condition)
            sql::ParseCondition(tried);
        else
            isOne = sql::ParseBatch("SELECT 1 ORDER BY " + tried)->statements.size() == 1;
        sql::Lexer lexer(tried);
        for (sql::Token token = lexer.Next(); token.kind != sql::TokenKind::End; token = lexer.Next()) {
            if (token.kind == sql::TokenKind::Integer && values < macros.size() && token.text == markOf(values).toStdString()) ++values;
            const auto word = QLatin1StringView(token.text.data(), qsizetype(token.text.size()));
            hasQuery |= token.kind == sql::TokenKind::Word && word.compare(QLatin1StringView("SELECT"), Qt::CaseInsensitive) == 0;
        }
    } catch (const sql::SqlError& error) {
        QString message = QString::fromStdString(error.Text());
        for (qsizetype i = 0; i < macros.size(); ++i) message.replace(markOf(i), macros[i]);
        throw DatabaseError(error.Number(), message, text);
    }
    if (!isOne) throw Error(InLanguage("Za řazením nesmí stát další příkaz.", "No other statement may follow the order."));
    if (hasQuery && !GetApp().IsAdmin()) // row by row it would tell what its writer may not see
        throw Error(InLanguage("Poddotaz SELECT tu smí zapsat jen správce.", "Only administrators may write a SELECT here."));
    if (values != macros.size() || values > kMostMacros)
        throw Error(
            InLanguage("Makro nesmí stát uvnitř textu, názvu ani poznámky.", "A macro can't be part of a text, a name or a comment."));
}
