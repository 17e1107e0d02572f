#include "controls/grid_theme.h"
#include "controls/look.h"
#include <QGlyphRun>
#include <QPaintEngine>
#include <QTextLayout>
#include <cmath>

namespace {
constexpr QChar kDots(0x2026);
}

GridTheme::Advances::Advances(const QFont& font)
    : metrics(font)
    , raw(QRawFont::fromFont(font))
    , dots(float(metrics.horizontalAdvance(kDots)))
{
    for (size_t c = 0; c < common.size(); ++c) {
        common[c] = float(metrics.horizontalAdvance(QChar(char16_t(c))));
        const QList<quint32> found = raw.glyphIndexesForString(QChar(char16_t(c)));
        glyphs[c] = found.isEmpty() ? 0 : found.front();
    }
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
    , scale(LetterScale(usual))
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

// Letters of the common alphabets need no shaping, which is most of what drawing a short text costs.
bool GridTheme::DrawLetters(QPainter& painter, const QPointF& at, const QString& text, const Advances& advances) const
{
    constexpr qsizetype kMost = 256;
    if (text.size() > kMost || painter.paintEngine()->type() != QPaintEngine::Raster) return false; // paper keeps real texts
    std::array<quint32, kMost> glyphs;
    std::array<QPointF, kMost> places;
    float x = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t c = text[i].unicode();
        if (c >= advances.glyphs.size() || !advances.glyphs[c]) return false;
        glyphs[size_t(i)] = advances.glyphs[c];
        places[size_t(i)] = QPointF(x, 0);
        x += advances.common[c];
    }
    QGlyphRun run;
    run.setRawFont(advances.raw);
    run.setRawData(glyphs.data(), places.data(), int(text.size()));
    painter.drawGlyphRun(at, run);
    return true;
}

void GridTheme::DrawPageTitle(QPainter& painter, int width, const QString& title, const QString& origin) const
{
    const int taken = std::min(width / 2, TextWidth(origin) + kIndent);
    painter.setPen(text);
    DrawText(painter, QRect(0, 0, width - taken, headerHeight), title, Qt::AlignLeft | Qt::AlignVCenter, true);
    DrawText(painter, QRect(width - taken, 0, taken, headerHeight), origin, Qt::AlignRight | Qt::AlignVCenter);
}

void GridTheme::DrawText(
    QPainter& painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold, bool ellipsis) const
{
    if (text.isEmpty() || rect.width() <= 0) return;
    const Advances& advances = isBold ? strong_ : plain_;
    const float room = float(rect.width());
    const float dots = ellipsis ? advances.dots : 0;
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
    if (cut && ellipsis) shown += kDots;
    if (cut) width = fitsWidth + dots;
    float x = float(rect.left());
    if (alignment & Qt::AlignRight)
        x += std::max(0.f, room - width);
    else if (alignment & Qt::AlignHCenter)
        x += std::max(0.f, (room - width) / 2);
    const int free = rect.height() - textHeight_;
    const int y = rect.top() + (alignment & Qt::AlignTop ? 0 : alignment & Qt::AlignBottom ? free : free / 2) + ascent_;
    const QPointF start(std::round(x), y);
    if (DrawLetters(painter, start, shown, advances)) return;
    const QFont& wanted = isBold ? bold : font;
    if (painter.font() != wanted) painter.setFont(wanted);
    painter.drawText(start, shown);
}

int GridTheme::WrappedHeight(const QString& text, int width, int maxLines) const
{
    if (TextWidth(text) <= width && !text.contains('\n')) return textHeight_;
    return Wrap(nullptr, QRect(0, 0, width, maxLines > 0 ? maxLines * textHeight_ : 1 << 20), text, Qt::AlignLeft, false);
}

void GridTheme::DrawWrapped(QPainter& painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold) const
{
    Wrap(&painter, rect, text, alignment, isBold);
}

// Breaks between words, and inside one that is longer than the line. What doesn't fit below ends in an ellipsis.
int GridTheme::Wrap(QPainter* painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold) const
{
    QString lines = text;
    QTextLayout layout(lines.replace('\n', QChar::LineSeparator), isBold ? bold : font);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    std::vector<QString> shown;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(std::max(1, rect.width()));
        const bool isLast = int(shown.size() + 2) * textHeight_ > rect.height();
        shown.push_back(isLast ? lines.mid(line.textStart()) : lines.mid(line.textStart(), line.textLength()).trimmed());
        if (isLast) break;
    }
    layout.endLayout();
    const int height = int(shown.size()) * textHeight_;
    if (!painter) return height;
    const int free = std::max(0, rect.height() - height);
    int y = rect.top() + (alignment & Qt::AlignVCenter ? free / 2 : alignment & Qt::AlignBottom ? free : 0);
    for (QString& line : shown) {
        DrawText(*painter, QRect(rect.left(), y, rect.width(), textHeight_), line.replace(QChar::LineSeparator, ' '), alignment, isBold);
        y += textHeight_;
    }
    return height;
}

void GridTheme::DrawHeader(QPainter& painter, const QRect& rect, const QString& caption, Qt::Alignment alignment, SortOrder order, bool hot,
    const TfwStyle& style) const
{
    const QColor back = style.Color.value_or(header);
    painter.fillRect(rect, hot ? back.darker(104) : back);
    painter.fillRect(QRect(rect.right(), rect.top(), 1, rect.height()), line);
    painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), line);
    QRect inside = rect.adjusted(kMargin, 1, -kMargin, -2);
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
