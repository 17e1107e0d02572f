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
    SqlResult Run(const QString& text) const { return ExecuteWith(database_, text, parameters_); }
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

// --- writing -----------------------------------------------------------------------------------------------------------

// Last year's settlements that this month paid out.
const QString kSettled = "UPDATE rdaRokVyrDan SET rdaKlVyrov=1 WHERE rdaTyp=0 AND rdaVyrDane<>0 AND rda_rokId=@previousYear AND "
                         "ISNULL(rdaKlVyrov,0)=0 AND EXISTS (SELECT * "
                         "FROM vpaVyplPaska WHERE vpa_obdId=@obdId AND vpa_kdoId=rda_kdoId AND "
    + codes::kTaxRefunds.In() + ')';

const QString kOtherRefunds =
    "SELECT TOP 1 1 FROM (SELECT rda_kdoId AS person,rdaVyrDane AS amount FROM rdaRokVyrDan WHERE rda_rokId=@previousYear AND "
    "ISNULL(rdaKlVyrov,0)=0 AND rdaKlVypoc=1 AND rdaVyrDane>0 AND rda_kdoId IN (SELECT kda_kdoId FROM kdaPracPom WHERE kdaPrimarniPP=1 "
    "AND kdaDatVZPV<=@last AND "
    + QLatin1StringView(kLive)
    + ") UNION ALL SELECT vpa_kdoId,0-vpaPen FROM vpaVyplPaska WHERE vpa_obdId=@obdId AND ISNULL(vpaZadano,0)=0 AND "
    + codes::kTaxRefunds.In() + ") r GROUP BY person HAVING ABS(SUM(amount))>=1";

// What ends with an employment or with the last one of a person, that is on its last day.
struct Ending {
    const char *table, *keyColumn, *column;
    const char* owner; // person, employment, last day
    QString rows; // `r` is the row that ends
};
const QString kEndedEmployment = QStringLiteral("kdaDatKonPV<=@last AND ") + kLive;
constexpr char kOfEmployment[] = "kda_kdoId,kdaId,kdaDatKonPV", kOfPerson[] = "person,0,lastDay";
const Ending kOfEnded[] = {
    {"kdMesSazby", "kdmId", "kdmDatKonec", kOfEmployment,
        "kdMesSazby r INNER JOIN kdaPracPom ON kdaId=r.kdm_kdaId WHERE r.kdmDatKonec IS NULL AND " + kEndedEmployment},
    {"kdcKdZmeny", "kdcId", "kdcDatumDo", kOfEmployment,
        "kdcKdZmeny r INNER JOIN kdaPracPom ON kdaId=r.kdc_kdaId WHERE r.kdc_tcId=170 AND (r.kdcDatumDo IS NULL OR "
        "r.kdcDatumDo>kdaDatKonPV) AND "
            + kEndedEmployment},
};
const Ending kOfLeavers[] = {
    {"kdcKdZmeny", "kdcId", "kdcDatumDo", kOfPerson,
        "kdcKdZmeny r INNER JOIN #leavers ON person=r.kdc_kdoId WHERE losesReliefs=1 AND r.kdc_tcId=300 AND "
        "ISNULL(r.kdcDatumOd,lastDay)<=lastDay AND (r.kdcDatumDo IS NULL OR r.kdcDatumDo>lastDay)"},
    {"EI2EI", "e2eID", "e2eTo", kOfPerson,
        "EI2EI r INNER JOIN kdOsoba ON kdoEntityID=r.e2eParent_eitID INNER JOIN #leavers ON person=kdoId WHERE r.e2e_esuID=5327 AND "
        "r.e2eTo>lastDay"},
};

void End(const Statements& statements, Closing& closing, const Ending& ending)
{
    const SqlResult ended = statements.Run(
        QStringLiteral("SELECT r.%1,r.%2,%3 FROM %4")
            .arg(QLatin1StringView(ending.keyColumn), QLatin1StringView(ending.column), QLatin1StringView(ending.owner), ending.rows));
    const ResultSet& rows = ended.sets.at(0);
    if (rows.Rows() == 0) return;
    for (int i = 0; i < rows.Rows(); ++i)
        closing.endedValues.push_back({.kdoId = int(rows.At(i, 2).ToInt()),
            .kdaId = int(rows.At(i, 3).ToInt()),
            .table = ending.table,
            .keyColumn = ending.keyColumn,
            .key = rows.At(i, 0),
            .column = ending.column,
            .before = rows.At(i, 1),
            .after = rows.At(i, 4)});
    const QString lastDay = QString::fromLatin1(ending.owner).section(',', -1);
    statements.Run(QStringLiteral("UPDATE r SET %1=%2 FROM %3").arg(QLatin1StringView(ending.column), lastDay, ending.rows));
}

