/*
 * Shows a pivot in a scroll area and turns mouse and keys into changes of its data and fields.
 * Painting and hit tests ask Painter for a fresh layout, so they agree on where things are. A
 * press notes the field or edge under it, moves turn that into a drag or a new width, and the
 * release drops the field or switches its sort order. Changes in Data come back through OnChange,
 * which forgets the noted fields and lets Settle fit scroll bars and selection and repaint.
 * Handlers therefore keep their own copy of a field they change.
 */
#include "controls/pivot_grid.h"
#include "controls/look.h"
#include "controls/roomy_rows.h"
#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QKeyEvent>
#include <QListWidget>
#include <QMouseEvent>
#include <QScrollBar>
#include <QVBoxLayout>
#include <algorithm>

namespace {
using PivotHit = TfwDBPivotGrid::Hit::Area;

QListWidgetItem* AddCheck(QListWidget& list, const QString& text, bool checked)
{
    auto* item = new QListWidgetItem(text, &list);
    item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
    item->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
    return item;
}

// Ticked values are shown. Closing it takes the choice over, Escape gives it up.
class PivotFilter : public QFrame {
public:
    // Row 0 stands for all values and the values follow from row 1, which is why the loops over
    // values start at 1. The field is held weakly, as it may be deleted while the popup is open.
    PivotFilter(TfwPivotField& field, const QStringList& values, QWidget* parent)
        : QFrame(parent, Qt::Popup)
        , field_(&field)
        , list_(new QListWidget(this))
    {
        setAttribute(Qt::WA_DeleteOnClose);
        setFrameStyle(QFrame::Box | QFrame::Plain);
        auto* column = new QVBoxLayout(this);
        column->setContentsMargins(1, 1, 1, 1);
        column->addWidget(list_);
        list_->setFrameShape(QFrame::NoFrame);
        list_->setItemDelegate(new RoomyRows(list_));
        AddCheck(*list_, "(vše)", field.HiddenValues().isEmpty());
        for (const QString& value : values) AddCheck(*list_, value, !field.HiddenValues().contains(value));
        connect(list_, &QListWidget::itemChanged, this, [this](QListWidgetItem* item) {
            // Setting a tick emits itemChanged again; without the blocker row 0 and the values
            // would keep setting each other. Unticking one value of three makes Hidden return it,
            // so row 0 loses its tick while the other two keep theirs.
            const QSignalBlocker quiet(list_);
            if (item == list_->item(0))
                for (int i = 1; i < list_->count(); ++i) list_->item(i)->setCheckState(item->checkState());
            else
                list_->item(0)->setCheckState(Hidden().isEmpty() ? Qt::Checked : Qt::Unchecked);
        });
        resize(200, std::min(320, (fontMetrics().height() + kRowRoom) * int(values.size() + 1) + 6));
        setFocusProxy(list_);
        list_->setCurrentRow(0);
    }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        // Set before close, because closeEvent reads it to decide whether the choice is kept.
        cancelled_ = event->key() == Qt::Key_Escape;
        if (cancelled_ || event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) close();
    }
    // The choice is written once, here, whether Enter or a click outside closes the popup, so the
    // pivot is not refreshed at each tick.
    void closeEvent(QCloseEvent*) override
    {
        if (!cancelled_ && field_) field_->HiddenValues = Hidden();
    }

private:
    QStringList Hidden() const
    {
        QStringList hidden;
        for (int i = 1; i < list_->count(); ++i)
            if (list_->item(i)->checkState() != Qt::Checked) hidden.push_back(list_->item(i)->text());
        return hidden;
    }
    QPointer<TfwPivotField> field_;
    QListWidget* list_;
    bool cancelled_ = false;
};
}

std::function<void(TfwDBPivotGrid&, TfwPivotField&, const QPoint&)> TfwDBPivotGrid::PopupMenu;

