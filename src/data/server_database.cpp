/*
 * Makes an SQL Server behave as the program's Database, over one ODBC connection. Texts are
 * translated by ServerText and go through Run, which refuses them when the transaction is lost or
 * another command is still waiting, and which finds out after an error what the server has left of
 * the transaction. Begin, Commit and Rollback count levels in depth_: the outermost is a real
 * transaction holding a lock that admits one writer at a time, the inner ones are savepoints. Once
 * the server has given a transaction up, nothing but Rollback leads out of it.
 */
#include "data/server_database.h"
#include "base/code_pages.h"
#include "data/engine_values.h"
#include "data/odbc.h"
#include "data/server_address.h"
#include "data/server_columns.h"
#include "data/server_errors.h"
#include "data/server_text.h"
#include "data/transaction.h"
#include "sql/error.h"
#include <QElapsedTimer>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <algorithm>
#include <optional>

namespace {

constexpr int kOldestVersion = 14;
// Used only to name the year in the message to the user.
constexpr std::pair<int, const char*> kOlderVersions[] = {{10, "2008"}, {11, "2012"}, {12, "2014"}, {13, "2016"}};
constexpr int kLoginRefused = 18456;
// Serves twice: as the server's LOCK_TIMEOUT and as the limit of the loop in Lock.
constexpr int kLockSeconds = 30;
constexpr int kLockPause = 200; // milliseconds between two looks at the user
constexpr int kCodePage = 1250; // of all texts on a server
constexpr size_t kRowsAtOnce = 10'000;

// Of a connection text. The driver ends a value at the first "};" and takes a lone } as it is.
QString Braced(const QString& value)
{
    if (value.contains(QLatin1StringView("};")))
        throw DatabaseError(0, QStringLiteral("Přihlášení k databázovému serveru nesmí obsahovat znaky „};“."), {});
    return '{' + value + '}';
}

QString WhyNotConnected(std::optional<bool> takesConnections)
{
    if (!takesConnections) return QStringLiteral("Neodpovídá, nebo neprokázal certifikátem, že je to on.");
    return *takesConnections ? QStringLiteral("Přijal spojení, ale neprokázal certifikátem, že je to on.") : QStringLiteral("Neodpovídá.");
}

// The connection text is built before the try, so a bad address or a refused login text reports
// itself as it is. What fails later, including the version check, gets the heading that the server
// can't be reached.
std::unique_ptr<OdbcConnection> Connect(const ServerOptions& options, const OdbcConnection::Silence& onSilence)
{
    const QString application = options.application + (options.forSession ? " sessions" : "");
    const std::pair<const char*, QString> parts[] = {{"DRIVER", "{FreeTDS}"},
        {"SERVERNAME", NameInDriverSettings(options.host, options.certificates)}, {"DATABASE", Braced(options.database)},
        {"UID", Braced(options.login)}, {"PWD", Braced(options.password)}, {"APP", Braced(application)}, {"ClientCharset", "UTF-8"}};
    QString text;
    for (const auto& [name, value] : parts) text += QLatin1StringView(name) + '=' + value + ';';
    try {
        auto connection = std::make_unique<OdbcConnection>(text, onSilence);
        const int version = connection->ServerVersion();
        if (version >= kOldestVersion) return connection;
        const auto known = std::ranges::find(kOlderVersions, version, &std::pair<int, const char*>::first);
        throw DatabaseError(0,
            QStringLiteral("SQL Server %1 je příliš starý, program potřebuje verzi 2017 nebo novější.")
                .arg(known == std::end(kOlderVersions) ? QString::number(version) : QString::fromLatin1(known->second)),
            {});
    } catch (const DatabaseError& error) {
        QString reason = error.Text();
        if (error.number == kLoginRefused)
            reason = QStringLiteral("Odmítl přihlašovací jméno „%1“ nebo jeho heslo. Nové heslo uloží příkaz newdb --connect.")
                         .arg(options.login);
        // The port is tried only now, since it can cost seconds more.
        if (dynamic_cast<const ConnectionLost*>(&error)) // drivers don't tell these apart
            reason = WhyNotConnected(TakesConnections(options.host));
        throw DatabaseError(
            error.number, QStringLiteral("K databázovému serveru „%1“ se nelze připojit.\n%2").arg(options.host, reason), {});
    }
}

void AddJsonText(const QString& text, QString& json)
{
    json += '"';
    for (const QChar c : text) {
        if (c == '"' || c == '\\')
            json += '\\' + c;
        else if (c < ' ')
            json += QStringLiteral("\\u%1").arg(c.unicode(), 4, 16, QLatin1Char('0'));
        else
            json += c;
    }
    json += '"';
}

// Apart from bytes, values arrive on the server as nvarchar(max) and are converted by the INSERT,
// so numbers are written without an exponent, and booleans as 1 or 0. Bytes go as base64, which
// OPENJSON decodes for a varbinary(max) column.
void AddJson(const Variant& value, QString& json)
{
    switch (value.GetType()) {
    case Variant::Type::Null: json += QStringLiteral("null"); break;
    case Variant::Type::Integer:
    case Variant::Type::Boolean: json += QString::number(value.ToInt()); break;
    case Variant::Type::Double: json += QString::number(value.ToDouble(), 'f', QLocale::FloatingPointShortest); break;
    case Variant::Type::DateTime: json += value.ToDateTime().ToQDateTime().toString(QStringLiteral("\"yyyy-MM-ddTHH:mm:ss.zzz\"")); break;
    case Variant::Type::Bytes: json += '"' + QString::fromLatin1(value.ToBytes().toBase64()) + '"'; break;
    default: AddJsonText(value.ToText(), json);
    }
}

// Letters that the server has no place for would come back as question marks.
void CheckLetters(const QString& text)
{
    // The upper half of the code page, made once. ASCII and these letters pass quickly; only a
    // text with something else pays for the conversion, of which nothing but its exception is
    // used.
    static const QString kLetters = [] {
        QByteArray bytes;
        for (int byte = 0x80; byte <= 0xFF; ++byte) bytes += char(byte);
        return StringToWideCP(bytes, kCodePage);
    }();
    const auto isKnown = [](QChar c) { return c.unicode() < 0x80 || kLetters.contains(c); };
    if (std::all_of(text.begin(), text.end(), isKnown)) return;
    try {
        WideToStringCP(text, kCodePage); // which knows letters written as two
    } catch (const Error& error) {
        throw DatabaseError(sql::kConvertFailed, error.Text(), {});
    }
}

class ServerDatabase final : public Database {
public:
    explicit ServerDatabase(const ServerOptions& options)
        : options_(options)
        , connection_(Connect(options, [this](double seconds) {
            // While the caller's function runs, the connection is still busy, so Run refuses
            // commands that come from inside it.
            const QScopedValueRollback waiting(isWaiting_, true);
            return !options_.onSilence || options_.onSilence(seconds);
        }))
    {
        // These settings belong to the connection, so they come before any other command.
        Run(QStringLiteral("SET DATEFORMAT ymd SET DATEFIRST 1 SET NOCOUNT ON SET LOCK_TIMEOUT %1").arg(kLockSeconds * 1000));
    }

