// Who is insured, from what base, and how the employer's insurance is spread.
#include "case_state.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"
#include "statutory.h"
#include <deque>
#include <gtest/gtest.h>

using namespace payroll;

namespace {
constexpr int kWage = 1317;

// A code that enters social and health insurance, tax, garnishment and the average, so that an
// amount booked under it reaches the bases these tests look at.
WageCode TaxedAndInsured(int mdkodId)
{
    WageCode code;
    code.mdkodId = mdkodId;
    code.mdkodSoz = code.mdkodVzp = code.mdkodExekuce = code.mdkodPrumPU = true;
    code.cisZpusZdan = code.cisFond = 1;
    return code;
}

class InsuranceCase : public CaseState {
public:
    explicit InsuranceCase(int obdId = 202505)
        : CaseState(obdId)
    {
        // The statutory values come first; the lines below then set further parameters on the same
        // run.
        SetStatutory(run, obdId);
        run.parameters.pensionerDiscount = 0.065;
        // The threshold is the first amount that is insured: up to 2024 an agreement for 10000
        // stays free and 10001 doesn't.
        run.parameters.agreementThreshold = run.year <= 2024 ? 10001 : 11500;
        run.parameters.smallScopeThreshold = run.year <= 2024 ? 4000 : 4500;
        run.parameters.benefitLimitFull = 46557;
        run.parameters.benefitLimitHalf = 23278.5;
        codes = {TaxedAndInsured(kWage), TaxedAndInsured(4800), TaxedAndInsured(8010), TaxedAndInsured(8030), TaxedAndInsured(8031)};
        employments.front().DruhSoz_Cis = 1;
    }

    // Employments that are paid so much; those after the first are agreements to perform work.
    PersonState& Pay(std::vector<double> wages)
    {
        // The agreements get ids 12, 13 and so on, and must be in the list before Start builds the
        // state from it.
        for (size_t i = 1; i < wages.size(); ++i) {
            Employment job = Ordinary(11 + int(i));
            job.CisPPVDruh = 7;
            job.DruhSoz_Cis = 7;
            employments.push_back(job);
        }
        PersonState& started = Start();
        for (size_t i = 0; i < wages.size(); ++i) {
            EmploymentState& e = started.employments[i];
            e.hasSheet = true;
            // The days of a full 31-day month are filled in by hand, as the step that counts them
            // isn't run here.
            e.sheet.vkdKdCelk = e.sheet.vkdKdDZ = e.sheet.vkdOdKd = 31;
            // A wage of 0 leaves the employment without any line, so a test can put an empty
            // ordinary job in the first place.
            if (wages[i] != 0) Profese(e, {.mdkodId = kWage, .key = {.hsId = 3, .saaId = 6}, .pen = wages[i], .hod = 100});
            ZakladyPojisteni(e);
        }
        return started;
    }
};
}

TEST(Insurance, AgreementsCountTogetherFromTheLimitOn)
{
    struct {
        double first, second;
        bool firstInsured, secondInsured;
    } cases[] = {
        {5750, 5750, true, true}, {5750, 5749, false, false}, {11500, 0, true, false}, {11499, 0, false, false},
        {12000, 3000, true, true}, // income of all agreements counts
    };
    // The limit is tested on the sum: 5750 + 5750 reaches 11500 and insures both, while one crown
    // less frees both. With 12000 and 3000 the small agreement is insured too, although alone it
    // would not be.
    for (const auto& c : cases) {
        InsuranceCase test;
        PersonState& person = test.Pay({0, c.first, c.second});
        // This has to follow the bases of all the jobs, because whether one agreement is insured
        // depends on what the others paid.
        UcastNaPojisteni(person);
        const EmploymentState &first = person.employments[1], &second = person.employments[2];
        SCOPED_TRACE(testing::Message() << c.first << " + " << c.second);
        EXPECT_EQ(first.sheet.vkdZaklSOZ, c.firstInsured ? c.first : 0);
        EXPECT_EQ(second.sheet.vkdZaklSOZ, c.secondInsured ? c.second : 0);
        EXPECT_EQ(first.sheet.vkdPojVZP, c.firstInsured ? HorniCelaCast(c.first * 0.045) : 0);
        // An uninsured agreement loses its bases, the insurance mark of its line and its insured
        // days, but the income stays in the tax base.
        EXPECT_EQ(first.lines.front().vpaAnoSoz, c.firstInsured);
        EXPECT_EQ(first.sheet.vkdKdDZ, c.firstInsured ? 31 : 0);
        EXPECT_EQ(first.sheet.vkdPenZdanTab, c.first);
    }
}

