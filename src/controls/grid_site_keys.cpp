// The keyboard in a grid, and the editor in its focused cell.
#include "controls/grid_site.h"
#include "controls/pick_list.h"
#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMessageBox>
#include <QScrollBar>
#include <algorithm>

namespace {
bool IsEnterKey(int key) { return key == Qt::Key_Return || key == Qt::Key_Enter; }
}

void TfwGridSite::keyPressEvent(QKeyEvent* event)
{
    bool used = false;
    Try([&] { used = KeyPressed(*event); });
    if (!used) event->ignore();
}

bool TfwGridSite::focusNextPrevChild(bool next)
{
    bool used = false;
    if (view_.OptionsBehavior.FocusCellOnTab() && view_.OptionsSelection.CellSelect()) Try([&] { used = FocusNextCell(next); });
    return used || QAbstractScrollArea::focusNextPrevChild(next);
}

bool TfwGridSite::FocusNextCell(bool forward)
{
    return view_.Controller.FocusNextItem(forward, !view_.IsTable() || view_.OptionsBehavior.FocusCellOnCycle(), true);
}

bool TfwGridSite::KeyPressed(QKeyEvent& event)
{
    const int key = event.key();
    const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
    if (event.matches(QKeySequence::Copy) || (key == Qt::Key_Insert && modifiers == Qt::ControlModifier)) {
        CopySelection();
        return true;
    }
    if (event.matches(QKeySequence::SelectAll)) {
        view_.Controller.SelectAll();
        return true;
    }
    if (!data_.SearchText().isEmpty()) {
        const bool steps = modifiers == Qt::ControlModifier && (key == Qt::Key_Down || key == Qt::Key_Up);
        if (steps) return data_.SearchNext(key == Qt::Key_Down), true;
        if (key == Qt::Key_Escape) return data_.CancelSearch(), true;
        if (key == Qt::Key_Backspace) return data_.SearchByText(*data_.SearchColumn(), data_.SearchText().chopped(1)), true;
    }
    const int line = data_.LineOfRow(data_.FocusedRow());
    if (line >= 0 && modifiers == Qt::NoModifier) {
        const GridLine focused = data_.Lines()[size_t(line)];
        const bool opens = key == Qt::Key_Plus || (key == Qt::Key_Right && !focused.expanded),
                   closes = key == Qt::Key_Minus || (key == Qt::Key_Left && focused.expanded);
        const bool isNode = focused.kind == GridLine::Kind::Group || (data_.IsTree() && focused.hasChildren);
        const bool arrows = focused.kind == GridLine::Kind::Group || !view_.OptionsSelection.CellSelect();
        if (isNode && (opens || closes) && (arrows || (key != Qt::Key_Left && key != Qt::Key_Right)) && focused.expanded != opens)
            return ToggleExpanded(focused), true;
        if (data_.HasDetails && focused.kind == GridLine::Kind::Record && (key == Qt::Key_Plus || key == Qt::Key_Minus)
            && data_.IsDetailShown(focused.record) != (key == Qt::Key_Plus))
            return ToggleExpanded(focused), true;
    }
    return MoveByKey(key, modifiers) || ChangeByKey(event) || TypeText(event);
}

bool TfwGridSite::FocusRowByKey(int row, Qt::KeyboardModifiers modifiers)
{
    if (data_.RowCount() == 0) return true;
    data_.BeginUpdate();
    const bool beyond = row >= data_.RowCount() && data_.GridMode && data_.IsBound();
    // The data set may hold more records than it has loaded: going past the last one brings them.
    const bool moved = beyond && data_.FocusedRow() == data_.RowCount() - 1 ? view_.Controller.GoToNext()
                                                                            : data_.FocusRow(std::clamp(row, 0, data_.RowCount() - 1));
    using Select = TfwGridDataController::Select;
    if (moved) data_.SelectRow(data_.FocusedRow(), modifiers & Qt::ShiftModifier ? Select::Range : Select::Only);
    data_.EndUpdate();
    return true;
}

