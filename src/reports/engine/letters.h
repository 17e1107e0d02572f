// How wide texts are and how they fit their places. Letters have fixed widths, the same on screen, picture and PDF.
#pragma once
#include "reports/engine/pages.h"
#include <QFontMetricsF>

constexpr char kAmountPattern[] = "#,##0.00;-#,##0.00;#"; // nothing for 0
constexpr double kPointSize = 35.2778; // hundredths of a millimetre

// Sizes in pixels of the painter's own unit, neither hinted nor kerned: a text is as wide as its letters, on screen, picture and PDF alike.
struct FontCache {
    QFont font;
    std::vector<float> advance = std::vector<float>(0x250, -1.f);
    double ascent, height;

    explicit FontCache(const TextStyle& style)
        : font("Liberation Sans")
    {
        font.setPixelSize(int(std::lround(style.size * kPointSize)));
        font.setBold(style.bold);
        font.setItalic(style.italic);
        font.setUnderline(style.underline);
        font.setHintingPreference(QFont::PreferNoHinting);
        font.setKerning(false);
        font.setStyleStrategy(QFont::PreferNoShaping);
        const QFontMetricsF metrics(font);
        ascent = metrics.ascent();
        height = metrics.height();
    }
    double Width(QStringView text)
    {
        double width = 0;
        for (const QChar c : text) {
            if (c.unicode() >= advance.size()) return QFontMetricsF(font).horizontalAdvance(text.toString());
            float& one = advance[c.unicode()];
            if (one < 0) one = float(QFontMetricsF(font).horizontalAdvance(c));
            width += one;
        }
        return width;
    }
    static FontCache& Of(const TextStyle& style)
    {
        thread_local std::map<TextStyle, FontCache> fonts; // long reports are painted by several threads
        return fonts.try_emplace(style, style).first->second;
    }
};

QStringList Wrap(const QString& text, double width, const TextStyle& style);
// One line that must not leave its place: smaller letters first, then an end cut off. Half a number is worse than none.
void Squeeze(PageItem& item, bool isNumber);
QString ValueText(const Variant& value, const QString& pattern);
