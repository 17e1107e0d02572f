// Sheets by cost centre agree with the payslips and with each other.
#include "../manager/report_test.h"
#include <map>

// Makes wage sheets and compares their amounts, by cost centre or plant, with sums taken by SQL
// straight from the payslip lines, and single cells with fixed figures. A SheetPlace says where in
// a report an amount stands, and Find reads that place into a map from centre to amount, so one
// comparison serves sheets with quite different sets and columns. An UPDATE, MakeMonth or
// SeeOnlyCentre acts on the reports made after it, so moving such a line changes what the rest of
// its test checks.
constexpr int kApril = 202604, kJanuary = 202601;

using Amounts = std::map<QString, double>; // by cost centre

// Where a sheet has an amount: the rows whose `key` is one of these. Without a value: in the column of all categories.
struct SheetPlace {
    // `keys` is separated by single blanks. An empty `key` takes the rows without looking at
    // `keys`. A member without a value is an empty string and not null, as Find reads the first
    // character of `key`.
    const char *code, *set, *centre, *value, *key, *keys;
};

struct SheetTest : ReportTest {
    // Adds up the rows of a place by centre. The map's key is the centre's text up to the first
    // blank, so "300 Údržba a doprava" becomes 300 and a sheet that prints names can be compared
    // with one that prints numbers. Rows without a centre gather under an empty key.
    static Amounts Find(const Report& report, const SheetPlace& place)
    {
        const DataSet& data = *report.FindSet(place.set)->data;
        const auto text = [&](int row, const QString& column) { return data.ValueAt(row, data.FieldByName(column).Index()).ToText(); };
        QString value = place.value;
        // The total's column moves with the number of categories. The captions Kat1, Kat2 and so
        // on are read until a number has no column, and the one saying CELKEM gives the number:
        // with the captions in EveryCategory that is Hodnota14 for ten categories and Hodnota10
        // for eight.
        if (value.isEmpty())
            for (int i = 1; report.FindSet("Hlavicka")->data->FindField("Kat" + QString::number(i)); ++i)
                if (Values(report, "Hlavicka", "Kat" + QString::number(i)) == "CELKEM") value = "Hodnota" + QString::number(i);
        Amounts amounts;
        // With a `key`, rows whose Typ is "h" are left out even if the key fits; a set without
        // that column skips the test. Keys are compared as whole entries, so 1150 doesn't match
        // 11500. Amounts are added, not assigned, because a centre can have several matching rows.
        for (int row = 0; row < data.RecordCount(); ++row)
            if (!*place.key
                || (QString(place.keys).split(' ').contains(text(row, place.key)) && (!data.FindField("Typ") || text(row, "Typ") != "h")))
                amounts[text(row, place.centre).section(' ', 0, 0)] += data.ValueAt(row, data.FieldByName(value).Index()).ToDouble();
        return amounts;
    }
};

