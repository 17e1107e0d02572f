// Corrections of wage sheets and payslips: averages, insurance bases, days worked.
#include "core/db.h"
#include "payroll/calc/rounding.h"
#include "payroll/corrections/adjustment.h"

namespace adjustments {

using payroll::ZaokrouhliNa;

// Shares in the profit of the last quarter of 2020 belong to four quarters alike.
void Oprava_PrumerPPU(Adjustment& adjustment)
{
    // Payslip lines are summed by employment, so the share is divided once even if it was paid in
    // several months.
    const ResultSet rows =
        adjustment.Rows("SELECT kdaId, kdaHodQ, share FROM kdaPracPom INNER JOIN (SELECT vpa_kdaId, SUM(vpaPen) AS share FROM vpaVyplPaska "
                        "WHERE vpa_mdkodId=4700 AND vpa_obdId BETWEEN 202010 AND 202012 AND vpaPen<>0 GROUP BY vpa_kdaId) S ON "
                        "vpa_kdaId=kdaId");
    for (int row = 0; row < rows.Rows(); ++row) {
        const double hours = rows.At(row, 1).ToDouble(), share = ZaokrouhliNa(-2, rows.At(row, 2).ToDouble());
        // Cut to whole units so that three quarters are round and the fourth takes the rest: 10001
        // gives three times 2500 and 2501 for the last, and the sum stays exact.
        const double quarter = std::trunc(share / 4);
        // The last quarter enters the average directly, as an amount for each hour: 2501 over 100
        // hours adds 25.01. Zero hours would divide by zero.
        const double perHour = hours == 0 ? 0 : ZaokrouhliNa(-2, (share - 3 * quarter) / hours); // who had no hours keeps his average
        // The amounts are added to what is stored, so a second run on the same data would count
        // the share twice.
        GetDB().Run("UPDATE kdaPracPom SET kdaPenQ1=ISNULL(kdaPenQ1,0)+@quarter, kdaPenQ2=ISNULL(kdaPenQ2,0)+@quarter, "
                    "kdaPenQ3=ISNULL(kdaPenQ3,0)+@quarter, kdaPrumerPPU=ISNULL(kdaPrumerPPU,0)+@perHour WHERE kdaId=@id",
            {{"quarter", quarter}, {"perHour", perHour}, {"id", rows.At(row, 0)}});
    }
}

// Income above the maximum of the social insurance base, missing in what is insured.
void UPR_091014(Adjustment& adjustment)
{
    // The base is the part up to the maximum plus the part above it: 50000 + 10000 = 60000, and
    // with 55000 in vkdPrijSoz and 0 in vkdPripSoz 5000 are missing. ROUND keeps tiny remainders
    // of float sums from counting as a difference. After the missing part is added, the second
    // DELETE leaves only sheets whose vkdPenSoz exceeds the base, so this column is only ever
    // lowered: 62000 becomes 60000, while 58000 stays. The averages then follow the same sheets.
    GetDB().Run(R"sql(
DECLARE @sheets TABLE (id int PRIMARY KEY, missing float, insured float)
INSERT INTO @sheets SELECT vkdId, ROUND(base-ISNULL(vkdPripSoz,0)-ISNULL(vkdPrijSoz,0),2), base
FROM vkdMzdList INNER JOIN (SELECT vkdId AS id, ISNULL(vkdZaklSozNadMax,0)+ISNULL(vkdZaklSoz,0) AS base FROM vkdMzdList) B ON id=vkdId
WHERE vkd_obdId>=200801 AND ISNULL(vkdZaklSozNadMax,0)+ISNULL(vkdZaklVzpNadMax,0)>0
DELETE FROM @sheets WHERE missing=0

UPDATE V SET vkdPripSoz=ISNULL(vkdPripSoz,0)+missing, vkdPripVzp=ISNULL(vkdPripVzp,0)+missing FROM vkdMzdList V INNER JOIN @sheets ON id=vkdId
DELETE S FROM @sheets S INNER JOIN vkdMzdList ON vkdId=id WHERE insured>=ISNULL(vkdPenSoz,0)
UPDATE V SET vkdPenSoz=insured FROM vkdMzdList V INNER JOIN @sheets ON id=vkdId
UPDATE B SET vkpPenSoz=insured
FROM vkpPodklPrum B INNER JOIN vkdMzdList ON vkd_kdaId=vkp_kdaId AND vkd_obdId=vkp_obdId INNER JOIN @sheets ON id=vkdId)sql");
    adjustment.Reopen();
}

// Makes vkdPenSoz, and vkpPenSoz of the same month, equal to the sum of vkdPrijSoz and vkdPripSoz
// on sheets above a maximum, whether that raises or lowers it. UPR_091014 changes vkdPripSoz, so
// if both are pending, this one has to come later to take over the new sum.
void UPR_091216(Adjustment&)
{
    GetDB().Run(R"sql(
DECLARE @sheets TABLE (id int PRIMARY KEY, insured float)
INSERT INTO @sheets SELECT vkdId, ISNULL(vkdPrijSoz,0)+ISNULL(vkdPripSoz,0) FROM vkdMzdList
WHERE vkd_obdId>=200801 AND ISNULL(vkdZaklSozNadMax,0)+ISNULL(vkdZaklVzpNadMax,0)>0 AND
    ROUND(ISNULL(vkdPrijSoz,0)+ISNULL(vkdPripSoz,0)-ISNULL(vkdPenSoz,0),2)<>0

UPDATE V SET vkdPenSoz=insured FROM vkdMzdList V INNER JOIN @sheets ON id=vkdId
UPDATE B SET vkpPenSoz=insured
FROM vkpPodklPrum B INNER JOIN vkdMzdList ON vkd_kdaId=vkp_kdaId AND vkd_obdId=vkp_obdId INNER JOIN @sheets ON id=vkdId)sql");
}

// --- DoplnDnyDoVPA: days worked in December 2017, entered but missing on the payslips ------------------------------------

namespace {

// `sheets`: those whose employments had days entered, with the sum of these days.
constexpr char kEnteredDays[] = R"sql(
CREATE TABLE #sheets (id int PRIMARY KEY, employment int, entered float)
INSERT INTO #sheets SELECT vkdId, vkd_kdaId, days FROM vkdMzdList INNER JOIN pkbPracRozvrh ON pkb_pkaId=vkdTPK_pkaId AND pkb_obdId=vkd_obdId
    INNER JOIN (SELECT mda_kdaId, SUM(CONVERT(int, days)) AS days FROM (SELECT mda_kdaId, SUM(ISNULL(mdaDny,0)) AS days FROM zmdaMesData
        WHERE mda_obdId=201712 AND mda_mdkodId BETWEEN 1000 AND 1099 GROUP BY mda_kdaId, mda_hsId, mda_saaId, mdaZakazka, mda_mdkodId) E
        GROUP BY mda_kdaId) D ON mda_kdaId=vkd_kdaId
WHERE vkd_obdId=201712 AND vkdOdKd>0

INSERT INTO vpaVyplPaska (vpa_kdaId, vpa_kdoId, vpa_obdId, vpaDruhPomeru, vpa_hsId, vpa_saaId, vpaZakazka, vpa_mdkodId, vpaDny, vpaSpocit, vpaZadano)
SELECT vkd_kdaId, vkd_kdoId, 201712, vkdPPVDruh, mda_hsId, mda_saaId, mdaZakazka, mda_mdkodId, CONVERT(int, SUM(ISNULL(mdaDny,0))), 0, 1
FROM #sheets INNER JOIN vkdMzdList ON vkdId=id INNER JOIN zmdaMesData ON mda_kdaId=employment AND mda_obdId=201712 AND mda_mdkodId BETWEEN 1000 AND 1099
GROUP BY vkd_kdaId, vkd_kdoId, vkdPPVDruh, mda_hsId, mda_saaId, mdaZakazka, mda_mdkodId

UPDATE V SET vkdPdOdprac=days FROM vkdMzdList V INNER JOIN (SELECT id, entered+ISNULL((SELECT SUM(vpaDny) FROM vpaVyplPaska
    WHERE vpa_obdId=201712 AND vpa_kdaId=employment AND vpa_mdkodId BETWEEN 1000 AND 1099 AND ISNULL(vpaZadano,0)=0),0) AS days FROM #sheets) S ON id=vkdId
WHERE ISNULL(vkdPdOdprac,0)<>days
)sql";

// Lines of days without work (9000) lose what was worked; the first one of an employment counts.
constexpr char kDaysWithoutWork[] = R"sql(
UPDATE L SET vpaNote=CASE WHEN ISNULL(vpaNote,'')='' THEN CONVERT(varchar(20), vpaDny) ELSE vpaNote END,
    vpaHodFond=CASE WHEN vpaDny<entered THEN vpaHodFond ELSE vkdPdSkut*(vpaDny-entered) END,
    vpaDny=CASE WHEN vpaDny<entered THEN 0 ELSE vpaDny-entered END
FROM vpaVyplPaska L INNER JOIN #sheets ON employment=vpa_kdaId INNER JOIN vkdMzdList ON vkdId=id
WHERE entered>0 AND vpaId=(SELECT MIN(vpaId) FROM vpaVyplPaska WHERE vpa_obdId=201712 AND vpa_kdaId=employment AND vpa_mdkodId=9000)

DELETE FROM vpaVyplPaska WHERE vpa_obdId=201712 AND vpa_mdkodId IN (9010,9600,9610) AND vpa_kdaId IN (SELECT employment FROM #sheets)
)sql";

// By employment, cost centre and profession: days and hours below the statutory ones.
constexpr char kCounted[] = R"sql(
SELECT vkd_kdaId, vkd_kdoId, vkdPPVDruh, vpa_hsId, vpa_saaId, ISNULL(MAX(pkbPocPd),0)+ISNULL(MAX(pkbPocSv),0),
    SUM(CASE WHEN vpa_mdkodId<>3220 THEN ISNULL(vpaDny,0) ELSE 0 END),
    SUM(CASE WHEN vpa_mdkodId=3220 THEN ISNULL(vpaHod,0) ELSE 0 END
        +CASE WHEN vkdPdZakon>vkdPdSkut AND vpa_mdkodId<9000 THEN ISNULL(vpaDny,0)*(vkdPdZakon-vkdPdSkut) ELSE 0 END)
FROM #sheets INNER JOIN vkdMzdList ON vkdId=id INNER JOIN pkbPracRozvrh ON pkb_pkaId=vkdTPK_pkaId AND pkb_obdId=201712
    INNER JOIN vpaVyplPaska ON vpa_kdaId=employment AND vpa_obdId=201712
WHERE (vpaDny<>0 OR vpaHod<>0) AND (vpa_mdkodId BETWEEN 1000 AND 1099 OR vpa_mdkodId BETWEEN 3000 AND 3299 OR vpa_mdkodId BETWEEN 6900 AND 6919
    OR vpa_mdkodId BETWEEN 9000 AND 9099)
GROUP BY vkd_kdaId, vkd_kdoId, vkdPPVDruh, vpa_hsId, vpa_saaId ORDER BY vkd_kdaId, vpa_hsId, vpa_saaId)sql";

// Relies on the order of the first five columns of kCounted. `column` goes into the text of the
// statement, so it must be a literal from the code, while the value is bound. vpaSpocit is 1 here
// and 0 on the entered lines.
void AppendPayslipLineFromSheet(const ResultSet& counted, int row, int code, const char* column, double value)
{
    GetDB().Run(
        QStringLiteral("INSERT INTO vpaVyplPaska (vpa_kdaId, vpa_kdoId, vpa_obdId, vpaDruhPomeru, vpa_hsId, vpa_saaId, vpa_mdkodId, "
                       "vpaSpocit, %1) VALUES (@employment, @person, 201712, @kind, @centre, @profession, @code, 1, @value)")
            .arg(QLatin1StringView(column)),
        {{"employment", counted.At(row, 0)}, {"person", counted.At(row, 1)}, {"kind", counted.At(row, 2)}, {"centre", counted.At(row, 3)},
            {"profession", counted.At(row, 4)}, {"code", code}, {"value", value}});
}

// Takes the parameter valid on some day of December; if several are, the one that began last wins.
double DailyHoursOfDecember()
{
    return GetDB()
        .Value("SELECT TOP 1 parValNum FROM mzdParams WHERE par_tpId=17 AND parPlatiOd<='2017-12-31' AND "
               "parPlatiDo>='2017-12-01' ORDER BY parPlatiOd DESC")
        .ToDouble();
}

}

