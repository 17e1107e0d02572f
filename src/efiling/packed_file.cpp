#include "efiling/packed_file.h"
#include "base/error.h"
#include "base/system.h"
#include <QFile>
#include <QFileInfo>
#include <minizip/zip.h>

bool ZabalitDoZip(const QString& file, const QString& zip)
{
    if (!QFile::exists(file)) return false;
    const QByteArray content = ReadFile(file);
    const zipFile archive = zipOpen64(QFile::encodeName(zip).constData(), APPEND_STATUS_CREATE);
    if (!archive) return false;
    constexpr uLong kNamesAreUtf8 = 1 << 11;
    const zip_fileinfo info{};
    bool isWhole = zipOpenNewFileInZip4_64(archive, QFileInfo(file).fileName().toUtf8().constData(), &info, nullptr, 0, nullptr, 0, nullptr,
                       Z_DEFLATED, Z_DEFAULT_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, 0, kNamesAreUtf8, 0)
        == ZIP_OK;
    isWhole = isWhole && zipWriteInFileInZip(archive, content.constData(), unsigned(content.size())) == ZIP_OK
        && zipCloseFileInZip(archive) == ZIP_OK;
    isWhole = zipClose(archive, nullptr) == ZIP_OK && isWhole;
    if (!isWhole) QFile::remove(zip);
    return isWhole;
}
