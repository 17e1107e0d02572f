#include "payroll/registers/unplanned_absences.h"
#include "core/query_rows.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr char kTask[] = "NORDEMBONUS", kEntered[] = "A"; // the payroll run removes its own notes, not these
constexpr char kOfMonth[] = " FROM infProtokol WHERE zpr_kdaId=@employment AND zpr_obdId=@period AND zprUloha=@task";

}

UnplannedAbsence ReadUnplannedAbsence(int kdaId)
{
    QueryRows note(QStringLiteral("SELECT zprZnak, zprZprava") + kOfMonth + " ORDER BY CASE WHEN zprZnak=@entered THEN 0 ELSE 1 END",
        {{"employment", kdaId}, {"period", ShdGlob().CurrentPeriod().obdId}, {"task", kTask}, {"entered", kEntered}});
    if (!note.Next()) return {};
    return {!note.Text("zprZnak").isEmpty(), note["zprZprava"].ToText()};
}

void WriteUnplannedAbsence(int kdaId, const UnplannedAbsence& absence)
{
    GetDB().RunInTransaction([&] {
        const int period = ShdGlob().CurrentPeriod().obdId;
        GetDB().Run(QStringLiteral("DELETE") + kOfMonth, {{"employment", kdaId}, {"period", period}, {"task", kTask}});
        if (absence.happened)
            GetDB().Run("INSERT INTO infProtokol (zpr_kdaId, zpr_obdId, zprUloha, zprZnak, zprZprava) VALUES (@employment, @period, @task, "
                        "@entered, @reason)",
                {{"employment", kdaId}, {"period", period}, {"task", kTask}, {"entered", kEntered}, {"reason", absence.reason}});
        return true;
    });
}
