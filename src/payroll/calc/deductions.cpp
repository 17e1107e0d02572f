/*
 * Turns a person's deduction rows into payslip lines in steps that share one NetWage.
 * PrvniPruchodSrazek books the rows below codes::kFirstOfPay as corrections and sums the negative
 * deductions, StaleSrazky takes the standing advances, and DruhyPruchodSrazek works out the
 * remaining rows, with claims on the tax bonus and the settlement taken out of those refunds.
 * PostovneAOdbory has to follow that pass, which counts the postage it charges. Along the way the
 * rows change: one-off amounts are cleared, debts lowered, finished rows ended or marked with
 * kdsZrusit. CheckAdvances and CheckDebtsOfLeaver only log warnings.
 */
#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kRateByPiece = 5; // method of a wage code whose rate is taken by the piece
constexpr int kToAccount = 3; // way of paying

// kdsSplatka stays in the row from month to month; kdsSplatkaM is set to zero once it has been
// deducted.
double Entered(const Deduction& row) { return row.kdsSplatka + row.kdsSplatkaM; }

bool IsHeldBack(const Deduction& advance) { return advance.kdsNeodesilat && advance.cisZpVypl > 1; } // what is paid in cash can't be

// Who doesn't get an advance gets his whole pay: only what had left before it was held back is deducted.
double AdvanceOf(const Deduction& row) { return IsHeldBack(row) ? row.OdeslanaZaloha : Entered(row); }

void LogDeduction(NetWage& net, const QString& text) { net.primary->Log({.zprava = text, .znak = "S"}); }

// Points into the corrections passed in, so the caller adds to the field directly. Null means that
// the code corrects nothing; its row still gets a payslip line.
double* CorrectionOf(EnteredCorrections& corrections, int mdkodId)
{
    switch (mdkodId) {
    case codes::kAdvanceTax: return &corrections.advanceTax;
    case codes::kFurtherTax: return &corrections.furtherTax;
    case codes::kTaxReliefs: return &corrections.reliefs;
    case codes::kChildReduction: return &corrections.childReduction;
    case codes::kTaxBonus: return &corrections.bonus;
    }
    if (codes::kSocialInsurances.Has(mdkodId)) return &corrections.social;
    if (codes::kHealthInsurances.Has(mdkodId)) return &corrections.health;
    if (codes::kPensionSavings.Has(mdkodId)) return &corrections.pension;
    if (codes::kWithheldTaxes.Has(mdkodId)) return &corrections.withheld;
    return nullptr;
}

// --- rows with a debt --------------------------------------------------------------------------------------------------

// What one row deducts this month and what becomes of it.
struct MonthOfRow {
    // Worked out from a piece rate, a refund or a per-mille base; DeductRow deducts it together
    // with the entered part.
    double computed = 0;
    double part = 0; // of the entered amounts
    double debt = 0; // afterwards
    bool ended = false;
    QString message{};
};

// How a row's wage code is worked out.
enum class Method { FromBonus, FromSettlement, PerMille, Instalment, Debt };

// The pay that a per-mille deduction is taken from; nothing when the installation takes the row as an ordinary amount.
std::optional<double> PerMilleBase(const NetWage& net, int mdkodId)
{
    const CustomerRules& customer = net.run.customer;
    const WageSheet& sheet = net.primary->sheet;
    const double taxedPay = net.income.Paid() - net.income.withheld35;
    if (mdkodId == codes::kPerMilleOfIncome)
        return customer.perMilleFromTaxedPay ? net.sickPay + net.income.Paid() : net.person.incomeTotal;
    if ((mdkodId == codes::kPerMilleOfPay || mdkodId == codes::kPerMilleOfBase) && customer.perMilleFromSocialBase)
        return sheet.vkdZaklSOZ + sheet.vkdZaklSozNadMax;
    // taxedPay is without the withheld35 income, so the tax on that income is taken out of
    // Withheld() too. The bonus is negative when it is paid out, so subtracting it raises the
    // base.
    if (mdkodId == codes::kPerMilleOfPay && customer.perMilleFromNet)
        return taxedPay + net.sicknessBenefits + net.sickPay
            - (net.insurance + net.tax.Advance() + net.tax.bonus + net.tax.Withheld() - net.tax.income35.tax);
    return {};
}

