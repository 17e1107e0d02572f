// Corrections of sickness: its rows of past months, the documents that go on, and the days left out of averages.
#include "core/db.h"
#include "payroll/calc/averages.h"
#include "payroll/corrections/adjustment.h"

namespace adjustments {

// Days worked in part count into the averages of sickness benefits: `days` of them in each month.
void Oprava_VKD_VKP(Adjustment& adjustment)
{
    // Months are numbers made of year times 100 plus month, so comparing them compares time:
    // 202012 lies before 202101.
    const int last = adjustment.LastClosed();
    // 202000 is no month: 201912 leaves here and 202001 goes on, which is also where the SELECT
    // below begins.
    if (last <= 202000) return;
    // GROUP BY leaves one row for an employment and month, as the primary key demands. The DELETE
    // drops pairs without a wage sheet and those that already hold the right count, so a second
    // run finds nothing to correct there. The first UPDATE moves only the difference: with 30
    // counted days, 0 in vkdKdNPhod and days=1 the sheet gets 29 counted and one more left out;
    // with 2 stored and days=1 a day moves back. SQL reads the old vkdKdNPhod in all three
    // assignments. The averages copy the sheet, so they must come second.
    GetDB().Run(R"sql(
DECLARE @partial TABLE (employment int, period int, days int, PRIMARY KEY (employment, period))
INSERT INTO @partial SELECT vpn_kdaId, vpn_obdId, SUM(CASE WHEN vpnHod1Den>0 AND vpnZV=4 THEN 1 ELSE 0 END
    +CASE WHEN vpnCSSZDatumOd=vpnNemocenOd AND vpn_mdkodId NOT BETWEEN 6900 AND 6909 AND vpnCSSZHod1Den>0 AND vpnCSSZPd1Den>vpnCSSZHod1Den
        THEN 1 ELSE 0 END
    +CASE WHEN vpnCSSZDatumDo=vpnNemocDo AND vpnCSSZHodPoslDen>0 AND vpnCSSZPDPoslDen>vpnCSSZHodPoslDen THEN 1 ELSE 0 END)
FROM vpnDavkyNP WHERE (vpnCSSZHod1Den>0 OR vpnCSSZHodPoslDen>0) AND vpn_obdId BETWEEN 202001 AND @last GROUP BY vpn_kdaId, vpn_obdId
DELETE P FROM @partial P LEFT JOIN vkdMzdList ON vkd_kdaId=employment AND vkd_obdId=period WHERE vkdId IS NULL OR ISNULL(vkdKdNPhod,0)=days

UPDATE V SET vkdKdProPrum=vkdKdProPrum+ISNULL(vkdKdNPhod,0)-days, vkdKdVylouc=ISNULL(vkdKdVylouc,0)-ISNULL(vkdKdNPhod,0)+days, vkdKdNPhod=days
FROM vkdMzdList V INNER JOIN @partial ON employment=vkd_kdaId AND period=vkd_obdId WHERE vkdKdProPrum>=days
UPDATE B SET vkpKdProPrum=vkdKdProPrum, vkpKdVylouc=vkdKdVylouc
FROM vkpPodklPrum B INNER JOIN @partial ON employment=vkp_kdaId AND period=vkp_obdId
    INNER JOIN vkdMzdList ON vkd_kdaId=vkp_kdaId AND vkd_obdId=vkp_obdId)sql",
        {{"last", last}});
    // Runs even if the UPDATEs met no row, since nothing here looks at how many were changed.
    adjustment.Reopen();
}

// The first day of a care benefit, worked in part, is left out of the averages.
void UPR_090702(Adjustment& adjustment)
{
    const int last = adjustment.LastClosed();
    // January 2009 itself passes, and it is the first month that the SELECT reads.
    if (last < 200901) return;
    // COUNT(*) takes one day for each row of a care benefit with hours on its first day. Unlike
    // Oprava_VKD_VKP, this adds to what the columns hold instead of replacing it, so it may run
    // only once on the same data: one such row turns 30 counted days into 29, and a second run
    // would make them 28. The averages are reduced by the same days rather than copied from the
    // sheet, so an average that differs from its sheet keeps that difference.
    GetDB().Run(R"sql(
DECLARE @partial TABLE (employment int, period int, days int, PRIMARY KEY (employment, period))
INSERT INTO @partial SELECT vpn_kdaId, vpn_obdId, COUNT(*) FROM vpnDavkyNP
WHERE vpn_mdkodId BETWEEN 6910 AND 6919 AND vpnHod1Den>0 AND vpn_obdId BETWEEN 200901 AND @last GROUP BY vpn_kdaId, vpn_obdId

UPDATE V SET vkdKdNPhod=ISNULL(vkdKdNPhod,0)+days, vkdKdProPrum=ISNULL(vkdKdProPrum,0)-days, vkdKdVylouc=ISNULL(vkdKdVylouc,0)+days
FROM vkdMzdList V INNER JOIN @partial ON employment=vkd_kdaId AND period=vkd_obdId
UPDATE B SET vkpKdProPrum=ISNULL(vkpKdProPrum,0)-days, vkpKdVylouc=ISNULL(vkpKdVylouc,0)+days
FROM vkpPodklPrum B INNER JOIN @partial ON employment=vkp_kdaId AND period=vkp_obdId)sql",
        {{"last", last}});
    adjustment.Reopen();
}

