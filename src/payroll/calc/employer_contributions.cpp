/*
 * Books the employer's insurance on the payslips so that social lines add up to amounts rounded
 * for the company and health lines to the amount of the employment. PojisteniZaFirmu prepares the
 * sheets, StartLevies then sums the bases, and only after that PayForEmployment writes lines.
 * GroupBases splits an employment's bases, WriteLevy and SpreadHealth write lines by group, and
 * rounding differences go to the largest line. The Levies pass from one employment to the next, so
 * each corrects the sum reached so far.
 */
#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {

// One contribution: computed on the company's whole base and spread over payslip lines that add up to it.
struct Levy {
    int mdkodId = 0;
    double rate = 0;
    double companyBase = 0;
    double running = 0; // bases of the employments so far
    double written = 0; // amounts of the lines so far

    // Rounding up is why parts and whole differ: 101 at 0.25 gives 26, twice that is 52, but 202
    // gives 51.
    double Of(double base) const { return HorniCelaCast(base * rate); }
};

// Indexes Levies, LevyBases and Spreading::largest, so the lists in BasesOf and StartLevies must
// keep this order.
enum LevyKind { kSocial, kHazard, kRescue, kHalfOfSickPay, kDiscount, kLevyKinds };
using Levies = std::array<Levy, kLevyKinds>;
using LevyBases = std::array<double, kLevyKinds>;

bool HasDiscount(const EmploymentState& e) { return e.run.parameters.employerDiscount > 0 && !e.sheet.vkdSlevaSozKod.isEmpty(); }

LevyBases BasesOf(const EmploymentState& e)
{
    const WageSheet& s = e.sheet;
    return {s.vkdZaklSozRiziko0, s.vkdZaklSozRiziko1, s.vkdZaklSozRiziko2, s.vkdPenNahrNemDav, HasDiscount(e) ? s.vkdZaklSOZ : 0};
}

// A run for chosen persons starts with what the others have.
Levies StartLevies(const CompanyState& company)
{
    const Parameters& p = company.run.parameters;
    const OtherPersons& others = company.data.others;
    // A rate of 0 switches a levy off: WriteLevy and CorrectLevy then return early.
    Levies levies{{{codes::kEmployersSocial, p.employerSocial}, {codes::kEmployersSocialOfRisk, p.employerSocialHazard},
        {codes::kEmployersSocialOfRescuers, p.employerSocialRescue}, {codes::kShareOfSickPay, p.socialIncrease > 0 ? 0.5 : 0},
        {codes::kEmployersDiscount, p.employerDiscount}}};
    const LevyBases otherBases{
        others.vkdZaklSozRiziko0, others.vkdZaklSozRiziko1, others.vkdZaklSozRiziko2, others.vkdPenNahrNemDav, others.discountedBase};
    for (size_t i = 0; i < kLevyKinds; ++i) {
        // The others' bases count as already processed and their lines as already written, so the
        // chosen persons take only the remainder.
        levies[i].companyBase = levies[i].running = otherBases[i];
        for (const PastLine& line : others.employerLines)
            if (line.vpa_mdkodId == levies[i].mdkodId) levies[i].written += line.sumVpaPen;
    }
    for (const auto& person : company.persons)
        for (const EmploymentState& e : person->employments) {
            if (!e.hasSheet) continue;
            const LevyBases bases = BasesOf(e);
            for (size_t i = 0; i < kLevyKinds; ++i) levies[i].companyBase += bases[i];
        }
    return levies;
}

// --- bases by cost centre and profession -------------------------------------------------------------------------------

struct BaseGroup {
    TVetaProf key{};
    double social = 0;
    double health = 0;
    double sickPay = 0;
};

