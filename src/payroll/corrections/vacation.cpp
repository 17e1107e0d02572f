// Corrections of vacation: entitlements, balances, and what was drawn.
#include "core/db.h"
#include "payroll/calc/formulas.h"
#include "payroll/corrections/adjustment.h"

namespace adjustments {

// The first quarter of 2021 left shortened vacation in the balances. `january`, `february` and `march`: drawn since the year began.
void Oprava_DovBez(Adjustment& adjustment)
{
    // Only while March 2021 is the last closed month: the last balance goes into kdaPracPom, the
    // current state, which must not yet have vacation of later months drawn from it.
    if (adjustment.LastClosed() != 202103) return;
    // @drawn holds running sums: 16, 8 and 0 hours drawn give 16, 24 and 24. A month's balance
    // loses what was drawn before that month, so February takes `january`. The shortening comes
    // from the row one month later, for March from kdaPracPom: 160 less 16 drawn and 8 shortened
    // leave 136. The last UPDATE reads these new balances and takes off the month's own vacation,
    // so 136 less 8 drawn in February leave 128.
    GetDB().Run(R"sql(
DECLARE @drawn TABLE (id int PRIMARY KEY, january float, february float, march float)
INSERT INTO @drawn SELECT J.vkd_kdaId, J.vkdDovBez, J.vkdDovBez+ISNULL(F.vkdDovBez,0), J.vkdDovBez+ISNULL(F.vkdDovBez,0)+ISNULL(M.vkdDovBez,0)
FROM vkdMzdList J LEFT JOIN vkdMzdList F ON F.vkd_kdaId=J.vkd_kdaId AND F.vkd_obdId=202102
    LEFT JOIN vkdMzdList M ON M.vkd_kdaId=J.vkd_kdaId AND M.vkd_obdId=202103
WHERE J.vkd_obdId=202101 AND J.vkdDovBez>0

UPDATE Z SET kdaDovBez=Z.kdaDovNezkr-january-ISNULL(N.kdaDovKracA,0)
FROM zkdaPracPom Z INNER JOIN @drawn ON id=Z.kdaId LEFT JOIN zkdaPracPom N ON N.kdaId=Z.kdaId AND N.kda_obdId=202103
WHERE Z.kda_obdId=202102 AND Z.kdaDovNezkr>0
UPDATE Z SET kdaDovBez=Z.kdaDovNezkr-february-ISNULL(N.kdaDovKracA,0)
FROM zkdaPracPom Z INNER JOIN @drawn ON id=Z.kdaId LEFT JOIN kdaPracPom N ON N.kdaId=Z.kdaId
WHERE Z.kda_obdId=202103 AND Z.kdaDovNezkr>0
UPDATE K SET kdaDovBez=kdaDovNezkr-march-ISNULL(kdaDovKracA,0) FROM kdaPracPom K INNER JOIN @drawn ON id=kdaId WHERE kdaDovNezkr>0

UPDATE V SET vkdDovNevyb=ISNULL(kdaDovBez,0)+ISNULL(kdaDovMin,0)+ISNULL(kdaDovDodat,0)+ISNULL(kdaDovDalsi,0)
    -ISNULL(vkdDovBez,0)-ISNULL(vkdDovMin,0)-ISNULL(vkdDovDodat,0)-ISNULL(vkdDovDalsi,0)
FROM vkdMzdList V INNER JOIN @drawn ON id=vkd_kdaId INNER JOIN zkdaPracPom ON kdaId=vkd_kdaId AND kda_obdId=vkd_obdId
WHERE vkd_obdId IN (202102,202103))sql");
    // Read again after the UPDATE, since the conversion to days is done in C++ and needs the new
    // vkdDovNevyb. The EXISTS repeats the condition of @drawn, so that other employments are not
    // recalculated.
    const ResultSet sheets =
        adjustment.Rows("SELECT vkdId, vkdDovNevyb, vkdPdSkut FROM vkdMzdList V WHERE vkd_obdId IN (202102,202103) AND "
                        "EXISTS (SELECT 1 FROM vkdMzdList J WHERE J.vkd_kdaId=V.vkd_kdaId AND J.vkd_obdId=202101 AND "
                        "J.vkdDovBez>0)");
    for (int row = 0; row < sheets.Rows(); ++row)
        GetDB().Run("UPDATE vkdMzdList SET vkdDovNevybPd=@days WHERE vkdId=@id",
            {{"days", payroll::PrepoctiNaDny(payroll::kQuarterDays, false, sheets.At(row, 1).ToDouble(), sheets.At(row, 2).ToDouble())},
                {"id", sheets.At(row, 0)}});
}

// What each employment has drawn since 2021, summed anew from the wage sheets.
void Oprava_Dovol(Adjustment& adjustment)
{
    const int last = adjustment.LastClosed();
    // When December 2020 is the last closed month, there is no sheet of 2021 to sum yet, and only
    // the current period is reopened.
    if (last == 202012) adjustment.Reopen();
    // 202100 lies between December 2020 and January 2021, so 202101 is the first month to go on.
    if (last <= 202100) return;
    // Totals are cleared for every employment first, otherwise those without vacation since 2021
    // would keep their old ones. They then become plain sums over the closed months, 8, 0 and 16
    // giving 24, so the run can be repeated. Recreation comes from payslip lines of code 3120, and
    // only in months that @drawn holds. A month with 0 of it leaves vkdRekVolnoBez untouched.
    GetDB().Run(R"sql(
UPDATE kdaPracPom SET kdaDovVybDodat=NULL, kdaDovVybDalsi=NULL, kdaDovVybMin=NULL, kdaDovVybMinPd=NULL, kdaDovVybBez=NULL, kdaRekVybVolno=NULL

DECLARE @drawn TABLE (employment int, period int, recreation float, PRIMARY KEY (employment, period))
INSERT INTO @drawn SELECT vkd_kdaId, vkd_obdId, ISNULL((SELECT SUM(vpaHod) FROM vpaVyplPaska WHERE vpa_obdId=vkd_obdId AND
    vpa_kdaId=vkd_kdaId AND vpa_mdkodId=3120),0)
FROM vkdMzdList INNER JOIN kdaPracPom ON kdaId=vkd_kdaId WHERE vkd_obdId BETWEEN 202101 AND @last AND
    ISNULL(vkdDovDodat,0)+ISNULL(vkdDovDalsi,0)+ISNULL(vkdDovMin,0)+ISNULL(vkdDovBez,0)+ISNULL(vkdRekVolnoNevyb,0)>0

UPDATE K SET kdaDovVybDodat=dodat, kdaDovVybDalsi=dalsi, kdaDovVybMin=mino, kdaDovVybMinPd=minoPd, kdaDovVybBez=bezna, kdaRekVybVolno=volno
FROM kdaPracPom K INNER JOIN (SELECT employment, SUM(ISNULL(vkdDovDodat,0)) AS dodat, SUM(ISNULL(vkdDovDalsi,0)) AS dalsi,
    SUM(ISNULL(vkdDovMin,0)) AS mino, SUM(ISNULL(vkdDovMinPd,0)) AS minoPd, SUM(ISNULL(vkdDovBez,0)) AS bezna, SUM(recreation) AS volno
    FROM @drawn INNER JOIN vkdMzdList ON vkd_kdaId=employment AND vkd_obdId=period GROUP BY employment) S ON employment=kdaId

UPDATE V SET vkdRekVolnoBez=recreation FROM vkdMzdList V INNER JOIN @drawn ON employment=vkd_kdaId AND period=vkd_obdId WHERE recreation>0)sql",
        {{"last", last}});
    adjustment.Reopen();
}