TEST(Insurance, SmallScopeEmploymentIsInsuredFromItsLimit)
{
    for (double wage : {4499.0, 4500.0}) {
        InsuranceCase test;
        test.employments.front().kdaZMR = true;
        const WageSheet& sheet = test.Pay({wage}).employments.front().sheet;
        // 4500 x 7.1 % = 319.50, rounded up to 320.
        EXPECT_EQ(sheet.vkdPojSOZ, wage < 4500 ? 0 : 320);
        EXPECT_EQ(sheet.vkdZMR, wage >= 4500);
        EXPECT_EQ(sheet.vkdPojVZP, HorniCelaCast(wage * 0.045)) << "an ordinary kind of employment has no limit there";
    }
}

// Each gap is reported and spoils just what depends on it. Without a method for social insurance
// nothing is deducted, but a missing health method or activity code leaves the 2840, which is
// 40000 x 7.1 %. The first row, with an empty finding, proves that complete settings raise no
// defect.
TEST(Insurance, MissingSettingsAreDefects)
{
    struct {
        std::optional<int> social, health, activity;
        const char* finding;
        double insurance;
    } cases[] = {
        {1, 1, 1, "", 2840},
        {{}, 1, 1, "není vyplněn způsob výpočtu sociálního pojištění", 0},
        {1, {}, 1, "není vyplněn způsob výpočtu zdravotního pojištění", 2840},
        {1, 1, {}, "není uveden druh činnosti pro soc.pojištění", 2840},
        {1, 1, 2, "nepovolený kód druhu činnosti", 0},
        {2, 1, 1, "nepovolený způsob výpočtu soc.pojištění s důch.spořením", 0},
    };
    for (const auto& c : cases) {
        InsuranceCase test;
        test.person.CisZvSOZ = c.social;
        test.person.CisZvVZP = c.health;
        test.employments.front().DruhSoz_Cis = c.activity;
        EXPECT_EQ(test.Pay({40000}).employments.front().sheet.vkdPojSOZ, c.insurance) << c.finding;
        EXPECT_EQ(test.output.log.grossDefects, *c.finding != 0) << c.finding;
        // The empty finding is tested first because there is no message to look for in that case.
        EXPECT_TRUE(*c.finding == 0 || test.Logged(c.finding)) << c.finding;
    }
}

TEST(Insurance, YearlyMaximumIsCrossedInsideAMonth)
{
    InsuranceCase test;
    PersonState& person = test.Start();
    // Just 10000 are left until the yearly maximum, so a wage of 40000 crosses it within this
    // month.
    person.socialBaseOfYear = 2234736 - 10000;
    EmploymentState& e = person.employments.front();
    e.sheet.vkdKdCelk = e.sheet.vkdKdDZ = 31;
    Profese(e, {.mdkodId = kWage, .pen = 25000});
    Profese(e, {.mdkodId = kWage, .pen = 15000});
    ZakladyPojisteni(e);
    EXPECT_EQ(e.sheet.vkdZaklSOZ, 10000);
    EXPECT_EQ(e.sheet.vkdZaklSozNadMax, 30000);
    EXPECT_EQ(e.sheet.vkdPojSOZ, 710);
    // The room under the maximum goes to the last line: the first 25000 are wholly above it, and
    // of the 15000 another 5000, which leaves 10000 insured. The parts on the lines have to add up
    // to the 30000 on the sheet.
    EXPECT_EQ(e.lines[0].vpaPenSozNadMax, 25000);
    EXPECT_EQ(e.lines[1].vpaPenSozNadMax, 5000);
    // Health insurance has no yearly maximum, so its base is the whole wage.
    EXPECT_EQ(e.sheet.vkdZaklVZP, 40000);
}