    SqlResult Execute(const QString& sql, const std::vector<SqlParameter>& parameters) override
    {
        const ServerText text(sql);
        std::optional<Transaction> own; // which waits for the others
        if (text.writes) {
            CheckLetters(sql);
            for (const SqlParameter& parameter : parameters)
                if (parameter.value.GetType() == Variant::Type::Text) CheckLetters(parameter.value.ToText());
            // A writing text outside a transaction gets one of its own, so that it too queues for
            // the lock. Connections for sessions write without it.
            if (depth_ == 0 && !options_.forSession) own.emplace(*this);
        }
        SqlResult result = Run(text.toSend, parameters);
        if (own) own->Commit();
        // The count comes as an extra last result, which callers must not see. For an insert of 3
        // rows with the last identity 42 it holds 3 and 42; they move to `affected` and
        // `identity`, and the set is dropped.
        if (text.counts && !result.sets.empty() && result.sets.back().columns[0].name == ServerText::kCount) {
            result.affected = result.sets.back().At(0, 0).ToInt();
            result.identity = result.sets.back().At(0, 1);
            result.sets.pop_back();
        }
        return result;
    }

    std::unique_ptr<RowReader> Read(const QString& select, const std::vector<SqlParameter>& parameters) override
    {
        sql::StoredRows rows;
        // All rows are stored before the reader is returned, so the connection is free for other
        // commands while somebody reads.
        SqlResult result = Run(ServerText(select).toSend, parameters, &rows);
        return std::make_unique<StoredReader>(std::move(result.sets.at(0).columns), std::move(rows));
    }

