/*
 * Works out where bands, column headers and the cells of one record stand for a given view, theme
 * and width. Arrange starts from nothing each time: its helpers place columns and bands from left
 * to right in text lines and levels, FitColumns may then stretch or squeeze the widths, and only
 * the end of Arrange turns lines into pixel heights. ToScreen and PartArea read that result to
 * shift and bound the three parts. A card view gets just its card sizes and no cells.
 */
#include "controls/grid_layout.h"
#include <algorithm>
#include <map>

void GridLayout::Arrange(const TfwGridView& view, const GridTheme& theme, int width, bool onPaper)
{
    *this = {};
    items_ = view.VisibleItems();
    if (onPaper) {
        std::erase_if(items_, [](const TfwGridColumn* item) { return !item->Options.Printing(); });
        // With 0 a band without columns gets no width, and bands of no width are taken out further
        // down.
        emptyBand_ = 0;
    }
    if (view.GetKind() == TfwGridView::Kind::Card) {
        cardWidth = theme.Shown(std::max(80, view.OptionsView.CardWidth()));
        for (const TfwGridColumn* item : items_)
            cardCaptions = std::max(cardCaptions, theme.TextWidth(item->DisplayCaption()) + 5 * GridTheme::kMargin);
        // Captions take between two and three fifths of a card: at a card width of 220 at least 88
        // and at most 132, whatever the longest one needs.
        cardCaptions = std::clamp(cardCaptions, cardWidth * 2 / 5, cardWidth * 3 / 5);
        return;
    }
    const TfwGridDataController& data = view.DataController;
    indicator = view.OptionsView.Indicator() ? GridTheme::kIndicatorWidth : 0;
    // HasDetails counts as one more step: two grouped columns and details give three times
    // kIndent.
    indent = int(data.GroupedColumns().size() + data.HasDetails) * GridTheme::kIndent;
    if (view.GetKind() == TfwGridView::Kind::Banded)
        ArrangeBands(view, theme);
    else
        columnsWidth = ArrangeColumns(theme, items_, 0, 0, Part::Middle);
    std::erase_if(bands, [](const Band& band) { return band.rect.width() == 0; });
    // At a width of 800 a left part of 401 is given up and one of 400 stays. The cells keep their
    // x, as left bands were placed first, and scroll with the rest from now on.
    if (leftWidth_ * 2 > width) { // what stands still would leave the rest too little room
        leftWidth_ = 0;
        for (Cell& cell : cells)
            if (cell.part == Part::Left) cell.part = Part::Middle;
        for (Band& band : bands)
            if (band.part == Part::Left) band.part = Part::Middle;
    }
    if (view.OptionsView.ColumnAutoWidth()) {
        // Suppose room is 800 and Shown makes 1000 of it: columns of 500 spread to 800, columns of
        // 900 stay at 900, columns of 1200 shrink to 1000. Paper cannot scroll, so there all three
        // become 800.
        const int room = width - indicator - indent, uncut = std::min(columnsWidth, theme.Shown(room));
        FitColumns(onPaper ? room : std::max(room, uncut)); // larger letters cut nothing more: the list scrolls
    }

    recordHeight = lines_ * theme.rowHeight;
    for (Cell& cell : cells) {
        // The header is worked out from the place in lines, so it must come before the next
        // statement overwrites rect with pixels.
        cell.header = QRect(cell.rect.x(), cell.rect.y() * theme.headerHeight, cell.rect.width(), cell.rect.height() * theme.headerHeight);
        cell.rect = QRect(cell.rect.x(), cell.rect.y() * theme.rowHeight, cell.rect.width(), cell.rect.height() * theme.rowHeight);
    }
    groupBoxHeight = view.OptionsView.GroupByBox() ? theme.headerHeight + 12 : 0;
    headerHeight = view.OptionsView.Header() ? lines_ * theme.headerHeight : 0;
    footerHeight = view.OptionsView.Footer() ? lines_ * theme.rowHeight + 3 : 0;
    if (view.GetKind() == TfwGridView::Kind::Banded && view.OptionsView.BandHeaders()) bandHeight = levels_ * theme.headerHeight;
    for (Band& band : bands)
        band.rect = QRect(band.rect.x(), band.rect.y() * theme.headerHeight, band.rect.width(), band.rect.height() * theme.headerHeight);
}

// Places are in text lines here; Arrange turns them into pixels. Answers the width taken.
int GridLayout::ArrangeColumns(const GridTheme& theme, const std::vector<TfwGridColumn*>& columns, int x, int wanted, Part part)
{
    // The map sorts rows by their index and closes gaps: rows 0 and 5 stand directly below each
    // other.
    std::map<int, std::vector<TfwGridColumn*>> rows;
    for (TfwGridColumn* column : columns)
        rows[column->View().GetKind() == TfwGridView::Kind::Banded ? column->RowIndex() : 0].push_back(column);
    const auto widthOf = [&](const TfwGridColumn* c) { return theme.Shown(std::max(c->Width(), c->MinWidth())); };
    // A wanted width above 0 holds for every row, which is stretched or squeezed to it; with 0 the
    // widest row decides.
    int width = wanted;
    for (const auto& [index, row] : rows) {
        int sum = 0;
        for (const TfwGridColumn* column : row) sum += widthOf(column);
        if (wanted == 0) width = std::max(width, sum);
    }
    int line = 0;
    for (const auto& [index, row] : rows) {
        int sum = 0, high = 1;
        for (const TfwGridColumn* column : row) {
            sum += widthOf(column);
            if (column->View().GetKind() == TfwGridView::Kind::Banded) high = std::max(high, column->LineCount());
        }
        int left = x, taken = 0;
        for (const TfwGridColumn* column : row) { // every row of a band is as wide as the band
            taken += widthOf(column);
            // Edges come from the running sum, so rounding leaves no gap: three columns of 50 in a
            // width of 100 end at 33, 66 and 100.
            const int right = x + int(qint64(width) * taken / std::max(1, sum));
            cells.push_back({const_cast<TfwGridColumn*>(column), QRect(left, line, right - left, high), part, {}});
            left = right;
        }
        line += high;
    }
    lines_ = std::max(lines_, line);
    return width;
}

