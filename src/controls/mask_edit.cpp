#include "controls/mask_edit.h"
#include <QKeyEvent>
#include <QRegularExpression>

namespace {
struct Mask {
    QString qt; // in the line editor's own signs
    bool keepsLiterals = true;
    QChar blank = '_';
    std::vector<bool> literal; // place by place
    bool required = false;
};

// The stored signs and those of the line editor, which names digits the other way round.
constexpr std::pair<char, char> kMaskSigns[] = {
    {'0', '9'}, {'9', '0'}, {'#', '#'}, {'L', 'A'}, {'l', 'a'}, {'A', 'N'}, {'a', 'n'}, {'C', 'X'}, {'c', 'x'}};

Mask ReadMask(const QString& stored)
{
    Mask mask;
    // The parts behind the mask stand at its end, so that a mask may hold semicolons itself.
    static const QRegularExpression tail("^(.*?)(?:;([01]))?(?:;(.))?$", QRegularExpression::DotMatchesEverythingOption);
    const auto parts = tail.match(stored);
    mask.keepsLiterals = parts.captured(2) != "0";
    if (!parts.captured(3).isEmpty()) mask.blank = parts.captured(3)[0];
    const QString signs = parts.captured(1);
    for (int i = 0; i < signs.size(); ++i) {
        const QChar c = signs[i];
        if (c == '!') continue; // where blanks gather: the line editor keeps places as typed
        if (c == '<' && i + 1 < signs.size() && signs[i + 1] == '>') {
            mask.qt += '!';
            ++i;
            continue;
        }
        if (c == '<' || c == '>') {
            mask.qt += c;
            continue;
        }
        const auto sign =
            std::find_if(std::begin(kMaskSigns), std::end(kMaskSigns), [&](const auto& s) { return c == QLatin1Char(s.first); });
        if (sign != std::end(kMaskSigns)) {
            mask.qt += QLatin1Char(sign->second);
            mask.required |= QString("0LAC").contains(c);
            mask.literal.push_back(false);
            continue;
        }
        mask.qt += '\\';
        mask.qt += c == '\\' && i + 1 < signs.size() ? signs[++i] : c;
        mask.literal.push_back(true);
    }
    if (!mask.qt.isEmpty()) mask.qt += QString(";") + mask.blank;
    return mask;
}

bool FitsMask(const QString& text, const Mask& mask)
{
    QLineEdit judge;
    judge.setInputMask(mask.qt);
    judge.setText(text);
    return judge.hasAcceptableInput();
}

QString WithLiterals(const QString& bare, const Mask& mask)
{
    QLineEdit writer;
    writer.setInputMask(mask.qt);
    writer.setText(bare);
    return writer.displayText().replace(mask.blank, ' ').trimmed();
}

QString WithoutLiterals(const QString& shown, const Mask& mask)
{
    QString bare;
    for (int i = 0; i < shown.size() && i < int(mask.literal.size()); ++i) {
        if (!mask.literal[i]) bare += shown[i];
    }
    return bare.remove(mask.blank).trimmed();
}
}

QString MaskProperties::MaskFor(const Field* field) const { return EditMask().isEmpty() && field ? field->EditMask : EditMask(); }

QString MaskProperties::DisplayText(const Variant& value, const ValueContext& context) const
{
    const QString text = TextProperties::DisplayText(value, context);
    if (EchoMode() == ::EchoMode::Password && !context.focused) return QString(text.size(), QChar(0x2022));
    if (context.focused || text.isEmpty() || MaskKind() != ::MaskKind::Standard) return text;
    const QString stored = MaskFor(context.field);
    if (stored.isEmpty()) return text;
    const Mask mask = ReadMask(stored);
    return mask.keepsLiterals ? text : WithLiterals(text, mask);
}

bool MaskProperties::ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context) const
{
    const QString stored = MaskFor(context.field);
    if (text.isEmpty() || stored.isEmpty()) return TextProperties::ReadText(text, value, error, context);
    if (MaskKind() == ::MaskKind::RegExpr) {
        const QRegularExpression pattern(QRegularExpression::anchoredPattern(stored));
        if (pattern.isValid() && !pattern.match(text).hasMatch()) {
            error = "Hodnota neodpovídá předepsanému tvaru.";
            return false;
        }
        return TextProperties::ReadText(text, value, error, context);
    }
    const Mask mask = ReadMask(stored);
    const QString bare = WithoutLiterals(text, mask);
    if (bare.isEmpty()) { // nothing but the mask itself
        value = {};
        return true;
    }
    if (!FitsMask(text, mask)) {
        error = "Hodnota není úplná.";
        return false;
    }
    return TextProperties::ReadText(mask.keepsLiterals ? QString(text).replace(mask.blank, ' ').trimmed() : bare, value, error, context);
}

void TfwCustomMaskEdit::ApplyProperties()
{
    CustomTextEdit::ApplyProperties();
    Line().setEchoMode(Mask().EchoMode() == EchoMode::Password ? QLineEdit::Password : QLineEdit::Normal);
    const QString stored = Mask().MaskFor(CurrentField());
    const bool masked = IsFocused() && Mask().MaskKind() == MaskKind::Standard && !stored.isEmpty();
    const QString mask = masked ? ReadMask(stored).qt : QString();
    if (Line().inputMask() != mask) Line().setInputMask(mask);
}

void TfwCustomMaskEdit::Entered()
{
    CustomTextEdit::Entered();
    if (!Line().inputMask().isEmpty() && EditValue().IsEmpty()) Line().setCursorPosition(0);
}

bool TfwCustomButtonEdit::HandleKey(QKeyEvent& key)
{
    int pressed = key.key() | int(key.modifiers() & ~Qt::KeypadModifier);
    if (key.key() == Qt::Key_Enter) pressed = Qt::Key_Return | int(key.modifiers() & ~Qt::KeypadModifier);
    const auto& properties = static_cast<const TfwButtonEditProperties&>(ActiveProperties());
    if (properties.ClickKey() == 0 || pressed != properties.ClickKey() || properties.Buttons().empty()) return false;
    ButtonClicked(0);
    return true;
}
