/*
 * Runs SQL on a server through ODBC, on a thread of its own, so that a silent server can't hold
 * the caller for good. OdbcCalls owns the handles and makes the blocking calls: it sends the text
 * with its parameters, then reads columns and cells, one result set after another. OdbcConnection
 * wraps each run in a job, puts it into the single slot of its Worker and waits there. After two
 * seconds it starts to report the silence, and the listener may give up: the statement is
 * cancelled, and if that brings no answer the worker is left to itself. The slot, the failure and
 * the stop flags are shared under the worker's mutex.
 */
#include "data/odbc.h"
#include "data/engine_values.h"
#include "data/field.h"
#include "sql/lexer.h"
#include <QRegularExpression>
#include <QScopeGuard>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <sql.h>
#include <sqlext.h>
#include <sqlucode.h>
#include <thread>

namespace {

constexpr SQLSMALLINT kServerTime = -154, kServerMoment = -155; // time and datetimeoffset, as the drivers number them
constexpr int kLoginSeconds = 15, kCommandSeconds = 300;
// Longer values are bound as the long ODBC types. The two limits fit together: 4000 letters of two
// bytes are 8000 bytes.
constexpr int kLongestPlainText = 4000, kLongestPlainBytes = 8000;
constexpr int kPieceSize = 8192;
constexpr std::chrono::seconds kSilentSeconds(2); // until somebody hears of it

// Points into the text's own buffer, so the text must outlive the ODBC call; a temporary in the
// same expression does. The cast needs an SQLWCHAR of two bytes.
SQLWCHAR* Wide(const QString& text) { return reinterpret_cast<SQLWCHAR*>(const_cast<ushort*>(text.utf16())); }
QString FromWide(const SQLWCHAR* text, qsizetype letters) { return QString::fromUtf16(reinterpret_cast<const char16_t*>(text), letters); }

OdbcHandle MakeHandle(SQLSMALLINT kind, SQLHANDLE parent)
{
    SQLHANDLE handle = nullptr;
    if (!SQL_SUCCEEDED(SQLAllocHandle(kind, parent, &handle)))
        throw DatabaseError(0, QStringLiteral("Ovladač databázového serveru (ODBC) nelze použít."), {});
    return OdbcHandle(handle, {kind});
}

// Throws what the driver has to say about a failed call. `handle` must be the one the call was
// made with, as ODBC keeps the messages there. Records are read up to the first whose state isn't
// a warning (class 01). The state picks the exception: "08S01" gives ConnectionLost, HYT00 and
// HY008 give our engine's own errors, others a DatabaseError with the server's number.
void Check(SQLRETURN answer, const OdbcHandle& handle, const QString& statement = {})
{
    if (SQL_SUCCEEDED(answer) || answer == SQL_NO_DATA) return;
    // Cuts the names of those who passed the message on: "[unixODBC][FreeTDS][SQL Server]Invalid
    // column" becomes "Invalid column".
    static const QRegularExpression kSenders(QStringLiteral("^(\\[(unixODBC|FreeTDS|SQL Server|Driver Manager)\\])+"));
    SQLWCHAR state[6], text[2048];
    SQLINTEGER number = 0;
    SQLSMALLINT length = 0;
    QString code, message = QStringLiteral("ODBC");
    for (SQLSMALLINT i = 1;
         SQL_SUCCEEDED(SQLGetDiagRecW(handle.get_deleter().kind, handle.get(), i, state, &number, text, std::size(text), &length)); ++i) {
        code = FromWide(state, 5);
        // ODBC reports the full length even when the message was cut to fit, hence the limit of
        // 2047 letters, which leaves out the closing zero.
        message = FromWide(text, qMin<qsizetype>(length, std::size(text) - 1)).remove(kSenders);
        if (!code.startsWith("01")) break; // the others are no errors
    }
    const bool isLate = code == "HYT00";
    if (isLate || code == "HY008") { // as our own engine says it
        const sql::SqlError own = sql::MakeError(isLate ? sql::kTooLongRun : sql::kCancelled, {std::to_string(kCommandSeconds)});
        throw DatabaseError(own.Number(), QString::fromStdString(own.Text()), statement);
    }
    if (code.startsWith("08")) throw ConnectionLost(number, message, statement);
    throw DatabaseError(number, message, statement);
}

FieldType FieldTypeOf(SQLSMALLINT type, SQLULEN size, const QString& name)
{
    // A size of 0 counts as long, like one above 8000: a SQL_VARCHAR of size 50 becomes a String,
    // one of size 0 a Memo.
    const bool isLong = size == 0 || size > kLongestPlainBytes;
    switch (type) {
    case SQL_CHAR: return FieldType::FixedChar;
    case SQL_VARCHAR: return isLong ? FieldType::Memo : FieldType::String;
    case SQL_WCHAR:
    case SQL_WVARCHAR: return isLong ? FieldType::Memo : FieldType::WideString;
    case SQL_LONGVARCHAR:
    case SQL_WLONGVARCHAR: return FieldType::Memo;
    case SQL_BINARY: return FieldType::Bytes;
    case SQL_VARBINARY: return isLong ? FieldType::Blob : FieldType::VarBytes;
    case SQL_LONGVARBINARY: return FieldType::Blob;
    case SQL_BIT: return FieldType::Boolean;
    case SQL_TINYINT: return FieldType::Word;
    case SQL_SMALLINT: return FieldType::SmallInt;
    case SQL_INTEGER: return FieldType::Integer;
    case SQL_BIGINT: return FieldType::LargeInt;
    case SQL_DECIMAL:
    // Amounts arrive as decimals too, so only the server's own type name tells them apart;
    // "smallmoney" matches as well.
    case SQL_NUMERIC: return name.contains(QLatin1StringView("money")) ? FieldType::Currency : FieldType::Bcd;
    case SQL_REAL:
    case SQL_FLOAT:
    case SQL_DOUBLE: return FieldType::Float;
    case SQL_TYPE_DATE: return FieldType::Date;
    case kServerTime:
    case SQL_TYPE_TIME: return FieldType::Time;
    case kServerMoment:
    case SQL_TYPE_TIMESTAMP: return FieldType::DateTime;
    case SQL_GUID: return FieldType::Guid;
    default: return FieldType::Unknown;
    }
}

// Tells StoredRows what an integer stands for.
sql::ResultColumn StoredColumnOf(const ResultColumn& column)
{
    sql::ResultColumn stored;
    stored.type.kind = IsDateType(column.type) ? sql::Kind::DateTime
        : column.type == FieldType::Boolean    ? sql::Kind::Bit
                                               : sql::Kind::BigInt;
    return stored;
}

// A letter and its sign are one letter: servers would keep the two apart, and lose the sign.
QString Composed(const QString& text) { return text.normalized(QString::NormalizationForm_C); }

// With the T in the middle the server reads the text alike under whatever language and date order
// the session has. More than three decimals of a second would not convert to datetime.
QString DateText(DateTime date) { return date.ToQDateTime().toString(QStringLiteral("yyyy-MM-ddTHH:mm:ss.zzz")); }

// Nulls have no type: they stand in the text as the word.
QString WithNulls(const QString& sql, const std::vector<SqlParameter>& parameters)
{
    const auto isNull = [](const SqlParameter& parameter) { return parameter.value.IsNull(); };
    if (std::none_of(parameters.begin(), parameters.end(), isNull)) return sql;
    const std::string text = sql.toStdString();
    std::string changed;
    // Up to here the text has been carried over to `changed`; the rest follows after the loop.
    size_t copied = 0;
    sql::Lexer lexer(text);
    for (sql::Token token = lexer.Next(); token.kind != sql::TokenKind::End; token = lexer.Next()) {
        if (token.kind != sql::TokenKind::Variable) continue;
        const QString name = QString::fromUtf8(text.data() + token.offset + 1, token.end - token.offset - 1);
        const auto isMeant = [&](const SqlParameter& p) { return p.value.IsNull() && p.name.compare(name, Qt::CaseInsensitive) == 0; };
        if (std::none_of(parameters.begin(), parameters.end(), isMeant)) continue;
        changed.append(text, copied, token.offset - copied).append("NULL");
        copied = token.end;
    }
    return QString::fromStdString(changed.append(text, copied));
}

// Types for the declaration that sp_executesql wants. The text's own length stays out of it: 3
// letters and 300 give the same declaration, so the server can use its plan again. Nulls don't get
// here, as Send leaves them out.
const char* DeclaredType(const Variant& value)
{
    switch (value.GetType()) {
    case Variant::Type::Double: return "float";
    case Variant::Type::Boolean: return "bit";
    case Variant::Type::DateTime: return "datetime";
    case Variant::Type::Text: return value.ToText().size() > kLongestPlainText ? "nvarchar(max)" : "varchar(8000)";
    case Variant::Type::Bytes: return "varbinary(max)";
    default: return "bigint";
    }
}

}

