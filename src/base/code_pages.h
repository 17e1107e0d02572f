// Texts in the 8-bit code pages 852 and 1250 to 1257. Nothing is lost unseen: what has no place in the other form throws
// Error, or becomes the replacement that the caller names.
#pragma once
#include <QByteArray>
#include <QString>

QString StringToWideCP(const QByteArray& bytes, int codePage, QChar replacement = {});
QByteArray WideToStringCP(const QString& text, int codePage, char replacement = 0);

// Of a text file: UTF-8, UTF-16 that says so at its beginning, or code page 1250 when it was written on an older system.
QString DecodeText(const QByteArray& bytes);
