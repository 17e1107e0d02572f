/*
 * Paints group boxes, headers, lines and cards of a grid into places that the caller chooses. The
 * caller first asks LineHeight or CardHeight for a height and then hands over a rectangle of that
 * height; both sides use GrownLines or CardRows, so measuring and painting agree. Within a record
 * the way leads from PaintRecord over PaintCell to PaintValue, each painting over the one before,
 * and cards join at PaintValue. The members scroll, active, hot, onPaper and detailHeight are only
 * read here and must be set before.
 */
#include "controls/grid_painter.h"
#include "controls/number_edit.h"
#include "controls/pick_list.h"
#include <algorithm>
#include <numeric>

namespace {
Qt::Alignment ToQt(VertAlign align)
{
    return align == VertAlign::Top ? Qt::AlignTop : align == VertAlign::Bottom ? Qt::AlignBottom : Qt::AlignVCenter;
}
Qt::Alignment ToQt(HeaderAlign align, VertAlign vertical = VertAlign::Center)
{
    return (align == HeaderAlign::Left ? Qt::AlignLeft : align == HeaderAlign::Right ? Qt::AlignRight : Qt::AlignHCenter) | ToQt(vertical);
}
constexpr int kGroupChip = 12; // room round a column's name in the box of groups
}

// The focused row, the grid lines and the properties of the columns are read once here, so a
// painter does not notice when they change later. The view, the layout and the theme must stay
// alive as long as it is used.
GridPainter::GridPainter(TfwGridView& view, const GridLayout& layout, const GridTheme& theme, int width)
    : view_(view)
    , data_(view.DataController)
    , layout_(layout)
    , theme_(theme)
    , width_(width)
    , focusedRow_(view.DataController.FocusedRow())
    , linesAcross_(view.OptionsView.GridLines() == GridLines::Both || view.OptionsView.GridLines() == GridLines::Horizontal)
    , linesDown_(view.OptionsView.GridLines() == GridLines::Both || view.OptionsView.GridLines() == GridLines::Vertical)
{
    const std::vector<TfwGridColumn*> selected = view.Controller.SelectedItems();
    // Entries of columns_ are found by position: entry i belongs to cell i of the layout or, in a
    // card view, to entry i of cardRows_. The layout of a card view has no cells, so the two never
    // mix.
    const auto add = [&](TfwGridColumn& item) {
        EditProperties& properties = item.GetProperties();
        const Field* field = item.GetField();
        columns_.push_back({field, &properties, properties.TextAlignment(field), properties.PaintsItself(), item.Options.CellMerging(),
            std::ranges::find(selected, &item) != selected.end()});
    };
    if (view.GetKind() == TfwGridView::Kind::Card) {
        cardRows_ = view.VisibleItems();
        for (TfwGridColumn* row : cardRows_) add(*row);
    }
    for (const GridLayout::Cell& cell : layout.cells) add(*cell.item);
}

QColor GridPainter::SelectionColor() const
{
    // The view's own selection colour counts only while the grid is active; otherwise the theme's
    // idle colour is used.
    return active ? view_.Styles.Selection.Color.value_or(theme_.selection) : theme_.idleSelection;
}

int GridPainter::LineHeight(const GridLine& line) const
{
    switch (line.kind) {
    case GridLine::Kind::Group:
        return view_.OptionsView.GroupRowHeight() > 0 ? std::max(theme_.rowHeight, view_.OptionsView.GroupRowHeight()) : theme_.groupHeight;
    // The two extra pixels leave room for the line at the bottom and for the sums, which begin one
    // pixel lower.
    case GridLine::Kind::GroupFooter: return layout_.recordHeight + 2;
    case GridLine::Kind::Detail: return detailHeight;
    case GridLine::Kind::Preview: {
        constexpr int kMaxLines = 3;
        // The same width as PaintLine gives the text, but at least 100, so a very narrow grid does
        // not ask for endless wrapping.
        const int room =
            std::max(100, std::min(width_, layout_.ContentWidth()) - layout_.indicator - layout_.indent - 2 * GridTheme::kMargin);
        return theme_.WrappedHeight(view_.PreviewColumn()->TextOf(line.record), room, kMaxLines) + 5;
    }
    case GridLine::Kind::Record: break;
    }
    const std::vector<int> grown = GrownLines(line.record);
    // The sum starts from the plain record height, so an empty list, as without CellAutoHeight,
    // leaves that height as it is.
    return std::accumulate(grown.begin(), grown.end(), layout_.recordHeight);
}

