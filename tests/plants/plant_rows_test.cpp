// A plant's month at the headquarters: from its database and from a file alike, again, and after some of its orders were sent.
#include "../exports/calculated_month.h"
#include "core/secrets.h"
#include "exports/payment_orders.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include "plants/plant_file.h"
#include "plants/plant_transfers.h"
#include "sql/session.h"
#include "surveys/earnings_survey.h"
#include <QFile>
#include <csignal>
#include <dlfcn.h>
#include <sys/wait.h>
#include <test_session.h>
#include <unistd.h>

namespace {

int writesToLive = 0; // of the database, until the process is killed; 0: it isn't

// Year and month in one number. Own() and the survey row have 202605 written out in their SQL, so
// they must change together with it.
constexpr int kMay = 202605;
const QStringList kAllTables{"vkd", "vpa", "vpn", "vhp", "ispv"};
constexpr char kPhrase[] = "AbCdEfGh";

}

// Defined in the program itself, this takes the place of the C library's function of the same
// name. With writesToLive at 3, two writes get through and the process dies before the third
// reaches the file. SIGKILL can't be caught, so no destructor or rollback runs. At 0 the condition
// stops at its first half and every write passes.
extern "C" ssize_t pwrite64(int file, const void* bytes, size_t size, off64_t at)
{
    if (writesToLive > 0 && --writesToLive == 0) raise(SIGKILL);
    // RTLD_NEXT finds the library's function behind this one; a plain call would end up here
    // again.
    static const auto write = reinterpret_cast<ssize_t (*)(int, const void*, size_t, off64_t)>(dlsym(RTLD_NEXT, "pwrite64"));
    return write(file, bytes, size, at);
}

// One database plays both parts. The month is calculated in it as a plant's own, and a copy saved
// under the plant's number is what ImportFromPlantDatabase reads. The rows then come back into the
// G tables of the same database. Own() therefore tells what SumsOf() should find after a takeover.
struct PlantRowsTest : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();

    PlantRowsTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        // The period and the organization are loaded before the calculation, and the orders are
        // built from its results, so this order matters.
        shared->SetCurrentPeriod();
        shared->LoadOrganizace();
        CalculateMonth();
        BuildPaymentOrders({.period = kMay});
        // The semicolon in the name of the position is there for the plant file: the first test
        // expects a space in its place.
        GetDB().Run("INSERT INTO ispvTREX (ispvId,ispv_obdId,ispvTyp,ispvMpNazevPoz,ispvCorrect) VALUES (1,202605,'P','svářeč; mistr',0) "
                    "INSERT INTO GSeznamZZ (gzzCislo,gzzNazev) VALUES ('01','Horní závod'),('02','Dolní závod')");
        // The parameter holds the phrase scrambled, while the functions for plant files get it as
        // it is.
        GetApp().SetParam(14, 14007, ScrambleHex(kPhrase));
        SaveAsPlant("01");
    }
    // The copy is a snapshot. A test that changes the plant's tables must call this again before
    // importing, or the former month comes once more. The older copy is removed first, and a
    // session of its own does the copying.
    void SaveAsPlant(const QString& number) const // as everything is now
    {
        QFile::remove(PlantFile(number));
        sql::SessionOptions own;
        own.path = folder.filePath("Korvat.db").toStdString();
        sql::Session(own).SaveCopy(PlantFile(number).toStdString());
    }
    QString PlantFile(const QString& number) const { return folder.filePath("Korvat_JU" + number + ".db"); }

    // The argument is the rest of a column's name with its condition: "_gzzId=1" becomes
    // vkd_gzzId=1, vpa_gzzId=1 and so on, each with its table's prefix. The result is one line of
    // six values divided by '|'.
    static QString SumsOf(const char* where)
    {
        return Rows(
            QStringLiteral(
                "SELECT (SELECT COUNT(*) FROM GvkdMzdList WHERE %1),(SELECT SUM(vkdPojSOZ) FROM GvkdMzdList WHERE %1),(SELECT "
                "SUM(vpaPen) FROM GvpaVyplPaska WHERE %2),(SELECT COUNT(*) FROM GvpnDavkyNP WHERE %3),(SELECT COUNT(*) FROM GvhpPriBanka "
                "WHERE %4),(SELECT SUM(vhpCastka) FROM GvhpPriBanka WHERE vhpKPrenosu=1 AND %4)")
                .arg(QString("vkd%1").arg(where), QString("vpa%1").arg(where), QString("vpn%1").arg(where), QString("vhp%1").arg(where)))
            .join('\n');
    }
    // The same six values in the same order as in SumsOf, or the two can't be compared. Orders are
    // counted here only with vhpTyp above 9 and vhpKPrenosu=1, but without that condition in
    // SumsOf, so equal counts also show that no others were taken over.
    static QString Own()
    {
        return Rows(
            "SELECT (SELECT COUNT(*) FROM vkdMzdList WHERE vkd_obdId=202605),(SELECT SUM(vkdPojSOZ) FROM vkdMzdList WHERE "
            "vkd_obdId=202605),"
            "(SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202605),(SELECT COUNT(*) FROM vpnDavkyNP WHERE vpn_obdId=202605),"
            "(SELECT COUNT(*) FROM vhpPriBanka WHERE vhpTyp>9 AND vhpKPrenosu=1),(SELECT SUM(vhpCastka) FROM vhpPriBanka WHERE vhpTyp>9 "
            "AND "
            "vhpKPrenosu=1)")
            .join('\n');
    }
    // What would be paid now: released for transfer and not sent yet, where an empty vhpOdeslano
    // means not sent.
    static double Waiting()
    {
        return Value("SELECT SUM(vhpCastka) FROM GvhpPriBanka WHERE vhpKPrenosu=1 AND ISNULL(vhpOdeslano,0)=0 AND vhpTyp BETWEEN 10 AND 99")
            .ToDouble();
    }
    // Changes only the own tables, up to the payment orders. The plant's copy stays as it was
    // until SaveAsPlant.
    static void RaisePay(int employment, int amount) // by a bonus
    {
        GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mda_hsId,mda_saaId,mdaPenRuc) SELECT "
                    "kdaId,4000,kdaHs_hsId,kda_saaId,@amount FROM "
                    "kdaPracPom WHERE kdaId=@employment",
            {{"employment", employment}, {"amount", amount}});
        CalculateMonth();
        BuildPaymentOrders({.period = kMay});
    }
};

