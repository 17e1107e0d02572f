// What is left of everybody's vacation, and the hours that he has to work in a month.
#include "payroll/calc/formulas.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/people/people_reports.h"
#include <algorithm>

namespace {

constexpr int kHoursSince = 202101, kDaysFromHoursSince = 202201; // until then vacation was counted in days

// Carried over from last year, of this year, additional and further vacation
struct Vacation {
    const char *kind, *balance, *taken;
};
constexpr Vacation kKinds[] = {{"min", "kdaDovMin", "vkdDovMin"}, {"bez", "kdaDovBez", "vkdDovBez"}, {"dod", "kdaDovDodat", "vkdDovDodat"},
    {"dal", "kdaDovDalsi", "vkdDovDalsi"}};

// What the month's run has changed in the entitlement: it stores the balance that is left then.
double ChangedByRun(const ReportRow& row)
{
    if (row["vkdDovNevybM"].IsNull()) return 0;
    double change = row.Number("vkdDovNevybM");
    for (const auto& [kind, balance, taken] : kKinds) change -= row.Number(balance) - row.Number(QString(taken) + 'M');
    return payroll::ZaokrouhliNa(-2, change);
}

// What was taken this month is still in the employment's balance: the closing takes it off. Columns that end in M are the month's.
void AddVacation(int period, const ReportRow& row)
{
    const auto number = [&](const QString& column) { return row.Number(column); };
    const double changed = ChangedByRun(row), cutUnexcused = number("kdaDovKracO") + number("kdaDovKracV");
    const double cut = number("kdaDovKracA") - (number("vkdHodNeomlM") != 0 ? changed : 0);
    for (const auto& [kind, balance, taken] : kKinds) {
        const bool isLastYears = qstrcmp(kind, "min") == 0, isThisYears = qstrcmp(kind, "bez") == 0;
        const double rest = number(balance) - number(QString(taken) + 'M') + (isThisYears ? changed : 0);
        const double money = payroll::ZaokrouhliNa(0, rest * number("Prumer"));
        row.Set({{QString("Narok_") + kind, rest + number(taken) + (isThisYears ? cutUnexcused + cut : 0)},
            {QString("Zustatek_") + kind, rest}, {QString("Kc_") + kind, money}});
        row.Add("Celkem", rest);
        row.Add("Celkem_radky", money);
        if (period < kHoursSince) continue;
        const double days = isLastYears && period < kDaysFromHoursSince
            ? number("kdaDovMinPd") - number("vkdDovMinPdM")
            : payroll::PrepoctiNaDny(payroll::kQuarterDays, false, rest, number("kdaPdSkut"));
        row[QString("Pd") + kind] = days;
        row.Add("PdCelkem", days);
    }
    const double lastYears = number("vkdDovMin"), others = number("vkdDovBez") + number("vkdDovDodat") + number("vkdDovDalsi");
    row.Set({{"Kraceni_oml", cutUnexcused}, {"Kraceni_abs", cut}, {"Kraceni_dod", number("kdaDovKracD")}, {"Cerpani_min", lastYears},
        {"Cerpani_bez", others}, {"Cerpani_Celk", lastYears + others}});
}

// Hours of the days on which somebody is employed and not absent
double WorkingTime(
    const ReportRow& employment, const ReportRow& calendar, const ReportRows& absences, const QDate& first, const QDate& last)
{
    const auto covers = [](const ReportRow& row, const char* from, const char* to, const QDate& day) {
        return (row[from].IsNull() || row[from].ToDateTime().Date() <= day) && (row[to].IsNull() || row[to].ToDateTime().Date() >= day);
    };
    const double own = employment.Number("kdaPdSkut");
    const bool isShorter = employment.Number("kdaPdZakon") > own;
    double hours = 0;
    for (QDate day = first; day <= last; day = day.addDays(1)) {
        const double value = calendar.Number(QStringLiteral("pkbD%1").arg(day.day(), 2, 10, QChar('0')));
        if (value <= 0 && value != payroll::kHoliday) continue;
        if (!covers(employment, "kdaDatVZPV", "kdaDatKonPV", day)) continue;
        if (std::any_of(
                absences.begin(), absences.end(), [&](const ReportRow& row) { return covers(row, "kdcDatumOd", "kdcDatumDo", day); }))
            continue;
        hours += isShorter ? own : payroll::HoursOfDay(value, own);
    }
    return hours;
}

}

