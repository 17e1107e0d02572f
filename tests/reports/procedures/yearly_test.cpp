// The papers of a whole year agree with each other and with what was paid.
#include "../manager/report_test.h"
#include "core/query_rows.h"
#include "exports/payment_orders.h"
#include "reports/manager/tax_office_file.h"

// Makes the papers of a year and holds them against one another, against payslip lines and payment
// orders, and against fixed figures. Make builds a report, for the whole of 2026 unless told
// otherwise, Sum adds up one of its columns, and Paid takes the matching amount from the payslips
// by SQL. The settlement of 2026 is paid in March 2027, so some tests go on to 202703. Changes
// made by SQL reach the reports and queries that come after them, so the order of statements
// within a test matters.
struct YearTest : ReportTest {
    YearTest()
        : ReportTest(payroll::LiveSampleYear)
    {
    }
    // `chosen` replaces the default as a whole: a caller that passes {{"ROK", 2026}} gives no
    // months with it.
    std::unique_ptr<Report> Make(const char* code, const ReportValues& chosen = {{"OBDOBI_OD", 202601}, {"OBDOBI_DO", 202612}})
    {
        return manager.MakeReport({.code = code, .parameters = chosen});
    }
    // Adds up the rows as they stand, so a set that also has rows of totals would be counted
    // twice. A set without rows gives 0.
    static double Sum(const Report& report, const QString& set, const QString& column)
    {
        const DataSet& rows = *report.FindSet(set)->data;
        double sum = 0;
        for (int row = 0; row < rows.RecordCount(); ++row) sum += rows.ValueAt(row, rows.FieldByName(column).Index()).ToDouble();
        return sum;
    }
    // Payslip lines of 2026, on which the condition holds
    static double Paid(const QString& condition)
    {
        // The division is of whole numbers, 202612/100 = 2026. The condition follows an AND, so an
        // OR in it needs brackets. ISNULL turns the sum of no lines into 0.
        return Value("SELECT ISNULL(SUM(vpaPen),0) FROM vpaVyplPaska WHERE vpa_obdId/100=2026 AND " + condition).ToDouble();
    }
};

