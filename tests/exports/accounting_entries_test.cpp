// Entries of a month against its payslips and what the bank gets, and which rule takes a payslip line.
#include "calculated_month.h"
#include "exports/accounting_entries.h"
#include "exports/payment_orders.h"
#include "payroll/calc/sample_months.h"
#include <test_session.h>

constexpr int kMonth = 202605;

static double Amount(const QString& sql) { return DatabaseTest::Value("SELECT ISNULL(" + sql + ",0)").ToDouble(); }

// The order in the constructor matters: the deduction is altered first, so that the calculation
// sees it, and the payment orders come last because they are built from the calculated month.
struct SampleBooksTest : DatabaseTest {
    SampleBooksTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        GetDB().Run("UPDATE kdSrazky SET kds_mdkodId=7600 WHERE kds_mdkodId=7840 AND kds_kdoId=1051"); // damage, paid to a stranger
        CalculateMonth();
        BuildPaymentOrders({.period = kMonth});
    }
};

TEST_F(SampleBooksTest, BooksAgreeWithPayslipsAndBank)
{
    // The count below covers the whole of vucUcto, so a second build that left the first one's
    // rows behind would find more rows than built.entries.
    for (int time = 0; time < 2; ++time) { // built again it is the same
        const AssembledEntries built = BuildAccountingEntries(kMonth);
        EXPECT_EQ(built.unposted, 0);
        EXPECT_EQ(built.entries, Value("SELECT COUNT(*) FROM vucUcto").ToInt());
    }
    // Credit less debit: an entry 521000/331000 of 100 adds 100 to the balance of 331000, and an
    // entry 331000/342100 of 15 takes 15 away, which leaves 85.
    const auto balance = [](const QString& account) { // of the credit side
        return Amount("(SELECT SUM(CASE WHEN vucUcet2='" + account + "' THEN vucPen ELSE -vucPen END) FROM vucUcto WHERE '" + account
            + "' IN (vucUcet1,vucUcet2))");
    };
    EXPECT_DOUBLE_EQ(balance("331000"),
        Amount("(SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202605 AND (vpa_mdkodId BETWEEN 7200 AND 7299 OR vpa_mdkodId BETWEEN "
               "7901 AND 7904))"));
    for (const char* const account : {"336100", "336200", "342100", "342200", "379100", "379200", "379400"}) {
        // Without this check an account with no entries and no orders would pass the next one, as
        // Amount turns NULL into 0 on both sides.
        EXPECT_GT(balance(account), 0) << account;
        EXPECT_DOUBLE_EQ(balance(account),
            Amount(QStringLiteral("(SELECT SUM(vhpCastka) FROM vhpPriBanka WHERE vhpKOdeslani=1 AND vhpTyp BETWEEN 10 AND 99 AND "
                                  "vhpUcetMD='%1')")
                       .arg(account)))
            << account;
    }
    EXPECT_DOUBLE_EQ(Amount("(SELECT SUM(vucPen) FROM vucUcto WHERE vucPomRad=10)"),
        Amount("(SELECT SUM(vpaPen+ISNULL(vpaPenFiktivni,0)) FROM vpaVyplPaska WHERE vpa_obdId=202605 AND (vpa_mdkodId BETWEEN 1100 AND "
               "1999 OR vpa_mdkodId BETWEEN 3000 AND 4999))"));
    // Every entry is the sum of its lines.
    EXPECT_EQ(
        Rows("SELECT vucId FROM vucUcto WHERE vucPomRad<>150 AND ABS(vucPen-(SELECT SUM(CASE WHEN vpa_mdkodId/10 IN (550,852) THEN "
             "-vpaPen-ISNULL(vpaPenFiktivni,0) ELSE vpaPen+ISNULL(vpaPenFiktivni,0) END) FROM vpaVyplPaska WHERE vpa_vucId=vucId))>0.001"),
        QStringList());
}

