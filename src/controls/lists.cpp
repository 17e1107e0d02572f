/*
 * Implements list boxes, a check list, a heading for groups, a collapsible splitter and a text
 * grid on top of the Qt widgets. The lists recompute colours and font in one place whenever
 * access, read-only state or style changes. In the check list, mouse and keyboard both go through
 * one Toggle, which checks the rights and then tells the form. The grid addresses cells by column
 * and row, and fixing, pasting and single changes all write through SetCell, which ignores places
 * outside the grid.
 */
#include "controls/lists.h"
#include "base/texts.h"
#include "controls/ticks.h"
#include <QApplication>
#include <QClipboard>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

namespace {
// The bar of a splitter; tells a double click.
class SplitterBar : public QSplitterHandle {
public:
    SplitterBar(Qt::Orientation orientation, TfwSplitter* splitter)
        : QSplitterHandle(orientation, splitter)
    {
    }

protected:
    // The cast holds because the constructor takes only a TfwSplitter as the parent.
    void mouseDoubleClickEvent(QMouseEvent*) override { static_cast<TfwSplitter*>(splitter())->Toggle(); }
};
}

// Lists

TfwListBox::TfwListBox(QWidget* parent)
    : AccessControl(parent)
{
    style_.GreyText = QColor(0x80, 0x80, 0x80);
    // Qt then measures one row and uses its height for all, so the rows must not differ in height.
    setUniformItemSizes(true);
    setItemDelegate(new RoomyRows(this));
}

void TfwListBox::SetItems(const QStringList& items)
{
    clear();
    addItems(items);
}

QStringList TfwListBox::Items() const
{
    QStringList items;
    for (int i = 0; i < count(); ++i) items += item(i)->text();
    return items;
}

void TfwListBox::SetReadOnly(bool readOnly)
{
    readOnly_ = readOnly;
    AccessChanged();
}

void TfwListBox::SetStyle(const TfwStyle& mandatory)
{
    style_.Override.Assign(mandatory);
    AccessChanged();
}

void TfwListBox::AccessChanged()
{
    style_.Follow(GetAccess(), readOnly_);
    // Starts from the application's palette, not the widget's own, so colours of an earlier state
    // don't linger when the list becomes editable again.
    QPalette colors = QApplication::palette();
    colors.setColor(QPalette::Base, style_.GetColor(colors.color(QPalette::Base)));
    colors.setColor(QPalette::Text, style_.GetTextColor(colors.color(QPalette::Text)));
    setPalette(colors);
    setFont(style_.GetFont(QApplication::font()));
}

TfwCheckListBox::TfwCheckListBox(QWidget* parent)
    : TfwListBox(parent)
{
}

void TfwCheckListBox::AddItem(const QString& text, bool checked, bool enabled)
{
    // Given the list as parent, the item appends itself and belongs to the list.
    auto* added = new QListWidgetItem(text, this);
    // Without ItemIsUserCheckable, Qt doesn't flip the box by itself; it would pass by CanModify
    // and OnClickCheck.
    added->setFlags(enabled ? Qt::ItemIsEnabled | Qt::ItemIsSelectable : Qt::NoItemFlags); // ticking goes through Toggle
    added->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
}

Variant TfwCheckListBox::EditValue() const
{
    std::vector<bool> ticks;
    for (int i = 0; i < count(); ++i) ticks.push_back(Checked(i));
    return TicksValue(ticks);
}

void TfwCheckListBox::SetEditValue(const Variant& value)
{
    // Ticks go by position, so the items have to be in the list before the value is set.
    const std::vector<bool> ticks = TicksOf(value, size_t(count()));
    for (int i = 0; i < count(); ++i) SetChecked(i, ticks[size_t(i)]);
}

void TfwCheckListBox::Toggle(QListWidgetItem* item)
{
    // The item is null for a click below the last row, or for the space bar when there is no
    // current item.
    if (!item || !(item->flags() & Qt::ItemIsEnabled) || !CanModify()) return;
    item->setCheckState(item->checkState() == Qt::Checked ? Qt::Unchecked : Qt::Checked);
    // Called after the change, so the handler sees the new tick. SetChecked and SetEditValue don't
    // come here and stay silent.
    if (OnClickCheck) OnClickCheck(*this, row(item));
}

void TfwCheckListBox::mouseReleaseEvent(QMouseEvent* event)
{
    TfwListBox::mouseReleaseEvent(event);
    QListWidgetItem* under = itemAt(event->pos());
    // The box is taken as a strip at the left of the row: with letters 15 pixels high, the first
    // 23 pixels tick and the rest only selects.
    const bool onBox = under && event->pos().x() < visualItemRect(under).left() + fontMetrics().height() + 8;
    if (event->button() == Qt::LeftButton && onBox) Toggle(under);
}

void TfwCheckListBox::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space)
        Toggle(currentItem());
    else
        TfwListBox::keyPressEvent(event);
}

// Group box: a heading with a fine line, no frame; the fields below it need the room.

TfwGroupBox::TfwGroupBox(QWidget* parent)
    : QGroupBox(parent)
{
    SetRoom();
}

void TfwGroupBox::SetRoom() { setContentsMargins(0, fontMetrics().height() + 10, 0, 0); }

void TfwGroupBox::SetCaption(const QString& caption)
{
    setTitle(caption);
    // setTitle makes QGroupBox work out its own margins, so ours have to be set again afterwards.
    SetRoom();
}

