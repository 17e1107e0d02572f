// From the gross results of a month to the pay-out. Each case starts with wage sheets as the gross phases leave them.
#include "case_state.h"
#include "payroll/calc/phases.h"
#include "statutory.h"
#include <gtest/gtest.h>

using namespace payroll;

namespace {
// The kind set here decides which code the pay-out comes back on. The tests read it as 7900 +
// kind, so kind 3 is looked for on 7903 and kind 5 on 7905.
Deduction PayOutRow(int kind)
{
    Deduction row = DeductionRow(7900);
    row.cisZpVypl = kind;
    row.kds_cucId = 8;
    return row;
}

// Works in a fixed order: set up c, call Earn for an employment that has pay, then Pay. The person
// pointer stays null until the first Earn, so nothing may go through it before that.
struct Month {
    explicit Month(int obdId)
        : c(obdId)
    {
        SetStatutory(c.run, obdId);
        // A test that assigns c.deductions replaces this row and has to bring its own pay-out row;
        // one that uses push_back keeps it in first place.
        c.deductions = {PayOutRow(3)};
        DatedCode relief;
        relief.kdc_kdoId = 1;
        relief.kdc_tcId = 300;
        relief.CisNumKod = 1;
        CaseState::Fill(c.data.personChanges, {relief});
    }

    // One employment's gross month, insured unless social is 0.
    void Earn(double gross, double social, double health, size_t index = 0)
    {
        // The state is started only once, so a second Earn adds to the same person. Changes to c
        // belong before the first call, later ones go through person.
        if (!person) person = &c.Start();
        EmploymentState& e = person->employments[index];
        WageSheet& s = e.sheet;
        e.hasSheet = true;
        s.vkdPPVDruh = e.row.CisPPVDruh;
        s.vkdKdCelk = s.vkdOdKd = c.run.daysInMonth;
        s.vkdCisloZP_subId = 4;
        s.vkdZvVzp = 1;
        s.vkdPenZdanTab = s.vkdPenZaklEx = gross;
        // With no social premium the insured days and bases stay as Start left them. The health
        // flag sits on the person, so one insured employment is enough to set it.
        if (social > 0) {
            s.vkdKdDZ = c.run.daysInMonth;
            s.vkdZaklSOZ = s.vkdZaklVZP = gross;
            person->healthComputed = true;
        }
        // Premiums are taken as given, not worked out here. Callers pass 7.1% and 4.5% of the
        // gross, rounded up to whole crowns: 40010 goes with 2841 and 1801.
        s.vkdPojSOZ = social;
        s.vkdPojVZP = health;
    }

    // The pay-out counts as a deduction too, so both totals must meet once everything is
    // distributed; the tolerance absorbs binary fractions. Needs an Earn first, and returns the
    // first employment, where the tests look for the person's results.
    EmploymentState& Pay()
    {
        VypocetCisteMzdy(*person);
        EXPECT_NEAR(person->incomeTotal, person->deductionsTotal, 1e-6) << "income less deductions less pay-out";
        return person->employments.front();
    }

    CaseState c;
    PersonState* person = nullptr;
};
}

TEST(NetWage, FollowsTheLaw)
{
    struct Case {
        const char* name;
        int obdId, taxMethod, kind;
        double gross, social, health, healthAfter, tax, net;
    };
    // Ordinary: 15% of 40000 is 6000, less the relief of 2570 leaves 3430, and 40000 - 2840 - 1800
    // - 3430 = 31930. The agreements get no relief, so 10000 is taxed 1500. Part-time: health is
    // topped up to the minimum wage of 20800, 450 + 13.5% of 10800 = 1908, and the relief swallows
    // the tax of 1500.
    for (const Case& k : {Case{"ordinary", 202501, 1, 1, 40000, 2840, 1800, 1800, 3430, 31930},
             {"agreement", 202401, 3, 7, 10000, 0, 0, 0, 1500, 8500}, {"part-time", 202501, 1, 1, 10000, 710, 450, 1908, 0, 7382},
             {"insured agreement", 202501, 3, 7, 30000, 2130, 1350, 1350, 4500, 22020}}) {
        SCOPED_TRACE(k.name);
        Month m(k.obdId);
        m.c.person.CisVztahPpd = k.taxMethod;
        m.c.employments.front().CisPPVDruh = k.kind;
        m.Earn(k.gross, k.social, k.health);
        const EmploymentState& e = m.Pay();
        EXPECT_EQ(e.sheet.vkdPojVZP, k.healthAfter);
        // The sum lets one check serve the different tax methods, whichever of the three fields
        // holds the amount.
        EXPECT_EQ(e.sheet.vkdDanTab + e.sheet.vkdDanSleva + e.sheet.vkdDanSraz, k.tax);
        EXPECT_EQ(e.Written(7903), k.net);
    }
}

