#include "payroll/registers/vacations.h"
#include "core/db.h"
#include "payroll/calc/formulas.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <array>

namespace {

// {year} stands for the current one.
constexpr char kWho[] =
    "kdaCisPrac, kdoInternalName, DruhPPV, Aktivni, hsCislo, hsNazev, pwpCode, pwpName, posCode, posName, Vedouci, kdaDatVZPV, "
    "kdaDatKonPV, "
    "CASE WHEN YEAR(kdaDatVZPV)={year} THEN kdaDatVZPV END AS PPVOd, CASE WHEN YEAR(kdaDatKonPV)={year} THEN kdaDatKonPV END AS PPVDo";
constexpr char kFromEntitled[] =
    " FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId INNER JOIN (SELECT kdaId AS IdentId, DruhPPV, Aktivni, MaxDatKonPV, hsCislo, "
    "hsNazev, pwpCode, pwpName, posCode, posName, Vedouci FROM acvPracPomIdent) I ON IdentId=kdaId AND ISNULL(kdaDovPocTydnu,0)>0";

constexpr char kUsedInYear[] =
    " LEFT JOIN (SELECT vkd_kdaId, SUM(vkdDovMin) AS vkdDovMin, SUM(vkdDovBez) AS vkdDovBez, SUM(vkdDovDalsi) AS vkdDovDalsi, "
    "SUM(vkdDovDodat) AS vkdDovDodat FROM vkdMzdList INNER JOIN cisObdobi ON obdId=vkd_obdId AND obd_rokId={year} AND obdStav=2 GROUP BY "
    "vkd_kdaId) V ON vkd_kdaId=kdaId";

QString InYear(const QString& sql) { return QString(sql).replace("{year}", QString::number(ShdGlob().CurrentPeriod().year)); }

// The kinds in the order in which they are drawn.
struct VacationKind {
    const char *atStart, *used, *next;
};
constexpr std::array kKinds = {VacationKind{"kdaDovMin", "vkdDovMin", "DovMinNext"}, VacationKind{"kdaDovBez", "vkdDovBez", "DovBezNext"},
    VacationKind{"kdaDovDalsi", "vkdDovDalsi", "DovDalsiNext"}, VacationKind{"kdaDovDodat", "vkdDovDodat", "DovDodatNext"}};
constexpr size_t kThisYears = 1, kSupplementary = 3; // places in it
constexpr int kOneOrderForAll = 202104; // since then nobody draws the supplementary vacation first
using Hours = std::array<double, kKinds.size()>;

constexpr double kNoise = 1e-6;

constexpr int kFirstYearInHours = 2021;
constexpr int kAgreementToWork = 6, kAgreementToPerform = 7; // kinds of employment

struct MonthRepair { // statements; empty: nothing to change
    QString wageSheet, balances;
};

Hours Read(const DataSet& month, const char* VacationKind::*column)
{
    Hours hours{};
    for (size_t kind = 0; kind < hours.size(); ++kind) hours[kind] = month.Value(kKinds[kind].*column).ToDouble();
    return hours;
}

bool AreSame(const Hours& a, const Hours& b)
{
    return std::ranges::equal(a, b, [](double one, double other) { return std::abs(one - other) < kNoise; });
}

QString Update(const QString& table, const char* VacationKind::*column, const Hours& hours, const QString& condition)
{
    QStringList changes;
    for (size_t kind = 0; kind < hours.size(); ++kind)
        changes.append(QLatin1StringView(kKinds[kind].*column) + '=' + GetDB().FormatVariant(hours[kind]));
    return "UPDATE " + table + " SET " + changes.join(", ") + " WHERE " + condition;
}

// What was taken in the month, by kinds.
Hours SplitTaken(const DataSet& month)
{
    const Hours balances = Read(month, &VacationKind::atStart);
    std::array<size_t, kKinds.size()> order{0, 1, 2, 3};
    if (ShdGlob().Customer().supplementaryVacationFirst && month.Value("kda_obdId").ToInt() < kOneOrderForAll)
        std::ranges::rotate(order, order.begin() + kSupplementary);
    double left = month.Value("vpaDov3000").ToDouble() + month.Value("vpaDov3500").ToDouble();
    Hours used{};
    for (const size_t kind : order) {
        used[kind] = std::min(left, balances[kind]);
        left -= used[kind];
    }
    return used;
}

Hours BalancesAfter(const DataSet& month, const Hours& used)
{
    Hours balances = Read(month, &VacationKind::atStart);
    if (month.Value("kda_obdId").ToInt() % 100 == 1) balances[kThisYears] = month.Value("kdaDovNezkr").ToDouble();
    for (size_t kind = 0; kind < balances.size(); ++kind) balances[kind] = std::max(0.0, balances[kind] - used[kind]);
    balances[kThisYears] = std::min(balances[kThisYears], month.Value("DovNezkrNext").ToDouble());
    return balances;
}

MonthRepair FindRepair(const DataSet& month)
{
    MonthRepair repair;
    if (month.IsEmpty()) return repair;
    const int kdaId = int(month.Value("kdaId").ToInt()), obdId = int(month.Value("kda_obdId").ToInt());
    const Hours used = SplitTaken(month);
    if (!AreSame(used, Read(month, &VacationKind::used)))
        repair.wageSheet =
            Update("vkdMzdList", &VacationKind::used, used, QStringLiteral("vkd_kdaId=%1 AND vkd_obdId=%2").arg(kdaId).arg(obdId));
    const Hours balances = BalancesAfter(month, used);
    if (month.Value("ObdobiNext").IsNull() || AreSame(balances, Read(month, &VacationKind::next))) return repair;
    const bool isLast = obdId == ShdGlob().LastClosedPeriod().obdId;
    const QString next = isLast ? QString() : QStringLiteral(" AND kda_obdId=%1").arg(IncObdobi(obdId, 1));
    repair.balances =
        Update(isLast ? "kdaPracPom" : "zkdaPracPom", &VacationKind::atStart, balances, QStringLiteral("kdaId=%1%2").arg(kdaId).arg(next));
    return repair;
}

bool IsWanted(const MonthRepair& repair)
{
    const QString question = QStringLiteral("VKD:%1\r\nKDA:%2\r\n\r\nZapsat?").arg(repair.wageSheet, repair.balances);
    return FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}

}

