/*
 * Shows a list of rows and narrows it to those that fit a typed text. rows_ keeps every row,
 * shown_ the indexes of those that passed, and the model reads through shown_; callers give and
 * get indexes of rows_, whatever is filtered out. shown_ is changed only inside Model::Reset,
 * which makes the view forget its current line, so Filter remembers the row and sets it again.
 */
#include "controls/pick_list.h"
#include "controls/roomy_rows.h"
#include "text/czech_order.h"
#include <QAbstractTableModel>
#include <QApplication>
#include <QHeaderView>
#include <QMouseEvent>
#include <QScrollBar>

bool FollowsSoon(const QKeyEvent& key)
{
    static quint64 last = 0;
    // Each call also stores the key's time, so ask once a key; the time is shared by all callers.
    // After a key at 10000 ms, one at 11999 still follows and one at 12000 starts anew.
    return key.timestamp() - std::exchange(last, key.timestamp()) < kSearchPauseMs;
}

void PressLetters(const QInputMethodEvent& composed, QWidget& receiver)
{
    // One event a letter, handled before the next is sent; the key is unknown, so the receiver has
    // to read the text.
    for (const QChar letter : composed.commitString()) {
        QKeyEvent key(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, letter);
        QApplication::sendEvent(&receiver, &key);
    }
}

bool StartsWithText(const QString& text, const QString& beginning)
{
    const auto view = [](const QString& s) { return std::u16string_view(reinterpret_cast<const char16_t*>(s.utf16()), size_t(s.size())); };
    return text::StartsWith(view(text), view(beginning));
}

QString FoundPart(const QString& text, const QString& typed)
{
    // Null means nowhere, so a null text that fits is returned as an empty one.
    if (StartsWithText(text, typed)) return text.isNull() ? QString("") : text;
    qsizetype name = 0;
    while (name < text.size() && text[name].isDigit()) ++name;
    // A code is digits and then a space. "3 - třetí" skips to the "t" at 4; "4000" alone or "12a"
    // has no name behind it and gives null.
    if (name == 0 || name == text.size() || text[name] != ' ') return {};
    while (name < text.size() && !text[name].isLetter()) ++name;
    return StartsWithText(text.mid(name), typed) ? text.mid(name) : QString();
}

class PickList::Model : public QAbstractTableModel {
public:
    explicit Model(PickList& list)
        : QAbstractTableModel(&list)
        , list_(list)
    {
    }
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(list_.shown_.size()); }
    int columnCount(const QModelIndex& = {}) const override { return std::max(1, columns_); }
    QVariant headerData(int section, Qt::Orientation, int role) const override
    {
        return role == Qt::DisplayRole && section < headers_.size() ? headers_[section] : QVariant();
    }
    Qt::ItemFlags flags(const QModelIndex& index) const override
    {
        return Row(index).enabled ? Qt::ItemIsEnabled | Qt::ItemIsSelectable : Qt::NoItemFlags;
    }
    QVariant data(const QModelIndex& index, int role) const override
    {
        const PickRow& row = Row(index);
        if (role == Qt::DisplayRole) return row.texts.value(index.column());
        if (index.column() > 0) return {};
        if (role == Qt::DecorationRole && !row.icon.isNull()) return row.icon;
        if (role == Qt::CheckStateRole && row.checked) return *row.checked ? Qt::Checked : Qt::Unchecked;
        return {};
    }
    void Reset(const std::function<void()>& change)
    {
        beginResetModel();
        change();
        endResetModel();
    }
    void Touch(int row) { emit dataChanged(index(row, 0), index(row, 0)); }
    QStringList headers_;
    int columns_ = 1;

private:
    const PickRow& Row(const QModelIndex& index) const { return list_.rows_[list_.shown_[index.row()]]; }
    PickList& list_;
};

PickList::PickList(QWidget* parent)
    : QTreeView(parent)
    , model_(new Model(*this))
{
    setModel(model_);
    setItemDelegate(new RoomyRows(this));
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setFrameShape(NoFrame);
    // Without it moves arrive only while a button is down, and the line under the mouse wouldn't
    // become current.
    setMouseTracking(true);
    setFocusPolicy(Qt::NoFocus);
    setEditTriggers(NoEditTriggers);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setAllColumnsShowFocus(true);
}