// Answers for each text line of the record how many pixels it grows, or an empty list when cells
// keep their height. A cell adds only what is still missing after the cells before it: at a row
// height of 20, one that wants 30 and then one that wants 45 give 10 and 15 more, 25 together.
std::vector<int> GridPainter::GrownLines(int record) const
{
    if (!view_.OptionsView.CellAutoHeight()) return {};
    std::vector<int> grown(size_t(std::max(1, layout_.recordHeight / theme_.rowHeight)), 0);
    // Low cells must come first. If a cell over two lines of 20 wants 65 and its first line grew
    // by 10, it already has 50, and its last line gets the remaining 15.
    for (int high = 1; high <= int(grown.size()); ++high) // a cell over several lines has what they grew already
        for (const GridLayout::Cell& cell : layout_.cells) {
            if (cell.rect.height() != high * theme_.rowHeight || data_.Value(record, cell.item->Data()).GetType() != Variant::Type::Text)
                continue;
            const int wanted = theme_.WrappedHeight(cell.item->TextOf(record), cell.rect.width() - 2 * GridTheme::kMargin,
                                   view_.OptionsView.CellTextMaxLineCount())
                + 5;
            // The last line that the cell covers: with rows of 20, a cell from 20 to 39 gives 40 /
            // 20 - 1 = 1.
            int& last = grown[size_t((cell.rect.bottom() + 1) / theme_.rowHeight - 1)];
            last += std::max(0, wanted - Grown(cell.rect, grown).height());
        }
    return grown;
}

QRect GridPainter::Grown(QRect cell, const std::vector<int>& lines) const
{
    // Both are taken before the loop, which changes the cell. Lines above the cell push it down
    // and lines within it stretch it: with rows of 20 that grow by 10 and 5, the cell of the
    // second line moves from 20 to 30 and becomes 25 high.
    const int first = cell.top() / theme_.rowHeight, behind = (cell.bottom() + 1) / theme_.rowHeight;
    for (int line = 0; line < std::min(behind, int(lines.size())); ++line) {
        if (line < first)
            cell.moveTop(cell.top() + lines[size_t(line)]);
        else
            cell.setHeight(cell.height() + lines[size_t(line)]);
    }
    return cell;
}

template <typename Paint> void GridPainter::ForParts(QPainter& painter, const QRect& area, Paint paint)
{
    using Part = GridLayout::Part;
    // Without fixed parts everything stands in the middle part and one unclipped pass is enough.
    // Otherwise paint runs once for each part that has room, so it must leave out whatever belongs
    // to another part.
    if (!layout_.HasFixedParts()) return paint(Part::Middle);
    for (const Part part : {Part::Middle, Part::Left, Part::Right}) {
        const QRect room = layout_.PartArea(part, width_, area);
        if (room.isEmpty()) continue;
        painter.save();
        // The clip keeps scrolled columns from running into the fixed ones; restore takes it away
        // before the next part.
        painter.setClipRect(room, Qt::IntersectClip);
        paint(part);
        painter.restore();
    }
}

// Headers

std::vector<std::pair<const GridDataColumn*, QRect>> GridPainter::GroupBoxItems(
    const TfwGridView& view, const GridTheme& theme, const QRect& area)
{
    // Places the grouped columns from left to right in the order of grouping, 8 pixels from the
    // edge and 6 apart. It depends on nothing but its arguments, so the same places can be found
    // again without painting.
    std::vector<std::pair<const GridDataColumn*, QRect>> items;
    int x = area.left() + 8;
    for (const GridDataColumn* column : view.DataController.GroupedColumns()) {
        // A column can be grouped without having an item in the view; then its field name stands
        // in for the caption.
        const TfwGridColumn* item = view.ItemOf(column);
        const int width = theme.TextWidth(item ? item->DisplayCaption() : column->FieldName()) + 2 * GridTheme::kMargin + 2 * kGroupChip;
        items.push_back({column, QRect(x, area.top() + 6, width, theme.headerHeight)});
        x += width + 6;
    }
    return items;
}

void GridPainter::PaintGroupBox(QPainter& painter, const QRect& area)
{
    painter.fillRect(area, view_.Styles.GroupByBox.Color.value_or(theme_.group));
    const auto items = GroupBoxItems(view_, theme_, area);
    for (const auto& [column, rect] : items) {
        const TfwGridColumn* item = view_.ItemOf(column);
        theme_.DrawHeader(painter, rect, item ? item->DisplayCaption() : column->FieldName(), Qt::AlignLeft | Qt::AlignVCenter,
            column->GetSortOrder(), hot == item);
        painter.fillRect(QRect(rect.left(), rect.top(), rect.width(), 1), theme_.line);
        painter.fillRect(QRect(rect.left(), rect.top(), 1, rect.height()), theme_.line);
    }
    // The hint appears only while no column is grouped.
    if (!items.empty()) return;
    painter.setPen(theme_.quietText);
    theme_.DrawText(painter, area.adjusted(8, 0, -8, 0), "Přetáhněte sem záhlaví sloupce, podle kterého chcete seskupit",
        Qt::AlignLeft | Qt::AlignVCenter);
}

