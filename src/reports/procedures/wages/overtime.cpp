// Overtime by cost centre and groups of categories, in the month and in all months.
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"

namespace {

constexpr struct OvertimeGroup {
    const char *suffix, *condition, *code, *caption;
} kOvertimeGroups[] = {{"1", "Kateg IN (0,1)", "DelJedn", "Dělníci jednicoví"}, {"2", "Kateg IN (2,3)", "DelRez", "Dělníci režijní"},
    {"3", "Kateg IN (4,5)", "DelPOP", "Dělníci pomocných provozů"}, {"D", "Kateg<6", "DelCelk", "Dělníci celkem"},
    {"6", "Kateg=6", "THP", "THP"}, {"7", "Kateg>6", "THPpop", "THP pomocných provozů"}, {"T", "Kateg>=6", "THPCelk", "THP celkem"},
    {"C", "1=1", "Celk", "Celkem"}};
constexpr std::pair<const char*, const char*> kOvertimeMonths[] = {{"M", "JePosledni=1"}, {"R", "1=1"}};
constexpr std::pair<const char*, const char*> kOvertimeValues[] = {
    {"Hod", "Hod"}, {"Mzda", "Mzda"}, {"Pripl", "Pripl"}, {"Pres", "Mzda+Pripl"}};

}

static void Pmwaltimo01Data(TacContainer& r)
{
    std::vector<ReportFigure> figures;
    for (const auto& [months, isThen] : kOvertimeMonths)
        for (const OvertimeGroup& group : kOvertimeGroups)
            for (const auto& [name, value] : kOvertimeValues) {
                const QString field = QStringLiteral("%1%2_%3").arg(months, name, group.suffix);
                const bool isShown = qstrcmp(name, "Pres") != 0;
                figures.push_back({field, isShown ? QStringLiteral("%1_%2_%3").arg(months, name, group.code) : QString(), value,
                    QStringLiteral("%1 AND %2").arg(isThen, group.condition)});
            }
    r.ForPeriod();
    ReadLines(r);
    // A sheet without standard hours has no hourly wage.
    ReportTable& t = r.Query("Prescas", "SELECT hsCislo AS HsCislo, hsNazev AS HsNazev, " + SumsOf(figures) + R"(
            FROM (
              SELECT hsCislo, hsNazev, Kateg, CASE WHEN vpa_obdId=#PeriodTo# THEN 1 ELSE 0 END AS JePosledni, SUM(vpaHod) AS Hod, SUM(ISNULL(vpaPen,0)) AS Pripl,
                SUM(ISNULL(ROUND(vpaHod*CASE WHEN vkdPlat>0 THEN vkdPlat/NULLIF(vkdNormoHodSkut,0) ELSE vkdTarif END,0),0)) AS Mzda
              FROM #Lines# JOIN vkdMzdList ON vkd_obdId=vpa_obdId AND vkd_kdaId=vpa_kdaId WHERE vpa_mdkodId/10=120 AND vpaHod<>0
              GROUP BY hsCislo, hsNazev, Kateg, CASE WHEN vpa_obdId=#PeriodTo# THEN 1 ELSE 0 END) L
            GROUP BY hsCislo, hsNazev ORDER BY hsCislo)");
    t.Fields("Id:i").FillWithZeros().Order("HsCislo");
    if (t.Count() == 0) t.Add();
    NumberRows(t);
    if (r.Destination == "Preview") {
        t.Columns({{"HsCislo", "HS"}, {"HsNazev", "HS název"}}).Figures(figures);
        return;
    }
    StaffGroups groups;
    for (const OvertimeGroup& group : kOvertimeGroups) groups.emplace_back('_' + QString(group.suffix), group.caption);
    const std::vector<TRepColumnsRec> columns{{"MHod", "Měsíc: hodiny"}, {"MMzda", "Měsíc: mzda"}, {"MPripl", "Měsíc: příplatky"},
        {"MPres", "Měsíc: celkem"}, {"RHod", "Období: hodiny"}, {"RMzda", "Období: mzda"}, {"RPripl", "Období: příplatky"},
        {"RPres", "Období: celkem"}};
    PrintByGroup(r, "Skupiny", t, groups, columns);
    PrintByGroup(r, "SkupinyCelkem", SumsOfCentres(r, "PrescasSub", t), groups, columns);
}

const ReportProcedures kOvertimes{{"pmwaltimo01", Pmwaltimo01Data}};
