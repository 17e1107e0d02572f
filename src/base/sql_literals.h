// Values as they stand in SQL text. Whatever the value holds, it stays one literal.
#pragma once
#include "base/variant.h"

QString VarToSQLStr(const Variant& value); // in quotes; NULL for null and for an empty text
// Macros are replaced in whole statements. What looks like one inside a literal is cut in two, '#x'+'#': whatever a value holds, nothing
// may take its place, as that could end the literal.
QString CutMacros(QString literal, QLatin1StringView plus = QLatin1StringView("+"));
// Doubles the quote character (when asked), then encloses the text in it (when asked; an empty one only with `quoteEmpty`).
QString QuoteStrEx(const QString& text, bool doubleQuotes = true, bool quoteEmpty = false, bool addQuotes = true, QChar quote = '\'');
QString VarToSQLNum(const Variant& value); // NULL for null and empty; throws Error when it is no number

// Keys are GUIDs of 32 upper-case hexadecimal digits.
QString CreateGuidID();
QString NormalizeGuidID(const QString& text); // without dashes and braces
Variant VarToGuidID(const Variant& value); // null unless the trimmed text has 32 characters
QString VarToQuotedStr(const Variant& value); // the key in quotes, else NULL
QString VarToSQLID(const Variant& value); // a whole number as it is, else as VarToQuotedStr

QString VarFormatOrNull(const Variant& value, const QString& nullText, const QString& format); // see FormatText