// One employment in centre 12, whose lines the tests enter.
struct EntriesTest : DatabaseTest {
    EntriesTest()
    {
        Change("INSERT INTO cisObdobi (obdId,obdStav) VALUES (202605,1)");
        // IDENTITY_INSERT lets the centres have chosen ids. Centre 13 has a hsU of its own, which
        // is booked in place of its number; 14 has a blank one and is booked as 140. Both ended
        // before May 2026.
        Change("DELETE FROM cisStred SET IDENTITY_INSERT cisStred ON INSERT INTO cisStred (hsId,hsCislo,hsU,hsDatumDo) VALUES "
               "(12,'120',NULL,NULL),(13,'130','U13','2020-12-31'),(14,'140',' ','2026-04-30')");
        Change("INSERT INTO zkdaPracPom (kda_obdId,kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaHs_hsId,kdaArchiv) VALUES "
               "(202605,1,9,777,1,12,0)");
        Change("INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkdSkupPrac_cisId) VALUES (202605,1,30)");
        Change("INSERT INTO zsaaProfese (saa_obdId,saaId,saaKateg_cisId) VALUES (202605,4,20)");
    }
    static void Change(const QString& sql) { GetDB().Run(sql); }
    static void Pay(int code, double amount, int centre = 12)
    {
        GetDB().Run("INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpa_hsId,vpa_saaId,vpa_subId,vpaZakazka) "
                    "VALUES (202605,1,9,@code,@amount,@centre,4,50,'Z7')",
            {{"code", code}, {"amount", amount}, {"centre", centre}});
    }
    // Rows that report an unposted line have vucErr_Id set and are left out. Sorting by vucId
    // makes the order in which entries were written part of the expectation.
    static QStringList Entries(const char* columns = "vucPomRad,vucUcet1,vucHS1,vucUcet2,vucHS2,vucPen")
    {
        return Rows(QStringLiteral("SELECT %1 FROM vucUcto WHERE vucErr_Id IS NULL ORDER BY vucId").arg(columns));
    }
};

TEST_F(EntriesTest, ConditionsOfEachKindMoveALine)
{
    Pay(4000, 100);
    Change("INSERT INTO ucPodminky (ucpNazev) VALUES ('x') INSERT INTO ucPodmDef (ucpdNazev) VALUES ('x')");
    // Code 4000 now has two rules: its usual one for entry 10 and this one for entry 20, which is
    // bound to condition 1.
    Change("INSERT INTO ucKodyNauct (uck_ucuId,uck_mdkodId,uck_ucpId) SELECT ucuId,4000,1 FROM ucUctySeznam WHERE ucuPomRad=20");
    // Each value is what the fixture gave the paid line: in turn its centre, category, group,
    // employment and vpa_subId.
    const std::pair<const char*, const char*> kinds[] = {{"ucpHs_ucpdId", "12"}, {"ucpKateg_ucpdId", "20"}, {"ucpSkupPrac_ucpdId", "30"},
        {"ucpkda_ucpdId", "1"}, {"ucpcisloZP_ucpdId", "50"}};
    for (const auto& [column, value] : kinds) {
        Change("UPDATE ucPodminky SET ucpHs_ucpdId=NULL,ucpKateg_ucpdId=NULL,ucpSkupPrac_ucpdId=NULL,ucpkda_ucpdId=NULL,"
               "ucpcisloZP_ucpdId=NULL");
        Change(QStringLiteral("UPDATE ucPodminky SET %1=1").arg(column));
        for (const bool isListed : {true, false})
            for (const bool isMeant : {true, false}) {
                Change(
                    QStringLiteral("UPDATE ucPodmDef SET ucpdPlati=%1,ucpdSeznamId='999,%2'").arg(isMeant).arg(isListed ? value : "998"));
                BuildAccountingEntries(kMonth);
                // ucpdPlati=1 wants the value listed, 0 wants it absent. For centre 12 with
                // ucpdPlati=0, the list '999,998' moves the line to entry 20 and '999,12' leaves
                // it in 10.
                EXPECT_EQ(Entries("vucPomRad").join(','), isListed == isMeant ? "20" : "10") << column << isListed << isMeant;
            }
    }
}

