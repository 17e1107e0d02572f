/*
 * Runs SQLite statements and turns SQLite's error codes and messages into SqlError. A statement is
 * prepared once, then bound, stepped and reset as often as needed; Step resets it at the end and
 * on failure, so it can be bound again at once. Failures of preparing, stepping and running plain
 * text go through NativeError, which reads the connection's last error and so has to be called
 * before another SQLite call replaces it. The savepoint undoes the work of its scope through the
 * same connection.
 */
#include "sql/native.h"
#include <algorithm>
#include <cerrno>
#include <sqlite3.h>

namespace sql {

NativeStatement::NativeStatement(sqlite3* db, std::string_view text)
    : db_(db)
{
    // Only the first statement in the text is compiled, as the tail pointer is null. On failure
    // SQLite leaves statement_ null, so nothing leaks although the destructor does not run after a
    // throwing constructor.
    const int code = sqlite3_prepare_v3(db, text.data(), static_cast<int>(text.size()), SQLITE_PREPARE_PERSISTENT, &statement_, nullptr);
    if (code != SQLITE_OK) throw NativeError(db, code);
}

NativeStatement::~NativeStatement() { sqlite3_finalize(statement_); }

void NativeStatement::Bind(int index, const Value& value)
{
    if (value.IsNull()) {
        sqlite3_bind_null(statement_, index);
    } else if (value.IsInteger()) {
        sqlite3_bind_int64(statement_, index, value.Integer());
    } else if (value.IsDouble()) {
        sqlite3_bind_double(statement_, index, value.Double());
    } else if (value.IsText()) {
        sqlite3_bind_text64(statement_, index, value.Text().data(), value.Text().size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    } else {
        sqlite3_bind_blob64(statement_, index, value.Bytes().data(), value.Bytes().size(), SQLITE_TRANSIENT);
    }
}

bool NativeStatement::Step()
{
    // Read before the step, because the step itself may roll the transaction back and StepAgain
    // has to notice that.
    const bool wasInTransaction = !sqlite3_get_autocommit(db_);
    int code = sqlite3_step(statement_);
    if (code != SQLITE_ROW && code != SQLITE_DONE) code = StepAgain(code, wasInTransaction);
    isRunning_ = code == SQLITE_ROW;
    if (isRunning_) return true;
    if (code != SQLITE_DONE) {
        // The error is built before Reset, while the connection still holds the message that
        // belongs to this step.
        const SqlError error = NativeError(db_, code);
        Reset();
        throw error;
    }
    Reset();
    return false;
}

// A function that makes its table variables while the statement runs ends it: SQLite opens no further table for one that was prepared
// before a temporary table came. The next time they are there; a change undoes them with itself, so `beforeAgain` makes them.
int NativeStatement::StepAgain(int code, bool wasInTransaction)
{
    constexpr int kMostFunctions = 50;
    const auto isExpired = [&] {
        // Starting again is allowed only if no row has been answered yet, or the caller would get
        // rows twice, and if the transaction state is as before, or earlier changes of a lost
        // transaction would be missing. isRunning_ still tells of the previous step here, since
        // Step sets it afterwards.
        return sqlite3_extended_errcode(db_) == SQLITE_ABORT_ROLLBACK && !isRunning_ && wasInTransaction == !sqlite3_get_autocommit(db_);
    };
    // Each round may get past one more function that ends the statement; the limit keeps a
    // statement that expires every time from looping forever.
    for (int function = 0; function < kMostFunctions && code != SQLITE_ROW && code != SQLITE_DONE && isExpired(); ++function) {
        // The reset rewinds the statement but keeps its bound values, so only what beforeAgain
        // makes has to be restored before the next step.
        sqlite3_reset(statement_);
        if (beforeAgain) beforeAgain();
        code = sqlite3_step(statement_);
    }
    return code;
}

void NativeStatement::Run()
{
    while (Step()) { }
}

void NativeStatement::Reset()
{
    sqlite3_reset(statement_);
    isRunning_ = false;
}
int NativeStatement::ColumnCount() const { return sqlite3_column_count(statement_); }
int64_t NativeStatement::Integer(int index) const { return sqlite3_column_int64(statement_, index); }

std::string NativeStatement::Text(int index) const
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, index));
    // The length is asked after the text, so that it counts the bytes of the converted UTF-8. It
    // also keeps zero bytes inside the text.
    return text ? std::string(text, sqlite3_column_bytes(statement_, index)) : std::string();
}

Value NativeStatement::Column(int index) const
{
    // The type is asked first, because reading a column in another type may convert it and leave
    // its type undefined.
    switch (sqlite3_column_type(statement_, index)) {
    case SQLITE_INTEGER: return Integer(index);
    case SQLITE_FLOAT: return sqlite3_column_double(statement_, index);
    case SQLITE_TEXT: return Text(index);
    case SQLITE_BLOB: {
        const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement_, index));
        // SQLite gives a null pointer for an empty blob, which std::string must not receive.
        return Blob{std::string(bytes ? bytes : "", sqlite3_column_bytes(statement_, index))};
    }
    default: return {};
    }
}

NativeSavepoint::NativeSavepoint(sqlite3* db)
    : db_(db)
{
    // Outside a transaction this opens one, and the matching RELEASE commits it. Scopes may nest
    // under the same name because SQLite takes the innermost match, but they must close in reverse
    // order.
    RunNative(db, "SAVEPOINT engine");
}

NativeSavepoint::~NativeSavepoint()
{
    // After a full disk SQLite may have rolled back everything by itself; then there is nothing left to undo.
    if (open_) sqlite3_exec(db_, "ROLLBACK TO engine; RELEASE engine", nullptr, nullptr, nullptr);
}