// The hours of January 2021 that count for the entitlement, worked and not.
void Oprava_PodklDovol(Adjustment&)
{
    // Unpaid hours of 3200 and 3201 and those in `injury` are added to one sum and taken from the
    // other, so they change sides without changing the total: 120 hours worked and 8 unpaid that
    // vkdHodNeplac includes give 128 worked and 0 missed. `maternity` only adds to the worked
    // hours, `away` only to the missed. An employment without such payslip lines has NULL from the
    // LEFT JOIN, which ISNULL turns into 0. Where both sums together are not above 0, the stored
    // values stay.
    GetDB().Run(R"sql(
DECLARE @hours TABLE (id int PRIMARY KEY, worked float, missed float)
INSERT INTO @hours SELECT vkd_kdaId, ISNULL(unpaid,0)+ISNULL(vkdHodOdprac,0)+ISNULL(vkdHodProstoj,0)-ISNULL(downtime,0)+ISNULL(vkdHodOstPl,0)
        +ISNULL(injury,0)+ISNULL(maternity,0)+ISNULL(vkdHodOCRbez,0)+ISNULL(vkdHodOPPbez,0),
    ISNULL(vkdHodNeplac,0)+ISNULL(vkdHodNPbez,0)+ISNULL(vkdHodNpNahrBez,0)-ISNULL(injury,0)-ISNULL(unpaid,0)+ISNULL(away,0)
FROM vkdMzdList INNER JOIN kdaPracPom ON kdaId=vkd_kdaId LEFT JOIN (SELECT vpa_kdaId,
        SUM(CASE WHEN vpa_mdkodId IN (3200,3201) THEN vpaHod ELSE 0 END) AS unpaid,
        SUM(CASE WHEN vpa_mdkodId=1140 THEN vpaHod ELSE 0 END) AS downtime,
        SUM(CASE WHEN vpa_mdkodId IN (3103,3104,6903,6904) THEN vpaHod ELSE 0 END) AS injury,
        SUM(CASE WHEN vpa_mdkodId=9121 THEN vpaHod ELSE 0 END) AS maternity,
        SUM(CASE WHEN vpa_mdkodId IN (9110,9111,9122,9141,9148) THEN vpaHod ELSE 0 END) AS away
    FROM vpaVyplPaska WHERE vpa_obdId=202101 AND vpa_mdkodId IN (3200,3201,1140,3103,3104,6903,6904,9121,9110,9111,9122,9141,9148)
    GROUP BY vpa_kdaId HAVING SUM(vpaHod)>0) L ON vpa_kdaId=vkd_kdaId
WHERE vkd_obdId=202101
DELETE FROM @hours WHERE worked+missed<=0

UPDATE V SET vkdDovHodOdpr=worked, vkdDovHodCast=missed FROM vkdMzdList V INNER JOIN @hours ON id=vkd_kdaId WHERE vkd_obdId=202101
UPDATE K SET kdaDovOdprD=worked, kdaDovNezD=missed FROM kdaPracPom K INNER JOIN @hours ON id=kdaId)sql");
}

