// The quota of disabled employees, their contributions and the tax credit: the sample company's year, and rules on single wage sheets.
#include "../manager/report_test.h"

struct SampleYear : ReportTest {
    SampleYear()
        : ReportTest(payroll::LiveSampleYear)
    {
    }
};

struct QuotaRules : ReportTest {
    QuotaRules()
    {
        GetDB().Run("DELETE FROM vkdMzdList DELETE FROM vpaVyplPaska DELETE FROM vpnDavkyNP DELETE FROM kdcKdZmeny DELETE FROM mzdParams "
                    "WHERE par_tpId=73");
    }

    // A month whose days are those of May 2026: 19 working days from the 4th on, public holidays on the 1st and the 8th
    static void Plan(int period)
    {
        GetDB().Run(R"(
            IF NOT EXISTS (SELECT * FROM cisObdobi WHERE obdId=@period)
              INSERT INTO cisObdobi (obdId,obd_rokId,obd_mesId,obdDatZac,obdDatKon,obdStav) VALUES (@period,@period/100,@period%100,
                DATEFROMPARTS(@period/100,@period%100,1),EOMONTH(DATEFROMPARTS(@period/100,@period%100,1)),2)
            IF NOT EXISTS (SELECT * FROM pkfPlanFond WHERE pkf_rokId=@period/100)
              INSERT INTO pkfPlanFond (pkf_pkaId,pkf_rokId,pkfQ1FondPd,pkfQ2FondPd,pkfQ3FondPd,pkfQ4FondPd)
                SELECT pkaId,@period/100,500,500,500,500 FROM pkaPracKal WHERE pkaTPK=1
            IF @period<>202605 BEGIN
              SELECT * INTO #days FROM pkbPracRozvrh WHERE pkb_obdId=202605
              ALTER TABLE #days DROP COLUMN pkbId
              UPDATE #days SET pkb_obdId=@period
              DELETE FROM pkbPracRozvrh WHERE pkb_obdId=@period
              INSERT INTO pkbPracRozvrh SELECT * FROM #days
              DROP TABLE #days
            END)",
            {{"period", period}});
    }

    // `lines`: "1315=152 3020=16", hours by wage code
    static void Work(int period, int employee, const QString& lines, const QString& sheet = {})
    {
        Plan(period);
        GetDB().Run("INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkd_kdoId,vkdPPVDruh,vkdTPK,vkdTPK_pkaId,vkdPdSkut,vkdPdZakon,vkdOdPd,"
                    "vkdDatVZPV) SELECT @period,@employee,@employee,1,1,pkaId,8,8,21,'2000-01-01' FROM pkaPracKal WHERE pkaTPK=1",
            {{"period", period}, {"employee", employee}});
        const QString there = QStringLiteral(" WHERE vkd_obdId=%1 AND vkd_kdaId=%2").arg(period).arg(employee);
        if (!sheet.isEmpty()) GetDB().Run("UPDATE vkdMzdList SET " + sheet + there);
        for (const QString& line : lines.split(' ', Qt::SkipEmptyParts))
            GetDB().Run("INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaHod) VALUES "
                        "(@period,@employee,@employee,@code,@hours)",
                {{"period", period}, {"employee", employee}, {"code", line.section('=', 0, 0).toInt()},
                    {"hours", line.section('=', 1).toDouble()}});
    }
    static void Sick(int period, int employee, int code, const char* from, const char* to, const QString& benefit = {})
    {
        GetDB().Run(
            "INSERT INTO vpnDavkyNP (vpn_obdId,vpn_kdaId,vpn_mdkodId,vpnCisDokl,vpnNemocenOd,vpnNemocenDo,vpnDatumOd,vpnNemocDo,vpnKdBez) "
            "VALUES (@period,@employee,@code,77,@from,@to,@from,@to,9)",
            {{"period", period}, {"employee", employee}, {"code", code}, {"from", from}, {"to", to}});
        if (!benefit.isEmpty()) GetDB().Run("UPDATE vpnDavkyNP SET " + benefit + " WHERE vpn_kdaId=" + QString::number(employee));
    }
    // "200/41 2020-01-01 2026-05-31", without an end it lasts
    static void Disable(int employee, const QString& record)
    {
        GetDB().Run(
            "INSERT INTO kdcKdZmeny (kdc_tcId,kdc_cisId,kdc_kdoId,kdcDatumOd,kdcDatumDo) SELECT cis_tcId,cisId,@employee,@from,@to FROM "
            "cisCisel WHERE cis_tcId=@list AND cisNumKod=@code",
            {{"employee", employee}, {"list", record.section('/', 0, 0).toInt()},
                {"code", record.section('/', 1).section(' ', 0, 0).toInt()}, {"from", record.section(' ', 1, 1)},
                {"to", record.count(' ') > 1 ? Variant(record.section(' ', 2)) : Variant()}});
    }
    // Columns of the rows, joined by blanks: "40,50 | 1"
    QString Columns(const char* code, int period, const char* set, const char* columns)
    {
        const auto report = manager.MakeReport({.code = code, .parameters = {{"OBDOBI_DO", period}}});
        QStringList values;
        for (const QString& column : QString(columns).split(' ')) values.append(Values(*report, set, column));
        return values.join(" | ");
    }
};