void GridPainter::PaintHeaders(QPainter& painter, const QRect& area)
{
    // Bands stand above the headers. A height of 0 makes the area empty, and its loop below then
    // paints nothing.
    const QRect bandArea(area.left(), area.top(), area.width(), layout_.bandHeight);
    const QRect headerArea(area.left(), area.top() + layout_.bandHeight, area.width(), layout_.headerHeight);
    painter.fillRect(area, view_.Styles.Header.Color.value_or(theme_.header));
    painter.fillRect(QRect(area.left(), area.bottom(), area.width(), 1), theme_.line);
    ForParts(painter, area, [&](GridLayout::Part part) {
        for (const GridLayout::Band& band : layout_.bands) {
            if (band.part != part || bandArea.isEmpty()) continue;
            const QRect rect = layout_.ToScreen(band.rect, part, scroll, width_).translated(0, bandArea.top());
            // A handler that answers true has painted the band itself, so the usual look is left
            // out. Bands outside the window do not reach the handler.
            if (rect.right() < 0 || rect.left() > width_
                || (view_.OnCustomDrawBandHeader && view_.OnCustomDrawBandHeader(painter, view_, *band.band, rect)))
                continue;
            theme_.DrawHeader(
                painter, rect, band.band->Caption(), Qt::AlignCenter, SortOrder::None, hot == band.band, view_.Styles.BandHeader);
        }
        if (headerArea.isEmpty()) return;
        for (const GridLayout::Cell& cell : layout_.cells) {
            if (cell.part != part) continue;
            QRect rect = layout_.ToScreen(cell.header, part, scroll, width_).translated(0, headerArea.top());
            // The first header of each row also covers the indent, which has no header of its own.
            if (cell.rect.left() == 0) rect.setLeft(rect.left() - layout_.indent);
            if (rect.right() < 0 || rect.left() > width_) continue;
            if (view_.OnCustomDrawColumnHeader && view_.OnCustomDrawColumnHeader(painter, view_, *cell.item, rect)) continue;
            theme_.DrawHeader(painter, rect, cell.item->DisplayCaption(),
                ToQt(cell.item->HeaderAlignmentHorz(), cell.item->HeaderAlignmentVert()), cell.item->GetSortOrder(), hot == cell.item,
                view_.Styles.Header);
        }
    });
    // Painted last, over the full height of bands and headers, so it covers what was scrolled
    // underneath it.
    if (layout_.indicator > 0)
        theme_.DrawHeader(painter, QRect(area.left(), area.top(), layout_.indicator, area.height()), {}, Qt::AlignLeft);
}

// Lines

void GridPainter::PaintLine(QPainter& painter, const GridLine& line, const QRect& rect, const GridLine* above)
{
    // Groups, sums and records finish their own grid line and indicator and return at once.
    // Details and previews break out and get both from the code after the switch.
    switch (line.kind) {
    case GridLine::Kind::Group: return PaintGroup(painter, line, rect);
    case GridLine::Kind::GroupFooter: return PaintSums(painter, rect, &line);
    case GridLine::Kind::Record: return PaintRecord(painter, line, rect, above);
    case GridLine::Kind::Detail: painter.fillRect(rect, theme_.footer); break;
    case GridLine::Kind::Preview: {
        painter.fillRect(
            rect, !onPaper && data_.IsSelected(line.record) ? SelectionColor() : view_.Styles.Preview.Color.value_or(theme_.background));
        painter.setPen(view_.Styles.Preview.TextColor.value_or(theme_.quietText));
        // The text starts behind the indicator and the indent and moves with scroll. Its width
        // must match the one in LineHeight, or it would wrap into another number of lines than
        // there is room for.
        const QRect inside(layout_.indicator + layout_.indent + GridTheme::kMargin - scroll, rect.top() + 1,
            std::min(width_, layout_.ContentWidth()) - layout_.indicator - layout_.indent - 2 * GridTheme::kMargin, rect.height() - 3);
        theme_.DrawWrapped(painter, inside, view_.PreviewColumn()->TextOf(line.record), Qt::AlignLeft | Qt::AlignTop);
        break;
    }
    }
    if (linesAcross_) painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), theme_.gridLine);
    if (layout_.indicator > 0)
        theme_.DrawIndicator(painter, QRect(rect.left(), rect.top(), layout_.indicator, rect.height()), GridTheme::Mark::None);
}

