// Payslips with all their lines, as lists.
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"

namespace {

// Of the wage sheet. What has no caption is there for stored layouts.
const std::vector<ReportFigure> kSheet{
    {"vkdTarif", "Tarif", "vkdTarif"},
    {"vkdPlat", "Plat", "vkdPlat"},
    {"vkdNormoHodSkut", "Normohodiny", "vkdNormoHodSkut"},
    {"vkdPdOdprac", "Odpracované dny", "vkdPdOdprac"},
    {"HodOdprac", "Odpracované hodiny", "vkdHodOdprac+vkdHodProstoj"},
    {"vkdDovNevyb", "", "vkdDovNevyb"},
    {"vkdDovNevybPd", "", "vkdDovNevybPd"},
    {"DovNevybHod", "Zbývá dovolené (h)", "vkdDovNevyb", "vkd_obdId>202100"},
    {"vkdPrumerPPU", "Průměrný výdělek", "vkdPrumerPPU"},
    {"vkdPrumerDen", "", "vkdPrumerDen"},
    {"vkdPrumerNP", "", "vkdPrumerNP"},
    {"PenZdan", "Hrubá mzda",
        "vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5"
        "+vkdPenZdanSr6"},
    {"vkdPenNezdan", "Nezdaněné příjmy", "vkdPenNezdan"},
    {"vkdPenNemDav", "", "vkdPenNemDav"},
    {"vkdPripDan", "", "vkdPripDan"},
    {"vkdPripDanSr", "", "vkdPripDanSr"},
    {"vkdPripSOZ", "", "vkdPripSOZ"},
    {"vkdPripVZP", "", "vkdPripVZP"},
    {"vkdZaklSOZ", "", "vkdZaklSOZ"},
    {"vkdZaklDuchPoj", "", "vkdZaklDuchPoj"},
    {"ZaklSozPoj", "Základ sociálního pojištění", "vkdZaklSOZ+vkdZaklDuchPoj"},
    {"vkdZaklVZP", "Základ zdravotního pojištění", "vkdZaklVZP"},
    {"PripPojDan", "", "vkdPripPojDan+vkdPripPojDanSr"},
    {"OdpZakl", "", "vkdOdpZakl+vkdOdpZaci+vkdDanSnizZakl+vkdDanSnizZaci"},
    {"OdpPoj", "", "vkdOdpPoj+vkdOdpPojSr"},
    {"OdpDeti", "", "vkdOdpDeti+vkdOdpDetiT+vkdDanZvyhod"},
    {"OdpInv", "",
        "vkdOdpInvC+vkdOdpInvP+vkdOdpInvT+vkdDanSnizInvC+vkdDanSnizInvP"
        "+vkdDanSnizInvT"},
    {"vkdOdpUrok", "", "vkdOdpUrok"},
    {"vkdZaklTab", "", "vkdZaklTab"},
    {"vkdZaklSraz", "", "vkdZaklSraz"},
    {"ZakladDane", "Základ daně", "vkdZaklTab+vkdZaklSraz"},
    {"vkdDanVratka", "", "vkdDanVratka"},
    {"PrijemZdan", "", "vkdPrijDanTab+vkdPrijDanZal+vkdPrijDanSraz"},
    {"vkdPrijNezd", "", "vkdPrijNezd"},
    {"vkdPrijNemDav", "", "vkdPrijNemDav"},
    {"DanPojistne", "Daň a pojistné",
        "vkdPojistne+vkdPojistneSr+vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva"
        "+vkdDanSlevaDeti+vkdDanBonus+vkdDanSraz"},
};

}

