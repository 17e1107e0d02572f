// Where everything of a view stands: bands, headers, the cells of one record, cards. No painting and no data.
#pragma once
#include "controls/grid_theme.h"
#include "controls/grid_view.h"

class GridLayout {
public:
    // Columns stand in three parts: fixed left, scrolled, fixed right.
    enum class Part { Left, Middle, Right };
    struct Cell {
        TfwGridColumn* item = nullptr;
        QRect rect; // x from the first column on, y within the record
        Part part = Part::Middle;
        QRect header; // y within the headers
    };
    struct Band {
        TfwGridBand* band = nullptr;
        QRect rect; // y within the band headers
        Part part = Part::Middle;
    };

    void Arrange(const TfwGridView& view, const GridTheme& theme, int width, bool onPaper = false); // width of what shows it

    std::vector<Cell> cells; // in the order of VisibleItems
    std::vector<Band> bands;
    int indicator = 0; // width
    int indent = 0; // in front of the first column, for groups and details
    int columnsWidth = 0;
    int recordHeight = 0;
    int groupBoxHeight = 0, bandHeight = 0, headerHeight = 0, footerHeight = 0;
    int Top() const { return groupBoxHeight + bandHeight + headerHeight; } // of the first line
    int ContentWidth() const { return indicator + indent + columnsWidth; }

    // On the screen, with the middle part scrolled
    int ToScreen(int x, Part part, int scroll, int width) const;
    QRect ToScreen(const QRect& rect, Part part, int scroll, int width) const
    {
        return rect.translated(ToScreen(rect.x(), part, scroll, width) - rect.x(), 0);
    }
    QRect PartArea(Part part, int width, const QRect& area) const; // where a part may paint
    bool HasFixedParts() const { return leftWidth_ > 0 || rightWidth_ > 0; }
    const Cell* Find(const TfwGridColumn* item) const;

    // Cards
    int cardWidth = 0, cardGap = 8;
    int cardCaptions = 0; // how wide they are, beside the values
    int CardsAcross(int width) const { return std::max(1, (width - cardGap) / (cardWidth + cardGap)); }

private:
    void ArrangeBands(const TfwGridView& view, const GridTheme& theme);
    int ArrangeBand(const TfwGridView& view, const GridTheme& theme, int band, int x, int level, Part part);
    int ArrangeColumns(const GridTheme& theme, const std::vector<TfwGridColumn*>& columns, int x, int wanted, Part part);
    void FitColumns(int room);

    std::vector<TfwGridColumn*> items_;
    int emptyBand_ = 60; // how wide a band without columns is; 0: it is left out
    int leftWidth_ = 0, rightWidth_ = 0;
    int lines_ = 1, levels_ = 0; // text lines of a record, levels of band headers
};
