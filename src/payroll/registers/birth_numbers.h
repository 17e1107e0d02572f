// Birth numbers: digits without the slash that tell the day of birth and the sex.
#pragma once
#include <QDate>
#include <QString>

// An empty text is right too. False: `error` tells the user why.
bool CheckRodneCislo(const QString& text, QString& error);
bool RodneCisloToDate(const QString& text, QDate& date); // false: no date in it
bool IsFemaleRodneCislo(const QString& text);
QString FormatRodneCislo(const QString& digits); // with the slash, as people read it
QString RodneCisloDigits(const QString& shown); // without it, as it is stored