QString GridPainter::GroupText(const GridLine& line) const
{
    // The line carries the number of its group, and its level tells which of the grouped columns
    // made it.
    const GridGroup& group = data_.Groups()[size_t(line.group)];
    const GridDataColumn* column = data_.GroupedColumns()[size_t(line.level)];
    const TfwGridColumn* item = view_.ItemOf(column);
    const QString value = data_.TextOf(data_.GroupValue(group), *column);
    // Reads like "City: Brno (12)", with the number of records in brackets and a dash for an empty
    // value.
    QString text =
        QString("%1: %2 (%3)").arg(item ? item->DisplayCaption() : column->FieldName(), value.isEmpty() ? "–" : value).arg(group.count);
    for (const auto& sum : data_.DefaultGroupSummaryItems) {
        // The other group sums stand in the group's footer, where PaintSums in turn leaves out
        // those of the row.
        if (!sum->InGroupRow) continue;
        const TfwGridColumn* summed = view_.ItemOf(sum->Column);
        text += QString("   %1: %2")
                    .arg(summed ? summed->DisplayCaption() : QString(), data_.SummaryText(*sum, data_.GroupSummary(line.group, *sum)));
    }
    return text;
}

void GridPainter::PaintGroup(QPainter& painter, const GridLine& line, const QRect& rect)
{
    const bool focused = !onPaper && line.row == focusedRow_;
    // Each level moves the row in by one kIndent. It scrolls only if no part is fixed.
    const int left = layout_.indicator + line.level * GridTheme::kIndent - (layout_.HasFixedParts() ? 0 : scroll);
    painter.fillRect(rect, theme_.background);
    const bool plain = view_.OptionsView.GroupRowStyle() == GroupRowStyle::Office; // only a line below the text
    painter.fillRect(QRect(left, rect.top(), width_ - left, rect.height()),
        focused ? SelectionColor() : view_.Styles.Group.Color.value_or(plain ? theme_.background : theme_.group));
    // plain counts as 0 or 1 here: the Office line starts one pixel higher and is two pixels high,
    // the other is one pixel at the very bottom.
    painter.fillRect(QRect(left, rect.bottom() - plain, width_ - left, 1 + plain), plain ? theme_.selection : theme_.gridLine.darker(105));
    theme_.DrawExpandButton(painter, QPoint(left + GridTheme::kIndent / 2, rect.center().y()), line.expanded);
    painter.setPen(view_.Styles.Group.TextColor.value_or(theme_.groupText));
    const int textLeft = left + GridTheme::kIndent + 2;
    theme_.DrawText(painter, QRect(textLeft, rect.top(), width_ - textLeft - GridTheme::kMargin, rect.height()), GroupText(line),
        Qt::AlignLeft | Qt::AlignVCenter, view_.Styles.Group.Bold.value_or(line.level == 0));
    // Comes last, as a scrolled row begins left of the window and has painted over this strip.
    if (layout_.indicator > 0)
        theme_.DrawIndicator(painter, QRect(rect.left(), rect.top(), layout_.indicator, rect.height()),
            focused ? GridTheme::Mark::Current : GridTheme::Mark::None);
}

