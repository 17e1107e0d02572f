// Drop-downs whose values come from their list: typed letters open it and narrow it down, nothing ever steps the value unseen.
#pragma once
#include "controls/drop_down_edit.h"
#include <QElapsedTimer>

enum class DropDownStyle { EditFixedList, EditList, FixedList }; // EditList also takes texts that are not in the list
constexpr const char* kDropDownStyleNames[] = {"lsEditFixedList", "lsEditList", "lsFixedList", nullptr};
template <> inline constexpr const char* const* kEnumNames<DropDownStyle> = kDropDownStyleNames;

class ListProperties : public DropDownProperties {
public:
    Property<DropDownStyle> DropDownListStyle{this, "DropDownListStyle"};
    Property<bool> IncrementalFiltering{this, "IncrementalFiltering", true}; // typing narrows the list down; else it only finds
};

class SearchListEdit : public ListDropDownEdit {
public:
    using ListDropDownEdit::ListDropDownEdit;

protected:
    bool Fixed() const;
    bool PreparePopup() override;
    void PopupClosed() override;
    bool HandleKey(QKeyEvent& key) override;
    bool PopupKey(QKeyEvent& key) override;
    bool HandleWheel(QWheelEvent& wheel) override;
    bool HandleDoubleClick() override;
    bool NeedsKey(const QKeyEvent& key) const override;
    void ApplyLook() override;
    virtual int TextColumn() const { return 0; } // the column of the list whose text stands in the editor

private:
    int ColumnOf(const QString& text); // in which it is looked for
    bool Search(const QString& text); // false: no row begins so
    void TypeLetter(const QString& letter);
    bool RefuseLost(); // true: what was typed isn't in the list, and the user was told
    void Paste();
    QString search_;
    QString lost_; // typed behind `search_`, from the first letter on that nothing begins with
    QElapsedTimer pause_; // since the last letter
};