TEST_F(SampleYear, Forms)
{
    const auto year = [&](const char* code, const char* set, const char* column) {
        return Values(*manager.MakeReport({.code = code, .parameters = {{"OBDOBI_OD", 202601}, {"OBDOBI_DO", 202612}}}), set, column);
    };
    const auto expectNumbers = [&] {
        for (const auto& [column, value] : {std::pair("PocetPrac", "52,82"), {"PovinnyPodil", "2,11"}, {"PlneniCelkem", "5"},
                 {"OdvodZaOsoby", "0"}, {"OdvodCastka", ""}, {"FyzPocetZPS", "3"}})
            EXPECT_EQ(year("pam8661", "Oznameni", column), value) << column;
        EXPECT_EQ(year("pam865", "Souhrn", "DanSlevaCelkem"), "96000");
        EXPECT_EQ(
            Values(*manager.MakeReport({.code = "pam7675", .parameters = {{"OBDOBI_DO", 202603}}}), "Oznameni", "PrispevekCelk"), "126600");
    };
    expectNumbers();
    EXPECT_EQ(year("pam8661", "SeznamZP", "CisPrac"), "1030 1047 1054");
    EXPECT_EQ(year("pam8661", "SeznamZP", "HodCelkem"), "2000 2000 2000");

    const auto preview = manager.MakeReport({.code = "pam7675", .parameters = {{"OBDOBI_DO", 202606}}, .output = "Preview"});
    for (const auto& [column, value] : {std::pair("ID", "1 2 3"), {"CisPrac", "1030 1047 1054"}, {"OZPtext_3", "OZP12 TZP OZZ"},
             {"Prispevek_1", "18600 18600 5000"}, {"Pocet", "1 1 1"}})
        EXPECT_EQ(Values(*preview, "SeznamZPS", column), value) << column;

    SeeOnlyCentre("200");
    for (const char* const code : {"pam8661", "pam865"}) EXPECT_THROW(year(code, "Sestava", "Cislo"), Error) << "the office gets it whole";
    GetDB().Run("DELETE FROM _Params WHERE paramCode=1010");
    shared->LoadSettings();

    GetDB().Run("DELETE FROM kdcKdZmeny WHERE kdc_kdoId IN (1030,1047)");
    EXPECT_EQ(year("pam8661", "Sestava", "ParamS_1"), "Není zadána průměrná mzda roku 2026");
    EXPECT_EQ(year("pam8661", "Oznameni", "OdvodCastka"), "");
    GetDB().Run("INSERT INTO mzdParams (par_tpId,parPlatiOd,parPlatiDo,parValNum) VALUES (73,'2026-01-01','2026-12-31',48295)");
    for (const auto& [column, value] : {std::pair("PlneniCelkem", "1"), {"ProcPocetOZP", "1,89"}, {"OdvodZaOsoby", "1,11"},
             {"KoeficientOdvodu", "2"}, {"OdvodCastka", "107215"}})
        EXPECT_EQ(year("pam8661", "Oznameni", column), value) << column;
    GetDB().Run("DELETE FROM pkfPlanFond");
    EXPECT_EQ(year("pam8661", "Sestava", "ParamS_1"), "Bez plánovaného fondu: kalendář 1 (2026)");
    EXPECT_EQ(year("pam8661", "Oznameni", "OdvodCastka"), "");
}

