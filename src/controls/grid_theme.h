// Colours, fonts and sizes of grids, tree lists and pivots, and the small pieces that all of them paint alike.
#pragma once
#include "controls/access.h"
#include "controls/grid_options.h"
#include <QFont>
#include <QFontMetrics>
#include <QPainter>
#include <QRawFont>
#include <array>

struct GridTheme {
    explicit GridTheme(const QFont& font);

    QFont font, bold;
    QColor background{0xFF, 0xFF, 0xFF}, text{0x22, 0x27, 0x2D}, quietText{0x6B, 0x74, 0x7E};
    QColor gridLine{0xF0, 0xF0, 0xF0}, line{0xC0, 0xC0, 0xC0};
    QColor header{0xF4, 0xF6, 0xF8}, headerText{0x3C, 0x46, 0x50}, footer{0xF7, 0xF8, 0xFA};
    QColor group{0xEE, 0xF2, 0xF7}, groupText{0x23, 0x3F, 0x61};
    QColor selection{0xCC, 0xE1, 0xF7}, idleSelection{0xE4, 0xE8, 0xEC}, accent{0x2F, 0x6F, 0xB5}, found{0xFF, 0xE0, 0x8A};

    int rowHeight, headerHeight, groupHeight;
    double scale; // of widths, which are kept as for usual letters
    int Shown(int width) const { return qRound(width * scale); }
    int Kept(int shown) const { return qRound(shown / scale); }
    static constexpr int kIndicatorWidth = 12, kIndent = 18, kMargin = 4, kButton = 9;

    int TextWidth(QStringView text, bool isBold = false) const; // quick: by single letters
    // Text on one line, cut with an ellipsis where it doesn't fit.
    void DrawText(QPainter& painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold = false,
        bool ellipsis = true) const;
    // The first line of a printed list; `origin`: whose it is and of when.
    void DrawPageTitle(QPainter& painter, int width, const QString& title, const QString& origin) const;
    int WrappedHeight(const QString& text, int width, int maxLines) const;
    void DrawWrapped(QPainter& painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold = false) const;

    // A header with its thin border; `hot` while the mouse is over or drags it.
    void DrawHeader(QPainter& painter, const QRect& rect, const QString& caption, Qt::Alignment alignment,
        SortOrder order = SortOrder::None, bool hot = false, const TfwStyle& style = {}) const;
    void DrawExpandButton(QPainter& painter, const QPoint& middle, bool expanded) const;
    enum class Mark { None, Current, Edited, New };
    void DrawIndicator(QPainter& painter, const QRect& rect, Mark mark) const;

private:
    int Wrap(QPainter* painter, const QRect& rect, const QString& text, Qt::Alignment alignment, bool isBold) const; // the height taken
    struct Advances { // of single letters, the common ones at hand
        explicit Advances(const QFont& font);
        float Of(QChar letter) const;
        QFontMetricsF metrics;
        QRawFont raw;
        std::array<float, 0x180> common;
        float dots; // of an ellipsis
        std::array<quint32, 0x180> glyphs; // 0: the font has none
    };
    bool DrawLetters(QPainter& painter, const QPointF& at, const QString& text, const Advances& advances) const;
    Advances plain_, strong_;
    int ascent_, textHeight_;
};
