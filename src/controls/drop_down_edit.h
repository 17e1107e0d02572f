// Editors that open something below them: a list, a calendar, a calculator, any control of a form.
#pragma once
#include "controls/text_edit.h"

class PickList;

class DropDownProperties : public TextProperties {
public:
    DropDownProperties() { Buttons = {EditButton(EditButton::Kind::DropDown)}; }
    Property<int> DropDownRows{this, "DropDownRows", 8};
    Property<bool> DropDownSizeable{this, "DropDownSizeable"};
    Property<int> PopupWidth{this, "PopupWidth"}, PopupHeight{this, "PopupHeight"}; // 0: as the content wants
    Property<bool> ImmediateDropDown{this, "ImmediateDropDown", true}; // typing opens it

protected:
    Qt::Alignment UsualAlignment(const Field*) const override { return Qt::AlignLeft; } // texts, whatever the field holds
};

// Kinds with other settings than DropDownProperties open too: what these lack has its usual value.
class CustomDropDownEdit : public CustomTextEdit {
public:
    using CustomTextEdit::CustomTextEdit;
    bool DroppedDown() const override;
    void SetDroppedDown(bool open) override;

protected:
    // For kinds. Opening: PreparePopup fills the content, or answers false when there is nothing to show.
    virtual QWidget* PopupContent() = 0; // made by the first call
    virtual bool PreparePopup() { return true; }
    virtual QSize PopupSize() { return PopupContent()->sizeHint(); }
    virtual void PopupCancelled() { } // Escape: put back what stood in the content; then it closes
    virtual void PopupClosed() { } // before OnCloseUp
    // Keys while it is open. What nobody uses goes to the text line, unless the content takes the keys itself.
    virtual bool PopupKey(QKeyEvent&) { return false; }
    virtual bool ContentTakesKeys() const { return false; }
    virtual bool MayDropDown() const { return CanModify(); }

    void ButtonClicked(int index) override;
    bool HandleKey(QKeyEvent& key) override;
    void hideEvent(QHideEvent*) override { SetDroppedDown(false); } // another page came, by a key that the list had no use for
    void ClosePopup(); // after a choice
    void ForwardKey(QKeyEvent& key);

private:
    class Popup;
    void Tell(Event<CustomEdit&> EditProperties::*event);
    void Open();
    void Closed();
    QPointer<Popup> popup_;
};

// With a list: Up and Down move in it, Enter and a click choose.
class ListDropDownEdit : public CustomDropDownEdit {
public:
    using CustomDropDownEdit::CustomDropDownEdit;

protected:
    virtual void FillList(PickList& list) = 0; // rows and the current one
    virtual void Picked(int row) = 0;
    PickList& List();

    QWidget* PopupContent() override;
    bool PreparePopup() override;
    QSize PopupSize() override;
    bool PopupKey(QKeyEvent& key) override;
    virtual bool EmptyListOpens() const { return false; }

private:
    PickList* list_ = nullptr;
};
