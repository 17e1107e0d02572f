/*
 * Turns an employment's working time account into payslip lines. With an account, PayAccountSalary
 * writes the difference between the account salary and the wage earned, then SettleAccount closes
 * the balance if the account or the employment has ended. That order matters, as the balance also
 * counts the run's own lines. Without an account the inputs pass through as they are.
 * OwedFromAccount gives others the balance with its sign turned.
 */
#include "base/texts.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {

// Lines of the account are booked to the employment's own two ids, while TransferInputs keeps
// those of each input.
TVetaProf HomeOfAccount(const EmploymentState& e) { return {.hsId = e.row.kdaHs_hsId, .saaId = e.row.kda_saaId}; }

void WriteAccountLine(EmploymentState& e, int mdkodId, double amount, double hours = 0, bool entered = false)
{
    Profese(e, {.mdkodId = mdkodId, .key = HomeOfAccount(e), .zadano = entered, .pen = amount, .hod = hours});
}

// Only the amount is handed over; hours of the input are not.
void TransferInputs(EmploymentState& e)
{
    for (const MonthlyInput* input : SelectInputs(e, InputView::Account))
        Profese(e,
            {.mdkodId = input->mda_mdkodId,
                .key = {.hsId = input->mda_hsId, .saaId = input->mda_saaId},
                .zadano = true,
                .pen = input->sumMdaPenRuc});
}

double EarnedWage(const EmploymentState& e)
{
    double sum = 0;
    for (const PayslipLine& line : e.lines)
        if (e.run.Code(line.vpa_mdkodId).mdkodKontoPd) sum += line.vpaPen;
    return sum;
}

// Hours that the account salary is paid for. The fund of days holds neither those outside the employment nor out of register.
double AccountHours(const EmploymentState& e)
{
    const WageSheet& s = e.sheet;
    double hours = 0;
    for (const double day : e.EvidHod) hours += HoursOfDay(day, e.row.kdaPdSkut);
    for (const BenefitRow& benefit : e.benefits)
        if (codes::kMaternity.Has(benefit.vpn_mdkodId)) hours -= benefit.vpnHodNPBez;
    hours -= s.vkdHodOstPl + s.vkdHodNeplac + s.vkdHodNeoml + s.vkdHodNpBez + s.vkdHodNpNahrBez + s.vkdHodOCRbez + s.vkdHodOPPbez;
    return std::max(hours, 0.0);
}

// Writes salary minus earned wage. With a rate of 30000, full hours and 28000 earned the line is
// 2000; with 33000 earned it is -3000, which the balance carries on.
void PayAccountSalary(EmploymentState& e, const StandingRate& rate)
{
    WageSheet& sheet = e.sheet;
    // Summed before the loop below writes its lines, so they cannot enter it.
    const double earned = EarnedWage(e);
    double entered = 0, enteredHours = 0;
    for (const MonthlyInput* row : SelectInputs(e, InputView::Account)) {
        // An entered settlement goes straight to its own line and adds neither amount nor hours to
        // the salary.
        if (row->mda_mdkodId == codes::kAccountSettlement) {
            WriteAccountLine(e, codes::kAccountSettlement, row->sumMdaPenRuc, 0, true);
            continue;
        }
        if (row->mda_mdkodId == codes::kAccountPay) entered += row->sumMdaPenRuc;
        enteredHours += row->sumMdaHod;
    }
    // Entered hours, of whatever code but the settlement, replace the computed ones altogether.
    const double hours = enteredHours > 0 ? enteredHours : AccountHours(e);
    // Without standard hours there is nothing to divide by; the salary is then 0 and the
    // difference is the whole earned wage, negative.
    const double salary = sheet.vkdNormoHodSkut > 0 ? rate.kdmSazbaMes * hours / sheet.vkdNormoHodSkut : 0;
    sheet.vkdKontoPlat = rate.kdmSazbaMes;
    sheet.vkdKontoPenZ = earned;
    const double difference = salary - earned;
    if (hours == 0 && difference == 0 && entered == 0) return;
    WriteAccountLine(e, codes::kAccountPay, ZaokrouhliNa(0, difference + entered), hours, enteredHours > 0);
    e.Log({.zprava = QStringLiteral("uplatněno konto pracovní doby"), .uloha = kCheckTask});
}

