/*
 * Turns the laid-out lines and headings of a pivot into rectangles and paints them, on the screen
 * and on paper. The constructor settles the geometry from the first shown row and column: strips
 * of fields from the top down, then the column headings, then the cells. Hit testing and painting
 * both read those edges, so they agree, but a painter fits only one size and scroll position.
 * Printing makes a new painter for each page and moves on by the number of whole rows and columns
 * it reports.
 */
#include "controls/pivot_painter.h"
#include "controls/grid_print.h"
#include <QApplication>
#include <QPageLayout>
#include <QPagedPaintDevice>
#include <algorithm>

namespace {
constexpr int kStripGap = 4, kDataCaptionWidth = 110, kFilterButton = 14;
}

PivotPainter::PivotPainter(const TfwPivotData& data, const GridTheme& theme, const QRect& area, int firstRow, int firstColumn, bool onPaper)
    : data_(data)
    , theme_(theme)
    , area_(area)
    , firstRow_(firstRow)
    , firstColumn_(firstColumn)
    , onPaper_(onPaper)
    , rows_(data.Rows())
    , columns_(data.Columns())
{
    const PivotOptionsView& view = data.OptionsView;
    const int strip = theme.headerHeight + 2 * kStripGap;
    int x = area.left();
    levelEdges_ = {x};
    // There is one edge more than there are levels: level n lies between edges n and n + 1, and a
    // heading over several levels ends at edge level + levels. A null field is the level of data
    // captions, which has a fixed width.
    for (const TfwPivotField* field : rows_.fields)
        levelEdges_.push_back(x += theme.Shown(field ? std::max(20, field->Width()) : kDataCaptionWidth));
    // Without row fields there is still one level of headings, for the grand total, and it needs a
    // right edge too.
    if (rows_.fields.empty()) levelEdges_.push_back(x += theme.Shown(kDataCaptionWidth));

    int y = area.top();
    if (!onPaper && view.FilterFields()) {
        PlaceFields(PivotArea::Filter, QRect(area.left(), y, area.width(), strip));
        // Read back from areas, because PlaceFields makes the strip taller when its fields wrap.
        // The bottom of a QRect is its last pixel, so 1 joins the next strip directly and 3 leaves
        // two pixels between.
        y = areas[int(PivotArea::Filter)].bottom() + (view.FilterSeparator() ? 3 : 1);
    }
    if (!onPaper && (view.DataFields() || view.ColumnFields())) {
        // Row headings end here, so the data fields stand above them and the column fields above
        // the cells.
        const int split = x;
        if (view.DataFields()) PlaceFields(PivotArea::Data, QRect(area.left(), y, split - area.left(), strip));
        if (view.ColumnFields()) PlaceFields(PivotArea::Column, QRect(split, y, area.right() + 1 - split, strip));
        // Either strip may have wrapped to more lines, so the taller one decides and the other is
        // stretched to match. A strip that isn't shown stays a null rectangle, whose bottom of -1
        // doesn't count in the maximum.
        y = std::max(areas[int(PivotArea::Data)].bottom(), areas[int(PivotArea::Column)].bottom()) + 1;
        for (const PivotArea part : {PivotArea::Data, PivotArea::Column})
            if (!areas[int(part)].isNull()) areas[int(part)].setBottom(y - 1);
    }
    headingsTop_ = y;
    y += int(columns_.headings.size()) * theme.headerHeight;
    const QRect rowFields(area.left(), headingsTop_, x - area.left(), y - headingsTop_);
    if (view.RowFields()) {
        areas[int(PivotArea::Row)] = rowFields;
        // The chips of row fields stand in the lowest line of the corner, each exactly over its
        // level of headings. The level of data captions has no field and so gets no chip.
        for (size_t level = 0; level < rows_.fields.size(); ++level)
            if (rows_.fields[level])
                chips.push_back({rows_.fields[level],
                    QRect(levelEdges_[level], y - theme.headerHeight, levelEdges_[level + 1] - levelEdges_[level], theme.headerHeight)});
    }
    cells = QRect(x, y, std::max(0, area.right() + 1 - x), std::max(0, area.bottom() + 1 - y));
    columnEdges_ = {x};
    // Edges are kept up to the first column that passes the right side, but shownColumns counts
    // whole columns only. With 300 pixels, headings of 100 and columns of 90, the edges are 100,
    // 190, 280 and 370: three columns are painted, two are counted.
    for (int column = firstColumn; column < int(columns_.lines.size()) && x <= area.right(); ++column) {
        columnEdges_.push_back(x += ColumnWidth(column));
        if (x <= area.right() + 1) ++shownColumns;
    }
    // Whole rows only, as with the columns; a row cut at the bottom is painted but not counted.
    shownRows = cells.height() / theme.rowHeight;
}

