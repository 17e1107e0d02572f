// Lists of employees with what they earned of some kinds.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"

namespace {

// An employee's line with the centre for which he worked. #Sums# are his payslip lines, grouped.
constexpr char kEarners[] = R"(
            SELECT kdaId, kdoId, kdaCisPrac, kdoOsCis, kdoPrijmeni, kdoJmeno, kdoInternalName, kdoInternalName AS JmenoSlozene, kdaVS,
              C.hsCislo, C.hsNazev, C.hsCislo+' '+C.hsNazev AS hsCisloNazev, kdaDatVZPV AS VznikPPV, kdaDatKonPV AS KonecPPV, L.*
            FROM (#Sums#) L JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=vpa_kdaId LEFT JOIN cisStred C ON C.hsId=vpa_hsId)";

const std::vector<TRepColumnsRec> kEarner{{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno zaměstnance"}};

ReportTable& ListEarners(TacContainer& r, const QString& name, const QString& sums)
{
    r.Let("Sums", sums);
    return r.Query(name, kEarners).Persons();
}

ReportTable& SumByCentre(TacContainer& r, const QString& name, const ReportTable& earners)
{
    return r.Sums(name, earners, "hsCislo;hsNazev;hsCisloNazev").Order("hsCislo").Title("Celkem podle středisek");
}

}

// Compensations that somebody else pays back, with the employer's insurance on each
static void Pam711Data(TacContainer& r)
{
    constexpr int kSocial = 28, kHealth = 30;
    r.ForPeriod();
    ReportTable& t = ListEarners(r, "Detail",
        "SELECT vpa_obdId, vpa_kdaId, vpa_hsId, vpaDny, vpaHod, vpaPen, 0 AS SubRep FROM vpaVyplPaska WHERE vpa_obdId=#PeriodTo# AND "
        "vpa_mdkodId IN (3011,3090,3511,3520,3521)");
    t.Fields("Soz Vzp Celk");
    const double social = PayrollParameter(r, kSocial), health = PayrollParameter(r, kHealth);
    for (const ReportRow& row : t) {
        const double pay = row.Number("vpaPen");
        const int ofSocial = payroll::HorniCelaCast(pay * social / 100), ofHealth = payroll::HorniCelaCast(pay * health / 100);
        row.Set({{"Soz", double(ofSocial)}, {"Vzp", double(ofHealth)}, {"Celk", pay + ofSocial + ofHealth}});
    }
    const std::vector<TRepColumnsRec> money{
        {"vpaPen", "Částka", Summed}, {"Soz", "Sociální", Summed}, {"Vzp", "Zdravotní", Summed}, {"Celk", "Celkem", Summed}};
    t.Columns(kEarner)
        .Columns({{"hsCisloNazev", "Číslo a název střediska"}, {"kdaVS", "VS"}, {"vpaDny", "Dny", Summed}, {"vpaHod", "Hodiny", Summed}})
        .Columns(money);
    ReportTable& sums = SumByCentre(r, "Soucet", t).Columns({{"hsCisloNazev", "Číslo a název střediska"}}).Columns(money);
    for (const ReportRow& row : sums) row["SubRep"] = 1;
}

// Overtime of the month and of all months against what the employment allows in a year
static void Pam713Data(TacContainer& r)
{
    r.ForPeriod();
    ChooseHomes(r);
    ReportTable& t = r.Query("Prescas", R"(
            SELECT #Person#, kdaCisPrac AS Cis_Prac, kdoDatNar AS DatNaroz, posCode, posName, Vedouci, saaProfCis AS saaCisProf, saaProfNazev AS saaNazevProf,
              CONVERT(varchar,saaProfCis)+' '+saaProfNazev AS Nazev_Prof, CASE WHEN SkupPrac IN ('2','4','5','6','12','13') THEN SkupPracNazev ELSE Kateg END AS Kategorie,
              MesHod AS Presc_M, RokHod AS Presc_R, kdaLimitHod AS [Limit]
            FROM acvZamestnanci JOIN (
              SELECT vpa_kdaId, SUM(vpaHod) AS RokHod, SUM(CASE WHEN vpa_obdId=#PeriodTo# THEN vpaHod END) AS MesHod
              FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10=120 GROUP BY vpa_kdaId) L ON vpa_kdaId=kdaId
            WHERE kda_obdId=#PeriodTo# #Homes#)");
    t.Fields("Id:i ZZ:i Proc_Cerpani").Persons();
    for (const ReportRow& row : t) {
        const double limit = row.Number("Limit");
        row["Proc_Cerpani"] = limit < 1 ? 0 : payroll::ZaokrouhliNa(-2, row.Number("Presc_R") / limit * 100);
        if (r.SortMode == 1) row["hsCisStred"] = row.Text("hsCislo") + ' ' + row.Text("hsNazev");
        if (r.SortMode == 2) row["hsCisStred"] = "VS " + row.Text("VS");
    }
    NumberRows(t);
    t.Columns({{"Cis_Prac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"hsCislo", "HS"}, {"HsNazev", "HS název"}, {"VS", "VS"},
        {"posCode", "Kód prac."}, {"posName", "Pracoviště"}, {"Vedouci", "Vedoucí"}, {"DatNaroz", "Datum narození"},
        {"saaCisProf", "Číslo"}, {"saaNazevProf", "Název profese"}, {"Kategorie", "Kategorie"}, {"Presc_M", "Přesčas měs.", Summed},
        {"Presc_R", "Přesčas za rok", Summed}, {"Limit", "Limit přesčasu"}, {"Proc_Cerpani", "% čerpání"}});
    r.Copy("PrescasSub", t).Order("JmenoSlozene").Order(r.SortMode == 2 ? "VS" : "hsCislo");
}

static void Pam714Data(TacContainer& r)
{
    r.ForPeriod();
    ReportTable& t = r.Query("Nocni", R"(
            SELECT kdaId, kdaCisPrac, kdoInternalName AS JmenoSlozene, DnyMes, HodMes, DnyRok, HodRok
            FROM acvZamestnanci JOIN (
              SELECT vpa_kdaId, SUM(CASE WHEN vpa_obdId=#PeriodTo# THEN vpaDny END) AS DnyMes, SUM(CASE WHEN vpa_obdId=#PeriodTo# THEN vpaHod END) AS HodMes,
                SUM(vpaDny) AS DnyRok, SUM(vpaHod) AS HodRok
              FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10 IN (103,104,156) GROUP BY vpa_kdaId) L ON vpa_kdaId=kdaId
            WHERE kda_obdId=#PeriodTo# AND kdoPohlavi='F')");
    t.Persons().Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"DnyMes", "Dny měs.", Summed},
        {"HodMes", "Hod měs.", Summed}, {"DnyRok", "Dny suma", Summed}, {"HodRok", "Hod suma", Summed}});
    r.Sums("SubNocni", t);
}

static void Pam715Data(TacContainer& r)
{
    r.ForPeriod();
    ReportTable& t = ListEarners(r, "Detail",
        "SELECT vpa_kdaId, vpa_hsId, SUM(vpaPen) AS vpaPen FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND "
        "vpa_mdkodId/10=405 AND vpaPen<>0 GROUP BY vpa_kdaId, vpa_hsId");
    const std::vector<TRepColumnsRec> centre{{"hsCisloNazev", "Číslo a název HS"}}, money{{"vpaPen", "Odměna z FV", Summed}};
    t.Columns(kEarner).Columns(centre).Columns({{"kdaVS", "VS"}}).Columns(money);
    SumByCentre(r, "Soucet", t).Columns(centre).Columns(money);
}

// Agreements on working activity: what was paid for what
static void Pam739Data(TacContainer& r)
{
    static const std::vector<ReportFigure> kParts{{"Dny", "", "vpaDny", CodeList("10").In()},
        {"HodZakl", "Hod. zákl.mzda", "vpaHod", CodeList("128 129 131 485").In()},
        {"PenZakl", "Zákl.mzda", "vpaPen", CodeList("128 129 131 485").In()},
        {"HodProstoj", "Hod. prostoje", "vpaHod", CodeList("111-119 130").In()},
        {"PenProstoj", "Prostoje", "vpaPen", CodeList("11 130").In()}, {"Premie", "Prémie", "vpaPen", CodeList("140-146").In()},
        {"Priplatky", "Příplatky", "vpaPen", CodeList("120 148 149 15-29").In()}, {"Nahrady", "Nahrady", "vpaPen", CodeList("3").In()},
        {"Odmeny", "Odměny", "vpaPen", CodeList("4 !485").In()},
        {"HodOdprac", "Celkem hod.", "vpaHod", CodeList("111-119 128-131 485").In()},
        {"PenCelkem", "Celkem částka", "vpaPen", CodeList("11 120 128-131 140-146 148 149 15-29 3 4").In()}};
    r.ForPeriod();
    ReportTable& t = ListEarners(r, "Rozbor",
        R"(
            SELECT vpa_kdaId, vpa_hsId, vpa_saaId, saaProfCis, saaProfNazev, )"
            + SumsOf(kParts) + R"(
            FROM vpaVyplPaska JOIN zsaaProfese ON saa_obdId=#PeriodTo# AND saaId=vpa_saaId
            WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpaDruhPomeru=6 GROUP BY vpa_kdaId, vpa_hsId, vpa_saaId, saaProfCis, saaProfNazev)");
    t.Fields("GroupHS:t ZZ:i").FillWithZeros();
    for (const ReportRow& row : t)
        if (r.SortMode == 1) row["GroupHS"] = row["hsCisloNazev"];
    t.Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstance"}, {"hsCislo", "HS"}, {"hsNazev", "Název střediska"},
                  {"kdaVS", "VS"}, {"saaProfCis", "Číslo profese"}, {"saaProfNazev", "Název profese"}})
        .Figures(kParts, Summed);
    if (r.Destination == "Preview") return;
    ReportTable& sums = SumByCentre(r, "Souhrn", t).Columns({{"hsCisloNazev", "Středisko"}}).Figures(kParts, Summed);
    for (const ReportRow& row : sums) row["ZZ"] = 0;
}

// Agreements to perform work: hours and pay of the month and of all months
static void Pam740Data(TacContainer& r)
{
    static const std::vector<ReportFigure> kPay{{"HodZaMes", "Hod. za měsíc", "vpaHod", "#Last# AND #Hours#"},
        {"HodZaRok", "Hod. od začátku roku", "vpaHod", "#Hours#"}, {"PenZaMes", "Kč za měsíc", "vpaPen", "#Last# AND vpaSoz=1"},
        {"PenZaRok", "Kč od začátku roku", "vpaPen", "vpaSoz=1"},
        {"PenZaMesJine", "Jiné příjmy za měsíc", "vpaPen", "#Last# AND ISNULL(vpaSoz,0)=0"},
        {"PenZaRokJine", "Jiné příjmy od začátku roku", "vpaPen", "ISNULL(vpaSoz,0)=0"}};
    r.ForPeriod();
    r.Let("Last", "vpa_obdId=#PeriodTo#");
    r.Let("Hours", "vpa_mdkodId/10 IN (131,480)");
    ReportTable& t = ListEarners(r, "Prehled", "SELECT vpa_kdaId, vpa_hsId, " + SumsOf(kPay) + R"(
            FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpaDruhPomeru=7 AND vpa_mdkodId<7000 GROUP BY vpa_kdaId, vpa_hsId)");
    t.FillWithZeros()
        .Order(r.SortIndex == "IDXJMENO" ? "JmenoSlozene" : "kdoOsCis")
        .Columns({{"kdoOsCis", "Osobni číslo"}, {"JmenoSlozene", "Jméno zaměstance"}, {"kdaCisPrac", "Číslo dohody"},
            {"VznikPPV", "Datum vzniku PPV"}, {"KonecPPV", "Datum ukončení PPV"}, {"hsCislo", "HS"}, {"hsNazev", "Název HS"}})
        .Figures(kPay, Summed);
    if (r.Destination != "Preview")
        SumByCentre(r, "Souhrn", t).Columns({{"hsCisloNazev", "Středisko"}}).Figures(kPay, Summed);
    else
        r.TitleSuffix = QStringLiteral("za obdobi %1").arg(r.PeriodFrom)
            + (r.PeriodFrom == r.PeriodTo ? QString() : QStringLiteral(" - %1").arg(r.PeriodTo));
}

const ReportProcedures kEmployeeWages{{"pam711", Pam711Data}, {"pam713", Pam713Data}, {"pam714", Pam714Data}, {"pam715", Pam715Data},
    {"pam739", Pam739Data}, {"pam740", Pam740Data}};
