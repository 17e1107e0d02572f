// Workbooks and documents as the catalogue keeps them: what every reader of LZHUF ("-lh1-" in archives) unpacks, behind the length of
// the file in 4 bytes, the lowest first.
#pragma once
#include <QByteArray>

QByteArray CompressStreamLzh(const QByteArray& file);
QByteArray DecompressStreamLzh(const QByteArray& packed); // throws Error when it is damaged