// Pins the statement's two totals to fixed amounts first and then uses them as the yardstick for
// other papers, so a wrong total can be told from papers that disagree.
TEST_F(YearTest, PapersAgree)
{
    const auto statement = Make("pam8701");
    const double advances = Sum(*statement, "Soucty", "ZalDanSpocit"), bonuses = Sum(*statement, "Soucty", "BonusCelk");
    EXPECT_EQ(advances, 1845557);
    EXPECT_EQ(bonuses, 126363);
    const auto certificates = Make("pam8758");
    double taxes = 0;
    // pam771 is made for a single month, so its year takes twelve reports. Together they must give
    // advances less bonuses, 1845557 - 126363 = 1719194.
    for (int period = 202601; period <= 202612; ++period) taxes += Sum(*Make("pam771", {{"OBDOBI", period}}), "Vstup", "DanCelkem");
    const struct {
        const char *paper, *set, *column;
        // Taken before the batch further down changes the payslips, and so are the papers compared
        // with it. A condition such as vpa_mdkodId/10=711 means codes 7110 to 7119.
        double expected;
    } kSums[] = {{"pam8758", "Dane", "DanZaloha", advances}, {"pam8758", "Dane", "DanBonusVypl", bonuses},
        {"pam8744", "Dane", "vkdDanSraz", Paid("vpa_mdkodId/10=711")},
        {"pam871", "Soucty", "DanSpocit", Paid("vpa_mdkodId/10=711 AND vpa_obdId<202612")}, // each month shows that before
        {"pam876", "Odbory", "PrispRok", Paid("vpa_mdkodId=7750")}, {"pam776", "Odbory", "Prispevek", Paid("vpa_mdkodId=7750")},
        {"pam869", "PenzeCelkem", "PrispFiNakl", Paid("vpa_mdkodId=8102")}, {"pam890", "Mzda", "HrMzdCelk", Paid("vpa_mdkodId<7000")},
        {"pam8985", "DanSouhrn", "DanCelkem", advances - bonuses},
        {"pam892", "ELDP", "VymerZaklad",
            Value("SELECT SUM(vkdZaklSOZ+vkdZaklSozNadMax) FROM vkdMzdList WHERE vkd_obdId/100=2026").ToDouble()}};
    for (const auto& [paper, set, column, expected] : kSums)
        EXPECT_NEAR(Sum(*Make(paper), set, column), expected, 0.01) << paper << ' ' << column;
    EXPECT_EQ(taxes, advances - bonuses);

    const auto settlements = Make("pam8777", {{"ROK", 2026}});
    // The refunds are on codes 5500 to 5509 in March 2027. Paid is bound to 2026 and can't be used
    // for them.
    const double refunds = Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202703 AND vpa_mdkodId/10=550").ToDouble();
    EXPECT_EQ(refunds, 48597);
    EXPECT_EQ(Sum(*settlements, "Osoba", "rdaVyrDane"), refunds);
    // The same amount in two parts, the tax given back and the bonus added.
    EXPECT_EQ(Sum(*settlements, "Osoba", "VracenaDan") + Sum(*settlements, "Osoba", "rdaDoplBonusu"), refunds);

    // June's pay didn't cover an advance; July's pays the rest.
    GetDB().Run(R"(
        INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) SELECT 202606,1002,1002,7200,SUM(vpaPen)+1000
          FROM vpaVyplPaska WHERE vpa_kdoId=1002 AND vpa_obdId=202606 AND vpa_mdkodId/10=790 UNION ALL SELECT 202607,1002,1002,5280,-1000
        UPDATE vpaVyplPaska SET vpa_mdkodId=7990, vpaPen=-1000 WHERE vpa_kdoId=1002 AND vpa_obdId=202606 AND vpa_mdkodId/10=790
        UPDATE vpaVyplPaska SET vpaPen=vpaPen-1000 WHERE vpa_kdoId=1002 AND vpa_obdId=202607 AND vpa_mdkodId/10=790
        UPDATE vkdMzdList SET vkdPrijNezd=ISNULL(vkdPrijNezd,0)-1000, vkdPrevod=-1000 WHERE vkd_kdaId=1002 AND vkd_obdId=202607)");
    const auto sheets = Make("pam8971");
    // Counts deductions and the payout. Had June paid out 20 000, it would now have 21 000 on code
    // 7200 and -1000 on 7990, which this condition leaves out, while July pays 1000 less. So June
    // rises by 1000, July falls by 1000 and the year stays the same.
    const QString takenOrPaid = "(vpa_mdkodId BETWEEN 7200 AND 7899 OR vpa_mdkodId/10=790)";
    EXPECT_NEAR(Sum(*sheets, "VpaVyplataSuma", "Udaj_Celk"), Paid(takenOrPaid), 0.01);
    // June's column alone shows the shift of 1000, which the year's sum above can't.
    EXPECT_NEAR(Sum(*sheets, "VpaVyplataSuma", "Udaj_6"), Paid("vpa_obdId=202606 AND " + takenOrPaid), 0.01);
    const DataSet& lines = *sheets->FindSet("VKD_Souhrn")->data;
    const auto cell = [&](int row, const char* column) { return lines.ValueAt(row, lines.FieldByName(column).Index()); };
    // Counts the rows compared. If no caption matched below, the loop would skip them all and
    // pass.
    int checked = 0;
    for (int row = 0; row < lines.RecordCount(); ++row) {
        if (cell(row, "Pol_Txt").ToText() != "Příjem celkem") continue;
        const QString person = cell(row, "vkd_kdoId").ToText();
        EXPECT_NEAR(cell(row, "Udaj_Celk").ToDouble(), Paid(takenOrPaid + " AND vpa_kdoId=" + person), 0.01) << person.toStdString();
        ++checked;
    }
    EXPECT_GT(checked, 50);
}

