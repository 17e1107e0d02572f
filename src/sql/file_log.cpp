#include "sql/file_log.h"
#include "sql/names.h"
#include "sql/native.h"
#include <chrono>
#include <fcntl.h>
#include <optional>
#include <random>
#include <sqlite3.h>
#include <thread>
#include <unistd.h>

namespace sql {

namespace {

constexpr int kCountInHead = 68; // where SQLite keeps the application_id
constexpr int kLogHead = 32, kFrameHead = 24;

uint32_t NumberAt(const unsigned char* bytes)
{
    return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | uint32_t{bytes[3]};
}

// The transactions in a log.
struct LogCounts {
    uint32_t first, last;
    bool Fits(uint32_t file) const { return file - (first - 1) <= last - (first - 1); } // the count may run over
};

// Nothing if the log is empty or tells no count. Its frames are followed by those of its former life, which have another salt.
std::optional<LogCounts> ReadLog(const std::string& path)
{
    std::optional<LogCounts> counts;
    const int log = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (log < 0) return counts;
    unsigned char head[kLogHead], frame[kFrameHead + kCountInHead + 4];
    const auto reads = [&](auto& bytes, off_t from) { return pread(log, bytes, sizeof bytes, from) == ssize_t{sizeof bytes}; };
    const bool hasHead = reads(head, 0);
    const off_t step = hasHead ? off_t{kFrameHead} + NumberAt(head + 8) : 0;
    for (off_t at = kLogHead; hasHead && reads(frame, at) && std::equal(frame + 8, frame + 16, head + 16); at += step) {
        const uint32_t count = NumberAt(frame + kFrameHead + kCountInHead);
        if (NumberAt(frame) == 1) counts = {counts ? counts->first : count, count};
    }
    close(log);
    return counts;
}

// Through SQLite's own handle: closing another one would give up this program's locks on the file.
bool Reads(sqlite3* db, const char* name, int handle, unsigned char (&bytes)[4], int from)
{
    sqlite3_file* file = nullptr;
    return sqlite3_file_control(db, name, handle, &file) == SQLITE_OK && file && file->pMethods
        && file->pMethods->xRead(file, bytes, sizeof bytes, from) == SQLITE_OK;
}

bool FitsItsLog(sqlite3* db, const std::string& path)
{
    const std::optional<LogCounts> log = ReadLog(path + "-wal");
    unsigned char file[4];
    return !log || !Reads(db, "main", SQLITE_FCNTL_FILE_POINTER, file, kCountInHead) || log->Fits(NumberAt(file));
}

// What a running program can tell at once: the file has another name, or is older than the log's first transaction.
bool WasReplaced(sqlite3* db, const char* name)
{
    int moved = 0;
    if (sqlite3_file_control(db, name, SQLITE_FCNTL_HAS_MOVED, &moved) == SQLITE_OK && moved) return true;
    unsigned char page[4], first[4], file[4];
    const bool isKnown = Reads(db, name, SQLITE_FCNTL_JOURNAL_POINTER, page, kLogHead) && NumberAt(page) == 1
        && Reads(db, name, SQLITE_FCNTL_JOURNAL_POINTER, first, kLogHead + kFrameHead + kCountInHead)
        && Reads(db, name, SQLITE_FCNTL_FILE_POINTER, file, kCountInHead);
    return isKnown && static_cast<int32_t>(NumberAt(file) - (NumberAt(first) - 1)) < 0;
}

template <typename Visit> void ForEachFile(sqlite3* db, const Visit& visit)
{
    for (int i = 0; const char* name = sqlite3_db_name(db, i); ++i) {
        const char* path = sqlite3_db_filename(db, name);
        if (path && *path) visit(name, path);
    }
}

}

void CheckLog(const std::string& path)
{
    constexpr int kLooks = 10; // others may write the log into the file and begin a new one between two readings
    constexpr std::chrono::milliseconds kPause{20};
    sqlite3* db = nullptr;
    const int code = sqlite3_open_v2(path.c_str(), &db, SQLITE_OPEN_READONLY, nullptr);
    bool fits = code != SQLITE_OK; // opening it will tell why
    for (int look = 0; !fits && look < kLooks; ++look) {
        if (look > 0) std::this_thread::sleep_for(kPause);
        fits = FitsItsLog(db, sqlite3_db_filename(db, "main")); // where a link leads
    }
    sqlite3_close(db);
    if (!fits) Fail(kFileError, {path, "leží vedle žurnálu (-wal) jiného stavu databáze. Kopii vraťte příkazem backup restore."});
}

void CheckWrittenFiles(sqlite3* db)
{
    ForEachFile(db, [&](const char* name, const char* path) {
        if (!sqlite3_db_readonly(db, name) && WasReplaced(db, name))
            Fail(kFileError, {path, "byl za běhu programu smazán, přejmenován nebo nahrazen. Nic se do něj neuloží, program ukončete."});
    });
}

void CountTransaction(sqlite3* db)
{
    ForEachFile(db, [&](const char* name, const char*) {
        if (sqlite3_txn_state(db, name) != SQLITE_TXN_WRITE) return;
        const std::string pragma = "PRAGMA " + QuoteName(name) + ".application_id";
        NativeStatement count(db, pragma);
        count.Step();
        const auto next = static_cast<int32_t>(static_cast<uint32_t>(count.Integer(0)) + 1);
        count.Reset();
        RunNative(db, pragma + '=' + std::to_string(next));
    });
}

void BeginCount(sqlite3* db) { RunNative(db, "PRAGMA application_id=" + std::to_string(static_cast<int32_t>(std::random_device()()))); }

void KeepForeignLogs(sqlite3* db)
{
    ForEachFile(db, [&](const char* name, const char*) {
        if (WasReplaced(db, name)) sqlite3_db_config(db, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    });
}

} // namespace sql
