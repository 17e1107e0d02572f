// Lists that stand open on a form, boxes that group controls, the splitter and the plain grid of texts.
#pragma once
#include "controls/access_control.h"
#include "controls/edit_properties.h"
#include "controls/roomy_rows.h"
#include <QGroupBox>
#include <QListWidget>
#include <QSplitter>
#include <QTableWidget>

// A list with the grey and the mandatory look.
class TfwListBox : public AccessControl<QListWidget> {
public:
    explicit TfwListBox(QWidget* parent = nullptr);
    void SetItems(const QStringList& items);
    QStringList Items() const;
    int ItemIndex() const { return currentRow(); }
    void SetItemIndex(int index) { setCurrentRow(index); }
    bool ReadOnly() const { return readOnly_; }
    void SetReadOnly(bool readOnly);
    void SetStyle(const TfwStyle& mandatory) override;
    EditStyle& Style() { return style_; }
    bool CanModify() const { return !readOnly_ && !(GetAccess() & faReadOnly); }
    QSize sizeHint() const override { return {fontMetrics().averageCharWidth() * 24, (fontMetrics().height() + kRowRoom) * 6 + 4}; }

protected:
    void AccessChanged() override;

private:
    EditStyle style_;
    bool readOnly_ = false;
};

// Its value says which items are ticked: see ticks.h.
class TfwCheckListBox : public TfwListBox {
public:
    explicit TfwCheckListBox(QWidget* parent = nullptr);
    void AddItem(const QString& text, bool checked = false, bool enabled = true);
    bool Checked(int index) const { return item(index)->checkState() == Qt::Checked; }
    void SetChecked(int index, bool checked) { item(index)->setCheckState(checked ? Qt::Checked : Qt::Unchecked); }
    Variant EditValue() const;
    void SetEditValue(const Variant& value);
    std::function<void(TfwCheckListBox&, int index)> OnClickCheck; // after the user ticked an item

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void Toggle(QListWidgetItem* item);
};

class TfwGroupBox : public QGroupBox {
public:
    explicit TfwGroupBox(QWidget* parent = nullptr);
    QString Caption() const { return title(); }
    void SetCaption(const QString& caption);

protected:
    void paintEvent(QPaintEvent*) override;
    void changeEvent(QEvent* event) override;

private:
    void SetRoom(); // below the heading; the style would leave room for a frame
};

// Divides the widgets put into it. A double click on the bar closes the part before it, another one opens it again.
class TfwSplitter : public QSplitter {
public:
    explicit TfwSplitter(QWidget* parent = nullptr);
    int PositionAfterOpen = 30;
    int MinSize = 30;
    std::function<void(TfwSplitter&)> OnMoved;
    void Toggle();

protected:
    QSplitterHandle* createHandle() override;
};

// Texts by column and row; a place outside the grid reads as an empty text.
class TfwAdvStringGrid : public QTableWidget {
public:
    explicit TfwAdvStringGrid(QWidget* parent = nullptr);
    QString Cell(int column, int row) const;
    void SetCell(int column, int row, const QString& text);
    int RowCount() const { return rowCount(); }
    void SetRowCount(int rows) { setRowCount(rows); }
    int ColCount() const { return columnCount(); }
    void SetColCount(int columns) { setColumnCount(columns); }
    void SetFixed(int columns, int rows); // headings at the left and on top that nobody edits
    void PasteFromClipboard(); // lines and tabs become rows and columns, from the current cell on
    void CopyToClipboard() const;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    bool IsFixed(int column, int row) const { return column < fixedColumns_ || row < fixedRows_; }
    int fixedColumns_ = 0, fixedRows_ = 0;
};