TEST_F(QuotaRules, HoursOfAMonth)
{
    constexpr int kMay = 202605;
    struct {
        const char *lines, *sheet;
        std::function<void(int)> sickness;
        const char* hours; // worked, vacation, obstacles, sickness
    } const kCases[] = {
        {"1317=168", "", {}, "152 0 0 0"}, // a monthly wage pays public holidays
        {"1317=126", "vkdPdSkut=6", {}, "114 0 0 0"},
        {"1315=144 3020=16 3000=8 1200=5 1230=3", "", {}, "144 8 0 0"},
        {"1317=152", "vkdDatVZPV='2026-05-05'", {}, "144 0 0 0"},
        {"1317=40", "vkdDatKonPV='2026-05-07'", {}, "32 0 0 0"},
        {"1317=8", "vkdOdPd=1", {}, "8 0 0 0"},
        {"1317=8", "", {}, "0 0 0 0"}, // less than the holidays
        {"3080=168", "vkdNormoHodSkut=168", {}, "0 0 152 0"}, // closed all month
        {"1100=10 1110=20 3100=8 3110=4 1315=100", "", {}, "110 0 24 0"},
        {"3110=4 3000=8 1315=100", "vkdPPVDruh=3", {}, "100 0 0 0"},
        {"1315=112", "", [](int id) { Sick(kMay, id, 6900, "2026-05-25", "2026-05-31"); }, "112 0 0 40"},
        {"1315=112", "", [](int id) { Sick(kMay, id, 6900, "2026-05-25", "2026-06-10"); }, "112 0 0 40"},
        {"1315=96", "", [](int id) { Sick(kMay, id, 6900, "2026-05-04", "2026-05-15", "vpnPraceVeDnech='6-7;'"); }, "96 0 0 56"},
        {"1317=96", "", [](int id) { Sick(kMay, id, 6900, "2026-05-04", "2026-05-15", "vpnPraceVeDnech='8-8;'"); }, "80 0 0 72"},
        {"1315=147", "", [](int id) { Sick(kMay, id, 6900, "2026-05-29", "2026-05-29", "vpnHod1Den=5"); }, "147 0 0 5"},
        {"1315=139", "", [](int id) { Sick(kMay, id, 6900, "2026-05-28", "2026-05-29", "vpnCSSZPDPoslDen=8,vpnCSSZHodPoslDen=3"); },
            "139 0 0 13"},
        {"1315=102", "vkdPdSkut=6", [](int id) { Sick(kMay, id, 6900, "2026-05-28", "2026-05-29"); }, "102 0 0 12"},
        {"1315=80", "", [](int id) { Sick(kMay, id, 6910, "2026-05-04", "2026-05-20"); }, "80 0 0 48"}, // nine days of care
        {"1315=80", "vkdOsam=1", [](int id) { Sick(kMay, id, 6910, "2026-05-04", "2026-05-20"); }, "80 0 0 88"},
        {"1315=80", "vkdDatKonPV='2026-05-20'", [](int id) { Sick(kMay, id, 6900, "2026-05-18", "2026-05-31"); }, "80 0 0 24"},
    };
    for (int i = 0; const auto& c : kCases) {
        Work(kMay, ++i, c.lines, c.sheet);
        if (c.sickness) c.sickness(i);
    }
    const auto report = manager.MakeReport({.code = "pam7661", .parameters = {{"OBDOBI_DO", 202606}}});
    const ReportSet& list = *report->FindSet("Seznam");
    const auto value = [&](int row, const char* field) { return list.data->ValueAt(row, list.data->FieldByName(field).Index()).ToText(); };
    int found = 0;
    for (int row = 0; row < list.data->RecordCount(); ++row) {
        const int number = value(row, "kdaId").toInt();
        QStringList hours;
        for (const char* const field : {"HodOdprac", "HodDovolena", "HodPrekazky", "HodNemoc"}) hours.append(value(row, field));
        EXPECT_EQ(hours.join(' '), kCases[number - 1].hours)
            << kCases[number - 1].lines << ' ' << kCases[number - 1].sheet << ' ' << number;
        ++found;
    }
    EXPECT_EQ(found, std::ssize(kCases));

    GetDB().Run("UPDATE vpnDavkyNP SET vpnPraceVeDnech='6-7,9' WHERE vpn_kdaId=13");
    try {
        manager.MakeReport({.code = "pam7661", .parameters = {{"OBDOBI_DO", 202606}}});
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_TRUE(error.Text().contains("77")) << error.Text().toStdString();
    }
}

