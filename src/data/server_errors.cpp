/*
 * Puts a server's numbered errors into the words that the program's own SQL engine has for the
 * same mistakes. The table pairs the server's number with the engine's and with a pattern whose
 * groups cut the names out of the message. A number that isn't listed, or a message that its
 * pattern doesn't fit, comes back unchanged.
 */
#include "data/server_errors.h"
#include "sql/error.h"
#include <QRegularExpression>

namespace {

// What a server's message names, in the order in which our own engine's words want it.
struct KnownError {
    int number;
    sql::ErrorNumber words;
    const char* named;
};
// The first group drops what precedes the last dot: 'dbo.Clerks' gives Clerks. The second is what
// stands in the last brackets, the duplicate value.
constexpr char kObjectAndValue[] = "object '(?:[^'.]+\\.)*([^']+)'.*\\((.*)\\)";
constexpr KnownError kKnownErrors[] = {
    {2627, sql::kDuplicateKey, kObjectAndValue},
    {2601, sql::kDuplicateIndexKey, kObjectAndValue},
    {547, sql::kConstraintFailed, "constraint \"([^\"]+)\""},
    {515, sql::kNullNotAllowed, "column '([^']+)', table '(?:[^'.]+\\.)*([^']+)'"},
    {2628, sql::kTextTooLong, "column '([^']+)'.*value: '(.*)'"},
    {245, sql::kTextToNumber, "value '(.*)' to data type (\\w+)"},
    {1222, sql::kLockTimeout, ""},
};

}

QString ServerErrorText(int number, const QString& message)
{
    if (number == 8152) return QStringLiteral("Text je delší, než dovoluje sloupec."); // older servers don't say which
    if (number == 1205) return QStringLiteral("Databáze zrušila příkaz, který se navzájem blokoval s jiným uživatelem. Zkuste to znovu.");
    for (const KnownError& known : kKnownErrors) {
        if (known.number != number) continue;
        const auto found = QRegularExpression(known.named, QRegularExpression::DotMatchesEverythingOption).match(message);
        if (!found.hasMatch()) return message;
        return QString::fromStdString(
            sql::MakeError(known.words, {found.captured(1).toStdString(), found.captured(2).toStdString()}).Text());
    }
    return message;
}
