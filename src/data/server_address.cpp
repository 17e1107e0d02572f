/*
 * Reads the address of a server in the forms that users write, tests whether a port answers there,
 * and writes the sections of the FreeTDS settings that connections refer to by name. Both public
 * functions start from ReadAddress, so they accept the same addresses and throw the same error for
 * others. The settings file, the list of its sections and the mutex over them are shared by the
 * whole process, and the file lasts until the program ends.
 */
#include "data/server_address.h"
#include "data/database.h"
#include <QFile>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <mutex>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

struct Address {
    QString name, instance, port;
};

// Takes "db1", "db1\SALES" or "db1, 1444", which give an instance, a port or neither; the port is
// 1433 unless one is written. Line breaks never match, so an address stays on its own line in the
// settings.
Address ReadAddress(const QString& host)
{
    static const QRegularExpression kHost(QStringLiteral("^([\\w.:-]+)(?:\\\\([\\w$]+)|\\s*,\\s*(\\d+))?$"));
    const auto parts = kHost.match(host.trimmed());
    if (!parts.hasMatch()) throw DatabaseError(0, QStringLiteral("„%1“ není adresa databázového serveru.").arg(host), {});
    const QString port = parts.captured(3);
    return {parts.captured(1), parts.captured(2), port.isEmpty() ? QStringLiteral("1433") : port};
}

}

std::optional<bool> TakesConnections(const QString& host)
{
    constexpr int kMilliseconds = 3000;
    const Address address = ReadAddress(host);
    if (!address.instance.isEmpty()) return std::nullopt;
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(qPrintable(address.name), qPrintable(address.port), &wanted, &found) != 0) return false;
    // Holds the head of the list, because the loop moves `found` along.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> all(found, freeaddrinfo);
    for (; found; found = found->ai_next) {
        // Without blocking, connect returns at once and poll sets the limit. It counts for each
        // address anew: a name with two silent ones takes six seconds.
        const int line = socket(found->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (line < 0) continue;
        const auto atEnd = qScopeGuard([line] { close(line); });
        if (connect(line, found->ai_addr, found->ai_addrlen) == 0) return true;
        pollfd asked{line, POLLOUT, 0};
        int error = 0;
        socklen_t size = sizeof error;
        if (poll(&asked, 1, kMilliseconds) == 1 && getsockopt(line, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0) return true;
    }
    return false;
}

// The driver checks certificates only for names in its settings file, so each run of the program writes one of its own.
QString NameInDriverSettings(const QString& host, const QString& certificates)
{
    static std::mutex mutex;
    static QTemporaryDir folder;
    static QStringList known; // sections
    const Address address = ReadAddress(host);
    const bool isHere = address.name == "localhost" || address.name == "127.0.0.1" || address.name == "::1";

    QString section = "host = " + address.name + "\ntds version = 7.4\n";
    section += address.instance.isEmpty() ? "port = " + address.port : "instance = " + address.instance;
    section += isHere ? QStringLiteral("\nencryption = request\n")
                      : "\nencryption = require\nca file = " + (certificates.isEmpty() ? QStringLiteral("system") : certificates) + '\n';

    // Covers the list, the file and the environment together, as a section's place in the list is
    // also its name in the file.
    const std::lock_guard guard(mutex);
    // The whole text is compared, so the same server with other certificates gets another section,
    // while repeated connections reuse theirs.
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
