// SQL texts that rules and screens take apart or run for a list of values.
#pragma once
#include <QStringList>
#include <functional>

QString ConvertSQLToMSSQL(const QString& sql); // texts that users wrote for the other dialect; replaces inside words and literals too
QString GetSQLWithoutOrderBy(const QString& select);
QStringList ReadFirstColumn(const QString& sql); // throws
QString GetIdList(const QString& sql); // the first column, joined by ","; throws
QString NumberedKeys(const QStringList& keys); // a table of them (chosen) with their places (place)
// Runs the statement for some keys at a time, and answers how many rows it changed; throws.
qint64 RunInParts(const QStringList& keys, const std::function<QString(const QStringList& part)>& statement);
void SaveSQLToFile(const QString& sql, const QString& fileName); // for the built-in administrator; an error is shown
inline QString PlatnostCondition(bool onlyNotEnded) { return onlyNotEnded ? QStringLiteral(" AND Platnost > 0") : QString(); }
