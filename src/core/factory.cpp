/*
 * Reads connection texts, opens databases from them and runs one connection with its transactions.
 * A text is split by PartsOf into ConnectionParts, which the function held by Opener turns into a
 * Database, either a file or one on a server; the program's own database is upgraded on the way.
 * TfwDSFactory keeps that Database together with a Transactions object built on it, and its With
 * reaches them through Usable. When the connection breaks, MarkLost closes both and remembers how
 * many transaction levels were open, so that later work is refused until those levels have ended.
 * The flag isHurried is shared by the wait callbacks and makes them refuse to wait.
 */
#include "core/factory.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/data_set_impl.h"
#include "core/new_database.h"
#include "core/pump.h"
#include "data/server_database.h"
#include "sql/error.h"
#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

using PartTarget = QString ConnectionParts::*;
// Several spellings lead to one member, so a text may use whichever it likes; PartsOf compares
// them without regard to case.
constexpr std::pair<QLatin1StringView, PartTarget> kPartNames[] = {{QLatin1StringView("Host"), &ConnectionParts::host},
    {QLatin1StringView("Data Source"), &ConnectionParts::host}, {QLatin1StringView("Server"), &ConnectionParts::host},
    {QLatin1StringView("Database"), &ConnectionParts::database}, {QLatin1StringView("Initial Catalog"), &ConnectionParts::database},
    {QLatin1StringView("Login"), &ConnectionParts::login}, {QLatin1StringView("User ID"), &ConnectionParts::login},
    {QLatin1StringView("UID"), &ConnectionParts::login}, {QLatin1StringView("Pswd"), &ConnectionParts::password},
    {QLatin1StringView("Password"), &ConnectionParts::password}, {QLatin1StringView("PWD"), &ConnectionParts::password},
    {QLatin1StringView("Jet OLEDB:Database Password"), &ConnectionParts::password}};

// The positions cover the raw value with its quotes or braces, while the value itself is already
// unquoted.
struct TextPart {
    PartTarget target;
    QString value;
    qsizetype start, length; // of the value as it is written
};