TEST(NetWage, ThePrimaryEmploymentCarriesThePerson)
{
    Month m(202501);
    m.c.employments.push_back(CaseState::Ordinary(12));
    m.Earn(20000, 1420, 900);
    m.Earn(10000, 710, 450, 1);
    const EmploymentState& e = m.Pay();
    // The first sheet holds the joined tax base of both employments. Tax is 15% of 30000 = 4500
    // with the relief taken once, and the whole net pay lands on the first employment.
    EXPECT_EQ(e.sheet.vkdPrijDanTab, 30000);
    EXPECT_EQ(e.Written(7903), 30000 - 2130 - 1350 - (4500 - 2570));
    EXPECT_TRUE(m.c.Logged("2 pracovní poměry, čísla PP 11, 12"));

    // Only the second employment gets a sheet, so the first one has nothing to carry the person
    // with. The phase is called directly because Pay would also check the balance.
    Month refused(202501);
    refused.c.employments.push_back(CaseState::Ordinary(12));
    refused.Earn(10000, 710, 450, 1);
    VypocetCisteMzdy(*refused.person);
    EXPECT_TRUE(refused.c.output.log.grossDefects);
    EXPECT_TRUE(refused.person->employments[1].lines.size() == 1) << "statistics only";
}

TEST(NetWage, ChildrenCountOnce)
{
    Month m(202501);
    Child first;
    first.kddId = 5;
    first.kdd_kdoId = 1;
    first.kddPoradi = 1;
    Child second = first;
    second.kddId = 6;
    second.kddPoradi = 4;
    second.kddInvalida = true;
    // The first child is entered twice and must count once. The second is fourth in order and
    // disabled, which doubles 2320, so the credit is 1267 + 4640 = 5907.
    CaseState::Fill(m.c.data.children, {first, first, second});
    m.Earn(40000, 2840, 1800);
    const EmploymentState& e = m.Pay();
    EXPECT_EQ(e.sheet.vkdDanZvyhod, 1267 + 2 * 2320);
    EXPECT_EQ(m.person->childBenefits.size(), 2u);
    // The credit exceeds the tax left after relief, so the result is negative: 3430 - 5907 =
    // -2477.
    EXPECT_EQ(e.Written(7106), 3430 - 1267 - 2 * 2320);
    EXPECT_TRUE(m.c.Logged("je uvedeno další daň.zvýhod. na stejné dítě"));
    EXPECT_TRUE(m.c.Logged("(chybí 2)"));
}

TEST(NetWage, ContributionsAboveTheLimitAreTaxedAndInsured)
{
    Month m(202501);
    m.c.person.CisZvSOZ = 9;
    // With 49000 already contributed this year, the 2000 below reaches 51000. The part above
    // 50000, which is 1000, becomes income on code 8010, and the code's two flags make it liable
    // to social and health insurance.
    m.c.employments.front().sumVpaPenPrisp = 49000;
    m.c.codes = {{.mdkodId = 8010, .mdkodSoz = true, .mdkodVzp = true}};
    Deduction row = DeductionRow(8102, 2000);
    row.cisZVPrisp = 1;
    m.c.deductions.push_back(row);
    m.Earn(40000, 2840, 1800);
    // Only 10 crowns of room remain under the yearly social maximum. Of the 1000 extra, 10 enters
    // the base (40010) and 990 falls above it. Health has no such cut: 4.5% of 41000 is 1845.
    m.person->socialBaseOfYear = m.c.run.parameters.maximumSocialBase - 10;
    const EmploymentState& e = m.Pay();
    EXPECT_EQ(e.Written(8102), 2000);
    EXPECT_EQ(e.Written(8010), 1000);
    EXPECT_EQ(e.sheet.vkdZaklSOZ, 40010);
    EXPECT_EQ(e.sheet.vkdZaklSozNadMax, 990);
    EXPECT_EQ(e.sheet.vkdZaklVZP, 41000);
    EXPECT_EQ(e.sheet.vkdPojVZP, 1845);
    EXPECT_EQ(e.sheet.vkdZaklTab, 41000);
    const auto line = std::ranges::find(e.lines, 8010, &PayslipLine::vpa_mdkodId);
    EXPECT_EQ(line->vpaPenSozNadMax, 990);
}