// A per-mille code without a base becomes an instalment, and so does an insurance code, even if
// the wage code keeps a debt. Whether a base exists depends on the code and the customer's
// settings, not on amounts, so the method is the same in every pass.
Method MethodOf(const NetWage& net, const Deduction& row)
{
    const int code = row.kds_mdkodId;
    if (code == codes::kFromTaxBonus) return Method::FromBonus;
    if (code == codes::kFromSettlement) return Method::FromSettlement;
    if (codes::kPerMille.Has(code)) return PerMilleBase(net, code) ? Method::PerMille : Method::Instalment;
    if (codes::kInsurance.Has(code) || !net.run.Code(code).mdkodKl_dluh) return Method::Instalment;
    return Method::Debt;
}

// The entered part of a row: what it takes whatever is computed besides.
double EnteredPart(const Deduction& row, Method method)
{
    switch (method) {
    case Method::FromBonus:
    // Only the one-off amount is entered here, capped by the debt: a debt of 500 and kdsSplatkaM
    // of 800 give 500, no debt gives 0. A negative kdsSplatkaM passes unchanged.
    case Method::FromSettlement: return std::min(std::max(row.kdsDluh, 0.0), row.kdsSplatkaM);
    case Method::PerMille: return row.kdsSplatkaM;
    case Method::Instalment: return Entered(row);
    // The last instalment shrinks to the debt: 500 entered against 300 owed gives 300. Without a
    // debt the whole entered amount is taken.
    case Method::Debt: return row.kdsDluh > 0 ? std::min(Entered(row), row.kdsDluh) : Entered(row);
    }
    return 0;
}

// A refund that the state paid out with the wage; claims on it take it before the employee does.
void TakeRefund(NetWage& net, const Deduction& row, double& refund, MonthOfRow& month)
{
    // EnteredPart capped the part by the debt, so the rest isn't negative. With a debt of 1000, a
    // part of 200 and a refund of 500, the rest is 800: the row takes all 500, later rows get
    // nothing and 300 stays owed.
    const double rest = std::max(row.kdsDluh, 0.0) - month.part;
    month.computed = std::min(rest, refund);
    refund -= month.computed;
    month.debt = rest - month.computed;
    month.message = ZprExekuce(*net.primary, row, month.debt);
}

// Only the entered part lowers the debt; a piece-rate amount in month.computed doesn't.
void PayDebt(NetWage& net, const Deduction& row, MonthOfRow& month)
{
    month.debt = row.kdsDluh - month.part;
    if (row.kdsDluh == 0) month.message = QStringLiteral("není uveden dluh srážky - ");
    // Rounding keeps a tiny floating-point remainder from holding a paid row open, and part > 0
    // keeps a row that deducted nothing from ending.
    if (ZaokrouhliNa(-2, month.debt) == 0 && month.part > 0) {
        month.ended = true;
        month.message = QStringLiteral("ukončení splátky - ");
    } else if (month.debt > 0 && month.part == 0)
        month.message = QStringLiteral("je uveden dluh a není uvedena částka splátky - ");
    if (!month.message.isEmpty()) month.message += net.run.Code(row.kds_mdkodId).mdkodNazev.trimmed();
    // A row without a debt that deducts 500 comes to -500 here, so the result stops at 0.
    month.debt = std::max(ZaokrouhliNa(-2, month.debt), 0.0);
}

// What is left of the month's two refunds. The rows draw on it one after another, so their order
// decides which claim is paid first.
struct Refunds {
    double bonus = 0;
    double settlement = 0;
};

