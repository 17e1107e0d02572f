// Files and marks of exports: whatever fails or is interrupted, no finished file holds orders that still wait.
#include "core/factory.h"
#include "exports/export.h"
#include "exports/stored_query.h"
#include "payroll/registers/shared_data.h"
#include <QFile>
#include <dlfcn.h>
#include <sys/wait.h>
#include <test_session.h>
#include <thread>
#include <unistd.h>

namespace {

// What happens when the file beside its place is written down, or gets its name.
enum class Fault { None, FullDisk, KilledWritten, NoName, KilledUnnamed, KilledNamed };
Fault fault = Fault::None;

bool IsPart(const QByteArray& path) { return path.endsWith(".part"); }

template <typename F> F* Real(const char* name) { return reinterpret_cast<F*>(dlsym(RTLD_NEXT, name)); }

}

extern "C" int fsync(int file)
{
    if (fault == Fault::FullDisk || fault == Fault::KilledWritten) {
        char path[PATH_MAX];
        const ssize_t length = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path);
        if (length > 0 && IsPart({path, length})) {
            if (fault == Fault::KilledWritten) _exit(0);
            errno = ENOSPC;
            return -1;
        }
    }
    return Real<int(int)>("fsync")(file);
}

extern "C" int rename(const char* from, const char* to) noexcept
{
    if (IsPart(from)) {
        if (fault == Fault::KilledUnnamed) _exit(0);
        if (fault == Fault::NoName) {
            errno = EACCES;
            return -1;
        }
        const int result = Real<int(const char*, const char*)>("rename")(from, to);
        if (fault == Fault::KilledNamed) _exit(0);
        return result;
    }
    return Real<int(const char*, const char*)>("rename")(from, to);
}

struct ExportTest : DatabaseTest {
    static constexpr char kOrders[] = "SELECT vhpUcet2+';čřž' AS Veta1, vhpCastka AS Castka FROM vhpPriBanka "
                                      "WHERE vhp_obdId=#OBDOBI# AND vhpKOdeslani=1 AND vhpTyp BETWEEN 10 AND 99 ORDER BY vhpId";
    QString file = folder.filePath("příkazy.txt");
    std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob(); // he sees everybody

    // Three orders that wait, of which the second was sent before; one that doesn't, and one of another month.
    ExportTest()
    {
        GetDB().Run(
            "INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhpCastka,vhpUcet2,vhpKOdeslani,vhpOdeslano,vhpDtOdeslani,vhpDtSplat) VALUES "
            "(202605,12,0.1,'1',1,0,NULL,NULL),(202605,12,0.2,'2',1,1,'2026-06-01 "
            "10:20:30.500','2026-06-09'),(202605,10,1000000.7,'3',1,0,NULL,NULL),"
            "(202605,12,50,'4',0,0,NULL,NULL),(202604,12,60,'5',1,0,NULL,NULL)");
        SetExportDialog([this](const ExportRequest& request) { return ExportChoice{.batchId = Batch(kOrders, request)}; });
    }
    ~ExportTest() override { SetExportDialog({}); }

    int Batch(const QString& query, const ExportRequest& request, const QString& code = "USER", const QString& contents = {}) const
    {
        const int id =
            int(GetDB()
                    .Run("INSERT INTO eiFormats (eifSkupina,eifPodSkup,eifFormat,eifSqlUsr) VALUES (@group,@subgroup,@code,@query)",
                        {{"group", request.group}, {"subgroup", request.subgroup}, {"code", code}, {"query", query}})
                    .identity.ToInt());
        ExportBatch batch;
        batch.format.id = id;
        batch.period = request.period;
        batch.central = request.central;
        batch.fileName = file;
        batch.contents = contents;
        batch.values["eipHodnD1"] = DateTime(QDate(2026, 6, 12));
        return AddBatch(batch);
    }
    ExportResult Write(const QString& query, const ExportRequest& request = {.group = "UCTO", .subgroup = "UCT", .period = 202605})
    {
        return ExportFormatToTextFile(ReadBatch(Batch(query, request)), request);
    }
    QByteArray Content() const
    {
        QFile written(file);
        return written.open(QFile::ReadOnly) ? written.readAll() : "none";
    }
    void PutOldFile() const
    {
        QFile old(file);
        ASSERT_TRUE(old.open(QFile::WriteOnly) && old.write("old") == 3);
    }
    static QString Orders()
    {
        return Rows(
            "SELECT vhpUcet2,vhpKOdeslani,vhpOdeslano,CONVERT(varchar(23),vhpDtOdeslani,121),CONVERT(varchar(10),vhpDtSplat,120) FROM "
            "vhpPriBanka ORDER BY vhpId")
            .join('\n');
    }
};

const ExportRequest kPayments{.group = "PLATBY", .subgroup = "HPU", .period = 202605};