TEST(NetWage, RiskCategoryThreeNeedsThreeShifts)
{
    // Each round builds a new Month, so the log of one can't satisfy the check of the other. With
    // three shifts the contribution is 4% of 40010 = 1600.40, rounded up to 1601.
    for (const double shifts : {2, 3}) {
        Month m(202601);
        m.c.deductions.push_back(DeductionRow(8107));
        m.Earn(40010, 2841, 1801);
        m.person->employments.front().sheet.vkdPocSmenRiziko3 = shifts;
        EXPECT_EQ(m.Pay().Written(8107), shifts < 3 ? 0 : 1601);
        EXPECT_EQ(m.c.Logged("není poskytnut příspěvek na rizik.činnost kat.3"), shifts < 3);
    }
}

TEST(NetWage, WhatIsNotPaidOutIsCarried)
{
    struct Case {
        const char* name;
        double gross;
        bool tens, crowns;
        int kind;
        double carried, debt, paid, cash;
        bool hasLeft = false;
    };
    // Tens: 12340 is paid and 5.6 goes to 7980. Crowns: 12345.6 is raised to 12346, with 0.4 on
    // 7980. Cash: 12300 goes to 7901 and the remaining 45 to 7905. A negative result is kept as
    // debt on 7990. After the employment has ended there is no later month to carry to, so 5.6 is
    // paid despite the rounding to tens.
    for (const Case& k : {Case{"exact", 12345.6, false, false, 3, 0, 0, 12345.6, 0}, {"tens", 12345.6, true, false, 3, 5.6, 0, 12340, 0},
             {"crowns", 12345.6, false, true, 3, 0.4, 0, 12346, 0}, {"hundreds in cash", 12345, false, false, 5, 0, 0, 45, 12300},
             {"debt", -800, false, false, 3, 0, -800, 0, 0},
             {"the last month's rest, after the end", 5.6, true, false, 3, 0, 0, 5.6, 0, true}}) {
        SCOPED_TRACE(k.name);
        Month m(202501);
        m.c.run.parameters.payOutInTens = k.tens;
        m.c.run.customer.payOutInCrowns = k.crowns;
        if (k.hasLeft) m.c.employments.front().kdaDatKonPV = QDate(2024, 12, 31);
        m.c.deductions = {PayOutRow(k.kind)};
        m.Earn(0, 0, 0);
        EmploymentState& e = m.person->employments.front();
        // The amount is entered as untaxed income after an empty Earn, so no premium or tax alters
        // it before the rounding under test.
        e.sheet.vkdPenNezdan = k.gross;
        VypocetCisteMzdy(*m.person);
        EXPECT_DOUBLE_EQ(e.Written(7980), k.carried);
        EXPECT_EQ(e.Written(7990), k.debt);
        EXPECT_EQ(e.Written(7900 + k.kind), k.paid);
        EXPECT_EQ(e.Written(7901), k.cash);
    }
}

TEST(NetWage, TheWholePayGoesToInsolvencyUntilTheDebtIsPaid)
{
    Month m(202501);
    Deduction row = DeductionRow(7310, 0, 30000);
    row.cisZVPrisp = 9;
    m.c.deductions = {row, PayOutRow(3)};
    m.Earn(40000, 2840, 1800);
    const EmploymentState& e = m.Pay();
    // Net pay is 31930. The debt caps the deduction at 30000, the remaining 1930 is paid out, and
    // the row is closed on the last day of the month.
    EXPECT_EQ(e.Written(7310), 30000);
    EXPECT_EQ(e.Written(7903), 1930);
    EXPECT_EQ(m.person->deductions.front().kdsDatKonec, m.c.run.lastDay);
}

