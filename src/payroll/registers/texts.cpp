#include "payroll/registers/texts.h"
#include <QUuid>
#include <algorithm>
#include <iterator>

QString PadLeft(const QString& text, int width, QChar fill) { return text.right(width).rightJustified(width, fill); }

QString FilterPrintable(const QString& text)
{
    QString kept;
    std::copy_if(text.begin(), text.end(), std::back_inserter(kept), [](QChar c) { return c.unicode() >= 32 && c.unicode() <= 127; });
    return kept;
}

QString NewGuidString() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }
