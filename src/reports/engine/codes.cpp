#include "reports/engine/codes.h"
#include "base/error.h"
#include <memory>
#include <zint.h>

QImage DrawCode(const QString& text, const QString& kind)
{
    constexpr int kDots = 8; // for each module: so its edges stay sharp wherever it is shown
    const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> symbol(ZBarcode_Create(), ZBarcode_Delete);
    const bool isQr = kind.isEmpty() || kind == "QR";
    if (!isQr && kind != "Code128" && kind != "EAN") throw Error(QStringLiteral("%1: QR, Code128, EAN?").arg(kind));
    symbol->symbology = isQr ? BARCODE_QRCODE : kind == "EAN" ? BARCODE_EANX : BARCODE_CODE128;
    symbol->input_mode = UNICODE_MODE;
    if (isQr) symbol->option_1 = 2; // readable with 15 % of it spoilt
    const QByteArray letters = text.toUtf8();
    constexpr int kUtf8 = 26;
    if (isQr && letters.size() != text.size()) symbol->eci = kUtf8; // readers needn't guess
    if (ZBarcode_Encode(symbol.get(), reinterpret_cast<const unsigned char*>(letters.constData()), int(letters.size())) >= ZINT_ERROR)
        throw Error(QString::fromUtf8(symbol->errtxt));
    QImage modules(symbol->width, symbol->rows, QImage::Format_Mono);
    modules.setColorTable({0xFFFFFFFF, 0xFF000000});
    for (int y = 0; y < symbol->rows; ++y)
        for (int x = 0; x < symbol->width; ++x) modules.setPixel(x, y, symbol->encoded_data[y][x / 8] >> (x % 8) & 1);
    return modules.scaled(modules.size() * kDots);
}
