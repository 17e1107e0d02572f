#include "base/texts.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/insurance_bases.h"
#include "payroll/calc/phases.h"
#include "payroll/calc/rounding.h"

namespace payroll {

namespace {
constexpr int kPensioner = 3; // ways of the social insurance
constexpr int kSaver = 2;
constexpr int kSavingEnds = 2016; // the year from which nobody saves for a pension this way

bool IsInsuredWithOthers(const EmploymentState& e, const InsuredJob& job)
{
    return job.group && job.Reaches(job.group->income) && std::ranges::find(job.group->kdaIds, e.row.kdaId) != job.group->kdaIds.end();
}

void CheckActivity(EmploymentState& e)
{
    const int method = e.person.row.CisZvSOZ.value_or(0);
    if (e.row.DruhSoz_Cis || method == 0 || method == 9) return;
    e.Log({.zprava = QStringLiteral("není uveden druh činnosti pro soc.pojištění !!! OPRAVTE !!!"),
        .znak = "E",
        .priznak = kFault,
        .defect = true});
}

void CheckInsurer(EmploymentState& e)
{
    if (!e.sheet.vkdZvVzp) e.Log({.zprava = QStringLiteral("není uveden způsob výpočtu zdravotního pojištění !!!")});
    if (e.sheet.vkdCisloZP_subId == 0)
        e.Log({.zprava = QStringLiteral("u zaměstnance není uvedena zdravotní pojišťovna !!!"),
            .znak = "E",
            .priznak = kFault,
            .defect = true});
}

// What the year's maximum leaves of the base.
void ApplyMaximum(PersonState& person, SocialInsurance& insurance)
{
    insurance.nadMax = AddToBaseOfYear(person, insurance.zaklad);
    insurance.zaklad -= insurance.nadMax;
}

// A second base of the month adds only what each line is still short of.
void PayOrdinary(EmploymentState& e, SocialInsurance& insurance)
{
    const Parameters& parameters = e.run.parameters;
    const bool pensioner = e.person.row.CisZvSOZ == kPensioner;
    const double paidDiscount = pensioner ? e.Written(codes::kPensionersDiscount) : 0; // 0 or negative
    const double whole = HorniCelaCast(insurance.zaklad * parameters.employeeSocial) - (insurance.zaplaceno - paidDiscount);
    const double discount = pensioner ? -HorniCelaCast(insurance.zaklad * parameters.pensionerDiscount) - paidDiscount : 0;
    insurance.pojistne = whole + discount;
    if (!insurance.zapsat) return;
    Srazky(e, {.mdkodId = codes::kSocialInsurance, .pen = whole});
    Srazky(e, {.mdkodId = codes::kPensionersDiscount, .pen = discount});
}

void PayWithSaving(EmploymentState& e, SocialInsurance& insurance)
{
    const Parameters& parameters = e.run.parameters;
    insurance.pojistne = HorniCelaCast(insurance.zaklad * parameters.employeeSocialSaver) - insurance.zaplaceno;
    insurance.sporeni = HorniCelaCast(insurance.zaklad * parameters.pensionSaving) - insurance.zaplacenoSporeni;
    if (!insurance.zapsat) return;
    Srazky(e, {.mdkodId = codes::kSocialInsuranceOfJobs, .pen = insurance.pojistne});
    Srazky(e, {.mdkodId = codes::kPensionSaving, .pen = insurance.sporeni});
}
}

double AddToBaseOfYear(PersonState& person, double addition)
{
    const auto above = [&] { return std::max(person.socialBaseOfYear - person.run.parameters.maximumSocialBase, 0.0); };
    const double before = above();
    person.socialBaseOfYear += addition;
    return above() - before;
}

double TakeAboveMaximum(double pen, double& above)
{
    const double part = std::clamp(pen, std::min(above, 0.0), std::max(above, 0.0));
    above -= part;
    return part;
}

void UcastNaPojisteni(PersonState& person)
{
    for (EmploymentState& employment : person.employments) {
        const bool social = IsInsuredWithOthers(employment, SocialJob(employment));
        const bool health = IsInsuredWithOthers(employment, HealthJob(employment));
        if (!social && !health) continue;
        employment.Guard(QStringLiteral("účasti na pojištění "), [&] {
            CheckActivity(employment);
            if (social) {
                InsureSocially(employment);
                employment.hasSicknessInsurance = true;
                CountInsuredDays(employment, true);
                employment.sheet.vkdPdNahr = 0;
            }
            if (!health) return;
            if (!person.healthComputed) CheckInsurer(employment);
            person.healthComputed = true;
            InsureHealth(employment);
        });
    }
}

void CheckRightToSickPay(PersonState& person)
{
    constexpr int byEmployer = 4; // vpnZV
    for (EmploymentState& e : person.employments) {
        if (!e.calculated) continue;
        double pay = 0;
        bool isUnpaid = false;
        for (const BenefitRow& benefit : e.benefits) {
            if (benefit.vpnZV != byEmployer) continue;
            const int began = PeriodOf(benefit.vpnDatumOd);
            const PreviousSheet* previous = began == e.run.previousObdId ? person.data.previousSheets.Find(e.row.kdaId) : nullptr;
            const bool isReportedLate = previous && benefit.vpnCisDokl / 1000 == e.run.obdId % 10000;
            const bool lacksInsurance = began == e.run.obdId
                ? !e.hasSicknessInsurance
                : isReportedLate && SocialJob(e).group && previous->vkdZaklSOZ + previous->vkdZaklSozNadMax == 0;
            const double due = benefit.vpnPenNahrNd + benefit.vpnPenNahrVd + benefit.vpnPenNdNavic + benefit.vpnPenVdNavic;
            if (lacksInsurance)
                pay += due;
            else if (due == 0 && !benefit.vpnNeplaceno)
                isUnpaid = true;
        }
        if (isUnpaid && IsAgreement(e) && e.row.kda_pkaId == 0)
            e.Log({.zprava = QStringLiteral("nemoc je bez náhrady, protože dohoda nemá pracovní kalendář: vyberte ho v \"Pracovních "
                                            "poměrech\", nebo zadejte \"Neplatit celé\" !!!"),
                .znak = "N",
                .priznak = kFault});
        if (pay > 0)
            e.Log({.zprava = FillText("v měsíci začátku nemoci není účasten nemocenského pojištění, náhrada %f Kč mu nenáleží, "
                                      "zadejte \"Neplatit celé\" !!!",
                       {pay}),
                .znak = "N",
                .priznak = kFault});
    }
}

void PojistneSOZZamestnanec(EmploymentState& employment, SocialInsurance& insurance)
{
    employment.Guard(QStringLiteral("soc.pojištění za zaměstnance "), [&] {
        if (!insurance.bezMaxima) ApplyMaximum(employment.person, insurance);
        if (insurance.zaklad == 0 && insurance.zaplaceno == 0) return;
        const int method = employment.person.row.CisZvSOZ.value_or(0);
        if (method == 1 || method == kPensioner) return PayOrdinary(employment, insurance);
        if (employment.run.year < kSavingEnds) return PayWithSaving(employment, insurance);
        if (method == kSaver)
            employment.Log({.zprava = QStringLiteral("nepovolený způsob výpočtu soc.pojištění s důch.spořením !!! OPRAVTE !!!"),
                .znak = "E",
                .priznak = kFault,
                .defect = true});
    });
}

} // namespace payroll
