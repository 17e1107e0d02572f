// Payslips with all their lines, as lists.
#include "core/app.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"
#include <QHash>
#include <QRegularExpression>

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

// What an employee costs besides his wage
const std::vector<ReportFigure> kCosts{
    {"FirmaSOZ", "Sociální pojištění", "vpaPen", CodeList("850").In()},
    {"FirmaVZP", "Zdravotní pojištění", "vpaPen", CodeList("851").In()},
    {"PrispPen", "Penzijní připojištění", "vpaPen", CodeList("810").In()},
    {"PrispZiv", "Životní pojištění", "vpaPen", CodeList("813").In()},
    {"PrispOst", "Ostatní příspěvky", "vpaPen", CodeList("81 !810 !813").In()},
};

void AddCosts(TacContainer& r, bool isShown)
{
    const auto describe = [](ReportTable& t) {
        t.Detail("OpisUvpSub", "vpa_kdaId", "vkd_kdaId").Title("Náklady firmy").Figures(kCosts);
        t.Columns({{"FirmaZPO", "Pojištění odpovědnosti"}, {"FyNaklCelk", "Celkem"}, {"HrubaMzda", "Hrubá mzda"},
            {"HrubaMzdaFikt", "Mzda s náklady"}});
    };
    if (!isShown) {
        ReportTable& none =
            r.Table("NakladyFirmy", "vpa_kdaId:i FirmaSOZ FirmaVZP PrispPen PrispZiv PrispOst FirmaZPO HrubaMzda FyNaklCelk HrubaMzdaFikt");
        none.Add({{"vpa_kdaId", 0}});
        return describe(none.FillWithZeros());
    }
    const double perMille = LiabilityRate(r);
    r.Let("Costs", SumsOf(kCosts));
    r.Let("Wage", SheetValue("vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5+vkdPenZdanSr6"));
    r.Let("Base", SheetValue("vkdZaklSOZ+vkdZaklSozNadMax"));
    ReportTable& t = r.Query("NakladyFirmy", R"(
            SELECT vkd_kdaId AS vpa_kdaId, L.*, #Wage# AS HrubaMzda, CASE WHEN ISNULL(vkdDruhCinSOZ,'S') NOT IN ('S','P','R','O','Q') THEN #Base# END AS Zaklad
            FROM vkdMzdList LEFT JOIN (
              SELECT vpa_kdaId AS naklady_kdaId, #Costs# FROM vpaVyplPaska WHERE vpa_obdId=#Period# AND vpa_mdkodId/100 IN (81,85) GROUP BY vpa_kdaId) L ON naklady_kdaId=vkd_kdaId
            WHERE vkd_obdId=#Period# AND vkd_kdaId IN (#Employments#))");
    t.Fields("FirmaZPO FyNaklCelk HrubaMzdaFikt");
    for (const ReportRow& row : t) {
        const double liability = payroll::ZaokrouhliNa(0, row.Number("Zaklad") * perMille / 1000);
        double costs = liability;
        for (const ReportFigure& figure : kCosts) costs += row.Number(figure.name);
        row.Set({{"FirmaZPO", liability}, {"FyNaklCelk", costs}, {"HrubaMzdaFikt", row.Number("HrubaMzda") + costs}});
    }
    describe(t.FillWithZeros());
}

}

std::vector<TRepColumnsRec> MarkServedPeople(TacContainer& r, ReportTable& people)
{
    if (!r.SelectPersons) return {};
    static const QRegularExpression kPerson("\"(\\d+)\"");
    QHash<QString, QSet<QString>> served; // employments by batch; earlier batches don't name them
    for (const ReportRow& job :
        r.Rows("SELECT eis_eipId, eis_kdaId FROM eiServed JOIN eiParams ON eipId=eis_eipId WHERE eipObdobi=#Period#"))
        served[job.Text("eis_eipId")].insert(job.Text("eis_kdaId"));
    QHash<QString, QStringList> batches;
    for (const ReportRow& batch : r.Rows(R"(
            SELECT eipId, eipFileContains FROM eiParams JOIN eiFormats ON eifId=eip_eifId
            WHERE eifSkupina='EXPORT' AND eifPodSkup='VP2EMAIL' AND eifFormat='VPSEND' AND eipObdobi=#Period# ORDER BY eipId)"))
        for (auto i = kPerson.globalMatch(batch.Text("eipFileContains")); i.hasNext();)
            batches[i.next().captured(1)] += batch.Text("eipId");
    people.Fields("Odeslano:t");
    for (const ReportRow& person : people)
        for (const QString& batch : batches.value(person.Text("kdoId")))
            if (!served.contains(batch) || served[batch].contains(person.Text("kdaId"))) person["Odeslano"] = "dávka č. " + batch;
    return {{"Odeslano", "Odesláno e-mailem"}};
}

// The wage sheet of everybody, with its lines: each as it was computed (pam790), else those that differ only in their amounts are one.
void Pam790Data(TacContainer& r)
{
    const auto isCode = [&](const char* code) { return r.RepCode.compare(QLatin1StringView(code), Qt::CaseInsensitive) == 0; };
    const bool hasEveryLine = isCode("pam790");
    r.ForPeriod();
    if (!hasEveryLine) {
        r.Title = "Výplatní páska";
        r.PeriodStateText = "*";
    } else if (r.SortMode == 0)
        r.SetValue("P130", r.Paging ? 0 : 1);
    QString people = r.FromSelection ? QString() : r.Value("RECID").ToText(); // of the window that started the run
    if (people.isEmpty() && r.FromVP2EMail) people = "0"; // nobody: one person must never get the payslips of all
    const bool isTest = !people.isEmpty() && r.Value("TESTVP").ToBool(); // shows that payslips arrive, but no wages
    if (!people.isEmpty()) r.SelectPersons = false;
    r.Let("Wanted", people.isEmpty() ? "" : "AND kdoId IN (" + people + ")");
    r.Let("Split", ShdGlob().Customer().payslipsPartEntered ? ", vpaZadano" : "");
    r.Let("Taken", payroll::codes::kTakenFromPay.In());
    r.Let("Income", payroll::codes::kIncome.In());
    r.Let("OfCentres", ShdGlob().SeesEverybody() ? "" : "AND vpa_hsId IN (#VisibleCentres#)");
    r.Let("Listed", hasEveryLine ? CodeList("09-89 911-9160").In() : payroll::codes::kPayslip.In());
    r.Let("Printed", hasEveryLine ? "vpa_obdId=#Period# #OfCentres# AND #Listed#" : R"(
            vpa_obdId=#Period# #OfCentres# AND #Listed#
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
    t.Fields("PrijemCisty PrijemCelkem Kvyplate");
    std::vector<TRepColumnsRec> offered;
    if (GetApp().IsBuiltInAdmin()) offered.push_back({"DruhPPV", "DruhPPV"});
    if (!hasEveryLine)
        for (const TRepColumnsRec& column : MarkServedPeople(r, t)) offered.push_back(column);
    t.Persons(offered);
    if (r.SortIndex == "XXX") t.Order("Vedlejsi");
    t.Columns({{"CisJmeno", "Zaměstnanec"}, {"hsCisNazev", "Středisko"}, {"ZpCisNazev", "Zdravotní pojišťovna"}}).Figures(kSheet);
    t.Columns({{"sumvpaPen", "Srážky"}, {"Kvyplate", "K výplatě"}});

    r.Let("Shown", isTest ? "0" : "#Employments#");
    r.Let("Lines", hasEveryLine ? "SELECT * FROM vpaVyplPaska WHERE #Printed# AND vpa_kdaId IN (#Shown#)" : R"(
            SELECT vpa_obdId, vpa_kdaId, vpa_hsId, vpa_saaId, vpa_mdkodId, vpa_kdsId, vpa_subId, vpa_cucId,
              CASE WHEN #Income# THEN vpaOd END AS vpaOd, vpaDo, SUM(vpaDnyKd) AS vpaDnyKd, SUM(vpaDny) AS vpaDny,
              SUM(vpaHod) AS vpaHod, SUM(vpaPen) AS vpaPen, SUM(vpaPenRuc) AS vpaPenRuc
            FROM vpaVyplPaska WHERE #Printed# AND vpa_kdaId IN (#Shown#)
            GROUP BY vpa_obdId, vpa_kdaId, vpa_hsId, vpa_saaId, vpa_mdkodId, vpa_kdsId, vpa_subId, vpa_cucId,
              CASE WHEN #Income# THEN vpaOd END, vpaDo #Split#)");
    ReportTable& lines = r.Query("OpisUvp", R"(
            SELECT L.*, hsCislo AS vpaCisStred, CASE WHEN vpa_mdkodId<9000 THEN mdkodKod END AS mdkodKod, mdkodNazev, CASE WHEN mdkodKl_profese=1 THEN saaProfCis ELSE 0 END AS CisloProfese,
              CASE WHEN mdkodKl_profese=1 THEN 0 ELSE 1 END AS TridProfese
            FROM (#Lines#) L JOIN mdkodZVP ON mdkodId=vpa_mdkodId LEFT JOIN cisStred ON hsId=vpa_hsId
            LEFT JOIN zsaaProfese ON saaId=vpa_saaId AND saa_obdId=vpa_obdId
            ORDER BY vpa_kdaId, vpaCisStred, TridProfese, CisloProfese, vpa_mdkodId, vpaPen DESC)");
    lines.Detail("OpisUvpSub", "vpa_kdaId", "vkd_kdaId")
        .Columns({{"mdkodKod", "Kód"}, {"mdkodNazev", "Položka"}, {"vpaDny", "Dny"}, {"vpaHod", "Hodiny"}, {"vpaPen", "Částka"}});
    if (isCode("pam7933")) AddCosts(r, !isTest && (ShdGlob().Customer().payslipsShowCosts || GetApp().IsBuiltInAdmin()));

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