TfwDBPivotGrid::TfwDBPivotGrid(QWidget* parent)
    : QAbstractScrollArea(parent)
    , theme_(font())
{
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    Data.OnChange = [this] {
        pressed_ = sized_ = nullptr; // the field may be gone
        Settle();
    };
}

// The handler captures this, so it is taken away before the members go; a late change would
// otherwise call into a half destroyed widget.
TfwDBPivotGrid::~TfwDBPivotGrid() { Data.OnChange = {}; }

PivotPainter TfwDBPivotGrid::Painter() const
{
    // The scroll bars count rows and columns, not pixels: their values are the first row and
    // column to draw.
    return {Data, theme_, viewport()->rect(), verticalScrollBar()->value(), horizontalScrollBar()->value()};
}

void TfwDBPivotGrid::Settle()
{
    const PivotPainter painter = Painter();
    const int rows = int(Data.Rows().lines.size()), columns = int(Data.Columns().lines.size());
    verticalScrollBar()->setRange(0, std::max(0, rows - painter.shownRows));
    verticalScrollBar()->setPageStep(std::max(1, painter.shownRows));
    int last = columns;
    // Walks back from the last column until the widths no longer fit, which leaves last at the
    // first column too many. With five columns of 100 and room for 250, the widths reach 300 at
    // column 2, so the furthest start is last + 1 = 3. If the last column alone is wider than the
    // view, last + 1 is 5, which is cut to 4.
    for (int width = 0; last > 0 && width <= painter.cells.width(); --last) width += painter.ColumnWidth(last - 1);
    int all = 0;
    for (int column = 0; column < columns && all <= painter.cells.width(); ++column) all += painter.ColumnWidth(column);
    horizontalScrollBar()->setRange(0, all <= painter.cells.width() ? 0 : std::min(last + 1, columns - 1));
    horizontalScrollBar()->setPageStep(std::max(1, painter.shownColumns));
    // With no rows or columns the place becomes 0, though there is no such line; whoever reads a
    // cell by the selection has to test for empty data first.
    const auto keepIn = [](int& place, int count) { place = std::clamp(place, 0, std::max(0, count - 1)); };
    keepIn(selection_.row, rows), keepIn(selection_.lastRow, rows);
    keepIn(selection_.column, columns), keepIn(selection_.lastColumn, columns);
    viewport()->update();
}

void TfwDBPivotGrid::changeEvent(QEvent* event)
{
    QAbstractScrollArea::changeEvent(event);
    if (event->type() != QEvent::FontChange) return;
    theme_ = GridTheme(font());
    Settle();
}

void TfwDBPivotGrid::paintEvent(QPaintEvent*)
{
    QPainter painter(viewport());
    const PivotPainter pivot = Painter();
    pivot.Paint(painter, hasFocus() ? &selection_ : nullptr, dragging_ ? pressed_ : nullptr);
    if (!dragging_) return;
    const auto [area, index] = DropPlace(at_);
    if (index < 0) return;
    // The bar starts at the left of the area and moves behind each of the first index chips, so
    // index 2 puts it right of the second one.
    int x = pivot.areas[int(area)].left() + 2, y = pivot.areas[int(area)].top() + 4, seen = 0;
    for (const PivotPainter::Chip& chip : pivot.chips) {
        if (chip.field->Area() != area || seen++ >= index) continue;
        x = chip.rect.right() + 1;
        y = chip.rect.top();
    }
    painter.fillRect(QRect(x, y, 3, theme_.headerHeight), theme_.accent);
}

// Where things are