bool KontrolaNarokuDovolene(DataSet& employment)
{
    const PayrollPeriod& period = ShdGlob().CurrentPeriod();
    if (period.year < kFirstYearInHours) return false;
    const auto number = [&](const char* field) { return employment.Value(field).ToDouble(); };
    const int kind =
        int(ShdGlob().Lists().Get("cis140").GetDataSet().LookupValue("cisId", {employment.Value("kdaPPVDruh_cisId")}, "cisNumKod").ToInt());
    if (number("kdaDovPocTydnu") > 0 && kind != kAgreementToWork && kind != kAgreementToPerform && number("kdaPdSkut") == 0) {
        FwMessageDlg(QStringLiteral("Chybí údaje rozhodné pro stanovení dovolené"), DialogType::Information);
        return false;
    }
    const Variant drawn = GetDB().Value("SELECT SUM(vkdDovBez) FROM vkdMzdList WHERE vkd_kdaId=@id AND vkd_obdId>@year AND vkd_obdId<@now",
        {{"id", employment.Value("kdaId")}, {"year", period.year * 100}, {"now", period.obdId}});
    const payroll::VacationClaim claim{.obdId = period.obdId,
        .druhPPV = kind,
        .from = employment.Value("kdaDatVZPV").ToDate(),
        .to = employment.Value("kdaDatKonPV").ToDate(),
        .weeks = number("kdaDovPocTydnu"),
        .dailyHours = number("kdaPdSkut"),
        .daysAWeek = number("kdaPdRozvrh"),
        .shortening = number("kdaDovKracA"),
        .worked = number("kdaDovOdprD"),
        .notWorked = number("kdaDovNezD"),
        .coveredDays = number("kdaDovRokKd"),
        .coveredDayHours = number("kdaDovRokTPD"),
        .drawn = drawn.ToDouble()};
    const double full = number("kdaDovNezkr"), remaining = number("kdaDovBez");
    payroll::VacationBalance balance{.full = full, .remaining = remaining};
    payroll::VypocetNarokuDovolene(claim, balance);
    if (balance.full == full && balance.remaining == remaining) return false;

    const bool editing = employment.IsEditing();
    if (!editing && !employment.Edit()) return false;
    employment.SetValue("kdaDovNezkr", balance.full);
    employment.SetValue("kdaDovBez", balance.remaining);
    return editing || employment.Post();
}