void GridPainter::PaintRecord(QPainter& painter, const GridLine& line, const QRect& rect, const GridLine* above)
{
    const bool selected = !onPaper && data_.IsSelected(line.record) && (active || !view_.OptionsSelection.HideSelection());
    const bool focused = !onPaper && line.row == focusedRow_;
    const TfwStyle* style = view_.ContentStyleOf(line.record, nullptr);
    // The background is settled from weak to strong: the content colour, then that of odd rows,
    // then the record's own style, and at last the selection.
    QColor back = view_.Styles.Content.Color.value_or(theme_.background);
    if (line.row % 2 && view_.Styles.ContentOdd.Color) back = *view_.Styles.ContentOdd.Color;
    if (style && style->Color) back = *style->Color;
    // As soon as one column is not selected, the selection consists of cells. The row then keeps
    // its normal background and the selected cells are filled one by one.
    const bool byCells = std::ranges::any_of(columns_, [](const Column& column) { return !column.selected; });
    const bool marks = data_.HasMarks(); // then the focus has another look than the selection
    if ((selected || (focused && !marks)) && !byCells) back = SelectionColor();
    // The columns may end before the window does; the rest is filled with the plain background and
    // has no grid line across.
    const int right = std::min(width_, layout_.ContentWidth() - (layout_.HasFixedParts() ? 0 : scroll));
    painter.fillRect(QRect(rect.left(), rect.top(), right - rect.left(), rect.height()), back);
    if (right < width_) painter.fillRect(QRect(right, rect.top(), width_ - right, rect.height()), theme_.background);
    const int bottom = rect.bottom();
    // Measuring wrapped text for every cell is needed only when the line is higher than the plain
    // record.
    const bool extraHeight = rect.height() != layout_.recordHeight;
    const std::vector<int> grown = extraHeight ? GrownLines(line.record) : std::vector<int>();
    ForParts(painter, rect, [&](GridLayout::Part part) {
        for (size_t i = 0; i < layout_.cells.size(); ++i) {
            const GridLayout::Cell& cell = layout_.cells[i];
            if (cell.part != part) continue;
            QRect place = layout_.ToScreen(Grown(cell.rect, grown), part, scroll, width_).translated(0, rect.top());
            if (place.right() < 0 || place.left() >= width_) continue;
            // Cells in the last text line reach down to the end of the record, so no uncoloured
            // strip remains below them.
            if (extraHeight && cell.rect.bottom() + 1 == layout_.recordHeight) place.setBottom(bottom);
            // Only the record directly above is compared. The first line of a run paints the
            // value, the following ones leave it out.
            const bool merged = columns_[i].merging && above
                && Variant::Compare(data_.Value(line.record, cell.item->Data()), data_.Value(above->record, cell.item->Data())) == 0;
            // Removes the line that the record above drew at its bottom, so the merged cells have
            // no border between them.
            if (merged)
                painter.fillRect(QRect(place.left(), place.top() - 1, place.width(), 1), back);
            else {
                if (byCells && selected && columns_[i].selected) painter.fillRect(place, SelectionColor());
                PaintCell(painter, cell, columns_[i], line, place);
            }
            if (linesDown_) painter.fillRect(QRect(place.right(), place.top(), 1, place.height()), theme_.gridLine);
            // Only borders between the text lines inside a record; the one at its end is drawn
            // once for the whole width after the cells.
            if (linesAcross_ && place.bottom() < bottom)
                painter.fillRect(QRect(place.left(), place.bottom(), place.width(), 1), theme_.gridLine);
        }
    });
    const bool severalLines = layout_.recordHeight > theme_.rowHeight; // then the end of a record must stand out
    if (linesAcross_)
        painter.fillRect(
            QRect(layout_.indicator, bottom, right - layout_.indicator, 1), severalLines ? theme_.gridLine.darker(112) : theme_.gridLine);
    // With marked records the fill shows the selection alone, so the focused record is told apart
    // by this frame.
    if (focused && marks && active) {
        painter.setPen(theme_.accent);
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(QRect(layout_.indicator, rect.top(), right - layout_.indicator - 1, rect.height() - 2));
    }
    if (data_.HasDetails) {
        // The button stands in the middle of the last indent step, the one that the layout adds
        // for details. Its height follows the plain record, so it stays beside the first lines
        // when the record grows.
        const int middle = layout_.indicator + layout_.indent - GridTheme::kIndent / 2 - (layout_.HasFixedParts() ? 0 : scroll);
        theme_.DrawExpandButton(painter, QPoint(middle, rect.top() + layout_.recordHeight / 2), data_.IsDetailShown(line.record));
    }
    if (layout_.indicator == 0) return;
    using Mark = GridTheme::Mark;
    // The order matters: a record being inserted shows New even if it counts as being edited as
    // well.
    const Mark mark = !focused ? Mark::None : data_.IsInserting() ? Mark::New : data_.IsEditing() ? Mark::Edited : Mark::Current;
    theme_.DrawIndicator(painter, QRect(rect.left(), rect.top(), layout_.indicator, rect.height()), mark);
}