TfwDBPivotGrid::Hit TfwDBPivotGrid::HitTest(const QPoint& point) const
{
    // The order of the tests matters: chips lie within the field areas, so testing the areas first
    // would never find a field. Cells and headings are tried once both have failed.
    const PivotPainter painter = Painter();
    Hit hit;
    for (const PivotPainter::Chip& chip : painter.chips) {
        if (!chip.rect.contains(point)) continue;
        hit.field = chip.field;
        hit.fieldArea = chip.field->Area();
        const bool filters = Data.OptionsCustomize.Filtering() && hit.fieldArea != PivotArea::Data;
        hit.area = filters && PivotPainter::FilterButton(chip.rect).contains(point) ? PivotHit::FilterButton : PivotHit::Field;
        return hit;
    }
    for (int area = 0; area < 4; ++area)
        if (painter.areas[area].contains(point)) {
            hit.area = PivotHit::FieldArea;
            hit.fieldArea = PivotArea(area);
            return hit;
        }
    hit.row = painter.RowAt(point.y());
    // Left of the cells the column is -1, so a point beside a row is looked up among the row
    // headings and not taken for a cell.
    hit.column = point.x() >= painter.cells.left() ? painter.ColumnAt(point.x()) : -1;
    if (hit.row >= 0 && hit.column >= 0) {
        hit.area = PivotHit::Cell;
    } else if (hit.row >= 0 && (hit.heading = painter.HeadingAt(true, point))) {
        hit.area = PivotHit::RowHeading;
    } else if (point.y() < painter.cells.top() && (hit.heading = painter.HeadingAt(false, point))) {
        constexpr int kEdge = 3;
        // The last pixels of a column are its edge: with its right side at 140 these are 137 to
        // 140. Where sizing is off they act as part of the heading.
        const bool atEdge = hit.column >= 0 && painter.ColumnRect(hit.column).right() - point.x() <= kEdge;
        hit.area = atEdge && Data.OptionsCustomize.Sizing() ? PivotHit::ColumnEdge : PivotHit::ColumnHeading;
    }
    return hit;
}

QRect TfwDBPivotGrid::FieldRect(const TfwPivotField& field) const
{
    for (const PivotPainter::Chip& chip : Painter().chips)
        if (chip.field == &field) return chip.rect;
    return {};
}

QRect TfwDBPivotGrid::CellRect(int row, int column) const
{
    const PivotPainter painter = Painter();
    return painter.CellRect(row, column).intersected(painter.cells);
}

// Moving fields

std::pair<PivotArea, int> TfwDBPivotGrid::DropPlace(const QPoint& point) const
{
    // Counts the chips of the area that the pointer has passed, by their middle or by their lower
    // edge: in one row with middles at 50, 150 and 250, x = 160 gives 2. An area that the field
    // does not allow is skipped, and -1 says that there is no place. pressed_ must be set.
    const PivotPainter painter = Painter();
    for (int area = 0; area < 4; ++area) {
        if (!painter.areas[area].contains(point) || !pressed_->AllowedAreas[area]) continue;
        int index = 0;
        for (const PivotPainter::Chip& chip : painter.chips)
            if (int(chip.field->Area()) == area && (point.x() > chip.rect.center().x() || point.y() > chip.rect.bottom())) ++index;
        return {PivotArea(area), index};
    }
    return {PivotArea::Filter, -1};
}

void TfwDBPivotGrid::Drop(const QPoint& point)
{
    TfwPivotField& field = *pressed_;
    const auto [area, shown] = DropPlace(point);
    Data.BeginUpdate();
    if (shown >= 0) {
        // The place among the shown fields, counted with the hidden ones between them.
        const std::vector<TfwPivotField*> fields = Data.FieldsIn(area);
        // With A, h, B, C in the area and h hidden, dropping A before C gives shown 2 and so C's
        // index 3. MoveField takes A out before it counts, so a field from further left in the
        // same area needs one less: 2, which gives h, B, A, C. Behind the last shown field
        // FieldCount is used, which MoveField cuts to the end of the list.
        int index = shown < int(fields.size()) ? fields[size_t(shown)]->AreaIndex() : Data.FieldCount();
        if (field.Area() == area && field.AreaIndex() < index) --index;
        field.SetArea(area);
        field.SetAreaIndex(index);
    } else if (!viewport()->rect().contains(point) && Data.OptionsCustomize.Hiding()) {
        // Only a drop outside the grid hides the field; inside it, a drop on no allowed area
        // changes nothing.
        field.Visible = false;
    }
    Data.EndUpdate();
}