// One more day for every five years with the company.
void KALINDO_DovDalsi(Adjustment& adjustment)
{
    using namespace payroll;
    const int period = int(GetDB().Value("SELECT MAX(obdId) FROM cisObdobi WHERE obdAktualni=1").ToInt());
    // The list of kinds is joined for its number cisNumKod, which the loop below compares with 1;
    // an employment whose kind is not in list 140 drops out.
    const ResultSet rows = adjustment.Rows("SELECT kdaId, kda_kdoId, kdaDatVZPV, kdaDatKonPV, cisNumKod, kdaDovNezkr, kdaDovNezkrDalsi "
                                           "FROM kdaPracPom INNER JOIN cisCisel ON cisId=kdaPPVDruh_cisId AND cis_tcId=140");
    // Ended employments are loaded too, because the years are worked out from all that the person
    // has here.
    std::vector<Employment> all;
    for (int row = 0; row < rows.Rows(); ++row) {
        Employment& employment = all.emplace_back();
        employment.kdaId = int(rows.At(row, 0).ToInt());
        employment.kda_kdoId = int(rows.At(row, 1).ToInt());
        employment.kdaDatVZPV = rows.At(row, 2).ToDate();
        employment.kdaDatKonPV = rows.At(row, 3).ToDate();
        employment.CisPPVDruh = int(rows.At(row, 4).ToInt());
        employment.kdaDovNezkr = rows.At(row, 5).ToDouble();
        employment.kdaDovNezkrDalsi = rows.At(row, 6).ToDouble();
    }
    const Table<Employment, &Employment::kda_kdoId> employments(std::move(all));
    for (const Employment& employment : employments.All()) {
        // An employment that ends in the current month does not go on: its period must be later
        // than the current one.
        const bool goesOn = !employment.kdaDatKonPV.isValid() || PeriodOf(employment.kdaDatKonPV) > period;
        // Additional vacation that is already there is kept, whoever set it, so a second run does
        // not raise it. Without a basic entitlement nothing is added.
        if (!goesOn || employment.CisPPVDruh != 1 || employment.kdaDovNezkr <= 0 || employment.kdaDovNezkrDalsi != 0) continue;
        // Gets this employment together with the others of the same kda_kdoId, so that earlier
        // ones can count.
        const int step = VypocetLetZamestnani(period, employment, employments.Of(employment.kda_kdoId)).step;
        // With no full step the column keeps its value instead of being written.
        if (step > 0)
            GetDB().Run("UPDATE kdaPracPom SET kdaDovNezkrDalsi=@step WHERE kdaId=@id", {{"step", step}, {"id", employment.kdaId}});
    }
}

}