// One wage sheet of everybody else, one of the disabled: only their hours count.
TEST_F(QuotaRules, Levy)
{
    Disable(2, "200/41 2000-01-01");
    for (const auto& [year, wage] : {std::pair(2024, 40000.2), {2025, 40000.}})
        GetDB().Run("INSERT INTO mzdParams (par_tpId,parPlatiOd,parPlatiDo,parValNum) VALUES "
                    "(73,DATEFROMPARTS(@year,1,1),DATEFROMPARTS(@year,12,31),@wage)",
            {{"year", year}, {"wage", wage}});
    struct {
        int year;
        double heads, disabled;
        const char* expected; // heads, percent, missing, factor, levy
    } const kCases[] = {{2025, 100, 1, "100 | 1 | 3 | 2 | 240000"}, {2025, 100, 0.99, "100 | 0,99 | 3,01 | 3,5 | 421400"},
        {2025, 27, 0.81, "27 | 3 | 0,27 | 1 | 10800"}, {2025, 32.05, 0, "32,05 | 0 | 1,28 | 3,5 | 179200"},
        {2025, 25, 1, "25 | 4 | 0 |  | "}, {2024, 50, 0, "50 | 0 | 2 |  | 200001"}};
    for (const auto& [year, heads, disabled, expected] : kCases) {
        GetDB().Run("DELETE FROM vkdMzdList DELETE FROM vpaVyplPaska");
        Work(year * 100 + 12, 1, "1315=" + QString::number((heads - disabled) * 2000, 'f', 2));
        if (disabled > 0) Work(year * 100 + 12, 2, "1315=" + QString::number(disabled * 2000, 'f', 2));
        EXPECT_EQ(
            Columns("pam8661", year * 100 + 12, "Oznameni", "PocetPrac ProcPocetOZP OdvodZaOsoby KoeficientOdvodu OdvodCastka"), expected)
            << year << ' ' << heads << ' ' << disabled;
    }
}

// Whose disability counts in which month of a quarter, and the most that is paid for it
TEST_F(QuotaRules, Contributions)
{
    const std::pair<QStringList, const char*> kRecords[] = {
        {{"200/41 2026-04-30 2026-06-01"}, "4:OZP12 5:OZP12"}, // since the last day of a month, to the first of another one
        {{"200/41 2020-01-01 2026-05-10", "200/43 2026-05-11"}, "4:OZP12 5:OZP12 6:TZP"},
        {{"200/43 2020-01-01", "200/41 2020-01-01"}, "4:TZP 5:TZP 6:TZP"},
        {{"220/9 2020-01-01", "200/42 2026-06-01"}, "4:OZZ 5:OZZ 6:OZP12"},
        {{"200/13 2020-01-01"}, ""}, // an old-age pension
        {{"200/41 2020-01-01 2026-06-15"}, "4:OZP12 5:OZP12 6:OZP12"},
    };
    for (int i = 0; const auto& [records, expected] : kRecords) {
        ++i;
        for (const QString& record : records) Disable(i, record);
        for (const int month : {202604, 202605, 202606}) Work(month, i, "1315=100", "vkdZaklSOZ=40000");
    }
    const auto report = manager.MakeReport({.code = "pam7675", .parameters = {{"OBDOBI_DO", 202606}}});
    const QStringList people = Values(*report, "SeznamOZP", "kdaId").split(' '), months = Values(*report, "SeznamOZP", "Mes").split(' '),
                      statuses = Values(*report, "SeznamOZP", "OZPtext").split(' ');
    for (int i = 0; const auto& [records, expected] : kRecords) {
        ++i;
        QStringList found;
        for (int row = 0; row < people.size(); ++row)
            if (people[row].toInt() == i) found.append(months[row] + ':' + statuses[row]);
        EXPECT_EQ(found.join(' '), expected) << i;
    }
    EXPECT_EQ(Values(*report, "Oznameni", "FyzPocetZPS"), "3"); // at the end of June

    GetDB().Run("DELETE FROM vkdMzdList DELETE FROM vpaVyplPaska DELETE FROM kdcKdZmeny");
    Disable(1, "200/41 2000-01-01");
    for (const auto& [period, most] : {std::pair(202009, "12800"), {202010, "13600"}, {202206, "13600"}, {202207, "14200"},
             {202412, "15700"}, {202501, "17300"}, {202512, "17300"}, {202601, "18600"}}) {
        Work(period, 1, "1315=100", "vkdZaklSOZ=40000");
        EXPECT_EQ(Columns("pam7675", period, "Oznameni", "PrispevekOZP"), most) << period;
        GetDB().Run("DELETE FROM vkdMzdList DELETE FROM vpaVyplPaska");
    }
    // 24,8 % of it, 200 more, 80 that the state has paid, and three quarters of the rest
    Work(202601, 1, "1315=100 3108=0", "vkdZaklSOZ=10000,vkdPenNahrNemDav=200");
    GetDB().Run("UPDATE vpaVyplPaska SET vpaPen=80 WHERE vpa_mdkodId=3108");
    EXPECT_EQ(Columns("pam7675", 202601, "SeznamOZP", "MzdNaklady Prispevek"), "12600 | 9450");
}