void PickList::SetRows(std::vector<PickRow> rows, const QStringList& headers, const std::vector<int>& widths)
{
    model_->Reset([&] {
        rows_ = std::move(rows);
        shown_.resize(rows_.size());
        for (int i = 0; i < int(rows_.size()); ++i) shown_[i] = i;
        model_->headers_ = headers;
        // The first row sets the number of columns; headers do so only for an empty list.
        model_->columns_ = rows_.empty() ? int(headers.size()) : int(rows_.front().texts.size());
    });
    widths_ = widths;
    setHeaderHidden(headers.isEmpty());
    // The last column is left out, as the tree view stretches it.
    for (int column = 0; column + 1 < model_->columns_; ++column) {
        const int width = column < int(widths.size()) ? widths[column] : 0;
        if (width > 0)
            setColumnWidth(column, width);
        else
            resizeColumnToContents(column);
    }
}

int PickList::Filter(const QString& text, int column)
{
    // Taken as an index of rows_ before the reset clears the view's current line.
    const int current = Current();
    model_->Reset([&] {
        shown_.clear();
        for (int i = 0; i < int(rows_.size()); ++i) {
            if (text.isEmpty() || !FoundPart(rows_[i].texts.value(column), text).isNull()) shown_.push_back(i);
        }
    });
    SetCurrent(current);
    if (Current() < 0 && !shown_.empty()) { // "T - dohoda" before "3 - třetí"
        const auto begins = std::ranges::find_if(shown_, [&](int row) { return StartsWithText(rows_[row].texts.value(column), text); });
        SetCurrent(begins == shown_.end() ? shown_.front() : *begins);
    }
    return int(shown_.size());
}

bool PickList::Find(const QString& text, int column)
{
    // Searches hidden rows too, and a text that starts directly wins over a name behind a code.
    // When neither is found, filter and current row stay as they were.
    const auto find = [&](auto fits) { return std::ranges::find_if(rows_, [&](const PickRow& r) { return fits(r.texts.value(column)); }); };
    auto row = find([&](const QString& shown) { return StartsWithText(shown, text); });
    if (row == rows_.end()) row = find([&](const QString& shown) { return !FoundPart(shown, text).isNull(); });
    if (row == rows_.end()) return false;
    // With the filter still on, SetCurrent wouldn't find a row that was hidden and would clear the
    // current one.
    Filter({}, column);
    SetCurrent(int(row - rows_.begin()));
    return true;
}

int PickList::Current() const { return currentIndex().isValid() ? shown_[currentIndex().row()] : -1; }

void PickList::SetCurrent(int row)
{
    // A row that is filtered out, or -1, leaves no current line.
    const auto place = std::find(shown_.begin(), shown_.end(), row);
    setCurrentIndex(place == shown_.end() ? QModelIndex() : model_->index(int(place - shown_.begin()), 0));
}

void PickList::SetChecked(int row, bool checked)
{
    rows_[row].checked = checked;
    viewport()->update();
}

int PickList::HeightFor(int rows) const
{
    const int line = model_->rowCount() > 0 ? std::max(sizeHintForRow(0), fontMetrics().height() + 2) : fontMetrics().height() + 4;
    // Asked for 0 rows, it still leaves room for one line.
    return line * std::max(1, rows) + (isHeaderHidden() ? 0 : header()->sizeHint().height());
}

int PickList::NeededWidth() const
{
    int width = verticalScrollBar()->sizeHint().width() + 8;
    for (int column = 0; column < model_->columns_; ++column) {
        const int given = column < int(widths_.size()) ? widths_[column] : 0;
        width += given > 0 ? given : sizeHintForColumn(column);
    }
    return width;
}

void PickList::mouseMoveEvent(QMouseEvent* event)
{
    const QModelIndex under = indexAt(event->pos());
    if (under.isValid() && under.row() != currentIndex().row()) setCurrentIndex(under.siblingAtColumn(0));
}

void PickList::mouseReleaseEvent(QMouseEvent* event)
{
    const QModelIndex under = indexAt(event->pos());
    if (event->button() != Qt::LeftButton || !under.isValid() || !(model_->flags(under) & Qt::ItemIsEnabled)) return;
    const int row = shown_[under.row()];
    // The box changes before OnPick, so the handler sees the new state. The row was translated
    // from shown_ before that, as a handler may fill the list anew.
    if (rows_[row].checked) SetChecked(row, !*rows_[row].checked);
    if (OnPick) OnPick(row);
}