// Values may stand in quotes or braces; a doubled closing one inside stands for itself.
std::vector<TextPart> PartsOf(const QString& connectionText)
{
    // Group 2 takes a quoted or braced value, group 3 a bare one that ends at a semicolon or line
    // break. Thus Server="a;b" stays one part.
    static const QRegularExpression kPart(
        QStringLiteral(R"re(\s*([^=;\r\n]+?)\s*=\s*(?:("(?:[^"]|"")*"|'(?:[^']|'')*'|\{(?:[^}]|\}\})*\})|([^;\r\n]*)))re"));
    std::vector<TextPart> parts;
    for (auto match = kPart.globalMatch(connectionText); match.hasNext();) {
        const auto found = match.next();
        const bool isQuoted = found.capturedStart(2) >= 0;
        const int place = isQuoted ? 2 : 3;
        QString value = found.captured(place).trimmed();
        // Cuts off both delimiters, then halves the doubled closing ones: {a}}b} becomes a}b. The
        // trimming came before, so blanks inside quotes are kept.
        if (isQuoted) value = value.sliced(1, value.size() - 2).replace(QString(2, value.back()), value.back());
        // Parts with a name that isn't in the table are left out.
        for (const auto& [name, target] : kPartNames)
            if (found.captured(1).compare(name, Qt::CaseInsensitive) == 0)
                parts.push_back({target, value, found.capturedStart(place), found.capturedLength(place)});
    }
    return parts;
}

// While set, WaitForServer and TfwDSFactory::Wait return false at once and show nothing.
bool isHurried = false; // by RunUnlessOthersWrite
constexpr double kSecondsBeforeNotice = 2;
constexpr double kSecondsOfPatience = 5; // of a heartbeat: the next one comes soon

// The static is made at the first call, so the order in which globals are initialized doesn't
// matter.
DatabaseOpener& Opener()
{
    static DatabaseOpener opener = OpenDatabase;
    return opener;
}

// A database that an older program has made gets the tables and routines of this one, when it is opened for the first time.
void BringUpToDate(const QString& name, const std::function<void(const QString& scripts)>& upgrade)
{
    static QStringList current;
    const QString scripts = FindDatabaseScripts();
    if (current.contains(name) || scripts.isEmpty()) return;
    GetScriptsVersion(); // remembered from now on: a newer program may be installed over this one while it runs
    upgrade(scripts);
    // Reached only when the upgrade didn't throw; after a failure the next opening tries again.
    current.append(name);
}

// Keeps the windows painted while a server is busy, and lets the user give up.
bool WaitForServer(double seconds)
{
    // Static, because the notice must outlast single calls: it is shown once, and a call with 0
    // seconds closes it.
    static bool isShown = false, isGivenUp = false;
    if (isHurried) return false;
    if (seconds == 0) {
        if (std::exchange(isShown, false)) GetSpecDialogWin().Close();
        return true;
    }
    if (!isShown) {
        isShown = true;
        // A refusal from an earlier wait must not end this one.
        isGivenUp = false;
        IfwSpecDialogWin& notice = GetSpecDialogWin();
        notice.Show(QStringLiteral("Čekám na odpověď databázového serveru..."));
        notice.SetButtonCaption(QStringLiteral("Přerušit"));
        notice.SetButtonHandler([] { isGivenUp = true; });
        notice.EnableButton(true);
    }
    // The click on the button is handled in here, so the flag is read only afterwards.
    Pump();
    return !isGivenUp;
}

// Takes its own copy of the parts, since the callback changes forSession for each connection. It
// opens through OpenOnServer, because OpenDatabase would come back to BringUpToDate.
void UpgradeOnServer(ConnectionParts parts, const QString& scripts)
{
    const auto open = [&](bool forSession) {
        parts.forSession = forSession;
        return OpenOnServer(parts);
    };
    UpgradeFilledDatabase(open, scripts);
}

}

bool IsFileHost(const QString& host) { return host.isEmpty() || host.compare(QLatin1StringView("file"), Qt::CaseInsensitive) == 0; }

// The last filled value wins and an empty one changes nothing: "Server=a;Server=b" gives b,
// "Server=a;Server=" gives a.
ConnectionParts ConnectionParts::Read(const QString& connectionText)
{
    ConnectionParts parts;
    for (const TextPart& part : PartsOf(connectionText))
        if (!part.value.isEmpty()) parts.*part.target = part.value;
    return parts;
}

QString ConnectionParts::Replace(QString connectionText, QString ConnectionParts::*part, const QString& written)
{
    const std::vector<TextPart> parts = PartsOf(connectionText);
    // Goes from the back, so that a replacement of another length doesn't move the places still to
    // be changed. In "PWD=abc;Password=x" position 17 is written first, then position 4. The new
    // text goes in as it is, in place of the old quotes too.
    for (auto found = parts.rbegin(); found != parts.rend(); ++found)
        if (found->target == part && !found->value.isEmpty()) connectionText.replace(found->start, found->length, written);
    return connectionText;
}

std::unique_ptr<Database> OpenDatabase(const ConnectionParts& parts)
{
    if (IsFileHost(parts.host)) {
        const QString file = QDir(GetApp().GetDataPath()).filePath(parts.database + ".db");
        return parts.isOwn ? OpenDatabaseFile(file, parts.forSession) : OpenEmbeddedDatabase(file);
    }
    // The heartbeat's connection never starts an upgrade. Host and database together make the name
    // under which the upgrade is remembered.
    if (parts.isOwn && !parts.forSession)
        BringUpToDate(parts.host + '/' + parts.database, [&](const QString& scripts) { UpgradeOnServer(parts, scripts); });
    return OpenOnServer(parts);
}

std::unique_ptr<Database> OpenOnServer(const ConnectionParts& parts)
{
    // The certificate file is optional; without it an empty path is passed on.
    const QString signers = QDir(GetApp().GetIniPath()).filePath(QStringLiteral("DB.pem"));
    // The heartbeat gives up after 5 seconds of silence without showing a window; other
    // connections ask the user through WaitForServer.
    return OpenServerDatabase({.host = parts.host,
        .database = parts.database,
        .login = parts.login,
        .password = parts.password,
        .application = QFileInfo(QCoreApplication::applicationFilePath()).completeBaseName() + " [" + parts.session + ']',
        .certificates = QFile::exists(signers) ? signers : QString(),
        .scripts = parts.isOwn ? FindDatabaseScripts() : QString(),
        .forSession = parts.forSession,
        .onSilence = parts.forSession ? std::function([](double seconds) { return seconds < kSecondsOfPatience; }) : WaitForServer});
}

std::unique_ptr<Database> OpenDatabaseFile(const QString& file, bool forSession)
{
    if (!forSession) BringUpToDate(file, [&](const QString& scripts) { UpgradeEmbeddedDatabase(file, scripts); });
    return OpenEmbeddedDatabase(file, {.sessions = forSession});
}

bool RunUnlessOthersWrite(const QString& sql, const std::vector<SqlParameter>& parameters)
{
    // Puts the former value back on every way out, exceptions included.
    const QScopedValueRollback hurry(isHurried, true);
    try {
        GetDB().Run(sql, parameters);
        return true;
    } catch (const DatabaseError& error) {
        // Just these two errors mean "not now"; others go on to the caller.
        if (error.number != sql::kLockTimeout && error.number != sql::kCancelled) throw;
        return false;
    }
}

void SetDatabaseOpener(DatabaseOpener opener) { Opener() = opener ? std::move(opener) : OpenDatabase; }

TfwDSFactory::TfwDSFactory(int driverKind)
    : driverKind_(driverKind)
    , dialect_(driverKind == 1 ? SqlDialect::Access : SqlDialect::TSql)
    , id_(CreateGuidID())
{
}

TfwDSFactory::~TfwDSFactory() { CloseConnection(); }

// Only driver kind 1 can change its dialect; for other kinds the call does nothing.
void TfwDSFactory::SetDialect(SqlDialect dialect)
{
    if (driverKind_ == 1) dialect_ = dialect;
}

// The old connection stays when the new one can't be opened.
void TfwDSFactory::Open(ConnectionParts parts)
{
    parts.session = id_;
    // May throw, so it comes before CloseConnection and before any member changes.
    std::unique_ptr<Database> database = Opener()(parts);
    CloseConnection();
    parts_ = std::move(parts);
    database_ = std::move(database);
    database_->onWait = [this](double seconds) { return Wait(seconds); };
    transactions_ = std::make_unique<Transactions>(*database_);
    // lostDepth_ is left alone: code still inside a lost transaction must not go on, half done,
    // over the new connection.
    lost_ = false;
}

// Without a host it is beside the program's own database.
void TfwDSFactory::Connect(const QString& connectionText)
{
    ConnectionParts parts = ConnectionParts::Read(connectionText);
    if (const TfwDSFactory* const own = DefaultConnection(); own && parts.host.isEmpty()) {
        parts.host = own->parts_.host;
        // Login and password are taken over as a pair, and only when the text names no login.
        if (parts.login.isEmpty()) std::tie(parts.login, parts.password) = std::tie(own->parts_.login, own->parts_.password);
    }
    Open(parts);
}

void TfwDSFactory::ConnectOwn(const QString& connectionText)
{
    ConnectionParts parts = ConnectionParts::Read(connectionText);
    parts.isOwn = true;
    Open(parts);
}

void TfwDSFactory::OpenConnection()
{
    // Uses the parts of the last successful Open, after a close as well as after a loss.
    if (!GetConnected()) Open(parts_);
}

bool TfwDSFactory::Wait(double seconds)
{
    if (isHurried) return false;
    if (parts_.forSession) return seconds < kSecondsOfPatience;
    // The notice appears once per wait, from the second second on; WaitNotice closes it when With
    // ends.
    if (seconds >= kSecondsBeforeNotice && !waitIsShown_) {
        waitIsShown_ = true;
        GetStatusWin().Show(QStringLiteral("Čekám, až jiný uživatel dokončí zápis..."));
    }
    Pump();
    return true; // the database has a limit of its own
}

TfwDSFactory::WaitNotice::~WaitNotice()
{
    if (std::exchange(factory.waitIsShown_, false)) GetStatusWin().Close();
}

// Counts the open levels before they go: closing at depth 2 adds 2 to lostDepth_. Transactions was
// built on the database, so it is destroyed first. A second call adds nothing.
void TfwDSFactory::CloseConnection()
{
    if (transactions_) lostDepth_ += transactions_->Depth();
    transactions_.reset();
    database_.reset();
    HoldMessagesInside();
}

void TfwDSFactory::HoldMessagesInside()
{
    const bool inside = transactions_ && transactions_->Depth() > 0;
    // Calls HoldMessages only on a change: depth 0 to 1 starts holding, 1 to 2 does nothing, back
    // to 0 releases.
    if (std::exchange(holdsMessages_, inside) != inside) HoldMessages(inside);
}

std::shared_ptr<IfwDSFactory> TfwDSFactory::Clone(bool forSession)
{
    auto clone = std::make_shared<TfwDSFactory>(driverKind_);
    // Must precede Open, which copies id_ into the session; the clone thus appears under the same
    // id although it has a connection of its own.
    clone->id_ = id_;
    clone->dialect_ = dialect_;
    ConnectionParts parts = parts_;
    parts.forSession = forSession;
    clone->Open(parts);
    return clone;
}

// The loss is tested first, since it also closes the database and would otherwise be reported as a
// plain closed connection. transactions_ is set and reset together with database_, so the second
// test covers it as well.
Database& TfwDSFactory::Usable()
{
    if (lost_ || lostDepth_ > 0) throw SilentAbort();
    if (!database_) throw Error(QStringLiteral("Db connection is closed"));
    if (transactions_->IsBroken()) throw Error(QStringLiteral("Transakce byla databází zrušena."));
    return *database_;
}

void TfwDSFactory::MarkLost()
{
    if (lost_) return;
    // Set before closing and reporting, so a repeated call returns at once and the observer hears
    // of a loss once.
    lost_ = true;
    CloseConnection();
    if (reportsLoss_) GetObserver().ConnectionLost();
}

void TfwDSFactory::BeginTrans()
{
    With([this](Database&) { transactions_->Begin(); });
    HoldMessagesInside();
}

void TfwDSFactory::CommitTrans()
{
    // With two levels lost, the inner commit throws and leaves 2, its rollback makes it 1, and the
    // outer commit makes it 0 and throws too. Nobody can take lost work for saved.
    if (lostDepth_ > 0) {
        if (lostDepth_ == 1) lostDepth_ = 0; // an inner level is ended by the rollback that follows
        throw SilentAbort();
    }
    if (!transactions_) throw Error(QStringLiteral("Db connection is closed"));
    try {
        transactions_->Commit();
    } catch (const ConnectionLost&) {
        MarkLost();
        throw SilentAbort();
    } catch (...) {
        // The failed commit may have changed the depth, so the holding of messages is matched to
        // it before the error goes on.
        HoldMessagesInside();
        throw;
    }
    HoldMessagesInside();
}

void TfwDSFactory::RollbackTrans()
{
    // Lost levels are counted off without touching a database. On a closed connection without such
    // levels nothing happens, so a rollback can be called while cleaning up.
    if (lostDepth_ > 0)
        --lostDepth_;
    else if (transactions_)
        transactions_->Rollback();
    HoldMessagesInside();
}
