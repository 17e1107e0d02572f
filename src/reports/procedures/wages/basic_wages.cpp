// What employees earn for an hour in their professions or positions: basic wages with all that comes on top of them.
#include "payroll/calc/code_list.h"
#include "payroll/calc/rounding.h"
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"
#include <algorithm>
#include <iterator>

namespace {

const std::vector<ReportFigure> kAnalysed{{"ZaklHod", "", "vpaHod", CodeList("131").In()}, {"ZaklPen", "", "vpaPen", CodeList("131").In()},
    {"PremPen", "", "vpaPen", CodeList("140-142 144").In()}, {"OhodnPen", "", "vpaPen", CodeList("149").In()},
    {"ProstHod", "", "vpaHod", CodeList("11").In()}, {"ProstPen", "", "vpaPen", CodeList("11").In()},
    {"PriplPen", "", "vpaPen", CodeList("12 15-19").In()}, {"OdmenPen", "", "vpaPen", CodeList("4").In()},
    {"CistHod", "", "vpaHod", "vpa_mdkodId=1300"}, {"CistPen", "", "vpaPen", "vpa_mdkodId=1300"},
    {"NormoHod", "", "vpaHod", "vpa_mdkodId=990"}, {"ProcPlneni", "", "vpaHod", "vpa_mdkodId=1390"}};

// Every row and every sum is worked out from its own figures. `none`: an average of no hours
void AddAverages(const ReportRows& rows, const Variant& none)
{
    for (const ReportRow& row : rows) {
        const auto add = [&](std::initializer_list<const char*> parts) {
            double sum = 0;
            for (const char* const part : parts) sum += row.Number(part);
            return sum;
        };
        const double basic = row.Number("ZaklHod"), hours = add({"ZaklHod", "ProstHod", "CistHod"});
        const double pay = add({"ZaklPen", "PremPen", "OhodnPen", "ProstPen", "PriplPen", "OdmenPen", "CistPen"});
        const auto average = [&](double of, double by) { return by == 0 ? none : Variant(payroll::ZaokrouhliNa(-2, of / by)); };
        row.Set(
            {{"ZaklPrum", average(row.Number("ZaklPen"), basic)}, {"PremPrum", average(row.Number("PremPen"), basic)}, {"ProfHod", hours},
                {"ProfPen", pay}, {"CelkemPrum", average(pay, hours)}, {"CelkemPlneni", average(row.Number("NormoHod") * 100, basic)},
                {"NormoHodPln", row.Number("NormoHod") * row.Number("ProcPlneni")}});
    }
}
constexpr char kAverages[] = "Id:i ZaklPrum PremPrum ProfHod ProfPen CelkemPrum CelkemPlneni NormoHodPln PrumPen";

// The sums of `rows` for each value of `by`; what else is a number there belongs to single rows.
ReportTable& SumAnalysis(TacContainer& r, const ReportRows& rows, const QString& by)
{
    ReportTable& sums = r.Sums("Souhrn", rows, by);
    for (const ReportRow& row : sums)
        for (const char* const single : {"CisloProf", "NazevProf", "CisloPrac", "Jmeno", "HSCislo2", "Kategorie", "KategTxt", "PMKod",
                 "PMNazev", "ProfPM_Cislo", "ProfPM_Nazev", "ProfPM_CisNaz", "ProfPM_Id"})
            if (row.Has(single)) row[single] = Variant();
    NumberRows(sums);
    return sums;
}

struct Analysis {
    bool byCentre, byPosition, byTariff, withEmployees, employeesFirst;
    explicit Analysis(const TacContainer& r)
        : byCentre(r.SortIndex.contains("HS", Qt::CaseInsensitive))
        , byPosition(r.SortIndex.contains("pozice", Qt::CaseInsensitive))
        , byTariff(r.Value("P150").ToBool())
        , withEmployees(Is(r, "pam730 pam731 pam736 pam737"))
        , employeesFirst(Is(r, "pam731 pam737"))
    {
    }
    static bool Is(const TacContainer& r, const char* codes) { return QString(codes).split(' ').contains(r.RepCode, Qt::CaseInsensitive); }