// Goes from the entered days to the sheets, the averages, the lines without work and at last the
// new lines. #sheets links the first steps and exists only on its database connection, so they
// must all use the same one.
void DoplnDnyDoVPA(Adjustment& adjustment)
{
    constexpr double kDaysOfDecember = 31;
    // The lines that kEnteredDays inserts carry vpaZadano=1, so after one successful run this test
    // stops the next.
    const bool isNeeded =
        GetDB()
            .Value("SELECT CASE WHEN EXISTS (SELECT 1 FROM zmdaMesData WHERE mda_obdId=201712 AND mda_mdkodId BETWEEN 1000 AND 1099) AND "
                   "NOT EXISTS (SELECT 1 FROM vpaVyplPaska WHERE vpa_obdId=201712 AND vpa_mdkodId BETWEEN 1000 AND 1099 AND "
                   "vpaZadano=1) THEN 1 ELSE 0 END")
            .ToBool();
    if (!isNeeded) return;
    // In state 1 the month's averages are taken from avkpPodklPrum, otherwise from vkpPodklPrum.
    const bool isCalculated = GetDB().Exists("cisObdobi WHERE obdId=201712 AND obdStav=1");

    // Days are cut to whole numbers in each group before they are summed, so the total matches the
    // inserted lines: two groups of 1.5 days give 1 + 1 = 2. The sheet's own total adds only lines
    // not marked as entered, or the new ones would count twice.
    GetDB().Run(kEnteredDays);
    GetDB().Run(QStringLiteral("UPDATE B SET vkpPdOdprac=vkdPdOdprac FROM %1 B INNER JOIN #sheets ON employment=vkp_kdaId INNER JOIN "
                               "vkdMzdList ON vkdId=id WHERE vkp_obdId=201712")
                    .arg(isCalculated ? QStringLiteral("avkpPodklPrum") : QStringLiteral("vkpPodklPrum")));
    // Needs the entered days from #sheets and must precede kCounted, which also sums 9000 lines;
    // the same days would otherwise count both as worked and as not worked. With 5 entered, 20
    // days become 15 and, at 8 hours, 120 hours. Old lines of 9010, 9600 and 9610 go, as the loop
    // below writes new ones.
    GetDB().Run(kDaysWithoutWork);
    // Read in full before the loop inserts lines, so the new ones cannot enter these sums.
    const ResultSet counted = adjustment.Rows(kCounted);
    GetDB().Run("DROP TABLE #sheets");

    const double dailyHours = DailyHoursOfDecember();
    AdjustmentProgress progress(adjustment, counted.Rows());
    // Step() stands in the loop header so that rows left by `continue` move the progress on too.
    for (int row = 0; row < counted.Rows(); ++row, progress.Step()) {
        // The month's fund is working days plus holidays times daily hours: 21 days of 8 hours
        // make 168.
        const double fund = counted.At(row, 5).ToDouble() * dailyHours, days = counted.At(row, 6).ToDouble(),
                     hours = counted.At(row, 7).ToDouble();
        // Written before the test of days, so that missing hours without any days still get their
        // line.
        if (hours > 0) AppendPayslipLineFromSheet(counted, row, 9010, "vpaHod", hours);
        if (days <= 0) continue;
        // Stops a division by zero. The error undoes the whole correction in RunClaimed, and as
        // its entry has tellsWhy set, the user reads this text.
        if (hours > 0 && fund == 0) throw Error(QStringLiteral("Prosinec 2017 nemá fond pracovní doby (parametr 17 a pracovní kalendář)."));
        const double count = ZaokrouhliNa(-4, days / kDaysOfDecember), missing = hours > 0 ? ZaokrouhliNa(-4, hours / fund) : 0;
        AppendPayslipLineFromSheet(counted, row, 9600, "vpaPocet", count);
        AppendPayslipLineFromSheet(counted, row, 9610, "vpaPocet", ZaokrouhliNa(-4, count - missing));
    }
}

}