void TfwGroupBox::changeEvent(QEvent* event)
{
    QGroupBox::changeEvent(event);
    // A new font changes the height of the heading. Setting margins sends another change event,
    // but equal margins are ignored, so this doesn't go round forever.
    SetRoom();
}

void TfwGroupBox::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    QFont bold = font();
    bold.setBold(true);
    painter.setFont(bold);
    painter.setPen(isEnabled() ? QColor(0x2B, 0x4A, 0x6B) : palette().color(QPalette::Disabled, QPalette::WindowText));
    const int line = painter.fontMetrics().height() + 2;
    const QString text = title();
    painter.drawText(QRect(0, 0, width(), line), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextShowMnemonic, text);
    painter.setPen(QColor(0xD3, 0xD8, 0xDE));
    // Measured with the mnemonic flag, so an ampersand that marks a shortcut takes no room. A
    // heading 60 pixels wide starts the line at 68; without a heading the line runs the full
    // width.
    const int from = text.isEmpty() ? 0 : painter.fontMetrics().size(Qt::TextShowMnemonic, text).width() + 8;
    painter.drawLine(from, line / 2 + 1, width(), line / 2 + 1);
}

// Splitter

TfwSplitter::TfwSplitter(QWidget* parent)
    : QSplitter(parent)
{
    setHandleWidth(6);
    connect(this, &QSplitter::splitterMoved, this, [this] {
        if (OnMoved) OnMoved(*this);
    });
}

QSplitterHandle* TfwSplitter::createHandle() { return new SplitterBar(orientation(), this); }

void TfwSplitter::Toggle()
{
    QList<int> parts = sizes();
    if (parts.size() < 2) return;
    const int whole = parts[0] + parts[1];
    // Parts of 200 and 400 become 0 and 600, and the next call makes them 30 and 570 with the
    // default settings. The limit to the whole keeps the second part from going negative.
    parts[0] = parts[0] > 0 ? 0 : std::min(whole, std::max(PositionAfterOpen, MinSize));
    parts[1] = whole - parts[0];
    setSizes(parts);
}

// Texts in rows and columns

TfwAdvStringGrid::TfwAdvStringGrid(QWidget* parent)
    : QTableWidget(parent)
{
    horizontalHeader()->hide();
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 6);
}

QString TfwAdvStringGrid::Cell(int column, int row) const
{
    // Qt takes the row first, the methods of this class the column.
    const QTableWidgetItem* cell = item(row, column);
    return cell ? VisibleText(cell->text()) : QString();
}

void TfwAdvStringGrid::SetCell(int column, int row, const QString& text)
{
    if (column < 0 || row < 0 || column >= columnCount() || row >= rowCount()) return;
    // An existing item keeps its flags and background; only a newly made one gets the fixed look
    // below.
    if (QTableWidgetItem* cell = item(row, column)) return cell->setText(text);
    auto* cell = new QTableWidgetItem(text);
    setItem(row, column, cell);
    if (!IsFixed(column, row)) return;
    cell->setFlags(Qt::ItemIsEnabled);
    cell->setBackground(FwFaceColor);
}

void TfwAdvStringGrid::SetFixed(int columns, int rows)
{
    // Set before the loop, because SetCell asks IsFixed about each cell it makes.
    fixedColumns_ = columns;
    fixedRows_ = rows;
    for (int row = 0; row < rowCount(); ++row) {
        for (int column = 0; column < columnCount(); ++column) {
            if (row >= rows && column >= columns) continue;
            const QString text = Cell(column, row);
            // The item must go, or SetCell would merely change its text. For a cell never filled
            // takeItem gives null, which delete accepts.
            delete takeItem(row, column);
            SetCell(column, row, text);
        }
    }
}

void TfwAdvStringGrid::PasteFromClipboard()
{
    const QString text = QApplication::clipboard()->text().remove('\r');
    if (text.trimmed().isEmpty()) return; // it would only empty the cell
    QStringList lines = text.split('\n');
    // Text copied from a spreadsheet usually ends with a line break: "a\n" splits into "a" and an
    // empty line, which would blank the cell below.
    if (lines.size() > 1 && lines.last().isEmpty()) lines.removeLast();
    for (int row = 0; row < lines.size(); ++row) {
        const QStringList cells = lines[row].split('\t');
        for (int column = 0; column < cells.size(); ++column) {
            // A fixed cell is skipped but still uses up its piece of text, so the following
            // columns stay in line.
            if (!IsFixed(currentColumn() + column, currentRow() + row))
                SetCell(currentColumn() + column, currentRow() + row, cells[column]);
        }
    }
}

void TfwAdvStringGrid::CopyToClipboard() const
{
    QStringList lines;
    // Separate selected ranges follow one another as further lines; their positions relative to
    // each other are lost.
    for (const QTableWidgetSelectionRange& range : selectedRanges()) {
        for (int row = range.topRow(); row <= range.bottomRow(); ++row) {
            QStringList cells;
            for (int column = range.leftColumn(); column <= range.rightColumn(); ++column) cells += Cell(column, row);
            lines += cells.join('\t');
        }
    }
    // With nothing selected the clipboard keeps what it had.
    if (!lines.isEmpty()) QApplication::clipboard()->setText(lines.join('\n'));
}

void TfwAdvStringGrid::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy))
        CopyToClipboard();
    else if (event->matches(QKeySequence::Paste))
        PasteFromClipboard();
    else
        QTableWidget::keyPressEvent(event);
}
