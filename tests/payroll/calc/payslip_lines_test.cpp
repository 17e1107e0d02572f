// What the writers put on a payslip line, and what they count besides.
#include "case_state.h"
#include "payroll/calc/payslip_lines.h"
#include <gtest/gtest.h>
#include <limits>

using namespace payroll;

TEST(PayslipLines, FundHoursAndOrder)
{
    CaseState c(202505);
    EmploymentState& e = c.Start().employments.front();
    TVetaProf key = HomeKey(e);
    key.zakazka = " 12 ";
    Profese(e, {.mdkodId = 1205, .key = key, .pen = 100, .hod = 3});
    // A job number of blanks only is stored as empty, while the blanks around 12 above are kept.
    // The amount of a fictive line goes to vpaPenFiktivni and leaves vpaPen at 0, so it isn't
    // mistaken for pay.
    key.zakazka = "  ";
    Profese(e, {.mdkodId = 1230, .key = key, .pen = 100, .hod = 3, .fiktivni = true});
    ASSERT_EQ(e.lines.size(), 2u);
    EXPECT_EQ(e.lines[0].vpaHodFond, 3);
    EXPECT_EQ(e.lines[0].vpaZakazka, " 12 ");
    EXPECT_EQ(e.lines[1].vpaHodFond, 0);
    EXPECT_EQ(e.lines[1].vpaZakazka, "");
    EXPECT_EQ(e.lines[1].vpaPen, 0);
    EXPECT_EQ(e.lines[1].vpaPenFiktivni, 100);
}

TEST(PayslipLines, AnAmountThatIsNoNumberIsAGrossDefect)
{
    CaseState c(202505);
    EmploymentState& e = c.Start().employments.front();
    // NaN compares false with every number, so an ordinary range check can let it through. The 8
    // hours must not be counted either, or the sheet would hold hours that no payslip line
    // explains.
    VetaNahrad(e, {.mdkodId = 3000, .pen = std::numeric_limits<double>::quiet_NaN(), .dny = 1, .hod = 8});
    EXPECT_TRUE(e.lines.empty());
    EXPECT_EQ(e.sheet.vkdHodOstPl, 0);
    EXPECT_TRUE(c.output.log.grossDefects);
    EXPECT_TRUE(c.Logged("chyba při zápisu do tabulky * vpaVyplPaska * - sys.kód 3000"));
}

TEST(PayslipLines, AbsencesAreCounted)
{
    CaseState c(202505);
    EmploymentState& e = c.Start().employments.front();
    // The day counter keeps whole days, so 2.5 becomes 2, while all 20 hours are counted. Hours
    // and days are separate: the next row adds 8 worked hours without a worked day.
    VetaNahrad(e, {.mdkodId = 3201, .dny = 2.5, .hod = 20});
    VetaNahrad(e, {.mdkodId = 3521, .hod = 8});
    VetaNahrad(e, {.mdkodId = 5500, .pen = 900});
    EXPECT_EQ(e.sheet.vkdPdNeplPr, 2);
    EXPECT_EQ(e.HodNeplDov, 20);
    EXPECT_EQ(e.sheet.vkdPdOdprac, 0);
    EXPECT_EQ(e.sheet.vkdHodOdprac, 8);
    // The refund is collected on the person, not on the employment's sheet.
    EXPECT_EQ(c.state->taxRefund, 900);
}