TEST_F(EntriesTest, AllPayReachesTheBooks)
{
    EXPECT_EQ(Rows("SELECT mdkodId FROM mdkodZVP WHERE mdkodId BETWEEN 3000 AND 5299 AND NOT EXISTS (SELECT * FROM ucKodyNauct INNER JOIN "
                   "ucUctySeznam ON ucuId=uck_ucuId WHERE uck_mdkodId=mdkodId AND ucuUcet1_ucaId<>ucuUcet2_ucaId)"),
        QStringList("5280"))
        << "it was entered in the month before";
}

TEST_F(EntriesTest, DamageIsOwedToTheEmployerUnlessAPayeeIsNamed)
{
    // Each amount is twice the one before, so a sum tells which lines are in it: 3000 can only be
    // 200+400+800+1600.
    for (const double amount : {100, 200, 400, 800, 1600}) Pay(7600, amount);
    Change(
        "UPDATE vpaVyplPaska SET vpa_subId=NULL WHERE vpaPen<>200 UPDATE vpaVyplPaska SET vpa_adrId=1 WHERE vpaPen=400 " // by post
        "UPDATE vpaVyplPaska SET vpa_cucId=1 WHERE vpaPen=800 " // to an account of his own
        "UPDATE vpaVyplPaska SET vpa_kdsId=7 WHERE vpaPen=1600 INSERT INTO zkdSrazky (kds_obdId,kdsId,kds_cucId) VALUES (202605,7,1)"); // held back
    BuildAccountingEntries(kMonth);
    // The 200 kept the vpa_subId that Pay gives it. The 100 has lost that and got no other payee,
    // so it alone goes to 335000.
    EXPECT_EQ(Entries("vucUcet2,vucPen"), QStringList({"379100|3000", "335000|100"}));
}

TEST_F(EntriesTest, LinesAreSummedWithTheirSigns)
{
    Change("DELETE FROM ucKodyNauct WHERE uck_mdkodId BETWEEN 7100 AND 7199 OR uck_mdkodId BETWEEN 7900 AND 7999 OR uck_mdkodId=7310");
    for (const auto& [code, amount] : {std::pair(1310, 0.1), {1310, 0.2}, {5501, 300.0}, {8520, 40.0}, {8500, 40.0}, {7100, 5.0},
             {7903, 6.0}, {7310, 7.0}, {5280, 8.0}, {9001, 9.0}})
        Pay(code, amount);
    // The benefit of 1 joins the payslip's 5501 line, which enters with its sign turned:
    // -300+1=-299.
    Change("INSERT INTO rdnBenefity (rdnb_obdId,rdnb_kdoId,rdnb_mdkodId,rdnbPen) VALUES (202605,9,5501,1),(202605,8,5030,2)");
    Change("INSERT INTO vhpPriBanka (vhp_obdId,vhp_mdkodId,vhpCastka) VALUES (202605,8610,4),(202604,8610,99)");
    EXPECT_EQ(BuildAccountingEntries(kMonth).unposted, 2);
    // 0.1+0.2 has to come out as 0,3 without a binary remainder. 8520 enters with its sign turned,
    // so 40-40 leaves entry 120 without an amount. The 99 of April stays out of entry 150.
    EXPECT_EQ(Entries(),
        QStringList({"10|521000|120|331000||0,3", "20|527000||331000||2", "50|331000||342100||-299", "120|524100|120|336100||",
            "150|568000||379400||4"}));
    EXPECT_EQ(
        Rows("SELECT vucErrPrefix,vucErr_mdkodId,vucErrPen,vucErr_hsId,vucErrCisPrac,vucErrKateg_cisId,vucErrSkupPrac_cisId,vucErr_subId "
             "FROM vucUcto WHERE vucErr_Id IS NOT NULL"),
        QStringList({"vpa|7100|5|12|777|20|30|50", "vpa|7310|7|12|777|20|30|50"}));
    // What cancels out has no lines, and equal accounts none either.
    EXPECT_EQ(Rows("SELECT vpa_mdkodId,vucPomRad FROM vpaVyplPaska INNER JOIN vucUcto ON vucId=vpa_vucId ORDER BY vpaId"),
        QStringList({"1310|10", "1310|10", "5501|50"}));
}

