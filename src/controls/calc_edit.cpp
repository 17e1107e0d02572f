/*
 * A pocket calculator in a popup whose result becomes the editor's value. PreparePopup starts it
 * with the shown number; buttons and keys both go through TfwCalcBase::Press, which hands each
 * character to Calculator and shows its display. It works strictly from left to right, without
 * precedence: 2 + 3 * 4 = gives 20. Only "=" without an error closes the popup and chooses the
 * result.
 */
#include "controls/calc_edit.h"
#include "base/formats.h"
#include "controls/glyphs.h"
#include <QGridLayout>
#include <QKeyEvent>
#include <QPushButton>

QIcon TfwCalcEditProperties::ButtonGlyph() const { return CalculatorGlyph(); }

void Calculator::Start(double value)
{
    *this = {};
    total_ = value;
}

QString Calculator::Display() const
{
    if (failed_) return "Chyba";
    return typed_.isEmpty() ? Formats::Current().FormatNumber(total_) : typed_;
}

double Calculator::Result() const
{
    // Falls back to the running total when what was typed can't be read as a number.
    double typed = 0;
    return Formats::Current().ReadNumber(typed_, typed) ? typed : total_;
}

void Calculator::Compute()
{
    // With no new number the waiting operation stays as it is, and Press may then replace it: 5 +
    // * 3 = gives 15.
    if (typed_.isEmpty()) return;
    const double right = Result();
    typed_.clear();
    switch (operation_.unicode()) {
    case '+': total_ += right; break;
    case '-': total_ -= right; break;
    case '*': total_ *= right; break;
    case '/':
        // Division by zero leaves the total alone and sets the error, after which Press accepts
        // nothing but C.
        failed_ = right == 0;
        if (!failed_) total_ /= right;
        break;
    // No operation is waiting, for instance after "=", so the typed number starts a new sum.
    default: total_ = right;
    }
    operation_ = {};
}

void Calculator::Press(QChar key)
{
    if (key == 'C') return Start(0);
    if (failed_) return;
    if (key.isDigit()) {
        typed_ += key;
    } else if (key == ',' || key == '.') {
        // A separator pressed first gives a leading zero, and a second one is ignored. Comma and
        // point both write the separator of the current format.
        if (typed_.isEmpty()) typed_ = "0";
        if (!typed_.contains(Formats::Current().decimal)) typed_ += Formats::Current().decimal;
    } else if (key == 'B') {
        // Shortens only what is being typed; a computed total isn't touched.
        typed_.chop(1);
    } else if (key == '%') { // of the number before: 200 + 10 % is 220
        const double share = Result() / 100;
        typed_ = Formats::Current().FormatNumber(operation_ == '+' || operation_ == '-' ? total_ * share : share);
    } else if (QString("+-*/=").contains(key)) {
        Compute();
        if (key != '=') operation_ = key;
    }
}

QWidget* TfwCalcBase::PopupContent()
{
    if (pad_) return pad_;
    pad_ = new QWidget(this);
    pad_->hide();
    pad_->setAutoFillBackground(true);
    auto* grid = new QGridLayout(pad_);
    grid->setContentsMargins(6, 6, 6, 6);
    grid->setSpacing(3);
    const QString keys = "CB%/789*456-123+0,=";
    for (int i = 0; i < keys.size(); ++i) {
        const QChar key = keys[i];
        auto* button = new QPushButton(key == 'B' ? QString(QChar(0x2190)) : key == '*' ? QString(QChar(0xD7)) : QString(key), pad_);
        // A click must not take the focus, so that typing can go on as before.
        button->setFocusPolicy(Qt::NoFocus);
        button->setFixedWidth(fontMetrics().height() * 2 + 6);
        connect(button, &QPushButton::clicked, this, [this, key] { Try([&] { Press(key); }); });
        if (key == '=') {
            button->setFixedWidth(button->width() * 2 + grid->spacing());
            // "=" is the key at index 18, so it lands in row 4, column 2 and fills the last two
            // columns, with the gap between them added to its width.
            grid->addWidget(button, i / 4, i % 4, 1, 2);
        } else
            grid->addWidget(button, i / 4, i % 4);
    }
    return pad_;
}

bool TfwCalcBase::PreparePopup()
{
    before_ = Text();
    calculator_.Start(Variant(before_).ToDouble());
    return true;
}

void TfwCalcBase::Press(QChar key)
{
    calculator_.Press(key);
    if (key != '=' || calculator_.Failed()) {
        ShowText(calculator_.Display());
        return;
    }
    // The value comes from the calculator and not from the displayed text, so formatting can't
    // shorten it.
    const double result = calculator_.Result();
    ClosePopup();
    Choose(result);
}

bool TfwCalcBase::PopupKey(QKeyEvent& key)
{
    if (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter)
        Press('=');
    else if (key.key() == Qt::Key_Backspace)
        Press('B');
    else if (!key.text().isEmpty())
        Press(key.text()[0].toUpper());
    // Each key counts as handled, also those the calculator ignores. Upper case above lets a typed
    // c clear as C does.
    return true;
}
