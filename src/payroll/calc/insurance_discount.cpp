#include "base/texts.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kNoticeOfStart = 1;
constexpr int kNoticeOfCancellation = 3;
constexpr int kOldestStudent = 20; // code G
constexpr int kYoungestSenior = 55; // code A
constexpr double kShortestWeek = 8;
constexpr double kLongestWeekOfDiscount = 30;
constexpr double kHoursAMonth = 138;
constexpr const char* kDiscountPhase = "pojištění - sleva za firmu ";

void LogDoubt(EmploymentState& e, const QString& text, const char* mark = kReason)
{
    e.Log({.zprava = "SP sleva-" + text, .znak = "SPSLEVA", .priznak = mark});
}

// What the employer's notices say about the discount in the period.
struct Intent {
    bool claimed = false;
    bool later = false; // starts only after the period
    QDate to{};
};

Intent IntentOf(const PersonState& person)
{
    Intent intent;
    for (const Notice& notice : person.notices) { // by date
        if (notice.ozuspojTypPodani == kNoticeOfCancellation)
            intent = {};
        else if (notice.ozuspojTypPodani != kNoticeOfStart)
            intent.to = notice.ozuspojSlevaDo;
        else if (notice.ozuspojSlevaOd > person.run.lastDay) {
            intent.later = true;
            break;
        } else
            intent = {.claimed = true, .to = notice.ozuspojSlevaDo};
    }
    return intent;
}

void CheckAge(EmploymentState& e, const QString& code)
{
    const PersonState& person = e.person;
    const QDate end = e.row.kdaDatKonPV;
    const bool endsNow = end >= e.run.firstDay && end <= e.run.lastDay;
    const bool tooOld = endsNow ? end >= person.row.kdoDatNar.addYears(kOldestStudent + 1) : person.age > kOldestStudent;
    if (code == "G" && tooOld) LogDoubt(e, FillText("zaměstnanec dosáhl %d let, není důvod pro slevu \"G\", opravte !!!", {person.age}));
    if (code == "A" && (person.age < kYoungestSenior || (person.age == kYoungestSenior && person.birthdayMonth)))
        LogDoubt(e, QStringLiteral("zaměstnanec je mladší než 55 let, není důvod pro slevu \"A\", opravte !!!"));
}

QString AppliedCode(EmploymentState& e)
{
    const QString& code = e.person.row.kdoSlevaSozKod;
    if (e.sheet.vkdZaklSOZ <= 0) return {};
    if (e.row.kdaDatKonPV.isValid() && e.row.kdaDatKonPV < e.run.firstDay) {
        if (!code.isEmpty()) LogDoubt(e, QStringLiteral("rozvázán prac.poměr, není důvod pro slevu"), "");
        return {};
    }
    const Intent intent = IntentOf(e.person);
    const bool over = intent.to.isValid() && intent.to < e.run.firstDay;
    if (intent.later && !intent.claimed) return {};
    if (intent.later && over) {
        LogDoubt(e, QStringLiteral("podle záměru bude uplatněna od příštího měsíce"), "");
        return {};
    }
    if (code.isEmpty()) return {};
    if (!intent.claimed)
        LogDoubt(e, QStringLiteral("je uveden důvod a není záměr slevy, opravte !!!"));
    else if (over)
        LogDoubt(e, FillText("podle záměru ukončena k %s, opravte !!!", {intent.to.toString(QStringLiteral("dd.MM.yyyy"))}));
    CheckAge(e, code);
    return code;
}

// --- the person's month ------------------------------------------------------------------------------------------------

struct DiscountMonth {
    double base = 0;
    double insuredHours = 0;
    double allHours = 0;
    double weeklyHours = 0;
    int days = 0; // of the main employment
};

bool IsWorkedTime(int code)
{
    return codes::kBasicWages.Has(code) || codes::kAccount.Has(code) || codes::kDowntime.Has(code) || codes::kCompensatedTime.Has(code);
}

DiscountMonth MonthOfPerson(const PersonState& person)
{
    DiscountMonth month;
    for (const EmploymentState& e : person.employments) {
        const WageSheet& s = e.sheet;
        if (!e.hasSheet || s.vkdPPVDruh < 1 || s.vkdPPVDruh > 4) continue;
        for (const PayslipLine& line : e.lines) {
            if (line.vpaAnoSoz) month.base += line.vpaPen - line.vpaPenSozNadMax;
            if (!IsWorkedTime(line.vpa_mdkodId)) continue;
            month.allHours += line.vpaHod;
            if (line.vpaAnoSoz) month.insuredHours += line.vpaHod;
        }
        if (s.vkdKdCelk > 0) month.weeklyHours += s.vkdPdSkut * s.vkdPdRozvrh;
        if (s.vkdHlavni) month.days = s.vkdKdCelk;
    }
    return month;
}

void CheckMonth(EmploymentState& e, const DiscountMonth& month)
{
    const double average = e.run.parameters.averageWage;
    if (month.base > 1.5 * average) LogDoubt(e, FillText("výše vyměřovacího základu je %f Kč", {month.base}));
    const double hourly = month.insuredHours > 0 ? month.base / month.insuredHours : 0;
    if (hourly > average * 0.0115) LogDoubt(e, FillText("výše částky na hodinu je %f Kč", {hourly}));
    if (e.person.row.kdoSlevaSozKod == "G") return;
    if (month.weeklyHours > kLongestWeekOfDiscount || month.weeklyHours < kShortestWeek)
        LogDoubt(e, FillText("sjednaný rozsah pracovní doby je %f hod/týdně", {month.weeklyHours}));
    const double allowed = HorniCelaCast(month.days * kHoursAMonth / e.run.daysInMonth);
    if (month.allHours > allowed)
        LogDoubt(e, FillText("odpr.doba vč.jako odprac.doby je %f hod, více než povoleno %f hod", {month.allHours, allowed}));
}
}

QString KontrolaSlevySOZ(EmploymentState& employment)
{
    QString code;
    employment.Guard(QString::fromUtf8(kDiscountPhase), [&] { code = AppliedCode(employment); });
    return code;
}

void KontrolaSlevyOsoby(PersonState& person, EmploymentState& lastWithCode)
{
    lastWithCode.Guard(QString::fromUtf8(kDiscountPhase), [&] { CheckMonth(lastWithCode, MonthOfPerson(person)); });
}

} // namespace payroll