TEST_F(ExportTest, OrdersInTheFileAreThoseThatCountAsSent)
{
    PutOldFile();
    EXPECT_TRUE(RunFormatExport(kPayments));
    EXPECT_EQ(Content(), "1;\xE8\xF8\x9E\r\n2;\xE8\xF8\x9E\r\n3;\xE8\xF8\x9E\r\n");
    EXPECT_EQ(observer.messages.value(0), "Export úspěšně dokončen,\r\rpřevedeno 3 záznamů a 1000001,00 Kč\r\rdo " + file);
    EXPECT_EQ(
        Rows("SELECT vhpUcet2 FROM vhpPriBanka INNER JOIN eiParams ON eipDatExp=vhpDtOdeslani WHERE vhpOdeslano=1 AND vhpKOdeslani=0 AND "
             "vhpDtSplat='2026-06-12' AND eipPocExp=3"),
        QStringList({"1", "2", "3"}));

    EXPECT_FALSE(RunFormatExport(kPayments));
    EXPECT_EQ(observer.messages.value(1), "Žádný záznam k exportu\r\n\r\nExport neproveden");
    EXPECT_TRUE(Content().startsWith("1;"));
}

TEST_F(ExportTest, WhatFailsSendsNothing)
{
    PutOldFile();
    const QString before = Orders();
    const struct {
        QString query;
        Fault fault;
        QString told;
    } cases[] = {
        {kOrders, Fault::FullDisk, "se nevytvořil"},
        {kOrders, Fault::NoName, "se nevytvořil"},
        {"SELECT 'x' AS Veta1", Fault::None, "Nesouhlasí počet záznamů k exportu (1) a skutečně vyexportovaných (3)"},
        {"SELECT 'x' AS Veta1, 3 AS Pocet", Fault::None,
            "Nesouhlasí celková částka k exportu (0,00) a skutečně vyexportovanou (1000001,00)"},
        {"SELECT 'x' AS Veta2", Fault::None, "Žádný záznam k exportu"},
        {"SELECT nothing FROM nowhere", Fault::None, "nowhere"},
        {"SELECT 'x' AS Veta1; UPDATE vhpPriBanka SET vhpCastka=0", Fault::None, "jediný příkaz SELECT"},
    };
    for (const auto& c : cases) {
        fault = c.fault;
        QString told;
        try {
            Write(c.query, kPayments);
        } catch (const Error& error) {
            told = error.Text();
        }
        fault = Fault::None;
        EXPECT_TRUE(told.contains(c.told)) << told.toStdString();
        EXPECT_EQ(Orders(), before) << c.told.toStdString();
        EXPECT_EQ(Content(), "old");
        EXPECT_EQ(QDir(folder.path()).entryList({"*.part"}), QStringList());
    }
    EXPECT_EQ(Value("SELECT COUNT(eipPocExp) FROM eiParams").ToInt(), 0);
    file = folder.filePath("není/příkazy.txt");
    EXPECT_THROW(Write(kOrders, kPayments), Error);
    EXPECT_EQ(Orders(), before);
}

// A child process does the export and dies in it; then the program is started again.
TEST_F(ExportTest, InterruptedExportsCanBeSentAgain)
{
    const QString before = Orders();
    for (const Fault killed : {Fault::KilledWritten, Fault::KilledUnnamed, Fault::KilledNamed}) {
        PutOldFile();
        const auto connection = GetDBSys().GetDefaultFactory();
        connection->CloseConnection();
        const pid_t child = fork();
        if (child == 0) {
            connection->OpenConnection();
            fault = killed;
            RunFormatExport(kPayments);
            _exit(1);
        }
        int status = -1;
        ASSERT_EQ(waitpid(child, &status, 0), child);
        EXPECT_EQ(status, 0);
        connection->OpenConnection();
        const bool isSent = killed == Fault::KilledNamed;
        EXPECT_EQ(Content() != "old", isSent);
        EXPECT_EQ(ReturnInterruptedOrders(), killed == Fault::KilledUnnamed ? 3 : 0);
        EXPECT_EQ(Orders() == before, !isSent);
        EXPECT_EQ(Value("SELECT COUNT(eipPocExp) FROM eiParams").ToInt(), isSent);
    }
}