// Holds a value in the form in which it is bound. One of the optionals is filled, or else `number`
// counts. ODBC keeps the addresses of the value and of `size` from binding until execution, so a
// bound Parameter must neither move nor change before that.
struct OdbcCalls::Parameter {
    std::optional<QString> text = {};
    std::optional<QByteArray> bytes = {};
    std::optional<double> real = {};
    qint64 number = 0;
    SQLLEN size = 0;

    static Parameter Of(const Variant& value)
    {
        Parameter made;
        switch (value.GetType()) {
        case Variant::Type::DateTime: made.text = DateText(value.ToDateTime()); break;
        case Variant::Type::Text: made.text = Composed(value.ToText()); break;
        case Variant::Type::Bytes: made.bytes = value.ToBytes(); break;
        case Variant::Type::Double: made.real = value.ToDouble(); break;
        default: made.number = value.ToInt();
        }
        return made;
    }
};

void FreeOdbcHandle::operator()(void* handle) const { SQLFreeHandle(kind, handle); }

OdbcCalls::OdbcCalls(const QString& connectionText)
    : environment_(MakeHandle(SQL_HANDLE_ENV, nullptr))
{
    const auto number = [](std::uintptr_t value) { return reinterpret_cast<SQLPOINTER>(value); };
    // The order matters: ODBC wants the version before a connection is allocated, and the login
    // limit before connecting. The limit for commands is set on the one statement that all runs
    // share, so once is enough.
    SQLSetEnvAttr(environment_.get(), SQL_ATTR_ODBC_VERSION, number(SQL_OV_ODBC3), 0);
    connection_ = MakeHandle(SQL_HANDLE_DBC, environment_.get());
    SQLSetConnectAttr(connection_.get(), SQL_ATTR_LOGIN_TIMEOUT, number(kLoginSeconds), 0);
    Check(SQLDriverConnectW(connection_.get(), nullptr, Wide(connectionText), SQL_NTS, nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT),
        connection_);
    statement_ = MakeHandle(SQL_HANDLE_STMT, connection_.get());
    SQLSetStmtAttr(statement_.get(), SQL_ATTR_QUERY_TIMEOUT, number(kCommandSeconds), 0);
}

