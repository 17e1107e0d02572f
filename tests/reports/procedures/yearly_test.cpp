// The papers of a whole year agree with each other and with what was paid.
#include "../manager/report_test.h"
#include "reports/manager/tax_office_file.h"

struct YearTest : ReportTest {
    YearTest()
        : ReportTest(payroll::LiveSampleYear)
    {
    }
    std::unique_ptr<Report> Make(const char* code, const ReportValues& chosen = {{"OBDOBI_OD", 202601}, {"OBDOBI_DO", 202612}})
    {
        return manager.MakeReport({.code = code, .parameters = chosen});
    }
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
        return Value("SELECT ISNULL(SUM(vpaPen),0) FROM vpaVyplPaska WHERE vpa_obdId/100=2026 AND " + condition).ToDouble();
    }
};

TEST_F(YearTest, PapersAgree)
{
    const auto statement = Make("pam8701");
    const double advances = Sum(*statement, "Soucty", "ZalDanSpocit"), bonuses = Sum(*statement, "Soucty", "BonusCelk");
    EXPECT_EQ(advances, 1845557);
    EXPECT_EQ(bonuses, 127630);
    const auto certificates = Make("pam8758");
    double taxes = 0;
    for (int period = 202601; period <= 202612; ++period) taxes += Sum(*Make("pam771", {{"OBDOBI", period}}), "Vstup", "DanCelkem");
    const struct {
        const char *paper, *set, *column;
        double expected;
    } kSums[] = {{"pam8758", "Dane", "DanZaloha", advances}, {"pam8758", "Dane", "DanBonusVypl", bonuses},
        {"pam8744", "Dane", "vkdDanSraz", Paid("vpa_mdkodId/10=711")},
        {"pam871", "Soucty", "DanSpocit", Paid("vpa_mdkodId/10=711 AND vpa_obdId<202612")}, // each month shows that before
        {"pam876", "Odbory", "PrispRok", Paid("vpa_mdkodId=7750")}, {"pam776", "Odbory", "Prispevek", Paid("vpa_mdkodId=7750")},
        {"pam869", "PenzeCelkem", "PrispFiNakl", Paid("vpa_mdkodId=8102")}, {"pam890", "Mzda", "HrMzdCelk", Paid("vpa_mdkodId<7000")}};
    for (const auto& [paper, set, column, expected] : kSums)
        EXPECT_NEAR(Sum(*Make(paper), set, column), expected, 0.01) << paper << ' ' << column;
    EXPECT_EQ(taxes, advances - bonuses);

    const auto settlements = Make("pam8777", {{"ROK", 2026}});
    const double refunds = Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202703 AND vpa_mdkodId/10=550").ToDouble();
    EXPECT_EQ(refunds, 48597);
    EXPECT_EQ(Sum(*settlements, "Osoba", "rdaVyrDane"), refunds);
    EXPECT_EQ(Sum(*settlements, "Osoba", "VracenaDan") + Sum(*settlements, "Osoba", "rdaDoplBonusu"), refunds);

    const auto sheets = Make("pam8971");
    const DataSet& lines = *sheets->FindSet("VKD_Souhrn")->data;
    const auto cell = [&](int row, const char* column) { return lines.ValueAt(row, lines.FieldByName(column).Index()); };
    int checked = 0;
    for (int row = 0; row < lines.RecordCount(); ++row) {
        if (cell(row, "Pol_Txt").ToText() != "Příjem celkem") continue;
        const QString person = cell(row, "vkd_kdoId").ToText();
        EXPECT_NEAR(cell(row, "Udaj_Celk").ToDouble(), Paid("vpa_mdkodId BETWEEN 7200 AND 7999 AND vpa_kdoId=" + person), 0.01)
            << person.toStdString();
        ++checked;
    }
    EXPECT_GT(checked, 50);
}

TEST_F(YearTest, TheOfficesFileHasTheStatementsFigures)
{
    const auto statement = manager.MakeReport({.code = "pam8701", .parameters = {{"OBDOBI_DO", 202612}}, .output = "Export"});
    const QString file = QString::fromLatin1(WriteEpoXml(*statement).content);
    for (const char* const part :
        {"kc_dpzii01=\"1845557\"", "kc_dpzii03a=\"127630\"", "kc_dpzii08=\"1717927\"", "<VetaB c_obce_zuj=\"599998\"", "h_k_stat=\"SK\""})
        EXPECT_TRUE(file.contains(part)) << part << '\n' << file.toStdString();
}

TEST_F(YearTest, StartedOnPeopleAndSettlements)
{
    struct Screen final : ReportCaller {
        ReportValues record;
        QString FormClass() const override { return "TfrmOsobaViewer"; }
        Variant Value(const QString& name) const override
        {
            for (const auto& [known, value] : record)
                if (known == name) return value;
            return {};
        }
    } screen;
    screen.record = {{":FILTER", "1001,1059"}};
    const auto certificates = manager.MakeReport({.code = "pam8758"}, {.caller = &screen});
    EXPECT_EQ(Values(*certificates, "PracPomer", "CisPrac"), "1001 1059");
    EXPECT_EQ(Values(*certificates, "PracPomer", "DanZaloha"), "307157 23795");
    screen.record = {{"rda_kdoId", 1006}, {"rda_rokId", 2026}};
    const auto settlement = manager.MakeReport({.code = "pam8777"}, {.caller = &screen});
    EXPECT_EQ(Values(*settlement, "Osoba", "rdaVyrDane"), "22472");
}