void GridPainter::PaintCell(QPainter& painter, const GridLayout::Cell& cell, const Column& column, const GridLine& line, const QRect& rect)
{
    GridCell place{cell.item, line.record, rect, false, false};
    place.selected = !onPaper && column.selected && data_.IsSelected(line.record);
    place.focused =
        !onPaper && line.row == focusedRow_ && view_.OptionsSelection.CellSelect() && view_.Controller.FocusedItem() == cell.item;
    // A handler that answers true replaces the whole cell, including the tree button, the edit
    // button and the value.
    if (view_.OnCustomDrawCell && view_.OnCustomDrawCell(painter, view_, place)) return;
    const TfwStyle* style = view_.ContentStyleOf(line.record, cell.item);
    if (place.focused && active) {
        painter.fillRect(rect, theme_.background);
        painter.setPen(theme_.accent);
        painter.setBrush(Qt::NoBrush);
        // Two pixels less, because drawRect with a thin pen reaches one pixel further than its
        // rectangle; the grid lines at the right and the bottom stay visible.
        painter.drawRect(rect.adjusted(0, 0, -2, -2));
    } else if (style && style->Color && !place.selected) {
        // Skipped for selected cells, where it would cover the selection colour.
        painter.fillRect(rect, *style->Color);
    }
    QRect inside = rect;
    // Only the first cell of the record's first text line shows the tree. A record of level 0 is
    // moved in by one kIndent less the margin, one of level 2 by three.
    if (data_.IsTree() && cell.rect.left() == 0 && cell.rect.top() == 0) {
        inside.setLeft(rect.left() + (line.level + 1) * GridTheme::kIndent - GridTheme::kMargin);
        if (line.hasChildren)
            theme_.DrawExpandButton(painter,
                QPoint(inside.left() - GridTheme::kIndent / 2 + GridTheme::kMargin, rect.top() + theme_.rowHeight / 2), line.expanded);
        if (view_.OnGetNodeImage) {
            const QRect place(inside.left() + GridTheme::kMargin / 2, rect.top(), GridTheme::kIndent - 2, theme_.rowHeight);
            view_.OnGetNodeImage(line.record).paint(&painter, place.adjusted(0, 1, 0, -2));
            // The image takes up one more step, and the value begins behind it.
            inside.setLeft(inside.left() + GridTheme::kIndent);
        }
    }
    const ShowEditButtons own = cell.item->Options.ShowEditButtons(),
                          buttons = own == ShowEditButtons::Default ? view_.OptionsView.ShowEditButtons() : own;
    const bool showsButton =
        buttons == ShowEditButtons::Always || (buttons == ShowEditButtons::ForFocusedRecord && line.row == focusedRow_);
    // The handler for a single record's properties is asked only when a button may appear;
    // otherwise the properties common to the column do.
    const EditProperties& editor = showsButton && cell.item->OnGetProperties ? cell.item->PropertiesOf(line.record) : *column.properties;
    // No button on paper, for an editor without buttons, or where the value can be neither edited
    // nor opened to read. The cell must also be wider than three steps, so that enough is left for
    // the value.
    if (showsButton && !onPaper && !editor.Buttons().empty() && (cell.item->CanEdit() || editor.OpensToRead())
        && inside.width() > 3 * GridTheme::kIndent) {
        inside.setRight(inside.right() - GridTheme::kIndent + GridTheme::kMargin);
        // The first button alone decides the look: an ellipsis or the arrow.
        if (editor.Buttons().front().kind == EditButton::Kind::Ellipsis)
            theme_.DrawText(
                painter, QRect(inside.right(), rect.top(), GridTheme::kIndent - 2, rect.height()), QStringLiteral("…"), Qt::AlignCenter);
        else
            theme_.DrawExpandButton(painter, QPoint(inside.right() + GridTheme::kIndent / 2 - 2, rect.center().y()), true);
    }
    PaintValue(painter, place, column, inside, style);
}

void GridPainter::PaintValue(QPainter& painter, const GridCell& cell, const Column& column, const QRect& rect, const TfwStyle* style)
{
    EditProperties& properties = cell.item->OnGetProperties ? cell.item->PropertiesOf(cell.record) : *column.properties;
    const Variant value = data_.Value(cell.record, cell.item->Data());
    const QColor ink = style && style->TextColor ? *style->TextColor : view_.Styles.Content.TextColor.value_or(theme_.text);
    // For the column's common properties the answer was stored by the constructor; only properties
    // of a single record are asked again.
    if (&properties == column.properties ? column.paintsItself : properties.PaintsItself()) {
        properties.Paint(painter, rect.adjusted(0, 0, -1, -1), value, {ink, column.field, !cell.item->CanEdit()});
        return;
    }
    if (value.IsNull() && !column.field) return;
    const QString text = properties.DisplayText(value, {column.field});
    if (text.isEmpty()) return;
    const QRect inside = rect.adjusted(GridTheme::kMargin, 0, -GridTheme::kMargin, -1);
    const bool isBold = style && style->Bold.value_or(false);
    // Marks the letters typed so far in a search, in the focused record only and only if its text
    // begins with them. It is painted before the text, so the letters stand on top.
    if (!onPaper && data_.SearchColumn() == &cell.item->Data() && cell.record == data_.FocusedRecord()
        && StartsWithText(text, data_.SearchText())) {
        // A right-aligned text of 60 in a room of 100 begins at 40, so the mark must begin there
        // too. A text wider than the room gives 0.
        const int left = column.alignment & Qt::AlignRight ? std::max(0, inside.width() - theme_.TextWidth(text, isBold)) : 0;
        const int width = std::min(inside.width() - left, theme_.TextWidth(text.left(data_.SearchText().size()), isBold));
        painter.fillRect(QRect(inside.left() + left, rect.top() + 2, width, theme_.rowHeight - 5), theme_.found);
    }
    painter.setPen(ink);
    // Numbers and dates never break: half an amount would read as another one.
    const bool wraps = value.GetType() == Variant::Type::Text && rect.height() > theme_.rowHeight
        && (theme_.TextWidth(text, isBold) > inside.width() || text.contains('\n'));
    Qt::Alignment alignment = column.alignment;
    if (rect.height() > theme_.rowHeight) {
        // In a cell of more than one line the vertical alignment comes from the column's
        // properties, while the horizontal one stays.
        alignment = (alignment & Qt::AlignHorizontal_Mask) | ToQt(column.properties->AlignmentVert());
    }
    const QRect below = rect.height() > theme_.rowHeight ? inside.adjusted(0, 2, 0, -2) : inside;
    if (wraps)
        theme_.DrawWrapped(painter, below, text, alignment, isBold);
    else
        theme_.DrawText(painter, below, text, alignment, isBold,
            view_.OptionsView.CellEndEllipsis() || value.GetType() != Variant::Type::Text); // a cut amount must show that it is one
}