OdbcCalls::~OdbcCalls()
{
    // The statement has to go while its connection still stands.
    statement_.reset();
    SQLDisconnect(connection_.get());
}

// ODBC allows this from another thread while the statement runs. The running call then usually
// fails with HY008, which Check reports as cancelled.
void OdbcCalls::Cancel() { SQLCancel(statement_.get()); }

bool OdbcCalls::IsDead() const
{
    // Stays false when the driver can't answer.
    SQLUINTEGER dead = SQL_CD_FALSE;
    SQLGetConnectAttr(connection_.get(), SQL_ATTR_CONNECTION_DEAD, &dead, 0, nullptr);
    return dead == SQL_CD_TRUE;
}

int OdbcCalls::ServerVersion() const
{
    SQLWCHAR text[32];
    SQLSMALLINT bytes = 0;
    Check(SQLGetInfoW(connection_.get(), SQL_DBMS_VER, text, sizeof text, &bytes), connection_);
    // The driver counts bytes, not letters. Only the part before the first point is kept:
    // "12.34.5678" gives 12.
    return FromWide(text, bytes / qsizetype(sizeof *text)).section('.', 0, 0).toInt();
}

// Goes through all results of the text. One without columns, such as an update's, adds no set.
// With `stored`, the rows of the first set go there and its `cells` stay empty; later sets are
// filled as usual.
SqlResult OdbcCalls::Run(const QString& sql, const std::vector<SqlParameter>& parameters, sql::StoredRows* stored)
{
    SqlResult result;
    Send(sql, parameters);
    // Also when something throws: a cursor left open would stand in the way of the next command.
    const auto atEnd = qScopeGuard([this] { SQLFreeStmt(statement_.get(), SQL_CLOSE); });
    for (;;) {
        if (std::vector<ResultColumn> columns = Columns(); !columns.empty()) {
            ResultSet& set = result.sets.emplace_back();
            set.columns = std::move(columns);
            // The exchange clears `stored`, so that the next set with columns takes the other
            // branch.
            if (sql::StoredRows* const rows = std::exchange(stored, nullptr)) {
                std::vector<sql::ResultColumn> types;
                for (const ResultColumn& column : set.columns) types.push_back(StoredColumnOf(column));
                rows->columns = types;
                std::vector<sql::Value> values;
                for (std::vector<Variant> cells; Fetch(cells); cells.clear()) {
                    values.clear();
                    for (const Variant& cell : cells) values.push_back(ToEngine(cell));
                    Translated([&] { rows->Add(values); });
                }
            } else {
                // The cells of all rows follow each other in one list: with 3 columns, row 2 and
                // column 1, both counted from 0, stand at 2 * 3 + 1 = 7.
                while (Fetch(set.cells)) { }
            }
        }
        // Errors of later statements in the text come out here, not when it is sent.
        const SQLRETURN more = SQLMoreResults(statement_.get());
        if (more == SQL_NO_DATA) return result;
        Check(more, statement_, sql);
    }
}

