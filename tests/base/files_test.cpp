#include "base/code_pages.h"
#include "base/coding.h"
#include "base/error.h"
#include "base/ini_file.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

namespace {

void Write(const QString& file, const QByteArray& content)
{
    QFile target(file);
    ASSERT_TRUE(target.open(QIODevice::WriteOnly));
    target.write(content);
}
std::string Read(const QString& file)
{
    QFile source(file);
    return source.open(QIODevice::ReadOnly) ? source.readAll().toStdString() : "missing";
}

}

TEST(CodePages, NothingIsLostUnseen)
{
    const QString czech = "Příliš žluťoučký kůň úpěl ďábelské ódy €";
    EXPECT_EQ(WideToStringCP("Žšč€", 1250), "\x8E\x9A\xE8\x80");
    EXPECT_EQ(WideToStringCP("Žšč", 852), "\xA6\xE7\x9F");
    EXPECT_EQ(StringToWideCP(WideToStringCP(czech, 1250), 1250), czech);
    EXPECT_EQ(WideToStringCP(QString("c") + QChar(0x30C), 1250), "\xE8"); // a letter and its accent apart
    for (int page : {852, 1250, 1251, 1252, 1253, 1254, 1255, 1256, 1257})
        for (int byte = 0; byte < 256; ++byte) {
            QString text = StringToWideCP(QByteArray(1, char(byte)), page, QChar(0xFFFD));
            EXPECT_TRUE(text[0] == QChar(0xFFFD) || WideToStringCP(text, page) == QByteArray(1, char(byte))) << page << " " << byte;
        }
    EXPECT_THROW(WideToStringCP("čaj", 1252), Error);
    EXPECT_THROW(WideToStringCP("a", 437), Error);
    EXPECT_THROW(StringToWideCP("\xFF", 1253), Error);
    EXPECT_EQ(WideToStringCP("a\U0001F600č", 1252, '?'), "a??");
}

TEST(IniFile, KeepsWhatPeopleWrote)
{
    QTemporaryDir folder;
    const QString file = folder.filePath("a/Global.ini");
    QDir().mkpath(folder.filePath("a"));
    Write(file,
        "; ru\xE8n\xEC psan\xFD soubor\r\n[Settings]\r\n SetLastUserName = 0\r\n;IsTerminal=1\r\n\r\n[smtp]\r\nHost=\" mail "
        "\"\r\nPort=25\r\n");
    {
        IniFile ini(file);
        EXPECT_EQ(ini.ReadString("SETTINGS", "setlastusername", "1"), "0");
        EXPECT_EQ(ini.ReadString("Settings", "IsTerminal", "-"), "-");
        EXPECT_EQ(ini.ReadString("smtp", "Host"), " mail ");
        EXPECT_EQ(ini.ReadInteger("smtp", "host", 7), 7);
        ini.WriteString("settings", "Note", "a\r\nb; [smtp]");
        ini.WriteString("SMTP", "port", "587");
        ini.WriteBool("New", "x", true);
        ini.DeleteKey("smtp", "HOST");
        ini.UpdateFile();
    }
    EXPECT_EQ(Read(file),
        "; ručně psaný soubor\n[Settings]\n SetLastUserName = 0\n;IsTerminal=1\nNote=a␍␊b; [smtp]\n\n[smtp]\nport=587\n\n[New]\nx=1\n");
    IniFile ini(file);
    EXPECT_EQ(ini.ReadString("Settings", "note"), "a\r\nb; [smtp]");
    EXPECT_EQ(ini.ReadSections(), QStringList({"Settings", "smtp", "New"}));
    EXPECT_EQ(ini.ReadSection("settings"), QStringList({"SetLastUserName", "Note"}));
    EXPECT_TRUE(ini.ReadBool("new", "X"));
    EXPECT_THROW(ini.WriteString("a]\n[b", "x", "1"), Error);
    EXPECT_THROW(ini.WriteString("a", "x=1\ny", "1"), Error);
    Write(folder.filePath("file"), "");
    EXPECT_THROW(IniFile(folder.filePath("file/x.ini")).UpdateFile(), Error);
}

TEST(IniFile, RemembersRegistryValues)
{
    QTemporaryDir folder;
    QByteArray old = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", folder.path().toUtf8());
    RegistryValues::WriteString("Korvat", "LastUserName", "Řehoř");
    RegistryValues::WriteInteger("korvat", "DefaultDb", 3);
    EXPECT_EQ(RegistryValues::ReadString("Korvat", "lastusername"), "Řehoř");
    EXPECT_EQ(RegistryValues::ReadInteger("Korvat", "DefaultDb"), 3);
    RegistryValues::DeleteValue("Korvat", "DefaultDb");
    EXPECT_EQ(RegistryValues::ReadInteger("Korvat", "DefaultDb", -1), -1);
    EXPECT_TRUE(RegistryValues::FileName().startsWith(folder.path()));
    old.isNull() ? qunsetenv("XDG_CONFIG_HOME") : qputenv("XDG_CONFIG_HOME", old);
}

