/*
 * Turns numbers into text and typed or pasted text back into numbers, and steps a number by keys,
 * arrow buttons and the wheel. While an editor is in use, CheckTyping tidies the text after a
 * change and refuses what can't belong to a number; ReadText judges the finished text and turns it
 * into a value. DisplayText goes the other way, with one form for a focused editor and another for
 * the rest. Decimal and group separators come from the current Formats, so reading and showing
 * agree. The spin edit sends all its input through one step method, which reads the text as typed
 * and pulls the result into the bounds.
 */
#include "controls/number_edit.h"
#include "base/formats.h"
#include <QKeyEvent>
#include <QRegularExpression>
#include <QWheelEvent>
#include <cmath>

namespace {
constexpr double kLargestNumber = 922'337'203'685'477; // the most that a column of type money holds
constexpr int kGroupDigits = 3;

bool IsBlank(QChar c) { return c == ' ' || c == QChar(0xA0) || c == QChar(0x202F); }
// Blanks count as separators whatever the current formats use, so a number grouped with spaces
// loses them too.
bool IsGroup(QChar c) { return IsBlank(c) || Formats::Current().group == c; }
}

// A null bound doesn't limit. With bounds 0 and 10, -3 gives 0 and 12 gives 10. The second
// comparison is negated so that NaN, which compares false with everything, ends at the maximum if
// there is one.
double NumberProperties::Clamped(double value) const
{
    if (!MinValue().IsNull() && value < MinValue().ToDouble()) return MinValue().ToDouble();
    if (!MaxValue().IsNull() && !(value <= MaxValue().ToDouble())) return MaxValue().ToDouble();
    return value;
}

// Takes out all separators and sets them anew. The caret is found again by the letters behind it:
// "1234567" with the caret before the 5 has three behind, so in "1 234 567" it stands before the 5
// again.
QString NumberProperties::Grouped(QString text, int& caret) const
{
    const QString& group = Formats::Current().group;
    int behind = 0; // letters right of the caret, which grouping does not move
    for (int i = caret; i < text.size(); ++i) behind += !IsGroup(text[i]);
    text.removeIf([](QChar c) { return IsGroup(c); });
    // The whole part ends at the first letter that is neither digit nor sign, so decimals and an
    // exponent get no separators.
    int end = 0;
    while (end < text.size() && (text[end].isDigit() || text[end] == '-' || text[end] == '+')) ++end;
    // Going from right to left keeps the places still to come valid while text grows. The digit
    // test stops at a sign: "-123" stays as it is, with no separator after the minus.
    for (int i = end - kGroupDigits; i > 0 && text[i - 1].isDigit(); i -= kGroupDigits) text.insert(i, group);
    for (caret = int(text.size()); behind > 0 && caret > 0;) behind -= !IsGroup(text[--caret]);
    return text;
}

// The first format that is set wins: the editor's own, the field's, then the display format if it
// may be used. Grouping is added only when none is set, since a format decides about separators
// itself.
QString NumberProperties::EditText(double number, const Field* field) const
{
    QString format = EditFormat();
    if (format.isEmpty() && field) format = field->EditFormat;
    if (format.isEmpty() && UseDisplayFormatWhenEditing()) format = DisplayFormat();
    QString text = Formats::Current().FormatNumber(number, format);
    // Nobody types here; Grouped just needs a caret to move.
    int caret = 0;
    return format.isEmpty() && UseThousandSeparator() ? Grouped(text, caret) : text;
}

QString NumberProperties::DisplayText(const Variant& value, const ValueContext& context) const
{
    const Field* field = context.field;
    // The field's own text handler counts only while the editor isn't focused; a focused editor
    // shows the number that can be edited.
    if (!context.focused && field && field->OnGetText) return field->TextOf(value, true);
    // An empty value that may not be null goes on from here unless focused, and is shown as a
    // formatted 0.
    if (value.IsEmpty() && (context.focused || Nullable())) return context.focused ? QString() : NullString();
    double number = 0;
    // A value that is no number is shown as its text, but a focused editor starts empty instead.
    if (!value.IsEmpty() && !value.ReadDouble(number)) return context.focused ? QString() : value.ToText();
    if (context.focused) return EditText(number, field);
    QString format = DisplayFormat();
    if (format.isEmpty() && field) format = field->DisplayFormat;
    return Formats::Current().FormatNumber(number, format.isEmpty() ? UsualFormat() : format);
}

