#include "schemas.h"
#include <QFile>
#include <QProcess>

namespace {
QString FileOf(const QString& schema) { return QStringLiteral(KIT_DIR "/../../../shared/design/efiling/schemas/") + schema; }
}

bool kit::HasSchema(const QString& schema) { return QFile::exists(FileOf(schema)); }

QString kit::SchemaProblem(const QByteArray& document, const QString& schema)
{
    if (!HasSchema(schema)) {
        fprintf(stderr, "SKIPPED: there is no schema %s\n", qPrintable(schema));
        return {};
    }
    QProcess xmllint;
    xmllint.start("xmllint", {"--noout", "--nonet", "--schema", FileOf(schema), "-"});
    xmllint.write(document);
    xmllint.closeWriteChannel();
    if (!xmllint.waitForFinished()) return xmllint.errorString();
    return xmllint.exitCode() == 0 ? QString() : QString::fromUtf8(xmllint.readAllStandardError());
}
