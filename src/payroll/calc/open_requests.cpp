// Requests of employees' changes that are signed, and that nobody has written into the employments: no wage knows of them.
#include "base/texts.h"
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"

namespace payroll {

void CheckOpenRequests(Database& database, const RunRequest& request, const RunContext& run, RunLog& log)
{
    constexpr int kSigned = 3; // etch_stsId
    const QString chosen = // a list run has deleted what was said of the company, too
        request.persons.empty() ? QString()
                                : QStringLiteral(" AND (etch_kdaId IS NULL OR etch_kdoId IN (%1))").arg(JoinIds(request.persons));
    const SqlResult result =
        database.Execute("SELECT etch_kdaId,etchDocNo,etchDate,cisPopis FROM pEmtChanges LEFT JOIN cisCisel ON cis_tcId=80 AND "
                         "cisNumKod=etchType WHERE etch_etchID IS NULL AND etch_stsId=@signed AND etchDate<@next"
                + chosen + " ORDER BY etchID",
            {{"signed", kSigned}, {"next", run.lastDay.addDays(1)}});
    const ResultSet& rows = result.sets.at(0);
    for (int i = 0; i < rows.Rows(); ++i)
        ZapisProtokol(log, int(rows.At(i, 0).ToInt()), run.obdId,
            {.zprava = FillText("žádost %s (%s k %s) je podepsaná, ale nerealizovaná, mzdy s ní nepočítají: realizujte ji, nebo zrušte "
                                "podepsání !!!",
                 {rows.At(i, 1).ToText(), rows.At(i, 3).ToText(), DateText(rows.At(i, 2).ToDate())}),
                .priznak = kFault});
}

} // namespace payroll
