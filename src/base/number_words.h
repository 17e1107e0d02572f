// Amounts in words.
#pragma once
#include <QString>

QString NumberToCzechWords(qint64 number); // without blanks; empty outside 1 to 999 999 999

// Languages 1029 Czech, 1031 German, 1033 English, 1038 Hungarian, 1045 Polish, 1049 Russian, 1058 Ukrainian. The unit text
// follows the whole part, the hundredths follow with theirs unless there are none. Digit by digit, the hundredths come first.
// False for another language and for an amount below 0 or from a thousand million.
bool NumberToWordsLang(int language, const QString& unitText, const QString& separator, QString& out, bool digitMode,
    const QString& hundredthsText, double amount);
QString AmountToRussianWords(
    double amount, const QString& separator = QStringLiteral(" ")); // in roubles and kopecks; empty where NumberToWordsLang refuses
