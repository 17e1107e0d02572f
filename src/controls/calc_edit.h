// The number editor with a pocket calculator below it. Lives in grid cells and repository items.
#pragma once
#include "controls/drop_down_edit.h"
#include "controls/number_edit.h"

class TfwCalcEditProperties : public KindProperties<NumberProperties, "TfwCalcEditProperties", "fwCalcEdit"> {
public:
    TfwCalcEditProperties() { Buttons = {EditButton(EditButton::Kind::DropDown)}; }
    QIcon ButtonGlyph() const override;
};

// Works from left to right, as pocket calculators do.
class Calculator {
public:
    void Start(double value);
    void Press(QChar key); // digits, the decimal sign, + - * / % = C and B for back; others do nothing
    QString Display() const;
    double Result() const;
    bool Failed() const { return failed_; }

private:
    void Compute();
    QString typed_;
    double total_ = 0;
    QChar operation_;
    bool failed_ = false;
};

class TfwCalcBase : public EditOf<TfwCalcEditProperties, CustomDropDownEdit> {
public:
    using EditOf::EditOf;

protected:
    QWidget* PopupContent() override;
    bool PreparePopup() override;
    bool PopupKey(QKeyEvent& key) override;
    void PopupClosed() override { ShowText(before_); }

private:
    void Press(QChar key);
    Calculator calculator_;
    QString before_; // the text when it opened
    QWidget* pad_ = nullptr;
};
using TfwCustomCalcEdit = FreeEdit<TfwCalcBase, "TfwCustomCalcEdit">;
using TfwEditRepositoryCalcItem = RepositoryItem<TfwCalcEditProperties, "TfwEditRepositoryCalcItem">;