    // All rows in one text, which the server takes apart: faster than any way of sending them one by one.
    void InsertRows(const QString& table, const QStringList& columns, const std::vector<Variant>& cells) override
    {
        // `cells` holds the rows one after another, `width` cells each.
        const auto width = size_t(columns.size());
        std::vector<bool> isBinary(width);
        // Looks through all cells before the first part is sent, because every part uses the same
        // INSERT. One value of bytes makes the whole column binary.
        for (size_t i = 0; i < cells.size(); ++i)
            if (cells[i].GetType() == Variant::Type::Bytes) isBinary[i % width] = true;
        QStringList names, places;
        for (size_t i = 0; i < width; ++i) {
            names.append(QStringLiteral("c%1").arg(i));
            // Each row is an array, so a column is found by its place: the second one becomes c1
            // nvarchar(max) '$[1]'.
            places.append(QStringLiteral("c%1 %2 '$[%1]'").arg(i).arg(isBinary[i] ? "varbinary(max)" : "nvarchar(max)"));
        }
        const QString insert = "INSERT INTO " + table + " ([" + columns.join(QLatin1StringView("],[")) + "]) SELECT " + names.join(',')
            + " FROM OPENJSON(@rows) WITH (" + places.join(',') + ')';

        // A table with # belongs to this connection alone, so filling it needs no lock.
        const bool isShared = !table.startsWith('#'), isOneText = cells.size() <= width * kRowsAtOnce;
        std::optional<Transaction> own;
        // Several parts must be stored together or not at all, even inside a transaction, where
        // this makes a savepoint. 25,000 rows go in three parts of 10,000, 10,000 and 5,000.
        if (!isOneText || (isShared && depth_ == 0)) own.emplace(*this);
        for (size_t from = 0; from < cells.size(); from += width * kRowsAtOnce) {
            const size_t end = std::min(cells.size(), from + width * kRowsAtOnce);
            QString json = QStringLiteral("[");
            for (size_t i = from; i < end; ++i) {
                // Opens the first row, separates cells, or closes one row and opens the next: 1,
                // 2, 3, 4 in two columns become [[1,2],[3,4]], with the last two brackets added
                // below.
                json += i == from ? QLatin1StringView("[") : i % width ? QLatin1StringView(",") : QLatin1StringView("],[");
                AddJson(cells[i], json);
            }
            InsertJson(table, insert, json + "]]");
        }
        if (own) own->Commit();
    }

    std::vector<ResultColumn> Describe(const QString& select, const std::vector<SqlParameter>& parameters) override
    {
        // Made at the first question, as preparing the copy of the schema takes time that many
        // connections needn't spend.
        if (!columns_) columns_ = std::make_unique<ServerColumns>(options_.scripts);
        std::vector<ResultColumn> columns = columns_->Describe(*this, select, parameters);
        // If the copy can't tell, the query itself is run, and the columns are what the driver
        // says of them.
        return columns.empty() ? Run(ServerText(select).toSend, parameters).sets.at(0).columns : columns;
    }

