// Papers about insurance: they agree with each other and with what is paid to the offices; single figures were worked out by hand.
#include "../manager/report_test.h"
#include "exports/payment_orders.h"

struct InsuranceTest : ReportTest {
    using ReportTest::ReportTest;

    std::unique_ptr<Report> Make(const char* code, const ReportValues& chosen)
    {
        return manager.MakeReport({.code = code, .parameters = chosen});
    }
    static double Sum(const Report& report, const char* set, const char* column)
    {
        const DataSet& rows = *report.FindSet(set)->data;
        double sum = 0;
        for (int row = 0; row < rows.RecordCount(); ++row) sum += rows.ValueAt(row, rows.FieldByName(column).Index()).ToDouble();
        return sum;
    }
    // The cells of each row, joined by blanks
    static QStringList Lines(const Report& report, const char* set, const QStringList& columns)
    {
        const DataSet& rows = *report.FindSet(set)->data;
        QStringList lines;
        for (int row = 0; row < rows.RecordCount(); ++row) {
            QStringList cells;
            for (const QString& column : columns) cells.append(rows.ValueAt(row, rows.FieldByName(column).Index()).ToText());
            lines.append(cells.join(' '));
        }
        return lines;
    }
    static void AddLine(int period, int employment, int code, double amount, const char* note = nullptr)
    {
        GetDB().Run("INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpaNote) SELECT "
                    "@period,kdaId,kda_kdoId,@code,@amount,@note FROM kdaPracPom WHERE kdaCisPrac=@employment",
            {{"period", period}, {"employment", employment}, {"code", code}, {"amount", amount},
                {"note", note ? Variant(note) : Variant()}});
    }
};

struct InsuranceYearTest : InsuranceTest {
    InsuranceYearTest()
        : InsuranceTest(payroll::LiveSampleYear)
    {
    }
};

TEST_F(InsuranceYearTest, SheetsAgreeWithThePaymentOrders)
{
    // Oharková leaves the insurer 111 in July.
    GetDB().Run(R"(
        UPDATE vkdMzdList SET vkdCisloZp_subId=subId, vkdCisloZp=subPojKod FROM vkdMzdList JOIN cisSubject ON subPojKod='205' WHERE vkd_kdaId=1004 AND vkd_obdId BETWEEN 202607 AND 202612
        UPDATE vpaVyplPaska SET vpa_subId=subId FROM vpaVyplPaska JOIN cisSubject ON subPojKod='205' WHERE vpa_kdaId=1004 AND vpa_obdId BETWEEN 202607 AND 202612 AND vpa_mdkodId IN (7010,8510))");
    const auto insurers = [](int from, int to) {
        return Rows(QStringLiteral(
            "SELECT subPojKod+' '+CONVERT(varchar(20),SUM(vhpCastka)) FROM vhpPriBanka JOIN cisSubject ON subId=vhp_subId WHERE "
            "vhpTyp=10 AND vhp_mdkodId=7010 AND vhp_obdId BETWEEN %1 AND %2 GROUP BY subPojKod ORDER BY subPojKod")
                        .arg(from)
                        .arg(to));
    };
    for (const int period : {202601, 202605, 202606, 202607, 202608, 202612}) {
        SCOPED_TRACE(period);
        BuildPaymentOrders({.period = period});
        const ReportValues month{{"OBDOBI", period}};
        const double office =
            Value("SELECT SUM(vhpCastka) FROM vhpPriBanka WHERE vhpTyp=10 AND vhp_mdkodId=7000 AND vhp_obdId=" + QString::number(period))
                .ToDouble();
        const double discount = Sum(*Make("pam7583", month), "Prehled", "Sleva");
        EXPECT_GT(discount, 0);
        EXPECT_EQ(Sum(*Make("pam755", month), "PojistneSub", "PojistneCelkem"), office);
        EXPECT_EQ(Sum(*Make("pam761", month), "SozOrg", "CelkemSOZ"), office + discount);
        EXPECT_EQ(Sum(*Make("pam7646", month), "PrehledDavek", "RozdilPojSleva"), office);
        EXPECT_EQ(Sum(*Make("pam751", {{"OBDOBI_OD", period}, {"OBDOBI_DO", period}}), "Souhrn", "RozdilPojNahr"), office);
        EXPECT_EQ(Lines(*Make("pam765", month), "ZdrPoj", {"vkdCisloZP", "Pojistne"}), insurers(period, period));
        EXPECT_EQ(Lines(*Make("pam756", {{"OBDOBI_OD", period}, {"OBDOBI_DO", period}}), "PojistneSub", {"CisloZP", "PojistneCelkem"}),
            insurers(period, period));
    }
    const auto range = Make("pam756", {{"OBDOBI_OD", 202606}, {"OBDOBI_DO", 202608}});
    EXPECT_EQ(Lines(*range, "PojistneSub", {"CisloZP", "PojistneCelkem"}), insurers(202606, 202608));
    QStringList hers;
    for (const QString& line : Lines(*range, "Pojistne", {"CisPrac", "CisloZP"}))
        if (line.startsWith("1004")) hers.append(line);
    EXPECT_EQ(hers, QStringList({"1004 111", "1004 205"}));
}