    // Professions stand before their employees or below them.
    void Order(ReportTable& t, const TacContainer& r, const QString& profession) const
    {
        const QString name = r.SortIndex.contains("JMENO", Qt::CaseInsensitive) ? "Jmeno;" : "";
        const QString employee = withEmployees ? name + "CisloPrac;" : QString(), rates = "TarifStupen;TarifTrida;";
        t.Order(employeesFirst ? "CisStred;" + employee + profession + ";HSCislo2;" + rates
                               : "CisStred;" + profession + ';' + rates + employee);
        if (byCentre) t.Group("HsCisNazev", "CisStred");
    }
};

const std::vector<TRepColumnsRec> kCentreColumns{{"CisStred", "Číslo střediska"}, {"Stredisko", "Název střediska"}},
    kEmployeeColumns{{"CisloPrac", "Číslo zam."}, {"Jmeno", "Jméno zam."}},
    kProfessionColumns{{"CisloProf", "Číslo profese"}, {"NazevProf", "Název profese"}};

// One row for each profession or position, parted by whatever else the analysis names
ReportTable& ReadPay(TacContainer& r, const Analysis& analysis)
{
    const QString categories = r.Value("P160").ToText().left(1).toUpper();
    QString keys = analysis.byPosition ? "DruhMzdy, pwpId, PMKod, PMNazev" : "DruhMzdy, saaId, CisloProf, NazevProf, Kategorie, KategTxt";
    if (analysis.byCentre) keys += ", CisStred, Stredisko";
    if (analysis.withEmployees) keys += ", kdaId, CisloPrac, Jmeno, HSCislo2";
    if (analysis.byTariff) keys += ", TarifStupen, TarifTrida";
    r.Let("Keys", keys);
    r.Let("Category", categories == "D" ? "K.cisNumKod BETWEEN 1 AND 5" : categories == "T" ? "K.cisNumKod BETWEEN 6 AND 8" : "1=1");
    r.Let("Visible", analysis.withEmployees ? "vpa_kdaId IN (#VisibleEmployments#)" : "1=1");
    r.Let("Centre", analysis.employeesFirst ? "H" : "L"); // where they belong, or where they worked
    QStringList sums;
    for (const ReportFigure& figure : kAnalysed) sums.append("SUM(" + figure.name + ") AS " + figure.name);
    r.Let("Sums", sums.join(", "));
    r.Let("Rates", R"(
              SELECT obdId, kdm_kdaId, MAX(kdmTarifStupen) AS TarifStupen, MAX(TRY_CONVERT(int,kdmTarifTrida)) AS TarifTrida
              FROM kdMesSazby JOIN cisObdobi ON dbo.acfPlati4Obdobi(kdmDatZac,kdmDatKonec,obdId)=1
              WHERE kdm_mdkodId=1310 AND obdId BETWEEN #PeriodFrom# AND #PeriodTo# GROUP BY obdId, kdm_kdaId)");
    r.Let("JoinRates", analysis.byTariff ? "LEFT JOIN (#Rates#) T ON T.obdId=vpa_obdId AND kdm_kdaId=vpa_kdaId" : "");
    r.Let("Rate", analysis.byTariff ? "ISNULL(TarifStupen,'') AS TarifStupen, ISNULL(TarifTrida,0) AS TarifTrida," : "");
    r.Let("Pay", "SELECT vpa_obdId, vpa_kdaId, vpa_saaId, hsCislo, hsNazev, " + SumsOf(kAnalysed) + R"(
              FROM #Lines# JOIN mdkodZVP ON mdkodId=vpa_mdkodId
              WHERE vpaFond=1 AND (vpaPen<>0 OR vpaHod<>0) AND (vpa_mdkodId/100 BETWEEN 11 AND 19 OR vpa_mdkodId/1000=4 AND mdkodPrumPU=1) AND #Visible#
              GROUP BY vpa_obdId, vpa_kdaId, vpa_saaId, hsCislo, hsNazev)");
    return r
        .Query("Rozbor", R"(
            SELECT #Keys#, #Sums# FROM (
              SELECT vpa_kdaId AS kdaId, saaId, P.saaProfCis AS CisloProf, P.saaProfNazev AS NazevProf, K.cisNumKod AS Kategorie, K.cisPopis AS KategTxt,
                Z.cisNumKod/10 AS DruhMzdy, #Centre#.hsCislo AS CisStred, #Centre#.hsNazev AS Stredisko, H.hsCislo AS HSCislo2, kdaCisPrac AS CisloPrac,
                kdoInternalName AS Jmeno, pwpId, pwpCode AS PMKod, pwpName AS PMNazev, #Rate# L.*
              FROM (#Pay#) L
              JOIN zkdaPracPom ON kda_obdId=vpa_obdId AND kdaId=vpa_kdaId JOIN zkdOsoba ON kdo_obdId=vpa_obdId AND kdoId=kda_kdoId
              LEFT JOIN cisStred H ON H.hsId=kdaHs_hsId LEFT JOIN pWorkPlace ON pwpId=kda_pwpId
              LEFT JOIN zsaaProfese P ON P.saa_obdId=vpa_obdId AND P.saaId=vpa_saaId LEFT JOIN cisCisel K ON K.cisId=P.saaKateg_cisId
              LEFT JOIN cisCisel Z ON Z.cisId=P.saaZv_cisId #JoinRates#
              WHERE #Category#) D GROUP BY #Keys#)")
        .Fields("CisStred:t Stredisko:t HsCisNazev:t ProfPM_Id:t ProfPM_Cislo:t ProfPM_Nazev:t ProfPM_CisNaz:t saaId:i CisloProf:i "
                "NazevProf:t pwpId:t PMKod:t PMNazev:t CisloPrac:i Jmeno:t HSCislo2:t Kategorie:i KategTxt:t TarifStupen:t TarifTrida:i "
                "DruhMzdyKod:i DruhMzdyText:t")
        .Fields(kAverages);
}

void NameKind(const ReportRow& row)
{
    static constexpr std::pair<int, const char*> kKinds[] = {{1, "úkol"}, {5, "čas"}, {6, "plat děl"}, {7, "plat"}, {8, "podíl"}};
    int kind = row.Int("DruhMzdy");
    if (kind >= 2 && kind <= 4) kind = 1;
    if (kind == 9) kind = 5;
    const auto* const known = std::ranges::find(kKinds, kind, &std::pair<int, const char*>::first);
    row.Set({{"DruhMzdyKod", kind}, {"DruhMzdyText", known == std::end(kKinds) ? "neuveden" : known->second}});
}

// Profession or position in the same columns, for drawn layouts
void NameProfession(const ReportRow& row, bool isPosition)
{
    const QString number = row.Text(isPosition ? "PMKod" : "CisloProf"), name = row.Text(isPosition ? "PMNazev" : "NazevProf");
    const QString both = (number + ' ' + name).trimmed();
    row.Set({{"ProfPM_Id", row.Text(isPosition ? "pwpId" : "saaId")}, {"ProfPM_Cislo", number}, {"ProfPM_Nazev", name},
        {"ProfPM_CisNaz", isPosition && both.isEmpty() ? "  neuvedeno" : both}});
}

std::vector<TRepColumnsRec> PayColumns(const Analysis& analysis, int months)
{
    std::vector<TRepColumnsRec> columns;
    if (analysis.byTariff) columns = {{"TarifStupen", "Tarif stupeň"}, {"TarifTrida", "Tarif třída"}};
    columns.insert(columns.end(),
        {{"DruhMzdyKod", "Druh mzdy"}, {"DruhMzdyText", "Druh mzdy popis"}, {"ZaklHod", "Odprac.hodiny", Summed},
            {"ZaklPen", "Zákl.mzda", Summed}, {"ZaklPrum", "Zákl.mzda/hod"}, {"PremPen", "Prémie", Summed}, {"PremPrum", "Prémie/hod"},
            {"OhodnPen", "Osob.ohod.", Summed}, {"ProstPen", "Prostoje", Summed}, {"PriplPen", "Příplatky", Summed},
            {"OdmenPen", "Odměny", Summed}, {"ProfHod", "Celkem hodiny", Summed}, {"ProfPen", "Celkem částka", Summed}});
    if (months > 1) columns.push_back({"PrumPen", "Částka/měsíc", Summed});
    columns.push_back({"CelkemPrum", "Celkem/hod"});
    return columns;
}

}

// By profession and employee (pam730), or by employee and profession (pam731)
static void Pam730Data(TacContainer& r)
{
    const Analysis analysis(r);
    r.ForPeriod();
    ReadLines(r);
    r.Let("LineCentre", analysis.byCentre ? "hsCislo" : "NULLIF(hsCislo,hsCislo)");
    r.Let("LineCentreName", analysis.byCentre ? "hsNazev" : "NULLIF(hsNazev,hsNazev)");
    const ReportRows lines =
        r.Rows("SELECT L.*, kdaCisPrac AS CisloPrac, kdoInternalName AS Jmeno, E.hsCislo AS KSCislo, E.hsNazev AS KSNazev FROM ("
               "SELECT vpa_kdaId AS kdaId, P.saaId AS saaId, P.saaProfCis AS CisloProf, P.saaProfNazev AS NazevProf, "
               "#LineCentre# AS Cislo, #LineCentreName# AS Nazev, "
            + SumsOf(kAnalysed) + R"(
              FROM #Lines# JOIN zsaaProfese P ON P.saa_obdId=#PeriodTo# AND P.saaId=vpa_saaId JOIN cisCisel Z ON Z.cisId=P.saaZv_cisId
              WHERE vpa_mdkodId<2000 AND (vpaPen<>0 OR vpaHod<>0) AND (Z.cisNumKod BETWEEN 10 AND 19 OR Z.cisNumKod BETWEEN 30 AND 39)
              GROUP BY vpa_kdaId, P.saaId, P.saaProfCis, P.saaProfNazev, #LineCentre#, #LineCentreName#) L
            JOIN acvZamestnanci E ON kda_obdId=#PeriodTo# AND E.kdaId=L.kdaId WHERE L.kdaId IN (#VisibleEmployments#))");
    ReportTable& t = r.Table("Rozbor", lines);
    t.Fields("ZZ:i CisStred:t Stredisko:t HsCisNazev:t TarifStupen:t TarifTrida:i HSCislo2:t").Fields(kAverages);
    for (const ReportRow& row : t) {
        const bool atHome = analysis.employeesFirst;
        if (atHome || analysis.byCentre)
            row.Set({{"CisStred", row[atHome ? "KSCislo" : "Cislo"]}, {"Stredisko", row[atHome ? "KSNazev" : "Nazev"]}});
        row["HsCisNazev"] = row.Text("CisStred") + ' ' + row.Text("Stredisko");
        row["HSCislo2"] = row[atHome && analysis.byCentre ? "Cislo" : "KSCislo"];
    }
    AddAverages(t, 0.);
    NumberRows(t);
    analysis.Order(t, r, "CisloProf");
    const std::vector<TRepColumnsRec> figures{{"NormoHod", "normohodiny", Summed}, {"ZaklHod", "Zákl.mzda hodiny", Summed},
        {"ZaklPen", "Zákl.mzda", Summed}, {"ZaklPrum", "Zákl.mzda prům."}, {"CelkemPlneni", "% plnění"}, {"PremPen", "Prémie", Summed},
        {"PremPrum", "Prémie prům."}, {"OhodnPen", "Osob.ohod.", Summed}, {"ProstPen", "Prostoje", Summed},
        {"PriplPen", "Příplatky", Summed}, {"ProfHod", "Celkem hodiny", Summed}, {"ProfPen", "Celkem částka", Summed},
        {"CelkemPrum", "Celkem průměr"}};
    if (analysis.byCentre && r.Destination == "Preview") t.Columns(kCentreColumns); // printed, they stand above
    t.Columns(analysis.employeesFirst ? kEmployeeColumns : kProfessionColumns)
        .Columns(analysis.employeesFirst ? kProfessionColumns : kEmployeeColumns)
        .Columns({{"HSCislo2", "Kmen.Střed"}})
        .Columns(figures);
    if (r.Destination == "Preview") return;
    r.Table("Params", "JeStredisko:b JeTarif:b JePracPom:b")
        .Add({{"JeStredisko", analysis.byCentre}, {"JeTarif", false}, {"JePracPom", true}});
    if (analysis.byCentre && !analysis.employeesFirst)
        AddAverages(SumAnalysis(r, t, "CisStred;Stredisko;HsCisNazev")
                        .Order("CisStred")
                        .Title("Celkem podle středisek")
                        .Columns(kCentreColumns)
                        .Columns(figures),
            0.);
}

// By profession or position (pam734), with their employees (pam736), or by employee (pam737); by tariff too
static void Pam734Data(TacContainer& r)
{
    const Analysis analysis(r);
    const bool isPrinted = r.Destination != "Preview", byPosition = analysis.byPosition;
    r.ForPeriod();
    const int months = r.Months();
    if (months == 0) return r.NoData("Zvolená období nejsou založena.");
    ReadLines(r);
    ReportTable& t = ReadPay(r, analysis);
    const auto finish = [&](const ReportRows& rows) {
        AddAverages(rows, {});
        if (months > 1)
            for (const ReportRow& row : rows) row["PrumPen"] = payroll::ZaokrouhliNa(-2, row.Number("ProfPen") / months);
    };
    finish(t);
    for (const ReportRow& row : t) {
        NameKind(row);
        if (analysis.byCentre) row["HsCisNazev"] = row.Text("CisStred") + ' ' + row.Text("Stredisko");
        if (isPrinted) NameProfession(row, byPosition);
    }
    NumberRows(t);
    t.Order("DruhMzdyKod");
    analysis.Order(t, r, !byPosition ? "CisloProf" : isPrinted ? "ProfPM_CisNaz" : "PMKod;PMNazev");

    const std::vector<TRepColumnsRec> pay = PayColumns(analysis, months);
    if (analysis.byCentre && !isPrinted) t.Columns(kCentreColumns); // printed, they stand above
    if (analysis.employeesFirst) t.Columns(kEmployeeColumns).Columns({{"HSCislo2", "Prac.střed"}});
    if (byPosition)
        t.Columns({{"PMKod", "Kód PP"}, {"PMNazev", "Název pracovní pozice"}});
    else
        t.Columns(kProfessionColumns).Columns({{"Kategorie", "Kategorie"}, {"KategTxt", "Kategorie popis"}});
    if (analysis.withEmployees && !analysis.employeesFirst) t.Columns(kEmployeeColumns).Columns({{"HSCislo2", "Kmen.střed"}});
    t.Columns(pay);
    if (!isPrinted) return;

    const QString what = byPosition ? "pracovní pozice" : "profese";
    r.Title = "Přehled základních mezd podle " + (analysis.employeesFirst ? "zaměstnanců a " + what : what);
    if (analysis.withEmployees && !analysis.employeesFirst) r.Title += " a zaměstnanců";
    r.Table("Params", "JeStredisko:b JeTarif:b JePracPom:b NazevSestavy:t NadpisProfPM:t")
        .Add({{"JeStredisko", analysis.byCentre}, {"JeTarif", analysis.byTariff}, {"JePracPom", analysis.withEmployees},
            {"NazevSestavy", r.Title}, {"NadpisProfPM", byPosition ? "Kód a název pracovní pozice" : "Číslo a název profese"}});
    if (analysis.employeesFirst) return;
    ReportTable& all =
        SumAnalysis(r, t, "DruhMzdyKod;DruhMzdyText;CisStred;Stredisko;HsCisNazev;TarifStupen;TarifTrida").Title("Celkem podle druhů mzdy");
    finish(all);
    all.Order("CisStred;TarifStupen;TarifTrida;DruhMzdyKod");
    if (analysis.byCentre) all.Columns(kCentreColumns);
    all.Columns(pay);
}

const ReportProcedures kBasicWageAnalyses{{"pam730 pam731", Pam730Data}, {"pam734 pam736 pam737", Pam734Data}};