// Mouse and keys

void TfwDBPivotGrid::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton) return;
    const Hit hit = HitTest(event->pos());
    from_ = at_ = event->pos();
    pressed_ = sized_ = nullptr;
    switch (hit.area) {
    case PivotHit::Field: pressed_ = hit.field; break;
    case PivotHit::FilterButton: ShowFilter(*hit.field); break;
    case PivotHit::Cell:
        MoveTo(hit.row, hit.column, (event->modifiers() & Qt::ShiftModifier) && Data.OptionsSelection.MultiSelect());
        break;
    case PivotHit::ColumnEdge:
        if (!Data.Rows().lines.empty()) sized_ = Data.DataFieldAt(0, hit.column);
        // Moves compute the width from this one and the pressed point, not from the last move, so
        // small steps do not add up their rounding.
        sizedFrom_ = sized_ ? sized_->Width() : 0;
        break;
    case PivotHit::RowHeading:
    case PivotHit::ColumnHeading:
        if (hit.heading->canExpand) Data.SetExpanded(hit.area == PivotHit::RowHeading, hit.heading->node, !hit.heading->expanded);
        break;
    default: break;
    }
}

void TfwDBPivotGrid::mouseMoveEvent(QMouseEvent* event)
{
    at_ = event->pos();
    if (sized_) {
        TfwPivotField* field = sized_;
        // The width stops at 20: from 110, a change of -100 gives 20 and not 10.
        field->Width = std::max(20, sizedFrom_ + theme_.Kept(at_.x() - from_.x()));
        sized_ = field; // the change forgot it
    } else if (pressed_ && Data.OptionsCustomize.Moving()
        && (dragging_ || (at_ - from_).manhattanLength() >= QApplication::startDragDistance())) {
        // Once begun, a drag goes on even if the pointer returns to its start; until then a small
        // move still counts as a click.
        dragging_ = true;
        viewport()->update();
    } else if ((event->buttons() & Qt::LeftButton) && Data.OptionsSelection.MultiSelect()) {
        const Hit hit = HitTest(at_);
        if (hit.area == PivotHit::Cell) MoveTo(hit.row, hit.column, true);
    } else {
        viewport()->setCursor(HitTest(at_).area == PivotHit::ColumnEdge ? Qt::SplitHCursor : Qt::ArrowCursor);
    }
}

void TfwDBPivotGrid::mouseReleaseEvent(QMouseEvent* event)
{
    TfwPivotField* field = pressed_;
    // Reads and clears dragging_ in one step: a release after a drag drops the field, and one
    // without a drag goes on to the sorting below.
    if (event->button() == Qt::LeftButton && field && std::exchange(dragging_, false)) {
        Drop(event->pos());
    } else if (event->button() == Qt::LeftButton && field && field->Area() != PivotArea::Data && Data.OptionsCustomize.Sorting()) {
        field->SortOrder = field->SortOrder() == SortOrder::Ascending ? SortOrder::Descending : SortOrder::Ascending;
    }
    pressed_ = sized_ = nullptr;
    viewport()->update();
    // A handler set here takes the place of the popup menu below.
    if (OnMouseUp) return OnMouseUp(*this, *event);
    if (event->button() != Qt::RightButton || event->modifiers() != Qt::NoModifier || !PopupMenu) return;
    if (TfwPivotField* const hit = HitTest(event->pos()).field) PopupMenu(*this, *hit, event->globalPosition().toPoint());
}

