// Statements of large lists, written to files for whoever looks into what they do.
#pragma once
#include <QString>

void SaveSQLToFile(const QString& sql, const QString& fileName); // for the built-in administrator; nothing for others