TEST(PayslipLines, DeductionsTakeOnlyWhatIsLeft)
{
    CaseState c(202505);
    EmploymentState& e = c.Start().employments.front();
    // The first deduction leaves 1000.3 - 700.1 = 300.2. Both attempts at 500 fail and must take
    // nothing, not even a part, or the final 300.2 would no longer fit.
    c.state->incomeTotal = 1000.3;
    Deduction d;
    d.kdsNeodesilat = true;
    d.kds_cucId = 4;
    d.kds_subId = 9;
    EXPECT_TRUE(SrazkyStaci(e, {.mdkodId = 7400, .penRuc = 700.1, .srazit = 700.1, .srazka = &d}));
    EXPECT_FALSE(SrazkyStaci(e, {.mdkodId = 7300, .nazev = "x", .penRuc = 500, .srazit = 500}));
    EXPECT_FALSE(SrazkyStaci(e, {.mdkodId = 7400, .penRuc = 500, .srazit = 500}));
    // Binary subtraction may leave the rest a hair off 300.2, so the comparison has to tolerate
    // that.
    EXPECT_TRUE(SrazkyStaci(e, {.mdkodId = 7400, .penRuc = 300.2, .srazit = 300.2})) << "exactly the rest";
    // Three lines come from four calls: the refused deduction with a name leaves a line with
    // amount 0 and a log entry, the refused one without a name leaves no line.
    ASSERT_EQ(e.lines.size(), 3u);
    // kdsNeodesilat keeps the row's account id 4 off the line, while the subject id 9 is still
    // copied.
    EXPECT_EQ(e.lines[0].vpa_cucId, 0);
    EXPECT_EQ(e.lines[0].vpa_subId, 9);
    EXPECT_EQ(e.lines[1].vpaPen, 0);
    EXPECT_NEAR(c.state->deductionsTotal, 1000.3, 1e-9);
    EXPECT_TRUE(c.Logged("nejde srazit x (500,00 Kč)"));
}

TEST(PayslipLines, WorkedDaysSplitSickPayWithoutLosingACrown)
{
    CaseState c(202505); // the 5th is a Monday
    EmploymentState& e = c.Start().employments.front();
    // The calendar is needed to count working days in each part, as the sickness spans two
    // weekends.
    e.EvidHod = c.month.days;
    BenefitRow benefit;
    benefit.vpnId = 1;
    benefit.vpn_mdkodId = 6900;
    benefit.vpnZV = 4;
    benefit.vpnNemocenOd = QDate(2025, 5, 5);
    benefit.vpnNemocenDo = QDate(2025, 5, 18);
    // Work on the 7th, 12th and 13th makes three days and cuts the sickness into three parts. The
    // 7 working days left, at 8 hours, give the 56 hours below.
    benefit.vpnPraceVeDnech = "7-7;12-13;";
    benefit.vpnKdOdprac = 3;
    benefit.vpnHodBez = 56;
    benefit.vpnPenNahrVd = 7001;
    EXPECT_EQ(VetaDavky(e, benefit, true), 7001);
    struct Part {
        int from, to, days;
        double pen;
    };
    // 7001 over 7 days is 1000.14 a day. The first two parts get 2000 each and the last takes the
    // remainder, 3001, so the parts add up to the amount exactly.
    const Part parts[] = {{5, 6, 2, 2000}, {8, 11, 2, 2000}, {14, 18, 3, 3001}};
    ASSERT_EQ(e.lines.size(), std::size(parts));
    for (size_t i = 0; i < std::size(parts); ++i) {
        const PayslipLine& line = e.lines[i];
        EXPECT_EQ(line.vpa_mdkodId, 3100);
        EXPECT_EQ(line.vpaOd.day(), parts[i].from);
        EXPECT_EQ(line.vpaDo.day(), parts[i].to);
        EXPECT_EQ(line.vpaDny, parts[i].days);
        EXPECT_EQ(line.vpaPen, parts[i].pen);
    }
}

TEST(PayslipLines, EnforcementTexts)
{
    CaseState c(202505);
    EmploymentState& e = c.Start().employments.front();
    Deduction d;
    d.kds_mdkodId = 7312;
    d.kdsDoklad = "EX 5";
    // A debt of 0 gives the text for the end of the instalments, any other shown amount the text
    // for a changed debt. The code decides between insolvency and enforcement.
    EXPECT_EQ(ZprExekuce(e, d, 0), "insolvence, ukončení splátky (Doklad EX 5)");
    // Resetting the row clears the document number, so the second text has to identify the
    // deduction by its bank account.
    d = {};
    d.kds_mdkodId = 7331;
    d.kds_cucId = 2;
    d.BankUcet = "19-123/0100";
    EXPECT_EQ(ZprExekuce(e, d, 1500.5), "exekuce, změna dluhu na 1500,50 Kč (účet 19-123/0100)");
}