TEST_F(PlantRowsTest, TwoPlantsWhosePeopleHaveTheSameNumbers)
{
    // The second round must replace the rows of the first; if it added to them, the counts and
    // sums would double.
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(ImportFromPlantDatabase(1, kMay, kAllTables)) << observer.messages.join('\n').toStdString();
        EXPECT_EQ(SumsOf("_gzzId=1"), Own());
    }
    EXPECT_EQ(Rows("SELECT COUNT(*) FROM GvhpPriBanka WHERE vhpKOdeslani=1 OR vhpOdeslano=1"), QStringList("0"));
    EXPECT_EQ(Rows("SELECT COUNT(*),MAX(eipHodnS3) FROM eiParams WHERE eipFkId=1"), QStringList("1|vkd,vpa,vpn,vhp")) << "no survey in May";
    // Read before the second plant arrives, as the query doesn't ask for the plant and would then
    // find two rows.
    const QStringList sheet = Rows("SELECT * FROM GvkdMzdList WHERE vkd_kdaId=1011");

    const PlantMonth month{.plant = 2, .number = "02", .period = kMay};
    QByteArray file;
    for (const PlantTable& table : PlantTables()) file += WritePlantRows(ReadPlantRows(GetDB(), table, month), month, kPhrase);
    // The number of an employee must not be readable in the file.
    EXPECT_FALSE(file.contains("1011"));
    // The whole file is read and checked before the first table is taken over, so a fault near its
    // end can't leave half a month behind.
    for (PlantRows& rows : ReadPlantFile(file, month, kPhrase)) TakeOver(std::move(rows), month);
    EXPECT_EQ(SumsOf("_gzzId=2"), Own());
    // The second plant has the same people and keys, and taking it over must not touch the rows of
    // the first.
    EXPECT_EQ(SumsOf("_gzzId=1"), Own());
    QString other = Rows("SELECT * FROM GvkdMzdList WHERE vkd_kdaId=1011 AND vkd_gzzId=2").value(0);
    // section from 2 on drops the first two columns, the only ones that may differ.
    EXPECT_EQ(other.section('|', 2), sheet.value(0).section('|', 2)) << "but for the plant and the key";
    // Only the file brought the survey, so there is no row of plant 1. The semicolon became a
    // space, which gives two in a row.
    EXPECT_EQ(Rows("SELECT ispv_gzzId,ispvMpKodLJ,ispvMpNazevPoz,ispvCorrect FROM GispvTREX"), QStringList("2|02|svářeč  mistr|"));

    // Whatever is wrong with a file, it is found before anything is deleted.
    const auto refused = [&](const QByteArray& bytes, const PlantMonth& of) {
        try {
            ReadPlantFile(bytes, of, kPhrase);
        } catch (const Error& error) {
            // Only what follows the last ": " is compared, so the place of the fault in front of
            // it doesn't matter. A text without a colon stays whole.
            return error.Text().section(": ", -1);
        }
        return QStringLiteral("taken");
    };
    PlantMonth wrong = month;
    wrong.number = "01";
    EXPECT_EQ(refused(file, wrong), "řádek jiného závodu");
    wrong = month;
    wrong.period = 202604;
    EXPECT_EQ(refused(file, wrong), "řádek jiného období");
    // The first half alone may consist of good rows, so the missing end must be noticed by itself.
    EXPECT_EQ(refused(file.left(file.size() / 2), month), "Soubor není celý.");
    // Without its first three bytes the file starts amid a row. Only the 14 characters before the
    // variable part of the message are compared.
    EXPECT_EQ(refused(file.mid(3), month).left(14), "Chybný prefix ");
}

