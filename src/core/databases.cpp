/*
 * Keeps the list of databases in DB.ini and opens a connection from it or from a database file.
 * DatabaseList::Read applies the shared defaults and builds the full names; Add, CompanySuffix and
 * ConnectTo rely on it. Entries carry login and password scrambled, and ConnectionText unscrambles
 * them when a connection is to be made. An entry's number counts sections from 1, whereas selected
 * is an index from 0. The last used number is kept in the registry, not in DB.ini.
 */
#include "core/databases.h"
#include "base/ini_file.h"
#include "core/app.h"
#include "core/db.h"
#include "core/factory.h"
#include "core/secrets.h"
#include <QRegularExpression>
#include <algorithm>

namespace {
constexpr char kDefaultDb[] = "DefaultDb";
const QString kDatabaseName = QStringLiteral("Korvat"); // with a postfix behind _

// Host and names may hold blanks; a line break or semicolon would begin another part.
QString Part(const char* name, QString value) { return QLatin1StringView(name) + "=\"" + value.replace('"', "\"\"") + "\"\r\n"; }
}

QString TDbInfo::ConnectionText() const
{
    return Part("Host", host) + Part("Database", database) + Part("Login", UnscrambleHex(login)) + Part("Pswd", UnscrambleHex(password));
}

DatabaseList DatabaseList::Read(int wantedNumber)
{
    const IniFile file(GetApp().GetIniPath() + "DB.ini");
    DatabaseList list;
    for (int number = 1; number <= file.ReadInteger("DB", "Count"); ++number) {
        const QString section = QStringLiteral("DB%1").arg(number);
        const auto own = [&](const char* name) {
            // Login and password may stand once in the section DB for all entries. An empty value
            // in an entry's own section counts as missing.
            const QString value = file.ReadString(section, name);
            return value.isEmpty() ? file.ReadString("DB", name) : value;
        };
        TDbInfo entry{
            file.ReadString(section, "Host"), kDatabaseName, own("Login"), own("Pswd"), number, file.ReadString(section, "Alias")};
        if (const QString postfix = file.ReadString(section, "DbPostfix"); !postfix.isEmpty()) entry.database += '_' + postfix;
        if (entry.caption.isEmpty()) entry.caption = entry.host + " - " + entry.database;
        list.entries.push_back(entry);
    }
    list.remembersLast = file.ReadString("DB", "LastAsDefault") == "1";

    qint64 wanted = wantedNumber;
    if (wanted == -1) {
        wanted = file.ReadInteger("DB", "Default");
        // The remembered number goes before Default from DB.ini, but only while LastAsDefault is
        // 1.
        if (list.remembersLast) wanted = RegistryValues::ReadInteger(kRegistryKey, kDefaultDb, wanted);
    }
    const auto found = std::find_if(list.entries.begin(), list.entries.end(), [&](const TDbInfo& e) { return e.number == wanted; });
    // From here on wanted is an index. An unknown number is kept and limited below: with three
    // entries, 7 selects the last one, index 2.
    if (found != list.entries.end()) wanted = found - list.entries.begin();
    // The upper limit is applied last, so that an empty list gives -1 and not 0.
    list.selected = int(std::min<qint64>(std::max<qint64>(wanted, 0), qint64(list.entries.size()) - 1));
    return list;
}

void DatabaseList::Remember(const TDbInfo& used) const
{
    if (remembersLast) RegistryValues::WriteInteger(kRegistryKey, kDefaultDb, used.number);
}

void DatabaseList::CheckName(const QString& database)
{
    // The postfix may hold letters of any alphabet, digits, _ and -. Korvat_Žatec-2 passes, while
    // Korvat_ and Korvat2 don't.
    static const QRegularExpression kName(
        '^' + kDatabaseName + QStringLiteral("(_[\\w-]+)?$"), QRegularExpression::UseUnicodePropertiesOption);
    if (!kName.match(database).hasMatch())
        throw Error(QStringLiteral("Databáze se musí jmenovat Korvat nebo Korvat_…, ne „%1“.").arg(database));
}

