#include "efiling/employer_report/selection.h"
#include "payroll/registers/visible_people.h"
#include <algorithm>

namespace {

constexpr char kEmployments[] =
    R"(SELECT kdaId, kdaCisPrac, kdoInternalName, ISNULL(NULLIF(kdo_czemKod, ''), 'CZ') AS Stat, hsCislo, hsNazev, kdaDatVZPV,
  ISNULL(kdaDatVznikPoj, kdaDatVZPV) AS DatNastup, kdaDatKonPV, DC.cisKod AS KodDruhCinn, DC.cisPopis AS DruhCinn,
  DtDohlaseni, DtPrihlaska, DtOdhlaska, DtPreRegP, DtPreRegO
FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisCisel DC ON DC.cisId=kdaDruhCinSoz_cisId
  LEFT JOIN cisStred ON hsId=kdaHs_hsId
  LEFT JOIN (SELECT jmhr_kdaId, MAX(CASE WHEN jmhr10008=0 THEN jmhr10005 END) AS DtDohlaseni,
    MAX(CASE WHEN jmhr10008=1 THEN jmhr10005 END) AS DtPrihlaska, MAX(CASE WHEN jmhr10008=2 THEN jmhr10005 END) AS DtOdhlaska
    FROM jmhRegZec GROUP BY jmhr_kdaId) R ON jmhr_kdaId=kdaId
  LEFT JOIN (SELECT jmhp_kdaId, MAX(CASE WHEN jmhp10008=9 THEN jmhp10005 END) AS DtPreRegP,
    MAX(CASE WHEN jmhp10008=10 THEN jmhp10005 END) AS DtPreRegO FROM jmhPreZec GROUP BY jmhp_kdaId) P ON jmhp_kdaId=kdaId
WHERE ISNULL(kdaBezPPV, 0)=0 AND kdaArchiv=0 AND %1%2)";

// The report began with 2026: what had ended before is never told.
constexpr char kNewestFirst[] = "DatNastup DESC, ";

struct Selection {
    ReportedAction action;
    const char* condition;
    const char* order = "";
};
constexpr Selection kSelections[] = {
    {ReportedAction::Completion,
        "DtDohlaseni IS NULL AND DtPrihlaska IS NULL AND ISNULL(kdaPpvID, '')<>'' AND (kdaDatKonPV IS NULL OR kdaDatKonPV>='2026-01-01')",
        kNewestFirst},
    {ReportedAction::Registration, "DtPrihlaska IS NULL AND ISNULL(kdaPpvID, '')='' AND ISNULL(kdaDatVznikPoj, kdaDatVZPV)>='2026-01-01'",
        kNewestFirst},
    {ReportedAction::Deregistration, "DtOdhlaska IS NULL AND ISNULL(kdaPpvID, '')<>'' AND kdaDatKonPV<=GETDATE()", "kdaDatKonPV DESC, "},
    {ReportedAction::ExpectedStart, // not tomorrow's: today has begun
        "ISNULL(NULLIF(kdo_czemKod, ''), 'CZ')='CZ' AND DtPreRegP IS NULL AND DtPreRegO IS NULL AND ISNULL(kdaDatVznikPoj, kdaDatVZPV) "
        "BETWEEN DATEADD(day, 1, GETDATE()) AND DATEADD(day, 7, GETDATE())",
        kNewestFirst},
};
constexpr Selection kOfKnown{{}, "ISNULL(kdoOsobaID, '')<>'' AND ISNULL(kdaPpvID, '')<>''"}; // for all other actions

// Registered, and gone before the answer's number was typed in
constexpr char kUnanswered[] = "DtOdhlaska IS NULL AND DtPrihlaska IS NOT NULL AND ISNULL(kdaPpvID, '')='' AND kdaDatKonPV<=GETDATE()";

QString EmploymentsWhere(const char* condition)
{
    return QString::fromUtf8(kEmployments).arg(QString::fromUtf8(condition), VisibleEmploymentsCondition());
}

const Selection& FindSelection(ReportedAction action)
{
    const auto own = std::ranges::find(kSelections, action, &Selection::action);
    return own == std::end(kSelections) ? kOfKnown : *own;
}

}

QString ReportableEmployments(ReportedAction action) { return EmploymentsWhere(FindSelection(action).condition); }

QString UnansweredLeaversSQL() { return EmploymentsWhere(kUnanswered) + " ORDER BY kdoInternalName, kdaId"; }

QString ReportableEmploymentsSQL(ReportedAction action)
{
    return ReportableEmployments(action) + " ORDER BY " + FindSelection(action).order + "kdoInternalName, kdaId";
}
