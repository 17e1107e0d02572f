/*
 * Makes copies of a database and puts one back in the place of the running one. Both ways fill a
 * .part file beside the goal, sync it, rename it to the final name and then sync the folder, so a
 * crash leaves either the former state or the finished file under that name. PutBack also locks
 * the database that it replaces and holds the lock until it returns.
 */
#include "sql/file_copy.h"
#include "sql/session_file.h"
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace sql {

namespace {

// A file that was opened for its own sake, not by SQLite.
class PlainFile {
public:
    PlainFile(const std::string& path, int flags)
        : path_(path)
        , file_(open(path.c_str(), flags | O_CLOEXEC))
    {
        // Raising in the constructor means that the destructor doesn't run, so close() never gets
        // a negative descriptor.
        if (file_ < 0) FailOnFile(path);
    }
    ~PlainFile() { close(file_); }
    PlainFile(const PlainFile&) = delete;

    void Sync() const
    {
        if (fsync(file_) != 0) FailOnFile(path_);
    }

    // Every connection keeps a lock on these bytes as long as it is open.
    void RefuseIfInUse(int command) const
    {
        struct flock range { };
        range.l_type = F_WRLCK;
        range.l_whence = SEEK_SET;
        range.l_start = 0x40000000;
        range.l_len = 512;
        // F_OFD_GETLK only asks: it succeeds even if the range is locked and tells so by l_type,
        // which becomes F_UNLCK when the range is free. F_OFD_SETLK takes the lock and fails with
        // EAGAIN or EACCES if somebody else has it. Such locks belong to the open file, so this
        // one lasts until the PlainFile is closed.
        const bool asked = fcntl(file_, command, &range) == 0;
        if (!asked && errno != EAGAIN && errno != EACCES) FailOnFile(path_);
        if (!asked || (command == F_OFD_GETLK && range.l_type != F_UNLCK))
            Fail(kFileError, {path_, "má někdo otevřen. Ukončete program u všech uživatelů a zkuste to znovu."});
    }

private:
    const std::string path_;
    const int file_;
};

// A rename survives a power cut for sure only after its folder is synced. The path is made
// absolute because a bare file name has an empty parent.
void SyncFolderOf(const std::string& path) { PlainFile(std::filesystem::absolute(path).parent_path(), O_RDONLY).Sync(); }

void Link(const std::string& from, const std::string& to)
{
    // Unlike rename, link never replaces an existing file but fails.
    if (link(from.c_str(), to.c_str()) != 0) FailOnFile(to);
}

void Rename(const std::string& from, const std::string& to)
{
    if (rename(from.c_str(), to.c_str()) != 0) FailOnFile(to);
}

// An empty file beside the one that it will replace. A killed program may have left another there.
std::string CreatePart(const std::string& path, const std::string& group)
{
    const std::string part = path + ".part";
    if (IsFile(part)) {
        PlainFile(part, O_RDONLY).RefuseIfInUse(F_OFD_GETLK);
        const FreshFile left{part};
    }
    CreateFile(part, group);
    return part;
}

std::string NameForReplaced(const std::string& path)
{
    const std::time_t now = std::time(nullptr);
    char time[32];
    // Counts to the second: a second replacement within the same one gets the same name, and Link
    // then raises.
    std::strftime(time, sizeof time, ".%Y%m%d-%H%M%S", std::localtime(&now));
    return path + time;
}

void TakeRightsOf(const std::string& from, const std::string& to)
{
    struct stat old { };
    if (stat(from.c_str(), &old) != 0) FailOnFile(from);
    // Usually only root may give a file to another owner. If that fails, -1 leaves the owner as it
    // is and just the group is set.
    const bool isGiven = chown(to.c_str(), old.st_uid, old.st_gid) == 0 || chown(to.c_str(), static_cast<uid_t>(-1), old.st_gid) == 0;
    if (!isGiven || chmod(to.c_str(), old.st_mode & 0777) != 0) FailOnFile(to);
}

void Require(const std::error_code& error, const std::string& path)
{
    if (!error) return;
    errno = error.value();
    FailOnFile(path);
}

// A copy that somebody has looked into may have a log.
void CopyWithLog(const std::string& from, const std::string& to)
{
    std::error_code error;
    for (const char* end : {"", "-wal"}) {
        if (*end && !IsFile(from + end)) continue;
        // The .part file exists already, as CreatePart made it, so copying has to be allowed to
        // overwrite.
        std::filesystem::copy_file(from + end, to + end, std::filesystem::copy_options::overwrite_existing, error);
        Require(error, to);
    }
}

// A database without tables counts as none, even if it passes the check.
bool IsWholeDatabase(const std::string& path)
{
    try {
        SessionOptions options;
        options.path = path;
        Session copy(options);
        copy.Check();
        return !copy.Tables().empty();
    } catch (const SqlError&) {
        return false;
    }
}

}

void MakeCopy(const std::string& path, const std::string& group, const std::function<void(const std::string& fresh)>& fill)
{
    std::error_code error;
    // Rename would silently replace an existing file. An error of the question itself raises too,
    // rather than passing for "not there".
    const bool isTaken = std::filesystem::exists(path, error);
    Require(error, path);
    if (isTaken) Fail(kFileError, {path, "již existuje"});
    const FreshFile fresh{CreatePart(path, group)};
    fill(fresh.path);
    BeginFile(fresh.path);
    // Before the rename, or the name could reach the disk ahead of the contents.
    PlainFile(fresh.path, O_RDONLY).Sync();
    Rename(fresh.path, path);
    SyncFolderOf(path);
}

std::string PutBack(const std::string& copy, const std::string& database)
{
    std::error_code error;
    const std::string path = std::filesystem::weakly_canonical(database, error); // where a link leads
    Require(error, database);
    CheckFileSystem(path);
    PlainFile(copy, O_RDONLY).RefuseIfInUse(F_OFD_GETLK);
    std::unique_ptr<PlainFile> old;
    if (IsFile(path)) {
        if (std::filesystem::equivalent(copy, path)) Fail(kFileError, {copy, "je táž databáze"});
        // A write lock needs a descriptor open for writing; asking about one, as for the copy
        // above, doesn't.
        old = std::make_unique<PlainFile>(path, O_RDWR);
        old->RefuseIfInUse(F_OFD_SETLK); // nobody else can open it until the end
    }
    const FreshFile fresh{CreatePart(path, {})};
    CopyWithLog(copy, fresh.path);
    if (!IsWholeDatabase(fresh.path)) Fail(kFileError, {copy, "není záloha databáze, nebo je poškozen"});
    BeginFile(fresh.path);
    PlainFile(fresh.path, O_RDONLY).Sync();

    // In an order that leaves both databases whole, wherever it may be cut off.
    std::string replaced;
    if (old) {
        TakeRightsOf(path, fresh.path);
        replaced = NameForReplaced(path);
        // The log gets its second name first, so the replaced database never stands under its new
        // name without it. Links leave the old names in use until the rename.
        if (IsFile(path + "-wal")) Link(path + "-wal", replaced + "-wal");
        Link(path, replaced);
    }
    Rename(fresh.path, path);
    for (const std::string& file : {path, LiveFileOf(path)}) {
        // This removes names only: the old log lives on under its linked name. Files that don't
        // exist are no error here, so the results are ignored.
        if (file != path) unlink(file.c_str());
        for (const char* end : {"-wal", "-shm"}) unlink((file + end).c_str());
    }
    SyncFolderOf(path);
    return replaced;
}

} // namespace sql