// Sent orders survive a new takeover, and only the difference from them is added. With the sum
// "all" sent and "more" coming from the plant, more - all waits. Once that is sent too and the
// plant returns to "all", the difference all - more is negative and isn't released for transfer.
TEST_F(PlantRowsTest, WhatWasSentIsPaidOnce)
{
    ImportFromPlantDatabase(1, kMay, kAllTables);
    const double all = Waiting();
    GetDB().Run("UPDATE GvhpPriBanka SET vhpOdeslano=1,vhpDtOdeslani=GETDATE() WHERE vhpTyp BETWEEN 10 AND 99");
    ImportFromPlantDatabase(1, kMay, kAllTables);
    EXPECT_EQ(Waiting(), 0);

    const auto ownOrders = [] {
        return Value("SELECT SUM(vhpCastka) FROM vhpPriBanka WHERE vhpKPrenosu=1 AND vhpTyp BETWEEN 10 AND 99").ToDouble();
    };
    EXPECT_EQ(ownOrders(), all);
    RaisePay(1011, 3000);
    // Measured, not computed, so the test needn't know how much of the 3000 gets into the orders.
    const double more = ownOrders();
    EXPECT_GT(more, all);
    SaveAsPlant("01");
    ImportFromPlantDatabase(1, kMay, kAllTables);
    EXPECT_NEAR(Waiting(), more - all, 0.001);
    // The others' pay didn't change, so no new order may appear for them.
    EXPECT_EQ(Rows("SELECT vhp_kdoId FROM GvhpPriBanka WHERE vhpTyp=12 AND vhpOdeslano=0 AND vhpKPrenosu=1"), QStringList("1011"));

    // The rest is sent, too; then the bonus was a mistake.
    GetDB().Run("UPDATE GvhpPriBanka SET vhpOdeslano=1,vhpDtOdeslani=GETDATE() WHERE vhpTyp BETWEEN 10 AND 99");
    GetDB().Run("DELETE FROM mdaMesData WHERE mda_kdaId=1011 AND mda_mdkodId=4000");
    CalculateMonth();
    BuildPaymentOrders({.period = kMay});
    SaveAsPlant("01");
    ImportFromPlantDatabase(1, kMay, kAllTables);
    EXPECT_EQ(Waiting(), 0);
    EXPECT_NEAR(
        Value("SELECT SUM(vhpCastka) FROM GvhpPriBanka WHERE vhpKPrenosu=0 AND vhpTyp BETWEEN 10 AND 99").ToDouble(), all - more, 0.001)
        << "what was paid too much waits for the clerk";
}

