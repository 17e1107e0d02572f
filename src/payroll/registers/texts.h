// Short texts as forms, readers and files want them.
#pragma once
#include <QString>

QString PadLeft(const QString& text, int width, QChar fill); // a longer text keeps its end
QString FilterPrintable(const QString& text); // what a chip reader sends besides characters goes away
QString NewGuidString(); // 36 characters with dashes
