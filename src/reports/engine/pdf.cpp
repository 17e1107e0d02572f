#include "reports/engine/pdf.h"
#include "base/coding.h"
#include "base/error.h"
#include "reports/engine/letters.h"
#include "reports/engine/pdf_font.h"
#include <QPainterPath>
#include <QThread>
#include <array>
#include <atomic>
#include <charconv>
#include <future>
#include <malloc.h>
#include <qpdf/Pipeline.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>

namespace {

constexpr double kPointsOfUnit = 72 / 2540.;

// One page in the words of a PDF. Lengths are those of the page, downwards from its top.
class PageText {
public:
    explicit PageText(double height)
    {
        Write({kPointsOfUnit, 0, 0, -kPointsOfUnit, 0, height * kPointsOfUnit}, "cm", 8);
        Write({10}, "w");
        text_ += "2 J 2 j\n";
    }
    void Paint(const PageItem& item)
    {
        const QRectF& at = item.at;
        switch (item.kind) {
        case PageItem::Image:
            text_ += "q ";
            Write({at.width(), 0, 0, -at.height(), at.left(), at.bottom()}, "cm");
            text_ += QByteArray::fromStdString(NameOf(item.picture)) + " Do Q\n";
            pictures.insert({item.picture.cacheKey(), item.picture});
            return;
        case PageItem::Line:
            Write({at.left(), at.top()}, "m");
            Write({at.right(), at.bottom()}, "l S");
            return;
        case PageItem::Box: Write({at.left(), at.top(), at.width(), at.height()}, "re S"); return;
        case PageItem::Text: break;
        }
        if (item.text.isEmpty()) return;
        if (item.style.color != color_) {
            const QColor color(color_ = item.style.color);
            Write({color.redF(), color.greenF(), color.blueF()}, "rg", 3);
        }
        FontCache& font = FontCache::Of(item.style);
        if (!item.style.turned) return PutLetters(item, font, {1, 0, 0, -1, LeftOf(item), at.top() + font.ascent});
        PutLetters(item, font, {0, -1, -1, 0, at.right() - (at.width() - font.ascent) / 2, at.bottom()});
    }
    QByteArray Packed() const
    {
        QByteArray packed = ZlibCompress(text_);
        packed.squeeze(); // it had room for the worst case, and 20,000 pages wait for the file
        return packed;
    }
    static std::string NameOf(const QImage& picture) { return "/I" + std::to_string(picture.cacheKey()); }

    std::map<qint64, QImage> pictures;
    std::array<PdfFont::Letters, PdfFont::kCount> letters;

private:
    void PutLetters(const PageItem& item, FontCache& cache, const std::array<double, 6>& place)
    {
        const size_t number = PdfFont::NumberOf(item.style);
        const double size = cache.font.pixelSize();
        const QString text = item.text.normalized(QString::NormalizationForm_C); // turned, a letter of two signs is found as two words
        const bool isDrawn = !PdfFont::Of(number).Has(text);
        if (isDrawn) DrawLetters(text, cache.font, place);
        text_ += "BT /F" + QByteArray::number(int(number)) + ' ';
        Write({size}, "Tf");
        if (isDrawn) text_ += "3 Tr "; // unseen, but found and copied
        Write(place, "Tm (");
        text_.chop(1);
        for (const QChar letter : text) {
            if (letter.isSurrogate()) continue; // an emoji is only seen
            letters[number].set(letter.unicode());
            Put(letter.row());
            Put(letter.cell());
        }
        text_ += isDrawn ? ")Tj 0 Tr ET\n" : ")Tj ET\n";
        if (!item.style.underline) return;
        const QFontMetricsF metrics(cache.font);
        text_ += "q ";
        Write(place, "cm");
        Write({0, -metrics.underlinePos(), cache.Width(text), -metrics.lineWidth()}, "re f Q");
    }
    // Letters that the report's font lacks: as outlines of another one
    void DrawLetters(const QString& text, const QFont& font, const std::array<double, 6>& place)
    {
        QPainterPath path;
        path.addText({}, font, text);
        text_ += "q ";
        Write(place, "cm");
        for (int i = 0; i < path.elementCount(); ++i) {
            const auto point = [&](int next) { return path.elementAt(i + next); };
            if (point(0).isCurveTo()) {
                Write({point(0).x, -point(0).y, point(1).x, -point(1).y, point(2).x, -point(2).y}, "c");
                i += 2;
            } else
                Write({point(0).x, -point(0).y}, point(0).isMoveTo() ? "m" : "l");
        }
        text_ += "f Q\n";
    }
    void Put(uchar byte)
    {
        if (byte == '(' || byte == ')' || byte == '\\') text_ += '\\';
        if (byte == '\r')
            text_ += "\\r"; // alone it would be read as another line's end
        else
            text_ += char(byte);
    }
    template <size_t count> void Write(const double (&numbers)[count], const char* word, int decimals = 1)
    {
        Write(numbers, count, word, decimals);
    }
    void Write(const std::array<double, 6>& numbers, const char* word) { Write(numbers.data(), numbers.size(), word, 1); }
    void Write(const double* numbers, size_t count, const char* word, int decimals)
    {
        char buffer[64];
        for (size_t i = 0; i < count; ++i) {
            const double number = numbers[i];
            const bool isWhole = number == double(qint64(number));
            const auto end = isWhole ? std::to_chars(buffer, std::end(buffer), qint64(number))
                                     : std::to_chars(buffer, std::end(buffer), number, std::chars_format::fixed, decimals);
            text_.append(buffer, end.ptr - buffer);
            text_ += ' ';
        }
        text_ += word;
        text_ += '\n';
    }

