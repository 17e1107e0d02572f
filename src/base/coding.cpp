/*
 * Turns texts and bytes into digests, check sums, Base64, RC4 output and zlib or gzip data,
 * keeping no state between calls. The two lookup tables are computed at compile time and only read
 * afterwards. Encrypting takes a text to code page bytes, through RC4 keyed by the MD5 digest of
 * the pass phrase, and on to Base64. Decrypting walks the same path backwards, so both must make
 * their key through the same helper.
 */
#include "base/coding.h"
#include "base/code_pages.h"
#include "base/error.h"
#include <QCryptographicHash>
#include <memory>
#include <numeric>
#include <string_view>
#include <zlib.h>

namespace {

constexpr int kStoredCodePage = 1250;

// A password may hold letters that the code page lacks; as UTF-8 it stays different from every other.
QByteArray DigestBytes(const QString& text)
{
    // Without a replacement the conversion throws for a letter it can't place, and that exception
    // switches the whole text to UTF-8, never a part of it.
    try {
        return WideToStringCP(text, kStoredCodePage);
    } catch (const Error&) {
        return text.toUtf8();
    }
}

constexpr std::array<quint32, 256> MakeCrcTable()
{
    std::array<quint32, 256> table{};
    for (quint32 i = 0; i < 256; ++i) {
        quint32 value = i;
        for (int bit = 0; bit < 8; ++bit) value = value & 1 ? value >> 1 ^ 0xEDB88320 : value >> 1;
        table[i] = value;
    }
    return table;
}
constexpr auto kCrcTable = MakeCrcTable();

constexpr Base64Table MakeBase64Table()
{
    Base64Table table;
    table.fill(-1);
    qint8 value = 0;
    for (char c : std::string_view("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/")) table[uchar(c)] = value++;
    return table;
}
constexpr Base64Table kBase64Table = MakeBase64Table();

}

QByteArray MD5Digest(const QByteArray& bytes) { return QCryptographicHash::hash(bytes, QCryptographicHash::Md5); }
QString MD5Hex(const QString& text) { return QString::fromLatin1(MD5Digest(DigestBytes(text)).toHex().toUpper()); }

// The register is shifted before the XOR, since >> binds tighter than ^. Passing the result back
// in as reg continues the sum over further bytes.
quint32 CRC32Update(uchar byte, quint32 reg) { return kCrcTable[(reg ^ byte) & 0xFF] ^ reg >> 8; }
quint32 StreamCRC32(const QByteArray& bytes)
{
    // The nine digits "123456789" give 0x340BC6D9 here, where the usual check value is 0xCBF43926.
    return std::accumulate(bytes.begin(), bytes.end(), 0xFFFFFFFFu, [](quint32 reg, char byte) { return CRC32Update(uchar(byte), reg); });
}

QByteArray Base64DecodeWithTable(const QByteArray& text, const Base64Table& table)
{
    QByteArray bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    quint32 group = 0;
    int taken = 0, valid = 0; // characters of this group, and those before its end
    auto flush = [&] {
        // Four characters give three bytes, three give two and two give one; a lone character has
        // too few bits and is dropped.
        for (int i = 0; i + 1 < valid; ++i) bytes += char(group >> (16 - 8 * i));
        group = 0;
        taken = valid = 0;
    };
    for (char c : text) {
        if (c == ' ' || c == '\r' || c == '\n' || c == '\t') continue;
        qint8 value = table[uchar(c)];
        // The two counts stay equal until the first character outside the alphabet; after it the
        // rest of the group adds no bits, so "TWE=" gives the two bytes "Ma".
        if (value >= 0 && valid == taken) group |= quint32(value) << (18 - 6 * valid++);
        if (++taken == 4) flush();
    }
    // A text without padding ends inside a group, and "TWE" would lose its bytes here. After a
    // full group this adds nothing.
    flush();
    return bytes;
}
QByteArray Base64Decode(const QByteArray& text) { return Base64DecodeWithTable(text, kBase64Table); }