// March pays the settlement of the year before: with refunds, and with bonuses that are no income.
TEST_F(YearTest, PapersOfTheSettlementAgreeWithPayslipsAndOrders)
{
    // The orders have to be built first, as `ordered` sums what is in vhpPriBanka.
    for (QueryRows closed("SELECT obdId FROM cisObdobi WHERE obdStav=2"); closed.Next();)
        BuildPaymentOrders({.period = closed.Int("obdId")});
    const auto paid = [](const QString& condition) {
        return Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId BETWEEN 202701 AND 202703 AND " + condition).ToDouble();
    };
    // Not limited to a period: a condition brings its own months where they matter.
    const auto ordered = [](const QString& condition) {
        return Value("SELECT SUM(vhpCastka) FROM vhpPriBanka WHERE " + condition).ToDouble();
    };
    const double refunds = paid("vpa_mdkodId=5500"), bonuses = paid("vpa_mdkodId=5501");
    // In a sample without refunds or bonuses, several comparisons below would pass with zeros.
    EXPECT_TRUE(refunds > 0 && bonuses > 0);
    const ReportValues quarter{{"OBDOBI_OD", 202701}, {"OBDOBI_DO", 202703}}, year{{"OBDOBI_OD", 202601}, {"OBDOBI_DO", 202612}};
    const struct {
        const char* paper;
        // A reference, so `quarter` and `year` have to be declared before the table and outlive
        // it.
        const ReportValues& chosen;
        const char *set, *column;
        // Some columns share an amount between them. With D as the sum of DoplatekDane,
        // PreplatekDane is refunds + bonuses - D and PreplDanePoSleve is D - bonuses, so the two
        // add up to the refunds. For pam871 the orders stop before December, because that paper
        // shows the month before.
        double expected;
    } kSums[] = {
        {"pam8701", quarter, "Soucty", "RokDanPrepl", refunds},
        {"pam8701", quarter, "Soucty", "BonusCelk", bonuses - paid("vpa_mdkodId=7106")},
        {"pam8701", quarter, "Soucty", "BankaPen", ordered("vhp_mdkodId=7100 AND vhp_obdId BETWEEN 202701 AND 202703")},
        {"pam8701", quarter, "Soucty", "RozdilCelk", 0},
        {"pam870", quarter, "Soucty", "preplatek", refunds},
        {"pam870", quarter, "Soucty", "doplbonus", bonuses},
        {"pam870", quarter, "Soucty", "RozdilCelk", 0},
        {"pam871", year, "Soucty", "BankaPen", ordered("vhp_mdkodId=7114 AND vhp_obdId<202612")},
        {"pam871", year, "Soucty", "RozdilCelk", 0},
        {"pam8758", year, "RdaVyrDane", "PreplatekDane", refunds + bonuses - Sum(*Make("pam8758"), "RdaVyrDane", "DoplatekDane")},
        {"pam8758", year, "RdaVyrDane", "rdaDoplBonusu", bonuses},
        {"pam8758", year, "RdaVyrDane", "PreplDanePoSleve", Sum(*Make("pam8758"), "RdaVyrDane", "DoplatekDane") - bonuses},
    };
    for (const auto& [paper, chosen, set, column, expected] : kSums)
        EXPECT_NEAR(Sum(*Make(paper, chosen), set, column), expected, 0.01) << paper << ' ' << column;

    // Somebody whose tax is withheld pays insurance, too.
    GetDB().Run("UPDATE vkdMzdList SET vkdPojistneSr=300 WHERE vkd_kdaId=1056 AND vkd_obdId=202702 INSERT INTO vpaVyplPaska "
                "(vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) VALUES (202702,1056,1056,7010,300)");
    // Made after the change above, so that the new line of 300 is in the certificate as well as in
    // the query below.
    const auto certificate = Make("pam754", {{"OBDOBI", 202703}});
    const DataSet& people = *certificate->FindSet("SSP")->data;
    const auto cell = [&](int row, const char* column) { return people.ValueAt(row, people.FieldByName(column).Index()); };
    for (int row = 0; row < people.RecordCount(); ++row) {
        const QString person = cell(row, "kdoId").ToText();
        // Codes below 7000 less those from 7000 to 7199. The bonuses 5501 and 7106 are left out,
        // while the refund 5500 stays in. For 1056 the new line on 7010 lowers the result by 300.
        const double net =
            Value("SELECT SUM(CASE WHEN vpa_mdkodId<7000 THEN vpaPen ELSE -vpaPen END) FROM vpaVyplPaska WHERE vpa_obdId BETWEEN "
                  "202701 AND 202703 AND vpa_mdkodId BETWEEN 1100 AND 7199 AND vpa_mdkodId NOT IN (5501,7106) AND vpa_kdoId="
                + person)
                .ToDouble();
        EXPECT_NEAR(cell(row, "PrijemVcDavky").ToDouble(), net, 0.01) << person.toStdString();
        EXPECT_NEAR(cell(row, "M_Celkem").ToDouble(), net, 0.01) << person.toStdString();
    }
    // Without people the loop would have had nothing to compare and passed.
    EXPECT_GT(people.RecordCount(), 50);
}

