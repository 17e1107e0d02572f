#include "reports/engine/pdf.h"
#include "base/error.h"
#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QThread>
#include <atomic>
#include <future>
#define POINTERHOLDER_TRANSITION 4 // none of its old pointers
#include <qpdf/Pipeline.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

namespace {

constexpr size_t kPagesOfPart = 256; // each part has fonts of its own, so they shouldn't be many

QByteArray PaintPart(const ReportPages& pages, size_t part, const QString& title)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter writer(&buffer);
    writer.setTitle(title);
    writer.setPageMargins({});
    writer.setPageSize(QPageSize(pages.size / 100, QPageSize::Millimeter));
    writer.setResolution(1200);
    QPainter painter(&writer);
    painter.scale(1200 / 2540., 1200 / 2540.);
    const size_t first = part * kPagesOfPart, end = std::min(first + kPagesOfPart, pages.pages.size());
    for (size_t i = first; i < end; ++i) {
        if (i > first) writer.newPage();
        PaintPage(pages.pages[i], painter);
    }
    painter.end();
    return bytes;
}

std::vector<QByteArray> PaintParts(const ReportPages& pages, const QString& title)
{
    std::vector<QByteArray> parts(std::max<size_t>(1, (pages.pages.size() + kPagesOfPart - 1) / kPagesOfPart));
    std::atomic<size_t> next = 0;
    const auto paint = [&] {
        for (size_t part = next++; part < parts.size(); part = next++) parts[part] = PaintPart(pages, part, title);
    };
    std::vector<std::future<void>> painters(std::min(parts.size(), size_t(QThread::idealThreadCount())) - 1);
    for (std::future<void>& painter : painters) painter = std::async(std::launch::async, paint);
    paint();
    for (std::future<void>& painter : painters) painter.get();
    return parts;
}

void AddOutline(QPDF& document, const std::vector<OutlineNode>& outline)
{
    const std::vector<QPDFObjectHandle>& pages = document.getAllPages();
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

void Join(const std::vector<QByteArray>& parts, const std::vector<OutlineNode>& outline, const QString& password, const TakesBytes& file)
{
    const auto open = [](QPDF& document, const QByteArray& part) {
        document.processMemoryFile("report", part.constData(), size_t(part.size()));
    };
    QPDF whole; // takes the pages of the other parts; their contents are read when it is written
    open(whole, parts[0]);
    for (size_t i = 1; i < parts.size(); ++i) {
        QPDF part;
        open(part, parts[i]);
        for (const QPDFPageObjectHelper& page : QPDFPageDocumentHelper(part).getAllPages())
            QPDFPageDocumentHelper(whole).addPage(page, false);
    }
    if (!outline.empty()) AddOutline(whole, outline);
    Output output(file);
    QPDFWriter writer(whole);
    writer.setOutputPipeline(&output);
    const QByteArray secret = password.toUtf8();
    if (!password.isEmpty())
        writer.setR6EncryptionParameters(secret.constData(), secret.constData(), true, true, true, true, true, true, qpdf_r3p_full, true);
    writer.write();
}

}

void WritePdf(const ReportPages& pages, const QString& title, const QString& password, const TakesBytes& file)
{
    const std::vector<QByteArray> parts = PaintParts(pages, title);
    if (parts.size() == 1 && pages.outline.empty() && password.isEmpty()) return file(parts[0].constData(), parts[0].size());
    try {
        Join(parts, pages.outline, password, file);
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
