// Where everything of a pivot stands, and its painting on the screen and on paper.
#pragma once
#include "controls/grid_theme.h"
#include "controls/pivot_data.h"

class PivotPainter {
public:
    PivotPainter(const TfwPivotData& data, const GridTheme& theme, const QRect& area, int firstRow, int firstColumn, bool onPaper = false);

    struct Chip { // a field that users drag
        TfwPivotField* field;
        QRect rect;
    };
    std::vector<Chip> chips;
    QRect areas[4]; // where fields can be dropped, by PivotArea
    QRect cells; // all cells that are shown
    int shownRows = 0, shownColumns = 0; // whole ones

    QRect RowRect(int row) const; // beside the headings
    QRect ColumnRect(int column) const;
    QRect CellRect(int row, int column) const { return RowRect(row).intersected(ColumnRect(column)); }
    int RowAt(int y) const; // -1: none
    int ColumnAt(int x) const;
    QRect HeadingRect(bool ofRows, const TfwPivotData::Heading& heading) const; // the part that is shown
    const TfwPivotData::Heading* HeadingAt(bool ofRows, const QPoint& point) const;
    int ColumnWidth(int column) const;
    static QRect FilterButton(const QRect& chip);

    struct Selection {
        int row = 0, column = 0, lastRow = 0, lastColumn = 0;
        bool Contains(int r, int c) const
        {
            return r >= std::min(row, lastRow) && r <= std::max(row, lastRow) && c >= std::min(column, lastColumn)
                && c <= std::max(column, lastColumn);
        }
    };
    void Paint(QPainter& painter, const Selection* selection, const TfwPivotField* hot) const;

private:
    void PlaceFields(PivotArea area, QRect room);
    void PaintChips(QPainter& painter, const TfwPivotField* hot) const;
    void PaintHeadings(QPainter& painter, bool ofRows) const;
    void PaintCells(QPainter& painter, const Selection* selection) const;
    std::vector<const TfwPivotData::Heading*> ShownHeadings(bool ofRows) const;

    const TfwPivotData& data_;
    const GridTheme& theme_;
    const QRect area_;
    const int firstRow_, firstColumn_;
    const bool onPaper_;
    const TfwPivotData::Side &rows_, &columns_;
    std::vector<int> levelEdges_; // x of the row headings' levels, and the end of the last
    int headingsTop_ = 0;
    std::vector<int> columnEdges_; // x from the first shown column on
};

class QPagedPaintDevice;
// Answers how many pages there were.
int PrintPivot(const TfwPivotData& data, QPagedPaintDevice& device, const QString& title = {}, const QString& origin = {});
