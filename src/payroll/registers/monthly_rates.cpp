/*
 * Reads and changes the rates in kdMesSazby, where an employment has a chain of them for each wage
 * code. Entering a rate ends the one that holds on the day before, remembers its former end in
 * kdmPuvKonec and marks it with kdmUkonceno. Moving or deleting a rate finds that predecessor by
 * the mark and by its end lying one day before the start, so those fields have to stay in step.
 * The queries are returned as text, and the premium proposals are built around one of them.
 */
#include "payroll/registers/monthly_rates.h"
#include "core/app.h"
#include "core/db.h"
#include "core/key_lists.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr char kByBulkChange[] = " (HrZm)"; // behind the name of who changed the rate
// The column is taken to hold 50 characters. The suffix has 7 and sizeof counts its closing zero
// too, so 50-8+1 leaves 43 for the name.
constexpr int kLongestName = 50 - int(sizeof kByBulkChange) + 1;

QString DayText(QDate day) { return GetDB().FormatDate(DateTime(day)); }

QString RatesSQL(int mdkodId, const QString& condition)
{
    // A missing ZVZMNumKod counts as 0. Thus null, 59 and 85 give ZVPlat 0, while 60 gives 1.
    // Rates of archived employments drop out in the join.
    return QStringLiteral("SELECT S.*, A.kdaCisPrac, O.kdoInternalName, A.kdaVS, A.DruhPPVUsrKod, A.hsCisloNazev, A.hsCislo, A.hsNazev, "
                          "A.saaProfCis, A.saaProfCisNazev, CASE WHEN ISNULL(A.ZVZMNumKod,0)<60 OR A.ZVZMNumKod=85 THEN 0 ELSE 1 END AS "
                          "ZVPlat, CASE WHEN ISNULL(A.ZVZMNumKod,0)<60 OR A.ZVZMNumKod=85 THEN 'čas.mzda' ELSE 'měs.mzda' END AS ZVText, "
                          "A.pwpCodeName FROM kdMesSazby S INNER JOIN acvPracPomIdent A ON S.kdm_kdaId=A.kdaId AND A.kdaArchiv=0 INNER "
                          "JOIN kdOsoba O ON A.kda_kdoId=O.kdoId WHERE S.kdm_mdkodId=%1")
               .arg(mdkodId)
        + condition + VisibleEmploymentsCondition();
}

// The rate of the code that each employment had last before the day.
QString LastRates(int mdkodId, QDate day)
{
    // Callers pick age=1 in the ON of a LEFT JOIN, which keeps employments without an earlier
    // rate. A rate without a start counts as the oldest. With starts on 1 January and 1 July, the
    // day 1 July finds the January one.
    return QStringLiteral("(SELECT kdm_kdaId, kdmSkupPraci, kdmTarifStupen, kdmTarifTrida, kdmParametr, ROW_NUMBER() OVER(PARTITION BY "
                          "kdm_kdaId ORDER BY kdmDatZac DESC) AS age FROM kdMesSazby WHERE kdm_mdkodId=%1 AND "
                          "ISNULL(kdmDatZac,'1900-01-01')<%2)")
        .arg(mdkodId)
        .arg(DayText(day));
}

}

QString RatesInPeriodSQL(int mdkodId, const PayrollPeriod& period)
{
    // A rate belongs to the period if they share at least one day; a missing start or end is open.
    // For May, a rate that ends on 1 May is in and one that starts on 1 June is not.
    return RatesSQL(mdkodId,
        QStringLiteral(" AND (kdmDatZac IS NULL OR kdmDatZac<=%1) AND (kdmDatKonec IS NULL OR kdmDatKonec>=%2)")
            .arg(DayText(period.to), DayText(period.from)));
}

QString RatesSinceSQL(int mdkodId, const PayrollPeriod& period) { return RatesSQL(mdkodId, " AND kdmDatZac>=" + DayText(period.from)); }

QString RateHistorySQL(int mdkodId, int kdaId)
{
    return QStringLiteral("SELECT * FROM kdMesSazby WHERE kdm_mdkodId=%1 AND kdm_kdaId=%2 ORDER BY kdmDatZac DESC").arg(mdkodId).arg(kdaId);
}