// The forms that were in use until 2019 can still be printed.
TEST_F(QuotaRules, FormerForms)
{
    for (const auto& [employee, record] : {std::pair(1, "200/41 2000-01-01"), {2, "200/43 2000-01-01"}, {3, "220/9 2000-01-01"}})
        Disable(employee, record);
    const struct {
        int period;
        const char *heads, *statuses, *contributions;
    } kQuarters[] = {{201405, "1,1 | 0,6 | 0,6 | 0", "OZP12 TZP ZZ", "7500 8000 7500"},
        {201605, "1,1 | 0,3 | 0,6 | 0,3", "OZP12 TZP OZZ", "7500 8800 5000"},
        {201905, "1,1 | 0,3 | 0,6 | 0,3", "OZP12 TZP OZZ", "7500 9500 5000"}};
    for (const auto& [period, heads, statuses, contributions] : kQuarters) {
        for (int employee = 1; employee <= 4; ++employee)
            Work(period, employee, employee == 2 ? "1315=100" : "1315=150", employee == 2 ? "vkdZaklSOZ=20000" : "vkdZaklSOZ=10000");
        EXPECT_EQ(Columns("pam766", period, "Oznameni", "PocetPrac PocetZPS PocetZPS_P PocetOZZ"), heads) << period;
        EXPECT_EQ(Columns("pam767", period, "SeznamZPS08", "ZPStext"), statuses) << period;
        EXPECT_EQ(Columns("pam767", period, "SeznamZPS08", "Prispevek"), contributions) << period;
    }
    // Sickness counted with the hours that were settled, without the public holidays in it
    Sick(201905, 4, 6900, "2019-05-04", "2019-05-15", "vpnHodBez=80");
    EXPECT_EQ(Columns("pam766", 201905, "SeznamBezZPS", "HodOdprac HodNemoc"), "150 | 72");
}

TEST_F(QuotaRules, TaxCredit)
{
    Disable(1, "200/41 2025-12-10");
    Disable(2, "200/43 2000-01-01");
    Disable(2, "220/2 2000-01-01");
    for (const int period : {202512, 202601}) {
        Work(period, 1, "3210=4 3200=8");
        Work(period, 2, "", "vkdPdSkut=6");
    }
    const auto values = [&](int from, int to, const char* set, const char* column) {
        return Values(*manager.MakeReport({.code = "pam865", .parameters = {{"OBDOBI_OD", from}, {"OBDOBI_DO", to}}}), set, column);
    };
    EXPECT_EQ(values(202512, 202601, "SeznamZPS", "HodNormoSkut"), "120 114 152 114"); // of the first month the days from the 10th
    EXPECT_EQ(values(202512, 202601, "SeznamZPS", "HodUprZP"), "108  140 ");
    EXPECT_EQ(values(202512, 202601, "Souhrn", "Rok"), "2025 2026");
    EXPECT_EQ(values(202512, 202601, "Souhrn", "DanSlevaCelkem"), "4500 4860"); // 0,05 and 0,06; 0,07 and 0,06
    // Until 2020 absences had days, and none counts twice.
    Work(202012, 2, "3200=0 3201=0");
    GetDB().Run("UPDATE vpaVyplPaska SET vpaOd='2020-12-04',vpaDo='2020-12-06' WHERE vpa_obdId=202012");
    EXPECT_EQ(values(202012, 202012, "SeznamZPS", "HodNeplac"), "24");
    for (int month = 202501; month <= 202511; ++month) Plan(month);
    EXPECT_EQ(values(202501, 202601, "Sestava", "Cislo"), "xNoData");
}