TEST_F(PlantRowsTest, UnknownBanksAndPayeesWait)
{
    // The bank is one that the headquarters doesn't know, and the payee gets a key by which the
    // rows can be found after the takeover.
    GetDB().Run("UPDATE vhpPriBanka SET vhpBanka='9999' WHERE vhp_kdoId=1011 AND vhpTyp=12 "
                "UPDATE cisSubject SET subICO='61858692' WHERE subId=(SELECT MIN(vhp_subId) FROM vhpPriBanka WHERE vhpTyp=31)");
    SaveAsPlant("01");
    const auto waits = [] { return Rows("SELECT vhpKPrenosu FROM GvhpPriBanka WHERE vhp_kdoId=1011 AND vhpTyp=12").join(','); };
    struct : Observer {
        DialogResult ShowMessage(const Message& message) override
        {
            // Refuses only the question about the bank. A No to any other might stop the import
            // before the order is reached.
            return message.text.contains("banku") ? DialogResult::No : DialogResult::Yes;
        }
    } withoutBank;
    SetObserver(&withoutBank);
    ImportFromPlantDatabase(1, kMay, kAllTables);
    // A refused bank doesn't stop the takeover: the order comes, but isn't released for transfer.
    // Once the usual observer agrees, the same order is released and the bank is in cisBanka.
    EXPECT_EQ(waits(), "False");
    SetObserver(&observer);
    ImportFromPlantDatabase(1, kMay, kAllTables);
    EXPECT_EQ(waits(), "True");
    EXPECT_EQ(Rows("SELECT COUNT(*) FROM cisBanka WHERE banKod='9999'"), QStringList("1"));

    // Here another one has the payee's key.
    const char* const payee = "SELECT DISTINCT vhp_subId,vhpKPrenosu FROM GvhpPriBanka WHERE vhpTyp<130 AND vhpSubjKod='61858692'";
    EXPECT_EQ(Rows(payee).join(',').section('|', 1), "True");
    // Changed only at the headquarters, with no new SaveAsPlant, so the plant's orders still carry
    // the former key. No subject matches it: the order comes without vhp_subId and waits.
    GetDB().Run("UPDATE cisSubject SET subICO='1' WHERE subICO='61858692'");
    ImportFromPlantDatabase(1, kMay, kAllTables);
    EXPECT_EQ(Rows(payee), QStringList("|False"));
}

TEST_F(PlantRowsTest, AnErrorChangesNothing)
{
    ImportFromPlantDatabase(1, kMay, kAllTables);
    const QString before = SumsOf("_gzzId=1");
    const QStringList batches = Rows("SELECT * FROM eiParams");
    // The messages are cleared first, so that the reason found belongs to this import and not to
    // an earlier one.
    const auto fails = [&](const char* why) {
        observer.messages.clear();
        EXPECT_FALSE(ImportFromPlantDatabase(1, kMay, kAllTables));
        EXPECT_TRUE(observer.messages.join('\n').contains(why)) << observer.messages.join('\n').toStdString();
        EXPECT_EQ(SumsOf("_gzzId=1"), before);
        EXPECT_EQ(Rows("SELECT * FROM eiParams"), batches);
    };
    // Every amount in the plant's copy now differs from what was taken over, so even a part of it
    // left behind would show in the sums.
    GetDB().Run("UPDATE vhpPriBanka SET vhpCastka=1 UPDATE vpaVyplPaska SET vpaPen=1");
    SaveAsPlant("01");
    // Made after the copy was saved, so it is only at the headquarters. It fires on UPDATE, and
    // the batch's row exists since the first import; by then the new rows are written and have to
    // be rolled back.
    GetDB().Run("CREATE TRIGGER fault ON eiParams AFTER UPDATE AS THROW 50000, 'the last step', 1");
    fails("the last step");
    GetDB().Run("DROP TRIGGER fault");
    GetDB().Run("ALTER TABLE vkdMzdList DROP COLUMN vkdOdpZaci");
    SaveAsPlant("01");
    fails("nemá sloupec vkdOdpZaci");
    QFile::remove(PlantFile("01"));
    fails("Korvat_JU01");
}

