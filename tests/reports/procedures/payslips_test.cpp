// Payslips of the sample company's closed April, and of one employee with as many items as a test wants.
#include "../manager/report_test.h"
#include "reports/procedures/procedures.h"

namespace {

// Year and month in one number, as the database keeps periods.
constexpr int kPeriod = 202604;
constexpr int kEmployee = 1001; // employment, person and personal number alike

ReportRun Payslips(const char* code) { return {.code = code, .parameters = {{"OBDOBI", kPeriod}}}; }

}

// Tests replace the lines of one employee in the database, build a payslip and read its columns
// back as short texts. GiveLines has to come before MakeReport, as the report takes its rows from
// the database.
struct PayslipTest : ReportTest {
    // Replaces all lines of the employee in the period, so the payslip shows just these. Codes
    // below 3000 get one hour, the others none. The same code may come more than once.
    static void GiveLines(const std::vector<std::pair<int, double>>& amounts)
    {
        GetDB().Run("DELETE FROM vpaVyplPaska WHERE vpa_kdaId=@id AND vpa_obdId=@period", {{"id", kEmployee}, {"period", kPeriod}});
        for (const auto& [code, amount] : amounts)
            GetDB().Run("INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaHod,vpaPen) VALUES "
                        "(@period,@id,@id,@code,@hours,@amount)",
                {{"period", kPeriod}, {"id", kEmployee}, {"code", code}, {"hours", code < 3000 ? 1 : 0}, {"amount", amount}});
    }
    // So many different wage codes with an amount, from the first one on
    static std::vector<std::pair<int, double>> Items(int first, int count)
    {
        std::vector<std::pair<int, double>> items;
        // Leaves out codes 1390 to 1399, 7900 to 7909 and 7980 to 7989. TOP gives fewer codes than
        // asked for if the table has no more, and the counts that the tests expect rest on its
        // having enough.
        for (const QString& code : Rows(QStringLiteral("SELECT TOP %1 mdkodId FROM mdkodZVP WHERE mdkodId>=%2 AND FLOOR(mdkodId/10) NOT IN "
                                                       "(139,790,798) ORDER BY mdkodId")
                                            .arg(count)
                                            .arg(first)))
            items.emplace_back(code.toInt(), 100);
        return items;
    }
    // A column of the payslip's rows, as far as it is filled: "7000 7010 - 8102"
    static QString Column(const Report& report, const char* column, int employment = kEmployee)
    {
        const DataSet& rows = *report.FindSet("VPA")->data;
        QStringList values;
        for (int i = 0; i < rows.RecordCount(); ++i)
            if (rows.ValueAt(i, rows.FieldByName("vpa_kdaId").Index()).ToInt() == employment) {
                const QString value = rows.ValueAt(i, rows.FieldByName(column).Index()).ToText();
                values.append(value.isEmpty() ? "-" : value);
            }
        while (!values.isEmpty() && values.last() == "-") values.removeLast();
        return values.join(' ');
    }
};

