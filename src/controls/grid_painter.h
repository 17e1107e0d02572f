// Paints a view's lines, headers and cards: on the screen, on paper and into PDF alike.
#pragma once
#include "controls/grid_layout.h"

class GridPainter {
public:
    GridPainter(TfwGridView& view, const GridLayout& layout, const GridTheme& theme, int width);
    int scroll = 0; // of the middle columns
    bool active = false; // the grid has the focus
    bool onPaper = false; // no selection, no focus
    int detailHeight = 0;
    const void* hot = nullptr; // the column or band under the mouse

    int LineHeight(const GridLine& line) const;
    // Where records are as high as their texts: how much each text line of this one grows; empty: none does.
    std::vector<int> GrownLines(int record) const;
    QRect Grown(QRect cell, const std::vector<int>& lines) const; // a cell's place in such a record
    void PaintGroupBox(QPainter& painter, const QRect& area);
    void PaintHeaders(QPainter& painter, const QRect& area); // bands and columns
    // `above` is the record line shown just above, for merged cells.
    void PaintLine(QPainter& painter, const GridLine& line, const QRect& rect, const GridLine* above = nullptr);
    void PaintFooter(QPainter& painter, const QRect& area);
    struct CardRow {
        size_t index; // among the view's visible items
        QRect caption, value; // within the card
    };
    std::vector<CardRow> CardRows(int record) const; // those shown: some may be empty, or the card closed
    int CardHeight(int record) const;
    QRect ExpandButton(const QRect& card) const; // opens and closes it; empty: there is none
    void PaintCard(QPainter& painter, int record, const QRect& rect);
    static std::vector<std::pair<const GridDataColumn*, QRect>> GroupBoxItems(
        const TfwGridView& view, const GridTheme& theme, const QRect& area);
    QString GroupText(const GridLine& line) const;

private:
    struct Column { // asked once for all its cells
        const Field* field;
        EditProperties* properties;
        Qt::Alignment alignment;
        bool paintsItself;
        bool merging;
        bool selected; // in selected records
    };
    void PaintRecord(QPainter& painter, const GridLine& line, const QRect& rect, const GridLine* above);
    void PaintCell(QPainter& painter, const GridLayout::Cell& cell, const Column& column, const GridLine& line, const QRect& rect);
    void PaintValue(QPainter& painter, const GridCell& cell, const Column& column, const QRect& rect, const TfwStyle* style);
    void PaintGroup(QPainter& painter, const GridLine& line, const QRect& rect);
    void PaintSums(QPainter& painter, const QRect& rect, const GridLine* group);
    int SumOverhang(const GridLayout::Cell& cell, const std::vector<std::unique_ptr<TfwGridTableSummaryItem>>& items, int missing) const;
    QColor SelectionColor() const;
    template <typename Paint> void ForParts(QPainter& painter, const QRect& area, Paint paint);

    TfwGridView& view_;
    const TfwGridDataController& data_;
    const GridLayout& layout_;
    const GridTheme& theme_;
    int width_;
    int focusedRow_;
    std::vector<Column> columns_; // beside layout_.cells; for cards by VisibleItems
    std::vector<TfwGridColumn*> cardRows_;
    bool linesAcross_, linesDown_;
};