TEST(TempFolder, IsPrivateAndGoesWithTheProcess)
{
    QTemporaryDir parent;
    QString path, dead;
    {
        TempFolder first(parent.path());
        path = first.Path();
        EXPECT_EQ(QFileInfo(path).permissions()
                & ~(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner | QFile::ReadUser | QFile::WriteUser | QFile::ExeUser),
            0);
        Write(path + "payslip.pdf", "x");
        dead = QFileInfo(QDir(path).path()).path() + "/dead"; // as a killed program leaves it
        QDir().mkdir(dead);
        QFile::setPermissions(dead, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        Write(dead + "/old.pdf", "x");
        TempFolder second(parent.path());
        EXPECT_TRUE(QFile::exists(path + "payslip.pdf"));
        EXPECT_FALSE(QFile::exists(dead));
    }
    EXPECT_FALSE(QFile::exists(path));
    // Somebody laid a link where the user's folder would be.
    QTemporaryDir other;
    QFile::link(other.path(), other.path() + "/" + QFileInfo(QFileInfo(dead).path()).fileName());
    EXPECT_THROW(TempFolder(other.path()), Error);
    EXPECT_TRUE(QFile::exists(GetTempDirectory()));
}

TEST(TempFolder, FilesForOtherProgramsStayForADay)
{
    QTemporaryDir parent;
    const QString fresh = MakeHandoverFolder(parent.path()), old = MakeHandoverFolder(parent.path());
    Write(fresh + "Výplatní páska.pdf", "x");
    Write(old + "Výplatní páska.pdf", "x");
    ASSERT_EQ(QProcess::execute("touch", {"-d", "25 hours ago", old}), 0);
    MakeHandoverFolder(parent.path());
    EXPECT_TRUE(QFile::exists(fresh + "Výplatní páska.pdf"));
    EXPECT_FALSE(QFile::exists(old));

    const QString edited = MakeHandoverFolder(parent.path());
    Write(edited + "page 2.png", "x");
    for (const char* name : {"opened.xlsx", "edited.xlsx"}) {
        Write(edited + name, "x");
        HandOver(edited + name);
    }
    Write(edited + "edited.xlsx", "my remarks");
    ASSERT_EQ(QProcess::execute("touch", {"-d", "30 hours ago", edited + "edited.xlsx"}), 0); // not within the same instant
    Write(edited + "copy.xlsx", "my remarks");
    for (int day = 0; day < 2; ++day) {
        ASSERT_EQ(QProcess::execute("touch", {"-d", "25 hours ago", edited}), 0);
        MakeHandoverFolder(parent.path());
        EXPECT_EQ(QDir(edited).entryList(QDir::Files), QStringList({"copy.xlsx", "edited.xlsx"}));
    }
}

// A limit for the size of files fails writing as a full disk does.
TEST(System, AFullDiskKeepsTheFileThatWasThere)
{
    QTemporaryDir folder;
    const QString file = folder.filePath("a.ini");
    WriteFile(file, "[A]\nB=1\n");
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit none{0, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
    EXPECT_THROW(WriteFile(file, "short"), Error);
    IniFile settings(file);
    settings.WriteString("A", "B", "2");
    EXPECT_THROW(settings.UpdateFile(), Error);
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(Read(file), "[A]\nB=1\n");
}

TEST(System, DeletesByMask)
{
    QTemporaryDir folder;
    for (const char* name : {"a.pdf", "b.PDF", "c.txt", "d"}) Write(folder.filePath(name), "");
    QDir(folder.path()).mkdir("e.pdf");
    EXPECT_TRUE(DeleteFilesByMask(folder.path(), "*.pdf"));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList({"c.txt", "d", "e.pdf"}));
    EXPECT_TRUE(DeleteFilesByMask(folder.path(), "*.*"));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList({"e.pdf"}));
    EXPECT_TRUE(DeleteFilesByMask(folder.path(), "nothing"));
    EXPECT_FALSE(DeleteFilesByMask(folder.filePath("missing"), "*"));
}

TEST(Coding, PublishedValues)
{
    EXPECT_EQ(MD5Hex("abc"), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(MD5Hex("š"), QString::fromLatin1(MD5Digest("\x9A").toHex().toUpper()));
    EXPECT_NE(MD5Hex("Щ"), MD5Hex("?"));
    EXPECT_EQ(StreamCRC32(""), 0xFFFFFFFFu);
    EXPECT_EQ(StreamCRC32("123456789"), ~0xCBF43926u);
    const std::pair<const char*, const char*> base64[] = {{"Zm9vYmFy", "foobar"}, {"Zm9vYmE=", "fooba"}, {"Zm9vYg==", "foob"},
        {"Zm9vYmE", "fooba"}, {"Zm9vYg", "foob"}, {"Zm9v\r\nYmFy", "foobar"}, {"Zg==Zm9v", "ffoo"}, {"", ""}, {"Z", ""}};
    for (auto [text, bytes] : base64) EXPECT_EQ(Base64Decode(text), bytes) << text;
    EXPECT_EQ(RC4("Plaintext", "Key").toHex(), "bbf316e8d940af0ad3");
    EXPECT_EQ(DecryptRC4Str(EncryptRC4Str("Heslo č. 1", "klíč"), "klíč"), "Heslo č. 1");
    for (const QByteArray& bytes : {QByteArray(), QByteArray("a"), QByteArray(1000000, 'x')})
        EXPECT_EQ(ZlibDecompress(ZlibCompress(bytes)), bytes);
    EXPECT_THROW(ZlibDecompress("broken"), Error);
    EXPECT_THROW(ZlibDecompress(ZlibCompress("cut off").chopped(3)), Error);
    const QByteArray packed = QByteArray::fromHex(
        "1f8b0800000000000203edc1311100000804a04816f0ecf22d8c6f0947a0330b000000000000000000000000000000000000000000000000000000000000000000"
        "00000000000000000000000000000000000000000000000000000000000000000000bcebca1ca86970df77110100");
    const qsizetype length = 70007;
    EXPECT_EQ(Gunzip(packed, length), "<a>" + QByteArray(70000, 'x') + "</a>");
    EXPECT_THROW(Gunzip(packed, length - 1), Error);
    EXPECT_THROW(Gunzip(packed.chopped(9), length), Error);
}