TEST_F(PayslipTest, SumsAreThoseOfTheWageSheet)
{
    // The same month in three reports that get their sums separately: items in columns, a form
    // with fixed places and the wage sheet. Each is held against the others and against the
    // database.
    const auto items = manager.MakeReport(Payslips("pam7931"));
    const auto forms = manager.MakeReport(Payslips("pam7941"));
    const DataSet& rows = *items->FindSet("VPA")->data;
    const DataSet& form = *forms->FindSet("VyplPaska")->data;
    const auto whole = manager.MakeReport(Payslips("pam7932"));
    // 0 for somebody the wage sheet doesn't have, which then differs from his real sums and fails
    // the test.
    const auto ofWhole = [&](int id, const char* column) {
        const DataSet& people = *whole->FindSet("OpisUvpSub")->data;
        for (int row = 0; row < people.RecordCount(); ++row)
            if (people.ValueAt(row, people.FieldByName("vkd_kdaId").Index()).ToInt() == id)
                return people.ValueAt(row, people.FieldByName(column).Index()).ToDouble();
        return 0.;
    };
    const auto value = [&](int row, const char* field) { return form.ValueAt(row, form.FieldByName(field).Index()).ToDouble(); };
    int checked = 0;
    for (int i = 0; i < form.RecordCount(); ++i) {
        const int id = int(value(i, "Id"));
        // Who has two jobs gets the pay of both with the first.
        if (Value(QStringLiteral(
                      "SELECT COUNT(*) FROM zkdaPracPom A JOIN zkdaPracPom B ON A.kda_kdoId=B.kda_kdoId AND A.kda_obdId=B.kda_obdId "
                      "WHERE A.kda_obdId=%1 AND A.kdaId=%2")
                      .arg(kPeriod)
                      .arg(id))
                .ToInt()
            > 1)
            continue;
        const double paid = value(i, "Kvyplate");
        // The form must add up by itself: income, overpaid tax and NDcelkemPen, less insurance,
        // tax and deductions, is what is paid out.
        EXPECT_NEAR(value(i, "CelkemPrijmy") + value(i, "DanPreplatek") + value(i, "NDcelkemPen") - value(i, "DanZakonPoj")
                - value(i, "DanCelkem") - value(i, "SrazCelkem"),
            paid, 0.01)
            << id;
        // Codes 1100 to 6999 add, 7000 to 7199 take away: 30000 under 1317 and 2000 under 7000
        // give 28000. Later deductions don't belong to net income.
        const double net =
            Value(QStringLiteral("SELECT SUM(CASE WHEN vpa_mdkodId<7000 THEN vpaPen ELSE -vpaPen END) FROM vpaVyplPaska WHERE "
                                 "vpa_obdId=%1 AND vpa_kdaId=%2 AND vpa_mdkodId BETWEEN 1100 AND 7199")
                      .arg(kPeriod)
                      .arg(id))
                .ToDouble();
        EXPECT_NEAR(ofWhole(id, "PrijemCelkem"), net, 0.01) << id;
        EXPECT_NEAR(value(i, "udajCistaMzda"), ofWhole(id, "PrijemCisty"), 0.01) << id;
        // What a reader gets who adds up the left column and takes away the right one.
        double left = 0;
        for (int row = 0; row < rows.RecordCount(); ++row) {
            const auto cell = [&](const char* field) { return rows.ValueAt(row, rows.FieldByName(field).Index()); };
            if (cell("vpa_kdaId").ToInt() != id) continue;
            left += cell("vpaPen").ToDouble();
            // The right column also holds lines that don't lessen the pay, so only codes 7000 to
            // 7999 count: of 5600, 7000 and 8102 just the middle one.
            if (cell("vpaKod_S").ToInt() >= 7000 && cell("vpaKod_S").ToInt() < 8000) left -= cell("vpaPen_S").ToDouble();
            for (const auto& [text, amount] :
                {std::pair("K výplatě", paid), {"Čisty příjem", net}, {"Čistá mzda", ofWhole(id, "PrijemCisty")}})
                if (cell("RekapText").ToText().startsWith(QString::fromUtf8(text))) {
                    // The label may go on, as in "K výplatě na účet", so only its beginning is
                    // compared. A label that a payslip doesn't have is passed over.
                    EXPECT_NEAR(cell("RekapHodn").ToDouble(), amount, 0.01) << id << text;
                }
        }
        EXPECT_NEAR(left, paid, 0.01) << id;
        ++checked;
    }
    // People with two jobs are skipped above; this makes sure that enough others were left.
    EXPECT_GT(checked, 50);
}