// Texts without parameters go as they are: temporary tables that they make live on.
void OdbcCalls::Send(const QString& sql, const std::vector<SqlParameter>& parameters)
{
    SQLFreeStmt(statement_.get(), SQL_CLOSE);
    if (parameters.empty()) {
        Check(SQLExecDirectW(statement_.get(), Wide(Composed(sql)), SQL_NTS), statement_, sql);
        return;
    }
    QStringList declared;
    parameters_.clear();
    for (const SqlParameter& parameter : parameters) {
        // WithNulls writes these into the text as NULL, so they are neither declared nor bound.
        if (parameter.value.IsNull()) continue;
        declared.append('@' + parameter.name + ' ' + QLatin1StringView(DeclaredType(parameter.value)));
        parameters_.push_back(Parameter::Of(parameter.value));
    }
    // Both inserts go to the front, so the text ends up first, then the declarations, then the
    // values. "select @a" with 5 gives the text, "@a bigint" and 5, called with "(?,?,?)". If all
    // values are null, the text goes alone, with "(?)".
    if (!declared.isEmpty()) parameters_.insert(parameters_.begin(), Parameter::Of(declared.join(',')));
    parameters_.insert(parameters_.begin(), Parameter::Of(WithNulls(sql, parameters)));
    SQLFreeStmt(statement_.get(), SQL_RESET_PARAMS);
    // Only now, with the list complete: a later insert could move the parameters away from the
    // addresses given to ODBC.
    for (size_t i = 0; i < parameters_.size(); ++i) Bind(int(i + 1), parameters_[i]);
    const QString call = "{call sp_executesql(?" + QStringLiteral(",?").repeated(qsizetype(parameters_.size()) - 1) + ")}";
    Check(SQLExecDirectW(statement_.get(), Wide(call), SQL_NTS), statement_, sql);
}

void OdbcCalls::Bind(int place, Parameter& parameter)
{
    // `length` counts letters for texts and bytes for binary values, `size` always bytes: 10
    // letters are bound with 10 and 20. An empty value is described with length 1, yet its size
    // stays 0.
    const auto bind = [&](SQLSMALLINT from, SQLSMALLINT to, qsizetype length, const void* data, qsizetype size) {
        parameter.size = size;
        Check(SQLBindParameter(statement_.get(), SQLUSMALLINT(place), SQL_PARAM_INPUT, from, to, SQLULEN(qMax<qsizetype>(1, length)), 0,
                  const_cast<void*>(data), size, &parameter.size),
            statement_);
    };
    if (parameter.text) {
        const qsizetype letters = parameter.text->size();
        bind(SQL_C_WCHAR, letters > kLongestPlainText ? SQL_WLONGVARCHAR : SQL_WVARCHAR, letters, parameter.text->utf16(), letters * 2);
    } else if (parameter.bytes) {
        const qsizetype size = parameter.bytes->size();
        bind(SQL_C_BINARY, size > kLongestPlainBytes ? SQL_LONGVARBINARY : SQL_VARBINARY, size, parameter.bytes->constData(), size);
    } else if (parameter.real) {
        bind(SQL_C_DOUBLE, SQL_DOUBLE, 0, &*parameter.real, 0);
    } else {
        bind(SQL_C_SBIGINT, SQL_BIGINT, 0, &parameter.number, 0);
    }
}

