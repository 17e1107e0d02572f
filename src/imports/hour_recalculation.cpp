#include "imports/hour_recalculation.h"
#include "base/texts.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"

namespace codes = payroll::codes;

namespace {

struct HoursRow {
    int id = 0, employment = 0;
    double hours = 0;
};

std::vector<HoursRow> ReadHours(const QString& condition, int code, int batch = 0) // 0: of all batches
{
    std::vector<HoursRow> rows;
    QueryRows row("SELECT mdaId, mda_kdaId, mdaHod FROM mdaMesData WHERE mda_mdkodId=@code AND @batch IN (0,mdaCisDavky) AND " + condition
            + " ORDER BY mda_kdaId, mdaId",
        {{"code", code}, {"batch", batch}});
    while (row.Next()) rows.push_back({row.Int("mdaId"), row.Int("mda_kdaId"), row["mdaHod"].ToDouble()});
    return rows;
}

// Answers whether they are others than before.
bool SetHours(HoursRow& row, double hours)
{
    if (row.hours == hours) return false;
    GetDB().Run("UPDATE mdaMesData SET mdaHod=@hours WHERE mdaId=@id", {{"hours", hours}, {"id", row.id}});
    row.hours = hours;
    return true;
}

struct Attendance {
    int number = 0;
    double clocked = 0, recorded = 0; // hours; recorded ones without those of other work
};

std::map<int, Attendance> ReadAttendance()
{
    std::map<int, Attendance> employments;
    QueryRows row(
        "SELECT kdaId, kdaCisPrac, SUM(CASE WHEN mda_mdkodId=@clocked THEN mdaHod END) AS Dochazka, SUM(CASE WHEN mda_mdkodId NOT "
        "IN (@clocked,@other) THEN mdaHod END) AS Cas FROM mdaMesData INNER JOIN kdaPracPom ON kdaId=mda_kdaId WHERE "
        "mda_mdkodId=@clocked OR "
            + codes::kBasicWages.In("mda_mdkodId") + " GROUP BY kdaId, kdaCisPrac HAVING MAX(CASE mda_mdkodId WHEN @clocked THEN 1 END)=1",
        {{"clocked", codes::kClockedHours}, {"other", codes::kOtherWork}});
    while (row.Next()) employments[row.Int("kdaId")] = {row.Int("kdaCisPrac"), row["Dochazka"].ToDouble(), row["Cas"].ToDouble()};
    return employments;
}

// Other work gets the clocked hours that the rest of the wage has left.
bool RecalcHoursAttendance(ImportProtocol& protocol)
{
    const auto attendance = ReadAttendance();
    std::vector<HoursRow> rows = ReadHours("mdaCisDavky>0", codes::kOtherWork);
    bool isChanged = false;
    double left = 0; // for the employment's other rows
    for (size_t i = 0; i < rows.size(); ++i) {
        const auto found = attendance.find(rows[i].employment);
        if (found == attendance.end()) continue;
        const auto& [number, clocked, recorded] = found->second;
        if (i == 0 || rows[i - 1].employment != rows[i].employment) left = clocked - recorded;
        const bool isLast = i + 1 == rows.size() || rows[i + 1].employment != rows[i].employment;
        if (clocked > recorded) {
            const double hours = isLast ? left : std::min(rows[i].hours, left);
            isChanged = SetHours(rows[i], hours) || isChanged;
            left -= hours;
        } else if (left != rows[i].hours)
            protocol.Add(FillText("PP %d: Hodiny: docházka = %f; čas = %f; úkol = %f (%f). !!! NEUPRAVENO !!!",
                {number, clocked, recorded, left, rows[i].hours}));
    }
    return isChanged;
}

constexpr char kOfCategoryA[] =
    "mda_saaId IN (SELECT saaId FROM saaProfese INNER JOIN cisCisel ON cisId=saaKateg_cisId AND cis_tcId=100 AND cisNumKod=1)";

// Hours of others' work were clocked within those of the basic wage, too.
bool RecalcHoursCategoryA(const HourCodes& imported, int batch)
{
    std::vector<HoursRow> ofOthers = ReadHours("mdaHod<>0", codes::kHourlyWageOfOthers, imported.second ? batch : 0);
    std::vector<HoursRow> basic = ReadHours(kOfCategoryA, codes::kBasicWage, imported.first ? batch : 0);
    bool isChanged = false;
    for (HoursRow& row : ofOthers) {
        const auto whole = std::ranges::find(basic, row.employment, &HoursRow::employment);
        if (whole == basic.end()) continue;
        SetHours(row, std::min(row.hours, whole->hours));
        SetHours(*whole, whole->hours - row.hours);
        isChanged = true;
    }
    return isChanged;
}

}

bool RecalcHours(const HourCodes& imported, int batch, ImportProtocol& protocol)
{
    return ShdGlob().Customer().importsClockedHours ? RecalcHoursAttendance(protocol) : RecalcHoursCategoryA(imported, batch);
}

void ReturnHours(int batch)
{
    const bool hasOwn = !ReadHours("1=1", codes::kBasicWage, batch).empty(); // then nothing was taken for it
    if (!ShdGlob().Customer().importsHoursOfOthers || hasOwn) return;
    // What was typed since then is whole.
    const QString reduced = QStringLiteral(" AND (mdaCisDavky>0 OR mdaId<(SELECT MIN(mdaId) FROM mdaMesData WHERE mdaCisDavky=%1))");
    std::vector<HoursRow> basic = ReadHours(kOfCategoryA + reduced.arg(batch), codes::kBasicWage);
    for (const HoursRow& row : ReadHours("mdaHod<>0", codes::kHourlyWageOfOthers, batch))
        if (const auto whole = std::ranges::find(basic, row.employment, &HoursRow::employment); whole != basic.end())
            SetHours(*whole, whole->hours + row.hours);
}
