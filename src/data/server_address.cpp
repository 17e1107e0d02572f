#include "data/server_address.h"
#include "data/database.h"
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <mutex>

// The driver checks certificates only for names in its settings file, so each run of the program writes one of its own.
QString NameInDriverSettings(const QString& host, const QString& certificates)
{
    static std::mutex mutex;
    static QTemporaryDir folder;
    static QStringList known; // sections
    static const QRegularExpression kHost(QStringLiteral("^([\\w.:-]+)(?:\\\\([\\w$]+)|\\s*,\\s*(\\d+))?$"));
    const auto parts = kHost.match(host.trimmed());
    if (!parts.hasMatch()) throw DatabaseError(0, QStringLiteral("„%1“ není adresa databázového serveru.").arg(host), {});
    const QString address = parts.captured(1), instance = parts.captured(2), port = parts.captured(3);
    const bool isHere = address == "localhost" || address == "127.0.0.1" || address == "::1";

    QString section = "host = " + address + "\ntds version = 7.4\n";
    section += instance.isEmpty() ? "port = " + (port.isEmpty() ? QStringLiteral("1433") : port) : "instance = " + instance;
    section += isHere ? QStringLiteral("\nencryption = request\n")
                      : "\nencryption = require\nca file = " + (certificates.isEmpty() ? QStringLiteral("system") : certificates) + '\n';

    const std::lock_guard guard(mutex);
    if (!known.contains(section)) {
        QFile settings(folder.filePath(QStringLiteral("freetds.conf")));
        const QString text = QStringLiteral("[server%1]\n").arg(known.size()) + section;
        if (!settings.open(QFile::Append) || settings.write(text.toUtf8()) < 0 || !settings.flush())
            throw DatabaseError(0, QStringLiteral("Soubor %1 nelze zapsat.").arg(settings.fileName()), {});
        if (known.isEmpty()) qputenv("FREETDSCONF", QFile::encodeName(settings.fileName()));
        known.append(section);
    }
    return QStringLiteral("server%1").arg(known.indexOf(section));
}