// By key over the field whose values are focused, else over the first; the mouse opens it when it is released.
void TfwDBPivotGrid::contextMenuEvent(QContextMenuEvent* event)
{
    if (event->reason() != QContextMenuEvent::Keyboard) return event->ignore();
    if (!PopupMenu || Data.FieldCount() == 0) return;
    const bool empty = Data.Rows().lines.empty() || Data.Columns().lines.empty();
    // Asked only when there are lines on both sides, since the selection is 0, 0 even without
    // data. Where no field comes back, the menu opens for the first field.
    TfwPivotField* const shown = empty ? nullptr : Data.DataFieldAt(selection_.lastRow, selection_.lastColumn);
    TfwPivotField& field = shown ? *shown : Data.Fields(0);
    const QRect place = shown ? CellRect(selection_.lastRow, selection_.lastColumn) : FieldRect(field);
    PopupMenu(*this, field, viewport()->mapToGlobal(place.bottomLeft()));
}

// The row and column may lie outside the data, as they are clamped here; keys can simply add,
// subtract or pass a huge number for the end. The selection's row and column are the fixed corner,
// lastRow and lastColumn the moving one.
void TfwDBPivotGrid::MoveTo(int row, int column, bool extends)
{
    selection_.lastRow = std::clamp(row, 0, std::max(0, int(Data.Rows().lines.size()) - 1));
    selection_.lastColumn = std::clamp(column, 0, std::max(0, int(Data.Columns().lines.size()) - 1));
    if (!extends) {
        selection_.row = selection_.lastRow;
        selection_.column = selection_.lastColumn;
    }
    const PivotPainter painter = Painter();
    QScrollBar &rows = *verticalScrollBar(), &columns = *horizontalScrollBar();
    if (selection_.lastRow < rows.value()) rows.setValue(selection_.lastRow);
    // Scrolls just far enough: with 20 rows shown from row 10, row 30 sets the bar to 11, which
    // makes it the last one shown.
    if (selection_.lastRow >= rows.value() + painter.shownRows) rows.setValue(selection_.lastRow - painter.shownRows + 1);
    if (selection_.lastColumn < columns.value()) columns.setValue(selection_.lastColumn);
    if (selection_.lastColumn >= columns.value() + painter.shownColumns)
        columns.setValue(selection_.lastColumn - std::max(1, painter.shownColumns) + 1);
    viewport()->update();
}

void TfwDBPivotGrid::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy)) return CopySelection();
    const int page = verticalScrollBar()->pageStep(), end = 1 << 30;
    int row = selection_.lastRow, column = selection_.lastColumn;
    const bool toEnds = event->modifiers() & Qt::ControlModifier;
    switch (event->key()) {
    case Qt::Key_Up: --row; break;
    case Qt::Key_Down: ++row; break;
    case Qt::Key_Left: --column; break;
    case Qt::Key_Right: ++column; break;
    case Qt::Key_PageUp: row -= page; break;
    case Qt::Key_PageDown: row += page; break;
    case Qt::Key_Home: toEnds ? row = 0 : column = 0; break;
    case Qt::Key_End: toEnds ? row = end : column = end; break;
    default: return event->ignore();
    }
    MoveTo(row, column, (event->modifiers() & Qt::ShiftModifier) && Data.OptionsSelection.MultiSelect());
}

void TfwDBPivotGrid::CopySelection() const
{
    const auto [row, lastRow] = std::minmax(selection_.row, selection_.lastRow);
    const auto [column, lastColumn] = std::minmax(selection_.column, selection_.lastColumn);
    const auto headings = [](const TfwPivotData::Side& side, int line) {
        QStringList texts;
        for (const auto& level : side.headings)
            for (const TfwPivotData::Heading& heading : level)
                if (line >= heading.first && line < heading.first + heading.count) texts.push_back(heading.text);
        return texts.join(" / ");
    };
    // The first line begins with an empty cell, which stands over the row headings and keeps the
    // pasted columns in line.
    QStringList lines, cells{QString()};
    if (Data.Rows().lines.empty() || Data.Columns().lines.empty()) return;
    for (int c = column; c <= lastColumn; ++c) cells.push_back(headings(Data.Columns(), c));
    lines.push_back(cells.join('\t'));
    for (int r = row; r <= lastRow; ++r) {
        cells = {headings(Data.Rows(), r)};
        for (int c = column; c <= lastColumn; ++c) cells.push_back(Data.Text(r, c));
        lines.push_back(cells.join('\t'));
    }
    QApplication::clipboard()->setText(lines.join('\n'));
}