// The first matching rate, or null. The pointer leads into e.standingRates, so that list must not
// change while it is used.
const StandingRate* AccountOf(const EmploymentState& e)
{
    const auto rate = std::ranges::find(e.standingRates, codes::kAccountPay, &StandingRate::kdm_mdkodId);
    return rate == e.standingRates.end() ? nullptr : &*rate;
}

// The month in which an account is renewed belongs to the one that ends.
int FirstPeriodOf(const StandingRate& account)
{
    // Period 0 lies before all others, so without a start date no past line is left out at the
    // lower end.
    if (!account.kdmDatZac.isValid()) return 0;
    return ShiftPeriod(PeriodOf(account.kdmDatZac), account.obnoveneKonto ? 1 : 0);
}

// Past lines are limited to the range and to months before the run's, which keeps the current
// month from counting twice. The run's own lines are added without regard to the range.
double AccountBalance(const EmploymentState& e, int from, int to)
{
    auto counts = [](int code) { return code == codes::kAccountPay || code == codes::kAccountSettlement; };
    double balance = 0;
    for (const PastLine& line : e.pastLines)
        if (counts(line.vpa_mdkodId) && line.vpa_obdId >= from && line.vpa_obdId <= to && line.vpa_obdId < e.run.obdId)
            balance += line.sumVpaPen;
    for (const PayslipLine& line : e.lines)
        if (counts(line.vpa_mdkodId)) balance += line.vpaPen;
    return balance;
}

void SettleAccount(EmploymentState& e, const StandingRate& rate)
{
    const RunContext& run = e.run;
    auto isNow = [&](QDate date) { return date >= run.firstDay && date <= run.lastDay; };
    const bool endedBefore = IsOver(e); // the end was entered late
    if (!isNow(rate.kdmDatKonec) && !isNow(e.row.kdaDatKonPV) && !endedBefore) return;
    const int from = FirstPeriodOf(rate);
    // A late end is settled up to the run's own period; otherwise the account's end date goes
    // before that of the employment.
    const int to = endedBefore ? run.obdId : PeriodOf(rate.kdmDatKonec.isValid() ? rate.kdmDatKonec : e.row.kdaDatKonPV);
    const double balance = AccountBalance(e, from, to);
    // A negative balance means more was earned than paid: -2000 gives a settlement of 2000 and
    // brings the account to zero. A positive one is only reported, no line is written.
    if (balance < 0) {
        WriteAccountLine(e, codes::kAccountSettlement, -balance);
        e.Log({.zprava = FillText("vyrovnání konta pracovní doby za obdobi %d až %d ve výši %f Kč", {from, to, -balance}), .znak = "V"});
    } else if (balance > 0)
        e.Log(
            {.zprava = FillText("ukončení konta pracovní doby za obdobi %d až %d, přeplaceno o %f Kč", {from, to, balance}), .znak = "V"});
}
}

// Positive when the employee has money to come: a balance of -1500 gives 1500. Without an account
// it is 0.
double OwedFromAccount(const EmploymentState& employment)
{
    const StandingRate* account = AccountOf(employment);
    return account ? -AccountBalance(employment, FirstPeriodOf(*account), employment.run.previousObdId) : 0;
}

void KontoPracovniDoby(EmploymentState& employment, bool account)
{
    employment.Guard(QStringLiteral("konta pracovní doby "), [&] {
        const StandingRate* rate = AccountOf(employment);
        if (!account || !rate) return TransferInputs(employment);
        PayAccountSalary(employment, *rate);
        // Missing dates are only reported; the salary is already written and the settlement below
        // still runs.
        if (!rate->kdmDatZac.isValid())
            employment.Log(
                {.zprava = QStringLiteral("není uveden datum začátku konta pracovní doby !!!"), .priznak = kFault, .uloha = kCheckTask});
        if (!rate->kdmDatKonec.isValid())
            employment.Log({.zprava = QStringLiteral("není uveden datum ukončení konta pracovní doby !!!"), .uloha = kCheckTask});
        SettleAccount(employment, *rate);
    });
}

} // namespace payroll