namespace {
// What a document that goes on has used up: as its rows of the last closed month say. `columns` are set from those of the same names.
void CarryToDocuments(int last, const char* columns)
{
    // Grouping by employment and document gives the UPDATE one source row for each document; if
    // the month holds several rows of it, the highest counts win. Documents without a row in that
    // month keep what they have. Column names cannot be bound as SQL parameters, so `columns` goes
    // into the text of the statement and must be a literal from the code.
    GetDB().Run(QStringLiteral("UPDATE D SET %1 FROM mdNemDav D INNER JOIN (SELECT vpn_kdaId, vpnCisDokl, MAX(vpnKdProplac) AS proplac, "
                               "MAX(vpnKdRok) AS rok, MAX(vpnKdCelk) AS celk FROM vpnDavkyNP WHERE vpn_obdId=@last AND vpn_mdkodId BETWEEN "
                               "6900 AND 6999 AND vpnNemocenOd IS NOT NULL GROUP BY vpn_kdaId, vpnCisDokl) S ON vpn_kdaId=mdn_kdaId AND "
                               "vpnCisDokl=mdnCisDok WHERE mdn_mdkodId BETWEEN 6900 AND 6999")
                    .arg(QLatin1StringView(columns)),
        {{"last", last}});
}
}

// Paid days, counted from each sickness's beginning.
void Oprav_VPN_MDN(Adjustment& adjustment)
{
    const int last = adjustment.LastClosed();
    if (last < 200901) return;
    // The window adds up vpnKdBez within one document: rows of 17, 28 and 10 days get 17, 45 and
    // 55. vpnId ends the sort order so that rows of the same start and month have a fixed
    // sequence, and ROWS gives each its own sum. The sums wait in @days because SQL Server allows
    // window functions only in SELECT and ORDER BY. Rows of 6980 are not summed; they take
    // vpnKdRok, and only where vpnKdProplac is empty or zero.
    GetDB().Run(R"sql(
DECLARE @days TABLE (id int PRIMARY KEY, days int)
INSERT INTO @days SELECT vpnId, SUM(ISNULL(vpnKdBez,0)) OVER (PARTITION BY vpn_kdaId, vpnCisDokl ORDER BY vpnNemocenOd, vpn_obdId, vpnId
    ROWS UNBOUNDED PRECEDING)
FROM vpnDavkyNP WHERE vpn_mdkodId BETWEEN 6900 AND 6969 AND vpn_mdkodId<>6910 AND vpnNemocenOd IS NOT NULL AND vpn_obdId BETWEEN 200901 AND @last

UPDATE B SET vpnKdProplac=days, vpnKdRok=days, vpnKdCelk=days FROM vpnDavkyNP B INNER JOIN @days ON id=vpnId
UPDATE vpnDavkyNP SET vpnKdProplac=vpnKdRok
WHERE vpn_mdkodId=6980 AND ISNULL(vpnKdProplac,0)=0 AND vpnNemocenOd IS NOT NULL AND vpn_obdId BETWEEN 200901 AND @last)sql",
        {{"last", last}});
    // Must follow the UPDATEs above, because it reads the counts that they have just written.
    CarryToDocuments(last, "mdnKdProplac=proplac, mdnKdRok=rok, mdnKdCelk=celk");
}

