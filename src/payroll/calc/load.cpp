// What holds for everybody in a run: codes, rates, calendars and minimum wages.
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"

namespace payroll {

namespace {
std::vector<SqlParameter> PeriodOf(const RunContext& run) { return {{"obdId", run.obdId}, {"first", run.firstDay}, {"last", run.lastDay}}; }

std::vector<CalendarMonth> ReadCalendars(Database& database, int obdId)
{
    QString days;
    for (int day = 1; day <= 31; ++day) days += QStringLiteral(",pkbD%1").arg(day, 2, 10, QLatin1Char('0'));
    const SqlResult result = database.Execute("SELECT pkaId,pkaTPK,pkbId,ISNULL(pkbParent_pkaId,pkaParent_pkaId),pkbPocPd,pkbPocSv,"
                                              "pkbSmena1,pkbSmena2,pkbSmena3,pkbSmena4"
            + days + " FROM pkaPracKal LEFT JOIN pkbPracRozvrh ON pkb_pkaId=pkaId AND pkb_obdId=@obdId",
        {{"obdId", obdId}});
    const ResultSet& rows = result.sets.at(0);
    std::vector<CalendarMonth> months;
    for (int i = 0; i < rows.Rows(); ++i) {
        CalendarMonth& month = months.emplace_back();
        month.pkaId = int(rows.At(i, 0).ToInt());
        month.cisTPK = int(rows.At(i, 1).ToInt());
        month.built = !rows.At(i, 2).IsNull();
        month.pkbParent_pkaId = int(rows.At(i, 3).ToInt());
        month.pkbPocPd = int(rows.At(i, 4).ToInt());
        month.pkbPocSv = int(rows.At(i, 5).ToInt());
        for (int shift = 0; shift < 4; ++shift) month.pkbSmena[size_t(shift)] = rows.At(i, 6 + shift).ToDouble();
        for (int day = 1; day <= 31; ++day) month.days[size_t(day)] = rows.At(i, 9 + day).ToDouble();
    }
    return months;
}

// Place 0 is the basic hourly row, place 1 the monthly one, the others follow by kind and weekly hours.
void ReadMinimumWages(Database& database, RunContext& run)
{
    run.minimumWages.assign(2, {});
    const auto rows = RowsOf<MinimumWage>(database.Execute("SELECT " + ColumnList<MinimumWage>()
            + " FROM parMinMzda WHERE ISNULL(minDatumOd,@first)<=@first AND ISNULL(minDatumDo,@first)>=@first "
              "ORDER BY minKodVety DESC,minTydenPrDoba,minDatumOd",
        PeriodOf(run)));
    for (const MinimumWage& row : rows) {
        const bool isBasic = row.minKodVety == QLatin1String("Z");
        if (row.minTydenPrDoba == 0)
            run.minimumWages[1] = row;
        else if (isBasic)
            run.minimumWages[0] = row;
        else
            run.minimumWages.push_back(row);
        if (isBasic && row.minTydenPrDoba == 0) run.minimumMonthlyWage = row.minMzda1;
    }
}

int CodeId(Database& database, int list, int number)
{
    const SqlResult result = database.Execute(
        "SELECT MAX(cisId) FROM cisCisel WHERE cis_tcId=@list AND cisNumKod=@number", {{"list", list}, {"number", number}});
    return int(result.sets.at(0).At(0, 0).ToInt());
}
}

void LoadTables(Database& database, RunContext& run)
{
    const std::vector<SqlParameter> period = PeriodOf(run);
    ReadMinimumWages(database, run);
    run.wageCodes = decltype(run.wageCodes)(RowsOf<WageCode>(database.Execute("SELECT " + ColumnList<WageCode>()
        + ",v.cisNumKod AS cisVypocet,mdkodProcVyp AS ProcVyp,mdkodSysVypocet AS sysVypocet,mdkodSysProcVyp AS sysProcVyp,"
          "f.cisNumKod AS cisFond,z.cisNumKod AS cisZuct,mdkod_zpzId AS cisZpusZdan FROM mdkodZVP "
          "LEFT JOIN cisCisel v ON mdkodVypocet_cisId=v.cisId LEFT JOIN cisCisel f ON mdkodFond_cisId=f.cisId "
          "LEFT JOIN cisCisel z ON mdkodZuct_cisId=z.cisId")));
    run.professions = decltype(run.professions)(RowsOf<Profession>(database.Execute("SELECT " + ColumnList<Profession>()
        + ",CONVERT(varchar(20),saaProfCis) AS CisProf,z.cisNumKod AS cisZvProf,k.cisNumKod AS KATEG FROM saaProfese "
          "LEFT JOIN cisCisel z ON saaZv_cisId=z.cisId LEFT JOIN cisCisel k ON saaKateg_cisId=k.cisId")));
    run.premiumScale = decltype(run.premiumScale)(
        RowsOf<PremiumStep>(database.Execute("SELECT " + ColumnList<PremiumStep>() + " FROM sabPremRad ORDER BY sab_saaId,sabMzPrem")));
    run.costCentres = decltype(run.costCentres)(RowsOf<CostCentre>(database.Execute(
        "SELECT " + ColumnList<CostCentre>() + " FROM cisStred WHERE ISNULL(hsDatumOd,@last)<=@last AND ISNULL(hsDatumDo,@first)>=@first",
        period)));
    run.calendars = Calendars(ReadCalendars(database, run.obdId));
    run.previousCalendars = Calendars(ReadCalendars(database, run.previousObdId));
    if (run.parameters.collectiveWage)
        run.collectives = RowsOf<Collective>(database.Execute(
            "SELECT mdv_hsId,mdv_saaId,mdvZakazka,SUM(ROUND(mdvSazba*mdvVykon,2)) AS sumMdvPenKole,0 AS sumaHod,0 AS sumaTarifMzda "
            "FROM mdVydelky WHERE mdvTyp=2 GROUP BY mdv_hsId,mdv_saaId,mdvZakazka"));
    const SqlResult days = database.Execute("SELECT ISNULL(obdPocPd,0)+ISNULL(obdPocSv,0) FROM cisObdobi WHERE obdId=@obdId", {period[0]});
    if (days.sets.at(0).Rows() > 0) run.defaultWorkingDays = int(days.sets[0].At(0, 0).ToInt());
    const SqlResult closed = database.Execute(
        "SELECT COUNT(*) FROM cisObdobi WHERE obdId=@previous AND obdUzavMesDo IS NOT NULL", {{"previous", run.previousObdId}});
    run.hasClosedMonth = closed.sets.at(0).At(0, 0).ToInt() > 0;
    run.endedStateId = CodeId(database, 171, 95);
    run.otherPayerId = CodeId(database, 240, 3);
    run.firstPayerId = CodeId(database, 240, 1);
    run.noMinimumBaseId = CodeId(database, 410, 3);
}

} // namespace payroll