TEST(Insurance, SecondBaseOfAPensionerAddsOnlyTheIncrease)
{
    InsuranceCase test;
    test.person.CisZvSOZ = 3;
    EmploymentState& e = test.Pay({20001}).employments.front();
    // Premium and discount are each rounded up before they are subtracted: 1420.07 gives 1421 and
    // 1300.07 gives 1301, so 120 remain.
    EXPECT_EQ(e.sheet.vkdPojSOZ, 1421 - 1301);
    SocialInsurance more;
    more.zaklad = 21001;
    more.bezMaxima = true;
    more.zaplaceno = e.sheet.vkdPojSOZ;
    PojistneSOZZamestnanec(e, more);
    EXPECT_EQ(e.Written(7000), 1492);
    EXPECT_EQ(e.Written(7003), -1366);
    EXPECT_EQ(e.sheet.vkdPojSOZ + more.pojistne, 1492 - 1366);
}

TEST(Insurance, BenefitsAboveTheExemptLimitAreTaxedOnce)
{
    InsuranceCase test;
    YearsBenefits benefits;
    benefits.rdnb_kdoId = test.person.kdoId;
    benefits.rok = 2025;
    benefits.penPlne = 46557;
    // One kind of benefit exactly equals its limit of 46557 and adds nothing. The other is 2000
    // above its limit of 23278.50.
    benefits.penPolovina = 25278.5;
    test.Fill(test.data.benefits, {benefits});
    PastLine earlier;
    earlier.vpa_kdaId = 11;
    earlier.vpa_kdoId = test.person.kdoId;
    earlier.vpa_obdId = 202504;
    earlier.vpa_mdkodId = 8030;
    // April has already taxed 1500 of those 2000, so May may add just 500. Without this row the
    // whole excess would be taxed again.
    earlier.sumVpaPen = 1500;
    test.pastLines = {earlier};
    const EmploymentState& e = test.Pay({10000}).employments.front();
    EXPECT_EQ(e.Written(8030), 500);
    EXPECT_EQ(e.Written(8031), 0);
    EXPECT_EQ(e.sheet.vkdPripDan, 500);
    EXPECT_EQ(e.sheet.vkdPrijSOZ, 10000);
    EXPECT_EQ(e.sheet.vkdZaklSOZ, 10500);
    // The 500 enter the insurance base, 10500, but stay apart from the wage in the tax table, so
    // that the tax can add them itself.
    EXPECT_EQ(e.sheet.vkdPenZdanTab, 10000);
}

TEST(Insurance, MonthOfUnpaidLeaveKeepsTheHealthInsurance)
{
    InsuranceCase test;
    PersonState& person = test.Start();
    EmploymentState& e = person.employments.front();
    e.sheet.vkdKdCelk = e.sheet.vkdKdDZ = 31;
    // Unpaid leave over the whole month: days and hours but no money. The days move from insured
    // to excluded ones, yet the health insurance must be computed although there is no wage.
    VetaNahrad(e, {.mdkodId = 3205, .dnyKd = 31, .dny = 22, .hod = 176});
    ZakladyPojisteni(e);
    EXPECT_TRUE(person.healthComputed) << "the minimum base must be reached";
    EXPECT_EQ(e.sheet.vkdKdDZ, 0);
    EXPECT_EQ(e.sheet.vkdKdVylouc, 31);
}

// --- the employer ------------------------------------------------------------------------------------------------------

namespace {
// Several persons with one ordinary employment each, whose wages are spread over cost centres.
class CompanyCase {
public:
    explicit CompanyCase(int obdId = 202505)
        : test(obdId)
    {
    }

    CompanyState& Start(const std::vector<std::vector<double>>& wages)
    {
        for (size_t i = 1; i < wages.size(); ++i) {
            Employment job = test.employments.front();
            job.kdaId = 11 + int(i);
            job.kda_kdoId = 1 + int(i);
            test.employments.push_back(job);
        }
        // The call prepares the shared run; the person state it returns isn't used, as the loop
        // below builds one for each person.
        test.Start();
        for (size_t i = 0; i < wages.size(); ++i) {
            people.push_back(test.person);
            people.back().kdoId = 1 + int(i);
            // The state is built from an element of the deque. Growing at the end leaves
            // references to earlier elements valid, which a vector would not guarantee.
            company.persons.push_back(std::make_unique<PersonState>(test.run, test.data, test.output, people.back()));
            EmploymentState& e = company.persons.back()->employments.front();
            e.hasSheet = true;
            e.sheet.vkdHs_hsId = 3;
            e.sheet.vkdKdCelk = e.sheet.vkdKdDZ = e.sheet.vkdOdKd = 31;
            e.sheet.vkdHodOdprac = 160;
            // The wages of one person go to consecutive cost centres, starting with 3.
            for (size_t centre = 0; centre < wages[i].size(); ++centre)
                Profese(e, {.mdkodId = kWage, .key = {.hsId = 3 + int(centre), .saaId = 6}, .pen = wages[i][centre]});
            ZakladyPojisteni(e);
        }
        return company;
    }

