// The report's letters in a PDF. Texts are written in UTF-16 there, and only letters that occur are embedded.
#pragma once
#include "reports/engine/pages.h"
#include <QRawFont>
#include <bitset>
#define POINTERHOLDER_TRANSITION 4 // none of its old pointers
#include <qpdf/QPDFObjectHandle.hh>

class PdfFont {
public:
    using Letters = std::bitset<0x10000>;
    static constexpr size_t kCount = 4; // upright and italic, each of them bold or not
    static size_t NumberOf(const TextStyle& style) { return size_t(style.bold) + 2 * size_t(style.italic); }
    static PdfFont& Of(size_t number); // each thread has its own

    bool Has(QStringView text); // else somebody else's font must draw it
    QPDFObjectHandle Embed(QPDF& document, const Letters& letters);

private:
    explicit PdfFont(size_t number);
    int Glyph(ushort letter); // 0 if there is none
    int Measured() const; // so many glyphs have widths, the others that of the last one
    QByteArray Program(const Letters& letters);

    QRawFont font_;
    std::string name_;
    std::vector<int> glyphs_ = std::vector<int>(0x10000, -1);
};
QPDFObjectHandle PdfStream(QPDF& document, const QByteArray& packed); // by zlib