// Describes the current result set; an empty list means that it has no rows to give. It also notes
// the ODBC types in kinds_, by which Fetch reads the cells, so it must run for each set before the
// first Fetch.
std::vector<ResultColumn> OdbcCalls::Columns()
{
    SQLSMALLINT count = 0;
    SQLNumResultCols(statement_.get(), &count);
    std::vector<ResultColumn> columns;
    kinds_.clear();
    for (SQLUSMALLINT i = 1; i <= count; ++i) {
        SQLWCHAR name[256], typeName[64] = {};
        SQLSMALLINT length = 0, type = 0, scale = 0, nullable = 0;
        SQLULEN size = 0;
        Check(SQLDescribeColW(statement_.get(), i, name, std::size(name), &length, &type, &size, &scale, &nullable), statement_);
        // Asked for decimals alone, as FieldTypeOf looks at the name for no other type. Otherwise
        // the buffer stays zero and the name empty.
        if (type == SQL_DECIMAL || type == SQL_NUMERIC)
            SQLColAttributeW(statement_.get(), i, SQL_DESC_TYPE_NAME, typeName, sizeof typeName, nullptr, nullptr);
        ResultColumn& column = columns.emplace_back();
        column.name = FromWide(name, length);
        column.type = FieldTypeOf(type, size, FromWide(typeName, -1));
        column.size = int(qMin<SQLULEN>(size, INT_MAX));
        column.scale = scale;
        column.nullable = nullable != SQL_NO_NULLS;
        SQLLEN isNumbered = SQL_FALSE;
        SQLColAttributeW(statement_.get(), i, SQL_DESC_AUTO_UNIQUE_VALUE, nullptr, 0, nullptr, &isNumbered);
        column.identity = isNumbered == SQL_TRUE;
        kinds_.push_back(type);
    }
    return columns;
}

// Appends one row; false behind the last one.
bool OdbcCalls::Fetch(std::vector<Variant>& cells)
{
    const SQLRETURN answer = SQLFetch(statement_.get());
    if (answer == SQL_NO_DATA) return false;
    Check(answer, statement_);
    // From left to right, since many drivers give the cells of a row only in rising order.
    for (size_t i = 0; i < kinds_.size(); ++i) cells.push_back(Cell(int(i + 1), kinds_[i]));
    return true;
}

// Lets the driver convert the cell to `type`, whose size must fit Number. Returns false for null,
// which shows only in the reported size.
template <typename Number> bool OdbcCalls::Get(int place, short type, Number& value)
{
    SQLLEN size = 0;
    Check(SQLGetData(statement_.get(), SQLUSMALLINT(place), type, &value, sizeof value, &size), statement_);
    return size != SQL_NULL_DATA;
}