// Fields of an area side by side; where there is no room for all, on further lines.
void PivotPainter::PlaceFields(PivotArea area, QRect room)
{
    int x = room.left() + kStripGap, y = room.top() + kStripGap;
    for (TfwPivotField* field : data_.FieldsIn(area)) {
        const int width = std::min(theme_.TextWidth(field->DisplayCaption()) + 2 * GridTheme::kMargin + kFilterButton + 14,
            std::max(30, room.width() - 2 * kStripGap));
        // The first field on a line never wraps, however narrow the room, otherwise an empty line
        // would be left above it.
        if (x + width > room.right() - kStripGap && x > room.left() + kStripGap) {
            x = room.left() + kStripGap;
            y += theme_.headerHeight + 2;
        }
        chips.push_back({field, QRect(x, y, width, theme_.headerHeight)});
        x += width + 3;
    }
    // The height given by the caller holds for one line; here it grows to the lines really used.
    // The callers read the result from areas.
    room.setBottom(y + theme_.headerHeight + kStripGap - 1);
    areas[int(area)] = room;
}

int PivotPainter::ColumnWidth(int column) const
{
    // Row 0 decides for the whole column. Where the data fields alternate down the rows, the
    // columns therefore all follow the field of the first row.
    const TfwPivotField* field = rows_.lines.empty() ? nullptr : data_.DataFieldAt(0, column);
    return theme_.Shown(field ? std::max(20, field->Width()) : kDataCaptionWidth);
}

QRect PivotPainter::FilterButton(const QRect& chip)
{
    // Ends one pixel before the right edge of the chip, which is left to its border.
    return QRect(chip.right() - kFilterButton, chip.top(), kFilterButton, chip.height());
}

QRect PivotPainter::RowRect(int row) const
{
    // Not limited to the visible rows: one above or below simply gets a rectangle outside the
    // cells. PaintCells relies on that to find where to stop.
    return QRect(area_.left(), cells.top() + (row - firstRow_) * theme_.rowHeight, area_.width(), theme_.rowHeight);
}

QRect PivotPainter::ColumnRect(int column) const
{
    const int place = column - firstColumn_;
    // Widths are known only from firstColumn_ to the last column reached by the constructor;
    // others give a null rectangle.
    if (place < 0 || place + 1 >= int(columnEdges_.size())) return {};
    return QRect(columnEdges_[size_t(place)], area_.top(), columnEdges_[size_t(place) + 1] - columnEdges_[size_t(place)], area_.height());
}

int PivotPainter::RowAt(int y) const
{
    const int row = firstRow_ + (y - cells.top()) / theme_.rowHeight;
    // The test of y is needed because division rounds towards zero: a point 5 pixels above the
    // cells would otherwise count as firstRow_.
    return y >= cells.top() && row < int(rows_.lines.size()) ? row : -1;
}

int PivotPainter::ColumnAt(int x) const
{
    for (size_t i = 0; i + 1 < columnEdges_.size(); ++i)
        if (x >= columnEdges_[i] && x < columnEdges_[i + 1]) return firstColumn_ + int(i);
    return -1;
}

// Headings

