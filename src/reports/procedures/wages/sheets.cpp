#include "reports/procedures/wages/sheets.h"

bool ReadLines(TacContainer& r)
{
    const bool areOfPlants = r.RepCode.startsWith("pam5", Qt::CaseInsensitive);
    if (!areOfPlants) r.ChooseCentres();
    r.Let("Lines",
        areOfPlants
            ? "(SELECT * FROM acvPolozkyZavodu WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo#) L"
            : "(SELECT * FROM acvPolozkyStredisek WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_hsId IN (#Centres#)) L");
    return areOfPlants;
}

void ChooseHomes(TacContainer& r)
{
    r.Let("Homes", "");
    if (!r.SelectPersons) return;
    const bool isPayCentre = r.SortMode == 2;
    r.Let("Home", isPayCentre ? "ISNULL(kdaVS,'')" : "ISNULL(hsCislo,'')");
    r.Let("HomeName", isPayCentre ? "''" : "ISNULL(hsNazev,'')");
    r.Choose("Inhabitants", R"(
            SELECT MIN(kdaId) AS kdaId, Cislo, Nazev
            FROM (SELECT kdaId, #Home# AS Cislo, #HomeName# AS Nazev FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kdaId IN (#Employments#)) E
            GROUP BY Cislo, Nazev ORDER BY Cislo)",
        {{"Cislo", isPayCentre ? "VS" : "HS"}, {"Nazev", "HS název"}});
    r.Let("Homes", "AND #Home# IN (SELECT #Home# FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kdaId IN (#Inhabitants#))");
}

double PayrollParameter(TacContainer& r, int type)
{
    r.Let("Type", QString::number(type));
    const ReportRows values = r.Rows("SELECT parValNum FROM mzdParams WHERE parId=dbo.ParameterRow(#Type#,#PeriodTo#)");
    return values.Count() > 0 ? values.At(0).Number("parValNum") : 0;
}

void ShowCentres(TacContainer& r, ReportTable& sheet)
{
    sheet.Group("HsCisNazev");
    if (r.Destination == "Preview")
        sheet.Columns({{"HsCisNazev", r.RepCode.startsWith("pam5", Qt::CaseInsensitive) ? "Závod" : "Středisko"}});
}

ReportTable& SumsOfCentres(TacContainer& r, const QString& name, const ReportTable& sheet, const QString& by)
{
    ReportTable& sums = r.Sums(name, sheet, by);
    for (const ReportRow& row : sums)
        for (const char* const column : {"hsCislo", "hsNazev", "HsCisNazev", "CisStred"})
            if (row.Has(column)) row[column] = {};
    return sums.Title("Celkem");
}

void PrintByGroup(
    TacContainer& r, const QString& name, const ReportTable& sheet, const StaffGroups& groups, const std::vector<TRepColumnsRec>& columns)
{
    ReportTable& printed =
        r.Table(name, "Poradi:i Stredisko:t Skupina:t").Order("Poradi").Columns({{"Skupina", "Zaměstnanci"}}).Columns(columns);
    for (const TRepColumnsRec& column : columns) printed.Fields(column.Name);
    for (const ReportRow& centre : sheet)
        for (const auto& [suffix, caption] : groups) {
            const QString number = centre.Has("HsCislo") ? centre.Text("HsCislo") + ' ' : QString();
            const ReportRow row =
                printed.Add({{"Poradi", printed.Count()}, {"Stredisko", number + centre.Text("HsNazev")}, {"Skupina", caption}});
            for (const TRepColumnsRec& column : columns)
                if (centre.Has(column.Name + suffix)) row[column.Name] = centre[column.Name + suffix];
        }
    if (sheet.Count() > 0 && !sheet.At(0).Text("HsNazev").isEmpty())
        printed.Group("Stredisko");
    else
        printed.Title("Celkem");
}

void NumberRows(const ReportRows& rows)
{
    int number = 0;
    for (const ReportRow& row : rows) row["Id"] = ++number;
}