Variant OdbcCalls::Cell(int place, short kind)
{
    switch (kind) {
    case SQL_BIT:
    case SQL_TINYINT:
    case SQL_SMALLINT:
    case SQL_INTEGER:
    case SQL_BIGINT: {
        qint64 number = 0;
        if (!Get(place, SQL_C_SBIGINT, number)) return {};
        return kind == SQL_BIT ? Variant(number != 0) : Variant(number);
    }
    case SQL_DECIMAL:
    case SQL_NUMERIC:
    case SQL_REAL:
    case SQL_FLOAT:
    case SQL_DOUBLE: {
        double number = 0;
        return Get(place, SQL_C_DOUBLE, number) ? Variant(number) : Variant();
    }
    case SQL_TYPE_DATE:
    case SQL_TYPE_TIMESTAMP:
    case SQL_TYPE_TIME:
    case kServerMoment:
    case kServerTime: {
        constexpr int kMillisecond = 1'000'000, kLast = 999;
        SQL_TIMESTAMP_STRUCT t{};
        if (!Get(place, SQL_C_TYPE_TIMESTAMP, t)) return {};
        // The fraction counts billionths of a second and is rounded to milliseconds: 123,500,000
        // gives 124. A fraction of 999,600,000 would give 1000, which QTime doesn't take, so it
        // stays at 999.
        const QTime time(t.hour, t.minute, t.second, qMin(int(t.fraction + kMillisecond / 2) / kMillisecond, kLast));
        // A time read as a timestamp gets the current date from ODBC. One fixed day instead keeps
        // equal times equal, whenever they are read.
        const bool hasDay = kind != SQL_TYPE_TIME && kind != kServerTime;
        return DateTime(hasDay ? QDate(t.year, t.month, t.day) : QDate(1900, 1, 1), time);
    }
    case SQL_BINARY:
    case SQL_VARBINARY:
    case SQL_LONGVARBINARY: {
        QByteArray all;
        return GetPieces(place, SQL_C_BINARY, 0, all) ? Variant(all) : Variant();
    }
    default: {
        QByteArray all;
        if (!GetPieces(place, SQL_C_WCHAR, sizeof(SQLWCHAR), all)) return {};
        QString text = FromWide(reinterpret_cast<const SQLWCHAR*>(all.constData()), all.size() / qsizetype(sizeof(SQLWCHAR)));
        // "AB   " from a column of fixed width becomes "AB". Types of varying length keep their
        // blanks, as these were stored on purpose or at least as data.
        if (kind == SQL_CHAR || kind == SQL_WCHAR) // servers fill them with blanks
            while (text.endsWith(' ')) text.chop(1);
        return text;
    }
    }
}

// False for null. Each piece of a text ends with a zero of `endSize` bytes.
bool OdbcCalls::GetPieces(int place, short type, qsizetype endSize, QByteArray& all)
{
    char piece[kPieceSize];
    for (;;) {
        SQLLEN size = 0;
        const SQLRETURN answer = SQLGetData(statement_.get(), SQLUSMALLINT(place), type, piece, sizeof piece, &size);
        // Reached when the earlier pieces already gave everything, as can happen while the driver
        // doesn't know the total.
        if (answer == SQL_NO_DATA) return true;
        Check(answer, statement_);
        if (size == SQL_NULL_DATA) return false;
        const qsizetype room = qsizetype(sizeof piece) - endSize;
        const bool isCut = size == SQL_NO_TOTAL || size > room;
        all.append(piece, isCut ? room : size);
        if (!isCut) return true;
    }
}

// Does one job after another. It owns the connection: a call that never returns takes it along.
struct OdbcConnection::Worker {
    std::mutex mutex; // guards what follows
    std::condition_variable changed;
    // Filled means busy, empty means done: the thread waits for the one, the caller for the other.
    Job job;
    std::exception_ptr failure;
    bool mustStop = false, isOver = false;
    std::unique_ptr<OdbcCalls> calls; // of the thread; others may only cancel, or ask while it rests

    static void Work(const std::shared_ptr<Worker>& self)
    {
        std::unique_lock lock(self->mutex);
        for (;;) {
            // A job that is already there is still done when mustStop is set; the loop ends only
            // once the slot is empty.
            self->changed.wait(lock, [&] { return self->job || self->mustStop; });
            if (!self->job) break;
            // Not held during the job, or the waiting side could neither look at the clock nor
            // give up.
            lock.unlock();
            std::exception_ptr failure;
            try {
                self->job(self->calls);
            } catch (...) {
                failure = std::current_exception();
            }
            lock.lock();
            self->failure = failure;
            self->job = nullptr;
            self->changed.notify_all();
        }
        lock.unlock(); // a silent server may keep this waiting too
        self->calls.reset();
        lock.lock();
        self->isOver = true;
        self->changed.notify_all();
    }
};

OdbcConnection::OdbcConnection(const QString& connectionText, Silence onSilence)
    : onSilence_(std::move(onSilence))
    , worker_(std::make_shared<Worker>())
{
    // The thread gets its own copy of the pointer, so the worker lives on when this object is
    // gone.
    std::thread(&Worker::Work, worker_).detach();
    // Shared, not a local int: the job may still write it after the constructor has given up and
    // thrown.
    const auto version = std::make_shared<int>();
    try {
        Do([=](std::unique_ptr<OdbcCalls>& calls) {
            calls = std::make_unique<OdbcCalls>(connectionText);
            *version = calls->ServerVersion();
        });
    } catch (...) {
        // The destructor doesn't run for an object whose constructor throws, so the thread has to
        // be told here.
        Stop();
        throw;
    }
    version_ = *version;
}

