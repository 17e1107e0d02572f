#include "controls/search_list_edit.h"
#include "controls/pick_list.h"
#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>

bool SearchListEdit::Fixed() const
{
    const auto* properties = dynamic_cast<const ListProperties*>(&ActiveProperties());
    return !properties || properties->DropDownListStyle() != DropDownStyle::EditList;
}

void SearchListEdit::ApplyLook() { Line().setReadOnly(Fixed() || !CanModify()); }

bool SearchListEdit::PreparePopup()
{
    search_.clear();
    return ListDropDownEdit::PreparePopup();
}

void SearchListEdit::PopupClosed()
{
    if (!search_.isEmpty()) ShowValue(); // what was searched for is no value
    search_.clear();
    if (IsFocused()) SelectAll();
}

bool SearchListEdit::Search(const QString& text)
{
    if (List().Filter(text, TextColumn()) == 0) {
        List().Filter(search_, TextColumn());
        return false;
    }
    search_ = text;
    const QString found = text.isEmpty() || List().Current() < 0 ? text : List().Rows()[List().Current()].texts.value(TextColumn());
    ShowText(found);
    Line().setSelection(int(found.size()), -int(found.size() - text.size())); // what the list adds
    return true;
}

void SearchListEdit::Paste()
{
    const QString text = QApplication::clipboard()->text().trimmed();
    if (text.isEmpty() || !CanModify()) return;
    if (!DroppedDown()) SetDroppedDown(true);
    if (!DroppedDown()) return;
    if (!Search(text)) {
        SetDroppedDown(false);
        Refuse(QString("„%1“ v seznamu není.").arg(text.left(60)));
        return;
    }
    const auto& rows = List().Rows();
    const int row = List().Current();
    if (row >= 0 && rows[row].texts.value(TextColumn()).compare(text, Qt::CaseInsensitive) == 0 && List().Filter(text, TextColumn()) == 1)
        Picked(row);
}

bool SearchListEdit::HandleKey(QKeyEvent& key)
{
    if (ListDropDownEdit::HandleKey(key)) return true;
    const bool opens =
        IsPlain(key) && (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down || (Fixed() && key.key() == Qt::Key_Backspace));
    if (opens) {
        SetDroppedDown(true);
        return true;
    }
    if (!Fixed()) return false;
    if (key.matches(QKeySequence::Paste)) {
        Paste();
        return true;
    }
    if (!WritesLetter(key)) return false;
    const auto* properties = dynamic_cast<const DropDownProperties*>(&ActiveProperties());
    if (!properties || properties->ImmediateDropDown()) {
        SetDroppedDown(true);
        if (DroppedDown()) Search(key.text());
    }
    return true; // without a list the letter is lost
}

bool SearchListEdit::PopupKey(QKeyEvent& key)
{
    if (ListDropDownEdit::PopupKey(key)) return true;
    if (!Fixed()) return false;
    if (key.matches(QKeySequence::Paste))
        Paste();
    else if (key.key() == Qt::Key_Backspace)
        Search(search_.chopped(std::min<qsizetype>(1, search_.size())));
    else if (key.key() == Qt::Key_Tab) {
        if (List().Current() >= 0 && !search_.isEmpty())
            Picked(List().Current());
        else
            SetDroppedDown(false);
        ForwardKey(key);
    } else if (WritesLetter(key))
        Search(search_ + key.text());
    return true;
}

bool SearchListEdit::HandleWheel(QWheelEvent&) { return !DroppedDown(); } // a form scrolled past it changes nothing

bool SearchListEdit::HandleDoubleClick()
{
    SetDroppedDown(true);
    return true;
}

bool SearchListEdit::NeedsKey(const QKeyEvent& key) const
{
    const bool alt = key.modifiers() & Qt::AltModifier;
    return (alt && key.key() == Qt::Key_Down) || ListDropDownEdit::NeedsKey(key);
}