TEST_F(InsuranceYearTest, FiguresOfMay)
{
    const ReportValues may{{"OBDOBI", 202605}}, fromMay{{"OBDOBI_OD", 202605}, {"OBDOBI_DO", 202605}};
    EXPECT_EQ(Sum(*Make("pam755", may), "Pojistne", "PojistneCelkem"), 664357);
    EXPECT_EQ(Sum(*Make("pam7646", may), "PrehledDavek", "FirmaPoj"), 519056);
    EXPECT_EQ(Sum(*Make("pam7583", may), "Prehled", "Sleva"), 2197);
    EXPECT_EQ(Sum(*Make("pam756", fromMay), "PojistneSub", "PojistneCelkem"), 283341);
    EXPECT_EQ(Sum(*Make("pam751", fromMay), "DavkyNP", "PenCelkem"), 27718);
    for (const auto& [column, value] : {std::pair("M1_Prijem", "161472"), {"M2_Prijem", "122232"}, {"M3_Prijem", "148392"}})
        EXPECT_EQ(Found("pam7542", {{"OBDOBI_DO", 202605}}, "SSP", "CisPrac=1001", column), value);
    EXPECT_EQ(Values(*Make("pam759", may), "PodpurciDoba", "CisPrac"), "");
    EXPECT_EQ(Lines(*Make("pam759", {{"OBDOBI", 202612}}), "PodpurciDoba", {"CisPrac", "KdNemoci", "DatKoncePodpDoby"}),
        QStringList({"1040 235 10.05.2027"}));
}

TEST_F(InsuranceYearTest, ClaimsOnPaper)
{
    // He worked three hours on his first day. Unpaid leave of March was taken back in April.
    GetDB().Run(R"(
        UPDATE vpnDavkyNP SET vpnCSSZHod1Den=3, vpnCSSZPd1Den=8 WHERE vpnCisDokl=2605001 AND vpnZV=4
        UPDATE vkpPodklPrum SET vkpKdVylouc=CASE vkp_obdId WHEN 202603 THEN 4 ELSE -3 END WHERE vkp_kdaId=1040 AND vkp_obdId IN (202603,202604))");
    const ReportValues may{{"OBDOBI", 202605}};
    EXPECT_EQ(Found("pam752", may, "CSSZ", "kdaCisPrac=1040", "FirstWorked"), "3");
    QStringList his;
    for (const QString& line : Lines(*Make("pam752", may), "PodklPrum", {"vkp_kdaId", "vkp_obdId", "Vylouceno"}))
        if (line.startsWith("1040 2026")) his.append(line);
    EXPECT_EQ(his.mid(2), QStringList({"1040 202603 1", "1040 202604 0"}));
}

