#include "sql/file_log.h"
#include "sql/names.h"
#include "sql/native.h"
#include <array>
#include <chrono>
#include <fcntl.h>
#include <functional>
#include <optional>
#include <random>
#include <sqlite3.h>
#include <thread>
#include <unistd.h>
#include <vector>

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

// The frames of a log, one after the other, as long as they are whole. Behind them stand those of its former life, or the half of one that
// a killed program wrote: only the sums tell, each of which goes on from that of the frame before.
class LogFrames {
public:
    using Read = std::function<bool(unsigned char* bytes, int size, int64_t from)>;
    explicit LogFrames(Read read)
        : read_(std::move(read))
    {
        constexpr uint32_t kLargestPage = 65536, kBigEndian = 1;
        if (!read_(head_, kLogHead, 0)) return;
        isBigEndian_ = NumberAt(head_) & kBigEndian;
        const uint32_t page = NumberAt(head_ + 8);
        if (page >= kFrameHead && page <= kLargestPage && page % 8 == 0) frame_.resize(kFrameHead + page);
        sums_ = {NumberAt(head_ + 24), NumberAt(head_ + 28)};
    }
    bool Next()
    {
        if (frame_.empty() || !read_(frame_.data(), static_cast<int>(frame_.size()), at_)) return false;
        at_ += static_cast<int64_t>(frame_.size());
        if (!std::equal(frame_.data() + 8, frame_.data() + 16, head_ + 16)) return false;
        Add(frame_.data(), 8);
        Add(frame_.data() + kFrameHead, frame_.size() - kFrameHead);
        return sums_ == std::array{NumberAt(frame_.data() + 16), NumberAt(frame_.data() + 20)};
    }
    bool HoldsFirstPage() const { return NumberAt(frame_.data()) == 1; }
    uint32_t Count() const { return NumberAt(frame_.data() + kFrameHead + kCountInHead); } // of the first page

private:
    void Add(const unsigned char* bytes, size_t size)
    {
        const auto word = [this](const unsigned char* at) { return isBigEndian_ ? NumberAt(at) : __builtin_bswap32(NumberAt(at)); };
        for (const unsigned char* at = bytes; at < bytes + size; at += 8) {
            sums_[0] += word(at) + sums_[1];
            sums_[1] += word(at + 4) + sums_[0];
        }
    }

    const Read read_;
    unsigned char head_[kLogHead] = {};
    std::vector<unsigned char> frame_;
    int64_t at_ = kLogHead;
    std::array<uint32_t, 2> sums_{};
    bool isBigEndian_ = false;
};

// Nothing if the log is empty or tells no count.
std::optional<LogCounts> ReadLog(const std::string& path)
{
    std::optional<LogCounts> counts;
    const int log = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (log < 0) return counts;
    LogFrames frames(
        [log](unsigned char* bytes, int size, int64_t from) { return pread(log, bytes, static_cast<size_t>(size), from) == size; });
    while (frames.Next())
        if (frames.HoldsFirstPage()) counts = {counts ? counts->first : frames.Count(), frames.Count()};
    close(log);
    return counts;
}

// Through SQLite's own handle: closing another one would give up this program's locks on the file.
bool Reads(sqlite3* db, const char* name, int handle, unsigned char* bytes, int size, int64_t from)
{
    sqlite3_file* file = nullptr;
    return sqlite3_file_control(db, name, handle, &file) == SQLITE_OK && file && file->pMethods
        && file->pMethods->xRead(file, bytes, size, from) == SQLITE_OK;
}

bool FitsItsLog(sqlite3* db, const std::string& path)
{
    const std::optional<LogCounts> log = ReadLog(path + "-wal");
    unsigned char file[4];
    return !log || !Reads(db, "main", SQLITE_FCNTL_FILE_POINTER, file, sizeof file, kCountInHead) || log->Fits(NumberAt(file));
}

// What a running program can tell at once: the file has another name, or is older than the log's first transaction.
bool WasReplaced(sqlite3* db, const char* name)
{
    int moved = 0;
    if (sqlite3_file_control(db, name, SQLITE_FCNTL_HAS_MOVED, &moved) == SQLITE_OK && moved) return true;
    unsigned char file[4];
    LogFrames log(
        [&](unsigned char* bytes, int size, int64_t from) { return Reads(db, name, SQLITE_FCNTL_JOURNAL_POINTER, bytes, size, from); });
    return log.Next() && log.HoldsFirstPage() && Reads(db, name, SQLITE_FCNTL_FILE_POINTER, file, sizeof file, kCountInHead)
        && static_cast<int32_t>(NumberAt(file) - (log.Count() - 1)) < 0;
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