QString OfferedForNewRateSQL(int mdkodId, const PayrollPeriod& period)
{
    // The group and tariff offered are those of the last basic wage, whatever code is being
    // entered. Whoever already has a rate of that code starting within the period is left out.
    return QStringLiteral(
        "SELECT kdaId, kdaCisPrac, kdoInternalName, DruhPPV, hsCislo, hsNazev, saaProfCis, saaProfNazev, Kateg, "
        "kdmSkupPraci, kdmTarifStupen, kdmTarifTrida FROM acvPracPomIdent P INNER JOIN kdOsoba ON kda_kdoId=kdoId LEFT "
        "JOIN %1 T ON kdm_kdaId=kdaId AND age=1 WHERE kdaArchiv=0 AND ISNULL(kdaBezPPV,0)=0 AND MaxDatKonPV>=%2 AND NOT "
        "EXISTS (SELECT 1 FROM kdMesSazby N WHERE N.kdm_mdkodId=%3 AND N.kdm_kdaId=P.kdaId AND N.kdmDatZac BETWEEN %2 AND "
        "%4)%5 ORDER BY kdoInternalName, kdaCisPrac")
        .arg(LastRates(payroll::codes::kBasicWage, period.from), DayText(period.from), QString::number(mdkodId), DayText(period.to),
            VisibleEmploymentsCondition());
}

NewRates EnterRates(int mdkodId, QDate from, const QStringList& employments)
{
    const QString code = QString::number(mdkodId), first = DayText(from), dayBefore = DayText(from.addDays(-1));
    const QString who = GetDB().FormatString(GetApp().GetUserName().left(kLongestName) + kByBulkChange);
    // Whether an amount is shortened by the run or was before it was entered: the next one is typed the same way.
    const QString copied =
        QString(mdkodId == payroll::codes::kBasicWage ? ", kdmSkupPraci, kdmTarifStupen, kdmTarifTrida" : "") + ", kdmParametr";
    qint64 before = 0, entered = 0;
    GetDB().RunInTransaction([&] {
        before = GetDB().GetMaxInt("kdMesSazby", "kdmId");
        // The argument is an SQL expression for the employment, not a value. Whoever has a rate
        // starting on the day or later is passed over by both statements below, so nothing is
        // ended without a successor.
        const auto withLaterOne = [&](const QString& kdaId) {
            return QStringLiteral("EXISTS (SELECT 1 FROM kdMesSazby N WHERE N.kdm_mdkodId=%1 AND N.kdm_kdaId=%2 AND N.kdmDatZac>=%3)")
                .arg(code, kdaId, first);
        };
        // Ending has to come before inserting: afterwards the new rate itself would count as a
        // later one and the old one would stay open. For a start on 1 May, an open rate gets the
        // end 30 April and keeps a null kdmPuvKonec.
        RunInParts(employments, [&](const QStringList& part) {
            return QStringLiteral("UPDATE kdMesSazby SET kdmPuvKonec=kdmDatKonec, kdmDatKonec=%1, kdmUkonceno=1, kdmZmeKdo=%2, "
                                  "kdmZmeKdy=GETDATE() WHERE kdm_mdkodId=%3 AND "
                                  "kdm_kdaId IN (%4) AND (kdmDatKonec IS NULL OR kdmDatKonec>=%5) AND NOT %6")
                .arg(dayBefore, who, code, part.join(','), first, withLaterOne("kdMesSazby.kdm_kdaId"));
        });
        // Employments with a later rate are skipped without an error, so the inserted rows can't
        // show whether all were found. They are counted apart for the check below.
        qint64 found = 0;
        entered = RunInParts(employments, [&](const QStringList& part) {
            const QString chosen = ChosenEmployments(part);
            found += GetDB().GetInt("SELECT COUNT(*) FROM " + chosen + " C");
            // The copied columns stand in both lists in the same order. Without an earlier rate
            // they are null.
            return QStringLiteral(
                "INSERT INTO kdMesSazby (kdm_kdaId, kdm_mdkodId, kdmDatZac, kdmZmeKdo, kdmZmeKdy%1) SELECT kdaId, %2, %3, "
                "%4, GETDATE()%1 FROM %5 C LEFT JOIN %6 T ON kdm_kdaId=kdaId AND age=1 WHERE NOT %7 ORDER BY place")
                .arg(copied, code, first, who, chosen, LastRates(mdkodId, from), withLaterOne("kdaId"));
        });
        RequireAllChosen(found, employments);
        return true;
    });
    if (entered == 0) return {};
    return {int(GetDB().GetInt(QStringLiteral("SELECT MIN(kdmId) FROM kdMesSazby WHERE kdmId>%1").arg(before))), entered};
}

