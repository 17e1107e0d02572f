#include "schemas.h"
#include <QFile>
#include <QProcess>

QString kit::SchemaProblem(const QByteArray& document, const QString& schema)
{
    const QString file = QStringLiteral(KIT_DIR "/../../../shared/design/efiling/schemas/") + schema;
    if (!QFile::exists(file)) {
        fprintf(stderr, "SKIPPED: there is no schema %s\n", qPrintable(schema));
        return {};
    }
    QProcess xmllint;
    xmllint.start("xmllint", {"--noout", "--nonet", "--schema", file, "-"});
    xmllint.write(document);
    xmllint.closeWriteChannel();
    if (!xmllint.waitForFinished()) return xmllint.errorString();
    return xmllint.exitCode() == 0 ? QString() : QString::fromUtf8(xmllint.readAllStandardError());
}