    EmploymentState& Job(size_t person) { return company.persons[person]->employments.front(); }

    InsuranceCase test;
    std::deque<Person> people;
    // Members are initialised in the order of their declaration, so this one has to stay below the
    // case whose run, data and output it takes.
    CompanyState company{test.run, test.data, test.output, {}, {}};
};
}

TEST(Employer, OrdinaryMonthsFollowTheLaw)
{
    struct {
        int obdId, kind, taxMethod;
        // First row: 15 % of 40000 less a relief of 2570 is 3430, and 40000 - 2840 - 1800 - 3430 =
        // 31930. In the third row the employee's health insurance is 450 plus the 1458 for the
        // missing base, and the relief takes the whole tax. The last one has no relief: 11500 -
        // 817 - 518 - 1725 = 8440.
        double gross, social, health, employerSocial, employerHealth, net;
    } cases[] = {
        {202505, 1, 1, 40000, 2840, 1800, 9920, 3600, 31930}, {202405, 7, 3, 10000, 0, 0, 0, 0, 8500},
        {202505, 1, 1, 10000, 710, 1908, 2480, 900, 7382},
        {202505, 7, 3, 11500, 817, 518, 2852, 1035, 8440}, // the agreement is insured, and taxed by an advance
    };
    for (const auto& c : cases) {
        CompanyCase test(c.obdId);
        test.test.person.CisVztahPpd = c.taxMethod;
        test.test.person.CisZvVZP = c.taxMethod; // 3: the minimum base is paid for elsewhere
        test.test.employments.front().CisPPVDruh = c.kind;
        test.test.employments.front().DruhSoz_Cis = c.kind;
        DatedCode relief;
        relief.kdc_kdoId = 1;
        relief.kdc_tcId = 300;
        relief.CisNumKod = 1;
        CaseState::Fill(test.test.data.personChanges, {relief});
        Deduction payOut;
        payOut.kds_kdoId = 1;
        payOut.kds_mdkodId = 7900;
        payOut.cisZpVypl = 3;
        test.test.deductions = {payOut};
        CompanyState& company = test.Start({{c.gross}});
        // The net wage closes the employee's side before the employer's insurance is worked out
        // over the whole company.
        VypocetCisteMzdy(*company.persons.front());
        PojisteniZaFirmu(company);
        const EmploymentState& e = test.Job(0);
        SCOPED_TRACE(testing::Message() << c.obdId << " " << c.gross);
        EXPECT_EQ(e.Written(7000), c.social);
        EXPECT_EQ(e.Written(7010), c.health);
        EXPECT_EQ(e.Written(8500), c.employerSocial);
        EXPECT_EQ(e.Written(8510), c.employerHealth);
        EXPECT_EQ(e.Written(7903), c.net);
    }
}

TEST(Employer, LinesAddUpToTheCompanysPremium)
{
    CompanyCase whole;
    // The premium is rounded once for the company: 30003 x 24.8 % = 7440.74, so 7441. Three shares
    // of 2480 leave one crown, which goes to the first person. Rounding each share up would charge
    // 7443.
    PojisteniZaFirmu(whole.Start({{10001}, {10001}, {10001}}));
    EXPECT_EQ(whole.Job(0).Written(8500), 2481);
    EXPECT_EQ(whole.Job(1).Written(8500), 2480);
    EXPECT_EQ(whole.Job(2).Written(8500), 2480);
    // The employer pays the total of 13.5 % less the employee's part, both rounded up: 1350.14 and
    // 450.05 become 1351 and 451.
    EXPECT_EQ(whole.Job(0).sheet.vkdPojVZPf, 1351 - 451);
    EXPECT_EQ(whole.Job(0).Written(8510), 900);
    for (const PayslipLine& line : whole.Job(0).lines) EXPECT_TRUE(line.vpa_mdkodId != 8510 || line.vpaProcento == 9);

    // The second person alone comes out as in the whole run.
    CompanyCase one;
    one.test.run.listRun = true;
    // The other two people are given as sums, 20002 of base and 4961 already booked. The company's
    // 7441 less 4961 leaves 2480, so a partial run doesn't disturb the total.
    one.test.data.others.vkdZaklSozRiziko0 = 20002;
    one.test.data.others.employerLines = {{.vpa_mdkodId = 8500, .sumVpaPen = 4961}};
    PojisteniZaFirmu(one.Start({{10001}}));
    EXPECT_EQ(one.Job(0).Written(8500), 2480);
}