int GridLayout::ArrangeBand(const TfwGridView& view, const GridTheme& theme, int index, int x, int level, Part part)
{
    TfwGridBand& band = view.Bands.Items(index);
    levels_ = std::max(levels_, level + 1);
    // An index and not a reference, because the calls for child bands add to the same vector and
    // may move its elements.
    const size_t place = bands.size();
    bands.push_back({&band, {}, part});
    std::vector<TfwGridColumn*> own;
    std::ranges::copy_if(items_, std::back_inserter(own), [index](const TfwGridColumn* c) { return c->BandIndex() == index; });
    std::vector<int> children;
    for (int i = 0; i < view.Bands.Count(); ++i)
        if (view.Bands.Items(i).BandIndex() == index && view.Bands.Items(i).Visible() && i != index && level < view.Bands.Count())
            children.push_back(i);
    std::ranges::stable_sort(children, {}, [&](int i) { return view.Bands.Items(i).ColIndex(); });

    int width = own.empty() ? 0 : ArrangeColumns(theme, own, x, children.empty() ? theme.Shown(band.Width()) : 0, part);
    for (int child : children) width += ArrangeBand(view, theme, child, x + width, level + 1, part);
    if (width == 0 && emptyBand_ > 0) width = theme.Shown(std::max(band.Width(), emptyBand_));
    // Height 0 is a mark that ArrangeBands replaces once all levels are known: with three levels,
    // a band on level 1 gets 2.
    bands[place].rect = QRect(x, level, width, children.empty() ? 0 : 1); // a band without others below reaches down to the headers
    return width;
}

void GridLayout::ArrangeBands(const TfwGridView& view, const GridTheme& theme)
{
    std::vector<int> top;
    for (int i = 0; i < view.Bands.Count(); ++i) {
        const TfwGridBand& band = view.Bands.Items(i);
        // A parent index that is out of range or the band's own counts as none. Bands that name
        // each other as parents never become top bands, so neither they nor their columns are
        // placed.
        const bool hasParent = band.BandIndex() >= 0 && band.BandIndex() < view.Bands.Count() && band.BandIndex() != i;
        if (band.Visible() && !hasParent) top.push_back(i);
    }
    const auto side = [&](int i) {
        const FixedKind kind = view.Bands.Items(i).FixedKind();
        return kind == FixedKind::Left ? Part::Left : kind == FixedKind::Right ? Part::Right : Part::Middle;
    };
    // Part's order puts fixed bands at the two ends; within a part ColIndex decides, and equal
    // ones keep their order. Child bands take over the part of their top band.
    std::ranges::stable_sort(top, {}, [&](int i) { return std::pair(side(i), view.Bands.Items(i).ColIndex()); });
    for (int band : top) {
        const int width = ArrangeBand(view, theme, band, columnsWidth, 0, side(band));
        if (side(band) == Part::Left) leftWidth_ += width;
        if (side(band) == Part::Right) rightWidth_ += width;
        columnsWidth += width;
    }
    for (Band& band : bands)
        if (band.rect.height() == 0) band.rect.setHeight(levels_ - band.rect.y());
}

void GridLayout::FitColumns(int room)
{
    if (columnsWidth <= 0 || room <= 0) return;
    // Scales both edges instead of the width, so neighbours still meet and bands end where their
    // columns do: edges 0, 100, 200, 300 squeezed into 200 become 0, 66, 133, 200.
    const auto fit = [&](QRect& rect) {
        const int left = int(qint64(rect.left()) * room / columnsWidth),
                  right = int(qint64(rect.left() + rect.width()) * room / columnsWidth);
        rect = QRect(left, rect.top(), right - left, rect.height());
    };
    for (Cell& cell : cells) fit(cell.rect);
    for (Band& band : bands) fit(band.rect);
    leftWidth_ = int(qint64(leftWidth_) * room / columnsWidth);
    rightWidth_ = int(qint64(rightWidth_) * room / columnsWidth);
    // This comes last, since everything above divides by the old width.
    columnsWidth = room;
}

int GridLayout::ToScreen(int x, Part part, int scroll, int width) const
{
    const int start = indicator + indent;
    if (part == Part::Left) return start + x;
    // The right part ignores scroll and moves in by what does not fit: content 1000 wide in 800
    // shifts it 200 to the left.
    if (part == Part::Right) return start + x - std::max(0, ContentWidth() - width);
    return start + x - scroll;
}

QRect GridLayout::PartArea(Part part, int width, const QRect& area) const
{
    // With a fixed left part the indent stands still along with it; without one it belongs to the
    // middle part and scrolls.
    const int start = indicator + (leftWidth_ > 0 ? indent + leftWidth_ : 0);
    const int end = std::min(width, ContentWidth()) - rightWidth_;
    if (part == Part::Left) return area.intersected(QRect(0, area.top(), start, area.height()));
    if (part == Part::Right) return area.intersected(QRect(end, area.top(), width - end, area.height()));
    return area.intersected(QRect(start, area.top(), std::max(0, (rightWidth_ > 0 ? end : width) - start), area.height()));
}

const GridLayout::Cell* GridLayout::Find(const TfwGridColumn* item) const
{
    // The pointer leads into cells and holds only until the next Arrange.
    const auto cell = std::ranges::find(cells, item, &Cell::item);
    return cell == cells.end() ? nullptr : &*cell;
}
