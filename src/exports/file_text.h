// What files of other programs can hold: one byte for each character, so that columns keep their places. No letter stops a payment:
// one that the code page lacks loses its accent, the rest becomes "?".
#pragma once
#include <QByteArray>
#include <QString>

enum class FileCoding { Latin2 = 0, Windows = 1, Plain = 2 }; // code pages 852 and 1250, letters without accents; as batches store them

QByteArray EncodeForFile(const QString& text, FileCoding coding);
QByteArray ConvertWinLatin2(const QString& text, bool plain); // into code page 852, or into letters without accents
