#include "controls/edit_buttons.h"
#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <QToolTip>
#include <algorithm>

EditButtonBox::EditButtonBox(QWidget* parent)
    : QWidget(parent)
{
    setFocusPolicy(Qt::NoFocus);
    setMouseTracking(true);
    setCursor(Qt::ArrowCursor);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
}

void EditButtonBox::SetButtons(const std::vector<EditButton>& buttons)
{
    buttons_ = buttons;
    hot_ = pressed_ = -1;
    setVisible(std::any_of(buttons_.begin(), buttons_.end(), [](const EditButton& b) { return b.visible; }));
    updateGeometry();
    update();
}

int EditButtonBox::WidthOf(const EditButton& button) const
{
    if (!button.visible) return 0;
    if (button.width > 0) return button.width;
    const int usual = fontMetrics().height() + 4;
    return button.kind == EditButton::Kind::Text ? std::max(usual, fontMetrics().horizontalAdvance(button.caption) + 12) : usual;
}

bool EditButtonBox::IsLowerHalf(int index) const
{
    return index > 0 && buttons_[index].kind == EditButton::Kind::Down && buttons_[index - 1].kind == EditButton::Kind::Up;
}

QRect EditButtonBox::ButtonRect(int index) const
{
    if (IsLowerHalf(index)) return ButtonRect(index - 1).translated(0, height() / 2);
    int x = 0;
    for (int i = 0; i < index; ++i) x += IsLowerHalf(i) ? 0 : WidthOf(buttons_[i]);
    const bool upperHalf = index + 1 < int(buttons_.size()) && IsLowerHalf(index + 1);
    return {x, 0, WidthOf(buttons_[index]), upperHalf ? height() / 2 : height()};
}

QSize EditButtonBox::sizeHint() const
{
    int width = 0;
    for (int i = 0; i < int(buttons_.size()); ++i) width += IsLowerHalf(i) ? 0 : WidthOf(buttons_[i]);
    return {width, fontMetrics().height() + 4};
}

int EditButtonBox::ButtonAt(const QPoint& point) const
{
    for (int i = 0; i < int(buttons_.size()); ++i) {
        if (buttons_[i].enabled && ButtonRect(i).contains(point)) return i;
    }
    return -1;
}

void EditButtonBox::PaintButton(QPainter& painter, const QRect& rect, const EditButton& button) const
{
    using Kind = EditButton::Kind;
    const QColor ink = isEnabled() && button.enabled ? QColor(0x4A, 0x52, 0x5C) : QColor(0xB0, 0xB4, 0xB8);
    const QPointF c = QRectF(rect).center();
    const double unit = fontMetrics().height() / 15.0;
    painter.setPen(QPen(ink, 1.4 * unit, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    if (button.kind == Kind::Text) {
        painter.drawText(rect, Qt::AlignCenter, button.caption);
    } else if (!button.glyph.isNull()) {
        const int side = fontMetrics().height();
        const QRect place(int(c.x() - side / 2.0 + 0.5), int(c.y() - side / 2.0 + 0.5), side, side);
        button.glyph.paint(&painter, place, Qt::AlignCenter, isEnabled() && button.enabled ? QIcon::Normal : QIcon::Disabled);
    } else if (button.kind == Kind::Ellipsis || button.kind == Kind::Glyph) {
        painter.setBrush(ink);
        painter.setPen(Qt::NoPen);
        for (int i = -1; i <= 1; ++i) painter.drawEllipse(c + QPointF(i * 4 * unit, 2 * unit), 1.1 * unit, 1.1 * unit);
    } else { // an arrow, up or down
        const double tip = (button.kind == Kind::Up ? -1.8 : 1.8) * unit;
        painter.setBrush(Qt::NoBrush);
        painter.drawPolyline(QPolygonF{c + QPointF(-3.4 * unit, -tip), c + QPointF(0, tip), c + QPointF(3.4 * unit, -tip)});
    }
}

void EditButtonBox::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    for (int i = 0; i < int(buttons_.size()); ++i) {
        if (!buttons_[i].visible) continue;
        const QRect rect = ButtonRect(i);
        if (i == hot_ || i == pressed_) {
            painter.setPen(Qt::NoPen);
            painter.setBrush(QColor(0x2F, 0x6F, 0xB5, i == pressed_ ? 64 : 28));
            painter.drawRoundedRect(rect.adjusted(1, 1, -1, -1), 2, 2);
        }
        PaintButton(painter, rect, buttons_[i]);
    }
}

void EditButtonBox::mousePressEvent(QMouseEvent* event)
{
    pressed_ = event->button() == Qt::LeftButton ? ButtonAt(event->pos()) : -1;
    update();
}

void EditButtonBox::mouseMoveEvent(QMouseEvent* event)
{
    const int hot = ButtonAt(event->pos());
    if (hot == hot_) return;
    hot_ = hot;
    update();
}

void EditButtonBox::mouseReleaseEvent(QMouseEvent* event)
{
    const int clicked = pressed_ >= 0 && pressed_ == ButtonAt(event->pos()) ? pressed_ : -1;
    pressed_ = -1;
    update();
    if (clicked >= 0 && OnClick) OnClick(clicked);
}

void EditButtonBox::leaveEvent(QEvent*)
{
    hot_ = -1;
    update();
}

bool EditButtonBox::event(QEvent* event)
{
    if (event->type() != QEvent::ToolTip) return QWidget::event(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const int button = ButtonAt(help->pos());
    QToolTip::showText(help->globalPos(), button < 0 ? QString() : buttons_[button].hint, this);
    return true;
}
