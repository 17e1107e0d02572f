#include "payroll/registers/average_bases.h"
#include "core/query_rows.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"

QString CheckMonthOfBase(const DataSet& base)
{
    const int obdId = int(base.Value("vkp_obdId").ToInt()), month = obdId % 100;
    if (month < 1 || month > 12) return QStringLiteral("Chybné období!");
    QueryRows employment("SELECT kdaDatVznikPoj,kdaDatVZPV, kdaDatKonPV, (SELECT COUNT(*) FROM vkpPodklPrum WHERE vkp_kdaId=kdaId AND "
                         "vkp_obdId=@month AND vkpId <>ISNULL(@own,0)) AS sameMonth FROM kdaPracPom WHERE kdaId=@id",
        {{"id", base.Value("vkp_kdaId")}, {"month", obdId}, {"own", base.Value("vkpId")}});
    if (!employment.Next()) throw Error(QStringLiteral("Pracovní poměr nebyl nalezen."));
    const int lastClosed = ShdGlob().LastClosedPeriod().obdId;
    const int from = DateToObdobi(employment["kdaDatVznikPoj"], DateToObdobi(employment["kdaDatVZPV"]));
    const int to = std::min(DateToObdobi(employment["kdaDatKonPV"], lastClosed), lastClosed);
    if (lastClosed < from) return QStringLiteral("Datum vzniku pojištění neumožňuje vložit žádné období");
    if (obdId < from || obdId > to) return QStringLiteral("Chybné období! (Povoleno v rozsahu od %1 do %2)").arg(from).arg(to);
    return employment.Int("sameMonth") > 0 ? QStringLiteral("Duplicitní údaj \"'Obdobi'\"") : QString();
}
