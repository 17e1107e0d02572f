// Bar and QR codes.
#pragma once
#include <QImage>

QImage DrawCode(const QString& text, const QString& kind); // "QR", "Code128", "EAN"; throws Error for a text that it can't hold
