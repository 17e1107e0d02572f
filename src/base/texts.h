// Small operations on texts, and values written as text.
#pragma once
#include "base/variant.h"
#include <initializer_list>
#include <variant>

// Parts between separators, counted from 0; empty beyond the last. An empty text has none.
QString GetToken(const QString& text, int index, const QString& separator = QStringLiteral(";"));
int TokenCount(const QString& text, const QString& separator = QStringLiteral(";"));

QString PadStr(const QString& text, int length, QChar fill = ' ', bool left = false); // cuts or fills; a null fill is a blank
// `set` lists characters.
QString TrimLeftSet(const QString& text, const QString& set);
QString TrimRightSet(const QString& text, const QString& set);
QString TrimSet(const QString& text, const QString& set);
QString ScanCharsInSet(const QString& text, int& position, const QString& set); // the run from there; moves behind it
QString UpperFirst(const QString& text); // without blanks before it
QString TrimToPrefixOf(QString text, const QString& other); // as much of it as the other text starts with
QString IncludeTrailingChar(const QString& text, QChar c);
QString TextToIdentifier(const QString& text); // ASCII letters, digits and "_"
QString TextToFileName(const QString& text); // "_" for what a file name may not hold
QString XmlEscape(const QString& text); // characters that XML forbids are left out
// As it looks: what copied texts have in place of blanks are blanks, a letter and its accent are one, and what nobody sees is gone. Offices
// refuse the others.
QString VisibleText(const QString& text, bool keepsLines = false);

// For key events: a null character is a key refused. Backspace always passes.
void FilterKeyBySet(QChar& key, const QString& set, bool commaToPoint = false);
void FilterDigitKey(QChar& key);

QString FirstLines(QStringList lines, int most); // of a message, and how many more there are

// Fills the places of a message: %d whole number, %f two decimals (%.3f three), %s text. Decimals stand behind a comma.
QString FillText(const char* pattern, std::initializer_list<std::variant<int, double, QString>> values);

bool TextToBool(const QString& text); // false for nothing and for what begins with 0, F or N
inline Variant VarNvl(const Variant& value, const Variant& whenNull) { return value.IsNull() ? whenNull : value; }

// Values in settings texts, with their kind in front: "(i)42".
QString VarToTaggedStr(const Variant& value);
Variant TaggedStrToVar(const QString& text); // throws Error when the value doesn't suit its kind

QString DateTimeToStamp(DateTime value); // yyyymmddhhnnss
DateTime StampToDateTime(const QString& text); // also with a year of two digits; throws Error
bool TryISODateToDate(const QString& text, QDate& date); // yyyy-mm-dd, with or without dashes
