// Digests, check sums, Base64 and ciphers. Texts count as their bytes in code page 1250, as stored passwords were made.
#pragma once
#include <QByteArray>
#include <QString>
#include <array>

QByteArray MD5Digest(const QByteArray& bytes); // 16 bytes
QString MD5Hex(const QString& text); // 32 upper-case digits

quint32 CRC32Update(uchar byte, quint32 reg);
quint32 StreamCRC32(const QByteArray& bytes); // without the final inversion: the complement of the usual check value

// Values of the characters; -1 for those outside the alphabet.
using Base64Table = std::array<qint8, 256>;
// "=" and characters outside the alphabet end their group of four; blanks and line ends don't count.
QByteArray Base64DecodeWithTable(const QByteArray& text, const Base64Table& table);
QByteArray Base64Decode(const QByteArray& text);

QByteArray RC4(const QByteArray& bytes, const QByteArray& key); // enciphers and deciphers
// In Base64, keyed by the MD5 digest of the pass phrase. Throws Error for a letter outside the code page.
QString EncryptRC4Str(const QString& text, const QString& passPhrase);
QString DecryptRC4Str(const QString& text, const QString& passPhrase);

// In the zlib format. Decompressing throws Error for damaged bytes.
QByteArray ZlibCompress(const QByteArray& bytes);
QByteArray ZlibDecompress(const QByteArray& bytes);
// Of a gzip file. Throws Error for damaged bytes, and when more than `most` come out: a small answer may hold a huge one.
QByteArray Gunzip(const QByteArray& bytes, qsizetype most);
