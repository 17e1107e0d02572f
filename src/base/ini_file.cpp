/*
 * Keeps a settings file as its list of lines and finds sections and names by scanning them, so
 * whatever a change does not concern is written back as it was read. The constructor loads the
 * lines, the write and delete methods alter them in memory, and only UpdateFile puts them on disk.
 * Change wraps loading, altering and writing in a lock file, so that programs using it do not
 * overwrite each other's changes. RegistryValues works on one fixed file: reads load it anew,
 * writes go through Change.
 */
#include "base/ini_file.h"
#include "base/code_pages.h"
#include "base/error.h"
#include <QDir>
#include <QFileInfo>
#include <QLockFile>
#include <QSaveFile>
#include <QStandardPaths>

namespace {

// A value stands on one line: line ends are kept as their symbols.
constexpr QChar kLineFeed(0x240A), kCarriageReturn(0x240D);

// Undoes WriteIniValue: outer blanks go first, then one pair of equal quotes, then the symbols
// become line ends again.
QString ReadIniValue(QStringView line)
{
    QString value = line.trimmed().toString();
    if (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front())
        value = value.mid(1, value.size() - 2);
    return value.replace(kLineFeed, '\n').replace(kCarriageReturn, '\r');
}

QString WriteIniValue(QString value)
{
    value.replace('\n', kLineFeed).replace('\r', kCarriageReturn);
    // Quotes are added only where reading would strip something: blanks at the ends, or quotes
    // that belong to the value. "x" with its quotes is stored as ""x"", and reading takes off just
    // the outer pair.
    bool losesEnds =
        value.trimmed() != value || (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front());
    return losesEnds ? '"' + value + '"' : value;
}

bool IsComment(QStringView line) { return line.startsWith(';') || line.startsWith('#'); }

// The name in a name=value line; empty for any other line.
QStringView NameOf(const QString& line)
{
    // A line without "=" gives an empty name, as do comments and headers.
    QStringView trimmed = QStringView(line).trimmed();
    return IsComment(trimmed) || trimmed.startsWith('[') ? QStringView()
                                                         : trimmed.left(std::max<qsizetype>(trimmed.indexOf('='), 0)).trimmed();
}

// Null when the line is no header. Callers test for null and not for empty, so "[]" still ends the
// section before it.
QStringView SectionOf(const QString& line)
{
    QStringView trimmed = QStringView(line).trimmed();
    return trimmed.startsWith('[') && trimmed.contains(']') ? trimmed.mid(1, trimmed.lastIndexOf(']') - 1).trimmed() : QStringView();
}

// Refuses names that would not be found again once written: "a=b" would be read as the name "a",
// and a leading ";" would make the line a comment.
void CheckIniName(const QString& name, const char* forbidden)
{
    bool bad = name.trimmed() != name || name.isEmpty() || IsComment(name) || name.startsWith('[');
    for (QChar c : name) bad |= c < ' ' || QLatin1StringView(forbidden).contains(c);
    if (bad) throw Error(QStringLiteral("\"%1\" nemůže být názvem v souboru nastavení.").arg(name));
}

}

