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

class OdbcConnection {
public:
    explicit OdbcConnection(const QString& connectionText); // as the driver reads it
    ~OdbcConnection();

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