namespace {

// A new rate (N) and the one that it ended (O)
constexpr char kEndedByNew[] = "kdMesSazby N INNER JOIN kdMesSazby O ON O.kdm_kdaId=N.kdm_kdaId AND O.kdm_mdkodId=N.kdm_mdkodId AND "
                               "O.kdmDatKonec=DATEADD(day,-1,N.kdmDatZac) AND O.kdmUkonceno=1 WHERE N.kdmId=@rate";

}

void LetFormerRateHold(const Variant& kdmId)
{
    // The former rate gets its own end back if that comes before the end of the new one; otherwise
    // it takes over the new one's end and mark. A null kdmPuvKonec fails the comparison and leads
    // there too. If the new rate was itself ended on 31 August by a later one, the former rate
    // then ends that day, marked, and is tied to the later one.
    const QString own = "CASE WHEN O.kdmPuvKonec<ISNULL(N.kdmDatKonec,'9999-12-31') THEN ";
    GetDB().Run("UPDATE O SET kdmDatKonec=" + own + "O.kdmPuvKonec ELSE N.kdmDatKonec END, kdmUkonceno=" + own
            + "NULL ELSE N.kdmUkonceno END FROM " + kEndedByNew,
        {{"rate", kdmId}});
}

void MoveFormerRatesEnd(const DataSet& rate, const Variant& kdmId)
{
    const Field& start = rate.FieldByName("kdmDatZac");
    // This has to run before the edited row is posted, because the former rate is found by the
    // start still stored. Moving it from 1 May to 1 April ends the former rate on 31 March; a
    // start not after the former one's changes nothing.
    if (rate.State() != DataSetState::Edit || !start.IsChanged() || start.IsNull()) return;
    GetDB().Run(
        "UPDATE O SET kdmDatKonec=DATEADD(day,-1,@start) FROM " + QString(kEndedByNew) + " AND ISNULL(O.kdmDatZac,'1900-01-01')<@start",
        {{"rate", kdmId}, {"start", start.Value()}});
}

void DeleteRates(const QStringList& rates)
{
    GetDB().RunInTransaction([&] {
        // The newest first: each hands its end on to the one before it.
        for (const QString& rate : ReadFirstColumn("SELECT kdmId FROM kdMesSazby INNER JOIN kdaPracPom ON kdaId=kdm_kdaId WHERE kdmId IN ("
                 + rates.join(',') + ')' + VisibleEmploymentsCondition() + " ORDER BY kdmDatZac DESC")) {
            // The row must still exist here, as its end and mark are what the former rate takes
            // over.
            LetFormerRateHold(rate.toInt());
            GetDB().Run("DELETE FROM kdMesSazby WHERE kdmId=@rate", {{"rate", rate.toInt()}});
        }
        return true;
    });
}

QString PaidWageCodesSQL()
{
    return "SELECT mdkodId, mdkodKod, mdkodKod+' '+mdkodNazev AS KodNazev FROM mdkodZVP WHERE " + payroll::codes::kWork.In("mdkodId")
        + " AND EXISTS (SELECT * FROM vpaVyplPaska WHERE vpa_mdkodId=mdkodId AND vpaPen<>0) ORDER BY mdkodId";
}

QString PremiumProposalsSQL(const QString& rates, const QString& periods, const QString& codes)
{
    // The rates are a whole query used as a derived table, so it may not end with ORDER BY;
    // periods and codes are comma lists and may not be empty. Amounts are summed before the join,
    // so two rates of one employment both see the full Zaklad. Whoever has no such lines drops
    // out.
    return QStringLiteral(
        "SELECT kdmId, kdm_kdaId, kdmProcento, kdaCisPrac, kdoInternalName, hsCislo, hsNazev, hsCisloNazev, kdaVS, Zaklad "
        "FROM (%1) kdm INNER JOIN (SELECT vpa_kdaId, SUM(vpaPen) AS Zaklad FROM vpaVyplPaska WHERE vpa_obdId IN (%2) AND "
        "vpa_mdkodId IN (%3) GROUP BY vpa_kdaId) vpa ON vpa_kdaId=kdm_kdaId ORDER BY kdoInternalName, kdaCisPrac")
        .arg(rates, periods, codes);
}
