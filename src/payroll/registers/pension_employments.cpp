/*
 * Finds employments that still need a pension record for a year and gathers what the records are
 * made of. InsuredSheets decides for both which wage sheets count. ReadPensionEmployments first
 * reads the sheets, ordered by kdaId, into one entry per employment with its months, then adds
 * absences, benefits and earlier records by walking further queries in the same order. Pensions
 * and children belong to a person and reach his employments through ofPeople. Registered
 * activities and exclusions are added just for years before kActivitiesTold.
 */
#include "payroll/registers/pension_employments.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/visible_people.h"
#include <algorithm>
#include <map>

using payroll::PensionEmployment;

namespace {

// ISNULL on each part matters: a single null would make the whole sum null, and the tests in
// InsuredSheets would fail.
constexpr char kUnpaid[] = "ISNULL(vkdKdNeplac,0)+ISNULL(vkdKdNeplacBezPoj,0)+ISNULL(vkdKdNeplNahr,0)";
constexpr char kBase[] = "ISNULL(vkdZaklSOZ,0)+ISNULL(vkdZaklSozNadMax,0)+ISNULL(vkdZaklDuchPoj,0)";
constexpr char kCounts[] = "ISNULL(vkdKdDZ,0)+ISNULL(vkdKdNahr,0)+ISNULL(vkdKdOchrLh,0)+ISNULL(vkdKdZMD,0)+ISNULL(vkdKdZMDPl,0)+"
                           "ISNULL(vkdKdOPP,0)+ISNULL(vkdKdDMD,0)+ISNULL(vkdKdVS,0)";

// Agreements to perform work, and jobs of small scope: only enough pay makes them insured
constexpr char kInsuredByPay[] = "SELECT kdaId FROM kdaPracPom LEFT JOIN cisCisel d ON d.cisId=kdaPPVDruh_cisId LEFT JOIN cisCisel c ON "
                                 "c.cisId=kdaDruhCinSoz_cisId WHERE kdaZMR=1 OR d.cisNumKod=7 OR c.cisNumKod=7";

QDate DayOrNone(const Variant& value) { return value.IsNull() ? QDate() : value.ToDate(); }

// Rows that are ordered by a key, taken along with another list in the same order
class RowsOf {
public:
    // The query has to be ordered by key, rising. Its first row is read at once, so that Of finds
    // one waiting.
    RowsOf(const QString& sql, const char* key)
        : rows_(sql)
        , key_(key)
        , has_(rows_.Next())
    {
    }
    // Calls must come with rising keys. Rows below the key are dropped, those equal to it go to
    // take, and the first above it waits for a later call. With rows 3, 5, 5, 8, the calls Of(5)
    // and Of(8) skip 3, take 5 twice and then 8.
    template <typename Take> void Of(int key, const Take& take)
    {
        while (has_ && rows_.Int(key_) < key) has_ = rows_.Next();
        for (; has_ && rows_.Int(key_) == key; has_ = rows_.Next()) take(rows_);
    }

private:
    // Must stay above has_: members are initialised in this order, and has_ reads the first row
    // from rows_.
    QueryRows rows_;
    const char* key_;
    bool has_;
};

struct Year { // the run's
    int period, year;
    QDate from, until;
    explicit Year(int of)
        : period(of)
        , year(of / 100)
        , from(year, 1, 1)
        , until(LastDayOf(of))
    {
    }
    // Replaces plain text, so no placeholder may be the beginning of another one. For 202405,
    // @first is 202401, @last is 202405 and @from is '2024-01-01', quotes included.
    QString Fill(const char* sql) const
    {
        return QString::fromUtf8(sql)
            .replace("@first", QString::number(year * 100 + 1))
            .replace("@last", QString::number(period))
            .replace("@from", '\'' + from.toString(Qt::ISODate) + '\'')
            .replace("@until", '\'' + until.toString(Qt::ISODate) + '\'')
            .replace("@year", QString::number(year));
    }
};

// Wage sheets that count for a pension. A job that pay didn't make insured in any month of the year has none.
QString InsuredSheets(const Year& year)
{
    // From kActivitiesTold on, the sheet's own activity code decides; before it, the kind and term
    // of employment. There ISNULL lets a sheet with neither pass, while a bare null would fail the
    // test.
    const char* const kind = year.year >= payroll::kActivitiesTold ? "(ISNULL(vkdDruhCinSoz,'')<>'' AND vkdKdCelk>0)"
                                                                   : "(ISNULL(vkdPPVDoba,0)<>4 AND ISNULL(vkdPPVDruh,0) NOT IN (7,10))";
    // The base is tested by <>0, so a negative one makes the sheet count as well.
    const QString counted = QStringLiteral("(%1>0 OR %2<>0 OR ISNULL(vkdPenNemDav,0)<>0 OR %3>0)").arg(kCounts, kBase, kUnpaid);
    // A job from kInsuredByPay needs one sheet in the year, up to the run's month, that meets %2;
    // its other sheets may then count by kind alone. The brackets around each OR let the text
    // follow an AND.
    return year
        .Fill("(%1 OR %2) AND (vkd_kdaId NOT IN (%3) OR vkd_kdaId IN (SELECT vkd_kdaId FROM vkdMzdList WHERE vkd_obdId BETWEEN @first AND "
              "@last AND %2))")
        .arg(kind, counted, kInsuredByPay);
}

// Zaklad and Neplac are aliases given by the query in ReadPensionEmployments to the sums kBase and
// kUnpaid.
payroll::PensionMonth ReadMonth(QueryRows& sheet)
{
    return {.obdId = sheet.Int("vkd_obdId"),
        .base = sheet.Number("Zaklad"),
        .days = sheet.Int("vkdKdCelk"),
        .insured = sheet.Int("vkdKdDZ"),
        .compensated = sheet.Int("vkdKdNahr"),
        .protectedDays = sheet.Int("vkdKdOchrLh"),
        .paidMaternity = sheet.Int("vkdKdZMDPl"),
        .parental = sheet.Int("vkdKdDMD"),
        .unpaid = sheet.Int("Neplac"),
        .unexcused = sheet.Int("vkdKdNeoml"),
        .custody = sheet.Int("vkdKdVazba"),
        .military = sheet.Int("vkdKdVS"),
        .activity = sheet.Text("vkdDruhCinSoz"),
        .isSmallScope = sheet.Bool("vkdZMR"),
        .kind = sheet.Int("vkdPPVDruh"),
        .term = sheet.Int("vkdPPVDoba"),
        .category = sheet.Int("vkdSkupPrac")};
}

// Null when the month has no sheet that counts; the callers then drop what belongs to that month.
payroll::PensionMonth* FindMonth(PensionEmployment& employment, int obdId)
{
    const auto month = std::ranges::find(employment.months, obdId, &payroll::PensionMonth::obdId);
    return month == employment.months.end() ? nullptr : &*month;
}

}

