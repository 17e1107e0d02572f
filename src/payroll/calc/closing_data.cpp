// A closing's rows out of the database and back, and what single statements do for everybody.
#include "payroll/calc/closing.h"
#include "payroll/calc/row_writer.h"
#include "payroll/calc/run.h"

namespace payroll {

namespace {
constexpr char kLive[] = "ISNULL(kdaBezPPV,0)=0 AND ISNULL(kdaArchiv,0)=0";

class Statements {
public:
    Statements(Database& database, const RunContext& run)
        : database_(database)
        , parameters_{{"obdId", run.obdId}, {"first", run.firstDay}, {"last", run.lastDay}, {"previousYear", run.year - 1},
              {"quarter", run.obdId - 2}}
    {
    }
    SqlResult Run(const QString& text) const
    {
        std::vector<SqlParameter> used; // the engine takes a parameter that the text does not name for an error
        for (const SqlParameter& parameter : parameters_)
            if (text.contains('@' + parameter.name)) used.push_back(parameter);
        return database_.Execute(text, used);
    }
    template <typename Row, int Row::*Key> void Fill(Table<Row, Key>& table, const QString& text) const
    {
        table = Table<Row, Key>(RowsOf<Row>(Run(text)));
    }

private:
    Database& database_;
    const std::vector<SqlParameter> parameters_;
};

// --- loading -----------------------------------------------------------------------------------------------------------

// The run's sums of the year and its texts are of no use here.
QString EmploymentsOf(const char* table)
{
    QString joined;
    for (const Column<Employment>& column : RowInfo<Employment>::columns)
        if (column.source == ColumnSource::Joined)
            joined += (std::string_view(column.name) == "CisPPVDruh" ? ",cisNumKod AS " : ",NULL AS ") + QString::fromLatin1(column.name);
    return "SELECT " + ColumnList<Employment>() + joined + " FROM " + QLatin1StringView(table)
        + " LEFT JOIN cisCisel ON kdaPPVDruh_cisId=cisId WHERE " + kLive + " ORDER BY kdaId";
}

// Those that the run looked at, as they stand in `values`: the master table or the working copy.
QString DeductionsOf(const char* values)
{
    return "SELECT " + ColumnList<ClosedDeduction>("v") + ",mdkodNazev AS TxSrazky FROM " + QLatin1StringView(values)
        + " v INNER JOIN akdSrazky w ON w.kdsId=v.kdsId LEFT JOIN mdkodZVP ON w.kds_mdkodId=mdkodId WHERE ISNULL(w.kdsNesrazet,0)=0 AND "
          "ISNULL(w.kdsDatZac,@first)<=@last AND ISNULL(w.kdsDatKonec,@last)>=@first AND w.kds_mdkodId<>"
        + QString::number(codes::kPayOut) + " ORDER BY v.kdsId";
}

QString SheetsQuery(const RunContext& run)
{
    if (run.month % 3 != 0)
        return "SELECT " + ColumnList<ClosedSheet>() + ",0 AS HodinDnu,0 AS SumKdCelk FROM vkdMzdList WHERE vkd_obdId=@obdId";
    return "SELECT " + ColumnList<ClosedSheet>("v")
        + ",HodinDnu,SumKdCelk FROM vkdMzdList v LEFT JOIN (SELECT vkd_kdaId AS kdaId,SUM(vkdKdCelk*vkdPdSkut*vkdPdRozvrh) AS HodinDnu,"
          "SUM(vkdKdCelk) AS SumKdCelk FROM vkdMzdList WHERE vkd_obdId BETWEEN @quarter AND @obdId AND vkdKdCelk>0 GROUP BY vkd_kdaId) q "
          "ON q.kdaId=v.vkd_kdaId WHERE v.vkd_obdId=@obdId";
}

// --- changes since the run ---------------------------------------------------------------------------------------------

QString ColumnsBut(Database& database, const char* table, const char* left)
{
    const SqlResult result = database.Execute(
        "SELECT name FROM sys.columns WHERE object_id=OBJECT_ID(@table) AND name<>@left ORDER BY name", {{"table", table}, {"left", left}});
    QStringList names;
    for (int i = 0; i < result.sets.at(0).Rows(); ++i) names.append('[' + result.sets[0].At(i, 0).ToText() + ']');
    return names.join(',');
}

// Who began to work and was entered only after the run has no wage yet.
const QString kWorkingNow = QStringLiteral("kdaPracPom WHERE kdaDatVZPV<=@last AND ISNULL(kdaDatKonPV,@last)>=@first AND ") + kLive;
constexpr char kWorkingThen[] = "zkdaPracPom WHERE kda_obdId=@obdId AND kdaDatVZPV<=@last";
// A dated change stands in the snapshot already, and comes to the person by the closing.
constexpr char kInsurersNow[] =
    "kdOsoba WHERE kdoId IN (SELECT kdoId FROM zkdOsoba WHERE kdo_obdId=@obdId) AND kdoId NOT IN (SELECT kdzp_kdoId FROM kdZmenyPoj WHERE "
    "kdzpDatOd BETWEEN @first AND @last)";

template <typename Row> QString EditedColumns()
{
    QStringList names;
    for (const Column<Row>& column : RowInfo<Row>::columns)
        if (column.source == ColumnSource::Edited) names.append(QString::fromLatin1(column.name));
    return names.join(',');
}

// --- writing -----------------------------------------------------------------------------------------------------------

// Last year's settlements that this month paid out.
const QString kSettled =
    "UPDATE rdaRokVyrDan SET rdaKlVyrov=1 WHERE rdaVyrDane<>0 AND rda_rokId=@previousYear AND ISNULL(rdaKlVyrov,0)=0 AND EXISTS (SELECT * "
    "FROM vpaVyplPaska WHERE vpa_obdId=@obdId AND vpa_kdoId=rda_kdoId AND "
    + codes::kTaxRefunds.In() + ')';

// Whoever gets another refund than the run paid. Nobody can pay it later.
const QString kOtherRefunds =
    "SELECT TOP 1 1 FROM (SELECT rda_kdoId AS person,rdaVyrDane AS amount FROM rdaRokVyrDan WHERE rda_rokId=@previousYear AND "
    "ISNULL(rdaKlVyrov,0)=0 AND rdaKlVypoc=1 AND rdaVyrDane>0 AND rda_kdoId IN (SELECT kda_kdoId FROM kdaPracPom WHERE kdaPrimarniPP=1 "
    "AND kdaDatVZPV<=@last AND "
    + QLatin1StringView(kLive)
    + ") UNION ALL SELECT vpa_kdoId,0-vpaPen FROM vpaVyplPaska WHERE vpa_obdId=@obdId AND ISNULL(vpaZadano,0)=0 AND "
    + codes::kTaxRefunds.In() + ") r GROUP BY person HAVING ABS(SUM(amount))>=1";

// What an ended employment takes along.
const QString kEndedEmployment = QStringLiteral("kdaDatKonPV<=@last AND ") + kLive;
const QString kOfEnded[] = {
    "UPDATE mdaMesData SET mdaStala=0 WHERE mdaStala=1 AND mda_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE " + kEndedEmployment + ")",
    "UPDATE m SET kdmDatKonec=kdaDatKonPV FROM kdMesSazby m INNER JOIN kdaPracPom ON kdaId=kdm_kdaId WHERE kdmDatKonec IS NULL AND "
        + kEndedEmployment,
    "UPDATE c SET kdcDatumDo=kdaDatKonPV FROM kdcKdZmeny c INNER JOIN kdaPracPom ON kdaId=kdc_kdaId WHERE kdc_tcId=170 AND (kdcDatumDo IS "
    "NULL OR kdcDatumDo>kdaDatKonPV) AND "
        + kEndedEmployment,
};

// Columns of the year's vacation that the run never changes.
const QString kYearsEnd =
    QStringLiteral("UPDATE kdaPracPom SET kdaDovKracEN=NULL,kdaDovKracEV=NULL,kdaDovKracO=NULL,kdaDovKracV=NULL,kdaDovKracD=NULL,"
                   "kdaDovAbsD=NULL,kdaDovVazD=NULL,kdaDovKrOml=NULL,kdaDovKrVaz=NULL,kdaDovNarok=NULL WHERE ")
    + kLive;

// Withheld overtime: what was paid goes, what was taken as time off comes off, this month's joins.
const QString kWithheldOvertime[] = {
    "DELETE FROM mdZadrzeno WHERE mdzVyplaceno=1 OR mdzHodNV>=mdzHod",
    "UPDATE mdZadrzeno SET mdzHod=mdzHod-mdzHodNV,mdzHodNV=0 WHERE mdzHodNV<>0",
    QStringLiteral(
        "INSERT INTO mdZadrzeno (mdz_obdId,mdz_kdaId,mdz_hsId,mdz_saaId,mdzZakazka,mdz_mdkodId,mdzHod,mdzPrumerPPU,mdzProcento) "
        "SELECT vpa_obdId,vpa_kdaId,vpa_hsId,vpa_saaId,vpaZakazka,vpa_mdkodId,vpaHod,vkdPrumerPPU,(SELECT mdkodProcVyp FROM mdkodZVP "
        "WHERE mdkodId=%1) FROM vpaVyplPaska INNER JOIN vkdMzdList ON vkd_obdId=vpa_obdId AND vkd_kdaId=vpa_kdaId WHERE vpa_obdId=@obdId "
        "AND vpa_mdkodId=%2 AND vpaHod>0 AND ISNULL(vkdDatKonPV,DATEADD(day,1,@last))>@last")
        .arg(codes::kOvertimeHours)
        .arg(codes::kTimeOffForOvertime),
};

struct MonthsInput {
    const char* step;
    QString statement;
};
const MonthsInput kMonthsInputs[] = {
    {"delete MDA", "DELETE FROM mdaMesData WHERE ISNULL(mdaStala,0)=0"},
    {"delete MDN",
        "DELETE FROM mdNemDav WHERE mdnNemocenDo<@last AND (" + codes::kPregnancyAllowance.In("mdn_mdkodId") + " OR "
            + codes::kFormerPregnancyAllowance.In("mdn_mdkodId") + ')'},
    {"delete MDV", "DELETE FROM mdVydelky"},
    {"delete KDS", "DELETE FROM kdSrazky WHERE kdsZrusit=1"},
    {"delete KDS", "UPDATE kdaPracPom SET kdaKlVyber=NULL WHERE kdaKlVyber=1"},
};

void EndWhatLeaversHad(Database& database, const std::vector<Leaver>& leavers)
{
    if (leavers.empty()) return;
    std::vector<Variant> cells;
    for (const Leaver& leaver : leavers) cells.insert(cells.end(), {leaver.kdoId, leaver.lastDay, leaver.losesReliefs});
    database.Execute("CREATE TABLE #leavers (person int NOT NULL PRIMARY KEY,lastDay datetime,losesReliefs bit)");
    database.InsertRows("#leavers", {"person", "lastDay", "losesReliefs"}, cells);
    database.Execute("UPDATE c SET kdcDatumDo=lastDay FROM kdcKdZmeny c INNER JOIN #leavers ON person=kdc_kdoId WHERE losesReliefs=1 AND "
                     "kdc_tcId=300 AND ISNULL(kdcDatumOd,lastDay)<=lastDay AND (kdcDatumDo IS NULL OR kdcDatumDo>lastDay)");
    database.Execute("UPDATE r SET e2eTo=lastDay FROM EI2EI r INNER JOIN kdOsoba ON kdoEntityID=e2eParent_eitID INNER JOIN #leavers ON "
                     "person=kdoId WHERE e2e_esuID=5327 AND e2eTo>lastDay");
    database.Execute("DROP TABLE #leavers");
}

void WriteSickness(Database& database, const Closing& closing)
{
    if (!closing.finishedDocuments.empty())
        database.Execute("DELETE FROM mdNemDav WHERE mdnId IN (" + JoinIds(closing.finishedDocuments) + ')');
    for (const auto& [document, days] : closing.workedInSickness)
        database.Execute("UPDATE vpdPodpDoba SET vpdKdOdprac=ISNULL(vpdKdOdprac,0)+@days WHERE vpdCisDoklad=@document",
            {{"days", days}, {"document", document}});
    for (const auto& [kdaId, since] : closing.newSicknessAverages)
        database.Execute("UPDATE vkpPodklPrum SET vkpKlNe=CASE WHEN vkp_obdId<@period THEN 1 ELSE 0 END,vkpDatZroND=CASE WHEN "
                         "vkp_obdId=@period THEN @since ELSE vkpDatZroND END WHERE vkp_kdaId=@kdaId",
            {{"period", since.year() * 100 + since.month()}, {"since", since}, {"kdaId", kdaId}});
}
}

ClosingData LoadClosingData(Database& database, const RunContext& run)
{
    const Statements load(database, run);
    ClosingData data;
    load.Fill(data.persons,
        "SELECT " + ColumnList<ClosedPerson>()
            + ",ISNULL(ppd.cisNumKod,0) AS CisVztahPpd,ISNULL(vzp.cisNumKod,0) AS CisZvVZP FROM kdOsoba LEFT JOIN cisCisel ppd ON "
              "kdoVztahPpd_cisId=ppd.cisId LEFT JOIN cisCisel vzp ON kdoZvVzp_cisId=vzp.cisId WHERE kdo_ppsId>=0 AND kdoId IN (SELECT "
              "kda_kdoId FROM kdaPracPom WHERE "
            + kLive + ") ORDER BY kdoId");
    load.Fill(data.employments, EmploymentsOf("kdaPracPom"));
    load.Fill(data.calculated, EmploymentsOf("akdaPracPom"));
    load.Fill(data.deductions, DeductionsOf("kdSrazky"));
    load.Fill(data.calculatedDeductions, DeductionsOf("akdSrazky"));
    load.Fill(data.sickDocuments, "SELECT " + ColumnList<SickDocument>() + " FROM mdNemDav ORDER BY mdnNemocenOd,mdn_mdkodId,mdnId");
    load.Fill(data.sheets, SheetsQuery(run));
    load.Fill(data.benefits, "SELECT " + ColumnList<BenefitRow>() + " FROM vpnDavkyNP WHERE vpn_obdId=@obdId ORDER BY vpnId");
    return data;
}

bool ChangedSinceRun(Database& database, const RunContext& run)
{
    const Statements ask(database, run);
    // Rows of the one table that the other one hasn't got.
    const auto differ = [&](const QString& columns, const QString& now, const QString& then) {
        const QString rows = QStringLiteral("SELECT TOP 1 1 FROM (SELECT %1 FROM %2 EXCEPT SELECT %1 FROM %3) d");
        return ask.Run(rows.arg(columns, now, then)).sets.at(0).Rows() > 0;
    };
    const auto inputsDiffer = [&](const char* table, const char* period, const QString& condition) {
        const QString columns = ColumnsBut(database, table, period);
        const QString now = QString::fromLatin1(table) + " WHERE " + condition,
                      then =
                          QStringLiteral("z%1 WHERE %2=@obdId AND ").arg(QLatin1StringView(table), QLatin1StringView(period)) + condition;
        return differ(columns, now, then) || differ(columns, then, now);
    };
    const auto balancesDiffer = [&](const QString& columns, const char* table, const char* key, const char* period) {
        const QString then = QStringLiteral("z%1 WHERE %2=@obdId").arg(QLatin1StringView(table), QLatin1StringView(period));
        return differ(QLatin1StringView(key) + (',' + columns),
            QStringLiteral("%1 WHERE %2 IN (SELECT %2 FROM %3)").arg(QLatin1StringView(table), QLatin1StringView(key), then), then);
    };
    return inputsDiffer("mdaMesData", "mda_obdId", "ISNULL(mdaStala,0)=0")
        || inputsDiffer("mdNemDav", "mdn_obdId", "ISNULL(mdnNemocenOd,@last)<=@last") || inputsDiffer("mdVydelky", "mdv_obdId", "1=1")
        || balancesDiffer(EditedColumns<Employment>() + ",CASE WHEN kdaDatKonPV<=@last THEN kdaDatKonPV END AS ended", "kdaPracPom",
            "kdaId",
            "kda_obdId") // an end that the run didn't know was not paid as one
        || differ("kdaId", kWorkingNow, kWorkingThen) || differ("kdoId,kdoCisloZP_subId", kInsurersNow, "zkdOsoba WHERE kdo_obdId=@obdId")
        || balancesDiffer(EditedColumns<ClosedDeduction>(), "kdSrazky", "kdsId", "kds_obdId")
        || (int(run.parameters.settlementMonth) == run.month && ask.Run(kOtherRefunds).sets.at(0).Rows() > 0);
}

void WriteClosing(Database& database, Closing& closing, const ClosedRows& loaded)
{
    const RunContext& run = closing.run;
    const Statements statements(database, run);
    closing.kdoId = closing.kdaId = 0;
    closing.step = "RDA";
    if (int(run.parameters.settlementMonth) == run.month) statements.Run(kSettled);

    closing.step = "KDA";
    for (const QString& statement : kOfEnded) statements.Run(statement);
    Writer writer(database, run.obdId, closing.log);
    const ClosingData& data = closing.data;
    writer.Update(data.employments, loaded.employments, {"kdaId"}, "kdaPracPom");
    if (run.month == 12) statements.Run(kYearsEnd);
    WriteAverageBases(database, "vkpPodklPrum", run.obdId);
    closing.step = "VPN do MDN";
    writer.Update(data.sickDocuments, loaded.sickDocuments, {"mdnId"});
    WriteSickness(database, closing);
    closing.step = "KDO";
    writer.Update(data.persons, loaded.persons, {"kdoId"});
    EndWhatLeaversHad(database, closing.leavers);
    closing.step = "KDS";
    writer.Update(data.deductions, loaded.deductions, {"kdsId"});
    if (!closing.endedDeductions.empty())
        statements.Run("UPDATE z SET kdsDatKonec=s.kdsDatKonec FROM zkdSrazky z INNER JOIN kdSrazky s ON s.kdsId=z.kdsId WHERE "
                       "z.kds_obdId=@obdId AND z.kdsId IN ("
            + JoinIds(closing.endedDeductions) + ')');

    closing.step = "GRIBEL";
    if (run.customer.withheldOvertime)
        for (const QString& statement : kWithheldOvertime) statements.Run(statement);
    for (const MonthsInput& input : kMonthsInputs) {
        closing.step = input.step;
        statements.Run(input.statement);
    }
    WriteLog(database, run.obdId, closing.log); // last, as writing may report something
}

} // namespace payroll
