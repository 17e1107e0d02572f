// Where a workbook fetches its rows from databases.
#pragma once
#include <QByteArray>
#include <QString>
#include <vector>

struct WorkbookQuery {
    QString name; // of the table, query or pivot, as data sets are called
    QString connection; // "OLEDB;Provider=...", as office programs show it
    QString command;
};

// Sheet by sheet: pivots, queries, tables. Throws Error for a file that is no workbook.
std::vector<WorkbookQuery> ReadWorkbookQueries(const QByteArray& file);