// Nothing when the row rests this month.
std::optional<MonthOfRow> ComputeRow(NetWage& net, const Deduction& row, Refunds& refunds)
{
    const Method method = MethodOf(net, row);
    const WageCode& code = net.run.Code(row.kds_mdkodId);
    // The debt starts as the row's own, so a method that doesn't touch it carries it over
    // unchanged.
    MonthOfRow month{.part = EnteredPart(row, method), .debt = row.kdsDluh};
    // Rounded up: 3 pieces at 12.50 make 37.50, so 38. The refund and per-mille methods overwrite
    // this value.
    if (row.kdsPocet > 0 && code.cisVypocet == kRateByPiece) month.computed = HorniCelaCast(code.ProcVyp * row.kdsPocet);
    switch (method) {
    case Method::FromBonus:
    case Method::FromSettlement: {
        double& refund = method == Method::FromBonus ? refunds.bonus : refunds.settlement;
        // An exhausted refund leaves the row and its debt alone, but a one-off amount is still
        // deducted.
        if (refund <= 0 && row.kdsSplatkaM == 0) return {};
        TakeRefund(net, row, refund, month);
        break;
    }
    // Here kdsSplatka is a rate: 5 per mille of 30000 gives 150. DeductRow adds kdsSplatkaM to it
    // as an amount.
    case Method::PerMille: month.computed = ZaokrouhliNa(0, row.kdsSplatka * PerMilleBase(net, row.kds_mdkodId).value_or(0) / 1000); break;
    case Method::Instalment:
        // Ordinary codes that keep no debt clear whatever stands in the row; per-mille and
        // insurance codes leave it alone.
        if (!codes::kPerMille.Has(row.kds_mdkodId) && !codes::kInsurance.Has(row.kds_mdkodId)) month.debt = 0;
        break;
    case Method::Debt: PayDebt(net, row, month); break;
    }
    return month;
}

// What stays in the row for the next month.
void KeepRow(const NetWage& net, Deduction& row, const MonthOfRow& month)
{
    if (row.kdsDluh == month.debt && row.kdsSplatkaM == 0 && !month.ended) return;
    row.kdsDluh = month.debt;
    row.kdsSplatkaM = 0;
    // A paid-off row stays with an end date, while a one-off row is removed: with kdsSplatka 0 and
    // no debt it has nothing to deduct next month.
    if (month.ended)
        row.kdsDatKonec = net.run.lastDay;
    else if (row.kdsSplatka == 0 && month.debt == 0)
        row.kdsZrusit = true;
}

// The row is carried forward only when SrazkyStaci confirms the deduction. On false, KeepRow isn't
// reached, so the debt and the one-off amount aren't settled here, and nothing is counted or
// logged.
void DeductRow(NetWage& net, Deduction& row, Refunds& refunds)
{
    const std::optional<MonthOfRow> month = ComputeRow(net, row, refunds);
    if (!month) return;
    // The line goes out under another code, but the tests below still go by the row's own.
    const bool toSavings = row.kds_mdkodId == codes::kSavings && row.cisZpVypl == 4;
    const int code = toSavings ? codes::kSavingsAtWork : row.kds_mdkodId;
    const double total = month->computed + month->part;
    const bool made = SrazkyStaci(*net.primary,
        {.mdkodId = code,
            .pocitano = row.kdsDluh,
            .penRuc = month->part,
            .srazit = total,
            .spocit = month->computed != 0,
            .zadano = true,
            .srazka = &row});
    if (!made) return;
    if (codes::kAgreedClaims.Has(row.kds_mdkodId)) ++net.enforcements;
    if (!month->message.isEmpty()) LogDeduction(net, month->message);
    // With 800 left and an instalment of 1000, the next one is the last.
    if (row.kds_mdkodId == codes::kBankLoan && month->debt > 0 && month->debt < row.kdsSplatka)
        LogDeduction(net, QStringLiteral("blíží se ukončeni splátky úvěru od banky "));
    if (row.kdsPoplatek && total > 0) ++net.postage;
    KeepRow(net, row, *month);
}

// A row with only a count isn't empty, because ComputeRow can price it by the piece.
bool IsEmpty(const Deduction& row) { return row.kdsDluh == 0 && row.kdsSplatka == 0 && row.kdsSplatkaM == 0 && row.kdsPocet == 0; }

// Refunds entered as deductions are there to pay other deductions from, so they count before any line is written.
double NegativeDeductions(const NetWage& net)
{
    // AdvanceOf and EnteredPart are also what the later passes deduct by, so the sums agree. Each
    // row is cut at 0 separately: -300 and 500 give -300, not 200.
    double sum = 0;
    for (const Deduction* row : SelectDeductions(net.person, DeductionView::Standing)) sum += std::min(AdvanceOf(*row), 0.0);
    for (const Deduction* row : SelectDeductions(net.person, DeductionView::Ordinary))
        if (row->kds_mdkodId >= codes::kFirstOfPay) sum += std::min(EnteredPart(*row, MethodOf(net, *row)), 0.0);
    return sum;
}