    QByteArray text_;
    QRgb color_ = 0xFF000000;
};

struct PaintedPages {
    struct Page {
        QByteArray content;
        std::vector<qint64> pictures;
    };
    std::vector<Page> pages;
    std::map<qint64, QImage> pictures;
    std::array<PdfFont::Letters, PdfFont::kCount> letters; // that occur
};

PaintedPages PaintPages(const ReportPages& pages)
{
    constexpr size_t kPagesAtOnce = 64;
    PaintedPages painted;
    painted.pages.resize(pages.pages.size());
    std::atomic<size_t> next = 0;
    std::mutex mutex;
    const auto paint = [&] {
        for (size_t first = kPagesAtOnce * next++; first < pages.pages.size(); first = kPagesAtOnce * next++)
            for (size_t i = first; i < std::min(first + kPagesAtOnce, pages.pages.size()); ++i) {
                PageText text(pages.size.height());
                for (const PageItem& item : pages.pages[i].items) text.Paint(item);
                painted.pages[i].content = text.Packed();
                for (const auto& picture : text.pictures) painted.pages[i].pictures.push_back(picture.first);
                const std::lock_guard lock(mutex);
                painted.pictures.merge(text.pictures);
                for (size_t font = 0; font < PdfFont::kCount; ++font) painted.letters[font] |= text.letters[font];
            }
    };
    std::vector<std::future<void>> others(
        std::min(pages.pages.size() / kPagesAtOnce, size_t(QThread::idealThreadCount()) - 1)); // this thread paints too
    for (std::future<void>& other : others) other = std::async(std::launch::async, paint);
    paint();
    for (std::future<void>& other : others) other.get();
    return painted;
}

// Without loss, but photographs as photographs
QPDFObjectHandle EmbedPicture(QPDF& document, const QImage& picture)
{
    const auto embed = [&](const QImage& image, const char* colours) {
        const int bytes = image.width() * image.depth() / 8;
        QByteArray pixels;
        for (int y = 0; y < image.height(); ++y) pixels.append(reinterpret_cast<const char*>(image.constScanLine(y)), bytes);
        pixels = ZlibCompress(pixels);
        QPDFObjectHandle stream = PdfStream(document, pixels);
        constexpr qsizetype kLarge = 50'000;
        if (pixels.size() > kLarge && image.format() != QImage::Format_Alpha8)
            if (const QByteArray photograph = EncodePicture(image, "jpg"); 4 * photograph.size() < pixels.size())
                stream.replaceStreamData(photograph.toStdString(), QPDFObjectHandle::newName("/DCTDecode"), QPDFObjectHandle::newNull());
        QPDFObjectHandle about = stream.getDict();
        about.replaceKey("/Type", QPDFObjectHandle::newName("/XObject"));
        about.replaceKey("/Subtype", QPDFObjectHandle::newName("/Image"));
        about.replaceKey("/Width", QPDFObjectHandle::newInteger(image.width()));
        about.replaceKey("/Height", QPDFObjectHandle::newInteger(image.height()));
        about.replaceKey("/BitsPerComponent", QPDFObjectHandle::newInteger(8));
        about.replaceKey("/ColorSpace", QPDFObjectHandle::newName(colours));
        return stream;
    };
    QPDFObjectHandle stream = picture.allGray() ? embed(picture.convertToFormat(QImage::Format_Grayscale8), "/DeviceGray")
                                                : embed(picture.convertToFormat(QImage::Format_RGB888), "/DeviceRGB");
    if (picture.hasAlphaChannel())
        stream.getDict().replaceKey("/SMask", embed(picture.convertToFormat(QImage::Format_Alpha8), "/DeviceGray"));
    return stream;
}

void AddOutline(QPDF& document, const std::vector<OutlineNode>& outline, const std::vector<QPDFObjectHandle>& pages)
{
    QPDFObjectHandle root = document.makeIndirectObject(QPDFObjectHandle::parse("<< /Type /Outlines >>")), last;
    for (const OutlineNode& node : outline) {
        QPDFObjectHandle entry = document.makeIndirectObject(QPDFObjectHandle::newDictionary());
        entry.replaceKey("/Title", QPDFObjectHandle::newUnicodeString(node.text.toStdString()));
        entry.replaceKey("/Parent", root);
        entry.replaceKey("/Dest", QPDFObjectHandle::newArray({pages.at(size_t(node.page) - 1), QPDFObjectHandle::newName("/Fit")}));
        if (last.isInitialized()) {
            entry.replaceKey("/Prev", last);
            last.replaceKey("/Next", entry);
        } else
            root.replaceKey("/First", entry);
        last = entry;
    }
    root.replaceKey("/Last", last);
    root.replaceKey("/Count", QPDFObjectHandle::newInteger(qint64(outline.size())));
    document.getRoot().replaceKey("/Outlines", root);
}

void AddPages(QPDF& document, ReportPages pages)
{
    constexpr size_t kLong = 1000;
    const bool isLong = pages.pages.size() > kLong;
    if (isLong) malloc_trim(0); // what composing them has left is of no use to other threads
    PaintedPages painted = PaintPages(pages);
    pages.pages = {}; // the file is as large again
    if (isLong) malloc_trim(0);
    QPDFObjectHandle fonts = document.makeIndirectObject(QPDFObjectHandle::newDictionary());
    for (size_t i = 0; i < PdfFont::kCount; ++i)
        if (painted.letters[i].any()) fonts.replaceKey("/F" + std::to_string(i), PdfFont::Of(i).Embed(document, painted.letters[i]));
    std::map<qint64, QPDFObjectHandle> pictures;
    for (const auto& [key, picture] : painted.pictures) pictures[key] = EmbedPicture(document, picture);

    QPDFObjectHandle root = document.getRoot().getKey("/Pages"), usual = QPDFObjectHandle::newDictionary();
    usual.replaceKey("/Font", fonts);
    root.replaceKey("/Resources", usual); // of all pages that have no pictures
    root.replaceKey("/MediaBox",
        QPDFObjectHandle::newArray(
            QPDFObjectHandle::Rectangle(0, 0, pages.size.width() * kPointsOfUnit, pages.size.height() * kPointsOfUnit)));
    std::vector<QPDFObjectHandle> made;
    for (PaintedPages::Page& one : painted.pages) {
        QPDFObjectHandle page = document.makeIndirectObject(QPDFObjectHandle::newDictionary());
        page.replaceKey("/Type", QPDFObjectHandle::newName("/Page"));
        page.replaceKey("/Parent", root);
        page.replaceKey("/Contents", PdfStream(document, std::exchange(one.content, {})));
        if (!one.pictures.empty()) {
            QPDFObjectHandle own = usual.shallowCopy(), shown = QPDFObjectHandle::newDictionary();
            for (const qint64 key : one.pictures) shown.replaceKey(PageText::NameOf(painted.pictures[key]), pictures[key]);
            own.replaceKey("/XObject", shown);
            page.replaceKey("/Resources", own);
        }
        made.push_back(page);
    }
    root.replaceKey("/Kids", QPDFObjectHandle::newArray(made));
    root.replaceKey("/Count", QPDFObjectHandle::newInteger(qint64(made.size())));
    if (!pages.outline.empty()) AddOutline(document, pages.outline, made);
}

class Output final : public Pipeline {
public:
    explicit Output(const TakesBytes& file)
        : Pipeline("report", nullptr)
        , file_(file)
    {
    }
    void write(const unsigned char* data, size_t size) override { file_(reinterpret_cast<const char*>(data), qsizetype(size)); }
    void finish() override { }

private:
    const TakesBytes& file_;
};

}

void WritePdf(ReportPages pages, const QString& title, const QString& password, const TakesBytes& file)
{
    try {
        QPDF document;
        document.emptyPDF();
        AddPages(document, std::move(pages));
        QPDFObjectHandle about = document.makeIndirectObject(QPDFObjectHandle::newDictionary());
        about.replaceKey("/Title", QPDFObjectHandle::newUnicodeString(title.toStdString()));
        document.getTrailer().replaceKey("/Info", about);
        Output output(file);
        QPDFWriter writer(document);
        writer.setOutputPipeline(&output);
        writer.setMinimumPDFVersion("1.4"); // transparent pictures
        const QByteArray secret = password.toUtf8();
        if (!password.isEmpty())
            writer.setR6EncryptionParameters(
                secret.constData(), secret.constData(), true, true, true, true, true, true, qpdf_r3p_full, true);
        writer.write();
    } catch (const Error&) {
        throw;
    } catch (const std::exception& error) {
        throw Error(QString::fromUtf8(error.what()));
    }
}

QByteArray MakePdf(const ReportPages& pages, const QString& title, const QString& password)
{
    QByteArray pdf;
    WritePdf(pages, title, password, [&](const char* bytes, qsizetype count) { pdf.append(bytes, count); });
    return pdf;
}
