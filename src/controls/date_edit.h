// Editors of dates and times of day.
#pragma once
#include "controls/drop_down_edit.h"

class QCalendarWidget;

class TfwDateEditProperties : public KindProperties<DropDownProperties, "TfwDateEditProperties", "fwDateEdit"> {
public:
    TfwDateEditProperties() { ImmediateDropDown = false; }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const override;
    bool CheckTyping(QString& text, int& caret, int inserted) const override;
    QString PasteError() const override { return "Vložený text není datum."; }
    QIcon ButtonGlyph() const override;

    Property<bool> SaveTime{this, "SaveTime"}, ShowTime{this, "ShowTime"};
    Property<QString> DisplayFormat{this, "DisplayFormat"};
    Property<bool> OfPast{this, "OfPast"}; // "28.12" typed in January means last year's
    Property<Variant> MinDate{this, "MinDate"}, MaxDate{this, "MaxDate"};
    // Off: a field with a text handler of its own shows that text even while it is edited. Grid columns decide.
    Property<bool> UseFocusedValueSource{this, "UseFocusedValueSource", true};

private:
    bool WithTime() const { return SaveTime() && ShowTime(); }
};

class TfwCustomDateEdit : public EditOf<TfwDateEditProperties, CustomDropDownEdit> {
public:
    using EditOf::EditOf;
    QDate Date() const { return EditValue().ToDate(); }

protected:
    QWidget* PopupContent() override;
    bool PreparePopup() override;
    bool ContentTakesKeys() const override { return true; }
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void PickDate(QDate date);
    QWidget* panel_ = nullptr;
    QCalendarWidget* calendar_ = nullptr;
};
using TfwDateEdit = FreeEdit<TfwCustomDateEdit, "TfwDateEdit">;
using TfwDBDateEdit = BoundEdit<TfwCustomDateEdit, "TfwDBDateEdit">;
using TfwEditRepositoryDateItem = RepositoryItem<TfwDateEditProperties, "TfwEditRepositoryDateItem">;

enum class TimeFormat { HourMinSec, HourMin, Hour };
constexpr const char* kTimeFormatNames[] = {"tfHourMinSec", "tfHourMin", "tfHour", nullptr};
template <> inline constexpr const char* const* kEnumNames<TimeFormat> = kTimeFormatNames;

class TfwTimeEditProperties : public KindProperties<TextProperties, "TfwTimeEditProperties", "fwTimeEdit"> {
public:
    TfwTimeEditProperties() { Buttons = {EditButton(EditButton::Kind::Up), EditButton(EditButton::Kind::Down)}; }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const override;
    bool CheckTyping(QString& text, int& caret, int inserted) const override;
    QString PasteError() const override { return "Vložený text není čas."; }

    Property<::TimeFormat> TimeFormat{this, "TimeFormat", ::TimeFormat::HourMin};
    Property<bool> Use24HourFormat{this, "Use24HourFormat", true}, ShowDate{this, "ShowDate"};
    Property<bool> UseTimeFormatWhenUnfocused{this, "UseTimeFormatWhenUnfocused", true};

private:
    QString Pattern() const;
};

class TfwCustomTimeEdit : public EditOf<TfwTimeEditProperties, CustomTextEdit> {
public:
    using EditOf::EditOf;

protected:
    void ButtonClicked(int index) override;
    bool HandleKey(QKeyEvent& key) override;

private:
    void Step(int direction); // the part of the time at the caret
};
using TfwTimeEdit = FreeEdit<TfwCustomTimeEdit, "TfwTimeEdit">;
using TfwEditRepositoryTimeItem = RepositoryItem<TfwTimeEditProperties, "TfwEditRepositoryTimeItem">;