OdbcConnection::~OdbcConnection() { Stop(); }

void OdbcConnection::Stop()
{
    if (!worker_) return;
    std::unique_lock lock(worker_->mutex);
    worker_->mustStop = true;
    worker_->changed.notify_all();
    // Gives the thread two seconds to close the connection. If it takes longer, it finishes on its
    // own.
    worker_->changed.wait_for(lock, kSilentSeconds, [this] { return worker_->isOver; });
}

void OdbcConnection::Do(Job job)
{
    if (!worker_) throw ConnectionLost(0, QStringLiteral("Databázový server neodpovídá."), {});
    // WaitFor may reset worker_; this copy keeps the mutex and the job alive until the function is
    // left.
    const std::shared_ptr<Worker> worker = worker_;
    std::unique_lock lock(worker->mutex);
    worker->failure = nullptr;
    worker->job = std::move(job);
    worker->changed.notify_all();
    const auto isDone = [&] { return !worker->job; };
    if (!worker->changed.wait_for(lock, kSilentSeconds, isDone)) {
        lock.unlock();
        WaitFor(*worker);
        lock.lock();
    }
    // The failure was caught on the worker's thread and is thrown again here, on the caller's.
    if (worker->failure) std::rethrow_exception(worker->failure);
}

// Whoever gives up gets an answer from the server, or leaves the connection to its silence.
void OdbcConnection::WaitFor(Worker& worker)
{
    constexpr std::chrono::milliseconds kBetweenLooks(50);
    // However the waiting ends, by an answer or by a throw, the listener hears 0: the silence is
    // over.
    const auto answered = qScopeGuard([this] {
        if (onSilence_) onSilence_(0);
    });
    // Do has already waited that long, so the first report says about 2 seconds, not 0.
    const auto begin = std::chrono::steady_clock::now() - kSilentSeconds;
    std::optional<std::chrono::steady_clock::time_point> givenUp;
    for (;;) {
        const auto now = std::chrono::steady_clock::now();
        // Once it has returned false the listener isn't asked again, so Cancel is sent once.
        if (!givenUp && onSilence_ && !onSilence_(std::chrono::duration<double>(now - begin).count())) {
            givenUp = now;
            // While version_ is 0 the connection is still being made, and `calls` holds nothing to
            // cancel yet.
            if (version_ != 0) worker.calls->Cancel();
        }
        // Giving up during the login ends the wait at once. Later the server gets two seconds to
        // react to the cancel: given up at 10 seconds, the connection counts as lost soon after
        // 12.
        if (givenUp && (version_ == 0 || now - *givenUp > kSilentSeconds)) {
            const std::lock_guard lock(worker.mutex);
            worker.mustStop = true; // once the call returns: a transaction left open would lock everybody out
            worker.changed.notify_all();
            // From now on Do throws at once and IsDead says true.
            worker_.reset();
            throw ConnectionLost(0, QStringLiteral("Databázový server neodpovídá."), {});
        }
        std::unique_lock lock(worker.mutex);
        if (worker.changed.wait_for(lock, kBetweenLooks, [&] { return !worker.job; })) return;
    }
}

// What a call needs and gives belongs to it: it may outlive whoever waited.
SqlResult OdbcConnection::Run(const QString& sql, const std::vector<SqlParameter>& parameters, sql::StoredRows* stored)
{
    struct Call {
        QString sql;
        std::vector<SqlParameter> parameters;
        SqlResult result = {};
        sql::StoredRows rows = {};
    };
    const auto call = std::make_shared<Call>(Call{sql, parameters});
    Do([call, isStored = stored != nullptr](std::unique_ptr<OdbcCalls>& calls) {
        call->result = calls->Run(call->sql, call->parameters, isStored ? &call->rows : nullptr);
    });
    // Do has returned, so the job is finished and nobody else touches the call. If it threw, the
    // caller's rows stay as they were.
    if (stored) *stored = std::move(call->rows);
    return std::move(call->result);
}

void OdbcConnection::Cancel()
{
    if (worker_) worker_->calls->Cancel();
}

bool OdbcConnection::IsDead() const { return !worker_ || worker_->calls->IsDead(); }