IniFile::IniFile(const QString& file)
    : file_(file)
{
    QFile source(file);
    if (!source.exists()) return;
    if (!source.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze číst: %2").arg(file, source.errorString()));
    // Carriage returns go, so files with either kind of line ends read alike. Blank lines at the
    // end are dropped, and UpdateFile ends the text with a single line feed.
    lines_ = DecodeText(source.readAll()).remove('\r').split('\n');
    while (!lines_.isEmpty() && lines_.last().trimmed().isEmpty()) lines_.removeLast();
}

int IniFile::FindSection(const QString& section) const
{
    // If a section occurs twice, the first one is used.
    for (int i = 0; i < lines_.size(); ++i)
        if (QStringView found = SectionOf(lines_[i]); !found.isNull() && found.compare(section, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

int IniFile::SectionEnd(int header) const
{
    // The line behind the section: the next header, or the number of lines for the last section.
    int end = header + 1;
    while (end < lines_.size() && SectionOf(lines_[end]).isNull()) ++end;
    return end;
}

int IniFile::FindLine(const QString& section, const QString& name) const
{
    int header = FindSection(section);
    // An empty name would match comments and blank lines, whose NameOf is empty. Lines above the
    // first header belong to no section and are not found.
    if (header < 0 || name.isEmpty()) return -1;
    for (int i = header + 1, end = SectionEnd(header); i < end; ++i)
        if (NameOf(lines_[i]).compare(name, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

QString IniFile::ReadString(const QString& section, const QString& name, const QString& fallback) const
{
    int line = FindLine(section, name);
    // Cut at the first "=", so the value may contain more of them.
    return line < 0 ? fallback : ReadIniValue(QStringView(lines_[line]).mid(lines_[line].indexOf('=') + 1));
}

qint64 IniFile::ReadInteger(const QString& section, const QString& name, qint64 fallback) const
{
    bool ok = false;
    qint64 value = ReadString(section, name).toLongLong(&ok);
    // The fallback also serves for a value that is no whole number, so ReadBool gives it for
    // "yes"; any number but 0 is true there.
    return ok ? value : fallback;
}

bool IniFile::ReadBool(const QString& section, const QString& name, bool fallback) const
{
    return ReadInteger(section, name, fallback) != 0;
}

void IniFile::WriteString(const QString& section, const QString& name, const QString& value)
{
    const QString line = name + '=' + WriteIniValue(value);
    // An existing line is replaced where it stands, with the name spelled as given now.
    if (int found = FindLine(section, name); found >= 0) {
        lines_[found] = line;
        return;
    }
    // Both names are checked before the first line is added, so an error leaves the lines as they
    // were.
    CheckIniName(section, "]");
    CheckIniName(name, "=");
    int header = FindSection(section);
    if (header < 0) {
        // A blank line sets the new section apart, unless it is the first thing in the file.
        if (!lines_.isEmpty()) lines_ += QString();
        header = int(lines_.size());
        lines_ += '[' + section + ']';
    }
    int place = SectionEnd(header);
    while (place > header + 1 && lines_[place - 1].trimmed().isEmpty()) --place; // before the blank lines that end a section
    lines_.insert(place, line);
}

void IniFile::DeleteKey(const QString& section, const QString& name)
{
    if (int line = FindLine(section, name); line >= 0) lines_.removeAt(line);
}

void IniFile::EraseSection(const QString& section)
{
    int header = FindSection(section);
    // Comments and blank lines up to the next header go with the section.
    if (header >= 0) lines_.remove(header, SectionEnd(header) - header);
}

QStringList IniFile::ReadSections() const
{
    QStringList sections;
    for (const QString& line : lines_)
        if (QStringView section = SectionOf(line); !section.isNull()) sections += section.toString();
    return sections;
}

QStringList IniFile::ReadSection(const QString& section) const
{
    QStringList names;
    int header = FindSection(section);
    // The test of header comes before SectionEnd, so a missing section gives an empty list.
    for (int i = header + 1; header >= 0 && i < SectionEnd(header); ++i)
        if (QStringView name = NameOf(lines_[i]); !name.isEmpty()) names += name.toString();
    return names;
}

void IniFile::UpdateFile()
{
    QDir().mkpath(QFileInfo(file_).absolutePath());
    QSaveFile target(file_);
    // Each step runs only if the one before succeeded. QSaveFile writes beside the target and
    // replaces it in commit(), so after a failure the old file is still there.
    bool done =
        target.open(QIODevice::WriteOnly) && target.write((lines_.join('\n') + '\n').toUtf8()) >= 0 && target.flush() && target.commit();
    if (!done) throw Error(QStringLiteral("Soubor %1 nelze zapsat: %2").arg(file_, target.errorString()));
}

void IniFile::Change(const QString& file, const std::function<void(IniFile&)>& change)
{
    // The lock file lies in the same folder, which must therefore exist before the lock is tried.
    QDir().mkpath(QFileInfo(file).absolutePath());
    QLockFile lock(file + ".lock");
    constexpr int kPatience = 5000; // ms
    if (!lock.tryLock(kPatience))
        throw Error(QStringLiteral("Soubor %1 nelze zapsat: %2")
                        .arg(file,
                            lock.error() == QLockFile::LockFailedError ? QStringLiteral("právě jej mění jiný program.")
                                                                       : QStringLiteral("do jeho složky nemáte právo zapisovat.")));
    // Read only once the lock is held, so that it contains what others wrote before. If change
    // throws, nothing is written; the lock is released on leaving in either case.
    IniFile ini(file);
    change(ini);
    ini.UpdateFile();
}

QString RegistryValues::FileName()
{
    // The generic location does not depend on the application's name, so programs with different
    // names share the file.
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/korvat/registry.ini";
}

QString RegistryValues::ReadString(const QString& key, const QString& name, const QString& fallback)
{
    // Loaded anew on each call, so changes by other running programs are seen.
    return IniFile(FileName()).ReadString(key, name, fallback);
}

qint64 RegistryValues::ReadInteger(const QString& key, const QString& name, qint64 fallback)
{
    return IniFile(FileName()).ReadInteger(key, name, fallback);
}

void RegistryValues::WriteString(const QString& key, const QString& name, const QString& value)
{
    IniFile::Change(FileName(), [&](IniFile& ini) { ini.WriteString(key, name, value); });
}

void RegistryValues::WriteInteger(const QString& key, const QString& name, qint64 value) { WriteString(key, name, QString::number(value)); }

void RegistryValues::DeleteValue(const QString& key, const QString& name)
{
    IniFile::Change(FileName(), [&](IniFile& ini) { ini.DeleteKey(key, name); });
}
