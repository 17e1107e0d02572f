#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr double kUsualTimes = 4; // an income above so many monthly rates is worth a look
constexpr double kMonthHours = 180;
constexpr double kUsualWithoutRate = 99999;

void CheckIncome(NetWage& net)
{
    const EmploymentState& primary = *net.primary;
    const double limit = primary.PlatMes > 0 ? primary.PlatMes * kUsualTimes
        : primary.TarifHod > 0               ? primary.TarifHod * kUsualTimes * kMonthHours
                                             : kUsualWithoutRate;
    if (net.person.incomeTotal > limit)
        net.primary->Log({.zprava = FillText("dosažený příjem %f Kč", {net.person.incomeTotal}), .znak = "V"});
}

// Rounds the pay as the installation wants it; the rest is carried to the next month. Whoever left before this one has no next: he gets
// all of it.
double RoundPay(NetWage& net, double pay)
{
    if (std::ranges::all_of(net.person.employments, IsOver)) return pay;
    if (net.run.parameters.payOutInTens) {
        const double rounded = DolniCelaCast(pay / 10) * 10;
        Srazky(*net.primary, {.mdkodId = codes::kRoundingCarried, .pen = ZaokrouhliNa(-2, pay - rounded)});
        pay = rounded;
    }
    if (net.run.customer.payOutInCrowns) {
        const double rounded = ZaokrouhliNa(0, pay);
        Srazky(*net.primary, {.mdkodId = codes::kRoundingCarried, .pen = ZaokrouhliNa(-2, rounded - pay)});
        pay = rounded;
    }
    return pay;
}

void LogFault(NetWage& net, const char* text, const char* kind)
{
    net.primary->Log({.zprava = QString::fromUtf8(text), .znak = kind, .priznak = kFault, .defect = true});
}

// The whole pay goes to the insolvency administrator, as long as there is a debt. Answers what is left.
double PayInsolvency(NetWage& net, Deduction& row, double pay)
{
    if (row.kdsDluh <= 0) {
        LogFault(net, "celá mzda na insolvenci, není uvedena dlužná částka, neprovedeno, opravte !!! ", "S");
        return pay;
    }
    const double paid = std::min(pay, row.kdsDluh);
    const double rest = ZaokrouhliNa(-2, row.kdsDluh - paid);
    Srazky(*net.primary, {.mdkodId = codes::kInsolvency, .pen = paid, .srazka = &row});
    net.primary->Log({.zprava = QStringLiteral("celá výplata doplatku je posílána na insolvenci "), .znak = "S"});
    net.primary->Log({.zprava = ZprExekuce(*net.primary, row, rest), .znak = "S"});
    row.kdsDluh = rest;
    if (rest == 0) row.kdsDatKonec = net.run.lastDay;
    if (net.insolvencies + net.enforcements > 0) LogFault(net, "jsou uvedeny další exekuční srážky, upravte !!!", "S");
    return ZaokrouhliNa(-2, pay - paid);
}

int WayOf(const Deduction* row)
{
    const bool named = row && !row->kdsNeodesilat && row->cisZpVypl >= 2 && row->cisZpVypl <= 5;
    return named ? codes::kPayOut + row->cisZpVypl : codes::kPayOutInCash;
}

// Whoever has got his pay would get it again another way.
void CompareWithPaidWay(NetWage& net, int mdkodId)
{
    const auto paid = net.run.paidWays.find(net.person.row.kdoId);
    if (paid == net.run.paidWays.end() || paid->second == mdkodId) return;
    const auto name = [&](int code) { return net.run.Code(code).mdkodNazev.trimmed(); };
    net.primary->Log(
        {.zprava = FillText("%s už proběhla, teď je zadána %s. Kdo ji dostal, dostane ji znovu: vraťte původní způsob a nový zadejte "
                            "novým řádkem (kód 7900) od příštího měsíce !!!",
             {name(paid->second), name(mdkodId)}),
            .znak = "V",
            .priznak = kFault,
            .code = paid->second});
}

void PayEmployee(NetWage& net, const std::vector<Deduction*>& rows, double pay)
{
    const Deduction* row = rows.empty() ? nullptr : rows.front();
    int mdkodId = WayOf(row);
    if (mdkodId == codes::kPayOutOfHundreds) {
        const double hundreds = DolniCelaCast(pay / 100) * 100;
        Srazky(*net.primary, {.mdkodId = mdkodId, .pen = ZaokrouhliNa(-2, pay - hundreds), .srazka = row});
        pay = hundreds;
        mdkodId = codes::kPayOutInCash;
    }
    Srazky(*net.primary, {.mdkodId = mdkodId, .pen = pay, .srazka = mdkodId == codes::kPayOutInCash ? nullptr : row});
    CompareWithPaidWay(net, mdkodId);
    if (!row || row->cisZpVypl == 0) LogFault(net, "není uveden způsob výplaty doplatku, nutno zadat !!!", "V");
    if (rows.size() > 1) LogFault(net, "je uvedeno více způsobu výplaty doplatku !!! Musíte mít jen jeden platný záznam !!!", "V");
    if (mdkodId == codes::kPayOutToAccount && row->kds_cucId == 0)
        LogFault(net, "není uvedeno bankovní spojení výplaty doplatku na účet, nutno zadat !!!", "V");
}
}

void Vyplata(NetWage& net)
{
    PersonState& person = net.person;
    const double result = ZaokrouhliNa(-2, person.incomeTotal - person.deductionsTotal);
    if (result == 0) return;
    if (result < 0) {
        net.primary->Log({.zprava = FillText("!!! částka k výplatě %f Kč, převedeno do dluhu ", {result}), .znak = "V"});
        Srazky(*net.primary, {.mdkodId = codes::kDebtCarried, .pen = result});
        return;
    }
    CheckIncome(net);
    double pay = RoundPay(net, result);
    std::vector<Deduction*> rows = SelectDeductions(person, DeductionView::PayOut);
    while (pay > 0 && !rows.empty() && rows.front()->kds_mdkodId == codes::kInsolvency) {
        pay = PayInsolvency(net, *rows.front(), pay);
        rows.erase(rows.begin());
    }
    if (pay > 0) PayEmployee(net, rows, pay);
}

} // namespace payroll