QRect PivotPainter::HeadingRect(bool ofRows, const TfwPivotData::Heading& heading) const
{
    if (ofRows) {
        // A heading that began above the view starts at the first shown row, so its text stays
        // visible while scrolling. With first 2, count 10 and firstRow_ 5, it covers rows 5 to 11,
        // that is 7 rows.
        const int from = std::max(heading.first, firstRow_), to = heading.first + heading.count;
        const QRect rect(levelEdges_[size_t(heading.level)], cells.top() + (from - firstRow_) * theme_.rowHeight,
            levelEdges_[size_t(heading.level + heading.levels)] - levelEdges_[size_t(heading.level)], (to - from) * theme_.rowHeight);
        return rect.intersected(QRect(area_.left(), cells.top(), area_.width(), cells.height() + theme_.rowHeight));
    }
    // Both ends become places in columnEdges_, limited to the edges that exist. A heading entirely
    // outside them gives from >= to and a null rectangle.
    const int from = std::max(heading.first, firstColumn_) - firstColumn_,
              to = std::min(heading.first + heading.count - firstColumn_, int(columnEdges_.size()) - 1);
    if (from >= to) return {};
    const int left = columnEdges_[size_t(from)];
    return QRect(left, headingsTop_ + heading.level * theme_.headerHeight, std::min(columnEdges_[size_t(to)], area_.right() + 1) - left,
        heading.levels * theme_.headerHeight);
}

std::vector<const TfwPivotData::Heading*> PivotPainter::ShownHeadings(bool ofRows) const
{
    std::vector<const TfwPivotData::Heading*> shown;
    // The last row includes the one that may be cut at the bottom. For columns, n edges bound n -
    // 1 columns, hence the 2.
    const int first = ofRows ? firstRow_ : firstColumn_,
              last = ofRows ? firstRow_ + shownRows : firstColumn_ + int(columnEdges_.size()) - 2;
    for (const auto& level : (ofRows ? rows_ : columns_).headings) {
        auto heading = std::ranges::lower_bound(level, first + 1, {}, [](const auto& h) { return h.first + h.count; });
        for (; heading != level.end() && heading->first <= last; ++heading) shown.push_back(&*heading);
    }
    return shown;
}

const TfwPivotData::Heading* PivotPainter::HeadingAt(bool ofRows, const QPoint& point) const
{
    for (const TfwPivotData::Heading* heading : ShownHeadings(ofRows))
        if (HeadingRect(ofRows, *heading).contains(point)) return heading;
    return nullptr;
}

// Painting

void PivotPainter::PaintChips(QPainter& painter, const TfwPivotField* hot) const
{
    // Indexed by the value of PivotArea, so the order must follow that enum and not the order of
    // the loop below.
    static constexpr const char* kHints[] = {"Sem přetáhněte pole sloupců", "", "Sem přetáhněte pole filtru", "Pole hodnot"};
    for (const PivotArea part : {PivotArea::Filter, PivotArea::Data, PivotArea::Column, PivotArea::Row}) {
        const QRect& room = areas[int(part)];
        if (room.isNull()) continue;
        painter.fillRect(room, theme_.group);
        if (!data_.FieldsIn(part).empty()) continue;
        painter.setPen(theme_.quietText);
        theme_.DrawText(painter, room.adjusted(6, 0, -6, 0), QString::fromUtf8(kHints[int(part)]), Qt::AlignLeft | Qt::AlignVCenter);
    }
    for (const Chip& chip : chips) {
        const bool filters = !onPaper_ && data_.OptionsCustomize.Filtering() && chip.field->Area() != PivotArea::Data;
        painter.fillRect(chip.rect, theme_.header);
        QRect inside = chip.rect;
        // The header is drawn only up to the button, so that neither the caption nor the sort mark
        // runs under it.
        if (filters) inside.setRight(FilterButton(chip.rect).left() - 1);
        const bool isData = chip.field->Area() == PivotArea::Data;
        theme_.DrawHeader(painter, inside, chip.field->DisplayCaption(), Qt::AlignLeft | Qt::AlignVCenter,
            isData ? SortOrder::None : chip.field->SortOrder(), hot == chip.field);
        painter.setPen(theme_.line);
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(chip.rect.adjusted(0, 0, -1, -1));
        if (!filters) continue;
        const QPointF middle = QRectF(FilterButton(chip.rect)).center();
        const bool active = !chip.field->HiddenValues().isEmpty();
        // Smoothing and the brush are meant for the little triangle alone; without restoring them
        // the borders of the next chips would change.
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(active ? theme_.accent : theme_.line);
        painter.drawPolygon(QPolygonF({middle + QPointF(-3.5, -2), middle + QPointF(3.5, -2), middle + QPointF(0, 2.5)}));
        painter.restore();
    }
}

