#include "exports/insurer_overviews.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr int kDueDay = 20; // of the next month

// What the month's payroll says of each insurer by now; without a count where nobody is insured.
const QString kMonth = R"((SELECT subId, subZkracNazev, subPojKod, PocetZam, ISNULL(VymerZaklad, 0) AS Zaklad,
    CASE WHEN PocetZam IS NULL THEN ISNULL(Pojistne, 0) ELSE Pojistne END AS Pojistne
  FROM cisSubject LEFT JOIN (SELECT vkdCisloZP_subId, ROUND(SUM(ISNULL(vkdZaklVZP, 0)), 2) AS VymerZaklad,
      SUM(CASE WHEN vkdDoPoctuZP = 1 THEN 1 ELSE 0 END) AS PocetZam
    FROM vkdMzdList
    WHERE vkd_obdId = @period AND vkdCisloZP_subId IS NOT NULL AND (vkdDoPoctuZP = 1 OR vkdZaklVZP <> 0 OR vkdPojVZPf <> 0)
    GROUP BY vkdCisloZP_subId) M ON subId = vkdCisloZP_subId
  LEFT JOIN (SELECT vpa_subId, ROUND(SUM(vpaPen), 2) AS Pojistne
    FROM vpaVyplPaska WHERE vpa_obdId = @period AND )"
    + payroll::codes::kPaidToHealthInsurers.In() + R"(
    GROUP BY vpa_subId) P ON vpa_subId = subId) Mesic)";

// One statement: of two clerks who build the same month at once, the second one finds the rows of the first.
int AddOverviews(int period, const QString& insurers, const Variant& due, const Variant& correctedId)
{
    const Organisation& employer = ShdGlob().Employer();
    const QDate today = GetDB().GetServerDay().Date();
    const bool isCorrection = !correctedId.IsNull();
    return int(
        GetDB()
            .Run(R"(INSERT INTO ppzZdrPoj (ppz_obdId, ppz_subId, ppzKodZP, ppzOrgICO, ppzOrgVOJ, ppzPocPoj, ppzVymZaklad, ppzPojistne,
  ppzDatSplat, ppzOprava, ppzDatOpravy, ppzDtSestaveni, ppzDtVypoctu)
SELECT @period, subId, subPojKod, @ico, @voj, ISNULL(PocetZam, 0), Zaklad, Pojistne, @due, @isCorrection, @corrected, @today,
  (SELECT obdVypocetDo FROM cisObdobi WHERE obdId = @period)
FROM )" + kMonth + " WHERE "
                    + insurers,
                {{"period", period}, {"ico", employer.orgICO}, {"voj", employer.orgVOJ}, {"due", due}, {"isCorrection", isCorrection},
                    {"corrected", isCorrection ? Variant(today) : Variant()}, {"today", today}, {"id", correctedId}})
            .affected);
}

}

int BuildInsurerOverviews(int period)
{
    // Who was reported late: the month's wages are still with his former insurer, and a clerk types the figures of the new one.
    constexpr char kToldLate[] = R"(EXISTS (SELECT * FROM kdZmenyPoj Z INNER JOIN cisCisel ON cisId = kdzpKodVzp_cisId AND cisNumVal = 1
  INNER JOIN vkdMzdList ON vkd_kdoId = kdzp_kdoId AND vkd_obdId = @period AND vkdCisloZP_subId <> subId
  WHERE kdzpCisloZP_subId = subId AND YEAR(kdzpDatOd) * 100 + MONTH(kdzpDatOd) <= @period AND NOT EXISTS (SELECT * FROM kdZmenyPoj N
    INNER JOIN cisCisel C ON C.cisId = N.kdzpKodVzp_cisId AND C.cisNumVal IN (1, 2)
    WHERE N.kdzp_kdoId = Z.kdzp_kdoId AND N.kdzpDatOd > Z.kdzpDatOd AND YEAR(N.kdzpDatOd) * 100 + MONTH(N.kdzpDatOd) <= @period)))";
    const int next = IncObdobi(period, 1);
    return AddOverviews(period,
        QStringLiteral("(PocetZam IS NOT NULL OR %1) AND NOT EXISTS (SELECT * FROM ppzZdrPoj WHERE ppz_subId = subId AND ppz_obdId = "
                       "@period) ORDER BY subPojKod")
            .arg(QLatin1StringView(kToldLate)),
        QDate(next / 100, next % 100, kDueDay), {});
}

int CorrectInsurerOverview(int id)
{
    QueryRows corrected("SELECT ppz_obdId, ppzDatSplat FROM ppzZdrPoj WHERE ppzId=@id", {{"id", id}});
    if (!corrected.Next()) return 0;
    return AddOverviews(
        corrected.Int("ppz_obdId"), "subId = (SELECT ppz_subId FROM ppzZdrPoj WHERE ppzId = @id)", corrected["ppzDatSplat"], id);
}

QStringList OverviewsToCorrect(int from, int to)
{
    // Each insurer's last one, and only if the payroll ran after it: a clerk may have typed figures, as of those who were reported late and
    // whom no run has there.
    const QString outrun = R"((SELECT ppzZdrPoj.* FROM ppzZdrPoj INNER JOIN cisObdobi ON obdId = ppz_obdId AND ppzDtVypoctu < obdVypocetDo
  WHERE NOT EXISTS (SELECT * FROM ppzZdrPoj N WHERE N.ppz_obdId = obdId AND N.ppz_subId = ppzZdrPoj.ppz_subId AND N.ppzId > ppzZdrPoj.ppzId)) Hlaseno)";
    const QString differ = "SELECT dbo.acfGetObdText(ppz_obdId, 'RRRR/MM')+' '+subZkracNazev+' ('+subPojKod+')' AS overview FROM " + kMonth
        + " INNER JOIN " + outrun + R"( ON ppz_subId = subId AND ppz_obdId = @period
WHERE ABS(ISNULL(PocetZam, 0) - ISNULL(ppzPocPoj, 0)) + ABS(Zaklad - ISNULL(ppzVymZaklad, 0))
  + ABS(ISNULL(Pojistne, 0) - ISNULL(ppzPojistne, 0)) >= 0.01 ORDER BY subPojKod)";
    QStringList overviews;
    for (QueryRows month("SELECT DISTINCT ppz_obdId FROM " + outrun + " WHERE ppz_obdId BETWEEN @from AND @to ORDER BY ppz_obdId DESC",
             {{"from", from}, {"to", to}});
         month.Next();)
        for (QueryRows row(differ, {{"period", month["ppz_obdId"]}}); row.Next();) overviews.append(row.Text("overview"));
    return overviews;
}