// Sums the payslip lines that meet a condition, by centre, and expects the same in the places
// listed for it. Centres that a sheet has beyond those of the payslips aren't looked at.
TEST_F(SheetTest, AgreeWithThePayslips)
{
    const struct {
        // Pasted behind an AND, so a condition with an OR brings its own brackets. The divisions
        // are of whole numbers: vpa_mdkodId/100=79 means codes 7900 to 7999.
        const char* lines;
        // Places of one entry must give the same sums, even within one report: row 1510 of pam703
        // alone and its rows 1150 to 1450 together are both compared with the same payslip lines.
        std::vector<SheetPlace> places;
    } kSums[] = {
        {"vpaFond IN (1,2,3)",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "900"}, {"pam704", "SouhrnZuct", "HsCisNazev", "MzdyCelkem", "", ""},
                {"pam705", "CerpaniFondu", "HsCislo", "", "Kod", "100040"}, {"pam706", "Vstup", "HsCislo", "", "Kod", "33"},
                {"pam709", "Polozky", "hsCislo", "vpaPen", "KodTisk", "49995"},
                {"pmgribel705A", "CerpaniFondu", "HsCislo", "", "Kod", "100040"}, {"pmgribel706A", "Vstup", "HsCislo", "", "Kod", "33"},
                {"pmdrusov01", "Vstup", "HsCisNazev", "Hodnota2", "Kod", "340"}}},
        {"vpaFond=1", {{"pam708", "Prehled", "HsNazev", "RMzdaC", "", ""}, {"pam706", "Vstup", "HsCislo", "", "Kod", "29"}}},
        {"vpa_mdkodId<7000",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "1130"},
                {"pam704", "SouhrnZuct", "HsCisNazev", "PrijmyCelkem", "", ""},
                {"pam709", "Polozky", "hsCislo", "vpaPen", "KodTisk", "69996"}}},
        {"vpa_mdkodId/100=79",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "1450 1530 1534"},
                {"pam709", "Polozky", "hsCislo", "vpaPen", "KodTisk", "79995"}}},
        {"(vpa_mdkodId/100 BETWEEN 70 AND 78 OR vpa_mdkodId IN (7904,7905))",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "1510"},
                {"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "1150 1160 1170 1200 1300 1400 1450"}}},
        {"vpa_mdkodId/10=120", {{"pmwaltimo01", "Prescas", "HsCislo", "RPripl_C", "", ""}}},
    };
    for (const int from : {kApril, kJanuary})
        for (const auto& [lines, places] : kSums) {
            Amounts paid;
            const SqlResult rows = GetDB().Run(
                "SELECT hsCislo, SUM(vpaPen) FROM vpaVyplPaska JOIN cisStred ON hsId=vpa_hsId WHERE vpa_obdId BETWEEN @from AND @to AND "
                    + QString(lines) + " GROUP BY hsCislo HAVING SUM(vpaPen)<>0",
                {{"from", from}, {"to", kApril}});
            for (int i = 0; i < rows.sets.at(0).Rows(); ++i) paid[rows.sets.at(0).At(i, 0).ToText()] = rows.sets.at(0).At(i, 1).ToDouble();
            EXPECT_GT(paid.size(), 1U);
            for (const SheetPlace& place : places) {
                const auto report =
                    manager.MakeReport({.code = place.code, .parameters = {{"OBDOBI_OD", from}, {"OBDOBI_DO", kApril}, {"DETAIL", true}}});
                // Not const, because operator[] gives a centre missing from the sheet an amount of
                // 0. HAVING has kept out sums of zero, so the missing centre then fails.
                Amounts found = Find(*report, place);
                for (const auto& [centre, amount] : paid)
                    EXPECT_NEAR(found[centre], amount, 0.01)
                        << place.code << ' ' << place.keys << ' ' << centre.toStdString() << " since " << from;
            }
        }
}