TEST(Employer, BaseOfSeveralCostCentresAndRiskCategories)
{
    CompanyCase c;
    c.test.run.parameters.employerSocialHazard = 0.268;
    c.test.run.parameters.employerSocialRescue = 0.288;
    CompanyState& company = c.Start({{10001, 5003, 2000}});
    EmploymentState& e = c.Job(0);
    // The employment's own category is 1, while 40 hours each are recorded for categories 2 and 0.
    // Of 160 worked hours 80 remain for it, and the base of 17004 is divided by hours into 8502,
    // 4251 and 4251.
    e.sheet.vkdRiziko = 1;
    e.sheet.vkdHodOdprRiziko2 = 40;
    e.sheet.vkdHodOdprRiziko0 = 40;
    PojisteniZaFirmu(company);
    EXPECT_EQ(e.sheet.vkdHodOdprRiziko1, 80) << "the rest belongs to the employment's own category";
    EXPECT_EQ(e.sheet.vkdZaklSozRiziko1, 8502);
    EXPECT_EQ(e.sheet.vkdZaklSozRiziko2, 4251);
    EXPECT_EQ(e.sheet.vkdZaklSozRiziko0, 4251);
    EXPECT_EQ(e.Written(8500), 1055); // 4251 x 24.8 % = 1054.2
    EXPECT_EQ(e.Written(8502), 2279); // 8502 x 26.8 % = 2278.5
    EXPECT_EQ(e.Written(8503), 1225); // 4251 x 28.8 % = 1224.3
    double bases = 0;
    for (const PayslipLine& line : e.lines)
        if (line.vpa_mdkodId >= 8500 && line.vpa_mdkodId <= 8503) bases += line.vpaSazba;
    // The bases on the lines have to add up to the whole base, however it was divided among
    // categories and cost centres.
    EXPECT_EQ(bases, 17004);
    EXPECT_EQ(e.Written(8510), HorniCelaCast(17004 * 0.135) - e.sheet.vkdPojVZP);
    EXPECT_FALSE(c.test.output.log.grossDefects);
}

TEST(Employer, MoreRiskHoursThanWorkedIsADefect)
{
    CompanyCase c;
    CompanyState& company = c.Start({{10000}});
    // 200 hours at risk against 160 worked can't be divided. The base then stays whole in category
    // 0, so the insurance isn't lost while the defect is reported.
    c.Job(0).sheet.vkdHodOdprRiziko1 = 200;
    PojisteniZaFirmu(company);
    EXPECT_TRUE(c.test.output.log.grossDefects);
    EXPECT_EQ(c.Job(0).sheet.vkdZaklSozRiziko0, 10000);
}

TEST(Employer, LiabilityInsuranceOfAQuarter)
{
    for (double wage : {10000.0, 100000.0}) {
        // June closes a quarter, and the premium is computed for the whole of it.
        CompanyCase c(202506);
        c.test.run.parameters.liabilityRate = 0.0042;
        CompanyState& company = c.Start({{wage, wage}});
        // Cost centre 4 brings another 1000 of base besides this month's wages, so its line has a
        // base of wage + 1000.
        c.test.data.liabilityBases = {{.hsId = 4, .base = 1000}};
        PojisteniZaFirmu(company);
        ASSERT_EQ(company.lines.size(), 2u);
        EXPECT_EQ(company.lines[0].vpaPen, ZaokrouhliNa(0, wage * 0.0042));
        // 21000 x 0.0042 = 88.20 is lifted to the minimum of 100, while 201000 x 0.0042 = 844.20
        // is rounded up to 845. The first line gets its own rounded share, 42 or 420, and the last
        // one takes the rest, so the two add up.
        EXPECT_EQ(company.lines[0].vpaPen + company.lines[1].vpaPen, wage == 10000 ? 100 : 845);
        EXPECT_EQ(company.lines[1].vpaSazba, wage + 1000);
    }
}