int DatabaseList::Add(const TDbInfo& added, bool wasMoved)
{
    CheckName(added.database);
    // Relies on CheckName having passed: Korvat_2024 gives 2024, and plain Korvat gives an empty
    // postfix.
    const QString postfix = added.database.mid(kDatabaseName.size() + 1);
    int number = 0;
    IniFile::Change(GetApp().GetIniPath() + "DB.ini", [&](IniFile& file) {
        const int count = int(file.ReadInteger("DB", "Count"));
        const auto section = [](int entry) { return QStringLiteral("DB%1").arg(entry); };
        // Stops at the entry with the same postfix and host. Without one, number ends at count +
        // 1, which is the section of the new entry.
        for (number = 1; number <= count; ++number) {
            if (file.ReadString(section(number), "DbPostfix") != postfix) continue;
            const QString host = file.ReadString(section(number), "Host");
            if (host == added.host) break;
            // The same postfix on a file host means that the company has worked in a file so far,
            // so the new entry counts as moved.
            wasMoved |= IsFileHost(host);
        }
        // Replacing an existing entry leaves the default alone; only a new one has a number above
        // count.
        wasMoved &= number > count;
        file.WriteInteger("DB", "Count", std::max(count, number));
        if (wasMoved) file.WriteInteger("DB", "Default", number);
        const std::pair<const char*, QString> values[] = {
            {"Host", added.host}, {"DbPostfix", postfix}, {"Login", ScrambleHex(added.login)}, {"Pswd", ScrambleHex(added.password)}};
        for (const auto& [name, value] : values)
            if (!value.isEmpty() || file.ValueExists(section(number), name)) file.WriteString(section(number), name, value);
    });
    // Runs after the file is written, because Read has to find the new entry. Without this, a
    // number remembered in the registry would still outrank the new Default.
    if (wasMoved)
        if (const DatabaseList list = Read(number); list.selected >= 0) list.Remember(list.entries[size_t(list.selected)]);
    return number;
}

QString CompanySuffix(const std::function<bool(const QString& suffix)>& isKept)
{
    static const QRegularExpression kNotInFileNames(QStringLiteral("[^\\w.-]"), QRegularExpression::UseUnicodePropertiesOption);
    const QString host = GetDB().GetServerName();
    // A file gives _Korvat_2024; on a server the host follows, with characters unfit for file
    // names as _, such as _Korvat_my_host for "my host".
    const QString own =
        '_' + GetDB().GetDatabaseName() + (IsFileHost(host) ? QString() : '_' + QString(host).replace(kNotInFileNames, "_"));
    const std::vector<TDbInfo> entries = DatabaseList::Read(-1).entries;
    // Called only for existing entries, so entries[0] is there. Several entries for the same host
    // and database count as one company.
    const auto isOther = [&](const TDbInfo& entry) { return entry.database != entries[0].database || entry.host != entries[0].host; };
    return std::ranges::any_of(entries, isOther) || isKept(own) ? own : QString();
}

namespace {
struct CommandObserver : Observer {
    void ConnectionLost() override { ShowMessage({.text = QStringLiteral("Došlo k přerušení spojení s db serverem")}); }
};
}

void ConnectTo(const QString& database)
{
    // Static, because the observer is registered by address and is needed after this function
    // returns.
    static CommandObserver observer;
    SetObserver(&observer);
    bool isNumber = false;
    const int number = database.toInt(&isNumber);
    if (!isNumber) {
        // Captures the path by value, since the opener may be called again for later connections,
        // such as the one for the session.
        SetDatabaseOpener([database](const ConnectionParts& parts) { // outside databases stay what they are
            return parts.isOwn ? OpenDatabaseFile(database, parts.forSession) : OpenDatabase(parts);
        });
        return GetDBSys().Connect(QStringLiteral("Host=file"));
    }
    const std::vector<TDbInfo> entries = DatabaseList::Read(number).entries;
    // Read falls back to another entry when the number is unknown. A command must not end up in
    // the wrong database, so selected is ignored and the number has to match exactly.
    const auto found = std::find_if(entries.begin(), entries.end(), [&](const TDbInfo& entry) { return entry.number == number; });
    if (found == entries.end()) throw Error(QStringLiteral("DB.ini nemá databázi číslo %1.").arg(number));
    GetDBSys().Connect(found->ConnectionText());
}
