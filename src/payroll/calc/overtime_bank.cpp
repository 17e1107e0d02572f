#include "payroll/calc/formulas.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kSettlementMonth = 12;
constexpr double kLargestFund = 50; // hours of the flexible fund

bool IsOfYearBefore(const EmploymentState& e, const Withheld& row)
{
    return row.mdz_obdId / 100 == e.run.year && row.mdz_obdId < e.run.obdId;
}

// Tens of the remuneration type that banked hours belong to.
int BankedMethod(const EmploymentState& e, const Profession* profession)
{
    if (profession && profession->cisZvProf / 10 != 0) return profession->cisZvProf / 10;
    int method = 1;
    for (const Withheld& row : e.withheld) // by period
        if (IsOfYearBefore(e, row)) method = row.mdzZvZM;
    return method;
}

void KeepInBank(EmploymentState& e, const TVetaProf& key, double hours, int method)
{
    Withheld row;
    row.mdz_kdaId = e.row.kdaId;
    row.mdz_obdId = e.run.obdId;
    row.mdz_hsId = key.hsId;
    row.mdz_saaId = key.saaId;
    row.mdz_mdkodId = codes::kBankedHours;
    row.mdzHod = hours;
    row.mdzZvZM = method;
    e.newWithheld.push_back(row);
}

// What is left in the bank at its end is overtime.
void PaySettledOvertime(EmploymentState& e, WageRecord& record, const TVetaProf& key, double hours)
{
    const WageCode& code = e.run.Code(codes::kOvertimeHours);
    const double pay = PriplatekPrescas(e, record, {.hod = hours, .cisVypocet = code.cisVypocet, .procVyp = code.ProcVyp});
    Profese(e, {.mdkodId = codes::kOvertimeHours, .key = WithoutAmount(key), .zadano = true, .pen = ZaokrouhliNa(0, pay), .hod = hours});
    e.sheet.vkdHodPres += hours;
}

void UseBank(EmploymentState& e, WageRecord& record, const OvertimeBank& bank, BasicWage& wage)
{
    constexpr int byAverage = 9;
    const int method = BankedMethod(e, wage.profese);
    if (method == byAverage) return;
    const double held = bank.settle ? bank.hodMesic : 0;
    const double hours = bank.settle ? bank.hodMinule - held : bank.hodMesic;
    if (hours == 0 && held == 0) return;
    KeepInBank(e, wage.key, -(hours + held), method);
    if (!bank.active) {
        wage.hod += hours;
        record.hodBanka += hours;
        return;
    }
    if (method <= 4) {
        const double paid = bank.settle ? std::max(bank.hodMinule, 0.0) : hours;
        const double amount = ZaokrouhliNa(0, paid * e.TarifHod);
        if (paid != 0) Profese(e, {.mdkodId = codes::kPieceWage, .key = WithoutAmount(wage.key), .pen = amount, .hod = paid});
        record.hodBanka += paid;
        record.castkaBanka += amount;
    } else
        wage.hod += (bank.settle ? std::max(hours, 0.0) : hours) + held;
    if (bank.settle && hours > 0) PaySettledOvertime(e, record, wage.key, hours);
}

// Hours taken as time off come off the oldest rows first. Answers those that no row covers.
double ReleaseAsTimeOff(std::span<Withheld> rows, double hours)
{
    for (Withheld& row : rows) {
        row.mdzVyplaceno = false;
        row.mdzHodNV = std::clamp(hours, 0.0, std::max(row.mdzHod, 0.0));
        hours -= row.mdzHodNV;
    }
    return hours;
}

// The month's own overtime, as the closing withholds it from those who stay.
std::vector<Withheld> OvertimeOfMonth(EmploymentState& e)
{
    std::vector<Withheld> rows;
    for (const PayslipLine& line : e.lines) {
        if (line.vpa_mdkodId != codes::kTimeOffForOvertime || line.vpaHod <= 0) continue;
        Withheld& row = rows.emplace_back();
        row.mdz_hsId = line.vpa_hsId;
        row.mdz_saaId = line.vpa_saaId;
        row.mdzZakazka = line.vpaZakazka;
        row.mdzHod = line.vpaHod;
        row.mdzProcento = e.run.Code(codes::kOvertimeHours).ProcVyp;
        row.mdzPrumerPPU = PrumerProNahrady(e);
    }
    return rows;
}

void PayWithheld(EmploymentState& e, Withheld& row)
{
    const double amount = ZaokrouhliNa(0, (row.mdzHod - row.mdzHodNV) * row.mdzProcento / 100 * row.mdzPrumerPPU);
    if (amount != 0)
        ProfVse(e,
            {.mdkodId = codes::kOvertimeHours,
                .key = {.hsId = row.mdz_hsId, .saaId = row.mdz_saaId, .zakazka = row.mdzZakazka},
                .pen = amount});
    row.mdzVyplaceno = true;
}
}

OvertimeBank ZacatekBankyPrescasu(const EmploymentState& employment)
{
    OvertimeBank bank;
    bank.active = employment.row.kdaLimitHod != 0;
    if (!bank.active) return bank;
    bank.settle = employment.HasEnded() || employment.run.month == kSettlementMonth;
    if (!bank.settle) return bank;
    for (const Withheld& row : employment.withheld)
        if (IsOfYearBefore(employment, row)) bank.hodMinule += row.mdzHod;
    return bank;
}

void BankaPrescasu(EmploymentState& employment, WageRecord& record, OvertimeBank& bank, BasicWage& wage)
{
    employment.Guard(QStringLiteral("odpracované doby sys.kód 500"), [&] { UseBank(employment, record, bank, wage); });
    bank.hodMesic = bank.hodMinule = 0; // the next basic wage of the month has no part in it
}

void ZadrzeneHodiny(EmploymentState& employment, double hodVolno)
{
    constexpr int monthsWithheld = 3;
    const double left = ReleaseAsTimeOff(employment.withheld, hodVolno);
    const bool all = employment.sheet.vkdEsDruh > 0 || employment.HasEnded();
    const int due = ShiftPeriod(employment.run.obdId, -monthsWithheld);
    for (Withheld& row : employment.withheld)
        if (all || row.mdz_obdId == due) PayWithheld(employment, row);
    if (!employment.HasEnded()) return;
    std::vector<Withheld> own = OvertimeOfMonth(employment);
    ReleaseAsTimeOff(own, left);
    for (Withheld& row : own) PayWithheld(employment, row);
}

void FlexiFond(EmploymentState& employment, double hodMesic)
{
    const RunContext& run = employment.run;
    double fund = employment.row.kdaFlexiFond + hodMesic;
    if (fund > 0) {
        const bool reset = run.month == 6 || run.month == 12;
        const bool goesOn = employment.sheet.vkdEsDruh < 1 && !employment.HasEnded();
        fund = reset || !goesOn ? 0 : std::min(fund, kLargestFund);
    }
    employment.sheet.vkdFlexiFond = fund;
}

} // namespace payroll