TEST_F(InsuranceTest, Figures)
{
    for (const int period : {200812, 201411, 201412, 201601, 202412, 202501, 202507, 202508, 202509, 202510, 202511, 202512})
        MakeMonth(period);
    GetDB().Run(R"(
        UPDATE vpaVyplPaska SET vpaPenSozNadMax=5000 WHERE vpa_obdId=202604 AND vpa_kdaId=1001 AND vpa_mdkodId=1317
        UPDATE vpaVyplPaska SET vpaPenRuc=25 WHERE vpa_obdId=202604 AND vpa_kdaId=1001 AND vpa_mdkodId=7010
        UPDATE vkdMzdList SET vkdZaklVzpV=100, vkdZaklVzpA=50 WHERE vkd_obdId=202604 AND vkd_kdaId=1001
        UPDATE vkdMzdList SET vkdRiziko=2 WHERE vkd_obdId IN (202412,202604) AND vkd_kdaId=1002

        UPDATE mzdParams SET parValNum=25 WHERE par_tpId=28
        UPDATE zkdaPracPom SET kdaStatDotace=1 WHERE kda_obdId=202604 AND kdaId IN (1003,1004,1006)
        UPDATE vkdMzdList SET vkdZaklSoz=CASE vkd_kdaId WHEN 1003 THEN 150 ELSE 10001 END WHERE vkd_obdId=202604 AND vkd_kdaId IN (1003,1004)

        UPDATE zkdaPracPom SET kdaDatKonPV=CASE kdaId WHEN 1005 THEN '2026-04-20' WHEN 1009 THEN '2026-04-30' ELSE '2026-03-15' END WHERE kda_obdId=202604 AND kdaId IN (1005,1009,1010)
        UPDATE vkdMzdList SET vkdPPVdruh=2, vkdZaklSoz=0, vkdKdDZ=0 WHERE vkd_obdId=202604 AND vkd_kdaId=1012
        UPDATE vpaVyplPaska SET vpaSoz=0 WHERE vpa_obdId=202604 AND vpa_kdaId=1012
        UPDATE vpaVyplPaska SET vpaSoz=1, vpaPen=2000 WHERE vpa_obdId=202604 AND vpa_kdaId=1012 AND vpa_mdkodId=1010
        UPDATE zkdaPracPom SET kdaDatVznikPoj='2026-05-01' WHERE kda_obdId=202604 AND kdaId=1013

        UPDATE vpaVyplPaska SET vpaPocet=CASE vpa_kdaId WHEN 1001 THEN 12.5 ELSE 0 END WHERE vpa_obdId=201601 AND vpa_mdkodId=9700
        UPDATE vpnDavkyNP SET vpnPenZadrzeno=100, vpnPraceVeDnech='27.04.2026;28.04.2026;', vpnKdOdprac=2 WHERE vpn_obdId=202604

        UPDATE vkdMzdList SET vkdZaklSoz=20000+(vkd_obdId-202602)*2000 WHERE vkd_obdId BETWEEN 202602 AND 202604 AND vkd_kdaId=1014
        UPDATE vpaVyplPaska SET vpaPen=30000 WHERE vpa_obdId=202604 AND vpa_kdaId=1004 AND vpa_mdkodId=1317
        UPDATE vkdMzdList SET vkdPdOdprac=20, vkdPdSkut=11.5 WHERE vkd_obdId=202604 AND vkd_kdaId=1004)");
    AddLine(201411, 1001, 8520, 500);
    AddLine(202604, 1001, 8010, 300);
    GetDB().Run("UPDATE vpaVyplPaska SET vpaSoz=1, vpaAnoSoz=1, vpaVzp=1, vpaAnoVzp=1 WHERE vpa_obdId=202604 AND vpa_mdkodId=8010");
    AddLine(202604, 1002, 7820, 450);
    const ReportValues april{{"OBDOBI", 202604}}, aprilOnly{{"OBDOBI_OD", 202604}, {"OBDOBI_DO", 202604}};
    struct {
        const char* code;
        ReportValues chosen;
        const char *set, *key, *column, *value;
    } const kCases[] = {
        // Above the yearly maximum; what is taxed and insured besides (8010) isn't paid out
        {"pam755", april, "Pojistne", "CisPrac=1001", "ZapocPrijem", "160000"},
        {"pam755", april, "Pojistne", "CisPrac=1001", "NezapocPrijem", "5000"},
        {"pam755", april, "PojistneSub", "CisStred=200", "ObdobiRok", "2026"}, // not the sum of its people's years
        // Groups of risk: until 2024 those without
        {"pam755", {{"OBDOBI", 202412}}, "Sestava", "", "ParamS_1", ""},
        {"pam755", {{"OBDOBI", 202412}}, "Pojistne", "CisPrac=1001", "Pojistne", "11715"},
        {"pam755", {{"OBDOBI", 202412}}, "Pojistne", "CisPrac=1002", "Pojistne", "no row"},
        {"pam755", {{"OBDOBI", 202501}, {"P165", "000"}}, "Sestava", "", "ParamS_1", "Vybraná zaměstnání: !!! NEVYBRÁNO !!!"},
        {"pam755", {{"OBDOBI", 202501}, {"P165", "000"}}, "Pojistne", "", "CisPrac", "no row"},
        {"pam755", {{"OBDOBI", 202604}, {"P165", "100"}}, "Sestava", "", "ParamS_1", "Vybraná zaměstnání: Bez rizika"},
        {"pam755", {{"OBDOBI", 202604}, {"P165", "100"}}, "Pojistne", "CisPrac=1002", "CisPrac", "no row"},
        {"pam755", {{"OBDOBI", 202604}, {"P165", "010"}}, "Pojistne", "", "CisPrac", "1002"},
        {"pam7552", april, "Pojistne", "CisPrac=1002", "CisPrac", "no row"},
        // 25 of the employee's 7 425 were typed.
        {"pam756", aprilOnly, "Pojistne", "CisPrac=1001", "ZapocPrijem", "165000"},
        {"pam756", aprilOnly, "Pojistne", "CisPrac=1001", "Pojistne", "7400"},
        {"pam756", aprilOnly, "Pojistne", "CisPrac=1001", "PojistneOprava", "25"},
        {"pam756", aprilOnly, "Pojistne", "CisPrac=1001", "PojistneCelkem", "22275"},
        {"pam756", aprilOnly, "Pojistne", "CisPrac=1001", "VolnoAbsence", "150"},
        {"pam757", april, "Podklady", "kdaCisPrac=1003", "Pojistne", "51"}, // 34 per cent of 150
        {"pam757", april, "Podklady", "kdaCisPrac=1004", "Pojistne", "3401"},
        {"pam757", april, "Podklady", "kdaCisPrac=1006", "Pojistne", "no row"}, // no base
        // Days behind an employment's end
        {"pam761", april, "ZamPoj", "kdaId=1005", "OmluvAbs", "10"}, {"pam761", april, "ZamPoj", "kdaId=1009", "OmluvAbs", "0"},
        {"pam761", april, "ZamPoj", "kdaId=1010", "OmluvAbs", "30"}, {"pam761", april, "ZamPoj", "kdaId=1010", "Razeni", "1"},
        {"pam761", april, "ZamNePoj", "kdaId=1012", "VymerZaklad", "2000"},
        {"pam761", april, "ZamPoj", "kdaId=1013", "VymerZaklad", "no row"},
        // Of compensations for sickness the employer took off a half, in some years
        {"pam7646", {{"OBDOBI", 200812}}, "PrehledDavek", "KodSazby=1", "UhrnNahrad", "3906"},
        {"pam7646", {{"OBDOBI", 201411}}, "PrehledDavek", "KodSazby=2", "UhrnNahrad", "3906"},
        {"pam7646", {{"OBDOBI", 201411}}, "PrehledDavek", "KodSazby=2", "UhrnNahradSniz", "500"},
        {"pam7646", {{"OBDOBI", 201412}}, "PrehledDavek", "KodSazby=1", "UhrnNahrad", "0"},
        {"pam7646", {{"OBDOBI", 201601}}, "PrehledDavek", "KodSazby=0", "UhrnNahrad", "3906"},
        {"pam7646", {{"OBDOBI", 201601}}, "PrehledDavek", "", "PocetPrac", "13"}, // of 12,5
        {"pam751", aprilOnly, "DavkyNP", "CisPrac=1018", "Poznamka", "N 100 *"},
        {"pam751", aprilOnly, "DavkyNP", "CisPrac=1018", "PraceVeDnech",
            "zaměstnanec vykonával práci ve dnech: 27.04.2026; 28.04.2026; celkem 2 Kd"},
        {"pam751", {{"OBDOBI_OD", 202511}, {"OBDOBI_DO", 202602}}, "Souhrn", "", "PocetPrac", "56"}, // 224 in four months
        // Incomes of a quarter to September 2025, then of three months
        {"pam7541", {{"OBDOBI_DO", 202509}}, "SSP", "CisPrac=1001", "Obd1", "7."},
        {"pam7541", {{"OBDOBI_DO", 202509}}, "SSP", "CisPrac=1001", "PrijemCelkem", "366696"}, // three times 122 232
        {"pam7541", {{"OBDOBI_DO", 202509}}, "Sestava", "", "ParamS_2", "Doklad o výši čtvrtletních příjmů"},
        {"pam7542", {{"OBDOBI_DO", 202510}}, "SSP", "CisPrac=1001", "Obd1", "8/2025"},
        {"pam7542", {{"OBDOBI_DO", 202510}}, "SSP", "CisPrac=1001", "M3_Prijem", "122232"},
        {"pam7542", {{"OBDOBI_DO", 202510}}, "Sestava", "", "ParamS_2", "Doklad o výši měsíčních příjmů"},
        // Lunches: 45 of 55 crowns are the employee's
        {"pmdeloran01", aprilOnly, "Bonusy", "vpa_kdaId=1002;Kod=7820", "Castka", "550"},
        {"pmmurelo01", {{"OBDOBI_OD", 202602}, {"OBDOBI_DO", 202604}}, "Podklady", "kdaCisPrac=1014", "PrumerVZM", "22000"},
        {"pmmurelo01", {{"OBDOBI_OD", 202602}, {"OBDOBI_DO", 202604}}, "Podklady", "kdaCisPrac=1014", "MoznyNavrh", "660"},
        {"pmmurelo02", aprilOnly, "Podklady", "kdaCisPrac=1004", "PrumDen", "1500"},
        {"pmmurelo02", aprilOnly, "Podklady", "kdaCisPrac=1004", "PrumMes", "21150"}, // 14,1 long shifts
    };
    for (const auto& c : kCases)
        EXPECT_EQ(Found(c.code, c.chosen, c.set, c.key, c.column), c.value) << c.code << ' ' << c.key << ' ' << c.column;

    // A month has a twelfth of the year's working days, however many months there are by now.
    const auto monthly = [&] { return Found("pmmurelo02", aprilOnly, "Podklady", "kdaCisPrac=1001", "PrumMes"); };
    const QString whole = monthly();
    GetDB().Run("DELETE FROM cisObdobi WHERE obdId>202604 AND obdAktualni=0");
    EXPECT_EQ(monthly(), whole);
}

