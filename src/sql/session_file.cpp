#include "sql/session_file.h"
#include "sql/file_log.h"
#include "sql/functions.h"
#include "sql/names.h"
#include "sql/native.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <grp.h>
#include <random>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace sql {

namespace {

// Reading it takes the "file:" name apart: % ? and # are its own marks.
std::string UriOf(const std::string& path, bool readOnly)
{
    constexpr std::string_view kMarks = "%?#";
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string uri = "file:";
    for (char c : path) {
        if (kMarks.find(c) == std::string_view::npos) {
            uri += c;
        } else {
            uri += {'%', kDigits[static_cast<unsigned char>(c) >> 4], kDigits[c & 15]};
        }
    }
    return uri + (readOnly ? "?mode=ro" : "?mode=rw");
}

// Whoever opens the database first makes what stands beside it, in his own group and with the rights that a file has at that moment. Both
// would shut out the others, or everybody once a file that could only be read may be written again.
void ShareAs(const std::string& path, const std::string& beside)
{
    constexpr mode_t kRights = S_IRUSR | S_IWUSR | S_IRGRP | S_IWGRP | S_IROTH | S_IWOTH;
    struct stat file {
    }, info{};
    if (stat(path.c_str(), &file) != 0 || stat(beside.c_str(), &info) != 0 || info.st_uid != geteuid()) return;
    const bool isShared = file.st_mode & S_IRGRP;
    if (isShared && info.st_gid != file.st_gid && chown(beside.c_str(), static_cast<uid_t>(-1), file.st_gid) != 0) FailOnFile(beside);
    if (((info.st_mode ^ file.st_mode) & kRights) && chmod(beside.c_str(), file.st_mode & kRights) != 0) FailOnFile(beside);
}

void ShareLog(const std::string& path)
{
    for (const char* end : {"-wal", "-shm"}) ShareAs(path, path + end);
}

// Of programs that start together one makes it, and the others find it whole.
void MakeFile(const std::string& path, const SessionOptions& options)
{
    const FreshFile fresh{path + '.' + std::to_string(std::random_device()())};
    CreateFile(fresh.path, options.group);
    BeginFile(fresh.path);
    if (path != options.path) ShareAs(options.path, fresh.path);
    if (renameat2(AT_FDCWD, fresh.path.c_str(), AT_FDCWD, path.c_str(), RENAME_NOREPLACE) != 0 && errno != EEXIST) FailOnFile(path);
}

// WAL lets others read while one writes. FULL: a power cut loses nothing that was committed.
void MakeDurable(sqlite3* db, const std::string& name, bool isLive)
{
    RunNative(db, "PRAGMA " + name + ".synchronous=" + (isLive ? "NORMAL" : "FULL"));
    RunNative(db, "PRAGMA " + name + ".secure_delete=FAST");
}

// A file that was cut to nothing would silently become a new database.
void CheckContent(const std::string& path)
{
    struct stat info { };
    if (stat(path.c_str(), &info) == 0 && info.st_size == 0) Fail(kFileError, {path, "je prázdný. Vraťte jej ze zálohy."});
}

}

void FailOnFile(const std::string& path)
{
    switch (errno) {
    case ENOENT: Fail(kFileError, {path, "neexistuje"});
    case EEXIST: Fail(kFileError, {path, "již existuje"});
    case EACCES:
    case EPERM: Fail(kFileError, {path, "k souboru nebo složce nemáte přístup"});
    case EROFS: Fail(kFileError, {path, "disk je jen pro čtení"});
    case ENOSPC:
    case EDQUOT: Fail(kFileError, {path, "na disku není místo"});
    default: Fail(kFileError, {path, std::strerror(errno)});
    }
}

