// What the window of reports offers for each of them.
#include "report_test.h"
#include "reports/manager/report_offer.h"

// Of 2026 January to April are closed, May is current; nobody has calculated it yet.
TEST_F(ReportTest, EachReportOffersTheMonthsItCanBeMadeFor)
{
    LogInAs("jana");
    constexpr struct {
        const char *report, *offered, *chosen;
    } kCases[] = {
        {"pam601", "202612-202601", "202605"},
        {"pam6101", "202612-202601", "202606"},
        {"pam6111", "202605-202601", "202604"},
        {"pam6192", "202612-202601", "202612"},
        {"pam650", "202605-202601", "202605"},
        {"pam6821", "202604-202601", "202604"},
        {"pam7295", "202606-202601", "202605"},
        {"pam873", "202604-202601", "202604"},
        {"PAM7931", "202604-202601", "202604"},
        {"pam999", "202603-202602", "202603"},
    };
    for (const auto& [report, offered, chosen] : kCases) {
        const QString limits = qstrcmp(report, "pam999") == 0 ? ", @from=202602, @to=202603" : "";
        GetDB().Run(QStringLiteral("EXEC AddReport '%1', 'Sestava', 'Report', @group=20, @parameters='60'%2").arg(report, limits));
        const ReportParameters parameters = ReadReportParameters(report);
        ASSERT_EQ(parameters.all.size(), 1u) << report;
        const auto& options = parameters.all[0].options;
        EXPECT_EQ(options.front().value.ToText() + '-' + options.back().value.ToText(), offered) << report;
        EXPECT_EQ(parameters.all[0].value.ToText(), chosen) << report;
    }
    GetDB().Run("UPDATE cisObdobi SET obdStav=0");
    EXPECT_FALSE(ReadReportParameters("pam7931").canRun);
}

TEST_F(ReportTest, RangesCannotEndBeforeTheyBegin)
{
    GetDB().Run("EXEC AddReport 'pam998', 'Sestava', 'Report', @group=20, @parameters='40,41,50,51'");
    ReportParameters parameters = ReadReportParameters("pam998");
    const ReportParameter &from = parameters.all[0], &yearFrom = parameters.all[1], &to = parameters.all[2], &yearTo = parameters.all[3];
    EXPECT_EQ(from.value.ToInt(), 202601); // the year's first
    EXPECT_EQ(to.value.ToInt(), 202604);
    parameters.Set(50, 202603);
    EXPECT_EQ(parameters.Options(from).front().text, "03 / 2026");
    parameters.Set(40, 202602);
    EXPECT_EQ(parameters.Options(to).back().text, "02 / 2026");
    EXPECT_EQ(parameters.WhyRefused(yearFrom, 2026), "");
    EXPECT_EQ(parameters.WhyRefused(yearFrom, 2027), "Mimo povolený rozsah (hodnota nesmí být větší než 2026)!");
    EXPECT_EQ(parameters.WhyRefused(yearTo, 2025), "Mimo povolený rozsah (hodnota nesmí být menší než 2026)!");
}