// Sums

// A sum is often wider than the values above it: it may use the room to its left, up to the next sum.
int GridPainter::SumOverhang(
    const GridLayout::Cell& cell, const std::vector<std::unique_ptr<TfwGridTableSummaryItem>>& items, int missing) const
{
    // Without another sum to the left, the room reaches to the first column. Only sums in the same
    // part and text line limit it: if the cell begins at 300 and the nearest other one ends at
    // 199, 100 pixels are free. Of a missing 130 it then gives 100, and of a negative one 0.
    int room = cell.rect.left();
    for (const auto& item : items) {
        const GridLayout::Cell* other = layout_.Find(view_.ItemOf(item->Column));
        if (other && other->part == cell.part && other->rect.top() == cell.rect.top() && other->rect.right() < cell.rect.left())
            room = std::min(room, cell.rect.left() - other->rect.right() - 1);
    }
    return std::clamp(missing, 0, room);
}

void GridPainter::PaintSums(QPainter& painter, const QRect& rect, const GridLine* group)
{
    painter.fillRect(rect, view_.Styles.Footer.Color.value_or(theme_.footer));
    // Without a group the line is the footer of the whole view, with its own sums.
    const auto& items = group ? data_.DefaultGroupSummaryItems : data_.FooterSummaryItems;
    ForParts(painter, rect, [&](GridLayout::Part part) {
        for (const auto& item : items) {
            const TfwGridColumn* column = view_.ItemOf(item->Column);
            const GridLayout::Cell* cell = layout_.Find(column);
            // Leaves out sums whose column is not in the layout, those of another part, and group
            // sums that already stand in the group row.
            if (!cell || cell->part != part || (group && item->InGroupRow)) continue;
            const QString text = data_.SummaryText(*item, group ? data_.GroupSummary(group->group, *item) : data_.FooterValue(*item));
            QRect place = layout_.ToScreen(cell->rect, part, scroll, width_)
                              .translated(0, rect.top() + 1)
                              .adjusted(GridTheme::kMargin, 0, -GridTheme::kMargin, 0);
            // Only right-aligned sums may grow to the left. What is missing is the width of the
            // text less that of its place, and it is negative when the text fits.
            if (column->FooterAlignmentHorz() == HeaderAlign::Right)
                place.setLeft(place.left() - SumOverhang(*cell, items, theme_.TextWidth(text, !group) - place.width()));
            painter.setPen(view_.Styles.Footer.TextColor.value_or(theme_.text));
            theme_.DrawText(painter, place, text, ToQt(column->FooterAlignmentHorz()), !group);
        }
    });
    // The view's footer is set off from the records above it by a line at its top, a group's
    // footer from what follows by one at its bottom.
    painter.fillRect(
        QRect(rect.left(), group ? rect.bottom() : rect.top(), rect.width(), 1), group ? theme_.gridLine.darker(105) : theme_.line);
    if (layout_.indicator > 0)
        theme_.DrawIndicator(painter, QRect(rect.left(), rect.top(), layout_.indicator, rect.height()), GridTheme::Mark::None);
}

void GridPainter::PaintFooter(QPainter& painter, const QRect& area) { PaintSums(painter, area, nullptr); }

// Cards