// The wage sheet of everybody, with its lines. Lines that differ in nothing else than their amounts are one.
void Pam790Data(TacContainer& r)
{
    r.ForPeriod();
    r.Title = "Výplatní páska";
    r.PeriodStateText = "*";
    QString people = r.FromSelection ? QString() : r.Value("RECID").ToText(); // of the window that started the run
    if (people.isEmpty() && r.FromVP2EMail) people = "0"; // nobody: one person must never get the payslips of all
    const bool isTest = !people.isEmpty() && r.Value("TESTVP").ToBool(); // shows that payslips arrive, but no wages
    if (!people.isEmpty()) r.SelectPersons = false;
    r.Let("Wanted", people.isEmpty() ? "" : "AND kdoId IN (" + people + ")");
    r.Let("Split", ShdGlob().Customer().payslipsPartEntered ? ", vpaZadano" : "");
    r.Let("OnPayslip", payroll::codes::kPayslip.In());
    r.Let("Taken", payroll::codes::kTakenFromPay.In());
    r.Let("Income", payroll::codes::kIncome.In());
    r.Let("Printed", R"(
            vpa_obdId=#Period# AND #OnPayslip#
              AND (ISNULL(vpaDny,0)<>0 OR ISNULL(vpaDnyKd,0)<>0 OR ISNULL(vpaHod,0)<>0 OR ISNULL(vpaPen,0)<>0))");
    r.Let("WithWages", isTest ? "" : "AND vkd_kdaId IN (SELECT vpa_kdaId FROM vpaVyplPaska WHERE #Printed#)");

    std::vector<ReportFigure> sums = kSheet;
    for (ReportFigure& figure : sums) figure.value = SheetValue(figure.value);
    ReportTable& t = r.Query("OpisUvpSub",
        R"(
            SELECT #Person#, kdaId AS vkd_kdaId, kdoId, kdaCisPrac, kdoOsCis, kdoPrijmeni, kdoJmeno, kdoTitul, kdoTitulZa, kdaPozn, kdaVS,
              kdoInternalName, kdaPrimarniPP, DruhPPV, pwpCode AS PP_Kod, pwpName AS PP_Nazev, hsCislo+' '+hsNazev AS CisNazevHS,
              hsCislo+' '+hsNazev AS hsCisNazev, CONVERT(varchar,kdaCisPrac)+' '+JmenoSlozene AS CisJmeno,
              subPojKod+' '+subNazev AS ZpCisNazev, CONVERT(varchar,#SortMode#) AS XXX_POM,
              CASE #SortMode# WHEN 1 THEN hsCislo+' '+hsNazev WHEN 2 THEN 'Výplatní středisko '+kdaVS ELSE ' ' END AS HS,
              CASE WHEN kdaPrimarniPP=1 THEN 0 ELSE 1 END AS Vedlejsi, V.*,
              (SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_kdaId=kdaId AND vpa_obdId=kda_obdId AND #Taken#)
                AS sumvpaPen
            FROM acvZamestnanci LEFT JOIN (SELECT vkd_kdaId, vkdCisloZP_subId, )"
            + SumsOf(sums) + R"(
              FROM vkdMzdList WHERE vkd_obdId=#Period# GROUP BY vkd_kdaId, vkdCisloZP_subId) V ON vkd_kdaId=kdaId
            LEFT JOIN cisSubject ON subId=vkdCisloZP_subId
            WHERE kda_obdId=#Period# #Wanted# #WithWages#)");
    t.Persons().Fields("PrijemCisty PrijemCelkem Kvyplate");
    if (r.SortIndex == "XXX") t.Order("Vedlejsi");
    t.Columns({{"CisJmeno", "Zaměstnanec"}, {"hsCisNazev", "Středisko"}, {"ZpCisNazev", "Zdravotní pojišťovna"}}).Figures(kSheet);
    t.Columns({{"sumvpaPen", "Srážky"}, {"Kvyplate", "K výplatě"}});

    r.Let("Shown", isTest ? "0" : "#Employments#");
    r.Let("Lines", R"(
            SELECT vpa_obdId, vpa_kdaId, vpa_hsId, vpa_saaId, vpa_mdkodId, vpa_kdsId, vpa_subId, vpa_cucId,
              CASE WHEN #Income# THEN vpaOd END AS vpaOd, vpaDo, SUM(vpaDnyKd) AS vpaDnyKd, SUM(vpaDny) AS vpaDny,
              SUM(vpaHod) AS vpaHod, SUM(vpaPen) AS vpaPen, SUM(vpaPenRuc) AS vpaPenRuc
            FROM vpaVyplPaska WHERE #Printed# AND vpa_kdaId IN (#Shown#)
            GROUP BY vpa_obdId, vpa_kdaId, vpa_hsId, vpa_saaId, vpa_mdkodId, vpa_kdsId, vpa_subId, vpa_cucId,
              CASE WHEN #Income# THEN vpaOd END, vpaDo #Split#)");
    ReportTable& lines = r.Query("OpisUvp", R"(
            SELECT L.*, hsCislo AS vpaCisStred, mdkodKod, mdkodNazev, CASE WHEN mdkodKl_profese=1 THEN saaProfCis ELSE 0 END AS CisloProfese,
              CASE WHEN mdkodKl_profese=1 THEN 0 ELSE 1 END AS TridProfese
            FROM (#Lines#) L JOIN mdkodZVP ON mdkodId=vpa_mdkodId LEFT JOIN cisStred ON hsId=vpa_hsId
            LEFT JOIN zsaaProfese ON saaId=vpa_saaId AND saa_obdId=vpa_obdId
            ORDER BY vpa_kdaId, vpaCisStred, TridProfese, CisloProfese, vpa_mdkodId, vpaPen DESC)");
    lines.Detail("OpisUvpSub", "vpa_kdaId", "vkd_kdaId")
        .Columns({{"mdkodKod", "Kód"}, {"mdkodNazev", "Položka"}, {"vpaDny", "Dny"}, {"vpaHod", "Hodiny"}, {"vpaPen", "Částka"}});

    for (const ReportRow& person : t) {
        const Variant number = person["CisPrac"];
        if (isTest) {
            for (const ReportFigure& figure : kSheet) person[figure.name] = 0.;
            person.Set(
                {{"sumvpaPen", 0.}, {"vkdPlat", number}, {"Kvyplate", number}, {"HS", "0"}, {"ZpCisNazev", "000 Zdravotní pojišťovna"}});
            lines.Add(
                {{"vpa_kdaId", person["kdaId"]}, {"mdkodKod", number}, {"mdkodNazev", "Testovací výplatní páska"}, {"vpaPen", number}});
            continue;
        }
        const double net = person.Number("PrijemZdan") - person.Number("DanPojistne");
        const double all = net + person.Number("vkdPrijNezd") + person.Number("vkdPrijNemDav");
        person.Set({{"PrijemCisty", net}, {"PrijemCelkem", all}, {"Kvyplate", all - person.Number("sumvpaPen")}});
    }
}