TEST_F(PayslipTest, ItemsStandInTheirColumns)
{
    // 20 earnings and 10 deductions, few enough for either layout.
    std::vector<std::pair<int, double>> lines = Items(3000, 20);
    const auto deductions = Items(7300, 10);
    lines.insert(lines.end(), deductions.begin(), deductions.end());
    GiveLines(lines);
    const auto two = manager.MakeReport(Payslips("pam7931"));
    // 19 spaces are 20 codes on the left, 9 are 10 on the right.
    EXPECT_EQ(Column(*two, "vpaKod").count(' '), 19);
    EXPECT_EQ(Column(*two, "vpaKod_S").count(' '), 9);
    const auto one = manager.MakeReport(Payslips("pam7934"));
    // In one column they follow each other with an empty row between: 20 + 1 + 10 = 31.
    EXPECT_EQ(Column(*one, "vpaKod").split(' ').size(), 31);
    EXPECT_EQ(Column(*one, "vpaKod").split(' ')[20], "-") << "before the deductions";
    // The rows are numbered to the end, also those without an item: 45 is all that fits.
    EXPECT_EQ(Column(*one, "RowId").split(' ').size(), 45);

    // A benefit stands with the deductions, although its code is lower than that of sickness.
    GiveLines({{1317, 30000}, {6903, 500}, {7000, 2000}, {8102, 800}});
    // The benefit comes from a table of its own and not from the lines given above.
    GetDB().Run("INSERT INTO rdnBenefity (rdnb_kdoId,rdnb_mdkodId,rdnb_obdId,rdnbPen) VALUES (@id,5600,@period,1000)",
        {{"id", kEmployee}, {"period", kPeriod}});
    const auto benefit = manager.MakeReport(Payslips("pam7931"));
    EXPECT_EQ(Column(*benefit, "vpaKod"), "1317 6903");
    // An empty row parts 8102 from the deductions.
    EXPECT_EQ(Column(*benefit, "vpaKod_S"), "5600 7000 - 8102");
}

TEST_F(PayslipTest, TooManyItemsAreRefusedByName)
{
    // One more than the 45 rows of this payslip.
    GiveLines(Items(3000, 46));
    const auto report = manager.MakeReport(Payslips("pam7934"));
    // Stops here if there is no message, because the next line reads the first one.
    ASSERT_EQ(observer.messages.size(), 1);
    EXPECT_TRUE(observer.messages[0].startsWith("1001 Pechánek Vladimír\r\nPásku nelze vytisknout")) << observer.messages[0].toStdString();
    // The spaces on both sides make whole numbers of the search and let the first and the last one
    // match too. Only the payslip that doesn't fit is left out, the others are still made.
    EXPECT_FALSE((' ' + Values(*report, "VKD", "CisPrac") + ' ').contains(" 1001 "));
    EXPECT_TRUE((' ' + Values(*report, "VKD", "CisPrac") + ' ').contains(" 1002 "));
}

TEST_F(PayslipTest, OvertimeStandsInTheFirstPlaceThatIsFree)
{
    // Takes the first value of each column, which belongs to the employee with the given lines
    // because he stands first in the report.
    const auto overtime = [&](const std::vector<std::pair<int, double>>& lines) {
        GiveLines(lines);
        const auto report = manager.MakeReport(Payslips("pam7941"));
        return Values(*report, "VyplPaska", "PriplPrescas1Pen").section(' ', 0, 0) + '/'
            + Values(*report, "VyplPaska", "PriplPrescas2Pen").section(' ', 0, 0);
    };
    // Lines of one code are added up, 100 + 200 = 300, and the next code gets the second place.
    // With 1205 alone the same 50 moves to the first place and the second shows 0.
    EXPECT_EQ(overtime({{1200, 100}, {1200, 200}, {1205, 50}}), "300/50");
    EXPECT_EQ(overtime({{1205, 50}}), "50/0");
}

TEST_F(PayslipTest, NobodySeesPayslipsOfOtherCentres)
{
    SeeOnlyCentre("300");
    // Both kinds of payslip, as each has its people in a set of another name.
    for (const auto& [code, set] : {std::pair("pam7931", "VKD"), {"pam7941", "VyplPaska"}}) {
        const auto report = manager.MakeReport(Payslips(code));
        const QStringList numbers = Values(*report, set, "CisPrac").split(' ', Qt::SkipEmptyParts);
        // An empty report would pass the loop without showing anything.
        EXPECT_FALSE(numbers.isEmpty());
        for (const QString& number : numbers)
            EXPECT_EQ(Value("SELECT hsCislo FROM kdaPracPom JOIN cisStred ON hsId=kdaHs_hsId WHERE kdaCisPrac=" + number).ToText(), "300");
    }
}

namespace {

// Stands for the window that a report is started from: it has a form class and answers by name. A
// name it doesn't know gives an empty value, as for a field that isn't filled.
struct Window : ReportCaller {
    QString formClass;
    std::map<QString, Variant> values;
    QString FormClass() const override { return formClass; }
    Variant Value(const QString& name) const override
    {
        const auto found = values.find(name);
        return found == values.end() ? Variant() : found->second;
    }
};

}