bool IsFile(const std::string& path)
{
    struct stat info { };
    return stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

void CloseDatabase::operator()(sqlite3* db) const
{
    KeepForeignLogs(db);
    sqlite3_close_v2(db);
}

void CheckFileSystem(const std::string& path)
{
    constexpr unsigned long kNetworkFileSystems[] = {
        0x6969, 0x517B, 0xFF534D42, 0xFE534D42, 0x5346414F, 0x73757245, 0x00c36400, 0x564c}; // NFS, SMB, CIFS, SMB2, AFS, Coda, Ceph, NCP
    const std::string folder = std::filesystem::absolute(path).parent_path();
    struct statfs info { };
    if (statfs(folder.c_str(), &info) != 0) FailOnFile(folder);
    const auto type = static_cast<unsigned long>(info.f_type) & 0xFFFFFFFF;
    const bool isNetwork = std::find(std::begin(kNetworkFileSystems), std::end(kNetworkFileSystems), type) != std::end(kNetworkFileSystems);
    if (isNetwork) Fail(kFileError, {path, "leží na síťovém disku. Databáze musí být na místním disku, na síťovém by se poškodila."});
}

void CreateFile(const std::string& path, const std::string& group)
{
    const int file = open(path.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0) FailOnFile(path);
    const auto giveUp = [&](std::string_view reason) {
        close(file);
        unlink(path.c_str());
        Fail(kFileError, {path, reason});
    };
    if (!group.empty()) {
        const struct group* known = getgrnam(group.c_str());
        if (!known) giveUp("skupina „" + group + "“ neexistuje");
        if (fchown(file, static_cast<uid_t>(-1), known->gr_gid) != 0 || fchmod(file, S_IRUSR | S_IWUSR | S_IRGRP | S_IWGRP) != 0)
            giveUp(std::strerror(errno));
    }
    close(file);
}

FreshFile::~FreshFile()
{
    for (const char* end : {"", "-wal", "-shm", "-journal"}) unlink((path + end).c_str());
}

void BeginFile(const std::string& path)
{
    sqlite3* db = nullptr;
    const int code = sqlite3_open_v2(UriOf(path, false).c_str(), &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_URI, nullptr);
    const DatabaseHandle handle(db);
    if (code != SQLITE_OK) throw NativeError(db, code);
    BeginCount(db);
    RunNative(db, "PRAGMA journal_mode=WAL");
}

void AttachFile(sqlite3* db, const std::string& path, const std::string& name, bool readOnly)
{
    CheckFileSystem(path);
    ShareLog(path);
    CheckLog(path);
    NativeStatement(db, "ATTACH ? AS " + QuoteName(name)).BindAll(UriOf(path, readOnly)).Run();
    MakeDurable(db, QuoteName(name), name == kLiveFile);
    ShareLog(path);
}

DatabaseHandle OpenFiles(const SessionOptions& options)
{
    // Counting all memory costs a lock for each piece of it. Only counts before the first database is opened.
    sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
    CheckFileSystem(options.path);
    if (IsFile(options.path))
        CheckContent(options.path);
    else if (!options.create)
        Fail(kFileError, {options.path, "neexistuje"});
    for (const std::string& path : {options.path, options.liveFile}) {
        if (path.empty() || IsFile(path) || options.readOnly) continue;
        MakeFile(path, options);
    }
    ShareLog(options.path);
    CheckLog(options.path);
    sqlite3* db = nullptr;
    const bool readOnly = options.readOnly || options.writesLiveFile;
    // The flags are those of files that are attached later; the name says what this one may do.
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_EXRESCODE;
    const int code = sqlite3_open_v2(UriOf(options.path, readOnly).c_str(), &db, flags, nullptr);
    DatabaseHandle handle(db);
    if (code != SQLITE_OK) throw NativeError(db, code);
    sqlite3_busy_timeout(db, static_cast<int>(std::chrono::milliseconds(options.lockLimit).count()));
    for (int option : {SQLITE_DBCONFIG_DQS_DDL, SQLITE_DBCONFIG_DQS_DML, SQLITE_DBCONFIG_TRUSTED_SCHEMA})
        sqlite3_db_config(db, option, 0, nullptr);
    sqlite3_db_config(db, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    RegisterFunctions(db);
    // Temporary tables and sorting get files only when they outgrow the cache.
    constexpr int kCacheKiB = 64 * 1024;
    RunNative(db, "PRAGMA foreign_keys=ON; PRAGMA temp_store=FILE; PRAGMA cache_size=-" + std::to_string(kCacheKiB));
    MakeDurable(db, "main", false);
    ShareLog(options.path);
    if (!options.liveFile.empty())
        AttachFile(db, options.liveFile, kLiveFile, options.readOnly || !(options.writesLiveFile || options.writesBoth));
    CheckWrittenFiles(db); // a copy may have been put back while this waited
    return handle;
}

} // namespace sql