// The other client waits for the transaction, and then finds nothing that waits.
TEST_F(ExportTest, TwoClientsDontSendTheSameOrders)
{
    std::thread other;
    int found = -1;
    ExportRequest request = kPayments;
    request.prepare = [&] {
        other = std::thread([&] {
            const auto database = OpenEmbeddedDatabase(folder.filePath("Korvat.db"));
            database->Begin();
            found = int(database->Execute("SELECT COUNT(*) FROM vhpPriBanka WHERE vhp_obdId=202605 AND vhpKOdeslani=1")
                            .sets.at(0)
                            .At(0, 0)
                            .ToInt());
            database->Rollback();
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    };
    EXPECT_EQ(Write(kOrders, request).records, 3);
    other.join();
    EXPECT_EQ(found, 0);
}

TEST_F(ExportTest, LinesAreNumberedCountedAndSkipped)
{
    const struct {
        const char *query, *expected;
        int records;
    } cases[] = {
        {"SELECT 'h' AS Veta1, NULL AS Veta2, ' ' AS Veta3, 't' AS Veta4, 'no' AS Veta6", "h|t", 1},
        {"SELECT 'PORADOVE_CISLO_VETY_3x' AS Veta1, 'head' AS Veta2, 'PORADOVE_CISLO_VETY_0' AS Veta3", "001x|head|2", 1},
        {"SELECT 'PORADOVE_CISLO_VETY_' AS Veta1, 'aPORADOVE_CISLO_VETY_b' AS Veta2, 'PORADOVE_CISLO_VETY_1' AS Veta3", "|ab|3", 1},
        {"SELECT 'PORADOVE_CISLO_SKUPINY_1 PORADOVE_CISLO_VETY_2' AS Veta1, g AS Skupina, 1 AS Pocet FROM (VALUES (1,'a'),(2,'a'),(3,'b')) "
         "V (n,g) "
         "UNION ALL SELECT 'end','b',0",
            "1 01|2 02|1 03|end", 3},
        {"SELECT '#EIPID# #obdobi#' AS Veta1, '' AS Veta2 UNION ALL SELECT '',''", "ID 202605", 1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Write(c.query).records, c.records) << c.query;
        const QString expected = QString(c.expected).replace("ID", Value("SELECT MAX(eipId) FROM eiParams").ToText());
        EXPECT_EQ(QString::fromLatin1(Content()).replace("\r\n", "|"), expected + '|') << c.query;
    }
}

TEST_F(ExportTest, OtherProgramsReadTheirRowsThemselves)
{
    const int id =
        Batch({}, kPayments, "API", "SELECT vhpId, #EIPID# AS batch FROM vhpPriBanka WHERE vhp_obdId=#OBDOBI# AND vhpKOdeslani=1");
    EXPECT_TRUE(ReadBatch(id).contents.contains(QStringLiteral("%1 AS batch").arg(id)));
    const ExportResult result = ExportFormatToTextFile(ReadBatch(id), kPayments);
    EXPECT_EQ(result.records, 3);
    EXPECT_EQ(result.hellers, 100000100);
    EXPECT_EQ(Content(), "none");
    EXPECT_EQ(Value("SELECT COUNT(*) FROM vhpPriBanka WHERE vhpOdeslano=1").ToInt(), 3);
}

TEST(FileText, EveryCharacterTakesOnePlace)
{
    const struct {
        const char *text, *windows, *latin2, *plain;
    } cases[] = {
        {"Žluťoučký", "\x8Elu\x9Dou\xE8k\xFD", "\xA6lu\x9Cou\x9Fk\xEC", "Zlutoucky"},
        {"„Ňu’ – €", "\x84\xD2u\x92 \x96 \x80", "\"\xD5u' - ~", "\"Nu' - ~"},
        {"Ñandú œ Жук 😀", "Nand\xFA o ??? ?", "Nand\xA3 o ??? ?", "Nandu o ??? ?"},
        {"Łódź c\u030C",
            "\xA3\xF3"
            "d\x9F \xE8",
            "\x9D\xA2"
            "d\xAB \x9F",
            "Lodz c"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(EncodeForFile(c.text, FileCoding::Windows), c.windows);
        EXPECT_EQ(EncodeForFile(c.text, FileCoding::Latin2), c.latin2);
        EXPECT_EQ(EncodeForFile(c.text, FileCoding::Plain), c.plain);
    }
}

TEST(StoredQuery, OnlyOneThatReadsIsTaken)
{
    for (const char* query :
        {"SELECT 1 AS Veta1", " select a FROM t UNION SELECT 'x; UPDATE' FROM u;", "WITH c AS (SELECT 1 AS n) SELECT n FROM c"})
        EXPECT_NO_THROW(CheckStoredQuery(query)) << query;
    for (const char* query : {"", "SELECT 1; UPDATE _UsersGroups SET usgAdmin=1", "SELECT 1 UPDATE t SET a=1", "SELECT * INTO t FROM u",
             "SELECT 1 UNION SELECT a INTO t FROM u", "DELETE t", "EXEC p", "SELECT", "BEGIN SELECT 1 DELETE t END", "SELECT 1 /*"})
        EXPECT_THROW(CheckStoredQuery(query), Error) << query;
    ExportBatch batch;
    batch.central = true;
    EXPECT_EQ(FillStoredQuery("SELECT vhppribanka.x FROM vhpPriBanka, vhpPriBankaOld, GvhpPriBanka", batch),
        "SELECT GvhpPriBanka.x FROM GvhpPriBanka, vhpPriBankaOld, GvhpPriBanka");
}