// Reads first, then applies the field's size, then the bounds. Numbers outside the bounds are
// refused, not moved to the nearest one, and the error names the bounds that are set.
bool NumberProperties::ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context) const
{
    if (!ReadNumber(text, value, error)) return false;
    const Field* const field = context.field;
    const bool isLimited = field && field->Type() == FieldType::Bcd && field->Size > 0;
    // Size counts all digits and Scale those after the decimal sign: with 10 and 2 the number must
    // stay below 10^8, so 99999999.99 passes and 100000000 doesn't. A negative Scale counts as 0.
    if (isLimited && std::fabs(value.ToDouble()) >= std::pow(10, field->Size - std::max(field->Scale, 0))) {
        error = QString("Číslo %1 je příliš velké.").arg(text);
        return false;
    }
    // Blank text passes even where it was read as 0 and MinValue is above 0, so an editor can be
    // left empty.
    if (text.trimmed().isEmpty() || value.IsNull() || Clamped(value.ToDouble()) == value.ToDouble()) return true;
    const auto shown = [](const Variant& bound) { return Formats::Current().FormatNumber(bound.ToDouble(), ",0.##"); };
    // At least one bound is set here, because Clamped changes nothing without bounds.
    error = MinValue().IsNull() ? QString("Hodnota může být nejvýše %1.").arg(shown(MaxValue()))
        : MaxValue().IsNull()   ? QString("Hodnota musí být nejméně %1.").arg(shown(MinValue()))
                                : QString("Hodnota musí být od %1 do %2.").arg(shown(MinValue()), shown(MaxValue()));
    return false;
}

bool NumberProperties::ReadNumber(const QString& text, Variant& value, QString& error) const
{
    // NullString must match exactly, while blanks around nothing don't matter. An editor that
    // isn't Nullable gets 0 from both.
    if (text.trimmed().isEmpty() || text == NullString()) {
        value = Nullable() ? Variant() : Variant(0.0);
        return true;
    }
    double number = 0;
    if (!Formats::Current().ReadNumber(text, number)) {
        error = QString("„%1“ není číslo.").arg(text);
        return false;
    }
    // Written with a negation so that NaN is refused along with numbers that are too large.
    if (!(std::fabs(number) <= kLargestNumber)) {
        error = QString("Číslo %1 je příliš velké.").arg(text);
        return false;
    }
    // The decimals are counted in the text, since the double no longer tells how many were typed.
    if (HasTooManyDecimals(text)) {
        error = QString("„%1“ není %2.").arg(text, Wanted());
        return false;
    }
    value = number;
    return true;
}

bool NumberProperties::IsTypedNumber(const QString& text) const
{
    double number = 0;
    const QString& decimal = Formats::Current().decimal;
    if (text == "-" || text == decimal || text == "-" + decimal) return true; // the beginning of one
    return Formats::Current().ReadNumber(text, number) && std::fabs(number) <= kLargestNumber;
}

// Counts what stands between the decimal sign and the exponent or the end. With two places
// allowed, "1,234e5" has three and is too long. Text without a decimal sign passes.
bool NumberProperties::HasTooManyDecimals(const QString& text) const
{
    const qsizetype point = text.indexOf(Formats::Current().decimal);
    if (point < 0) return false;
    qsizetype end = text.indexOf('e', point, Qt::CaseInsensitive);
    if (end < 0) end = text.size();
    return end - point - 1 > DecimalPlaces();
}

// What is typed stays, even if it is no number yet: without the digit that doesn't fit, the others would be another number.
// Leaving the editor judges it.
bool NumberProperties::CheckTyping(QString& text, int& caret, int inserted) const
{
    // Typed letters, removed letters and pasted text take different ways through here. Each
    // accepted change ends with the separators set anew, if they are in use.
    const Formats& formats = Formats::Current();
    if (text.isEmpty() || text == NullString()) return true;
    if (inserted == 0) { // taking letters away is always allowed
        if (UseThousandSeparator()) text = Grouped(text, caret);
        return true;
    }
    double number = 0;
    const bool pasted = inserted > 1; // in any form that reads as a number; it turns into plain digits
    // In these expressions \v stands for any vertical white space, line feeds included, so cells
    // below each other are caught as well as cells side by side.
    static const QRegularExpression breaks(QStringLiteral("[\\t\\v]")); // cells of a spreadsheet: together they are another number
    // Trimming comes first, so that the two letters cut off are the currency even if blanks follow
    // it.
    if (pasted && text.trimmed().endsWith(QStringLiteral("Kč"))) text = text.trimmed().chopped(2);
    int decimals = 0;
    // The text is trimmed before the search, because a single cell is often copied with a line
    // break at its end. Too many decimals refuse the paste here, before the number is formatted
    // and they could be lost.
    if (pasted && (text.trimmed().contains(breaks) || !formats.ReadNumber(text, number, &decimals) || decimals > DecimalPlaces()))
        return false;
    // The pasted form gives way to the formatted number, so the old caret means nothing and moves
    // to the end.
    if (pasted) caret = int((text = formats.FormatNumber(number)).size());
    QString clean;
    int cleanCaret = caret;
    for (int i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        // Each separator dropped left of the caret moves it back by one. Typing 5 behind "1 234"
        // gives "1 2345" with the caret at 6; clean is "12345" with the caret at 5, and Grouped
        // makes it "12 345" with the caret at 6. Without UseThousandSeparator a blank stays in and
        // is refused below.
        if (UseThousandSeparator() && IsGroup(c))
            cleanCaret -= i < caret;
        else
            clean += c == ',' || c == '.' ? formats.decimal : QString(c);
    }
    static const QString signs = "+-Ee";
    for (const QChar c : clean)
        if (!c.isDigit() && !signs.contains(c) && formats.decimal != c) return false;
    // A sign or exponent just typed stands left of the caret. Only then must the whole text be a
    // number or the beginning of one; digits may leave it unfinished.
    const bool isSign = !pasted && cleanCaret > 0 && signs.contains(clean[cleanCaret - 1]);
    if ((isSign && !IsTypedNumber(clean)) || (pasted && HasTooManyDecimals(clean))) return false;
    text = clean;
    caret = cleanCaret;
    if (UseThousandSeparator()) text = Grouped(text, caret);
    return true;
}

