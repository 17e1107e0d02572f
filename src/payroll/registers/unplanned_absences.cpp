#include "payroll/registers/unplanned_absences.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr char kTask[] = "NORDEMBONUS", kEntered[] = "A"; // the payroll run removes its own notes, not these
constexpr char kOfMonth[] = " FROM infProtokol WHERE zpr_kdaId=@employment AND zpr_obdId=@period AND zprUloha=@task";

}

UnplannedAbsence ReadUnplannedAbsence(int kdaId)
{
    const SqlResult found =
        GetDB().Run(QStringLiteral("SELECT zprZnak, zprZprava") + kOfMonth + " ORDER BY CASE WHEN zprZnak=@entered THEN 0 ELSE 1 END",
            {{"employment", kdaId}, {"period", ShdGlob().CurrentPeriod().obdId}, {"task", kTask}, {"entered", kEntered}});
    const ResultSet& notes = found.sets.at(0);
    if (notes.Rows() == 0) return {};
    return {!notes.At(0, 0).ToText().trimmed().isEmpty(), notes.At(0, 1).ToText()};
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