// Vacation (pam611), reconditioning leave (pam6111) or both (pam6112)
static void Pam611Data(TacContainer& r)
{
    const bool hasVacation = r.RepCode.compare("pam6111", Qt::CaseInsensitive) != 0,
               hasLeave = r.RepCode.compare("pam611", Qt::CaseInsensitive) != 0;
    r.ForPeriod();
    const bool inHours = r.Period >= kHoursSince;
    r.Let("January", QString::number(r.FirstPeriod(r.Period, 'R')));
    r.Let("Vacation",
        hasVacation ? R"(
            ISNULL(kdaDovMin,0)+ISNULL(kdaDovBez,0)+ISNULL(kdaDovDodat,0)+ISNULL(kdaDovDalsi,0)+ISNULL(vkdDovMin+vkdDovBez+vkdDovDodat+vkdDovDalsi,0)<>0)"
                    : "1=0");
    r.Let("Leave", hasLeave ? "ISNULL(kdaRekVolnoBezne,0)+ISNULL(vpaDny,0)+ISNULL(vpaHod,0)<>0" : "1=0");
    r.Let("Gone",
        hasVacation ? "ISNULL(DruhESNumKod,0)=95 AND ISNULL(kdaDovMin,0)+ISNULL(kdaDovBez,0)+ISNULL(kdaDovDodat,0)+ISNULL(kdaDovDalsi,0)=0"
                    : "1=0");
    QStringList taken;
    for (const char* const column : {"vkdDovMin", "vkdDovBez", "vkdDovDodat", "vkdDovDalsi", "vkdDovMinPd"})
        taken.append(QStringLiteral("SUM(ISNULL(%1,0)) AS %1, SUM(CASE WHEN vkd_obdId=#Period# THEN %1 END) AS %1M").arg(column));
    for (const char* const column : {"vkdDovNevyb", "vkdHodNeoml"})
        taken.append(QStringLiteral("SUM(CASE WHEN vkd_obdId=#Period# THEN %1 END) AS %1M").arg(column));
    r.Let("Taken", taken.join(", "));
    ReportTable& t = r.Query("Dovolena", R"(
            SELECT #Person#, kdaDatVZPV, kdaDatKonPV, posCode, posName, Vedouci, KategNumKod AS Kateg, Kateg AS KategorieNazev, SkupPrac AS SkupinaNazev,
              DruhES AS EvidencniStav, DruhESNumKod AS ES, CASE WHEN kdaPrumerPPU<>0 THEN kdaPrumerPPU ELSE kdaPravPPU END AS kdaPrumerPPU, kdaPdSkut, kdaDovMin, kdaDovBez, kdaDovDodat, kdaDovDalsi, kdaDovMinPd,
              kdaDovKracO, kdaDovKracV, kdaDovKracA, kdaDovKracD, kdaRekVolnoBezne, D.*, V.*
            FROM acvZamestnanci
            LEFT JOIN (SELECT vkd_kdaId, #Taken# FROM vkdMzdList WHERE vkd_obdId BETWEEN #January# AND #Period# GROUP BY vkd_kdaId) D ON vkd_kdaId=kdaId
            LEFT JOIN (
              SELECT vpa_kdaId, SUM(vpaDny) AS vpaDny, SUM(vpaHod) AS vpaHod, SUM(CASE WHEN vpa_obdId=#Period# THEN vpaDny END) AS vpaDnyM,
                SUM(CASE WHEN vpa_obdId=#Period# THEN vpaHod END) AS vpaHodM
              FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #January# AND #Period# AND vpa_mdkodId=3120 GROUP BY vpa_kdaId) V ON vpa_kdaId=kdaId
            WHERE kda_obdId=#Period# AND Aktivni=1 AND kdaBezPPV IS NULL AND (#Vacation# OR #Leave#) AND NOT (#Gone#))");
    t.Fields("Narok_min Narok_bez Narok_dod Narok_dal Kraceni_oml Kraceni_abs Kraceni_dod Cerpani_min Cerpani_bez Cerpani_Celk "
             "Zustatek_min Zustatek_bez "
             "Zustatek_dod Zustatek_dal Celkem Kc_min Kc_bez Kc_dod Kc_dal Prumer Celkem_radky Pdmin Pdbez Pddod Pddal PdCelkem Cerpani_RV "
             "Zustatek_RV Kc_RV "
             "Proc_sazba");
    t.Persons();
    const double paid = r.Rows("SELECT mdkodProcVyp FROM mdkodZVP WHERE mdkodId=3120").At(0).Number("mdkodProcVyp") / 100;
    for (const ReportRow& row : t) {
        const double hourly = row.Number("kdaPrumerPPU");
        row["Prumer"] = inHours ? hourly : payroll::ZaokrouhliNa(-2, row.Number("kdaPdSkut") * hourly);
        if (hasVacation) AddVacation(r.Period, row);
        if (r.SortMode != 1) row["HS"] = r.SortMode == 2 ? "VS " + row.Text("VS") : row.Text("hsCislo") + ' ' + row.Text("hsNazev");
        if (r.SortMode == 0) row["Trideni"] = Variant();
        if (!hasLeave) continue;
        const double rest = std::max(0., row.Number("kdaRekVolnoBezne") - row.Number(inHours ? "vpaHodM" : "vpaDnyM"));
        row.Set({{"Cerpani_RV", row.Number(inHours ? "vpaHod" : "vpaDny")}, {"Zustatek_RV", rest}, {"Proc_sazba", paid},
            {"Kc_RV", payroll::ZaokrouhliNa(0, rest * row.Number("Prumer") * paid)}});
    }
    if (r.Destination != "Preview") { // by category, for layouts that sum up below the list
        ReportTable& byCategory = r.Copy("SubDovolena1", t).Order("Kateg").Order(r.SortMode == 2 ? "VS" : "HS");
        for (const ReportRow& row : byCategory) row["Trideni"] = Variant();
        if (r.SortMode == 0)
            for (const ReportRow& row : t) row["HS"] = Variant();
    }

    const bool withMoney = r.Value("P260").ToBool();
    t.Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HsCislo", "HS"}, {"HsNazev", "HS název"}, {"VS", "VS"},
        {"posCode", "Kód prac."}, {"posName", "Pracoviště"}, {"Vedouci", "Vedoucí"}, {"KategorieNazev", "Kategorie"},
        {"SkupinaNazev", "Skupina Zam."}, {"EvidencniStav", "Evid.stav"}, {"kdaDatKonPV", "Ukončení PV"}});
    if (hasVacation)
        t.Columns({{"Narok_min", "Nárok minulý"}, {"Narok_bez", "Nárok běžný"}, {"Narok_dod", "Nárok dodat"}, {"Narok_dal", "Nárok další"},
            {"Kraceni_oml", "Krácení oml.abs"}, {"Kraceni_abs", "Krácení neoml.abs"}, {"Kraceni_dod", "Krácení dodat"},
            {"Cerpani_min", "Čerpání minulé"}, {"Cerpani_bez", "Čerpání běžné"}, {"Cerpani_Celk", "Čerpání celkem"},
            {"Zustatek_min", "Zbývá minulé"}, {"Zustatek_bez", "Zbývá běžné"}, {"Zustatek_dod", "Zbývá dodatkové"},
            {"Zustatek_dal", "Zbývá další"}, {"Celkem", "Zbývá celkem"}});
    if (hasVacation && inHours)
        t.Columns(
            {{"PdMin", "Pd minulé"}, {"PdBez", "Pd běžné"}, {"PdDod", "Pd dodatkové"}, {"PdDal", "Pd další"}, {"PdCelkem", "Zbývá Pd"}});
    if (hasLeave) t.Columns({{"Cerpani_RV", "Čerpání rekon.volna"}, {"Zustatek_RV", "Zůstatek rekon.volna"}});
    if (!withMoney) return;
    t.Columns({{"Prumer", "Průměr PPU"}});
    if (hasVacation)
        t.Columns({{"Kc_min", "Částka minulá"}, {"Kc_bez", "Částka běžná"}, {"Kc_dod", "Částka dodatkové"}, {"Kc_dal", "Částka další"},
            {"Celkem_radky", "Částka celkem"}});
    if (hasLeave) t.Columns({{"Kc_RV", "Částka RV"}});
}

// Labels with the hours that everybody has to work in the month, which may be a coming one
static void Pam610Data(TacContainer& r)
{
    r.ForPeriod();
    ReportTable& t = r.Query("AdresyStitky", R"(
            SELECT #Person#, hsCislo AS HS, kdaCisKarty, kdaPdSkut, kdaPdZakon, kdaDatVZPV, kdaDatKonPV, kda_pkaId FROM acvZamestnanci
            JOIN pkbPracRozvrh ON pkb_pkaId=kda_pkaId AND pkb_obdId=#Period#
            WHERE kda_obdId=#CurrentPeriod# AND dbo.acfPlati4Obdobi(kdaDatVZPV,kdaDatKonPV,#Period#)=1 AND kdaBezPPV IS NULL AND kdaPdSkut>0 AND ISNULL(DruhESNumKod,0)<1)");
    t.Fields("CisKarty:i Obdobi:t Fond").Persons().Order("CisKarty", "KARTY");
    t.Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"HS", "HS"}, {"VS", "VS"}, {"CisKarty", "Číslo karty"},
        {"Obdobi", "Období"}, {"Fond", "Fond pracovní doby"}});
    if (r.SortMode != 0) t.Group({}, r.SortMode == 1 ? "HS" : "RaditVS"); // these only order them
    const ReportRows calendars = r.Rows("SELECT * FROM pkbPracRozvrh WHERE pkb_obdId=#Period#");
    const ReportRows absences =
        r.Rows("SELECT kdc_kdaId, kdcDatumOd, kdcDatumDo FROM kdcKdZmeny WHERE kdc_tcId=170 AND kdc_kdaId IN (#Employments#)");
    const QDate first = r.DateFrom.Date(), last = r.DateTo.Date();
    const QString month = QStringLiteral("%1 / %2").arg(r.Period % 100).arg(r.Period / 100);
    for (const ReportRow& row : t) {
        const ReportRow calendar = calendars.Where({{"pkb_pkaId", row["kda_pkaId"]}}).At(0);
        row.Set({{"Obdobi", month}, {"Fond", WorkingTime(row, calendar, absences.Where({{"kdc_kdaId", row["kdaId"]}}), first, last)}});
        if (const int card = row["kdaCisKarty"].ToText().toInt(); card > 0) row["CisKarty"] = card;
    }
    AddMargins(r);
}

const ReportProcedures kVacations{{"pam611 pam6111 pam6112", Pam611Data}, {"pam610 pam6100 pam6101", Pam610Data}};