void PivotPainter::PaintHeadings(QPainter& painter, bool ofRows) const
{
    painter.save();
    // Row headings may reach a row below the cells, and the clip cuts them there. It intersects
    // with a clip already set, which printing needs to hold back rows that don't fit whole.
    painter.setClipRect(ofRows ? QRect(area_.left(), cells.top(), cells.left() - area_.left(), cells.height())
                               : QRect(cells.left(), headingsTop_, cells.width(), cells.top() - headingsTop_),
        Qt::IntersectClip);
    for (const TfwPivotData::Heading* heading : ShownHeadings(ofRows)) {
        const QRect rect = HeadingRect(ofRows, *heading);
        if (rect.isEmpty()) continue;
        painter.fillRect(rect, heading->isTotal ? theme_.group : theme_.header);
        painter.fillRect(QRect(rect.right(), rect.top(), 1, rect.height()), theme_.line);
        painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), theme_.line);
        const int height = ofRows ? theme_.rowHeight : theme_.headerHeight;
        QRect text = rect.adjusted(GridTheme::kMargin, 0, -GridTheme::kMargin, -1);
        // In a heading many rows tall, the text stays in the first row beside its expand button
        // instead of sinking to the middle.
        if (ofRows || heading->canExpand) text.setHeight(std::min(height, rect.height()));
        if (heading->canExpand && !onPaper_) {
            theme_.DrawExpandButton(painter, QPoint(rect.left() + GridTheme::kIndent / 2, rect.top() + height / 2), heading->expanded);
            text.setLeft(rect.left() + GridTheme::kIndent);
        }
        painter.setPen(theme_.headerText);
        if (!ofRows && heading->levels > 1 && !heading->canExpand)
            theme_.DrawWrapped(painter, text, heading->text, Qt::AlignLeft | Qt::AlignVCenter, heading->isTotal);
        else
            theme_.DrawText(painter, text, heading->text, Qt::AlignLeft | Qt::AlignVCenter, heading->isTotal);
    }
    painter.restore();
}

void PivotPainter::PaintCells(QPainter& painter, const Selection* selection) const
{
    const ::GridLines lines = data_.OptionsView.GridLines();
    const bool across = lines == ::GridLines::Both || lines == ::GridLines::Horizontal,
               down = lines == ::GridLines::Both || lines == ::GridLines::Vertical;
    painter.save();
    painter.setClipRect(cells, Qt::IntersectClip);
    // Goes on until a row starts below the cells, so a row that is only partly visible is painted
    // as well.
    for (int row = firstRow_; row < int(rows_.lines.size()) && RowRect(row).top() <= cells.bottom(); ++row) {
        for (int column = firstColumn_; column - firstColumn_ + 1 < int(columnEdges_.size()); ++column) {
            const QRect rect = CellRect(row, column);
            const bool isTotal = rows_.lines[size_t(row)].isTotal || columns_.lines[size_t(column)].isTotal;
            const bool selected = selection && selection->Contains(row, column);
            painter.fillRect(rect, selected ? theme_.selection : isTotal ? theme_.footer : theme_.background);
            if (across) painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), theme_.gridLine);
            if (down) painter.fillRect(QRect(rect.right(), rect.top(), 1, rect.height()), theme_.gridLine);
            QString text = data_.Text(row, column);
            const QRect inside = rect.adjusted(GridTheme::kMargin, 0, -GridTheme::kMargin, -1);
            // A number that is cut reads as another number.
            if (theme_.TextWidth(text, isTotal) > inside.width() && data_.Value(row, column).IsNumber())
                text = data_.OptionsView.MarkNarrowCells() ? QString(std::max(1, inside.width() / theme_.TextWidth(u"#")), '#') : "…";
            painter.setPen(theme_.text);
            theme_.DrawText(painter, inside, text, Qt::AlignRight | Qt::AlignVCenter, isTotal);
        }
    }
    painter.restore();
}