// Two life insurances of the same sum stay two; a missing one is printed once.
TEST_F(InsuranceTest, EqualBenefitsAreBothPrinted)
{
    for (const int code : {8131, 8132}) AddLine(202604, 1001, code, 500);
    QStringList insured;
    for (const QString& line :
        Lines(*Make("pmdeloran01", {{"OBDOBI_OD", 202604}, {"OBDOBI_DO", 202604}}), "Bonusy", {"vpa_kdaId", "Kod", "Castka"}))
        if (line.startsWith("1001 8130") || line.startsWith("1004 8130")) insured.append(line);
    EXPECT_EQ(insured, QStringList({"1001 8130 0", "1001 8130 500", "1001 8130 500", "1004 8130 0"}));
}

// The overviews for insurers print the one that is in front, in its month.
TEST_F(InsuranceTest, OneInsurersOverview)
{
    struct : ReportCaller {
        Variant insurer = GetDB().GetInt("SELECT subId FROM cisSubject WHERE subPojKod='205'");
        QString FormClass() const override { return "TfrmZdrPojPPZ"; }
        Variant Value(const QString& name) const override
        {
            if (name.compare("ppz_subId", Qt::CaseInsensitive) == 0) return insurer;
            return name.compare("ppz_obdId", Qt::CaseInsensitive) == 0 ? Variant(202603) : Variant();
        }
    } overview;
    for (const bool onForm : {false, true}) { // pre-printed: a company may have drawn a layout for it
        const auto report = manager.MakeReport({.code = "pam765", .parameters = {{"P190", onForm}}}, {.caller = &overview});
        EXPECT_EQ(Values(*report, "ZdrPoj", "vkdCisloZP"), "205");
        EXPECT_EQ(Values(*report, "Sestava", "Obdobi"), "3 / 2026");
        EXPECT_EQ(Values(*report, "Sestava", "Cislo"), onForm ? "pam7651" : "pam765");
        EXPECT_EQ(Values(*report, "Sestava", "Nazev"), "Přehled o platbě pojistného zaměstnavatele");
        EXPECT_EQ(report->Pages().pages.size(), 1u);
    }
}

