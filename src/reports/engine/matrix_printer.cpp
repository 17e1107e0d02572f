#include "reports/engine/matrix_printer.h"
#include "base/code_pages.h"
#include "base/error.h"
#include <QFileInfo>
#include <QSaveFile>
#include <algorithm>

namespace {

constexpr int kCodePage = 852;

// Names hold hard blanks, and whatever was pasted into them: no line break or control code may reach the printer.
QString Printable(QString text)
{
    std::replace_if(
        text.begin(), text.end(), [](QChar c) { return c.isSpace() || c.category() == QChar::Other_Control; }, QChar(' '));
    return text;
}

}

void TMatrixPrinter::Open(const QString& name)
{
    const auto port = QStringList{"LPT1", "LPT2", "LPT3"}.indexOf(name);
    const QString path = port < 0 ? name : "/dev/lp" + QString::number(port);
    const QFileInfo there(path);
    const bool isDevice = port >= 0 || (there.exists() && !there.isFile());
    if (isDevice)
        output_ = std::make_unique<QFile>(path);
    else
        output_ = std::make_unique<QSaveFile>(path);
    const QIODevice::OpenMode mode =
        isDevice ? QIODevice::WriteOnly | QIODevice::ExistingOnly | QIODevice::Unbuffered : QIODevice::WriteOnly;
    if (!output_->open(mode)) throw Error(QStringLiteral("Na %1 nelze tisknout: %2").arg(name, output_->errorString()));
    ResetPosition();
}

void TMatrixPrinter::Close(bool formFeed)
{
    if (formFeed) Send("\x0C");
    if (auto* const file = dynamic_cast<QSaveFile*>(output_.get()); file && (!file->flush() || !file->commit()))
        throw Error(QStringLiteral("Soubor %1 nelze zapsat: %2").arg(file->fileName(), file->errorString()));
    output_.reset();
}

void TMatrixPrinter::ResetPosition() { row_ = column_ = 0; }

void TMatrixPrinter::NewLines(int count)
{
    Send(QByteArray("\r\n").repeated(count));
    column_ = 0;
    row_ += count;
}

void TMatrixPrinter::PrintAt(int row, int column, const QString& text)
{
    const auto check = [&](bool isRight, const char* problem) {
        if (!isRight) throw Error(QStringLiteral("%1\rřádek %2, sloupec %3").arg(QString::fromUtf8(problem)).arg(row).arg(column));
    };
    check(row >= row_, "Chybná pozice řádku !!! ");
    check(column >= column_, "Chybná pozice sloupce !!!");
    const QByteArray bytes = WideToStringCP(Printable(text), kCodePage, '?');
    Send(QByteArray(column - column_, ' ') + bytes);
    column_ = column + int(bytes.size());
}

void TMatrixPrinter::Send(const QByteArray& bytes)
{
    if (output_->write(bytes) != bytes.size())
        throw Error(QStringLiteral("Tisk se nezdařil (%1): %2").arg(output_->fileName(), output_->errorString()));
}