// Standing inputs go with the month's others; its snapshot keeps them.
void EndStandingInputs(const Statements& statements, Closing& closing)
{
    const QString ended = "mdaMesData INNER JOIN kdaPracPom ON kdaId=mda_kdaId WHERE mdaStala=1 AND " + kEndedEmployment;
    const SqlResult result = statements.Run("SELECT mdaId,kda_kdoId,kdaId FROM " + ended);
    const ResultSet& rows = result.sets.at(0);
    for (int i = 0; i < rows.Rows(); ++i)
        closing.endedValues.push_back({.kdoId = int(rows.At(i, 1).ToInt()),
            .kdaId = int(rows.At(i, 2).ToInt()),
            .table = "mdaMesData",
            .keyColumn = "mdaId",
            .key = rows.At(i, 0),
            .column = "mdaStala",
            .before = 1});
    if (rows.Rows() > 0) statements.Run("UPDATE mdaMesData SET mdaStala=0 WHERE mdaId IN (SELECT mdaId FROM " + ended + ')');
}

void WriteEndedValues(Database& database, const Closing& closing)
{
    if (closing.endedValues.empty()) return;
    std::vector<Variant> cells;
    const auto add = [&](const Variant& value) { // as a number, a date or a text
        const bool isText = value.GetType() == Variant::Type::Text, isDate = value.GetType() == Variant::Type::DateTime;
        cells.push_back(value.IsNull() || isText || isDate ? Variant() : Variant(value.ToDouble()));
        cells.push_back(isDate ? value : Variant());
        cells.push_back(isText ? value : Variant());
    };
    for (const EndedValue& value : closing.endedValues) {
        cells.insert(cells.end(),
            {closing.run.obdId, value.kdoId, value.kdaId ? Variant(value.kdaId) : Variant(), value.table, value.keyColumn,
                value.key.ToText(), value.column});
        add(value.before);
        add(value.after);
    }
    database.InsertRows("kduUkonceni",
        {"kdu_obdId", "kdu_kdoId", "kdu_kdaId", "kduTabulka", "kduKlicSloupec", "kduKlic", "kduSloupec", "kduPredCislo", "kduPredDatum",
            "kduPredText", "kduPoCislo", "kduPoDatum", "kduPoText"},
        cells);
}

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

void EndWhatLeaversHad(Database& database, const Statements& statements, Closing& closing)
{
    if (closing.leavers.empty()) return;
    std::vector<Variant> cells;
    for (const Leaver& leaver : closing.leavers) cells.insert(cells.end(), {leaver.kdoId, leaver.lastDay, leaver.losesReliefs});
    database.Execute("CREATE TABLE #leavers (person int NOT NULL PRIMARY KEY,lastDay datetime,losesReliefs bit)");
    database.InsertRows("#leavers", {"person", "lastDay", "losesReliefs"}, cells);
    for (const Ending& ending : kOfLeavers) End(statements, closing, ending);
    database.Execute("DROP TABLE #leavers");
}

// A notice that is withdrawn later gives back what it replaced.
void NoteFormerInsurers(Database& database, const Closing& closing)
{
    for (const auto& [kdoId, former] : closing.changedInsurers)
        database.Execute(
            "UPDATE n SET kdzpZapsano=1,kdzpDrivePoj_subId=@former,kdzpDriveCisPoj=kdzpCisPoj FROM kdZmenyPoj n INNER JOIN kdOsoba "
            "ON kdoId=kdzp_kdoId AND kdoCisloZP_subId=kdzpCisloZP_subId WHERE kdoId=@person AND ISNULL(kdzpZapsano,0)=0 AND "
            "kdzpDatOd BETWEEN @first AND @last",
            {{"person", kdoId}, {"former", former == 0 ? Variant() : Variant(former)}, {"first", closing.run.firstDay},
                {"last", closing.run.lastDay}});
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

bool AreRefundsOthers(Database& database, const RunContext& run)
{
    return int(run.parameters.settlementMonth) == run.month && Statements(database, run).Run(kOtherRefunds).sets.at(0).Rows() > 0;
}

void WriteClosing(Database& database, Closing& closing, const ClosedRows& loaded)
{
    const RunContext& run = closing.run;
    const Statements statements(database, run);
    closing.kdoId = closing.kdaId = 0;
    closing.step = "RDA";
    if (int(run.parameters.settlementMonth) == run.month) statements.Run(kSettled);

    closing.step = "KDA";
    EndStandingInputs(statements, closing);
    for (const Ending& ending : kOfEnded) End(statements, closing, ending);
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
    NoteFormerInsurers(database, closing);
    EndWhatLeaversHad(database, statements, closing);
    closing.step = "KDS";
    writer.Update(data.deductions, loaded.deductions, {"kdsId"});
    if (!closing.endedDeductions.empty())
        statements.Run("UPDATE z SET kdsDatKonec=s.kdsDatKonec FROM zkdSrazky z INNER JOIN kdSrazky s ON s.kdsId=z.kdsId WHERE "
                       "z.kds_obdId=@obdId AND z.kdsId IN ("
            + JoinIds(closing.endedDeductions) + ')');

    WriteEndedValues(database, closing);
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