// A discount's note names the employments (2011 has the key 1060) whose bases count together, by whole numbers.
TEST_F(InsuranceTest, DiscountsOfSeveralEmployments)
{
    struct {
        int period;
        const char *note, *named;
    } const kCases[] = {{202602, "1011", ""}, {202603, "1011,11060", "1011"}, {202604, "1011, 1060", "1011 2011"}};
    for (const auto& [period, note, named] : kCases) {
        AddLine(period, 1011, 8522, 700, note);
        EXPECT_EQ(Values(*Make("pam7582", {{"OBDOBI", period}}), "Rozpis", "vkdCisPrac"), named) << note;
    }
}

// Sick leaves of Vondrášek (1040), or of somebody with two employments, as April 2026 shows them
TEST_F(InsuranceTest, SupportPeriods)
{
    struct Leave {
        const char *from, *to = nullptr;
        const char* benefitTo = nullptr; // the month's benefit was calculated: to its end, or to this day
        int employment = 1040;
    };
    struct {
        const char* name;
        std::vector<Leave> leaves;
        const char* pensionSince;
        QStringList rows; // employment, from, to, days, days of the year, last day of support
    } const kCases[] = {
        {"running", {{"2025-09-01"}}, nullptr, {"1040 01.09.2025 30.04.2026 242  31.08.2026"}},
        {"running for long", {{"2025-02-01"}}, nullptr, {"1040 01.02.2025 30.04.2026 365  31.01.2026"}},
        {"ended on the last day", {{"2025-09-01", "2026-04-30", "2026-04-30"}}, nullptr, {"1040 01.09.2025 30.04.2026 242  "}},
        {"goes on behind the last day", {{"2025-09-01", "2026-04-30", ""}}, nullptr, {"1040 01.09.2025 30.04.2026 242  31.08.2026"}},
        {"one within another", {{"2025-09-01"}, {"2025-12-01", "2026-01-31"}}, nullptr, {"1040 01.09.2025 30.04.2026 242  31.08.2026"}},
        {"an earlier one uses up 30 days", {{"2025-10-01"}, {"2025-06-01", "2025-06-30"}}, nullptr,
            {"1040 01.10.2025 30.04.2026 212  31.08.2026", "1040 01.06.2025 30.06.2025 30  "}},
        {"more than half a year between them", {{"2025-10-01"}, {"2025-01-01", "2025-03-31"}}, nullptr,
            {"1040 01.10.2025 30.04.2026 212  30.09.2026"}},
        {"too short to be shown", {{"2025-11-01"}}, nullptr, {}},
        {"a pensioner's year is new in January", {{"2025-11-01"}}, "2020-01-01", {"1040 01.11.2025 30.04.2026 181 120 22.03.2026"}},
        {"two employments", {{"2025-09-01", nullptr, nullptr, 1011}}, nullptr,
            {"1011 01.09.2025 30.04.2026 242  31.08.2026", "2011 01.09.2025 30.04.2026 242  31.08.2026"}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        GetDB().Run("DELETE FROM vpdPodpDoba DELETE FROM vpnDavkyNP DELETE FROM kdcKdZmeny WHERE kdc_tcId=200");
        int document = 1;
        for (const Leave& leave : c.leaves) {
            const std::vector<SqlParameter> values{{"employment", leave.employment}, {"document", document++}, {"from", leave.from},
                {"to", leave.to ? Variant(leave.to) : Variant()},
                {"end", leave.benefitTo && *leave.benefitTo ? Variant(leave.benefitTo) : Variant()}};
            GetDB().Run(
                "INSERT INTO vpdPodpDoba (vpd_kdaId,vpd_kdoId,vpd_mdkodId,vpdCisDoklad,vpdNemocenOd,vpdNemocenDo,vpdZlikvid) VALUES "
                "(@employment,@employment,6900,@document,@from,@to,1)",
                values);
            if (leave.benefitTo)
                GetDB().Run("INSERT INTO vpnDavkyNP (vpn_obdId,vpn_kdaId,vpn_kdoId,vpn_mdkodId,vpnCisDokl,vpnNemocDo) VALUES "
                            "(202604,@employment,@employment,6900,@document,@end)",
                    values);
        }
        if (c.pensionSince)
            GetDB().Run("INSERT INTO kdcKdZmeny (kdc_tcId,kdc_cisId,kdc_kdoId,kdcDatumOd) SELECT 200,cisId,1040,@since FROM cisCisel WHERE "
                        "cis_tcId=200 AND cisNumKod=13",
                {{"since", c.pensionSince}});
        EXPECT_EQ(Lines(*Make("pam759", {{"OBDOBI", 202604}}), "PodpurciDoba",
                      {"CisPrac", "DatumOd", "DatumDo", "KdNemoci", "KdRok", "DatKoncePodpDoby"}),
            c.rows);
    }
}