// Groups come in the order of their first line. Amounts above the maximum base don't count: a line
// of 50000 with 8000 above it adds 42000.
std::vector<BaseGroup> GroupBases(const EmploymentState& e)
{
    std::vector<BaseGroup> groups;
    for (const PayslipLine& line : e.lines) {
        const bool sickPay = codes::kSickPay.Has(line.vpa_mdkodId) && line.vpa_mdkodId != codes::kQuarantineAllowancePay;
        if (!line.vpaAnoSoz && !line.vpaAnoVzp && !sickPay) continue;
        // Without the split, lines of different orders share one group with an empty order.
        const QString order = e.run.customer.splitByOrder ? line.vpaZakazka : QString();
        auto group = std::ranges::find_if(groups,
            [&](const BaseGroup& g) { return g.key.hsId == line.vpa_hsId && g.key.saaId == line.vpa_saaId && g.key.zakazka == order; });
        if (group == groups.end())
            group = groups.insert(groups.end(), {.key = {.hsId = line.vpa_hsId, .saaId = line.vpa_saaId, .zakazka = order}});
        if (line.vpaAnoSoz) group->social += line.vpaPen - line.vpaPenSozNadMax;
        if (line.vpaAnoVzp) group->health += line.vpaPen - line.vpaPenVzpNadMax;
        if (sickPay) group->sickPay += line.vpaPen;
    }
    return groups;
}

// --- social insurance --------------------------------------------------------------------------------------------------

// The lines of one employment while they are written.
struct Spreading {
    EmploymentState& e;
    Levies& levies;
    // -1 means no line yet. Every kind needs its own -1, since an element without an initializer
    // would be 0, the index of a real line.
    std::array<int, kLevyKinds> largest{-1, -1, -1, -1, -1}; // indexes of lines
};

void WriteLevy(Spreading& s, size_t kind, const TVetaProf& key, double base)
{
    Levy& levy = s.levies[kind];
    if (base == 0 || levy.rate == 0) return;
    std::vector<PayslipLine>& lines = s.e.lines;
    const size_t before = lines.size();
    const double amount = levy.Of(base);
    Profese(s.e, {.mdkodId = levy.mdkodId, .key = key, .pen = amount, .sazba = base, .procento = levy.rate * 100});
    // When Profese adds no line, written stays as it was, so CorrectLevy still sees the amount as
    // missing.
    if (lines.size() == before) return;
    levy.written += amount;
    // Kept as an index because e.lines grows and may move its elements.
    int& largest = s.largest[kind];
    if (largest < 0 || amount > lines[size_t(largest)].vpaPen) largest = int(before);
}

// Rounded up and down in turn; the last group takes what is left of each category's base.
void SpreadSocial(Spreading& s, const std::vector<BaseGroup>& groups)
{
    const WageSheet& sheet = s.e.sheet;
    const RiskShares shares = PodilyRizika(sheet.vkdZaklSOZ, sheet.vkdZaklSozRiziko1, sheet.vkdZaklSozRiziko2);
    double left0 = sheet.vkdZaklSozRiziko0, left1 = sheet.vkdZaklSozRiziko1, left2 = sheet.vkdZaklSozRiziko2;
    // When no group has a social base, the loop skips them all and last is never dereferenced.
    const auto last = std::ranges::find_if(groups.rbegin(), groups.rend(), [](const BaseGroup& g) { return g.social != 0; });
    bool up = true;
    for (const BaseGroup& group : groups) {
        if (group.social == 0) continue;
        auto part = [&](double share) { return double(up ? HorniCelaCast(group.social * share) : DolniCelaCast(group.social * share)); };
        const bool isLast = &group == &*last;
        // With a share of 0.3 and groups of 1005 and 995, the first takes 301.5 rounded up to 302
        // and the last the remaining 298 of 600.
        const double base1 = isLast ? left1 : part(shares.first);
        const double base2 = isLast ? left2 : part(shares.second);
        const double base0 = isLast ? left0 : group.social - base1 - base2;
        left0 -= base0;
        left1 -= base1;
        left2 -= base2;
        up = !up;
        WriteLevy(s, kSocial, group.key, base0);
        WriteLevy(s, kHazard, group.key, base1);
        WriteLevy(s, kRescue, group.key, base2);
        if (HasDiscount(s.e)) WriteLevy(s, kDiscount, group.key, group.social);
    }
}

