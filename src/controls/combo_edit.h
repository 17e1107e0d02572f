// Combo boxes with a list of their own: texts, values with pictures, several ticked items, colours.
#pragma once
#include "controls/search_list_edit.h"

struct ComboItem {
    ComboItem(QString text, qint64 object = 0)
        : text(std::move(text))
        , object(object)
    {
    }
    // Taking a literal needs its own constructor: going from const char* to QString and on to
    // ComboItem would be two user-defined conversions, which the language doesn't chain
    // implicitly. With it an item list can be written as plain texts, each with object 0. The
    // bytes are read as UTF-8.
    ComboItem(const char* text, qint64 object = 0)
        : ComboItem(QString::fromUtf8(text), object)
    {
    }
    QString text;
    qint64 object; // whatever the form means by the item
    bool operator==(const ComboItem&) const = default;
};

class TfwComboBoxProperties : public KindProperties<ListProperties, "TfwComboBoxProperties", "fwComboBox"> {
public:
    // Both properties come from the base, so other defaults for this kind can only be assigned in
    // the constructor body.
    TfwComboBoxProperties()
    {
        DropDownRows = 15;
        DropDownListStyle = DropDownStyle::EditList;
    }
    int IndexOf(const QString& text) const; // -1: none
    Property<std::vector<ComboItem>> Items{this, "Items"};
};

// Its value is the text.
class TfwCustomComboBox : public EditOf<TfwComboBoxProperties, SearchListEdit> {
public:
    using EditOf::EditOf;
    // Found from the text that is shown, not remembered from the pick: two items with the same
    // text give the same index, whichever of them was chosen.
    int ItemIndex() const { return Active().IndexOf(Text()); }
    // A negative index sets null. Any other must lie within Items, as it goes straight into the
    // vector. The new value takes the way of SetEditValue, so a bound field is written too.
    void SetItemIndex(int index) { SetEditValue(index < 0 ? Variant() : Variant(Active().Items()[index].text)); }

protected:
    void FillList(PickList& list) override;
    void Picked(int row) override;
};
using TfwComboBox = FreeEdit<TfwCustomComboBox, "TfwComboBox">;
using TfwDBComboBox = BoundEdit<TfwCustomComboBox, "TfwDBComboBox">;
using TfwEditRepositoryComboBoxItem = RepositoryItem<TfwComboBoxProperties, "TfwEditRepositoryComboBoxItem">;

struct ImageComboItem {
    Variant value;
    QString description;
    int imageIndex = -1;
    // Written out because the values are to be compared with IsSame, which a defaulted operator
    // would not use.
    bool operator==(const ImageComboItem& o) const
    {
        return value.IsSame(o.value) && description == o.description && imageIndex == o.imageIndex;
    }
};

class TfwImageComboBoxProperties : public KindProperties<ListProperties, "TfwImageComboBoxProperties", "fwImageComboBox"> {
public:
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    QIcon ValueIcon(const Variant& value) const override;
    // Depends on the pictures alone: until SetImages gives some, the answer is no.
    bool PaintsItself() const override { return !images_.empty(); }
    // An item keeps value and description apart, so what stands on the screen need not be the
    // value.
    bool ShowsOtherText() const override { return true; }
    // Searches by value, where the IndexOf of TfwComboBoxProperties takes the text.
    int IndexOf(const Variant& value) const;
    void SetImages(std::vector<QIcon> images);
    const std::vector<QIcon>& Images() const { return images_; }
    void Assign(const EditProperties& source) override;
    Property<std::vector<ImageComboItem>> Items{this, "Items"};

private:
    // A plain member beside the Property fields, reached through SetImages and Images. Images()
    // hands out a reference to it, so a caller who wants to keep the pictures over a change must
    // copy them.
    std::vector<QIcon> images_;
};

class TfwCustomImageComboBox : public EditOf<TfwImageComboBoxProperties, SearchListEdit> {
public:
    using EditOf::EditOf;

protected:
    void FillList(PickList& list) override;
    void Picked(int row) override;
};
using TfwImageComboBox = FreeEdit<TfwCustomImageComboBox, "TfwImageComboBox">;
using TfwDBImageComboBox = BoundEdit<TfwCustomImageComboBox, "TfwDBImageComboBox">;
using TfwEditRepositoryImageComboBoxItem = RepositoryItem<TfwImageComboBoxProperties, "TfwEditRepositoryImageComboBoxItem">;