std::vector<GridPainter::CardRow> GridPainter::CardRows(int record) const
{
    // Places are relative to the card's upper left corner. CardHeight and PaintCard both call
    // this, so the height always fits the rows that are painted.
    std::vector<CardRow> rows;
    const int captions = layout_.cardCaptions, width = layout_.cardWidth - captions - GridTheme::kMargin;
    const bool closed = view_.OptionsCustomize.CardExpanding() && !view_.IsCardExpanded(record);
    int y = GridTheme::kMargin;
    // A closed card stops after the first row that was really added. If empty rows are left out,
    // that is the first one with a value.
    for (size_t i = 0; i < cardRows_.size() && !(closed && !rows.empty()); ++i) {
        const TfwGridColumn& item = *cardRows_[i];
        const Variant& value = data_.Value(record, item.Data());
        if (!view_.OptionsView.EmptyRows() && value.IsEmpty()) continue;
        int height = theme_.rowHeight;
        if (view_.OptionsView.CellAutoHeight() && value.GetType() == Variant::Type::Text)
            height = std::max(height,
                theme_.WrappedHeight(item.TextOf(record), width - 2 * GridTheme::kMargin, view_.OptionsView.CellTextMaxLineCount()) + 5);
        // The index is kept, because once rows are left out their position no longer tells which
        // column they belong to.
        rows.push_back(
            {i, QRect(2 * GridTheme::kMargin, y, captions - 3 * GridTheme::kMargin, theme_.rowHeight), QRect(captions, y, width, height)});
        y += height;
    }
    // The button stands in the first row and takes its room from the caption or the value,
    // depending on its side.
    if (const QRect button = ExpandButton(QRect(0, 0, layout_.cardWidth, y)); !button.isEmpty() && !rows.empty()) {
        if (button.left() < captions)
            rows.front().caption.setLeft(button.right() + 1);
        else
            rows.front().value.setRight(button.left() - 1);
    }
    return rows;
}

int GridPainter::CardHeight(int record) const
{
    const std::vector<CardRow> rows = CardRows(record);
    // Two rows of 20 give 40 and a margin above and below. A card without rows is as high as one
    // with a single plain row.
    return (rows.empty() ? theme_.rowHeight + GridTheme::kMargin : rows.back().value.bottom() + 1) + GridTheme::kMargin;
}

QRect GridPainter::ExpandButton(const QRect& card) const
{
    const CardButton side = view_.OptionsView.CardExpandButtonAlignment();
    // An empty rectangle means there is no button, which callers test with isEmpty.
    if (!view_.OptionsCustomize.CardExpanding() || side == CardButton::None || onPaper) return {};
    const int left = side == CardButton::Left ? card.left() + 1 : card.right() - GridTheme::kIndent;
    return {left, card.top() + GridTheme::kMargin, GridTheme::kIndent, theme_.rowHeight};
}

void GridPainter::PaintCard(QPainter& painter, int record, const QRect& rect)
{
    const bool selected = !onPaper && data_.IsSelected(record);
    const bool focused = !onPaper && record == data_.FocusedRecord();
    const TfwStyle* style = view_.ContentStyleOf(record, nullptr);
    // Unlike in a record line, the selection goes before the record's style in one step, and it
    // fills the whole card.
    painter.fillRect(rect,
        selected                    ? SelectionColor()
            : style && style->Color ? *style->Color
                                    : view_.Styles.Content.Color.value_or(theme_.background));
    painter.setPen(focused && active ? theme_.accent : theme_.line);
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(rect.adjusted(0, 0, -1, -1));
    if (const QRect button = ExpandButton(rect); !button.isEmpty())
        theme_.DrawExpandButton(painter, button.center(), view_.IsCardExpanded(record));
    for (const CardRow& place : CardRows(record)) {
        TfwGridColumn& row = *cardRows_[place.index];
        painter.setPen(theme_.quietText);
        theme_.DrawText(painter, place.caption.translated(rect.topLeft()), row.DisplayCaption(), Qt::AlignLeft | Qt::AlignVCenter);
        GridCell cell{&row, record, place.value.translated(rect.topLeft()), selected, false};
        cell.focused = focused && view_.OptionsSelection.CellSelect() && view_.Controller.FocusedItem() == &row;
        // A handler that answers true replaces the value only; the caption beside it is painted
        // already.
        if (view_.OnCustomDrawCell && view_.OnCustomDrawCell(painter, view_, cell)) continue;
        const TfwStyle* own = view_.ContentStyleOf(record, &row);
        if (cell.focused && active) {
            painter.fillRect(cell.rect, theme_.background);
            painter.setPen(theme_.accent);
            painter.drawRect(cell.rect.adjusted(0, 0, -1, -1));
        } else if (own && own->Color && !selected) {
            painter.fillRect(cell.rect, *own->Color);
        }
        // A copy, because the alignment is changed for the card alone and columns_ must keep its
        // own for the next card.
        Column column = columns_[place.index];
        const bool isAmount = dynamic_cast<const NumberProperties*>(column.properties); // they stand below each other
        // Text moves to the left, next to its caption. Amounts keep their alignment, and
        // properties that paint themselves are left as they are.
        if (!column.paintsItself && !isAmount) column.alignment = Qt::AlignLeft | Qt::AlignVCenter;
        PaintValue(painter, cell, column, cell.rect, own);
    }
}