TEST(Employer, HeadcountOfAPartTimeEmployment)
{
    CompanyCase c;
    c.test.employments.front().kdaPdSkut = 4;
    CompanyState& company = c.Start({{10000}});
    EmploymentState& e = c.Job(0);
    // 20 insured days of 31 give 0.6452. The half-time contract doesn't halve this figure.
    e.sheet.vkdKdDZ = 20;
    Profese(e, {.mdkodId = 1010, .key = {.hsId = 4, .saaId = 6}, .dny = 10});
    // The hours are booked on centre 3, but the 10 days of work lie on centre 4. The line is
    // expected to end up there, once and with its 40 hours.
    VetaNahrad(e, {.mdkodId = 9010, .hsId = 3, .hod = 40});
    PojisteniZaFirmu(company);
    const PayslipLine* fund = nullptr;
    double insured = 0, converted = 0;
    int funds = 0;
    for (const PayslipLine& line : e.lines) {
        if (line.vpa_mdkodId == 9700) insured = line.vpaPocet;
        if (line.vpa_mdkodId == 9610) converted = line.vpaPocet;
        if (line.vpa_mdkodId == 9010) fund = &line, ++funds;
    }
    EXPECT_EQ(insured, 0.6452);
    ASSERT_EQ(funds, 1);
    EXPECT_EQ(fund->vpa_hsId, 4);
    EXPECT_EQ(fund->vpaHod, 40);
    EXPECT_NEAR(converted, 0.3226 - 0.2273, 1e-9) << "10 of 31 days less 40 of 176 hours";
}

TEST(Employer, DiscountIsDoubted)
{
    struct {
        double weekly, hours;
        int age;
        const char* code;
        // Weekly hours of 30 and monthly hours of 138 are still within the limits for code A, and
        // half an hour more is reported. Code A asks for at least 55 years, code G for less than
        // 21, and code G accepts full-time hours.
        const char* finding;
    } cases[] = {
        {30, 138, 56, "A", ""},
        {30.5, 138, 56, "A", "sjednaný rozsah pracovní doby"},
        {30, 138.5, 56, "A", "více než povoleno 138,00 hod"},
        {30, 138, 54, "A", "mladší než 55 let"},
        {40, 160, 20, "G", ""},
        {40, 160, 21, "G", "dosáhl 21 let"},
    };
    for (const auto& c : cases) {
        CompanyCase test;
        test.test.run.parameters.employerDiscount = 0.05;
        test.test.run.parameters.averageWage = 46557;
        test.test.person.kdoSlevaSozKod = c.code;
        Notice notice;
        notice.ozuspoj_kdoId = 1;
        notice.ozuspojTypPodani = 1;
        notice.ozuspojSlevaOd = QDate(2025, 2, 1);
        CaseState::Fill(test.test.data.notices, {notice});
        CompanyState& company = test.Start({{20000}});
        // Age, hours and contract are set by hand after Start, and have to be in place before the
        // discount is checked.
        company.persons.front()->age = c.age;
        EmploymentState& e = test.Job(0);
        e.lines.front().vpaHod = c.hours;
        e.sheet.vkdHlavni = true;
        e.sheet.vkdPPVDruh = 1;
        e.sheet.vkdPdSkut = c.weekly / 5;
        e.sheet.vkdPdRozvrh = 5;
        // The check returns the code even when it reports a doubt. It is stored before the
        // company's insurance is computed, which then grants 20000 x 5 % = 1000 in the doubtful
        // cases as well.
        e.sheet.vkdSlevaSozKod = KontrolaSlevySOZ(e);
        EXPECT_EQ(e.sheet.vkdSlevaSozKod, c.code);
        PojisteniZaFirmu(company);
        EXPECT_EQ(e.Written(8524), 1000);
        EXPECT_EQ(test.test.Logged("SP sleva-"), *c.finding != 0) << c.finding;
        EXPECT_TRUE(*c.finding == 0 || test.test.Logged(c.finding)) << c.finding;
    }
}