// From January 2018 on, the paid days equal the total count in vpnKdCelk, in the rows first and
// then in the documents. Oprav_VPN_MDN writes vpnKdCelk for part of these rows, so if both are
// pending, this one has to come later to copy the new totals.
void Oprav_VPN_MDN_2018(Adjustment& adjustment)
{
    const int last = adjustment.LastClosed();
    if (last < 201801) return;
    GetDB().Run(
        "UPDATE vpnDavkyNP SET vpnKdProplac=vpnKdCelk WHERE vpn_mdkodId BETWEEN 6900 AND 6999 AND vpn_mdkodId NOT IN (6910,6970) AND "
        "vpnNemocenOd IS NOT NULL AND vpn_obdId BETWEEN 201801 AND @last",
        {{"last", last}});
    // Only the paid days are carried, as the other two counts were not changed here.
    CarryToDocuments(last, "mdnKdProplac=proplac");
}

// The first quarter of 2026 lacks the funds of hours. January's holiday is one of the hours unless it was worked.
void VPN_HodFond(Adjustment&)
{
    // The inner CASE takes the number before the first hyphen in vpnPraceVeDnech; 1 means that the
    // holiday was worked. An empty text gives NULL, which is not equal to 1, so the next condition
    // decides. A text that is not empty must contain a hyphen, or SUBSTRING gets a negative length
    // and the statement fails. A sickness that ends on January 1 gets no holiday hours. The second
    // UPDATE needs the new vpnHodSV, hence the order: 40 hours less 4 worked and 8 of the holiday
    // leave 28, and a negative rest becomes 0.
    GetDB().Run(R"sql(
UPDATE B SET vpnHodSV=CASE WHEN vpn_obdId<>202601 THEN 0
    WHEN CASE WHEN vpnPraceVeDnech<>'' THEN CONVERT(decimal, SUBSTRING(vpnPraceVeDnech, 1, CHARINDEX('-', vpnPraceVeDnech)-1)) END=1 THEN 0
    WHEN vpnHodNPBez>0 AND vpnNemocenDo>'2026-01-01' THEN ISNULL(vkdPdSkut,0) ELSE 0 END, vpnHodFond=vpnHodNPBez
FROM vpnDavkyNP B INNER JOIN vkdMzdList ON vkd_kdaId=vpn_kdaId AND vkd_obdId=vpn_obdId
WHERE vpn_obdId BETWEEN 202601 AND 202603 AND vpn_mdkodId NOT IN (6908,6909,6970,6980)

UPDATE B SET vpnHodFondZPS=CASE WHEN rest>0 THEN rest ELSE 0 END
FROM vpnDavkyNP B INNER JOIN (SELECT vpnId AS id, ISNULL(vpnHodNPBez,0)-ISNULL(vpnHodNepl,0)-ISNULL(vpnHodOdprac,0)-ISNULL(vpnHodSV,0) AS rest
    FROM vpnDavkyNP INNER JOIN vkdMzdList ON vkd_kdaId=vpn_kdaId AND vkd_obdId=vpn_obdId) R ON id=vpnId
WHERE vpn_obdId BETWEEN 202601 AND 202603 AND vpn_mdkodId NOT IN (6908,6909,6970,6980)

UPDATE cisObdobi SET obdVypocetDo=obdVypocetOd WHERE obdId>202603 AND obdVypocetOd IS NOT NULL)sql");
}