// Each employment's lines take what the company's rounded sum still lacks.
void CorrectLevy(Spreading& s, size_t kind, double base)
{
    Levy& levy = s.levies[kind];
    levy.running += base;
    if (base == 0 || levy.rate == 0) return;
    // At 0.25, two employments with 101 each write 26 and 26. The running base of 202 needs 51, so
    // the second one's largest line loses 1.
    double missing = levy.Of(levy.running) - levy.written;
    // In a list run the bases still to come keep their own rounded-up part: with 300 in the
    // company and 202 done, 75 less 25 for the other 98 leaves 50 for the lines so far.
    if (s.e.run.listRun && missing != 0) missing = levy.Of(levy.companyBase) - levy.written - levy.Of(levy.companyBase - levy.running);
    if (missing == 0) return;
    // With no line to carry it, the difference is only logged. written stays unchanged, so a later
    // employment can still take it.
    if (s.largest[kind] < 0) {
        s.e.Log({.zprava = FillText("pro kód %d chybi bookmark pro korekci pojistneho v částce %d", {levy.mdkodId, missing}), .znak = "E"});
        return;
    }
    s.e.lines[size_t(s.largest[kind])].vpaPen += missing;
    levy.written += missing;
}

// Fictitious wages of one installation: a share of the base with the employer's insurance.
void WriteFictitiousWage(EmploymentState& e, const std::vector<BaseGroup>& groups)
{
    const auto rate = std::ranges::find(e.standingRates, codes::kFictitiousWage, &StandingRate::kdm_mdkodId);
    if (!e.run.customer.fictitiousWage || rate == e.standingRates.end() || rate->kdmProcento <= 0) return;
    const double insurance = e.run.parameters.employerSocial + e.run.parameters.employerHealth;
    for (const BaseGroup& group : groups) {
        // A base of 10000 at 10 % gives a wage of 1000; with insurance rates of 0.34 together, the
        // line is 1340.
        const double wage = group.social * rate->kdmProcento / 100;
        if (wage != 0)
            Profese(e,
                {.mdkodId = codes::kFictitiousWage, .key = group.key, .pen = ZaokrouhliNa(0, wage + insurance * wage), .fiktivni = true});
    }
}

// --- health insurance --------------------------------------------------------------------------------------------------

double HealthOfEmployer(const EmploymentState& e)
{
    // Both rates are rounded up as one sum before the employee's part is subtracted: 0.135 of
    // 20000 is 2700, less 900 leaves 1800. The employee's entered amounts (vpaPenRuc) aren't
    // subtracted.
    const Parameters& p = e.run.parameters;
    double employee = 0;
    for (const PayslipLine& line : e.lines)
        if (line.vpa_mdkodId == codes::kHealthInsurance) employee += line.vpaPen - line.vpaPenRuc;
    return HorniCelaCast(e.sheet.vkdZaklVZP * (p.employeeHealth + p.employerHealth)) - employee;
}

// Answers the employer's part; its lines add up to it.
double SpreadHealth(EmploymentState& e, const std::vector<BaseGroup>& groups)
{
    const WageSheet& sheet = e.sheet;
    const double whole = HealthOfEmployer(e);
    // A ratio of 0 writes no group lines, so the whole amount ends in the single line at the end.
    const double ratio = sheet.vkdZaklVZP != 0 && sheet.vkdPrijVZP != 0 ? whole / sheet.vkdZaklVZP : 0;
    double ofState = sheet.vkdOdpStatPouzit; // a part of the base that bears no insurance
    double rest = whole;
    int largest = -1;
    for (const BaseGroup& group : groups) {
        if (group.health == 0 || ratio == 0) continue;
        // The first groups use up the free part: 3000 free against groups of 2000 and 5000 leaves
        // 0 and 4000 to pay on.
        const double free = std::clamp(group.health, 0.0, ofState);
        ofState -= free;
        const double amount = ZaokrouhliNa(0, (group.health - free) * ratio);
        Profese(e,
            {.mdkodId = codes::kEmployersHealth,
                .key = group.key,
                .pen = amount,
                .sazba = group.health,
                .procento = ZaokrouhliNa(-2, ratio * 100)});
        rest -= amount;
        if (largest < 0 || amount > e.lines[size_t(largest)].vpaPen) largest = int(e.lines.size()) - 1;
    }
    // A whole of 1000 over three equal groups gives 333 each, and the largest line takes the last
    // 1. Without lines, the rest goes to the employment's own cost centre and profession.
    if (rest == 0) return whole;
    if (largest >= 0)
        e.lines[size_t(largest)].vpaPen += rest;
    else
        Profese(e, {.mdkodId = codes::kEmployersHealth, .key = {.hsId = e.row.kdaHs_hsId, .saaId = e.row.kda_saaId}, .pen = rest});
    return whole;
}