struct CheckComboItem {
    QString description;
    Variant value; // for the form
    bool enabled = true;
    // Two items are the same only if all three parts agree; switching enabled alone makes a
    // different item.
    bool operator==(const CheckComboItem& o) const { return description == o.description && value.IsSame(o.value) && enabled == o.enabled; }
};

// Its value says which items are ticked, see ticks.h; null when none is.
class TfwCheckComboBoxProperties : public KindProperties<DropDownProperties, "TfwCheckComboBoxProperties", "fwCheckComboBox"> {
public:
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    Property<std::vector<CheckComboItem>> Items{this, "Items"};
    Property<QString> Delimiter{this, "Delimiter", "; "};
    Property<QString> EmptySelectionText{this, "EmptySelectionText"};
};

// All ticks live in one edit value, so there is no separate state for each item: reading one tick
// means decoding the whole value.
class TfwCustomCheckComboBox : public EditOf<TfwCheckComboBoxProperties, SearchListEdit> {
public:
    using EditOf::EditOf;
    // Decodes the value anew at each call. An index beyond the ticks throws std::out_of_range, and
    // so does a negative one, which turns into a huge size_t.
    bool Checked(int item) const { return Ticks(EditValue()).at(size_t(item)); }
    void SetChecked(int item, bool checked);

protected:
    void FillList(PickList& list) override;
    void Picked(int row) override;
    bool PopupKey(QKeyEvent& key) override;
    // Fills the list again, so that it is built afresh and doesn't stay as the user left it.
    void PopupCancelled() override { FillList(List()); }
    void PopupClosed() override;

private:
    std::vector<bool> Ticks(const Variant& value) const;
};
using TfwCheckComboBox = FreeEdit<TfwCustomCheckComboBox, "TfwCheckComboBox">;
using TfwEditRepositoryCheckComboBox = RepositoryItem<TfwCheckComboBoxProperties, "TfwEditRepositoryCheckComboBox">;

// Colours are stored as numbers: red in the lowest byte, then green and blue.
QColor ColorFromValue(const Variant& value); // invalid for none
// The opposite of ColorFromValue. Orange with red 255, green 128 and blue 0 is 255 + 128 * 256 + 0
// * 65536 = 33023.
qint64 ColorValue(const QColor& color);

// QColor compares its colour model too: the same colour given once as RGB and once as HSV makes
// two unequal items.
struct ColorItem {
    QColor color;
    QString description;
    bool operator==(const ColorItem&) const = default;
};

class TfwColorComboBoxProperties : public KindProperties<ListProperties, "TfwColorComboBoxProperties", "fwColorComboBox"> {
public:
    TfwColorComboBoxProperties() { DropDownRows = 15; }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    QIcon ValueIcon(const Variant& value) const override;
    // Holds whatever the items are, unlike the image combo box, which first needs pictures.
    bool PaintsItself() const override { return true; }
    // Ask this for what the list offers, and not Items: an empty Items stands for the named
    // colours, not for an empty list.
    std::vector<ColorItem> Colors() const; // the items, else all named colours
    Property<std::vector<ColorItem>> Items{this, "Items"};
    Property<QString> DefaultDescription{this, "DefaultDescription", "<not selected>"};
    Property<bool> ShowDescriptions{this, "ShowDescriptions"};
    Property<int> MaxMRUColors{this, "MaxMRUColors", 5};
};

class TfwCustomColorComboBox : public EditOf<TfwColorComboBoxProperties, SearchListEdit> {
public:
    using EditOf::EditOf;

protected:
    void FillList(PickList& list) override;
    void Picked(int row) override;

private:
    // Kept in the editor and not in the properties, because one properties object may serve
    // several editors through a repository item; each editor has lists of its own.
    std::vector<ColorItem> listed_, recent_;
};
using TfwColorComboBox = FreeEdit<TfwCustomColorComboBox, "TfwColorComboBox">;
using TfwEditRepositoryColorComboBox = RepositoryItem<TfwColorComboBoxProperties, "TfwEditRepositoryColorComboBox">;