// Without a given field, the data fields and row fields in use are fitted; column and filter
// fields are not measured. A data field gets its widest text over the columns that show it, within
// the first kMostRows rows.
void TfwDBPivotGrid::ApplyBestFit(TfwPivotField* only)
{
    constexpr int kMargins = 2 * GridTheme::kMargin + 4, kMostRows = 1000;
    Data.BeginUpdate();
    const auto fit = [&](TfwPivotField* field, int width) {
        if (field && (!only || field == only)) field->Width = theme_.Kept(width + kMargins);
    };
    QHash<TfwPivotField*, int> widths;
    const int rows = std::min(int(Data.Rows().lines.size()), kMostRows);
    for (int column = 0; column < int(Data.Columns().lines.size()); ++column)
        for (int row = 0; row < rows; ++row) {
            int& width = widths[Data.DataFieldAt(row, column)];
            width = std::max(width, theme_.TextWidth(Data.Text(row, column), true));
        }
    // A copy, since setting a width notifies the data, and the headings must stay as they are
    // while the loops read them.
    const TfwPivotData::Side side = Data.Rows();
    for (auto width = widths.cbegin(); width != widths.cend(); ++width) fit(width.key(), *width);
    for (size_t level = 0; level < side.fields.size(); ++level) {
        int width = side.fields[level] ? theme_.TextWidth(side.fields[level]->DisplayCaption()) + 30 : 0;
        // A heading over several levels has more room than one field's width, so it is left out of
        // the measuring.
        for (const TfwPivotData::Heading& heading : side.headings[level])
            if (heading.levels == 1)
                width = std::max(width, theme_.TextWidth(heading.text, heading.isTotal) + heading.canExpand * GridTheme::kIndent);
        fit(side.fields[level], width);
    }
    Data.EndUpdate();
}

void TfwDBPivotGrid::ShowFilter(TfwPivotField& field)
{
    auto* filter = new PivotFilter(field, Data.ValuesOf(field), this);
    filter->move(viewport()->mapToGlobal(FieldRect(field).bottomLeft() + QPoint(0, 1)));
    filter->show();
    filter->setFocus();
}

void TfwDBPivotGrid::Customize(bool open)
{
    if (open == IsCustomizing()) return;
    if (!open) return delete customizer_.data();
    auto* dialog = new QDialog(window(), Qt::Tool);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    // The dialog's parent is the window and not the grid, so without this it would outlive a
    // deleted grid.
    connect(this, &QObject::destroyed, dialog, &QObject::deleteLater);
    dialog->setWindowTitle("Editor sloupců");
    auto* column = new QVBoxLayout(dialog);
    column->setContentsMargins(6, 6, 6, 6);
    auto* list = new QListWidget(dialog);
    list->setItemDelegate(new RoomyRows(list));
    column->addWidget(list);
    // Runs in step with the rows of the list: a field that is skipped is missing from both, so a
    // row number finds its field. Held weakly, as fields may be deleted while the dialog is open.
    std::vector<QPointer<TfwPivotField>> fields;
    for (int i = 0; i < Data.FieldCount(); ++i) {
        if (Data.Fields(i).Hidden() || Data.Fields(i).IsDenied) continue;
        fields.push_back(&Data.Fields(i));
        AddCheck(*list, Data.Fields(i).DisplayCaption(), Data.Fields(i).Visible());
    }
    connect(list, &QListWidget::itemChanged, dialog, [list, fields](QListWidgetItem* item) {
        if (TfwPivotField* field = fields[size_t(list->row(item))]) field->Visible = item->checkState() == Qt::Checked;
    });
    dialog->resize(ForLetters(220), ForLetters(320));
    customizer_ = dialog;
    dialog->show();
    dialog->activateWindow();
}
