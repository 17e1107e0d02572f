// What has been entered since the last closing with dates in closed months: rates, deductions, contributions, pensions, reliefs. The run
// pays and deducts nothing of it for them: the clerk does.
#include "base/texts.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/run.h"
#include <set>

namespace payroll {

namespace {
constexpr int kPensionList = 200, kReliefList = 300; // code lists
constexpr CodeList kToldRates = "11-5 !1350"; // an account of working time settles itself
constexpr CodeList kToldDeductions = "73-78 80 81 !7370 !738"; // without those that take nothing from the wage
constexpr CodeList kAgreedAmounts = "732 8011"; // others are often typed over, month by month

// --- the rows ----------------------------------------------------------------------------------------------------------

// %1 is the table with a condition, or its copy of the last closed month.
const QString kRates = "SELECT kdmId AS id,(SELECT kda_kdoId FROM kdaPracPom WHERE kdaId=kdm_kdaId) AS kdoId,kdm_kdaId AS kdaId,0 AS "
                       "seznam,kdm_mdkodId AS kod,'' AS smlouva,'' AS nazev,kdmDatZac AS odKdy,kdmDatKonec AS doKdy,CASE WHEN "
                       "kdmSazbaMes<>0 THEN kdmSazbaMes WHEN kdmSazbaHod<>0 THEN kdmSazbaHod ELSE ISNULL(kdmProcento,0) END AS castka,"
                       "CASE WHEN kdmSazbaMes<>0 THEN 'Kč' WHEN kdmSazbaHod<>0 THEN 'Kč/hod' ELSE '%' END AS jednotka,CASE WHEN "
                       "ISNULL(kdmParametr,0)=0 AND (kdm_mdkodId="
    + QString::number(codes::kBasicWage) + " OR " + codes::kSalaryPremiums.In("kdm_mdkodId")
    + ") AND kdmSazbaMes<>0 THEN 1 ELSE 0 END AS kratiSe,0 AS dluh FROM %1 " + kToldRates.In("kdm_mdkodId");
const QString kDeductions = "SELECT kdsId AS id,kds_kdoId AS kdoId,NULL AS kdaId,0 AS seznam,kds_mdkodId AS kod,CASE WHEN kds_mdkodId="
    + QString::number(codes::kCompanyCar)
    + " THEN '' ELSE CONVERT(varchar(12),ISNULL(kds_subId,0))+'/'+ISNULL(kdsEvidCis1,'')+'/'+ISNULL(kdsEvidCis2,'') END AS smlouva,'' AS "
      "nazev,kdsDatZac AS odKdy,kdsDatKonec AS doKdy,ISNULL(kdsSplatka,0) AS castka,CASE WHEN "
    + codes::kPerMille.In("kds_mdkodId") + " THEN '‰' ELSE 'Kč' END AS jednotka,0 AS kratiSe,ISNULL(kdsDluh,0) AS dluh FROM %1 "
    + kToldDeductions.In("kds_mdkodId");
const QString kCodes =
    "SELECT kdcId AS id,kdc_kdoId AS kdoId,NULL AS kdaId,kdc_tcId AS seznam,CASE WHEN kdc_tcId=300 THEN kdc_cisId ELSE 0 END "
    "AS kod,CONVERT(varchar(12),ISNULL(kdc_kddId,0)) AS smlouva,(SELECT cisPopis FROM cisCisel WHERE cisId=kdc_cisId)+"
    "ISNULL(' '+(SELECT kddInternalName FROM kddRodPrisl WHERE kddId=kdc_kddId),'') AS nazev,kdcDatumOd AS odKdy,"
    "kdcDatumDo AS doKdy,0 AS castka,'' AS jednotka,0 AS kratiSe,0 AS dluh FROM %1 kdc_tcId IN (200,300)";

// Those that have another date or amount than the last closing knew. Of an employment with a new rate all are read, and of deleted rows
// what they were: others may have replaced them.
QString ChangedRows(const QString& rows, const QString& table, const char* period, const char* present = "")
{
    const QString now = '(' + rows.arg(table + " WHERE " + present) + ") r",
                  then = '(' + rows.arg("z" + table + " WHERE " + period + "=@previous AND") + ") z",
                  whose = "SELECT @.id,@.kdoId,@.kdaId,@.seznam,@.kod,@.smlouva,@.nazev,@.jednotka,@.kratiSe,",
                  before = "z.odKdy AS platilOd,z.doKdy AS platilDo,ISNULL(z.castka,0) AS bylaCastka FROM ";
    const char* const differs =
        "z.id IS NOT NULL AND (ISNULL(r.odKdy,'1900-01-01')<>ISNULL(z.odKdy,'1900-01-01') OR "
        "ISNULL(r.doKdy,'1900-01-01')<>ISNULL(z.doKdy,'1900-01-01') OR r.castka<>z.castka AND (r.kdaId IS NOT NULL OR ";
    const char* const hasNewRate =
        "r.kdaId IN (SELECT kdm_kdaId FROM kdMesSazby WHERE kdmDatZac<@first AND kdmId NOT IN (SELECT kdmId FROM "
        "zkdMesSazby WHERE kdm_obdId=@previous))";
    return QString(whose).replace('@', 'r')
        + "1 AS trva,r.odKdy AS platiOd,r.doKdy AS platiDo,r.castka,r.dluh,CASE WHEN z.id IS NULL THEN 0 ELSE 1 END AS trval," + before
        + now + " LEFT JOIN " + then + " ON z.id=r.id WHERE z.id IS NULL AND r.odKdy<@first OR " + differs + kAgreedAmounts.In("r.kod")
        + ")) OR " + hasNewRate + " UNION ALL " + QString(whose).replace('@', 'z') + "0,NULL,NULL,0,0,1," + before + then
        + " WHERE z.id NOT IN (SELECT r.id FROM " + now + ')';
}

// --- months ------------------------------------------------------------------------------------------------------------

constexpr int kEver = 0, kForever = 999912;

struct Months {
    int first = 1, last = 0;
    bool AreNone() const { return first > last; }
};

Months Between(QDate from, QDate to) { return {from.isValid() ? PeriodOf(from) : kEver, to.isValid() ? PeriodOf(to) : kForever}; }
Months Now(const LateRow& row) { return row.trva ? Between(row.platiOd, row.platiDo) : Months(); }
Months Then(const LateRow& row) { return row.trval ? Between(row.platilOd, row.platilDo) : Months(); }

// Those of `held` before the others or, where there are none, after them. Of these, the ones in which there was pay to count with.
Months PaidWithout(const LateRow& row, Months held, const Months& others)
{
    const bool overlap = held.first <= others.last && others.first <= held.last;
    if (overlap && held.first < others.first)
        held.last = ShiftPeriod(others.first, -1);
    else if (overlap)
        held.first = others.last == kForever ? kForever + 1 : ShiftPeriod(others.last, 1);
    return row.placenoDo == 0 ? Months() : Months{std::max(held.first, row.placenoOd), std::min(held.last, row.placenoDo)};
}

QString MonthText(int obdId) { return FillText("%d/%d", {obdId % 100, obdId / 100}); }

QString InMonths(const Months& months)
{
    return months.first == months.last ? "v uzavřeném měsíci " + MonthText(months.last)
                                       : "v uzavřených měsících " + MonthText(months.first) + " až " + MonthText(months.last);
}

// --- what to do about them ---------------------------------------------------------------------------------------------

struct Advice {
    QString text{};
    bool isSettled = false;
    const char* mark = kFault;
};

QString OrDates(bool more)
{
    return more ? QStringLiteral(", nebo opravte platnost") : QStringLiteral(", částkou záporně, nebo opravte platnost");
}

Advice ForRate(const EmploymentState& e, int code, bool more)
{
    const int by = code == codes::kBasicWage ? codes::kEarlierBasicWage : codes::kWork.Has(code) ? codes::kEarlierPremium : code;
    return {FillText(more ? "rozdíl doplaťte kódem %s" : "rozdíl odečtěte kódem %s", {e.run.Code(by).mdkodKod}) + OrDates(more),
        std::ranges::any_of(e.inputs, [by](const MonthlyInput& input) { return input.mda_mdkodId == by && input.jednorazove; })};
}

Advice ForDeduction(const PersonState& person, const LateRow& row, bool more)
{
    const auto isEntered = [&](int code, auto settles) {
        return std::ranges::any_of(person.deductions, [&](const Deduction& one) { return one.kds_mdkodId == code && settles(one); });
    };
    const auto isNegative = [](const Deduction& one) { return one.kdsSplatka + one.kdsSplatkaM < 0; };
    const bool isMaintenance = codes::kMaintenance.Has(row.kod);
    if (codes::kAdditions.Has(row.kod) || codes::kContracts.Has(row.kod))
        return {"rozdíl zadejte řádkem téhož kódu, platným jen tento měsíc" + OrDates(more), isEntered(row.kod, [&](const Deduction& one) {
                    return one.kdsDatZac >= person.run.firstDay && one.kdsDatKonec.isValid() && one.kdsDatKonec <= person.run.lastDay;
                })};
    if (!more)
        return {"rozdíl vraťte kódem " + person.run.Code(codes::kOtherDeduction).mdkodKod + OrDates(more),
            isEntered(codes::kOtherDeduction, isNegative) || isEntered(row.kod, isNegative)};
    if (row.dluh > 0 && codes::kAllClaims.Has(row.kod) && !isMaintenance)
        return {QStringLiteral("dluh trvá a sráží se dál, oznamte to věřiteli a platnost začněte tímto měsícem")};
    if (row.dluh > 0 && !isMaintenance) return {QStringLiteral("splátka zůstává v dluhu"), false, ""};
    return {"rozdíl srazte přes \"+/- stálá sr.\"" + OrDates(more),
        isEntered(row.kod, [&](const Deduction& one) { return one.kdsSplatkaM > 0; })};
}

// What the minimum base of the health insurance cost the employee.
double TopUpOf(const PreviousSheet& sheet, const Parameters& parameters)
{
    const double ofPay = (sheet.vkdZaklVZP - sheet.vkdZaklVZPm) * parameters.employeeHealth;
    return HorniCelaCast(ofPay + sheet.vkdZaklVZPm * (parameters.employeeHealth + parameters.employerHealth)) - HorniCelaCast(ofPay);
}

// What the employee paid too much in the last closed month, which knew nothing of his pension. Below 0: too little.
Advice ForPension(const PersonState& person)
{
    constexpr int kPensioner = 3, kOfState = 2; // ways of the social and of the health insurance
    const Parameters& parameters = person.run.parameters;
    double social = 0, health = 0;
    for (const EmploymentState& e : person.employments) {
        const PreviousSheet* const sheet = person.data.previousSheets.Find(e.row.kdaId);
        if (!sheet) continue;
        const int discounts = (person.row.CisZvSOZ == kPensioner) - (sheet->vkdZvSOZ == kPensioner);
        social += discounts * HorniCelaCast(sheet->vkdZaklSOZ * parameters.pensionerDiscount);
        if (person.row.CisZvVZP == kOfState) health += TopUpOf(*sheet, parameters);
    }
    QStringList texts;
    const auto add = [&](double amount, int code, const char* text) {
        const bool isEntered = std::ranges::any_of(
            person.deductions, [code](const Deduction& one) { return one.kds_mdkodId == code && one.kdsSplatkaM != 0; });
        if (amount != 0 && !isEntered)
            texts.append(FillText(text, {MonthText(person.run.previousObdId), amount, person.run.Code(code).mdkodKod, -amount}));
    };
    add(social, codes::kSocialInsurance, "slevu na soc.pojištění za %s %f Kč vyrovnejte kódem %s (%f)");
    add(health, codes::kHealthInsurance, "doplatek zdr.pojištění za %s %f Kč vraťte kódem %s (%f)");
    return {texts.join(QStringLiteral(", ")), texts.isEmpty()};
}

// --- comparing ---------------------------------------------------------------------------------------------------------

class LateRows {
public:
    explicit LateRows(PersonState& person)
        : person_(person)
        , rows_(person.data.lateRows.Of(person.row.kdoId))
    {
    }
    void Report()
    {
        for (const LateRow& row : rows_)
            if (row.trva) ReportBegun(row);
        for (const LateRow& row : rows_)
            if (row.trva && !replaced_.contains(&row)) ReportEnded(row);
    }

private:
    // The row that gave way to this one in the month.
    const LateRow* ReplacedBy(const LateRow& row, int month) const
    {
        const LateRow* replaced = nullptr;
        for (const LateRow& other : rows_) {
            const Months then = Then(other);
            const bool isSame = other.kdaId == row.kdaId && other.seznam == row.seznam && other.kod == row.kod
                && other.smlouva == row.smlouva && then.first <= month && month <= then.last;
            const bool gaveWay = !other.trva || (other.platiDo.isValid() && other.platiDo < row.platiOd)
                || (row.kdaId != 0 && other.platiOd <= row.platiOd); // the latest rate holds
            if (&other != &row && isSame && gaveWay && (!replaced || other.platilOd > replaced->platilOd)) replaced = &other;
        }
        return replaced;
    }

