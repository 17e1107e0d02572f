// A settings file of sections with name=value lines, also written by people: comments, blank lines and the order stay.
#pragma once
#include <QStringList>
#include <functional>
#include <vector>

class IniFile {
public:
    // Reads the file; a missing one is empty. Throws Error when it can't be read.
    explicit IniFile(const QString& file);
    const QString& FileName() const { return file_; }

    // Letter case of sections and names is ignored.
    QString ReadString(const QString& section, const QString& name, const QString& fallback = {}) const;
    qint64 ReadInteger(const QString& section, const QString& name, qint64 fallback = 0) const;
    bool ReadBool(const QString& section, const QString& name, bool fallback = false) const; // stored as 1 and 0
    void WriteString(const QString& section, const QString& name, const QString& value);
    void WriteInteger(const QString& section, const QString& name, qint64 value) { WriteString(section, name, QString::number(value)); }
    void WriteBool(const QString& section, const QString& name, bool value) { WriteInteger(section, name, value); }
    bool ValueExists(const QString& section, const QString& name) const { return FindLine(section, name) >= 0; }
    void DeleteKey(const QString& section, const QString& name);
    void EraseSection(const QString& section);
    QStringList ReadSections() const;
    QStringList ReadSection(const QString& section) const; // the names in it

    // Replaces the file at once or not at all; throws Error. The folder is made when missing.
    void UpdateFile();
    // Reads, changes and writes the file while no other program does the same.
    static void Change(const QString& file, const std::function<void(IniFile&)>& change);

private:
    int FindSection(const QString& section) const; // the line of its header; -1 when missing
    int SectionEnd(int header) const;
    int FindLine(const QString& section, const QString& name) const;
    QString file_;
    QStringList lines_;
};

// What the program remembers for the user on this machine, whatever database is open: texts and whole numbers by key and name.
class RegistryValues {
public:
    static QString ReadString(const QString& key, const QString& name, const QString& fallback = {});
    static qint64 ReadInteger(const QString& key, const QString& name, qint64 fallback = 0);
    static void WriteString(const QString& key, const QString& name, const QString& value);
    static void WriteInteger(const QString& key, const QString& name, qint64 value);
    static void DeleteValue(const QString& key, const QString& name);
    static QString FileName(); // in the user's configuration folder
};
