// Formulas of workbooks follow tables that get other rows than the template had, and columns that get other names.
#pragma once
#include <QHash>
#include <QString>
#include <vector>

constexpr int kMostRows = 1048576; // of a sheet

// Rows and columns count from 1.
struct CellArea {
    int left = 0, top = 0, right = 0, bottom = 0;
};
QString ColumnLetters(int column); // 28: "AB"
bool ReadCellArea(const QString& text, CellArea& area); // "A1:B5" or "B2"; false when it is none
QString CellAreaText(const CellArea& area);

struct FilledTable {
    QString sheet, name;
    CellArea body; // its rows in the template, without header and totals
    int grows = 0; // by so many rows; below 0: it shrinks
    QHash<QString, QString> newNames; // of columns
};

enum class SingleCells { Stay, Grow }; // a reference to one cell that was the whole column: charts and formats mean the column

// What covers a whole column of a table grows with it; what stands below its rows moves along.
QString FollowTables(
    const QString& formula, const QString& sheet, const std::vector<FilledTable>& tables, SingleCells singleCells = SingleCells::Stay);
QString MoveFormula(const QString& formula, int rows, int columns); // as if its cell was copied so far away
