// Parts of queries that users write.
#include "base/formats.h"
#include "core/app.h"
#include "core/tools.h"
#include "data/database.h"
#include "sql/ast_statement.h"
#include "sql/error.h"
#include "sql/lexer.h"
#include "sql/parser.h"

namespace {

// The database's functions that answer by their arguments alone. Others read tables, and would tell what their caller may not see.
constexpr const char* kReadNothing[] = {"acfGetDate2Obdobi", "acfGetMaxDate", "acfGetMinDate", "acfGetNextDate", "acfGetNull2Date",
    "acfGetObdText", "acfJeSvatek", "acfPlati4Obdobi", "acfPlatnost", "IsSameText", "MinimumWageOf"};

bool ReadsTables(const QString& function)
{
    return std::ranges::none_of(
        kReadNothing, [&](const char* name) { return function.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0; });
}

}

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
    QString reader; // a function
    qsizetype values = 0;
    try {
        if (part == SqlPart::Condition)
            sql::ParseCondition(tried);
        else
            isOne = sql::ParseBatch("SELECT 1 ORDER BY " + tried)->statements.size() == 1;
        sql::Lexer lexer(tried);
        QString before, last; // the tokens: the database's functions are called by their schema, "dbo.f("
        for (sql::Token token = lexer.Next(); token.kind != sql::TokenKind::End; token = lexer.Next()) {
            if (token.kind == sql::TokenKind::Integer && values < macros.size() && token.text == markOf(values).toStdString()) ++values;
            const auto word = QLatin1StringView(token.text.data(), qsizetype(token.text.size()));
            hasQuery |= token.kind == sql::TokenKind::Word && word.compare(QLatin1StringView("SELECT"), Qt::CaseInsensitive) == 0;
            if (word == QLatin1StringView("(") && before == QLatin1StringView(".") && ReadsTables(last)) reader = last;
            before = std::exchange(last, QString(word));
        }
    } catch (const sql::SqlError& error) {
        QString message = QString::fromStdString(error.Text());
        for (qsizetype i = 0; i < macros.size(); ++i) message.replace(markOf(i), macros[i]);
        throw DatabaseError(error.Number(), message, text);
    }
    if (!isOne) throw Error(InLanguage("Za řazením nesmí stát další příkaz.", "No other statement may follow the order."));
    if (hasQuery && !GetApp().IsAdmin()) // row by row it would tell what its writer may not see
        throw Error(InLanguage("Poddotaz SELECT tu smí zapsat jen správce.", "Only administrators may write a SELECT here."));
    if (!reader.isEmpty() && !GetApp().IsAdmin())
        throw Error(InLanguage("Funkci %1 tu smí použít jen správce.", "Only administrators may use the function %1 here.").arg(reader));
    if (values != macros.size() || values > kMostMacros)
        throw Error(
            InLanguage("Makro nesmí stát uvnitř textu, názvu ani poznámky.", "A macro can't be part of a text, a name or a comment."));
}
