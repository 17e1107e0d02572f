// The one implementation of a connection with its data sets.
#pragma once
#include "core/ds.h"
#include "core/sql_text.h"
#include "core/transactions.h"

// What a connection text says.
struct ConnectionParts {
    QString host, database, login, password;
    bool isOwn = false; // the database that the program works in; others are left as they are
    bool forSession = false; // the heartbeat's connection, which waits for nobody's transaction
    QString session = {}; // the connection's id: a server's administrator sees it
    static ConnectionParts Read(const QString& connectionText); // also as office programs write it
    // Writes something else in place of a value that the text has.
    static QString Replace(QString connectionText, QString ConnectionParts::*part, const QString& written);
};

bool IsFileHost(const QString& host); // "file" or none

// Opens the database that a connection text names: a file in the data folder for the host "file" or none, else one on that server. The
// program's own is brought up to date when it is first opened.
using DatabaseOpener = std::function<std::unique_ptr<Database>(const ConnectionParts&)>;
std::unique_ptr<Database> OpenDatabase(const ConnectionParts& parts);
std::unique_ptr<Database> OpenDatabaseFile(const QString& file, bool forSession);
std::unique_ptr<Database> OpenOnServer(const ConnectionParts& parts); // as it is
// For what can be written another time: whoever opens a list doesn't wait for another one's run. False: others write now, or the
// server takes its time.
bool RunUnlessOthersWrite(const QString& sql, const std::vector<SqlParameter>& parameters = {});
// For tests; an empty one puts OpenDatabase back.
void SetDatabaseOpener(DatabaseOpener opener);

class TfwDSFactory;
const TfwDSFactory* DefaultConnection(); // to the program's own database; null before it was opened

class TfwDSFactory final : public IfwDSFactory, public std::enable_shared_from_this<TfwDSFactory> {
    struct WaitNotice { // takes away what the user was told while a statement waited
        TfwDSFactory& factory;
        ~WaitNotice();
    };

public:
    explicit TfwDSFactory(int driverKind);
    ~TfwDSFactory() override;

    SqlDialect GetDialect() const override { return dialect_; }
    void SetDialect(SqlDialect dialect) override;
    void Connect(const QString& connectionText) override;
    void ConnectOwn(const QString& connectionText); // to the program's own database
    bool GetConnected() const override { return database_ && !lost_; }
    QString GetLogin() const override { return parts_.login; }
    QString GetPassword() const override { return parts_.password; }
    std::shared_ptr<IfwDSFactory> Clone() override { return Clone(parts_.forSession); }
    std::shared_ptr<IfwDSFactory> Clone(bool forSession);
    void OpenConnection() override;
    void CloseConnection() override;
    bool IsConnectionLost() const override { return lost_; }
    void HookConnectionLost() override { reportsLoss_ = true; }

    const QString& Id() const { return id_; }
    int DriverKind() const { return driverKind_; }
    const ConnectionParts& Parts() const { return parts_; }
    const LoadProfile& Profile() const { return driverKind_ == 1 ? kForeignProfile : kOwnProfile; }

    // Does something with the open database. SilentAbort once the connection is lost, and inside a transaction that it took along.
    template <typename Work> auto With(const Work& work)
    {
        const WaitNotice notice{*this};
        try {
            return work(Usable());
        } catch (const ConnectionLost&) {
            MarkLost();
            throw SilentAbort();
        }
    }
    void BeginTrans();
    void CommitTrans();
    void RollbackTrans();

protected:
    TfwDSFactory& Factory() const override { return const_cast<TfwDSFactory&>(*this); }

private:
    Database& Usable();
    void MarkLost();
    void Open(ConnectionParts parts);
    bool Wait(double seconds);
    void HoldMessagesInside();

    const int driverKind_;
    SqlDialect dialect_;
    QString id_;
    ConnectionParts parts_;
    std::unique_ptr<Database> database_;
    std::unique_ptr<Transactions> transactions_;
    int lostDepth_ = 0; // levels that were open when the connection broke, and have not ended yet
    bool lost_ = false;
    bool reportsLoss_ = false;
    bool waitIsShown_ = false;
    bool holdsMessages_ = false;
};