// What the plant hasn't made yet deletes nothing; that nobody was ill any more may be a correction.
TEST_F(PlantRowsTest, MissingOrdersReplaceNone)
{
    const auto counts = [] { return Rows("SELECT (SELECT COUNT(*) FROM GvhpPriBanka),(SELECT COUNT(*) FROM GvpnDavkyNP)").at(0); };
    ImportFromPlantDatabase(1, kMay, kAllTables);
    const QString orders = counts().section('|', 0, 0);
    // Both tables must have rows to start with, or keeping and deleting them would look alike.
    EXPECT_GT(orders.toInt(), 0);
    EXPECT_GT(counts().section('|', 1).toInt(), 0);
    GetDB().Run("DELETE FROM vhpPriBanka DELETE FROM vpnDavkyNP");
    SaveAsPlant("01");
    observer.messages.clear();
    EXPECT_TRUE(ImportFromPlantDatabase(1, kMay, kAllTables));
    EXPECT_TRUE(observer.messages.join('\n').contains("Platební příkazy")) << "the question names them";
    // The two empty tables are treated differently: the orders stay, while the sickness benefits
    // are replaced by none.
    EXPECT_EQ(counts(), orders + "|0");
    // The batch lists what came last time, so vhp is missing although its older rows are still
    // there.
    EXPECT_EQ(Rows("SELECT eipHodnS3 FROM eiParams WHERE eipFkId=1"), QStringList("vkd,vpa,vpn"));
    EXPECT_FALSE(ImportFromPlantDatabase(1, kMay, {"vhp"})) << "nothing came";
    EXPECT_EQ(counts(), orders + "|0");
}

// Wherever a child process dies, the month is taken over as a whole or not at all.
TEST_F(PlantRowsTest, AKilledTakeoverChangesNothing)
{
    if (qEnvironmentVariableIsSet("THROUGH_SERVER")) GTEST_SKIP() << "the server writes, and nobody kills it";
    ImportFromPlantDatabase(1, kMay, kAllTables);
    QString sums = SumsOf("_gzzId=1");
    QStringList batches = Rows("SELECT * FROM eiParams");
    // The plant's month must differ from the one taken over before, or a finished takeover
    // couldn't be told from an undone one.
    RaisePay(1011, 3000);
    SaveAsPlant("01");
    const QString all = Own();
    ASSERT_NE(sums, all);

    const auto connection = GetDBSys().GetDefaultFactory();
    int undone = 0;
    // The child is killed at its 1st, 3rd, 9th, 27th write and so on, until it needs fewer and
    // exits by itself. A status of 0 already counts as exited, hence the second condition to let
    // the first round in.
    for (int writes = 1, status = 0; !WIFEXITED(status) || writes == 1; writes *= 3) {
        // Closed before fork, so that the child doesn't inherit an open connection; each process
        // opens its own.
        connection->CloseConnection();
        const pid_t child = fork();
        if (child == 0) {
            connection->OpenConnection();
            // Set after the opening, so only writes from the import on are counted, and only in
            // the child, as the parent has its own copy of the counter.
            writesToLive = writes;
            ImportFromPlantDatabase(1, kMay, kAllTables);
            // Ends the child at once, without the rest of the test and without the destructors and
            // exit handlers inherited from the parent.
            _exit(0);
        }
        ASSERT_EQ(waitpid(child, &status, 0), child);
        connection->OpenConnection();
        const QString now = SumsOf("_gzzId=1");
        // Once a takeover has succeeded, sums equals all, and a later kill can't be told from a
        // success. Such rounds belong to the other branch, where the month must be whole.
        if (now == sums && now != all) {
            ++undone;
            EXPECT_EQ(Rows("SELECT * FROM eiParams"), batches);
        } else {
            EXPECT_EQ(now, all) << writes;
            EXPECT_NE(Rows("SELECT * FROM eiParams"), batches);
        }
        sums = now;
    }
    // At least three kills must have come before the month was complete, or the test would have
    // proved little about undoing.
    EXPECT_GT(undone, 2);
    EXPECT_EQ(sums, all);
}