bool TfwGridSite::MoveByKey(int key, Qt::KeyboardModifiers modifiers)
{
    const int row = data_.FocusedRow(), across = CardsInLine();
    const bool toEnds = (modifiers & Qt::ControlModifier) || !view_.OptionsSelection.CellSelect();
    const bool isCard = view_.GetKind() == TfwGridView::Kind::Card;
    switch (key) {
    case Qt::Key_Down:
        if (isCard) return view_.Controller.FocusNextItem(true, false, false) || FocusRowByKey(row + across, modifiers);
        if (row == data_.RowCount() - 1 && view_.OptionsData.Appending() && view_.OptionsData.Editing() && modifiers == Qt::NoModifier)
            return data_.Append();
        return FocusRowByKey(row + 1, modifiers);
    case Qt::Key_Up:
        if (isCard) return view_.Controller.FocusNextItem(false, false, false) || FocusRowByKey(row - across, modifiers);
        return FocusRowByKey(row - 1, modifiers);
    case Qt::Key_PageDown: return FocusRowByKey(row + PageRows(), modifiers);
    case Qt::Key_PageUp: return FocusRowByKey(row - PageRows(), modifiers);
    case Qt::Key_Left:
    case Qt::Key_Right:
        if (isCard) return FocusRowByKey(row + (key == Qt::Key_Right ? 1 : -1), modifiers);
        if (view_.OptionsSelection.CellSelect()
            && view_.Controller.FocusNextItem(key == Qt::Key_Right, false, false, modifiers & Qt::ShiftModifier))
            return true;
        horizontalScrollBar()->triggerAction(key == Qt::Key_Right ? QScrollBar::SliderSingleStepAdd : QScrollBar::SliderSingleStepSub);
        return true;
    case Qt::Key_Home:
    case Qt::Key_End: {
        if (toEnds && key == Qt::Key_End && !(modifiers & Qt::ShiftModifier)) return view_.Controller.GoToLast(), true;
        if (toEnds) return FocusRowByKey(key == Qt::Key_Home ? 0 : data_.RowCount() - 1, modifiers);
        const auto items = view_.VisibleItems();
        if (!items.empty())
            view_.Controller.SetFocusedItem(key == Qt::Key_Home ? items.front() : items.back(), modifiers & Qt::ShiftModifier);
        return true;
    }
    default: return false;
    }
}

bool TfwGridSite::ChangeByKey(QKeyEvent& event)
{
    const int key = event.key();
    const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
    if (key == Qt::Key_Insert && modifiers == Qt::NoModifier && view_.OptionsData.Inserting() && view_.OptionsData.Editing()) {
        if (data_.Insert() && view_.OptionsBehavior.FocusFirstCellOnNewRecord()) {
            view_.Controller.SetFocusedItem(nullptr);
            view_.Controller.FocusNextItem(true, false, false);
        }
        return true;
    }
    if (key == Qt::Key_Delete && modifiers == Qt::ControlModifier && view_.OptionsData.Deleting() && view_.OptionsData.Editing())
        return DeleteRecords(), true;
    if (key == Qt::Key_Escape && data_.IsEditing()) return data_.Cancel();
    if (key == Qt::Key_F2) return OpenEditor();
    if (IsEnterKey(key) && modifiers == Qt::NoModifier) {
        if (OpenEditor()) return true;
        return view_.OptionsBehavior.GoToNextCellOnEnter() && view_.OptionsData.Editing() && FocusNextCell(true);
    }
    return false;
}

// A letter searches, or opens the editor and is its first input.
bool TfwGridSite::TypeText(QKeyEvent& event)
{
    const QString text = event.text();
    if (text.isEmpty() || !text[0].isPrint() || (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier))) return false;
    TfwGridColumn* item = view_.Controller.FocusedItem();
    if (view_.OptionsBehavior.IncSearch()) {
        if (!item && !view_.VisibleItems().empty()) item = view_.VisibleItems().front();
        if (!item || !item->Options.IncSearch() || (text == " " && data_.SearchText().isEmpty())) return false;
        const bool goesOn = data_.SearchColumn() == &item->Data() && data_.FocusedRecord() >= 0
            && StartsWithText(item->TextOf(data_.FocusedRecord()), data_.SearchText()); // nobody went on to another row
        data_.SearchByText(item->Data(), (goesOn ? data_.SearchText() : QString()) + text);
        return true;
    }
    return OpenEditor(&event);
}

void TfwGridSite::DeleteRecords()
{
    const int count = data_.SelectedCount();
    if (count == 0 && data_.FocusedRecord() < 0) return;
    const QString question = count > 1 ? "Smazat všechny vybrané záznamy?" : "Smazat záznam?";
    const bool asks =
        view_.OptionsData.DeletingConfirmation() && (!view_.OptionsView.Navigator() || view_.NavigatorButtons.ConfirmDelete());
    if (!asks || QMessageBox::question(this, window()->windowTitle(), question) == QMessageBox::Yes) data_.DeleteSelection();
}

void TfwGridSite::CopySelection()
{
    const auto items = view_.Controller.SelectedItems();
    QStringList lines;
    const auto add = [&](const std::function<QString(TfwGridColumn&)>& text) {
        QStringList cells;
        for (TfwGridColumn* item : items) cells.push_back(text(*item).replace('\t', ' ').replace('\n', ' '));
        lines.push_back(cells.join('\t'));
    };
    add([](TfwGridColumn& item) { return item.DisplayCaption(); });
    for (int record : data_.SelectedRecords()) add([record](TfwGridColumn& item) { return item.TextOf(record); });
    QApplication::clipboard()->setText(lines.join('\n'));
}

// The editor in a cell