    void Begin() override
    {
        // The level is counted only after the server has agreed, so a failure leaves depth_ as it
        // was. A second Begin finds depth_ 1 and saves step1.
        if (depth_ > 0)
            Savepoint(LevelName());
        else
            Lock();
        ++depth_;
    }
    void Commit() override
    {
        // The level stays open after this error, so the caller still has to roll back.
        if (isGivenUp_) ThrowOwn(sql::kTransactionLost);
        try {
            if (depth_ <= 1) Run(QStringLiteral("COMMIT")); // if it fails, the transaction is still there to be rolled back
        } catch (const DatabaseError& error) {
            // Run has already called LookAfter, which takes a missing transaction for a lost one.
            // With state 0 after a cancelled COMMIT it was in fact completed, so the flag is
            // cleared and the level closed as usual.
            if (error.number != sql::kCancelled || TransactionState() != 0) throw;
            isGivenUp_ = false; // all was stored before the server heard that nobody waits
        }
        --depth_;
    }
    void Rollback() override
    {
        // Lowering depth_ first gives the name that Begin used: from 2 back to step1. If the
        // server has given up, there is no savepoint to return to, and the flag stays for the
        // outer levels, which must roll back too.
        if (depth_ > 1) {
            --depth_;
            if (!isGivenUp_) RollbackTo(LevelName());
            return;
        }
        // Both are reset before the command, because Run would refuse it while isGivenUp_ is set.
        depth_ = 0;
        isGivenUp_ = false;
        Run(kRollback);
    }
    bool InTransaction() const override { return depth_ > 0 && !isGivenUp_; }
    void Savepoint(const QString& name) override { Run("SAVE TRAN " + name); }
    void RollbackTo(const QString& name) override { Run("ROLLBACK TRAN " + name); }
    void ReleaseSavepoint(const QString&) override { } // goes with the transaction

    QStringList KeyColumns(const QString& table) override
    {
        constexpr int kMostColumns = 8;
        QStringList columns;
        for (int i = 1; i <= kMostColumns; ++i) columns.append(QStringLiteral("INDEX_COL(@t,indid,%1)").arg(i));
        const ResultSet keys = Run("SELECT " + columns.join(',') + " FROM sysindexes WHERE id=OBJECT_ID(@t) AND (status & 2048)<>0",
            {{"t", table}}).sets.at(0);
        QStringList names;
        // INDEX_COL gives null past the end of a key, so a key of two columns leaves two names and
        // six nulls.
        for (const Variant& cell : keys.cells)
            if (!cell.IsNull()) names.append(cell.ToText());
        return names;
    }
    QStringList Tables() override
    {
        const ResultSet tables = Run(QStringLiteral("SELECT name FROM sysobjects WHERE xtype='U' ORDER BY name")).sets.at(0);
        QStringList names;
        for (const Variant& cell : tables.cells) names.append(cell.ToText());
        return names;
    }
    DateTime Now() override { return Run(QStringLiteral("SELECT GETDATE()")).Value().ToDateTime(); }
    void CheckFile() override { } // the work of the server's administrator
    // Goes past Run, whose checks would refuse it during a wait.
    void Cancel() override { connection_->Cancel(); }
    // A connection of its own, which shares neither the transaction nor the lock of this one.
    std::unique_ptr<Database> Clone() override { return std::make_unique<ServerDatabase>(options_); }

private:
    static constexpr char kRollback[] = "IF @@TRANCOUNT>0 ROLLBACK";
    QString LevelName() const { return QStringLiteral("step%1").arg(depth_); }

    SqlResult Run(const QString& sql, const std::vector<SqlParameter>& parameters = {}, sql::StoredRows* stored = nullptr)
    {
        // What follows would be stored at once, without what the server has undone.
        if (isGivenUp_) ThrowOwn(sql::kTransactionLost);
        if (isWaiting_) ThrowOwn(sql::kNotSupported, "druhý příkaz na témže spojení, dokud první neskončil");
        try {
            return connection_->Run(sql, parameters, stored);
        } catch (const ConnectionLost&) {
            // The server undoes an open transaction when its connection ends, so no level is left
            // to close.
            depth_ = 0;
            throw;
        } catch (const DatabaseError& error) {
            // Comes before the error is passed on, so that whoever catches it already finds
            // InTransaction up to date.
            LookAfter(error);
            throw DatabaseError(error.number, ServerErrorText(error.number, error.Text()), error.statement);
        }
    }

