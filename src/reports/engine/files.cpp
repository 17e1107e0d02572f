#include "reports/engine/files.h"
#include "base/error.h"
#include "base/system.h"
#include "base/texts.h"
#include "reports/engine/pdf.h"
#include "reports/engine/tables.h"
#include <QDataStream>
#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <QRegularExpression>
#include <QSaveFile>
#include <cmath>

namespace {

using Maker = QByteArray (*)(const ReportPages& pages, const QString& title);
constexpr std::pair<const char*, Maker> kTables[] = {
    {"htm", MakeHtml},
    {"html", MakeHtml},
    {"rtf", MakeRtf},
    {"xlsx", MakeWorkbook},
};
constexpr const char* kPictures[] = {"bmp", "jpg", "tif", "wmf"};

QImage MakePicture(const ReportPages& pages, const ReportPage& page)
{
    constexpr int kDotsPerInch = 150;
    constexpr double kScale = kDotsPerInch / 2540.;
    QImage picture((pages.size * kScale).toSize(), QImage::Format_RGB888);
    picture.setDotsPerMeterX(int(kDotsPerInch / 0.0254));
    picture.setDotsPerMeterY(int(kDotsPerInch / 0.0254));
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.scale(kScale, kScale);
    PaintPage(page, painter);
    return picture;
}

// A metafile that holds one picture: the placeable header, the size of its area, the bitmap and the end.
QByteArray MakeMetafile(const QImage& picture)
{
    constexpr int kFileHeader = 14; // of a bitmap file; metafiles hold the bitmap without it
    const QByteArray bitmap = EncodePicture(picture, "BMP").mid(kFileHeader);
    const auto width = quint16(picture.width()), height = quint16(picture.height());
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);

    const quint16 dotsPerInch = quint16(std::lround(picture.dotsPerMeterX() * 0.0254));
    const quint16 placeable[] = {0xCDD7, 0x9AC6, 0, 0, 0, width, height, dotsPerInch, 0, 0};
    quint16 checksum = 0;
    for (const quint16 word : placeable) {
        out << word;
        checksum ^= word;
    }
    out << checksum;

    const quint32 record = quint32(14 + (bitmap.size() + 1) / 2); // in words
    constexpr quint32 kHeader = 9, kArea = 5, kEnd = 3;
    out << quint16(1) << quint16(kHeader) << quint16(0x300) << kHeader + 2 * kArea + record + kEnd << quint16(0) << record << quint16(0);
    out << kArea << quint16(0x020B) << quint16(0) << quint16(0); // the area's origin
    out << kArea << quint16(0x020C) << height << width; // and its size
    out << record << quint16(0x0F43) << quint32(0x00CC0020) << quint16(0); // stretches the bitmap over it: from, to
    out << height << width << quint16(0) << quint16(0) << height << width << quint16(0) << quint16(0);
    out.writeRawData(bitmap.constData(), int(bitmap.size()));
    if (bitmap.size() % 2) out << quint8(0);
    out << kEnd << quint16(0);
    return bytes;
}

bool IsPicture(const QString& ending) { return std::find(std::begin(kPictures), std::end(kPictures), ending) != std::end(kPictures); }

// "Mzdy - 0001.JPG" for "Mzdy - .JPG"
QString PictureName(const QString& fileName, const QString& page) { return QString(fileName).insert(fileName.lastIndexOf('.'), page); }

void RemoveEarlier(const QString& fileName)
{
    const QFileInfo file(fileName);
    QStringList names{file.fileName()};
    if (IsPicture(file.suffix().toLower())) {
        const QRegularExpression ours('^' + QRegularExpression::escape(PictureName(file.fileName(), "\n")).replace("\\\n", "\\d{4}") + '$');
        names = file.dir().entryList(QDir::Files | QDir::Hidden).filter(ours);
    }
    for (const QString& name : names)
        if (file.dir().exists(name) && !QFile::remove(file.dir().filePath(name))) throw Error("Zavřete předchozí export!");
}

}

QString SaveReport(const PagesSource& report, const QString& title, const QString& fileName, const QString& password)
{
    const QString ending = QFileInfo(fileName).suffix().toLower();
    const auto table = std::find_if(std::begin(kTables), std::end(kTables), [&](const auto& one) { return ending == one.first; });
    if (table != std::end(kTables)) {
        WriteFile(fileName, table->second(report(true), title));
        return fileName;
    }
    if (ending == "pdf") {
        QSaveFile file(fileName); // whole or not at all
        const auto check = [&](bool succeeded) {
            if (!succeeded) throw Error(QStringLiteral("%1: %2").arg(fileName, file.errorString()));
        };
        check(file.open(QIODevice::WriteOnly));
        WritePdf(report(false), title, password, [&](const char* bytes, qsizetype count) { check(file.write(bytes, count) == count); });
        check(file.flush() && file.commit());
        return fileName;
    }
    if (!IsPicture(ending)) throw Error(QStringLiteral("%1: .pdf .xlsx .html .rtf .jpg .tif .bmp .wmf?").arg(fileName));
    const ReportPages pages = report(false);
    for (size_t i = 0; i < pages.pages.size(); ++i) {
        const QImage picture = MakePicture(pages, pages.pages[i]);
        const QByteArray bytes = ending == "wmf" ? MakeMetafile(picture) : EncodePicture(picture, ending.toLatin1().constData());
        WriteFile(PictureName(fileName, QStringLiteral("%1").arg(i + 1, 4, 10, QChar('0'))), bytes);
    }
    return PictureName(fileName, "0001");
}

QString ExportReportToFile(const PagesSource& report, const QString& documentName, int exportType, const QString& folder)
{
    constexpr const char* kEndings[] = {".PDF", ".HTM", ".RTF", ".XLSX", " - .BMP", " - .JPG", " - .TIF", " - .WMF"};
    const bool isKnown = exportType > 0 && exportType < int(std::size(kEndings));
    const QString fileName = QDir(folder).filePath(TextToFileName(documentName) + kEndings[isKnown ? exportType : 0]);
    RemoveEarlier(fileName);
    return SaveReport(report, documentName, fileName);
}