TEST_F(EntriesTest, AccountsTellEntriesApart)
{
    for (const int centre : {12, 13, 14, 99}) Pay(1310, 1, centre);
    // Centre 13 ended earlier still and isn't named. Centre 99 has no row in cisStred, and its
    // line is booked with a blank centre.
    EXPECT_EQ(BuildAccountingEntries(kMonth).endedCentres, QStringList("140"));
    EXPECT_EQ(Entries("vucHS1,vucHS2,vucPen"), QStringList({"||1", "120||1", "140||1", "U13||1"}));
    Change("UPDATE ucaSeznam SET ucaHS_hsId=14,ucaKlCisPrac=1 WHERE ucaUcet='521000'");
    Change("UPDATE ucaSeznam SET ucaKlHS=1,ucaKlZakazka=1 WHERE ucaUcet='331000'");
    EXPECT_EQ(BuildAccountingEntries(kMonth).endedCentres, QStringList("140"));
    // The account's own centre 14 overrides the line's on the 521000 side, while 331000 keeps the
    // four centres apart, so there are still four entries.
    EXPECT_EQ(Entries("vucHS1,vucHS2,vucZakazka,vucCisPrac,vucPen"),
        QStringList({"140||Z7|777|1", "140|120|Z7|777|1", "140|140|Z7|777|1", "140|U13|Z7|777|1"}));
    // There is no such centre.
    Change("UPDATE ucaSeznam SET ucaHS_hsId=98,ucaZakazka='P1',ucaKlCisPrac=0 WHERE ucaUcet IN ('521000','331000')");
    // An account's fixed centre and order go before those of the line, even though 331000 still
    // has ucaKlHS=1. With nothing left to tell them apart, the four lines of 1 make one entry of
    // 4.
    BuildAccountingEntries(kMonth);
    EXPECT_EQ(Entries("vucHS1,vucHS2,vucZakazka,vucCisPrac,vucPen"), QStringList("||P1||4"));
}

TEST_F(EntriesTest, FailureLeavesTheOldEntries)
{
    Pay(1310, 100);
    BuildAccountingEntries(kMonth);
    // With vucId and the joined vpaId in it, the list also shows entries that were replaced by
    // equal ones and lines that lost their link.
    const auto all = [] { return Rows("SELECT vucId,vucPen,vpaId FROM vucUcto LEFT JOIN vpaVyplPaska ON vpa_vucId=vucId ORDER BY vucId"); };
    const QStringList before = all();
    Pay(1310, 23);
    // Lets a link be cleared and fails once a line gets a new one, so the build breaks off with
    // its work partly done. CREATE TRIGGER has to be alone in its batch.
    Change("CREATE TRIGGER diskFull ON vpaVyplPaska AFTER UPDATE AS IF EXISTS (SELECT * FROM inserted WHERE vpa_vucId IS NOT NULL) THROW "
           "50000, 'disk full', 1");
    EXPECT_THROW(BuildAccountingEntries(kMonth), Error);
    EXPECT_EQ(all(), before);
    Change("DROP TRIGGER diskFull");
    BuildAccountingEntries(kMonth);
    EXPECT_EQ(Entries("vucPen"), QStringList("123"));
}