bool TfwGridSite::OpenEditor(QEvent* opener)
{
    TfwGridColumn* item = view_.Controller.FocusedItem();
    if (editor_ || !item || data_.FocusedRecord() < 0 || !item->CanEdit() || (view_.OnEditing && !view_.OnEditing(view_, *item)))
        return false;
    MakeFocusVisible();
    if (CellRect(data_.FocusedRecord(), item).isEmpty()) return false;
    // A date is edited as a value, unless its field shows something else than the date.
    if (NamedProperty* byValue = item->GetProperties().Find("UseFocusedValueSource"))
        byValue->Set(!item->GetField() || !item->GetField()->OnGetText);
    editedItem_ = item;
    editor_ = CreateInPlaceEdit(
        item->PropertiesOf(data_.FocusedRecord()), *this, item->GetField(), data_.Value(data_.FocusedRecord(), item->Data()), viewport());
    PlaceEditor();
    if (view_.OnInitEdit) view_.OnInitEdit(view_, *item, *editor_);
    editor_->show();
    QWidget* input = editor_->Input() ? editor_->Input() : editor_.data();
    input->setFocus(dynamic_cast<QMouseEvent*>(opener) ? Qt::MouseFocusReason : Qt::OtherFocusReason);
    editor_->SelectAll();
    if (!opener || !editor_) return editor_;
    if (opener->type() == QEvent::KeyPress) {
        QApplication::sendEvent(input, opener);
    } else if (const auto* mouse = dynamic_cast<QMouseEvent*>(opener)) {
        const QPointF at = input->mapFromGlobal(mouse->globalPosition());
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent click(type, at, mouse->globalPosition(), Qt::LeftButton,
                type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, mouse->modifiers());
            if (editor_) QApplication::sendEvent(input, &click);
        }
    }
    return true;
}

void TfwGridSite::PlaceEditor()
{
    if (!editor_) return;
    const QRect rect = CellRect(data_.FocusedRecord(), editedItem_);
    if (rect.isEmpty())
        editor_->move(0, -1000); // scrolled out: it keeps what was typed
    else
        editor_->setGeometry(rect.adjusted(0, 0, -1, -1));
}

bool TfwGridSite::HandOverInput() { return !editor_ || !editor_->ModifiedAfterEnter() || editor_->PostEditValue(); }

bool TfwGridSite::CloseEditor(bool accept)
{
    if (!editor_) return true;
    if (accept && !HandOverInput()) return false;
    if (!editor_) return true;
    CustomEdit* closed = editor_;
    const bool hadFocus = closed->isAncestorOf(QApplication::focusWidget());
    if (!accept) closed->Reset();
    editor_ = nullptr; // first: losing the focus must find no editor
    editedItem_ = nullptr;
    if (hadFocus) setFocus();
    closed->hide();
    closed->deleteLater();
    viewport()->update();
    return true;
}

bool TfwGridSite::BeginInPlaceEdit(CustomEdit&) { return data_.Edit(); }

bool TfwGridSite::StoreInPlace(CustomEdit& editor, const Variant& value, QString& error)
{
    TfwGridColumn& item = *editedItem_;
    if (!data_.Edit()) return false;
    if (Field* field = item.GetField()) {
        if (!editor.WriteField(*field, value, error)) return false;
    } else {
        data_.SetFocusedValue(item.Data(), value);
    }
    if (view_.OnEditValueChanged) view_.OnEditValueChanged(view_, item);
    return true;
}

bool TfwGridSite::InPlaceKey(CustomEdit&, QKeyEvent& event)
{
    const int key = event.key();
    if (key == Qt::Key_Escape) {
        const bool changed = editor_->ModifiedAfterEnter();
        CloseEditor(false);
        if (!changed && data_.IsEditing()) data_.Cancel();
        return true;
    }
    if (key == Qt::Key_Tab || key == Qt::Key_Backtab || IsEnterKey(key)) {
        if (!CloseEditor(true)) return true;
        const bool moves = !IsEnterKey(key) || view_.OptionsBehavior.GoToNextCellOnEnter();
        if (moves && FocusNextCell(key != Qt::Key_Backtab && !(event.modifiers() & Qt::ShiftModifier))) OpenEditor();
        return true;
    }
    const bool walks = key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown;
    if (!walks && key != Qt::Key_Left && key != Qt::Key_Right) return false;
    if (CloseEditor(true)) KeyPressed(event);
    return true;
}

bool TfwGridSite::InPlaceDoubleClick(CustomEdit&)
{
    const int record = data_.FocusedRecord();
    return view_.OnCellDblClick && view_.OnCellDblClick(view_, {editedItem_, record, CellRect(record, editedItem_), true, true});
}

void TfwGridSite::InPlaceMouseUp(CustomEdit&, QMouseEvent& event)
{
    if (view_.OnMouseUp) view_.OnMouseUp(view_, event);
}