TEST_F(YearTest, TheOfficesFileHasTheStatementsFigures)
{
    // Only the last month is given, yet the file has to cover January to December.
    const auto statement = manager.MakeReport({.code = "pam8701", .parameters = {{"OBDOBI_DO", 202612}}, .output = "Export"});
    // Latin-1 makes one character of one byte whatever the encoding, which is enough because the
    // parts looked for are ASCII.
    const QString file = QString::fromLatin1(WriteEpoXml(*statement).content);
    // The first two amounts are those pinned in PapersAgree, and the third is their difference. A
    // part with two attributes matches only in this order and with one blank between them.
    for (const char* const part : {"kc_dpzii01=\"1845557\"", "kc_dpzii03a=\"126363\"", "kc_dpzii08=\"1719194\"",
             "zdobd_od=\"1.1.2026\" zdobd_do=\"31.12.2026\"", "<VetaB c_obce_zuj=\"599998\"", "h_k_stat=\"SK\""})
        EXPECT_TRUE(file.contains(part)) << part << '\n' << file.toStdString();
    const auto older = manager.MakeReport({.code = "pam870", .parameters = {{"OBDOBI_DO", 202612}}, .output = "Export"});
    EXPECT_EQ(Values(*older, "Priloha1", "adrKodZUJ"), "599998");
    GetDB().Run("UPDATE cisObdobi SET obdUzavMesDo=NULL WHERE obdId=202601"); // the month before a new company's first one
    // The report has to be made anew, as the update moves the start of its period from January to
    // February.
    const auto ofNewCompany = manager.MakeReport({.code = "pam8701", .parameters = {{"OBDOBI_DO", 202612}}, .output = "Export"});
    EXPECT_TRUE(WriteEpoXml(*ofNewCompany).content.contains("zdobd_od=\"1.2.2026\""));
}

// Here the choice of people or of a settlement comes from the screen on which a report is started,
// not from its parameters.
TEST_F(YearTest, StartedOnPeopleAndSettlements)
{
    struct Screen final : ReportCaller {
        ReportValues record;
        QString FormClass() const override { return "TfrmOsobaViewer"; }
        // Gives the first value recorded under the name, and an empty Variant for a name that
        // isn't in the record.
        Variant Value(const QString& name) const override
        {
            for (const auto& [known, value] : record)
                if (known == name) return value;
            return {};
        }
    } screen;
    // The filter is one text with the keys separated by commas. The two numbers expected below
    // show that nobody else got in.
    screen.record = {{":FILTER", "1001,1059"}};
    const auto certificates = manager.MakeReport({.code = "pam8758"}, {.caller = &screen});
    EXPECT_EQ(Values(*certificates, "PracPomer", "CisPrac"), "1001 1059");
    EXPECT_EQ(Values(*certificates, "PracPomer", "DanZaloha"), "307157 23795");
    for (const char* const code : {"pam8758", "pam8744", "pam876"}) { // for somebody who leaves during the year
        // The people still come from the screen, but the period given as a parameter is the one
        // printed.
        const auto chosen =
            manager.MakeReport({.code = code, .parameters = {{"OBDOBI_OD", 202701}, {"OBDOBI_DO", 202703}}}, {.caller = &screen});
        EXPECT_EQ(Values(*chosen, "Sestava", "ObdobiPopis"), "Období: 1 / 2027 - 3 / 2027") << code;
    }
    // Replaces the record, so the filter is gone. A settlement is named by person and year.
    screen.record = {{"rda_kdoId", 1006}, {"rda_rokId", 2026}};
    const auto settlement = manager.MakeReport({.code = "pam8777"}, {.caller = &screen});
    EXPECT_EQ(Values(*settlement, "Osoba", "rdaVyrDane"), "22472");
}