// Sicknesses of January 2010 know only where their decisive period begins.
void UPR_100302(Adjustment& adjustment)
{
    // The limit is compared with `>`, so five counted days are the least that suffice. The SQL
    // texts below spell 201001 out and must change together with kMonth.
    constexpr int kMonth = 201001, kDaysForDecisiveMonth = 4;
    // Only rows with a first month and no last one are taken. Each of them leaves the loop with
    // both months or without the first, so a second run does not find it again. The LEFT JOIN
    // keeps sicknesses without a wage sheet; their dates and amounts are then null.
    const ResultSet rows =
        adjustment.Rows("SELECT vpnId, vpn_kdaId, vpnCSSZRoOdVkp_obdId, ISNULL(vkdDatVznikPoj,vkdDatVZPV), vkdDatKonPV, vkdKdProPrum, "
                        "ISNULL(vkdZaklSOZ,0)+ISNULL(vkdZaklSOZnadMax,0) FROM vpnDavkyNP LEFT JOIN vkdMzdList ON vkd_kdaId=vpn_kdaId AND "
                        "vkd_obdId=vpn_obdId WHERE vpn_obdId=201001 AND vpnCSSZRoOdVkp_obdId>0 AND vpnCSSZRoDoVkp_obdId IS NULL");
    for (int row = 0; row < rows.Rows(); ++row) {
        const Variant id = rows.At(row, 0);
        // RozhodneObdobiND gets the stored months of the employment, with no limit on the period
        // here.
        const ResultSet months = adjustment.Rows(
            "SELECT vkp_obdId, vkpKdProPrum, vkpPenSOZ, vkpKlNe FROM vkpPodklPrum WHERE vkp_kdaId=@id", {{"id", rows.At(row, 1)}});
        std::vector<payroll::AverageBase> bases(size_t(months.Rows()));
        for (int month = 0; month < months.Rows(); ++month) {
            payroll::AverageBase& base = bases[size_t(month)];
            base.vkp_obdId = int(months.At(month, 0).ToInt());
            base.vkpKdProPrum = int(months.At(month, 1).ToInt());
            base.vkpPenSOZ = months.At(month, 2).ToDouble();
            base.vkpKlNe = months.At(month, 3).ToBool();
        }
        // A `from` of 0 or less means that no decisive period was found; both tests below rely on
        // it.
        payroll::DecisivePeriod period = payroll::RozhodneObdobiND(bases, kMonth);
        // Without an earlier period January itself serves, if it has enough counted days and a
        // base: 5 days give 201001 to 201001, 4 days give none.
        if (period.from <= 0 && rows.At(row, 5).ToInt() > kDaysForDecisiveMonth && rows.At(row, 6).ToDouble() > 0)
            period = {kMonth, kMonth};

        // Keeps the former first month in the note of the payslip line. It stands before the
        // `continue` below, so that sicknesses left without a period have it noted too.
        GetDB().Run(
            "UPDATE vpaVyplPaska SET vpaNote=@old WHERE vpa_obdId=201001 AND vpa_vpnId=@id", {{"old", rows.At(row, 2)}, {"id", id}});
        if (period.from <= 0) {
            GetDB().Run("UPDATE vpnDavkyNP SET vpnCSSZRoOdVkp_obdId=NULL WHERE vpnId=@id", {{"id", id}});
            continue;
        }
        const QDate start = rows.At(row, 3).ToDate(), end = rows.At(row, 4).ToDate();
        // 201001 splits into 2010 and 1. The last day is the first of the following month less one
        // day, here 2010-01-31, so month lengths need no table.
        QDate from(period.from / 100, period.from % 100, 1), to = QDate(period.to / 100, period.to % 100, 1).addMonths(1).addDays(-1);
        // Insurance that began on January 12 moves `from` to that day. A missing date is invalid
        // and leaves the limit as it is. Only the dates are narrowed; the months are stored as
        // found.
        if (start.isValid()) from = std::max(from, start);
        if (end.isValid()) to = std::min(to, end);
        GetDB().Run("UPDATE vpnDavkyNP SET vpnCSSZRoOdVkp_obdId=@first, vpnCSSZRoDoVkp_obdId=@last, vpnCSSZRODatumOd=@from, "
                    "vpnCSSZRODatumDo=@to WHERE vpnId=@id",
            {{"first", period.from}, {"last", period.to}, {"from", from}, {"to", to}, {"id", id}});
    }
}