QString EmploymentsWithoutRecordSQL(PensionRecordKind kind, int period)
{
    const Year year(period);
    // The CASE in WHERE gives 1 to a job that ended by the run's last day, and in December to
    // every job. Standard takes these, the other kinds take the jobs that go on.
    const char* const ended = kind == PensionRecordKind::Standard ? "=1" : "=0";
    // Posledni is the last month with a sheet that counts, Hotovo the last one for which this year
    // has a record; a job is listed while Hotovo is behind. 202403 is shown as 03/2024.
    return year.Fill(
               R"(SELECT kdaId, kdaCisPrac, kdoInternalName, kdoDatNar, hsCislo, hsNazev, ISNULL(kdaDatVznikPoj, kdaDatVZPV) AS DatVznik,
  CASE WHEN kdaDatKonPV<=@until THEN kdaDatKonPV END AS DatKonec, CASE WHEN vkdDuchDruh IN (13,23,33) THEN 'ano' END AS duchStarobni,
  CASE WHEN Hotovo IS NOT NULL THEN RIGHT('0'+CONVERT(varchar(2), Hotovo%100), 2)+'/'+CONVERT(varchar(4), Hotovo/100) END AS relDoObdobi
FROM (SELECT vkd_kdaId AS Job, MAX(vkd_obdId) AS Posledni FROM vkdMzdList INNER JOIN cisObdobi ON obdId=vkd_obdId AND obdStav>0
    INNER JOIN kdaPracPom J ON J.kdaId=vkd_kdaId
    WHERE vkd_obdId BETWEEN @first AND @last AND ISNULL(ISNULL(J.kdaDatVznikPoj, J.kdaDatVZPV), @from)<=@until AND )")
        + InsuredSheets(year) + year.Fill(R"( GROUP BY vkd_kdaId) L
  INNER JOIN vkdMzdList ON vkd_kdaId=Job AND vkd_obdId=Posledni
  INNER JOIN kdaPracPom ON kdaId=Job INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId
  LEFT JOIN (SELECT rel_kdaId, MAX(rel_obdId) AS Hotovo FROM relDP WHERE relZaRok=@year GROUP BY rel_kdaId) H ON rel_kdaId=kdaId
WHERE ISNULL(Hotovo, 0)<Posledni AND CASE WHEN kdaDatKonPV<=@until OR @last%100=12 THEN 1 ELSE 0 END)")
        + ended + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName, kdaId";
}

// Reading a year

std::vector<EmploymentOfYear> ReadPensionEmployments(int period, const QStringList& employments)
{
    const Year year(period);
    const QString chosen = employments.isEmpty() ? QString() : " AND vkd_kdaId IN (" + employments.join(',') + ')';
    std::vector<EmploymentOfYear> all;
    std::map<int, std::vector<size_t>> ofPeople;
    QueryRows sheets(year.Fill("SELECT vkd_kdaId, vkd_obdId, vkdKdCelk, vkdKdDZ, vkdKdNahr, vkdKdOchrLh, vkdKdZMDPl, vkdKdDMD, vkdKdNeoml, "
                               "vkdKdVazba, vkdKdVS, vkdDruhCinSoz, vkdZMR, vkdPPVDruh, vkdPPVDoba, vkdSkupPrac, ")
        + kUnpaid + " AS Neplac, " + kBase
        + year.Fill(
            " AS Zaklad, kda_kdoId, ISNULL(kdaDatVznikPoj, kdaDatVZPV) AS Od, kdaDatKonPV, cisNumKod AS Duvod FROM vkdMzdList INNER "
            "JOIN kdaPracPom ON kdaId=vkd_kdaId LEFT JOIN cisCisel ON cisId=kdaRPVduvod_cisId WHERE vkd_obdId BETWEEN @first AND "
            "@last")
        + chosen + " AND " + InsuredSheets(year) + " ORDER BY vkd_kdaId, vkd_obdId");
    while (sheets.Next()) {
        const int job = sheets.Int("vkd_kdaId");
        // The sheets come ordered by job, so a new kdaId starts a new entry, and its months lie in
        // rising order.
        if (all.empty() || all.back().kdaId != job) {
            // Places are kept, not pointers, as the vector may move its entries while it grows.
            ofPeople[sheets.Int("kda_kdoId")].push_back(all.size());
            all.push_back({job,
                {.insuredFrom = DayOrNone(sheets["Od"]),
                    .endsOn = DayOrNone(sheets["kdaDatKonPV"]),
                    .endsByDeath = sheets.Int("Duvod") == kDeath}});
        }
        all.back().employment.months.push_back(ReadMonth(sheets));
    }

    RowsOf absences(
        year.Fill("SELECT vpa_kdaId, vpa_obdId, SUM(vpaDnyKd) AS Dny FROM vpaVyplPaska WHERE vpa_obdId BETWEEN @first AND @last AND ")
            + payroll::codes::kUninsuredAbsences.In() + " GROUP BY vpa_kdaId, vpa_obdId ORDER BY vpa_kdaId",
        "vpa_kdaId");
    // Officers' pay is looked for in the whole year, even past the run's month. Amounts that
    // cancel out to 0 don't count.
    RowsOf statutory(year.Fill("SELECT vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId BETWEEN @first AND @year*100+12 AND ")
            + payroll::codes::kOfficersPay.In() + " GROUP BY vpa_kdaId HAVING SUM(vpaPen)<>0 ORDER BY vpa_kdaId",
        "vpa_kdaId");
    RowsOf benefits(
        year.Fill("SELECT vpn_kdaId, vpn_obdId, vpnCisDokl, vpn_mdkodId, vpnNemocenOd, ISNULL(vpnNemocenDo, @until) AS Do, "
                  "ISNULL(vpnKdND,0)+ISNULL(vpnKdVD,0) AS Dny, ISNULL(vpnKdNepl,0) AS Nepl FROM vpnDavkyNP WHERE vpn_obdId BETWEEN "
                  "@first AND @last AND vpnNemocenOd IS NOT NULL AND ")
            + payroll::codes::kFormerBenefits.In("vpn_mdkodId")
            + " AND ISNULL(vpnKdND,0)+ISNULL(vpnKdVD,0)+ISNULL(vpnKdNepl,0)+ISNULL(vpnPenND,0)+ISNULL(vpnPenVD,0)>0 ORDER BY "
              "vpn_kdaId, vpn_obdId, vpnNemocenOd, vpnNemocenDo",
        "vpn_kdaId");
    RowsOf earlier(
        year.Fill("SELECT rel_kdaId, MAX(rel_obdId) AS Hotovo FROM relDP WHERE relZaRok=@year AND relTyp<'50' GROUP BY rel_kdaId "
                  "ORDER BY rel_kdaId"),
        "rel_kdaId");
    for (auto& [job, employment] : all) {
        // The query has one row per job and month, so the days are set, not added.
        absences.Of(job, [&](QueryRows& row) {
            if (payroll::PensionMonth* month = FindMonth(employment, row.Int("vpa_obdId"))) month->absent = row.Int("Dny");
        });
        statutory.Of(job, [&](QueryRows&) { employment.isStatutory = true; });
        benefits.Of(job, [&](QueryRows& row) {
            if (payroll::PensionMonth* month = FindMonth(employment, row.Int("vpn_obdId")))
                month->benefits.push_back({row.Int("vpnCisDokl"), row.Int("vpn_mdkodId"), row["vpnNemocenOd"].ToDate(), row["Do"].ToDate(),
                    row.Int("Dny"), row.Int("Nepl")});
        });
        // A record up to 202403 makes 202404 the first month; one up to 202412 gives 202413, which
        // lies past every month read.
        earlier.Of(job, [&](QueryRows& row) { employment.firstMonth = row.Int("Hotovo") + 1; });
    }

    constexpr int kAgeWithoutPension = 99, kPensionersHaveRecords = 2010;
    // A person's row goes to each of his employments; people without a sheet that counts are
    // skipped.
    const auto ofPerson = [&](QueryRows& row, const auto& take) {
        const auto found = ofPeople.find(row.Int("kdc_kdoId"));
        if (found == ofPeople.end()) return;
        for (const size_t place : found->second) take(all[place].employment);
    };
    QueryRows pensions(
        year.Fill("SELECT kdc_kdoId, kdcDatumOd, cisNumKod FROM kdcKdZmeny INNER JOIN cisCisel ON cisId=kdc_cisId WHERE "
                  "cis_tcId=200 AND cisNumKod IN (13,23,99) AND (kdcDatumOd IS NULL OR kdcDatumOd<=@until) AND (kdcDatumDo IS "
                  "NULL OR kdcDatumDo>=@from) ORDER BY kdcDatumOd DESC"));
    while (pensions.Next()) // the oldest one of each kind is read last
        ofPerson(pensions, [&](PensionEmployment& employment) {
            // Before 2010 codes 13 and 23 fill oldAgePension and 99 fills pensionAge. From 2010
            // the three share pensionAge, where the row read last wins.
            const bool isAge = pensions.Int("cisNumKod") == kAgeWithoutPension || year.year >= kPensionersHaveRecords;
            (isAge ? employment.pensionAge : employment.oldAgePension) = DayOrNone(pensions["kdcDatumOd"]);
        });
    // The join yields one row for each child born while the change lasted, so twins give two.
    QueryRows children(
        year.Fill("SELECT kdc_kdoId, kddDatNar, kdcDatumOd, kdcDatumDo FROM kdcKdZmeny INNER JOIN cisCisel ON cisId=kdc_cisId "
                  "INNER JOIN kddRodPrisl ON kdd_kdoId=kdc_kdoId AND kddDatNar>=kdcDatumOd AND (kdcDatumDo IS NULL OR "
                  "kddDatNar<=kdcDatumDo) WHERE cis_tcId=170 AND cisNumKod=21 AND kdcDatumOd<=@until AND (kdcDatumDo IS NULL OR "
                  "kdcDatumDo>=@from) ORDER BY kddDatNar"));
    while (children.Next())
        ofPerson(children, [&](PensionEmployment& employment) {
            employment.children.push_back(
                {children["kddDatNar"].ToDate(), children["kdcDatumOd"].ToDate(), DayOrNone(children["kdcDatumDo"])});
        });
    if (year.year >= payroll::kActivitiesTold) return all;

    RowsOf registered(
        "SELECT ssz_kdaId, sszDruhCinn FROM sszPrihlOdhl WHERE ISNULL(sszDruhCinn,'')<>'' ORDER BY ssz_kdaId, sszId", "ssz_kdaId");
    // The days are cut to the run's span: a null start fails the comparison and gives @from, a
    // null end gives @until.
    RowsOf excluded(
        year.Fill("SELECT kdc_kdaId, cisNumKod, CASE WHEN kdcDatumOd>@from THEN kdcDatumOd ELSE @from END AS Od, CASE WHEN "
                  "kdcDatumDo<@until THEN kdcDatumDo ELSE @until END AS Do FROM kdcKdZmeny INNER JOIN cisCisel ON cisId=kdc_cisId "
                  "WHERE cis_tcId=170 AND cisNumKod IN (10,11,21) AND (kdcDatumOd IS NULL OR kdcDatumOd<=@until) AND (kdcDatumDo IS "
                  "NULL OR kdcDatumDo>=@from) AND kdc_kdaId IS NOT NULL ORDER BY kdc_kdaId, Od"),
        "kdc_kdaId");
    for (auto& [job, employment] : all) {
        registered.Of(job, [&](QueryRows& row) {
            // Rows come by sszId within a job, so the activity with the lowest one is kept.
            if (!employment.registeredActivity) employment.registeredActivity = row.Text("sszDruhCinn");
        });
        excluded.Of(job, [&](QueryRows& row) {
            const int code = row.Int("cisNumKod");
            // WHERE lets through 10, 11 and 21 alone, so M stands for 21.
            employment.excluded.push_back({code == 10 ? "V" : code == 11 ? "C" : "M", QDate(row["Od"].ToDate()), row["Do"].ToDate()});
        });
    }
    return all;
}
