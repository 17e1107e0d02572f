/*
 * Shows a code list as a tree in a popup and takes the key of the chosen record as the value.
 * PreparePopup looks up the present value, brings the columns up to date and binds the tree;
 * PopupClosed unbinds it, so it is tied to the list only while it is open. A click or Enter leads
 * to ChooseNode, which closes the popup once the key is accepted.
 */
#include "controls/tree_popup_edit.h"
#include "controls/tree_list.h"
#include <QApplication>
#include <QKeyEvent>

QString TfwTreePopupEditProperties::DisplayText(const Variant& value, const ValueContext& context) const
{
    const DataSet* list = ListSource() ? ListSource()->GetDataSet() : nullptr;
    return list && list->Active() ? LookupProperties::DisplayText(value, context) : QString();
}

DataSet* TfwCustomTreePopupEdit::List() const
{
    DataSet* list = Active().ListSource() ? Active().ListSource()->GetDataSet() : nullptr;
    return list && list->Active() && !list->IsEmpty() ? list : nullptr;
}

void ShowToChooseFrom(TfwGridView& tree)
{
    tree.OptionsView.Header = false;
    tree.OptionsView.ColumnAutoWidth = true;
    tree.OptionsView.GridLines = GridLines::None;
    tree.OptionsData.Editing = false;
    tree.OptionsSelection.CellSelect = false;
    tree.OptionsBehavior.IncSearch = true;
}

QWidget* TfwCustomTreePopupEdit::PopupContent()
{
    if (tree_) return tree_;
    tree_ = new TfwDBTreeList(this);
    tree_->hide();
    // Lets eventFilter take Enter and Escape before the tree gets them.
    tree_->installEventFilter(this);
    TfwGridView& view = tree_->View();
    ShowToChooseFrom(view);
    view.OnCellClick = [this](TfwGridView&, const GridCell&) {
        ChooseNode();
        return true;
    };
    return tree_;
}

bool TfwCustomTreePopupEdit::PreparePopup()
{
    DataSet* list = List();
    if (!list || !list->FindField(Active().ListKeyFieldName())) return false;
    PopupContent();
    const bool found = !ShownValue().IsNull() && list->Locate(Active().ListKeyFieldName(), {ShownValue()});
    TfwGridView& view = tree_->View();
    QStringList shown, wanted;
    for (int i = 0; i < view.ItemCount(); ++i) shown += view.Items(i).FieldName();
    for (const ListColumn& column : Active().ShownColumns()) wanted += column.fieldName;
    // Order counts, case doesn't: "Id;Name" equals "id;name", so reopening with the same columns
    // keeps those that exist.
    if (shown.join(';').compare(wanted.join(';'), Qt::CaseInsensitive) != 0) {
        view.ClearItems();
        for (const QString& name : wanted) view.CreateColumn(name);
    }
    tree_->Bind(Active().ListSource(), Active().ListKeyFieldName(), Active().ListParentFieldName());
    view.Controller.SetFocusedItem(nullptr); // typing searches in the first column
    // Otherwise a record that isn't the value would look chosen.
    if (!found) view.DataController.Unfocus();
    return true;
}

void TfwCustomTreePopupEdit::PopupClosed() { tree_->Bind(nullptr, {}, {}); }

void TfwCustomTreePopupEdit::ChooseNode()
{
    const TfwTreeListNode node = tree_->FocusedNode();
    const DataSet* list = List();
    if (!node || !list) return;
    const Variant key = list->ValueAt(node.Record(), list->FieldByName(Active().ListKeyFieldName()).Index());
    // Picking the present value again changes nothing, so Choose is skipped and the popup just
    // closes.
    if (!(key == ShownValue()) && !Choose(key)) return; // refused: it stays open
    ClosePopup();
    SelectAll();
}

// A letter opens the tree, and is the first one searched for.
bool TfwCustomTreePopupEdit::HandleKey(QKeyEvent& key)
{
    if (CustomDropDownEdit::HandleKey(key)) return true;
    const bool letter = WritesLetter(key) && Active().ImmediateDropDown();
    if (!letter && !(key.key() == Qt::Key_Down && IsPlain(key))) return false;
    SetDroppedDown(true);
    // Opening may have failed, and without a usable list PreparePopup returns before the tree is
    // made, so tree_ can still be null here.
    if (letter && DroppedDown()) QApplication::sendEvent(tree_, &key);
    return true;
}

bool TfwCustomTreePopupEdit::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != tree_ || event->type() != QEvent::KeyPress) return CustomDropDownEdit::eventFilter(watched, event);
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key == Qt::Key_Escape)
        SetDroppedDown(false);
    else if (key == Qt::Key_Return || key == Qt::Key_Enter)
        Try([this] { ChooseNode(); });
    else
        return false;
    return true;
}
