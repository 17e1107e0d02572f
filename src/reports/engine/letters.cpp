#include "reports/engine/letters.h"
#include "base/formats.h"
#include <QFontMetricsF>
#include <cmath>
#include <map>

QStringList Wrap(const QString& text, double width, const TextStyle& style)
{
    FontCache& font = FontCache::Of(style);
    if (!text.contains('\n') && font.Width(text) <= width) return {text};
    QStringList lines;
    for (const QString& paragraph : text.split('\n')) {
        QString line;
        for (QString word : paragraph.split(' ')) {
            const QString longer = line.isEmpty() ? word : line + ' ' + word;
            if (font.Width(longer) <= width) {
                line = longer;
                continue;
            }
            if (!line.isEmpty()) lines.append(line);
            while (word.size() > 1 && font.Width(word) > width) { // wider than a line: parted anywhere
                qsizetype fits = word.size() - 1;
                while (fits > 1 && font.Width(QStringView(word).left(fits)) > width) --fits;
                lines.append(word.left(fits));
                word.remove(0, fits);
            }
            line = word;
        }
        lines.append(line);
    }
    return lines;
}

void Squeeze(PageItem& item, bool isNumber)
{
    constexpr int kSmallest = 6;
    while (item.style.size > kSmallest && FontCache::Of(item.style).Width(item.text) > item.at.width()) --item.style.size;
    FontCache& font = FontCache::Of(item.style);
    if (font.Width(item.text) <= item.at.width()) return;
    if (isNumber) {
        item.text = "###";
        return;
    }
    while (!item.text.isEmpty() && font.Width(item.text + QChar(0x2026)) > item.at.width()) item.text.chop(1);
    item.text += QChar(0x2026);
}

QString ValueText(const Variant& value, const QString& pattern)
{
    if (value.IsNull()) return {};
    if (value.GetType() == Variant::Type::Boolean) return value.ToBool() ? QStringLiteral("ano") : QString();
    if (value.GetType() == Variant::Type::DateTime) return Formats::Current().FormatDateTime(value.ToDateTime(), pattern);
    static const QString kUsual(kAmountPattern);
    if (value.IsNumber() && (!pattern.isEmpty() || value.GetType() == Variant::Type::Double))
        return Formats::Current().FormatNumber(value.ToDouble(), pattern.isEmpty() ? kUsual : pattern);
    double number = 0; // also one that was handed over as a text
    if (!pattern.isEmpty() && value.ReadDouble(number)) return Formats::Current().FormatNumber(number, pattern);
    return value.ToText();
}