// --- union fee -----------------------------------------------------------------------------------------------------------

struct UnionPay {
    double benefits = 0;
    double net = 0;
};

// Kind 2 starts from incomeTotal and ignores pay.net; the others start from benefits plus net pay.
// A negative base becomes 0, which UnionFee answers with a fixed fee for kinds 1 to 3.
double UnionBase(const NetWage& net, const UnionPay& pay)
{
    const PersonState& person = net.person;
    double base = pay.benefits + pay.net;
    if (person.row.OdbSvaz == 2)
        base = person.incomeTotal - person.sumFund4 - person.sum4700 - pay.benefits;
    else if (person.row.OdbSvaz == 1 && net.run.customer.unionFeeWithoutSeverance)
        base -= ZaokrouhliNa(0, person.severance * 0.15 + 0.49);
    return std::max(ZaokrouhliNa(-2, base), 0.0);
}

double UnionFee(int unionKind, int workGroup, double base)
{
    switch (unionKind) {
    // Adding 0.49 before rounding down sends a half down: 15050 gives 150.99 and so 150, 15060
    // gives 151.09 and so 151.
    case 1: return base == 0 ? 2 : DolniCelaCast(base / 100 + 0.49);
    case 2:
        if (workGroup >= 4 && workGroup <= 6) return 1;
        return base == 0 ? 5 : ZaokrouhliNa(0, base * 0.008);
    // The minimum of 54 holds while 0.35 % is lower: 10000 would give 35 and pays 54, 20000 pays
    // 70.
    case 3: return base == 0 ? 22 : std::max(54.0, ZaokrouhliNa(0, base * 0.0035));
    default: return DolniCelaCast(base / 100 + 0.49);
    }
}

void PrispevekOdborum(NetWage& net, const UnionPay& pay)
{
    const double base = UnionBase(net, pay);
    // Benefits alone are enough for a fee, even when the base is 0.
    if (base <= 0 && pay.benefits <= 0) return;
    // The maximum caps the fixed fees too; when it is 0, no fee is taken.
    const double fee = std::min(UnionFee(net.person.row.OdbSvaz, net.primary->row.CisSkupPrac, base), net.run.parameters.maximumUnionFee);
    if (fee <= 0) return;
    if (SrazkyStaci(*net.primary, {.mdkodId = codes::kUnionFee, .nazev = QStringLiteral("příspěvek odborům"), .srazit = fee}))
        net.primary->sheet.vkdZaklOdbory = base;
}

UnionPay PayOfPerson(const NetWage& net)
{
    const double income = net.tax.table + net.tax.advanceIncome + net.tax.withheldIncome;
    const double taken = net.TaxAndInsurance() - net.tax.income35.tax + net.tax.bonus;
    return {net.sicknessBenefits + net.sickPay, income - taken};
}

UnionPay PayOfPrimary(const NetWage& net)
{
    const WageSheet& sheet = net.primary->sheet;
    const double income = sheet.vkdPenZdanTab + sheet.vkdPenZdanZal;
    // The advance tax is worked out afresh from the primary sheet's income, while withheld income,
    // reliefs and bonus still come from net.tax.
    const double tax = VypocetZalohyDane(net.run.year, income, net.run.parameters.higherTaxLimit);
    const double withheld = net.tax.withheldIncome - (net.tax.Withheld() - net.tax.income35.tax);
    const double taken = sheet.vkdDuchSpor + sheet.vkdPojSOZ + sheet.vkdPojVZP + net.tax.reliefs + net.tax.childReduction + net.tax.bonus;
    return {sheet.vkdPenNemDav + sheet.vkdPenNahrNemDav, income - tax + withheld - taken};
}
}

void PrvniPruchodSrazek(NetWage& net)
{
    for (Deduction* row : SelectDeductions(net.person, DeductionView::Ordinary)) {
        // Stopping here relies on rows in ascending order of code. DruhyPruchodSrazek takes over
        // from the same limit.
        if (row->kds_mdkodId >= codes::kFirstOfPay) break;
        const double amount = Entered(*row);
        if (double* correction = CorrectionOf(net.corrections, row->kds_mdkodId)) *correction += amount;
        row->kdsZrusit = true;
        Srazky(*net.primary, {.mdkodId = row->kds_mdkodId, .pen = amount, .penRuc = amount, .zadano = true, .srazka = row});
    }
    // Must come before StaleSrazky, which clears the one-off amounts that are summed here.
    net.negativeDeductions = NegativeDeductions(net);
}

