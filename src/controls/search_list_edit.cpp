#include "controls/search_list_edit.h"
#include "base/texts.h"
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
    lost_.clear();
    pause_.invalidate();
    return ListDropDownEdit::PreparePopup();
}

void SearchListEdit::PopupClosed()
{
    if (!search_.isEmpty()) ShowValue(); // what was searched for is no value
    search_.clear();
    if (IsFocused()) SelectAll();
}

// The editor's own, unless the text begins only in one beside it: a number typed among names, a name among numbers.
int SearchListEdit::ColumnOf(const QString& text)
{
    const std::vector<PickRow>& rows = List().Rows();
    const auto begins = [&](int column) {
        return std::ranges::any_of(rows, [&](const PickRow& row) { return !FoundPart(row.texts.value(column), text).isNull(); });
    };
    if (rows.empty() || begins(TextColumn())) return TextColumn();
    for (int column = 0; column < int(rows.front().texts.size()); ++column)
        if (begins(column)) return column;
    return TextColumn();
}

bool SearchListEdit::Search(const QString& text)
{
    const auto* properties = dynamic_cast<const ListProperties*>(&ActiveProperties());
    const int column = ColumnOf(text);
    if (properties && !properties->IncrementalFiltering()) {
        if (!List().Find(text, column)) return false;
    } else if (List().Filter(text, column) == 0) {
        List().Filter(search_, ColumnOf(search_));
        return false;
    }
    search_ = text;
    const QString found =
        text.isEmpty() || List().Current() < 0 ? text : FoundPart(List().Rows()[List().Current()].texts.value(column), text);
    ShowText(found);
    Line().setSelection(int(found.size()), -int(found.size() - text.size())); // what the list adds
    return true;
}

// Letters that follow one without a match are lost with it: alone they would find something else.
void SearchListEdit::TypeLetter(const QString& letter)
{
    const bool goesOn = pause_.isValid() && pause_.elapsed() < kSearchPauseMs;
    if (!goesOn) lost_.clear();
    if (!lost_.isEmpty() || !Search((goesOn ? search_ : QString()) + letter)) lost_ += letter;
    pause_.start();
}

bool SearchListEdit::RefuseLost()
{
    if (lost_.isEmpty()) return false;
    Refuse(NotInList(search_ + std::exchange(lost_, {})));
    List().SetCurrent(-1); // nobody chose the row that happens to be first
    pause_.invalidate(); // what is typed now is another text
    return true;
}

void SearchListEdit::Paste()
{
    const QString text = VisibleText(QApplication::clipboard()->text()).trimmed();
    if (text.isEmpty() || !CanModify()) return;
    if (!DroppedDown()) SetDroppedDown(true);
    if (!DroppedDown()) return;
    if (!Search(text)) {
        SetDroppedDown(false);
        Refuse(NotInList(text.left(60)));
        return;
    }
    const auto& rows = List().Rows();
    const int row = List().Current(), column = ColumnOf(text);
    if (row >= 0 && rows[row].texts.value(column).compare(text, Qt::CaseInsensitive) == 0 && List().Filter(text, column) == 1) Picked(row);
}

bool SearchListEdit::HandleKey(QKeyEvent& key)
{
    FollowsSoon(key);
    if (ListDropDownEdit::HandleKey(key)) return true;
    const bool opens =
        IsPlain(key) && (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down || (Fixed() && key.key() == Qt::Key_Backspace));
    if (opens) {
        SetDroppedDown(true);
        if (DroppedDown() && key.key() != Qt::Key_Backspace) PopupKey(key); // moves at once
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
        if (DroppedDown()) TypeLetter(key.text());
    }
    return true; // without a list the letter is lost
}

bool SearchListEdit::PopupKey(QKeyEvent& key)
{
    if (FollowsSoon(key) && pause_.isValid()) pause_.start();
    const bool takes = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter || key.key() == Qt::Key_Tab;
    if (takes && RefuseLost()) return true;
    if (ListDropDownEdit::PopupKey(key)) {
        pause_.invalidate(); // another row
        lost_.clear();
        return true;
    }
    if (!Fixed()) return false;
    if (key.matches(QKeySequence::Paste))
        Paste();
    else if (key.matches(QKeySequence::SelectAll)) { // what is typed next stands instead of it
        SelectAll();
        pause_.invalidate();
    } else if (key.key() == Qt::Key_Backspace) {
        if (lost_.isEmpty())
            Search(search_.chopped(std::min<qsizetype>(1, search_.size())));
        else
            lost_.chop(1);
        pause_.start();
    } else if (key.key() == Qt::Key_Tab) {
        if (List().Current() >= 0 && !search_.isEmpty())
            Picked(List().Current());
        else
            SetDroppedDown(false);
        ForwardKey(key);
    } else if (WritesLetter(key))
        TypeLetter(key.text());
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