    void ReportBegun(const LateRow& row)
    {
        if (!row.platiOd.isValid()) return; // it says nothing of closed months
        const Months months = PaidWithout(row, Now(row), Then(row));
        if (months.AreNone()) return CompareAmounts(row);
        const LateRow* const former = ReplacedBy(row, months.last);
        if (former) replaced_.insert(former);
        if (former && former->bylaCastka == row.castka && row.seznam != kPensionList) return;
        const double before = former ? former->bylaCastka : 0;
        Tell(row, " platí od " + DateText(row.platiOd), months,
            before != 0 ? FillText("se ale počítalo s %f %s", {before, row.jednotka}) : QStringLiteral("se s tím ale nepočítalo"),
            Advise(row, row.castka >= before));
    }

    // An amount that was typed over the former one has kept its date: it may hold from now on only, unless the row had just begun.
    void CompareAmounts(const LateRow& row)
    {
        const int previous = person_.run.previousObdId;
        if (!row.trval || row.castka == row.bylaCastka || row.placenoDo != previous) return;
        Advice advice = Advise(row, row.castka > row.bylaCastka);
        if (PeriodOf(row.platiOd) < previous) advice.mark = "";
        Tell(row, " platí od " + DateText(row.platiOd), {previous, previous},
            FillText("se ale počítalo s %f %s", {row.bylaCastka, row.jednotka}), advice);
    }