QString VacationBalancesSQL()
{
    return InYear(QStringLiteral(
        "SELECT kdaId, kda_kdoId, kdaPPVDruh_cisId, kdaPdSkut, kdaPdZakon, kdaPdRozvrh, kdaDovRokTPD, kdaDovRokKd, "
        "kdaDovPocTydnu, kdaDovNezkr, kdaDovNarok, kdaDovNezkrDalsi, kdaDovMin, kdaDovBez, kdaDovDalsi, kdaDovDodat, "
        "kdaDovKracA, kdaDovKracD, kdaDovOdprD, kdaDovNezD, kdaDovAbsH, kdaDovKrAbs, vkdDovMin, vkdDovBez, vkdDovDalsi, "
        "vkdDovDodat, %1%2%3 WHERE {year} BETWEEN YEAR(kdaDatVZPV) AND YEAR(MaxDatKonPV)%4 ORDER BY kdoInternalName, kdaCisPrac")
                      .arg(kWho, kFromEntitled, kUsedInYear, VisibleEmploymentsCondition()));
}

QString VacationMonthsSQL()
{
    return InYear(QStringLiteral("SELECT M.*, ISNULL(kdaDovBez,0)-ISNULL(vkdDovBez,0)-ISNULL(DovBezNext,0) AS Rozdil, K.* FROM "
                                 "acvDovolenaMesic M INNER JOIN (SELECT kdaId AS EmploymentId, %1%2 WHERE 1=1%3) K ON "
                                 "EmploymentId=M.kdaId WHERE kda_obdId BETWEEN {year}*100+1 AND %4")
                      .arg(kWho, kFromEntitled, VisibleEmploymentsCondition(), QString::number(ShdGlob().LastClosedPeriod().obdId)));
}

bool RepairVacationMonths(int kdaId, int fromObdId)
{
    bool written = false;
    for (int obdId = fromObdId; obdId <= ShdGlob().LastClosedPeriod().obdId; obdId = IncObdobi(obdId, 1)) {
        const auto month = GetDB().CreateDS(
            QStringLiteral("SELECT * FROM (%1) kda WHERE kdaId=%2 AND kda_obdId=%3").arg(VacationMonthsSQL()).arg(kdaId).arg(obdId), false);
        month->Open();
        const MonthRepair repair = FindRepair(*month);
        if (repair.wageSheet.isEmpty() && repair.balances.isEmpty()) {
            FwMessageDlg(QStringLiteral("Za období %1 žádná oprava").arg(obdId), DialogType::Information);
            continue;
        }
        if (!IsWanted(repair)) {
            FwMessageDlg(QStringLiteral("RollBack"), DialogType::Error);
            break;
        }
        const bool isWritten = GetDB().RunInTransaction([&] {
            return std::ranges::all_of(std::array{repair.wageSheet, repair.balances},
                [](const QString& statement) { return statement.isEmpty() || GetDB().ExecSQL(statement); });
        });
        if (!isWritten) break;
        written = true;
    }
    return written;
}