TEST_F(YearTest, Figures)
{
    // 201512 is among these months, so the 0 that pam871 shows for January 2016 isn't for want of
    // a month before it. January 2026 does show 202512.
    for (const int period : {200712, 201312, 201401, 201512, 201601, 201602, 201706, 201712, 201806, 201812, 202512}) MakeMonth(period);
    // Amounts behind the cases: for 1011, 60 000 + 4000 less the 10 000 above the limit leaves 54
    // 000, and vkdPripDan is those 10 000 plus the gift of 700. For 1020, 250 375 - 24 000 = 226
    // 375, shown in whole hundreds as 226300. For 1002 in 2007, 100 + 500 = 600, of which 3
    // percent of 10 000, 300, is in PrispFiNakl and the rest in PrispFiZisk. The contract of 1002
    // was delivered on the last day of 2023, the others on the first day of 2024, right at the
    // border.
    GetDB().Run(R"(
        UPDATE vkdMzdList SET vkdPrijDanSraz=1000 WHERE vkd_kdaId=1020 AND vkd_obdId IN (202512,202603,202605)
        DELETE FROM vzdDetiZvyhod WHERE vzd_kddId=3 AND vzd_obdId<202607
        UPDATE vkdMzdList SET vkdDatVZPV='2000-01-01', vkdDatKonPV=CASE vkd_kdaId WHEN 1020 THEN DATEFROMPARTS(vkd_obdId/100,8,31) END WHERE vkd_obdId/100 IN (2017,2018)
        UPDATE rdaRokVyrDan SET rdaPrijCelk=250375, rdaOdpDary=24000, rdaDanZaklad=0 WHERE rda_kdoId=1020 AND rdaTyp=0
        UPDATE zkdSrazky SET kdsDatDoruc=CASE kds_kdoId WHEN 1002 THEN '2023-12-31' ELSE '2024-01-01' END WHERE kds_mdkodId/10=810
        UPDATE vkdMzdList SET vkdDanSr4=100, vkdPenZdanSr4=700, vkdZaklSraz4=700, vkdPojistne=300 WHERE vkd_kdaId=1056 AND vkd_obdId=202606
        UPDATE vkdMzdList SET vkdZvSOZ=2, vkdDuchSpor=100 WHERE vkd_kdoId=1011 AND vkd_obdId IN (201312,201401)
        INSERT INTO mzdParams (par_tpId,parPlatiOd,parPlatiDo,parValNum) VALUES (50,'2007-01-01','2007-12-31',3)
        UPDATE vkdMzdList SET vkdZaklSOZ=10000 WHERE vkd_kdoId=1002 AND vkd_obdId=200712
        DELETE FROM vpaVyplPaska WHERE vpa_kdoId=1002 AND vpa_obdId=200712
        INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) VALUES (200712,1002,1002,8101,100),(200712,1002,1002,8102,500),
          (202606,1011,1011,8132,60000),(202606,1011,1011,8109,4000),(202606,1011,1011,8013,700),
          (202606,1026,1026,5020,900),(202606,1011,1011,5280,-1000),(202607,1011,1011,5280,-1000)
        UPDATE vkdMzdList SET vkdPrijNezd=ISNULL(vkdPrijNezd,0)+900 WHERE vkd_kdaId=1026 AND vkd_obdId=202606
        UPDATE vkdMzdList SET vkdPripDan=10700 WHERE vkd_kdaId=1011 AND vkd_obdId=202606)");
    const auto months = [](int from, int to) { return ReportValues{{"OBDOBI_OD", from}, {"OBDOBI_DO", to}}; };
    // `overNewYear` has thirteen months. Cases with both ranges show whether a paper takes
    // December 2025 in: pam8751 does, 2082557 + 165000 = 2247557, while pam8741 gives the same for
    // either.
    const ReportValues year = months(202601, 202612), overNewYear = months(202512, 202612);
    // The counts of pam8701 for June differ by one person: 1020 ends on 31 August, so he is
    // missing in 2017, where the year's last day decides, and is there in 2018.
    const struct {
        const char* code;
        // Held by value, because many cases make their months in place.
        ReportValues chosen;
        // Some values have a digit for each month. Child 3 has no rows before July, so KlZvyhod2
        // starts with six ones, PoradiM6 is 0 and PoradiM7 is 2.
        const char *set, *keys, *column, *value;
    } kCases[] = {
        {"pam8741", year, "Dane", "vkd_kdoId=1020", "KlMesic", "10100"},
        {"pam8741", overNewYear, "Dane", "vkd_kdoId=1020", "KlMesic", "10100"}, // a certificate is about one year
        {"pam8741", overNewYear, "Dane", "vkd_kdoId=1020", "RokVyplacDo", "2027"},
        {"pam875", overNewYear, "Dane", "vkd_kdoId=1001", "PrijmyZdan2", "0"},
        {"pam8751", overNewYear, "Dane", "vkd_kdoId=1001", "PrijmyZdan2", "165000"},
        {"pam8751", overNewYear, "Dane", "vkd_kdoId=1001", "DilZaklDan", "2247557"},
        {"pam8751", year, "Dane", "vkd_kdoId=1001", "DilZaklDan", "2082557"},
        {"pam8751", months(202604, 202612), "Dane", "vkd_kdoId=1001", "DilZaklDan", "2082557"}, // the whole year in any case
        {"pam8744", year, "Dane", "vkd_kdoId=1056", "vkdDanSraz", "5840"}, // without what was taxed at a flat rate
        {"pam8744", year, "Dane", "vkd_kdoId=1056", "vkdPrijDanSraz", "38900"},
        {"pam8744", year, "Dane", "vkd_kdoId=1056", "vkdZaklSraz", "38900"},
        {"pam8758", year, "Dane", "vkd_kdoId=1056", "Pojistne", "0"}, // what is taxed by withholding isn't on this one
        {"pam8758", months(202601, 202606), "Dane", "vkd_kdoId=1001", "PrijmyZdan", "1089340"},
        {"pam8758", months(202601, 202606), "Dane", "vkd_kdoId=1001", "KlMesic", "111111"},
        {"pam8758", months(202601, 202606), "RdaVyrDane", "rda_kdoId=1006", "rdaVyrDane", "no row"},
        {"pam8758", year, "ZdanDeti", "kddId=3", "KlZvyhod2", "111111000000"},
        {"pam8758", year, "ZdanDeti", "kddId=3", "PoradiM7", "2"},
        {"pam8758", year, "ZdanDeti", "kddId=3", "PoradiM6", "0"},
        {"pam8758", year, "VpaPrispZP", "vpa_kdoId=1002", "sumPrispPenze_A", "no row"}, // a contract of 2023
        {"pam8758", year, "VpaPrispZP", "vpa_kdoId=1005", "sumPrispPenze_A", "9600"},
        {"pam8758", year, "VpaPrispZP", "vpa_kdoId=1011", "sumVpaPenPrispZP",
            "54000"}, // 10 000 are above the limit, those for long-term care first; 700 are a gift
        {"pam872", year, "Prehled", "kdoId=1026", "PrijCelk", "430353"}, // without what travelling has cost
        {"pam8992", year, "VpaNePoj", "vpa_kdaId=1011;mdkodKod=5280", "NePenSoz", "0"}, // a debt that was carried over twice is no sum
        {"pam8701", months(201701, 201712), "Vyuctovani", "mesId=6", "Pocet", "56"}, // all on the year's last day
        {"pam8701", months(201801, 201812), "Vyuctovani", "mesId=6", "Pocet", "57"},
        {"pam871", months(201601, 201612), "Vyuctovani", "mesId=1", "obdId", "0"},
        {"pam871", months(201601, 201612), "Vyuctovani", "mesId=2", "obdId", "201601"},
        {"pam871", year, "Vyuctovani", "mesId=1", "obdId", "202512"},
        {"pam8777", {{"ROK", 2026}}, "Dane", "rda_kdoId=1020", "DanZaklad", "226300"},
        {"pam869", months(200712, 200712), "PenzeSumaId", "ID=1002", "PrispFiNakl", "300"},
        {"pam869", months(200712, 200712), "PenzeSumaId", "ID=1002", "PrispFiZisk", "300"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(Found(c.code, c.chosen, c.set, c.keys, c.column), c.value) << c.code << ' ' << c.keys << ' ' << c.column;
    // Person 1011 has 100 on each of two sheets. The month of 2013 shows them added up in one row,
    // the month of 2014 as two rows.
    EXPECT_EQ(Values(*Make("pam772", {{"OBDOBI", 201312}}), "Rozpis", "vkdDuchSpor"), "200");
    EXPECT_EQ(Values(*Make("pam772", {{"OBDOBI", 201401}}), "Rozpis", "vkdDuchSpor"), "100 100");
    EXPECT_EQ(Values(*Make("pam873", months(201301, 201312)), "Rozpis", "E12"), "A");
    // Ten reports in four old months. No figures are compared: it is enough that they can be made
    // and laid out in pages. The month is passed under two names, so that a report finds it under
    // either.
    for (const char* const code :
        {"pam8701", "pam872", "pam8744", "pam8758", "pam8971", "pam8985", "pam8992", "pam892", "pam768", "pam879"})
        for (const int period : {200712, 201312, 201512, 201712})
            EXPECT_NO_THROW(
                manager.MakeReport({.code = code, .parameters = {{"OBDOBI", period}, {"OBDOBI_DO", period}}, .output = "Export"})->Pages())
                << code << ' ' << period;
}

// Covers both kinds of record: pam892 works them out, while pam8931A4 prints what is stored in
// relDP and relPrubehPoj.
TEST_F(YearTest, PensionRecords)
{
    const auto computed = Make("pam892");
    const DataSet& lines = *computed->FindSet("ELDP")->data;
    QStringList found;
    // The cells of 1059 are strung together, so four values in the result also mean that he has a
    // single row.
    for (int row = 0; row < lines.RecordCount(); ++row)
        if (lines.ValueAt(row, lines.FieldByName("kdaId").Index()).ToInt() == 1059)
            for (const char* const column : {"TypEL", "Kod", "KdDny", "VymerZaklad"})
                found.append(lines.ValueAt(row, lines.FieldByName(column).Index()).ToText());
    EXPECT_EQ(found.join(' '), "02 1++ 135 146068");

    // The seven rows get the amounts 1 to 7, so a sum tells which rows went into it.
    GetDB().Run(R"(
        INSERT INTO relDP (rel_kdoId,rel_kdaId,relZaRok,rel_obdId,relTyp,relPrijmeni,relJmeno) VALUES (1059,1059,2026,202612,'02','Švestkář','Marek')
        INSERT INTO relPrubehPoj (relp_relId,relpKod1,relpKod2,relpKod3,relpVymerZaklad) SELECT relId,'1','+','+',mesId FROM relDP CROSS JOIN cisMesic WHERE mesId<=7)");
    const auto stored = Make("pam8931A4");
    // The rows are taken in threes: 1+2+3 = 6, 4+5+6 = 15, and 7 is left alone.
    EXPECT_EQ(Values(*stored, "RELDP", "relpVymerZaklad_C"), "6 15 7");
    // The code of the second row in each three. The last three has just one row, hence the empty
    // entry after the closing blank.
    EXPECT_EQ(Values(*stored, "RELDP", "relpKod_2"), "1++ 1++ ");
    EXPECT_EQ(Values(*stored, "Prubeh", "Zaklad"), "1 2 3 4 5 6 7");
    EXPECT_EQ(Values(*stored, "Listy", "relId"), "1"); // one paper
}

// Two plants have people with the same keys.
TEST_F(YearTest, OfPlants)
{
    // Both plants get the same people, but the lines of March 2027 are booked in January for plant
    // 1 and stay in March for plant 2. The keys are shifted by a multiple of the plant's, so that
    // the copies don't collide.
    GetDB().Run(R"(
        INSERT INTO GSeznamZZ (gzzCislo,gzzNazev) VALUES ('1','Brno'),('2','Praha')
        SELECT gzzId, V.*, kdoId, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdoInternalName, kdoRodCislo, kdoDatNar, kdoPohlavi, kdaPrimarniPP, adrKodZUJ
          INTO #sheets FROM vkdMzdList V JOIN zkdOsoba ON kdo_obdId=vkd_obdId AND kdoId=vkd_kdoId JOIN zkdaPracPom ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId CROSS JOIN GSeznamZZ
          LEFT JOIN cisAdresy ON adrId=kdaPracoviste_adrId WHERE vkd_obdId>202700
        UPDATE #sheets SET vkdId=vkdId+100000*gzzId
        INSERT INTO GvkdMzdList SELECT * FROM #sheets
        INSERT INTO GvpaVyplPaska (vpaId,vpa_gzzId,vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen)
          SELECT vpaId+1000000*gzzId, gzzId, CASE gzzCislo WHEN '1' THEN 202701 ELSE 202703 END, vpa_kdaId, vpa_kdoId, vpa_mdkodId, vpaPen
          FROM vpaVyplPaska CROSS JOIN GSeznamZZ WHERE vpa_obdId=202703)");
    const ReportValues months{{"OBDOBI_OD", 202701}, {"OBDOBI_DO", 202703}};
    const auto one = Make("pam8701", months), both = Make("pam58701", months);
    // Twice as many, because equal keys in two plants are still different people.
    EXPECT_EQ(Sum(*both, "Vyuctovani", "Pocet"), 2 * Sum(*one, "Vyuctovani", "Pocet"));
    // January, February and March in turn: the amount of plant 1, nothing, and that of plant 2.
    EXPECT_EQ(Values(*both, "Vyuctovani", "RokDanPrepl"), "35755 0 35755"); // not all in the month in which one plant paid first
    EXPECT_EQ(Sum(*Make("pam5871", months), "Soucty", "DanPen"), 720);
}

// Who has a second employment elsewhere: his sheet tells a clerk of this centre only about the first one.
TEST_F(YearTest, NothingOfAnotherCentresEmployment)
{
    // Moves the employment in both tables, the one kept by month and the one without months. A
    // report that reads a table left as it was would still find the old centre.
    GetDB().Run("UPDATE zkdaPracPom SET kdaHs_hsId=(SELECT hsId FROM cisStred WHERE hsCislo='100') WHERE kdaId=1061 UPDATE kdaPracPom SET "
                "kdaHs_hsId=(SELECT hsId FROM cisStred WHERE hsCislo='100') WHERE kdaId=1061");
    SeeOnlyCentre("500");
    for (const auto& [code, set, column] :
        {std::tuple("pam8971", "PracPomery", "kdaId"), {"pam8971", "VKD_Obecne", "vkd_kdaId"}, {"pam8971", "VpaSrazky", "vpa_kdaId"},
            {"pam8971", "VPA", "vpa_kdaId"}, {"pam8985", "DanDetail", "vkd_kdaId"}, {"pam8992", "List", "kdaId"}}) {
        // Split into whole keys, so that 1061 isn't found inside a longer number.
        const QStringList seen = Values(*Make(code), set, column).split(' ');
        EXPECT_FALSE(seen.contains("1061")) << code << ' ' << set;
        // A set without rows would lack 1061 as well, so 1050 has to be there. VpaSrazky is
        // excepted from that.
        EXPECT_TRUE(seen.contains("1050") || QString(set) == "VpaSrazky") << code << ' ' << set;
    }
}