    void ReportEnded(const LateRow& row)
    {
        const Months months = PaidWithout(row, Then(row), Now(row));
        const bool isDeducted = row.kdaId == 0 && row.seznam == 0 && !codes::kAdditions.Has(row.kod);
        const bool beginsLater = row.platiOd.isValid() && PeriodOf(row.platiOd) > months.last;
        if (months.AreNone() || FollowsEmployment(row, beginsLater) || (isDeducted && row.srazeno == 0)) return;
        const double taken = isDeducted ? row.srazeno : row.bylaCastka;
        Tell(row, beginsLater ? " platí až od " + DateText(row.platiOd) : " platí do " + DateText(row.platiDo), months,
            taken != 0 ? FillText("se ale ještě počítalo s %f %s", {taken, row.jednotka}) : QStringLiteral("se s tím ale ještě počítalo"),
            Advise(row, false));
    }

    // A rate begins with the corrected first day, and the closing ends what a leaver had.
    bool FollowsEmployment(const LateRow& row, bool beginsLater) const
    {
        return std::ranges::any_of(person_.employments, [&](const EmploymentState& e) {
            const bool isItsOwn = row.kdaId == e.row.kdaId;
            if (beginsLater) return isItsOwn && row.platiOd == e.row.kdaDatVZPV;
            return (isItsOwn || row.kdaId == 0) && row.platiDo == e.row.kdaDatKonPV;
        });
    }