TEST(NetWage, DeductionsKeepTheirDebts)
{
    Month m(202501);
    m.c.codes = {{.mdkodId = 7400, .mdkodNazev = "půjčka", .mdkodKl_dluh = true}};
    Deduction oneOff = DeductionRow(7600);
    oneOff.kdsSplatkaM = 300;
    Deduction advance = DeductionRow(7200, 900), resting = DeductionRow(7840);
    advance.kdsSplatkaM = 100;
    resting.kdsDatZac = QDate(2024, 1, 1);
    // The order matters twice: the checks below index the rows by position, and the 90000 has to
    // meet a pay already reduced by the others. The first 7400 row owes only 1500, so it takes
    // 1500 instead of 2000 and ends; the second takes 2000 of 9000 and keeps 7000.
    m.c.deductions = {advance, DeductionRow(7220, 500), DeductionRow(7400, 2000, 1500), DeductionRow(7400, 2000, 9000), oneOff,
        DeductionRow(7700, -200), DeductionRow(7780, 10), resting, DeductionRow(7850, 90000), PayOutRow(3)};
    m.c.person.sumMdaZalPenRuc = 700;
    m.Earn(40000, 2840, 1800);
    const EmploymentState& e = m.Pay();
    const std::span<Deduction> rows = m.person->deductions;
    // The row's own 500 and the person's 700 from sumMdaZalPenRuc are taken together.
    EXPECT_EQ(e.Written(7220), 1200);
    EXPECT_TRUE(rows[1].kdsZrusit) << "an advance is taken once";
    EXPECT_TRUE(!rows[0].kdsZrusit && rows[0].kdsSplatkaM == 0) << "the part for this month isn't taken again";
    EXPECT_EQ(e.Written(7400), 3500);
    EXPECT_EQ(rows[2].kdsDatKonec, m.c.run.lastDay);
    EXPECT_TRUE(m.c.Logged("ukončení splátky - půjčka"));
    EXPECT_EQ(rows[3].kdsDluh, 7000);
    EXPECT_TRUE(rows[4].kdsZrusit);
    EXPECT_EQ(e.Written(7780), 400);
    EXPECT_FALSE(rows[7].kdsZrusit) << "a contract that rests";
    EXPECT_EQ(e.Written(7850), 0) << "more than there is";
    // The 1000 is the first row's 900 plus its 100 for this month. The -200 row raises the pay,
    // and the result is 25730.
    EXPECT_EQ(e.Written(7903), 31930 - 1000 - 1200 - 3500 - 300 + 200 - 400);
}

TEST(NetWage, UnionFee)
{
    struct Case {
        int kind;
        double net, benefits, fee, highest = 1000;
    };
    // Kind 1 pays 1% rounded up, so 20051 gives 200.51 and then 201; kind 2 pays 160 from 20000,
    // which is 0.8%. The last case lowers the maximum to 150, which cuts the same 201.
    for (const Case& k : {Case{3, 10000, 0, 54}, {3, 20000, 0, 70}, {1, -500, 500, 2}, {1, 0, 0, 0}, {1, 20051, 0, 201}, {2, 20000, 0, 160},
             {1, 20051, 0, 150, 150}}) {
        SCOPED_TRACE(k.fee);
        Month m(202501);
        m.c.run.parameters.maximumUnionFee = k.highest;
        m.c.person.OdbSvaz = k.kind;
        m.c.person.kdoOdbory_subId = 9;
        m.Earn(0, 0, 0);
        // The fee step runs alone here, so the tax base, the benefits and the person's income are
        // filled in by hand.
        NetWage net(*m.person);
        net.tax.table = k.net;
        net.sicknessBenefits = k.benefits;
        m.person->incomeTotal = 20000;
        PostovneAOdbory(net);
        EXPECT_EQ(m.person->employments.front().Written(7750), k.fee);
    }
}