    [[noreturn]] static void ThrowOwn(sql::ErrorNumber number, const char* detail = "")
    {
        throw DatabaseError(number, QString::fromStdString(sql::MakeError(number, {detail}).Text()), {});
    }

    // 1: open, 0: there is none, -1: it can only be rolled back
    int TransactionState() { return int(connection_->Run(QStringLiteral("SELECT XACT_STATE()")).Value().ToInt()); }

    // What an error has left
    void LookAfter(const DatabaseError& error)
    {
        // This is called from a handler in Run, whose other handlers don't catch what is thrown
        // here, so depth_ is reset here as well.
        if (connection_->IsDead()) { // drivers don't say so at once
            depth_ = 0;
            throw ConnectionLost(error.number, error.Text(), error.statement);
        }
        if (depth_ > 0) {
            // Set before asking, because the question can fail too, and then the transaction must
            // count as lost. The calls here go straight to connection_, as Run would lead back to
            // this method.
            isGivenUp_ = true; // unless the server says otherwise
            isGivenUp_ = TransactionState() != 1;
        } else
            connection_->Run(kRollback); // what the text has begun by itself
    }

    // One writes at a time, as with a database file: what the program has read inside a transaction stays as it is.
    void Lock()
    {
        // BEGIN TRAN runs only in the first round; later rounds find the transaction open and ask
        // again for the lock, which it holds until it ends. A negative answer means that the lock
        // was not granted.
        const QString lock = QStringLiteral("IF @@TRANCOUNT=0 BEGIN TRAN DECLARE @got int "
                                            "EXEC @got=sp_getapplock 'Korvat','Exclusive','Transaction',%1 SELECT @got");
        QElapsedTimer waited;
        waited.start();
        try {
            // The first attempt doesn't wait at all, so a free lock is taken without a call of
            // onWait. Later ones wait up to 200 ms on the server, and between them the user can
            // give up.
            for (int pause = 0; Run(lock.arg(pause)).Value().ToInt() < 0; pause = kLockPause) {
                const QScopedValueRollback waiting(isWaiting_, true);
                const bool goesOn = waited.elapsed() < kLockSeconds * 1000 && (!onWait || onWait(double(waited.elapsed()) / 1000));
                if (!goesOn) ThrowOwn(sql::kLockTimeout);
            }
        } catch (const ConnectionLost&) {
            throw;
        } catch (...) {
            // The transaction was begun but depth_ doesn't count it yet, so nobody else would
            // close it. This also covers giving up and exceptions from onWait. After a lost
            // connection there is nothing to roll back.
            connection_->Run(kRollback);
            throw;
        }
    }

    void InsertJson(const QString& table, const QString& insert, const QString& json)
    {
        // Checks the whole text at once, as AddJsonText leaves letters beyond ASCII as they are.
        CheckLetters(json);
        const std::vector<SqlParameter> rows{{"rows", json}};
        try {
            Run(insert, rows);
        } catch (const DatabaseError& error) {
            // The server refuses given values for an identity column until that is switched on for
            // the table. This is tried only after such a refusal, and all in one text, so the
            // setting is off again after the insert. If the error has cost the transaction, the
            // second Run throws instead of storing the rows outside it.
            if (error.number != sql::kIdentityInsertOff) throw;
            Run("SET IDENTITY_INSERT " + table + " ON\n" + insert + "\nSET IDENTITY_INSERT " + table + " OFF", rows);
        }
    }

    // The order matters: while connection_ is being made, its callback may already use options_
    // and isWaiting_, so both must stand before it.
    const ServerOptions options_;
    bool isWaiting_ = false; // while other code of the program runs: for another user, or for the server's answer
    std::unique_ptr<OdbcConnection> connection_;
    std::unique_ptr<ServerColumns> columns_;
    // 0 is none, 1 the real transaction, 2 that with one savepoint.
    int depth_ = 0; // of transactions; inner ones are savepoints
    bool isGivenUp_ = false; // by the server, until Rollback
};

}

std::unique_ptr<Database> OpenServerDatabase(const ServerOptions& options) { return std::make_unique<ServerDatabase>(options); }