    EmploymentState& SpokenOf(const LateRow& row) const
    {
        const auto own = std::ranges::find_if(person_.employments, [&](const EmploymentState& e) { return e.row.kdaId == row.kdaId; });
        if (own != person_.employments.end()) return *own;
        EmploymentState* const primary = person_.Primary();
        return primary ? *primary : person_.employments.front();
    }

    Advice Advise(const LateRow& row, bool more) const
    {
        if (row.seznam == kPensionList) return ForPension(person_);
        if (row.seznam == kReliefList) return {QStringLiteral("daň vyrovná roční zúčtování"), false, ""};
        return row.kdaId ? ForRate(SpokenOf(row), row.kod, more) : ForDeduction(person_, row, more);
    }

    void Tell(const LateRow& row, const QString& since, const Months& months, const QString& counted, const Advice& advice) const
    {
        if (advice.isSettled) return;
        const WageCode& code = person_.run.Code(row.kod);
        QString what = row.seznam ? row.nazev : FillText("kód %s %s", {code.mdkodKod, code.mdkodNazev.trimmed()});
        if (row.castka != 0) what += FillText(" %f %s", {row.castka, row.jednotka});
        EmploymentState& e = SpokenOf(row);
        if (row.kratiSe && e.row.kdaPdSkut < e.row.kdaPdZakon) what += QStringLiteral(" při plném úvazku");
        e.Log({.zprava = what + since + ", " + InMonths(months) + ' ' + counted + ": " + advice.text + (*advice.mark ? " !!!" : ""),
            .znak = "N",
            .priznak = advice.mark});
    }