void NativeSavepoint::Release()
{
    // Outermost, this is a commit and can fail. open_ is cleared only afterwards, so after a throw
    // the destructor still undoes the work.
    RunNative(db_, "RELEASE engine");
    open_ = false;
}

void RunNative(sqlite3* db, const std::string& text)
{
    // Execution stops at the first failing statement; those before it keep their effect unless a
    // savepoint surrounds the call.
    const int code = sqlite3_exec(db, text.c_str(), nullptr, nullptr, nullptr);
    if (code != SQLITE_OK) throw NativeError(db, code);
}

namespace {

// "UNIQUE constraint failed: t.a, t.b" as the table and its columns
void SplitColumns(std::string_view list, std::string& table, std::string& columns)
{
    while (!list.empty()) {
        // For "t.a, t.b" the first round ends at 3 and yields table "t" and column "a", the second
        // adds ", b". The last name has no separator, so both the end and the removed prefix are
        // limited to the size.
        const size_t end = std::min(list.find(", "), list.size());
        const std::string_view name = list.substr(0, end);
        const size_t point = name.find('.');
        table = name.substr(0, point);
        if (!columns.empty()) columns += ", ";
        columns += point == std::string_view::npos ? name : name.substr(point + 1);
        list.remove_prefix(std::min(end + 2, list.size()));
    }
}

// "index 't.ix NULL'" is the one that Catalog::SqliteIndexOfNulls has made.
SqlError SecondNull(std::string_view index)
{
    // Cutting at the last blank leaves "index 't.ix", and removing all up to the quote leaves
    // "t.ix": table "t", index "ix".
    index = index.substr(0, index.rfind(' '));
    index.remove_prefix(index.find('\'') + 1);
    const size_t point = index.find('.');
    const std::string detail = std::string(index.substr(point + 1)) + ": druhé NULL, které dovolí jen index s WHERE .. IS NOT NULL";
    return MakeError(kDuplicateKey, {index.substr(0, point), detail});
}

SqlError ConstraintError(int extendedCode, std::string_view message)
{
    const size_t colon = message.find(": ");
    const std::string_view detail = colon == std::string_view::npos ? std::string_view() : message.substr(colon + 2);
    std::string table, columns;
    switch (extendedCode) {
    case SQLITE_CONSTRAINT_PRIMARYKEY:
    case SQLITE_CONSTRAINT_ROWID:
    case SQLITE_CONSTRAINT_UNIQUE:
        if (detail.starts_with("index '")) return SecondNull(detail);
        SplitColumns(detail, table, columns);
        return MakeError(kDuplicateKey, {table, columns});
    // The column comes first here and the table second, the reverse of the duplicate key error.
    case SQLITE_CONSTRAINT_NOTNULL: SplitColumns(detail, table, columns); return MakeError(kNullNotAllowed, {columns, table});
    case SQLITE_CONSTRAINT_FOREIGNKEY: return MakeError(kConstraintFailed, {"FOREIGN KEY"});
    default: return MakeError(kConstraintFailed, {detail.empty() ? message : detail});
    }
}

// For people who read Czech; nothing if SQLite's own words say more.
const char* SqliteReason(int code)
{
    // The low byte is the primary code: SQLITE_IOERR_WRITE, 778, becomes 10, SQLITE_IOERR.
    switch (code & 0xff) {
    case SQLITE_FULL: return "na disku není místo";
    case SQLITE_READONLY: return "je otevřen jen pro čtení";
    case SQLITE_IOERR: return "čtení nebo zápis na disku se nezdařily";
    case SQLITE_CORRUPT: return "je poškozen. Vraťte jej ze zálohy.";
    case SQLITE_NOTADB: return "není databáze, nebo je poškozen";
    case SQLITE_CANTOPEN: return "nelze otevřít";
    case SQLITE_PERM:
    case SQLITE_AUTH: return "nemáte k němu přístup";
    case SQLITE_NOMEM: return "nedostatek paměti";
    case SQLITE_PROTOCOL: return "je právě příliš vytížen, zkuste to znovu";
    default: return nullptr;
    }
}

}

SqlError NativeError(sqlite3* db, int code)
{
    const std::string message = db ? sqlite3_errmsg(db) : sqlite3_errstr(code);
    SqlError packed(0, {});
    // Tried before the code is looked at, since an error packed into the message says more than
    // the code SQLite reports with it.
    if (UnpackError(message, packed)) return packed;
    const char* file = db ? sqlite3_db_filename(db, "main") : nullptr;
    switch (code & 0xff) {
    case SQLITE_CONSTRAINT: return ConstraintError(db ? sqlite3_extended_errcode(db) : code, message);
    case SQLITE_BUSY:
    case SQLITE_LOCKED: return MakeError(kLockTimeout);
    case SQLITE_INTERRUPT: return MakeError(kCancelled);
    default: break;
    }
    // A full disk can also show up as a plain input/output error; the system's error number tells
    // the two apart.
    const bool isFull = (code & 0xff) == SQLITE_IOERR && db && sqlite3_system_errno(db) == ENOSPC;
    if (const char* reason = SqliteReason(isFull ? SQLITE_FULL : code)) return MakeError(kFileError, {file ? file : "", reason});
    // These are recognised by SQLite's wording, so a changed wording would turn them into internal
    // errors.
    const bool isTooDeep = message == "parser stack overflow" || message == "too many terms in compound SELECT"
        || message.starts_with("Expression tree is too large");
    return isTooDeep ? MakeError(kTooComplex) : SqlError(kInternalError, message);
}

} // namespace sql