QByteArray RC4(const QByteArray& bytes, const QByteArray& key)
{
    // The key index below is a remainder by the key's size, so an empty key would divide by zero.
    if (key.isEmpty()) throw Error(QStringLiteral("Chybí klíč šifry."));
    std::array<uchar, 256> state;
    std::iota(state.begin(), state.end(), uchar(0));
    for (int i = 0, j = 0; i < 256; ++i) {
        j = (j + state[i] + uchar(key[i % key.size()])) & 0xFF;
        std::swap(state[i], state[j]);
    }
    QByteArray out = bytes;
    int i = 0, j = 0;
    for (char& byte : out) {
        i = (i + 1) & 0xFF;
        j = (j + state[i]) & 0xFF;
        std::swap(state[i], state[j]);
        byte = char(byte ^ state[(state[i] + state[j]) & 0xFF]);
    }
    return out;
}

QString EncryptRC4Str(const QString& text, const QString& passPhrase)
{
    // The text gets no UTF-8 fallback as the pass phrase does, because decrypting reads the bytes
    // as code page 1250 only.
    return QString::fromLatin1(RC4(WideToStringCP(text, kStoredCodePage), MD5Digest(DigestBytes(passPhrase))).toBase64());
}

QString DecryptRC4Str(const QString& text, const QString& passPhrase)
{
    QByteArray bytes = RC4(Base64Decode(text.toLatin1()), MD5Digest(DigestBytes(passPhrase)));
    return StringToWideCP(bytes, kStoredCodePage, QChar::ReplacementCharacter);
}

QByteArray ZlibCompress(const QByteArray& bytes)
{
    // The bound covers the worst case, so the room always suffices. The call then replaces size
    // with the length really used.
    uLongf size = ::compressBound(uLong(bytes.size()));
    QByteArray out(qsizetype(size), Qt::Uninitialized);
    if (::compress(reinterpret_cast<Bytef*>(out.data()), &size, reinterpret_cast<const Bytef*>(bytes.constData()), uLong(bytes.size()))
        != Z_OK)
        throw std::bad_alloc();
    out.truncate(qsizetype(size));
    return out;
}

QByteArray ZlibDecompress(const QByteArray& bytes)
{
    // The stream doesn't tell its length: try with ever more room.
    for (qsizetype room = std::max<qsizetype>(bytes.size(), 64) * 4;; room *= 4) {
        QByteArray out(room, Qt::Uninitialized);
        // Set anew for each try, because uncompress reads it as the room and overwrites it with a
        // length.
        uLongf size = uLongf(room);
        int result = ::uncompress(
            reinterpret_cast<Bytef*>(out.data()), &size, reinterpret_cast<const Bytef*>(bytes.constData()), uLong(bytes.size()));
        if (result == Z_BUF_ERROR) continue;
        if (result != Z_OK) throw Error(QStringLiteral("Komprimovaná data jsou poškozena."));
        out.truncate(qsizetype(size));
        return out;
    }
}

QByteArray Gunzip(const QByteArray& bytes, qsizetype most)
{
    if (bytes.isEmpty()) return {};
    constexpr int kGzip = 16 + MAX_WBITS, kPart = 1 << 16;
    const auto damaged = [] { return Error(QStringLiteral("Komprimovaná data jsou poškozena.")); };
    z_stream stream{};
    if (inflateInit2(&stream, kGzip) != Z_OK) throw damaged();
    // Frees zlib's inner state on the throws below too; it is set up only after the initialisation
    // succeeded.
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> owned(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.constData()));
    stream.avail_in = uInt(bytes.size());
    QByteArray out, part(kPart, Qt::Uninitialized);
    for (int result = Z_OK; result != Z_STREAM_END;) {
        stream.next_out = reinterpret_cast<Bytef*>(part.data());
        stream.avail_out = kPart;
        result = inflate(&stream, Z_NO_FLUSH);
        if (result != Z_OK && result != Z_STREAM_END) throw damaged();
        out.append(part.constData(), kPart - qsizetype(stream.avail_out));
        // Tested after each part of 64 KiB, so the output never grows more than one part beyond
        // the limit.
        if (out.size() > most) throw Error(QStringLiteral("Rozbalená data jsou příliš dlouhá."));
    }
    return out;
}