    PersonState& person_;
    const std::span<const LateRow> rows_;
    std::set<const LateRow*> replaced_;
};

// Hours a day that were planned for a closed month, or typed over the former ones: these have no date.
void CompareWorkingTime(EmploymentState& e)
{
    const Employment& row = e.row;
    const PreviousSheet* const sheet = e.person.data.previousSheets.Find(row.kdaId);
    const bool isPlanned = row.kdaDatZmPd.isValid() && row.kdaDatZmPd < e.run.firstDay && row.kdaZmeSkutPd > 0;
    const double now = isPlanned ? row.kdaZmeSkutPd : row.kdaPdSkut;
    if (!sheet || !IsEmployee(e) || sheet->vkdHodOdprac <= 0 || sheet->vkdPdSkut == 0 || sheet->vkdPdSkut == now) return;
    const Advice advice = ForRate(e, codes::kBasicWage, now > sheet->vkdPdSkut);
    if (advice.isSettled) return;
    if (isPlanned)
        e.Log({.zprava = FillText("pracovní doba %f hodin denně platí od %s, uzavřený měsíc %s ale počítal s %f: %s !!!",
                   {now, DateText(row.kdaDatZmPd), MonthText(e.run.previousObdId), sheet->vkdPdSkut, advice.text}),
            .znak = "N",
            .priznak = kFault});
    else
        e.Log({.zprava = FillText("pracovní doba se změnila z %f na %f hodin denně: platí-li už pro uzavřený měsíc %s, %s",
                   {sheet->vkdPdSkut, now, MonthText(e.run.previousObdId), advice.text}),
            .znak = "N"});
}
}

QString LateRowsSQL()
{
    const QString
        since = "CASE WHEN platilOd<platiOd THEN platilOd ELSE platiOd END",
        paid = "(SELECT %1(vkd_obdId) FROM vkdMzdList WHERE trva=1 AND vkd_kdoId=kdoId AND vkd_obdId<@obdId AND vkd_obdId>=ISNULL(YEAR("
        + since + ")*100+MONTH(" + since
        + "),0) AND (kdaId IS NULL AND vkdPenZaklEx<>0 OR kdaId=vkd_kdaId AND vkdHodOdprac<>0)) AS placeno";
    return "SELECT L.*,CASE WHEN trva=1 AND trval=1 AND kdaId IS NULL AND seznam=0 THEN (SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE "
           "vpa_obdId=@previous AND vpa_kdoId=kdoId AND vpa_kdsId=id) END AS srazeno,"
        + paid.arg("MIN") + "Od," + paid.arg("MAX") + "Do FROM ("
        + QStringList{ChangedRows(kRates, "kdMesSazby", "kdm_obdId"),
            ChangedRows(kDeductions, "kdSrazky", "kds_obdId", "ISNULL(kdsNesrazet,0)=0 AND "),
            ChangedRows(kCodes, "kdcKdZmeny", "kdc_obdId")}
              .join(" UNION ALL ")
        + ") L WHERE EXISTS (SELECT * FROM zkdOsoba WHERE kdo_obdId=@previous AND kdoId=L.kdoId)";
}

void CheckLateRows(PersonState& person)
{
    LateRows(person).Report();
    for (EmploymentState& employment : person.employments) CompareWorkingTime(employment);
}

} // namespace payroll