namespace {
// An advance that was changed once its order had left is paid twice; one whose order never left stays with the employer.
void CompareWithSentAdvances(NetWage& net, double deducted)
{
    deducted = std::max(deducted, 0.0); // what is given back comes with the pay
    // Sent 5000 and deducted 3000 gives 2000, an advance lowered after it left; below zero, more
    // is deducted than was sent.
    const double sent = net.person.row.OdeslaneZalohy, difference = ZaokrouhliNa(-2, sent - deducted);
    const bool isPlant = net.run.parameters.centralProcessing == 1; // its headquarters pays
    if (difference == 0 || isPlant) return;
    const QString text = FillText(difference > 0 ? "zálohy na účet - odesláno %f Kč, sráží se jen %f Kč, opravte srážku !!!"
                                                 : "zálohy na účet - odesláno %f Kč, sráží se %f Kč, odešlete \"Platební příkazy záloh\" "
                                                   "(Přípočty, srážky, zálohy, doplatek - kód 7200 - Další funkce), nebo srážku zrušte !!!",
        {sent, deducted});
    net.primary->Log({.zprava = text, .znak = "S", .priznak = kFault});
}

bool GoesOn(const PersonState& person)
{
    return std::ranges::any_of(person.employments, [](const EmploymentState& e) { return IsPayable(e.row) && !e.HasEnded(); });
}

// What this month's pay leaves, whatever the months before owe.
double OwnPayLeft(const PersonState& person)
{
    // With 1000 left and -4000 carried over, the month's own pay is 5000.
    double carried = 0;
    for (const EmploymentState& e : person.employments) carried += e.Written(codes::kCarriedOver);
    return ZaokrouhliNa(-2, person.PayLeft() - carried);
}

// An advance that no pay covers becomes a debt, month after month.
void ReportUncoveredAdvances(PersonState& person, EmploymentState& primary, double pay)
{
    if (!GoesOn(person)) return;
    const QDate lastDay = person.run.lastDay;
    for (const Deduction* row : SelectDeductions(person, DeductionView::Standing)) {
        const bool ends = row->kds_mdkodId == codes::kCashAdvance || (row->kdsDatKonec.isValid() && row->kdsDatKonec <= lastDay);
        if (ends || IsHeldBack(*row) || row->kdsSplatka <= 0) continue;
        // The pay is used up row by row: 5000 against 3000, 2500 and 1000 leaves 2000, -500 and
        // -1500, so the second and third are reported.
        pay -= row->kdsSplatka;
        if (pay >= 0) continue;
        primary.Log({.zprava = FillText("%s %f Kč: není z čeho ji srazit a roste z ní dluh, zaškrtněte u ní \"Dočasně nesrážet\", nebo ji, "
                                        "pokud už byla vyplacena, ukončete k %s !!!",
                         {person.run.Code(row->kds_mdkodId).mdkodNazev.trimmed(), row->kdsSplatka, DateText(lastDay)}),
            .znak = "S",
            .priznak = kFault});
    }
}
}

void CheckAdvances(PersonState& person, EmploymentState& primary)
{
    // With a pay of 0, even the first advance is uncovered. An empty list passes all_of, but
    // GoesOn then stops the report.
    const auto hasNoPay = [](const EmploymentState& e) { return IsOver(e) || IsAwayUnpaid(e); };
    if (std::ranges::all_of(person.employments, hasNoPay)) ReportUncoveredAdvances(person, primary, 0);
}

void StaleSrazky(NetWage& net)
{
    // Measured before the loop, so that the advances aren't weighed against a pay they have
    // already reduced.
    ReportUncoveredAdvances(net.person, *net.primary, OwnPayLeft(net.person));
    double toAccount = 0;
    for (Deduction* row : SelectDeductions(net.person, DeductionView::Standing)) {
        const double amount = AdvanceOf(*row);
        if (row->cisZpVypl == kToAccount) toAccount += amount;
        // Skipping also keeps the row and its kdsSplatkaM for the month when the advance is paid
        // again.
        if (IsHeldBack(*row) && amount == 0) continue; // it rests this month
        Srazky(*net.primary, {.mdkodId = row->kds_mdkodId, .pen = amount, .penRuc = amount, .zadano = true, .srazka = row});
        row->kdsSplatkaM = 0;
        // A cash advance serves one month, and a row without a regular instalment has nothing more
        // to take.
        if (row->kds_mdkodId == codes::kCashAdvance || row->kdsSplatka <= 0) row->kdsZrusit = true;
    }
    const double advances = net.person.row.sumMdaZalPenRuc;
    Srazky(*net.primary, {.mdkodId = codes::kCashAdvance, .pen = advances});
    if (advances < 0) net.person.deductionsTotal += advances;
    CompareWithSentAdvances(net, toAccount);
}

