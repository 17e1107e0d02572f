// Editors of numbers: amounts, hours and rates; with a currency; with arrows that step.
#pragma once
#include "controls/text_edit.h"

// Settings and text rules shared by the number, currency and spin kinds. A kind changes the usual
// format or how finished text is read; the checks while typing stay the same for all three.
class NumberProperties : public TextProperties {
public:
    NumberProperties() { UseLeftAlignmentOnEditing = false; }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const override;
    // Changes text and caret in place; inserted is how many letters came in, and 0 means that some
    // were taken away. More than one counts as pasted.
    bool CheckTyping(QString& text, int& caret, int inserted) const override;
    QString PasteError() const override;
    // Gives the nearest allowed number and keeps the setting untouched. ReadText uses it as a
    // test: a number that it changes lies outside the bounds.
    double Clamped(double value) const;

    Property<int> DecimalPlaces{this, "DecimalPlaces", 2}; // that may be typed; shown are those of the format
    Property<bool> Nullable{this, "Nullable", true}; // an empty editor holds null, else 0
    Property<QString> NullString{this, "NullString"}; // shown for null
    Property<bool> UseThousandSeparator{this, "UseThousandSeparator"};
    // The plain number and currency kinds refuse; the spin kind clamps.
    Property<Variant> MinValue{this, "MinValue"}, MaxValue{this, "MaxValue"}; // null: no bound; typed numbers beyond are refused
    Property<QString> DisplayFormat{this, "DisplayFormat"}, EditFormat{this, "EditFormat"};
    Property<bool> UseDisplayFormatWhenEditing{this, "UseDisplayFormatWhenEditing"};

protected:
    Qt::Alignment UsualAlignment(const Field*) const override { return Qt::AlignRight; }
    // Used when neither the editor nor the field has a display format. DecimalPlaces has no part
    // in it: with four places 1.2345 can be typed, but two decimals are shown.
    virtual QString UsualFormat() const { return UseThousandSeparator() ? ",0.##" : "0.##"; }
    // For kinds with their own ReadText, which then decide themselves what happens beyond the
    // bounds.
    bool ReadNumber(const QString& text, Variant& value, QString& error) const; // whatever the bounds

private:
    QString EditText(double number, const Field* field) const;
    // Expects the caret as a place in text and returns it as the matching place in the grouped
    // text.
    QString Grouped(QString text, int& caret) const;
    bool IsTypedNumber(const QString& text) const;
    bool HasTooManyDecimals(const QString& text) const;
    QString Wanted() const; // "celé číslo"
};

class TfwNumberEditProperties : public KindProperties<NumberProperties, "TfwNumberEditProperties", "fwNumberEdit"> { };

// What all editors with number settings offer.
class NumberEditBase : public CustomTextEdit {
public:
    using CustomTextEdit::CustomTextEdit;
    double Value() const { return EditValue().ToDouble(); } // 0 for null
    // Code gets no error: with MaxValue 100, SetValue(150) stores 100, while 150 typed into a
    // plain number editor is refused.
    void SetValue(double value) { SetEditValue(Numbers().Clamped(value)); }

protected:
    bool HandleDoubleClick() override; // selects all: a new amount must not join the digits beside a selected group
    // The cast isn't checked at run time. This base may only be paired with properties that derive
    // from NumberProperties, as EditOf does below.
    const NumberProperties& Numbers() const { return static_cast<const NumberProperties&>(ActiveProperties()); }
};

using TfwCustomNumberEdit = EditOf<TfwNumberEditProperties, NumberEditBase>;
using TfwNumberEdit = FreeEdit<TfwCustomNumberEdit, "TfwNumberEdit">;
using TfwDBNumberEdit = BoundEdit<TfwCustomNumberEdit, "TfwDBNumberEdit">;
using TfwEditRepositoryNumberItem = RepositoryItem<TfwNumberEditProperties, "TfwEditRepositoryNumberItem">;

class TfwCurrencyEditProperties : public KindProperties<NumberProperties, "TfwCurrencyEditProperties", "fwCurrencyEdit"> {
protected:
    QString UsualFormat() const override;
};
using TfwCustomCurrencyEdit = EditOf<TfwCurrencyEditProperties, NumberEditBase>;
using TfwCurrencyEdit = FreeEdit<TfwCustomCurrencyEdit, "TfwCurrencyEdit">;
using TfwEditRepositoryCurrencyItem = RepositoryItem<TfwCurrencyEditProperties, "TfwEditRepositoryCurrencyItem">;

enum class SpinValue { Integer, Float };
// The names stand in the order of SpinValue and end with nullptr. A new value needs its name at
// the same place.
constexpr const char* kSpinValueNames[] = {"vtInt", "vtFloat", nullptr};
template <> inline constexpr const char* const* kEnumNames<SpinValue> = kSpinValueNames;

class TfwSpinEditProperties : public KindProperties<NumberProperties, "TfwSpinEditProperties", "fwSpinEdit"> {
public:
    TfwSpinEditProperties();
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const override;
    Property<double> Increment{this, "Increment", 1}, LargeIncrement{this, "LargeIncrement", 10};
    Property<SpinValue> ValueType{this, "ValueType"};
};

// Buttons, keys and the wheel differ only in the amount they hand to Step, which alone checks,
// clamps and stores.
class TfwCustomSpinEdit : public EditOf<TfwSpinEditProperties, NumberEditBase> {
public:
    using EditOf::EditOf;

protected:
    void ButtonClicked(int index) override;
    bool HandleKey(QKeyEvent& key) override;
    bool HandleWheel(QWheelEvent& wheel) override;

private:
    void Step(double by);
};
using TfwSpinEdit = FreeEdit<TfwCustomSpinEdit, "TfwSpinEdit">;
using TfwDBSpinEdit = BoundEdit<TfwCustomSpinEdit, "TfwDBSpinEdit">;
using TfwEditRepositorySpinItem = RepositoryItem<TfwSpinEditProperties, "TfwEditRepositorySpinItem">;