void PivotPainter::Paint(QPainter& painter, const Selection* selection, const TfwPivotField* hot) const
{
    painter.fillRect(area_, theme_.background);
    // The corner is filled before the chips, because those of the row fields lie in it and would
    // be painted over.
    painter.fillRect(QRect(area_.left(), headingsTop_, cells.left() - area_.left(), cells.top() - headingsTop_), theme_.header);
    PaintChips(painter, hot);
    PaintHeadings(painter, false);
    PaintHeadings(painter, true);
    PaintCells(painter, selection);
}

// On paper the headings come again on every page; columns that don't fit go on beside.
int PrintPivot(const TfwPivotData& data, QPagedPaintDevice& device, const QString& title, const QString& origin)
{
    constexpr double kScreenDpi = 96;
    const GridTheme theme(PaperFont());
    QPainter painter(&device);
    // From here on a unit is 1/96 inch whatever the device, so the sizes of the theme hold on
    // paper. A printable width of 8 inches makes a page of 768 units.
    painter.scale(device.logicalDpiX() / kScreenDpi, device.logicalDpiY() / kScreenDpi);
    const QRectF paper = device.pageLayout().paintRect(QPageLayout::Inch);
    const QRect page(0, 0, int(paper.width() * kScreenDpi), int(paper.height() * kScreenDpi));
    const int rows = int(data.Rows().lines.size()), columns = int(data.Columns().lines.size());
    int pages = 0;
    // The test for no pages lets an empty pivot still print one page with its title. The same test
    // is in the loop over columns.
    for (int row = 0; row < rows || pages == 0;) {
        // Kept for all pages across the first band of rows, though the title is drawn only on page
        // one. Pages laid side by side then start at the same height and hold the same rows.
        const int top = pages == 0 && !title.isEmpty() ? theme.headerHeight + 6 : 0;
        // Starts at 1 so that the outer loop moves on even when there are no columns and the inner
        // one is skipped.
        int shownRows = 1;
        for (int column = 0; column < columns || pages == 0;) {
            // The painter already stands on the first page, so a new one is asked for only before
            // the later ones.
            if (pages++ > 0) device.newPage();
            if (pages == 1 && top > 0) theme.DrawPageTitle(painter, page.width(), title, origin);
            const QRect room = page.adjusted(0, top, 0, -theme.headerHeight);
            PivotPainter pivot(data, theme, room, row, column, true);
            // Whole rows and columns only: the rest begins the next page.
            shownRows = std::max(1, pivot.shownRows);
            // At least one, or a column wider than the paper would never be passed and the loop
            // wouldn't end.
            const int shownColumns = std::max(1, pivot.shownColumns);
            // The last cell that fits whole. The painter would also draw the cut row and column
            // after it, so the clip ends here and they appear whole on a later page. With no rows
            // or no columns there is no such cell, and the whole room is used.
            const QRect last = pivot.CellRect(std::min(row + shownRows, rows) - 1, std::min(column + shownColumns, columns) - 1);
            painter.save();
            painter.setClipRect(QRect(room.topLeft(), last.isEmpty() ? room.bottomRight() : last.bottomRight()));
            pivot.Paint(painter, nullptr, nullptr);
            painter.restore();
            painter.setPen(theme.quietText);
            theme.DrawText(painter, QRect(0, page.bottom() - theme.headerHeight, page.width(), theme.headerHeight),
                QString("Strana %1").arg(pages), Qt::AlignRight | Qt::AlignVCenter);
            column += shownColumns;
        }
        // Every page of the band had the same height, so the count from the last one holds for
        // all. With 25 columns of which 10 fit each time, a band takes three pages, starting at
        // columns 0, 10 and 20.
        row += shownRows;
    }
    return pages;
}
