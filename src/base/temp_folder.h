// Folders for temporary files that other users can't enter.
#pragma once
#include <QString>
#include <memory>

// One process's folder inside the user's own one below `parent`, gone when the process ends. Folders that a dead process left are removed.
class TempFolder {
public:
    explicit TempFolder(const QString& parent); // throws Error
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    const QString& Path() const { return path_; } // ends with "/"

private:
    QString path_;
    int lock_ = -1; // held as long as the process lives
};

// This program's, made at the first call.
const QString& GetTempDirectory();

// A new folder for files that other programs open, perhaps after this one has ended: they may have their proper names there.
// Files older than a day go, except those that their user has changed. Other users can't enter. Throws Error.
QString MakeHandoverFolder(const QString& parent = {}); // ends with "/"
// It is written: what changes it from now on is its user's work. Does nothing for files elsewhere.
void HandOver(const QString& file);