QString NumberProperties::PasteError() const { return QString("Vložený text není %1.").arg(Wanted()); }

// The words that both ReadNumber and PasteError put into their messages, so that a refusal names
// the same limit everywhere.
QString NumberProperties::Wanted() const
{
    return DecimalPlaces() > 0 ? QString("číslo s nejvýše %1 desetinnými místy").arg(DecimalPlaces()) : QString("celé číslo");
}

bool NumberEditBase::HandleDoubleClick()
{
    SelectAll();
    return true;
}

// With the currency "Kč" this gives ,0.00 "Kč"; without one just the two decimals remain.
QString TfwCurrencyEditProperties::UsualFormat() const
{
    const QString currency = Formats::Current().currency;
    return currency.isEmpty() ? ",0.00" : ",0.00 \"" + currency + "\"";
}

// Spin edit

TfwSpinEditProperties::TfwSpinEditProperties()
{
    Buttons = {EditButton{EditButton::Kind::Up}, EditButton{EditButton::Kind::Down}};
    // Only whole numbers can be typed until this is raised. ValueType doesn't change it, so a spin
    // edit for fractions needs both set.
    DecimalPlaces = 0;
}

// Unlike the base, this moves a number beyond the bounds to the nearest one and doesn't refuse it:
// with MaxValue 15, 99 becomes 15. Null stays null and isn't clamped.
bool TfwSpinEditProperties::ReadText(const QString& text, Variant& value, QString& error, const ValueContext&) const
{
    if (!ReadNumber(text, value, error)) return false;
    if (value.IsNull()) return true;
    const double number = Clamped(value.ToDouble());
    // Halves round away from zero: 2.5 becomes 3 and -2.5 becomes -3.
    value = ValueType() == SpinValue::Integer ? Variant(qint64(std::llround(number))) : Variant(number);
    return true;
}

// Starts from the text, not the stored value, so what was just typed counts. With MaxValue 15 and
// 99 typed, reading gives 15 and a step of -1 gives 14. An empty editor steps from 0.
void TfwCustomSpinEdit::Step(double by)
{
    if (!CanModify()) return;
    Variant now;
    QString error;
    // Text that can't be read is refused with its error and stays unstepped.
    if (!Active().ReadText(Text(), now, error, Context())) return void(Refuse(error));
    const double next = Active().Clamped(now.ToDouble() + by);
    Choose(Active().ValueType() == SpinValue::Integer ? Variant(qint64(std::llround(next))) : Variant(next));
}

void TfwCustomSpinEdit::ButtonClicked(int index)
{
    const EditButton::Kind kind = Active().Buttons()[index].kind;
    if (!IsFocused()) setFocus();
    if (kind == EditButton::Kind::Up)
        Step(Active().Increment());
    else if (kind == EditButton::Kind::Down)
        Step(-Active().Increment());
    // Every click reaches the base, also those on buttons that aren't arrows.
    NumberEditBase::ButtonClicked(index);
}

bool TfwCustomSpinEdit::HandleKey(QKeyEvent& key)
{
    // The keypad modifier is let through, so arrows on the number pad step too. With Shift, Ctrl
    // or Alt, or inside another control, the keys are left to others.
    if (key.modifiers() & ~Qt::KeypadModifier || InPlace()) return false;
    switch (key.key()) {
    case Qt::Key_Up: Step(Active().Increment()); return true;
    case Qt::Key_Down: Step(-Active().Increment()); return true;
    case Qt::Key_PageUp: Step(Active().LargeIncrement()); return true;
    case Qt::Key_PageDown: Step(-Active().LargeIncrement()); return true;
    default: return false;
    }
}

bool TfwCustomSpinEdit::HandleWheel(QWheelEvent& wheel)
{
    if (!IsFocused() || wheel.angleDelta().y() == 0) return false; // a form that is scrolled past it changes nothing
    // Only the direction counts: an event makes one step however far the wheel turned.
    Step(wheel.angleDelta().y() > 0 ? Active().Increment() : -Active().Increment());
    return true;
}
