// A connection to a server through its ODBC driver: texts go out, rows come in. It knows nothing of transactions.
#pragma once
#include "data/database.h"

namespace sql {
class StoredRows;
}

struct FreeOdbcHandle {
    short kind = 0;
    void operator()(void* handle) const;
};
using OdbcHandle = std::unique_ptr<void, FreeOdbcHandle>;

// The driver's calls wait for the server as long as it takes.
class OdbcCalls {
public:
    explicit OdbcCalls(const QString& connectionText); // as the driver reads it
    ~OdbcCalls();

    // All results of a text. With `stored` the rows of the first one go there.
    SqlResult Run(const QString& sql, const std::vector<SqlParameter>& parameters = {}, sql::StoredRows* stored = nullptr);
    void Cancel(); // from any thread
    bool IsDead() const;
    int ServerVersion() const; // 14 is the one of 2017

private:
    struct Parameter;
    void Send(const QString& sql, const std::vector<SqlParameter>& parameters);
    void Bind(int place, Parameter& parameter);
    std::vector<ResultColumn> Columns();
    bool Fetch(std::vector<Variant>& cells);
    template <typename Number> bool Get(int place, short type, Number& value);
    bool GetPieces(int place, short type, qsizetype endSize, QByteArray& all);
    Variant Cell(int place, short kind);

    OdbcHandle environment_, connection_, statement_;
    std::vector<Parameter> parameters_; // of the running call
    std::vector<short> kinds_; // of the present columns
};

// The same from a thread of their own: whoever waits for them hears of it and can give up.
class OdbcConnection {
public:
    // Called several times a second while the server is silent, with the seconds since the call; false gives up. 0: it has answered.
    using Silence = std::function<bool(double seconds)>;

    OdbcConnection(const QString& connectionText, Silence onSilence);
    ~OdbcConnection();

    // Given up: an error as after Cancel, or ConnectionLost when not even that is answered.
    SqlResult Run(const QString& sql, const std::vector<SqlParameter>& parameters = {}, sql::StoredRows* stored = nullptr);
    void Cancel();
    bool IsDead() const;
    int ServerVersion() const { return version_; }

private:
    struct Worker;
    using Job = std::function<void(std::unique_ptr<OdbcCalls>& calls)>;
    void Do(Job job);
    void WaitFor(Worker& worker);
    void Stop();
    const Silence onSilence_;
    std::shared_ptr<Worker> worker_; // none once it was left to its silence
    int version_ = 0; // 0 until it is connected
};