// Answers the entered health insurance.
double TakeEnteredLevies(EmploymentState& e)
{
    double health = 0;
    for (const MonthlyInput* input : SelectInputs(e, InputView::EmployerLevies)) {
        const double amount = input->sumMdaPenRuc;
        const TVetaProf key{.hsId = input->mda_hsId, .saaId = input->mda_saaId, .zakazka = input->mdaZakazka, .penRuc = amount};
        Profese(e, {.mdkodId = input->mda_mdkodId, .key = key, .zadano = true, .pen = amount});
        // Other entered levies get their lines but don't count in the answer.
        if (input->mda_mdkodId == codes::kEmployersHealth) health += amount;
    }
    return health;
}

// --- one employment ----------------------------------------------------------------------------------------------------

void CheckInsuranceStart(EmploymentState& e)
{
    const WageSheet& s = e.sheet;
    const QDate start = e.row.kdaDatVznikPoj;
    // An unset start compares as earlier than a valid date, so it isn't reported.
    if (s.vkdKdDZ != 0 || s.vkdZaklSOZ + s.vkdZaklSozNadMax <= 0 || start <= e.run.lastDay || s.vkdKdCelk <= 0) return;
    e.Log({.zprava = FillText("datum vzniku pojištění %s neodpovídá odvodu na pojistném a datu vzniku poměru !!!",
               {start.toString(QStringLiteral("dd.MM.yyyy"))}),
        .znak = "D"});
}

void TakeOrderOfEmployment(EmploymentState& e)
{
    for (PayslipLine& line : e.lines) {
        const int code = line.vpa_mdkodId;
        const bool wage = codes::kWork.Has(code) || codes::kCompensationsAndBonuses.Has(code);
        // Fills only empty orders, and has to run before GroupBases, which may split by them.
        if (wage && line.vpaPen != 0 && line.vpaZakazka.isEmpty()) line.vpaZakazka = e.row.kdaZakazka;
    }
}

void PayForEmployment(EmploymentState& e, Levies& levies)
{
    CheckInsuranceStart(e);
    // The groups hold copies, so they stay valid while the levies add lines to e.lines.
    const std::vector<BaseGroup> groups = GroupBases(e);
    Spreading spreading{e, levies};
    SpreadSocial(spreading, groups);
    for (const BaseGroup& group : groups) WriteLevy(spreading, kHalfOfSickPay, group.key, group.sickPay);
    const LevyBases bases = BasesOf(e);
    // Corrections need the written sums and the largest lines, so they follow all the social lines
    // of the employment.
    for (size_t i = 0; i < kLevyKinds; ++i) CorrectLevy(spreading, i, bases[i]);
    WriteFictitiousWage(e, groups);
    e.sheet.vkdPojVZPf += SpreadHealth(e, groups) + TakeEnteredLevies(e);
    PoctyZamestnancu(e);
    PresunVpaES(e);
}

constexpr const char* kEmployerPhase = "pojištění za firmu ";
}

void PojisteniZaFirmu(CompanyState& company)
{
    const QString phase = QString::fromUtf8(kEmployerPhase);
    auto forEachSheet = [&](auto&& step) {
        for (const auto& person : company.persons)
            for (EmploymentState& e : person->employments)
                if (e.hasSheet) e.Guard(phase, [&] { step(e); });
    };
    // Finishes for all sheets before StartLevies reads the bases; a base changed later would be
    // missing from companyBase.
    forEachSheet([&](EmploymentState& e) {
        RozdelRizikovePrace(e);
        if (company.run.customer.ordersFromEmployment) TakeOrderOfEmployment(e);
    });
    Levies levies = StartLevies(company);
    forEachSheet([&](EmploymentState& e) { PayForEmployment(e, levies); });
    for (const auto& person : company.persons) {
        // The last discounted employment stands for the person, so KontrolaSlevyOsoby runs at most
        // once for each.
        EmploymentState* discounted = nullptr;
        for (EmploymentState& e : person->employments)
            if (e.hasSheet && HasDiscount(e)) discounted = &e;
        if (discounted) KontrolaSlevyOsoby(*person, *discounted);
    }
    GuardPhase(company.output.log, 0, company.run.obdId, phase, [&] { PojisteniOdpovednosti(company); });
}

} // namespace payroll