TEST_F(SheetTest, OfCentresThatOnePicksOrSees)
{
    struct Picker : ReportPicker {
        // Plays the user in the dialog: the number by which a centre is recognised is in the
        // second column, the key to return in the first.
        QStringList Pick(const ReportRows& offered, const std::vector<TRepColumnsRec>& columns, const QString&) override
        {
            QStringList keys;
            for (const ReportRow& row : offered)
                if (row.Text(columns.at(1).Name) == "200" || row.Text(columns.at(1).Name) == "300")
                    keys.append(row.Text(columns.at(0).Name));
            return keys;
        }
    } picker;
    const ReportValues april{{"OBDOBI", kApril}, {"P91", true}, {"DETAIL", true}};
    // Lists the centres found, whatever their amounts. A row without a centre would put an empty
    // number in front, so "200 300" also shows that none was read.
    const auto centres = [&](const SheetPlace& place) {
        QStringList numbers;
        // Find returns a map of its own, so the report may be gone by the time the loop runs.
        for (const auto& [centre, amount] :
            Find(*manager.MakeReport({.code = place.code, .parameters = april}, {.picker = &picker}), place))
            numbers.append(centre);
        return numbers.join(' ');
    };
    const std::vector<SheetPlace> places{{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "", ""},
        {"pam705", "CerpaniFondu", "HsCislo", "", "", ""}, {"pam706", "Vstup", "HsCislo", "", "", ""},
        {"pam707", "Vstup", "CisStred", "", "", ""}, {"pam708", "Prehled", "HsNazev", "MMzdaC", "", ""},
        {"pam709", "Polozky", "hsCislo", "vpaPen", "", ""}, {"pam710", "Dovolena", "hsCislo", "DovNevyb", "", ""},
        {"pam713", "Prescas", "hsCislo", "Presc_M", "", ""}, {"pmdrusov01", "Vstup", "HsCisNazev", "Hodnota2", "ORG", "0"}};
    for (const SheetPlace& place : places) EXPECT_EQ(centres(place), "200 300") << place.code;

    // The picker still looks for 200 as well, so the lists below would show that centre if it were
    // offered and got through.
    SeeOnlyCentre("300");
    for (const SheetPlace& place : places) EXPECT_EQ(centres(place), "300") << place.code;
    // AgreeWithThePayslips compares such rows with funds 1 to 3, this test with fund 1 alone. That
    // fits as long as centre 300 has nothing in the other two in April.
    const double wages =
        Value("SELECT SUM(vpaPen) FROM vpaVyplPaska JOIN cisStred ON hsId=vpa_hsId WHERE vpa_obdId=202604 AND hsCislo='300' AND vpaFond=1")
            .ToDouble();
    // Without DETAIL the rows of these sets name no centre, so the sum comes under the empty key.
    // The maps are compared as wholes and without a tolerance.
    for (const SheetPlace& place : std::vector<SheetPlace>{{"pam703", "ZuctVyplMezdSub", "CisStred", "Pen", "UcRadek", "900"},
             {"pam705", "CerpaniFonduSub", "HsCislo", "", "Kod", "100040"}, {"pam706", "VstupSub", "HsCislo", "", "Kod", "33"},
             {"pam708", "Soucet", "HsNazev", "MMzdaC", "", ""}, {"pam709", "PolozkySub", "hsCislo", "vpaPen", "KodTisk", "49995"}})
        EXPECT_EQ(Find(*manager.MakeReport({.code = place.code, .parameters = {{"OBDOBI", kApril}}}), place), (Amounts{{"", wages}}))
            << place.code;
}

