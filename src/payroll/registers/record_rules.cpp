#include "payroll/registers/record_rules.h"
#include "core/db.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr int kFirstDocumentsOfMonth = 1000; // YYMM001 to YYMM999
constexpr int kFirstYearInHours = 2021;
constexpr int kAgreementToWork = 6, kAgreementToPerform = 7; // kinds of employment

}

bool KontrolaSrazky(DataSet& deduction, QString& message)
{
    const auto refuse = [&](const char* text, const char* field) {
        message = QString::fromUtf8(text);
        deduction.FieldByName(field).FocusControl();
        return false;
    };
    const int code = int(deduction.Value("kds_mdkodId").ToInt());
    const QDate from = deduction.Value("kdsDatZac").ToDate(), to = deduction.Value("kdsDatKonec").ToDate();
    message.clear();
    if (code == 0) return refuse("Není uveden kód srážky!", "kds_mdkodId");
    if (to.isValid() && from.isValid() && to < from) return refuse("Chybně zadaná platnost od - do!", "kdsDatKonec");
    const bool hasMethod = ShdGlob().Lists().Get("wageCodes").GetDataSet().LookupValue("mdkodId", {code}, "mdkodKl_zvprisp").ToBool();
    if (hasMethod && deduction.Value("kdsZvPrisp_cisId").IsNull())
        return payroll::codes::kContributionsForRisk.Has(code) || refuse("Není uveden způsob výpočtu!", "kdsZvPrisp_cisId");
    const double monthly = deduction.Value("kdsSplatka").ToDouble(), once = deduction.Value("kdsSplatkaM").ToDouble();
    if (payroll::codes::kClaims.Has(code) && monthly + once < 0)
        return refuse(monthly != 0 && once != 0 ? "Výsledná splátka nesmí být záporná!" : "Splátka nesmí být záporná!", "kdsSplatka");
    return true;
}

int DalsiCisloDokladuND()
{
    const int month = ShdGlob().CurrentPeriod().obdId % 10000;
    const Variant last =
        GetDB().Value("SELECT MAX(mdnCisDok) FROM (SELECT mdnCisDok FROM mdNemDav WHERE FLOOR(mdnCisDok/1000)=@month UNION ALL "
                      "SELECT nempri_vpnCisDokl FROM ssznempri WHERE FLOOR(nempri_vpnCisDokl/1000)=@month) t",
            {{"month", month}});
    const int next = std::max(int(last.ToInt()), month * kFirstDocumentsOfMonth) + 1;
    if (next / kFirstDocumentsOfMonth != month) throw Error(QStringLiteral("V tomto měsíci již není volné číslo dokladu."));
    return next;
}

bool KontrolaNarokuDovolene(DataSet& employment)
{
    const PayrollPeriod& period = ShdGlob().CurrentPeriod();
    if (period.year < kFirstYearInHours) return false;
    const auto number = [&](const char* field) { return employment.Value(field).ToDouble(); };
    const int kind =
        int(ShdGlob().Lists().Get("cis140").GetDataSet().LookupValue("cisId", {employment.Value("kdaPPVDruh_cisId")}, "cisNumKod").ToInt());
    if (number("kdaDovPocTydnu") > 0 && kind != kAgreementToWork && kind != kAgreementToPerform && number("kdaPdSkut") == 0) {
        FwMessageDlg(QStringLiteral("Chybí údaje rozhodné pro stanovení dovolené"), DialogType::Information);
        return false;
    }
    const Variant drawn = GetDB().Value("SELECT SUM(vkdDovBez) FROM vkdMzdList WHERE vkd_kdaId=@id AND vkd_obdId>@year AND vkd_obdId<@now",
        {{"id", employment.Value("kdaId")}, {"year", period.year * 100}, {"now", period.obdId}});
    const payroll::VacationClaim claim{.obdId = period.obdId,
        .druhPPV = kind,
        .from = employment.Value("kdaDatVZPV").ToDate(),
        .to = employment.Value("kdaDatKonPV").ToDate(),
        .weeks = number("kdaDovPocTydnu"),
        .dailyHours = number("kdaPdSkut"),
        .daysAWeek = number("kdaPdRozvrh"),
        .shortening = number("kdaDovKracA"),
        .worked = number("kdaDovOdprD"),
        .notWorked = number("kdaDovNezD"),
        .coveredDays = number("kdaDovRokKd"),
        .coveredDayHours = number("kdaDovRokTPD"),
        .drawn = drawn.ToDouble()};
    const double full = number("kdaDovNezkr"), remaining = number("kdaDovBez");
    payroll::VacationBalance balance{.full = full, .remaining = remaining};
    payroll::VypocetNarokuDovolene(claim, balance);
    if (balance.full == full && balance.remaining == remaining) return false;

    const bool editing = employment.IsEditing();
    if (!editing && !employment.Edit()) return false;
    employment.SetValue("kdaDovNezkr", balance.full);
    employment.SetValue("kdaDovBez", balance.remaining);
    return editing || employment.Post();
}
