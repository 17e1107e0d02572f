#include "controls/grid_theme.h"
#include <QPainterPath>
#include <QTextLayout>
#include <cmath>

GridTheme::Advances::Advances(const QFont& font)
    : metrics(font)
{
    for (size_t c = 0; c < common.size(); ++c) common[c] = float(metrics.horizontalAdvance(QChar(char16_t(c))));
}

float GridTheme::Advances::Of(QChar letter) const
{
    return letter.unicode() < common.size() ? common[letter.unicode()] : float(metrics.horizontalAdvance(letter));
}

namespace {
QFont BoldOf(QFont font)
{
    font.setBold(true);
    return font;
}
}

GridTheme::GridTheme(const QFont& usual)
    : font(usual)
    , bold(BoldOf(usual))
    , plain_(font)
    , strong_(bold)
{
    const QFontMetrics metrics(font);
    ascent_ = metrics.ascent();
    textHeight_ = metrics.height();
    rowHeight = textHeight_ + 5;
    headerHeight = textHeight_ + 7;
    groupHeight = textHeight_ + 7;
}

int GridTheme::TextWidth(QStringView text, bool isBold) const
{
    const Advances& advances = isBold ? strong_ : plain_;
    float width = 0;
    for (QChar c : text) width += advances.Of(c);
    return int(std::ceil(width));
}

void GridTheme::DrawText(
    QPainter& painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold, bool ellipsis) const
{
    if (text.isEmpty() || rect.width() <= 0) return;
    const Advances& advances = isBold ? strong_ : plain_;
    const float room = float(rect.width());
    const float dots = ellipsis ? advances.Of(QChar(0x2026)) : 0;
    float width = 0;
    qsizetype fits = 0; // letters that leave room for the dots
    float fitsWidth = 0;
    qsizetype i = 0;
    for (; i < text.size() && text[i] != '\n' && width <= room; ++i) {
        width += advances.Of(text[i]);
        if (width + dots <= room) {
            fits = i + 1;
            fitsWidth = width;
        }
    }
    const bool cut = width > room + 0.5f || i < text.size();
    QString shown = cut ? text.left(fits) : text;
    if (cut && ellipsis) shown += QChar(0x2026);
    if (cut) width = fitsWidth + dots;
    float x = float(rect.left());
    if (alignment & Qt::AlignRight)
        x += std::max(0.f, room - width);
    else if (alignment & Qt::AlignHCenter)
        x += std::max(0.f, (room - width) / 2);
    const int free = rect.height() - textHeight_;
    const int y = rect.top() + (alignment & Qt::AlignTop ? 0 : alignment & Qt::AlignBottom ? free : free / 2) + ascent_;
    const QFont& wanted = isBold ? bold : font;
    if (painter.font() != wanted) painter.setFont(wanted);
    painter.drawText(QPointF(std::round(x), y), shown);
}

int GridTheme::WrappedHeight(const QString& text, int width, int maxLines) const
{
    if (TextWidth(text) <= width && !text.contains('\n')) return textHeight_;
    const int height = QFontMetrics(font).boundingRect(QRect(0, 0, std::max(1, width), 1 << 20), Qt::TextWordWrap, text).height();
    return maxLines > 0 ? std::min(height, maxLines * textHeight_) : height;
}

void GridTheme::DrawWrapped(QPainter& painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold) const
{
    painter.setFont(isBold ? bold : font);
    painter.drawText(rect, int(alignment) | Qt::TextWordWrap, text);
}

void GridTheme::DrawHeader(QPainter& painter, const QRect& rect, const QString& caption, Qt::Alignment alignment, SortOrder order, bool hot,
    const TfwStyle& style) const
{
    const QColor back = style.Color.value_or(header);
    painter.fillRect(rect, hot ? back.darker(104) : back);
    painter.fillRect(QRect(rect.right(), rect.top(), 1, rect.height()), line);
    painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), line);
    QRect inside = rect.adjusted(kMargin, 0, -kMargin, -1);
    constexpr int kMarkWidth = 7, kMarkHeight = 4;
    if (order != SortOrder::None && inside.width() > 2 * kMarkWidth) {
        const QPoint corner(inside.right() - kMarkWidth + 1, inside.center().y() - kMarkHeight / 2 + 1);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(quietText);
        const int tip = order == SortOrder::Ascending ? 0 : kMarkHeight, base = kMarkHeight - tip;
        painter.drawPolygon(QPolygonF({QPointF(corner.x(), corner.y() + base), QPointF(corner.x() + kMarkWidth, corner.y() + base),
            QPointF(corner.x() + kMarkWidth / 2., corner.y() + tip)}));
        painter.setRenderHint(QPainter::Antialiasing, false);
        inside.setRight(corner.x() - 3);
    }
    painter.setPen(style.TextColor.value_or(headerText));
    if (rect.height() >= 2 * textHeight_)
        DrawWrapped(painter, inside, caption, alignment, style.Bold.value_or(false));
    else
        DrawText(painter, inside, caption, alignment, style.Bold.value_or(false));
}

void GridTheme::DrawExpandButton(QPainter& painter, const QPoint& middle, bool expanded) const
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(quietText, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Qt::NoBrush);
    constexpr double kHalf = 3.5, kDeep = 1.75;
    const QPointF m = QPointF(middle) + QPointF(0.5, 0.5);
    painter.drawPolyline(expanded ? QPolygonF({m + QPointF(-kHalf, -kDeep), m + QPointF(0, kDeep), m + QPointF(kHalf, -kDeep)})
                                  : QPolygonF({m + QPointF(-kDeep, -kHalf), m + QPointF(kDeep, 0), m + QPointF(-kDeep, kHalf)}));
    painter.restore();
}

void GridTheme::DrawIndicator(QPainter& painter, const QRect& rect, Mark mark) const
{
    painter.fillRect(rect, header);
    painter.fillRect(QRect(rect.right(), rect.top(), 1, rect.height()), line);
    painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), gridLine);
    if (mark == Mark::None) return;
    const QPointF m = QRectF(rect).center();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(accent);
    if (mark == Mark::Current)
        painter.drawPolygon(QPolygonF({m + QPointF(-2, -4), m + QPointF(2.5, 0), m + QPointF(-2, 4)}));
    else if (mark == Mark::Edited)
        painter.drawRoundedRect(QRectF(m.x() - 2, m.y() - 4.5, 3, 9), 1, 1);
    else
        painter.drawEllipse(m - QPointF(0.5, 0), 2.5, 2.5);
    painter.restore();
}