TEST_F(SheetTest, Figures)
{
    // These months must exist before the batch below changes one of them, 202412.
    for (const int period : {201906, 201907, 202012, 202101, 202412, 202501}) MakeMonth(period);
    // Centre 400 gets a count of 0 to see what dividing by nobody gives. The sick notes last from
    // 1 to 3 April and from 1 to 4 April, three and four days with both ends counted: hence two
    // cases in pam863, one longer than three days, and 7 days together. The 170.5 hours of the
    // pam760 case are 22 times 7.75.
    GetDB().Run(R"(
        UPDATE vpaVyplPaska SET vpaSazba=NULL WHERE vpa_obdId=202412 AND vpa_mdkodId=8500 -- then the insured wages were added up
        UPDATE vpaVyplPaska SET vpaPocet=0 WHERE vpa_obdId=202604 AND vpa_mdkodId=9610 AND vpa_hsId=(SELECT hsId FROM cisStred WHERE hsCislo='400')
        UPDATE cisObdobi SET obdPrevazHod=7.75 WHERE obdId=202604
        INSERT INTO vpnDavkyNP (vpn_obdId,vpn_kdaId,vpn_kdoId,vpn_mdkodId,vpnCisDokl,vpnNemocenOd,vpnNemocenDo)
          SELECT 202604, kdaId, kda_kdoId, 6903, 2604000+kdaCisPrac%1000, '2026-04-01', CASE kdaCisPrac WHEN 1001 THEN '2026-04-03' ELSE '2026-04-04' END
          FROM kdaPracPom WHERE kdaCisPrac IN (1001,1002))");
    const auto month = [](int period) { return ReportValues{{"OBDOBI_OD", period}, {"OBDOBI_DO", period}}; };
    struct {
        const char* code;
        int period;
        // `keys` picks the row by column=value pairs with semicolons between them. `value` is the
        // cell's text, with a decimal comma and already rounded: 289 763 / 8 is 36 220.375 and
        // shows as 36220. For centre 400 three outcomes are kept apart: "no row" in pam706, an
        // empty cell in pam708 and "0" in pam707.
        const char *set, *keys, *column, *value;
    } const kCases[] = {
        {"pam706", kApril, "Vstup", "HsCislo=300;Kod=60", "Hodnota6", "36220"}, // 289 763 for eight people
        {"pam706", kApril, "Vstup", "HsCislo=300;Kod=56", "Hodnota6", "1,11"}, // 14 hours of 1262
        {"pam706", kApril, "Vstup", "HsCislo=400;Kod=60", "Hodnota6", "no row"}, // nobody to divide by
        {"pam708", kApril, "Prehled", "HsNazev=300 Údržba a doprava", "MPrumMzdaDR", "36220"},
        {"pam708", kApril, "Prehled", "HsNazev=400 Sklad", "MPrumMzdaC", ""},
        {"pam707", kApril, "Vstup", "CisStred=300;Kod=25", "Hodnota6", "157,75"},
        {"pam707", kApril, "Vstup", "CisStred=300;Kod=45", "Hodnota6", "156"}, // without overtime
        {"pam707", kApril, "Vstup", "CisStred=400;Kod=25", "Hodnota6", "0"},
        {"pam713", kApril, "Prescas", "Cis_Prac=1034", "Proc_Cerpani", "9,33"},
        {"pam713", kApril, "Prescas", "Cis_Prac=1009", "Proc_Cerpani", "0"},
        {"pam710", 202012, "Dovolena", "kdaCisPrac=1003;Typ_Kod=2", "DovBez", "24"}, // it was counted in days
        {"pam710", 202101, "Dovolena", "kdaCisPrac=1003;Typ_Kod=1", "DovBez", "24"},
        {"pam710", 202101, "Dovolena", "kdaCisPrac=1003;Typ_Kod=2", "DovBez", "3"},
        {"pmdrusov01", 201906, "Vstup", "Kod=590", "Hodnota2", "2277,32"},
        {"pmdrusov01", 201907, "Vstup", "Kod=590", "Hodnota2", "2263,92"},
        {"pam703", 202412, "ZuctVyplMezd", "CisStred=300;UcRadek=2050", "Pen", "289763"},
        {"pam703", 202501, "ZuctVyplMezd", "CisStred=300;UcRadek=2050", "Pen", "289763"},
        {"pam733", kApril, "Rozbor", "ProfCis=21;Kod=1311", "Prumer", "206,99"}, // 127 504 for 616 hours
        {"pam734", kApril, "Rozbor", "CisloProf=30", "CelkemPrum", "202,73"}, // with overtime pay, without the working-time account
        {"pam760", kApril, "Vykaz", "", "PrepOON", "1,44"}, // 246 hours of 170.5
        {"pam863", kApril, "Podklady", "", "PNpracUrazy", "2"},
        {"pam863", kApril, "Podklady", "", "PNpracUrazyNad3dny", "1"},
        {"pam863", kApril, "Podklady", "", "KdPracUrazy", "7"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(Found(c.code, month(c.period), c.set, c.keys, c.column), c.value) << c.code << ' ' << c.keys << ' ' << c.period;
}

TEST_F(SheetTest, PayCentresArePicked)
{
    struct : ReportPicker {
        int offered = 0;
        QStringList Pick(const ReportRows& rows, const std::vector<TRepColumnsRec>&, const QString&) override
        {
            // The comma first notes the number of rows and then returns the key of the first one,
            // so at least one row must be offered.
            return offered = rows.Count(), QStringList(rows.At(0).Text("kdaId"));
        }
    } picker;
    GetDB().Run("UPDATE zkdaPracPom SET kdaVS='7' WHERE kdaCisPrac IN (1034,1036)");
    for (const char* const code : {"pam713", "pam710"}) {
        manager.MakeReport({.code = code, .parameters = {{"OBDOBI", kApril}, {"P70", 5}, {"FILTER", true}}}, {.picker = &picker});
        EXPECT_EQ(picker.offered, 2) << code; // theirs, and that of those without one
    }
}

TEST_F(SheetTest, TotalsOfSeveralMonths)
{
    const ReportValues months{{"OBDOBI_OD", kJanuary}, {"OBDOBI_DO", kApril}};
    // Two cells in one comparison, 01/2026 and 04/2026 without a separator.
    EXPECT_EQ(
        Found("pmferolit06", months, "HSAX", "", "ObdobiOd") + Found("pmferolit06", months, "HSAX", "", "ObdobiDo"), "01/202604/2026");
    // The largest of the employees' sums over the four months, so the query adds up by employee
    // before it takes the maximum.
    EXPECT_EQ(Found("pmferolit04", months, "HSAX", "", "vkdDovNevyb"),
        Value("SELECT MAX(Total) FROM (SELECT SUM(vkdDovNevyb) AS Total FROM vkdMzdList WHERE vkd_obdId BETWEEN 202601 AND 202604 "
              "GROUP BY vkd_kdaId) T")
            .ToText());
}

// Drawn layouts print what stands above them, without anybody whom the user may not see.
TEST_F(SheetTest, TotalsOfItems)
{
    GetDB().Run("UPDATE cisStred SET hsCislo='D1' WHERE hsCislo='400'");
    // Boils a report down to its totals. Rows of group 1, the items, are dropped, and the others
    // become group:number:pay, such as 2:300:257648.
    const auto totals = [&](const char* code, const ReportValues& chosen) {
        ReportValues all{{"OBDOBI", kApril}, {"P270", "1315"}};
        all.insert(all.end(), chosen.begin(), chosen.end());
        const auto report = manager.MakeReport({.code = code, .parameters = all});
        // The three columns are read by the same index, so an empty cell has to keep its place as
        // an empty entry. The grand total "3::" relies on that.
        const QStringList groups = Values(*report, "Prehled", "group").split(' '),
                          numbers = Values(*report, "Prehled", "kdaCisPrac").split(' '),
                          pay = Values(*report, "Prehled", "vpapen").split(' ');
        QStringList found;
        for (int i = 0; i < groups.size(); ++i)
            if (groups[i] != "1") found.append(groups[i] + ':' + numbers[i] + ':' + pay[i]);
        return found.join(' ');
    };
    const QString all = Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202604 AND vpa_mdkodId=1315").ToText();
    for (const char* const code : {"pam725", "pam7251"}) {
        EXPECT_EQ(totals(code, {{"P70", 1}}), "3::" + all) << code;
        // The blank at the end keeps a longer amount from matching.
        EXPECT_TRUE(totals(code, {{"P70", 3}}).contains("2:300:257648 ")) << code;
        EXPECT_TRUE(totals(code, {{"P70", 3}}).contains("2::")) << code; // D1 is no number
        // There are items here, but no totals. A set without rows would still give one empty entry
        // and so "::".
        EXPECT_EQ(totals(code, {{"P70", 3}, {"FILTER", true}}), "") << code;
    }
    // Who changed his profession has a row for each; the total is one of all months.
    GetDB().Run("UPDATE zsaaProfese SET saaKateg_cisId=NULL UPDATE vpaVyplPaska SET vpa_saaId=vpa_saaId+1 WHERE vpa_obdId=202601");
    const ReportValues months{{"OBDOBI_OD", kJanuary}, {"OBDOBI_DO", kApril}, {"P270", "1315"}};
    for (const char* const row :
        {"group=1;obd_odDo=202601 - 202601", "group=1;obd_odDo=202602 - 202604", "group=3;obd_odDo=202601 - 202604"})
        EXPECT_NE(Found("pam7251", months, "Prehled", row, "vpapen"), "no row") << row;
    SeeOnlyCentre("300");
    // The grand total equals that of the one visible centre, so it holds nothing of the others.
    EXPECT_EQ(totals("pam725", {{"P70", 3}}), "2:300:257648 3::257648");
}

// Each plant has its own employees, though they have the same numbers.
TEST_F(SheetTest, OfPlants)
{
    // The CROSS JOIN gives both plants a full copy of the sheets and payslips with the same
    // employee keys. Shifting vkdId by 10000 times the plant and numbering the payslip lines anew
    // keeps the copies from colliding. SELECT * goes by position, so #sheets has to list its
    // columns in the order of GvkdMzdList.
    GetDB().Run(R"(
        INSERT INTO GSeznamZZ (gzzCislo,gzzNazev) VALUES ('1','Brno'),('2','Praha')
        SELECT gzzId, V.*, kdoId, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdoInternalName, kdoRodCislo, kdoDatNar,
            CASE gzzCislo WHEN '1' THEN kdoPohlavi ELSE 'M' END AS kdoPohlavi, kdaPrimarniPP, NULLIF('','') AS adrKodZUJ
          INTO #sheets
          FROM vkdMzdList V JOIN zkdOsoba ON kdo_obdId=vkd_obdId AND kdoId=vkd_kdoId JOIN zkdaPracPom ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId CROSS JOIN GSeznamZZ
        UPDATE #sheets SET vkdId=vkdId+10000*gzzId
        INSERT INTO GvkdMzdList SELECT * FROM #sheets
        INSERT INTO GvpaVyplPaska (vpaId,vpa_gzzId,vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaFond,vpaKategorie,vpaDruhPomeru,vpaSoz,vpaAnoSoz,vpaHod,vpaDny,vpaPocet,vpaPen)
          SELECT ROW_NUMBER() OVER (ORDER BY gzzId), gzzId, vpa_obdId, vpa_kdaId, vpa_kdoId, vpa_mdkodId, vpaFond, Kateg, vpaDruhPomeru, vpaSoz, vpaAnoSoz, vpaHod, vpaDny, vpaPocet, vpaPen
          FROM acvPolozkyStredisek CROSS JOIN GSeznamZZ)");
    const ReportValues april{{"OBDOBI", kApril}};
    const double wages = Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202604 AND vpaFond IN (1,2,3)").ToDouble();
    for (const SheetPlace& place : std::vector<SheetPlace>{{"pam503", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "900"},
             {"pam505", "CerpaniFondu", "HsCislo", "", "Kod", "100040"}, {"pam506", "Vstup", "HsCislo", "", "Kod", "33"}}) {
        const Amounts found = Find(*manager.MakeReport({.code = place.code, .parameters = april}), place);
        EXPECT_EQ(found, (Amounts{{"1", wages}, {"2", wages}})) << place.code;
    }
    // The batch made everybody in plant 2 a man, so that plant must be missing from the result,
    // not stand there with 0.
    const SheetPlace women{"pam506", "Vstup", "HsCislo", "", "Kod", "44"};
    EXPECT_EQ(Find(*manager.MakeReport({.code = women.code, .parameters = april}), women), (Amounts{{"1", 15.}}));
    const QString ofOne = Found("pam760", april, "Vykaz", "", "Mzdy"), ofBoth = Found("pam560", april, "Vykaz", "", "Mzdy");
    EXPECT_GT(ofOne.toDouble(), 0);
    EXPECT_EQ(ofBoth.toDouble(), 2 * ofOne.toDouble());
}

// More columns than stored layouts have places for; without managers the total of staff gives way
TEST_F(SheetTest, EveryCategory)
{
    GetDB().Run("UPDATE cisCisel SET cisPopis=cisNumKod WHERE cis_tcId=100");
    for (const auto& [categories, expected] : {std::pair("10", "1|2|3|4|5|Celkem dělníci|6|7|8|Celkem THP|9|10|Celkem Manager|CELKEM"),
             {"8", "1|2|3|4|5|Celkem dělníci|6|7|8|CELKEM"}}) {
        // "%%1" leaves one percent sign before the argument, so the SQL reads saaId%10 and spreads
        // the professions over 10001 to 10010. With 8 it ends at 10008, and the managers'
        // categories 9 and 10 stay unused.
        GetDB().Run(QStringLiteral("UPDATE zsaaProfese SET saaKateg_cisId=10001+saaId%%1").arg(categories));
        const auto report = manager.MakeReport({.code = "pam705", .parameters = {{"OBDOBI", kApril}}});
        QStringList captions;
        for (int i = 1; report->FindSet("Hlavicka")->data->FindField("Kat" + QString::number(i)); ++i)
            captions.append(Values(*report, "Hlavicka", "Kat" + QString::number(i)));
        EXPECT_EQ(captions.join('|'), expected);
    }
}