// 1011 has a second employment, 2011.
TEST_F(PayslipTest, AWindowGetsThePayslipsOfItsPerson)
{
    Window window;
    // The report gets no parameters, so period and person can come only from the window. The
    // result is the people, a colon and the first amount.
    const auto numbers = [&](const char* formClass, const std::map<QString, Variant>& values) {
        window.formClass = formClass;
        window.values = values;
        const auto report = manager.MakeReport({.code = "pam7931"}, {.caller = &window});
        return Values(*report, "VKD", "CisPrac") + ": " + Values(*report, "VPA", "vpaPen").section(' ', 0, 0);
    };
    // Makes the second employment the main one, so that the order by importance differs from the
    // order by number.
    GetDB().Run("UPDATE zkdaPracPom SET kdaPrimarniPP=CASE WHEN kdaCisPrac=2011 THEN 1 ELSE 0 END WHERE kda_kdoId=1011");
    EXPECT_EQ(numbers("TfrmVP2EMail", {{"OBDOBI", kPeriod}, {"RECID", "1011"}}).section(':', 0, 0), "2011 1011") << "the main one first";
    // With TESTVP the amount is the person's number instead of his pay.
    EXPECT_EQ(numbers("TfrmVP2EMail", {{"OBDOBI", kPeriod}, {"RECID", "1002"}, {"TESTVP", true}}), "1002: 1002");
    // Without RECID there is no set at all, and "no" is the first word of the answer for a missing
    // set.
    EXPECT_EQ(numbers("TfrmVP2EMail", {{"OBDOBI", kPeriod}}), "no set: no") << "a mail to nobody must not carry the payslips of all";
    // This window gives no period, so the current one applies; it is kept in memory and has to be
    // set again after the change.
    GetDB().Run("UPDATE cisObdobi SET obdAktualni=CASE WHEN obdId=@period THEN 1 ELSE 0 END", {{"period", kPeriod}});
    shared->SetCurrentPeriod();
    // By number here, although 2011 is still the main employment.
    EXPECT_EQ(numbers("TfrmPracPomery", {{":FILTER", "1011"}}).section(':', 0, 0), "1011 2011");
}

TEST_F(PayslipTest, ASampleFillsEveryPlace)
{
    // No period and no employee: the sample is filled in without asking for either.
    TacContainer run({.code = "pam7921"});
    Pam7941Sample(run);
    const std::vector<ReportSet> sets = run.Publish();
    const DataSet& form = *sets.at(0).data;
    QStringList found;
    for (const char* field : {"CisPrac", "Prof1Cislo", "Kvyplate", "Obdobi"}) found.append(form.FieldByName(field).Value().ToText());
    // Numbers show nines and texts show letters, as wide as the places they fill, so an empty
    // place on the paper stands out.
    EXPECT_EQ(found.join(' '), "99999 XXXXX 999990000 RRRRMM");
}

TEST_F(PayslipTest, NotesThatWereTypedArePrintedAtEveryCustomerWhoHasThem)
{
    // The note of March must not turn up in April, whatever the type. The third one is typed with
    // a monthly item and not for the payslip.
    GetDB().Run("INSERT INTO infProtokol (zprUloha,zpr_obdId,zpr_kdaId,zprZprava) VALUES "
                "('TEXT_VP',202604,1001,'Děkujeme'),('TEXT_VP',202603,1001,'březen'); INSERT INTO zmdaMesData "
                "(mda_obdId,mdaId,mda_kdaId,mda_mdkodId,mdaPoznamka) VALUES (202604,99999,1001,1010,'vstup')");
    // Both types print the payslip's own note; 62 puts the one from the monthly item before it.
    for (const auto& [type, notes] : {std::pair(76, "Děkujeme"), {62, "vstup Děkujeme"}}) {
        GetDB().Run(QStringLiteral("UPDATE _Organization SET sogType=%1").arg(type));
        // The type is read from settings in memory, so without this both rounds would run with the
        // old one.
        shared->LoadSettings();
        EXPECT_EQ(Values(*manager.MakeReport(Payslips("pam7931")), "ZPR", "zprZprava"), notes) << type;
    }
}
