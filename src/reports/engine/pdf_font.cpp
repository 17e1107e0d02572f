#include "reports/engine/pdf_font.h"
#include "base/coding.h"
#include "reports/engine/letters.h"
#include <QtEndian>
#include <algorithm>
#include <map>
#include <qpdf/QPDF.hh>
#include <set>

namespace {

qint16 ReadShort(const QByteArray& table, qsizetype at)
{
    return at + 2 <= table.size() ? qFromBigEndian<qint16>(table.constData() + at) : 0;
}
quint16 ReadNumber(const QByteArray& table, qsizetype at) { return quint16(ReadShort(table, at)); }
template <typename T> void Append(QByteArray& bytes, T number)
{
    number = qToBigEndian(number);
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

// The outlines of a TrueType font
class Outlines {
public:
    explicit Outlines(const QRawFont& font)
        : glyphs_(font.fontTable("glyf"))
        , places_(font.fontTable("loca"))
        , isLong_(ReadShort(font.fontTable("head"), 50) != 0)
        , count_(int(places_.size() / (isLong_ ? 4 : 2)) - 1)
    {
    }
    int Count() const { return count_; }
    QByteArray Of(int glyph) const
    {
        const qsizetype from = Place(glyph);
        return glyphs_.mid(from, Place(glyph + 1) - from);
    }
    // "č" is made of "c" and a hook.
    void AddParts(int glyph, std::set<int>& wanted) const
    {
        enum { HasWords = 1, HasScale = 8, GoesOn = 32, HasTwoScales = 64, HasMatrix = 128 };
        if (glyph < 0 || glyph >= count_ || !wanted.insert(glyph).second) return;
        const QByteArray outline = Of(glyph);
        if (ReadShort(outline, 0) >= 0) return;
        int flags = GoesOn;
        for (qsizetype at = 10; (flags & GoesOn) && at + 4 <= outline.size();) {
            flags = ReadNumber(outline, at);
            AddParts(ReadNumber(outline, at + 2), wanted);
            at += 4 + (flags & HasWords ? 4 : 2) + (flags & HasScale ? 2 : flags & HasTwoScales ? 4 : flags & HasMatrix ? 8 : 0);
        }
    }

private:
    qsizetype Place(int glyph) const
    {
        return isLong_ ? qsizetype(quint32(ReadNumber(places_, 4 * glyph)) << 16 | ReadNumber(places_, 4 * glyph + 2))
                       : 2 * qsizetype(ReadNumber(places_, 2 * glyph));
    }
    const QByteArray glyphs_, places_;
    const bool isLong_;
    const int count_;
};

quint32 Checksum(const QByteArray& table)
{
    quint32 sum = 0;
    for (qsizetype at = 0; at + 4 <= table.size(); at += 4) sum += qFromBigEndian<quint32>(table.constData() + at);
    return sum;
}

QByteArray FontFile(std::map<QByteArray, QByteArray> tables)
{
    int power = 0;
    while (2 << power <= int(tables.size())) ++power;
    QByteArray file, body;
    Append(file, quint32(0x10000));
    for (const int number : {int(tables.size()), 16 << power, power, int(tables.size()) * 16 - (16 << power)})
        Append(file, quint16(number));
    const qsizetype begin = file.size() + 16 * qsizetype(tables.size());
    for (auto& [name, table] : tables) {
        const qsizetype size = table.size();
        table.append((4 - size % 4) % 4, '\0');
        file += name;
        for (const quint32 number : {Checksum(table), quint32(begin + body.size()), quint32(size)}) Append(file, number);
        body += table;
    }
    return file + body;
}

std::string Hex(int number) { return QByteArray::number(number, 16).rightJustified(4, '0').toStdString(); }

// What programs copy and search: the letters themselves
QByteArray Unicode()
{
    QByteArray map("/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) "
                   "/Supplement 0 >> def /CMapName /Letters def /CMapType 2 def 1 begincodespacerange <0000> <FFFF> endcodespacerange\n");
    for (int block = 0; block < 256; ++block) { // at most 100 ranges at once, each within 256 letters
        if (block % 64 == 0) map += "64 beginbfrange\n";
        map += '<' + Hex(block << 8) + "> <" + Hex(block << 8 | 0xFF) + "> <" + Hex(block << 8) + ">\n";
        if (block % 64 == 63) map += "endbfrange\n";
    }
    return map + "endcmap CMapName currentdict /CMap defineresource pop end end";
}

}

QPDFObjectHandle PdfStream(QPDF& document, const QByteArray& packed)
{
    QPDFObjectHandle stream = QPDFObjectHandle::newStream(&document);
    stream.replaceStreamData(packed.toStdString(), QPDFObjectHandle::newName("/FlateDecode"), QPDFObjectHandle::newNull());
    return stream;
}

PdfFont::PdfFont(size_t number)
    : font_(QRawFont::fromFont(FontCache::Of({.bold = (number & 1) != 0, .italic = (number & 2) != 0}).font))
{
    constexpr const char* kStyles[kCount] = {"", "-Bold", "-Italic", "-BoldItalic"};
    name_ = font_.familyName().remove(' ').toStdString() + kStyles[number];
    if (font_.fontTable("glyf").isEmpty()) std::ranges::fill(glyphs_, 0); // not a TrueType font
}

PdfFont& PdfFont::Of(size_t number)
{
    thread_local std::unique_ptr<PdfFont> fonts[kCount];
    if (!fonts[number]) fonts[number].reset(new PdfFont(number));
    return *fonts[number];
}

int PdfFont::Glyph(ushort letter)
{
    int& glyph = glyphs_[letter];
    if (glyph < 0) {
        const QList<quint32> found = font_.glyphIndexesForString(QString(QChar(letter)));
        glyph = found.size() == 1 ? int(found[0]) : 0;
    }
    return glyph;
}

bool PdfFont::Has(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [this](QChar letter) { return Glyph(letter.unicode()) > 0; });
}