void DruhyPruchodSrazek(NetWage& net)
{
    // A bonus paid out is a negative tax: -1200 becomes 1200 for the claims to draw on.
    Refunds refunds{.bonus = -net.tax.bonus, .settlement = net.person.taxRefund};
    for (Deduction* row : SelectDeductions(net.person, DeductionView::Ordinary)) {
        if (row->kds_mdkodId < codes::kFirstOfPay) continue;
        // Empty rows of these codes stay for later months; other empty rows stay only if they
        // carry a date.
        const bool kept = codes::kClaimsOnRefunds.Has(row->kds_mdkodId) || codes::kInsurance.Has(row->kds_mdkodId);
        if (!IsEmpty(*row))
            DeductRow(net, *row, refunds);
        else if (!kept && !row->kdsDatZac.isValid() && !row->kdsDatKonec.isValid())
            row->kdsZrusit = true;
    }
}

void CheckDebtsOfLeaver(PersonState& person)
{
    const RunContext& run = person.run;
    // An earlier end counts only when HasEndedSinceClosing says so; otherwise the warning would
    // come back every month.
    const auto isNew = [&](const EmploymentState& e) {
        return (e.HasEnded() && e.row.kdaDatKonPV >= run.firstDay) || HasEndedSinceClosing(e);
    };
    if (GoesOn(person) || std::ranges::none_of(person.employments, isNew)) return;
    constexpr int kDeath = 18042; // nothing can be agreed on, and his pay isn't his any more
    const bool hasDied =
        std::ranges::any_of(person.employments, [](const EmploymentState& e) { return e.row.kdaRPVDuvod_cisId == kDeath; });
    const char* const text = hasDied ? "po zemřelém zbude dluh firmě %f Kč (%s): přihlaste ho do dědictví !!!"
                                     : "po odchodu zbude dluh firmě %f Kč (%s): srazte z této mzdy, co unese (\"+/- stálá sr.\"), "
                                       "a dohodněte splácení zbytku !!!";
    // Can be null. The front() used instead exists, because none_of is true for an empty list and
    // has already returned.
    EmploymentState* const primary = person.Primary();
    for (const Deduction& row : person.deductions) {
        const bool hadEnded = row.kdsDatKonec.isValid() && row.kdsDatKonec < run.firstDay; // its debt was told
        if (hadEnded || !IsOwedToEmployer(row) || row.kdsDluh <= 0) continue;
        const QString name = run.Code(row.kds_mdkodId).mdkodNazev.trimmed();
        (primary ? *primary : person.employments.front())
            .Log({.zprava = FillText(text, {row.kdsDluh, row.kdsNesrazet ? name + QStringLiteral(", dočasně se nesráží") : name}),
                .znak = "S",
                .priznak = kFault});
    }
}

void PostovneAOdbory(NetWage& net)
{
    const Parameters& parameters = net.run.parameters;
    // The price is multiplied by the rows counted in DeductRow: 3 rows at 20 are charged 60.
    if (net.postage > 0 && parameters.postage > 0)
        SrazkyStaci(*net.primary,
            {.mdkodId = codes::kPostage,
                .nazev = QStringLiteral("úhrada za poštovné"),
                .srazit = ZaokrouhliNa(0, parameters.postage * net.postage)});
    if (net.person.row.kdoOdbory_subId <= 0) return;
    // When net.taxed is 2 or more, the fee comes from the primary employment's pay alone, unless
    // the parameters ask for totals.
    PrispevekOdborum(net, parameters.unionFeeFromTotals || net.taxed < 2 ? PayOfPerson(net) : PayOfPrimary(net));
}

} // namespace payroll