// Sicknesses of January 2010 without a line on the payslip; their days come off those without work (9000), whose first line counts.
void UPR_100210(Adjustment&)
{
    // @missing is filled first, because after the INSERT the sicknesses have lines and could no
    // longer be told apart. Hours are those of the first day plus whole days times daily hours: 4
    // + 5 * 8 = 44. The last UPDATE sums the days by employment, since UPDATE FROM would apply
    // just one of several matches to a line. Its right sides see the old vpaDny: 20 days less 5
    // leave the note '20', 15 days and, at 8 hours, 120 hours. Without a 9000 line MIN is NULL and
    // nothing is taken off.
    GetDB().Run(R"sql(
DECLARE @missing TABLE (id int PRIMARY KEY)
INSERT INTO @missing SELECT vpnId FROM vpnDavkyNP WHERE vpn_obdId=201001 AND vpnNemocenOd IS NOT NULL AND
    NOT EXISTS (SELECT 1 FROM vpaVyplPaska WHERE vpa_obdId=201001 AND vpa_vpnId=vpnId)

INSERT INTO vpaVyplPaska (vpa_kdaId, vpa_kdoId, vpa_obdId, vpa_hsId, vpa_saaId, vpaDruhPomeru, vpa_mdkodId, vpaDny, vpaDnyKd, vpaOd, vpaDo,
    vpaHodFond, vpa_vpnId, vpaNote)
SELECT vpn_kdaId, vkd_kdoId, 201001, vkdHs_hsId, vkd_saaId, vkdPPVDruh, vpn_mdkodId,
    CASE WHEN vpn_mdkodId NOT BETWEEN 6970 AND 6979 THEN vpnPdBez END, CASE WHEN vpn_mdkodId NOT BETWEEN 6970 AND 6979 THEN vpnKdBez END,
    vpnNemocenOd, vpnNemocenDo, CASE WHEN vpn_mdkodId<6970 THEN ISNULL(vpnHod1Den,0)+ISNULL(vpnPdBez,0)*ISNULL(vkdPdSkut,0) END, vpnId,
    CONVERT(varchar(20), vpnId)
FROM vpnDavkyNP INNER JOIN @missing ON id=vpnId LEFT JOIN vkdMzdList ON vkd_kdaId=vpn_kdaId AND vkd_obdId=201001
ORDER BY vpn_kdaId, vpnNemocenOd

UPDATE L SET vpaNote=CONVERT(varchar(20), vpaDny), vpaDny=ISNULL(vpaDny,0)-days, vpaHodFond=ISNULL(vkdPdSkut,0)*(ISNULL(vpaDny,0)-days)
FROM vpaVyplPaska L INNER JOIN (SELECT vpn_kdaId, SUM(ISNULL(vpnPdBez,0)) AS days,
        (SELECT MIN(vpaId) FROM vpaVyplPaska WHERE vpa_kdaId=vpn_kdaId AND vpa_obdId=201001 AND vpa_mdkodId=9000) AS line
    FROM vpnDavkyNP INNER JOIN @missing ON id=vpnId GROUP BY vpn_kdaId) S ON line=vpaId
    LEFT JOIN vkdMzdList ON vkd_kdaId=vpa_kdaId AND vkd_obdId=201001)sql");
}

// Days of sickness were also counted among those without work (9000) and the hours below the statutory ones (9010).
void UPR_1502xx(Adjustment&)
{
    // Covers January 2015 up to the month before the current period. For each employment and month
    // the first 9000 and 9010 lines not marked vpaZadano are picked; the UPDATEs set that mark, so
    // the same line is not picked again, and keep its old value in vpaPenFiktivni. With 4 days of
    // sickness and 7.5 hours a day, a 9000 line of 10 days becomes 6 days and 45 hours. A line
    // with fewer days than the sickness stays as it is.
    GetDB().Run(R"sql(
DECLARE @sick TABLE (employment int, period int, days float, daily float, missing float, idle int, short int, PRIMARY KEY (employment, period))
INSERT INTO @sick SELECT vkd_kdaId, vkd_obdId, days, ISNULL(vkdPdSkut,0), ISNULL(vkdPdZakon,0)-ISNULL(vkdPdSkut,0),
    (SELECT MIN(vpaId) FROM vpaVyplPaska WHERE vpa_kdaId=vkd_kdaId AND vpa_obdId=vkd_obdId AND vpa_mdkodId=9000 AND ISNULL(vpaZadano,0)=0),
    (SELECT MIN(vpaId) FROM vpaVyplPaska WHERE vpa_kdaId=vkd_kdaId AND vpa_obdId=vkd_obdId AND vpa_mdkodId=9010 AND ISNULL(vpaZadano,0)=0)
FROM vkdMzdList INNER JOIN (SELECT vpa_kdaId, vpa_obdId, SUM(vpaDny) AS days FROM vpaVyplPaska WHERE vpa_mdkodId BETWEEN 6900 AND 6919 AND
        vpa_obdId>=201501 AND vpa_obdId<(SELECT MAX(obdId) FROM cisObdobi WHERE obdAktualni=1) GROUP BY vpa_kdaId, vpa_obdId) S
    ON vpa_kdaId=vkd_kdaId AND vpa_obdId=vkd_obdId
WHERE days>0 AND vkdOdKd>0

UPDATE L SET vpaPenFiktivni=vpaDny, vpaZadano=1, vpaDny=vpaDny-days, vpaHodFond=(vpaDny-days)*daily
FROM vpaVyplPaska L INNER JOIN @sick ON idle=vpaId WHERE vpaDny>=days
UPDATE L SET vpaPenFiktivni=vpaHod, vpaZadano=1, vpaHod=missing*days+ISNULL(vpaHod,0)
FROM vpaVyplPaska L INNER JOIN @sick ON short=vpaId WHERE missing>0)sql");
}

}