int PdfFont::Measured() const { return ReadNumber(font_.fontTable("hhea"), 34); }

// Glyphs keep their numbers, so most tables stay as they are.
QByteArray PdfFont::Program(const Letters& letters)
{
    const Outlines outlines(font_);
    std::set<int> wanted;
    outlines.AddParts(0, wanted);
    for (int letter = 0; letter < int(letters.size()); ++letter)
        if (letters[size_t(letter)]) outlines.AddParts(Glyph(ushort(letter)), wanted);
    std::map<QByteArray, QByteArray> tables;
    for (const char* name : {"cvt ", "fpgm", "prep", "head", "hhea", "hmtx", "maxp"})
        if (const QByteArray table = font_.fontTable(name); !table.isEmpty()) tables[name] = table;
    QByteArray &glyphs = tables["glyf"], &places = tables["loca"];
    for (int glyph = 0; glyph <= outlines.Count(); ++glyph) {
        Append(places, quint32(glyphs.size()));
        if (!wanted.contains(glyph)) {
            if (glyph < Measured()) tables["hmtx"].replace(4 * glyph, 4, QByteArray(4, '\0')); // packs well
            continue;
        }
        glyphs += outlines.Of(glyph);
        glyphs.append((4 - glyphs.size() % 4) % 4, '\0');
    }
    tables["head"].replace(50, 2, QByteArray("\0\1", 2)); // places have four bytes now
    return FontFile(std::move(tables));
}

QPDFObjectHandle PdfFont::Embed(QPDF& document, const Letters& letters)
{
    const QByteArray metrics = font_.fontTable("hmtx"), head = font_.fontTable("head");
    const auto scaled = [&](double length) { return std::to_string(std::lround(length * 1000 / font_.unitsPerEm())); };
    std::string widths, box;
    QByteArray glyphs(2 * letters.size(), '\0');
    for (int letter = 0; letter < int(letters.size()); ++letter) {
        if (!letters[size_t(letter)]) continue;
        const int glyph = Glyph(ushort(letter));
        qToBigEndian(quint16(glyph), glyphs.data() + 2 * letter);
        widths += std::to_string(letter) + " [" + scaled(ReadNumber(metrics, 4 * std::min(glyph, Measured() - 1))) + "] ";
    }
    for (const int at : {36, 38, 40, 42}) box += scaled(ReadShort(head, at)) + ' ';
    const QByteArray program = Program(letters);
    QPDFObjectHandle file = PdfStream(document, ZlibCompress(program));
    file.getDict().replaceKey("/Length1", QPDFObjectHandle::newInteger(program.size()));
    const double size = font_.pixelSize();
    const std::string name = "/KORVAT+" + name_;
    const std::string descriptor = "<< /Type /FontDescriptor /FontName " + name + " /Flags 4 /FontBBox [" + box + "] /ItalicAngle "
        + (font_.style() == QFont::StyleNormal ? "0" : "-12") + " /StemV 80 /Ascent "
        + std::to_string(std::lround(font_.ascent() * 1000 / size)) + " /Descent "
        + std::to_string(std::lround(-font_.descent() * 1000 / size)) + " /CapHeight "
        + std::to_string(std::lround(font_.capHeight() * 1000 / size)) + " >>";
    QPDFObjectHandle about = document.makeIndirectObject(QPDFObjectHandle::parse(descriptor));
    if (!font_.fontTable("glyf").isEmpty()) about.replaceKey("/FontFile2", file); // else its letters are only searched
    QPDFObjectHandle face = document.makeIndirectObject(QPDFObjectHandle::parse("<< /Type /Font /Subtype /CIDFontType2 /BaseFont " + name
        + " /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> /W [" + widths + "] >>"));
    face.replaceKey("/FontDescriptor", about);
    face.replaceKey("/CIDToGIDMap", PdfStream(document, ZlibCompress(glyphs)));
    QPDFObjectHandle font = document.makeIndirectObject(
        QPDFObjectHandle::parse("<< /Type /Font /Subtype /Type0 /Encoding /Identity-H /BaseFont " + name + " >>"));
    font.replaceKey("/DescendantFonts", QPDFObjectHandle::newArray({face}));
    font.replaceKey("/ToUnicode", PdfStream(document, ZlibCompress(Unicode())));
    return font;
}
