/*
 * Draws a flat button and keeps it in step with an action. SetAction connects both directions: a
 * change of the action runs ActionChanged, and a click triggers the action. Visibility needs the
 * consent of both the action's state and the access byte, since ShowAgain goes through show() and
 * so through the check in AccessControl.
 */
#include "controls/button.h"
#include <QPainter>
#include <QStyleOptionButton>

namespace {
const QColor kBorder(0x80, 0x80, 0x80), kDisabledBorder(0xC0, 0xC0, 0xC0);
constexpr int kDisabledAlpha = 127;

QPixmap Greyed(const QPixmap& picture)
{
    // The loop reads and writes plain 32-bit pixels, so the image must first have exactly this
    // format, with alpha not multiplied into the colours. Alpha is scaled down: 255 becomes 127,
    // and 128 becomes 63.
    QImage image = picture.toImage().convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < image.height(); ++y) {
        auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int grey = qGray(line[x]);
            line[x] = qRgba(grey, grey, grey, qAlpha(line[x]) * kDisabledAlpha / 255);
        }
    }
    QPixmap result = QPixmap::fromImage(image);
    // Keeps the size on dense screens: 32 pixels at a ratio of 2 still cover 16.
    result.setDevicePixelRatio(picture.devicePixelRatio());
    return result;
}
}

TfwButton::TfwButton(QWidget* parent)
    : AccessControl(parent)
{
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

TfwButton::TfwButton(const QString& caption, QWidget* parent)
    : TfwButton(parent)
{
    setText(caption);
}

void TfwButton::SetAction(QAction* action)
{
    if (action_) {
        // Both directions must be undone, or a click would go on running the old action beside the
        // new one.
        disconnect(action_, nullptr, this, nullptr);
        disconnect(this, &QPushButton::clicked, action_, &QAction::trigger);
    }
    action_ = action;
    if (!action) return;
    connect(action, &QAction::changed, this, &TfwButton::ActionChanged);
    connect(this, &QPushButton::clicked, action, &QAction::trigger);
    ActionChanged();
}

void TfwButton::ActionChanged()
{
    setText(action_->text());
    setToolTip(action_->toolTip());
    setEnabled(action_->isEnabled());
    action_->isVisible() ? ShowAgain() : hide();
    // A picture from SetPngImage stays, while one taken from the action follows its later changes.
    // An action without a picture leaves the present one in place.
    if (action_->icon().isNull() || (!icon().isNull() && !fromAction_)) return;
    fromAction_ = true;
    setIcon(action_->icon());
}

void TfwButton::SetPngImage(const QIcon& picture)
{
    fromAction_ = false;
    setIcon(picture);
}

void TfwButton::ShowAgain()
{
    // A new button also counts as hidden, but Qt sets this attribute only after an explicit show
    // or hide. That tells one that was hidden on purpose from one that was not shown yet.
    if (isHidden() && testAttribute(Qt::WA_WState_ExplicitShowHide)) show();
}

void TfwButton::AccessChanged()
{
    if (GetAccess() & faVisible) ShowAgain();
}

QSize TfwButton::sizeHint() const
{
    // Words 50 wide with a picture of 16 ask for 50 + 16 + 6 + 20 = 92, or for twelve average
    // characters if that is more. A button without text has no such minimum.
    const int picture = icon().isNull() ? 0 : iconSize().width() + (text().isEmpty() ? 0 : 6);
    const QSize words = fontMetrics().size(Qt::TextShowMnemonic, text());
    const int least = text().isEmpty() ? 0 : fontMetrics().averageCharWidth() * 12;
    return {std::max(least, words.width() + picture + 20), std::max(fontMetrics().height(), icon().isNull() ? 0 : iconSize().height()) + 8};
}

void TfwButton::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const bool pressed = isDown() || isChecked(), hot = underMouse() && isEnabled();
    painter.setPen(!isEnabled() ? kDisabledBorder : hasFocus() ? palette().color(QPalette::Highlight) : kBorder);
    painter.setBrush(pressed ? QColor(0xD4, 0xE2, 0xF0) : hot ? QColor(0xE9, 0xF1, 0xF9) : QColor(0xFB, 0xFB, 0xFB));
    // The half pixel puts the one-pixel border in the middle of whole pixels; with antialiasing it
    // would otherwise blur over two.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 2.5, 2.5);

    const QSize side = icon().isNull() ? QSize(0, 0) : iconSize();
    const int gap = side.width() > 0 && !text().isEmpty() ? 6 : 0;
    const int textWidth = fontMetrics().size(Qt::TextShowMnemonic, text()).width();
    // Picture and words are centred as one group. At a width of 100 with a picture of 16 and words
    // of 50 it starts at 14, and the words at 36. When there is too little room it starts at 4 and
    // the end is cut.
    int x = std::max(4, (width() - side.width() - gap - textWidth) / 2);
    if (side.width() > 0) {
        const QPixmap picture = icon().pixmap(side, devicePixelRatioF());
        painter.drawPixmap(x, (height() - side.height()) / 2, isEnabled() ? picture : Greyed(picture));
        x += side.width() + gap;
    }
    painter.setPen(palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::ButtonText));
    painter.drawText(QRect(x, 0, width() - x - 4, height()), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextShowMnemonic, text());
}
