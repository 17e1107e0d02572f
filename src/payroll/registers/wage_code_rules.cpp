/*
 * Keeps mdkodZVP, the table of wage codes, in line with its rules. One part looks up which right
 * column governs a field, from a constant table. The other two write to the database: one copies
 * columns from a leading code to the rest of its ten, the other sets which codes are displayed.
 * Both stop at the first statement that fails and answer false.
 */
#include "payroll/registers/wage_code_rules.h"
#include "core/app.h"
#include "core/db.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include <algorithm>

namespace {

struct ChangeRight {
    const char *field, *right;
};
constexpr ChangeRight kChangeRights[] = {
    {"mdkodKod", "mdkodZmKod"},
    {"mdkodNazev", "mdkodZmNazev"},
    {"mdkodFond_cisId", "mdkodZmFond"},
    {"mdkodVypocet_cisId", "mdkodZmVypoc"},
    {"mdkodProcVyp", "mdkodZmProc"},
    {"mdkodZuct_cisId", "mdkodZmZuct"},
    {"mdkodPrumPu", "mdkodZmPrum"},
    {"mdkodKontoPd", "mdkodZmKontoPd"},
    {"mdkodPodily", "mdkodZmPodily"},
    {"mdkodExekuce", "mdkodZmExekuce"},
    {"mdkodVzp", "mdkodZmVZP"},
    {"mdkodSoz", "mdkodZmSOZ"},
    {"mdkod_zpzId", "mdkodZmDan"},
};

struct FamilyRule {
    const char* column;
    int leader; // the others of its ten follow it
};
constexpr FamilyRule kFamilyRules[] = {
    {"mdkodKl_zakazka", payroll::codes::kBasicWage}, {"mdkodTrid", payroll::codes::kBasicWage}, {"mdkodTrid", payroll::codes::kPayOut}};

}

const char* GetWageCodeRight(const QString& field)
{
    // Case is ignored, so MDKODKOD finds the right of mdkodKod too.
    const auto found = std::ranges::find_if(
        kChangeRights, [&](const ChangeRight& one) { return field.compare(QLatin1StringView(one.field), Qt::CaseInsensitive) == 0; });
    return found == std::end(kChangeRights) ? nullptr : found->right;
}

bool IsPaidOutAsUsual(int mdkodId) { return payroll::codes::kAdvances.Has(mdkodId) || payroll::codes::kPayOuts.Has(mdkodId); }

bool AlignWageCodeFamilies()
{
    return GetDB().RunInTransaction([] {
        return std::ranges::all_of(kFamilyRules, [](const FamilyRule& rule) {
            // The division is one of whole numbers: leader 1310 gives mdkodId/10=131, which takes
            // in 1310 to 1319. The leader is among them and gets its own value back. Without a row
            // for the leader the join is empty and nothing changes.
            return GetDB().ExecSQL(
                QStringLiteral("UPDATE F SET %1=L.%1 FROM mdkodZVP F INNER JOIN mdkodZVP L ON L.mdkodId=%2 WHERE F.mdkodId/10=%3")
                    .arg(rule.column)
                    .arg(rule.leader)
                    .arg(rule.leader / 10));
        });
    });
}

bool UpdateWageCodeVisibility(bool inTheirTable)
{
    const bool showsAll = inTheirTable && GetApp().IsBuiltInAdmin();
    return std::ranges::all_of(ShdGlob().Customer().wageCodes, [&](const auto& code) {
        const int shown = showsAll || code.second;
        // One condition serves both the test and the update, so a row is written only when its
        // value differs.
        const QString differs = QStringLiteral("mdkodId=%1 AND mdkodKl_Zobraz<>%2").arg(code.first).arg(shown);
        if (!GetDB().Exists("mdkodZVP WHERE " + differs)) return true; // nobody waits at the start while somebody else calculates
        return GetDB().ExecSQL(QStringLiteral("UPDATE mdkodZVP SET mdkodKl_Zobraz=%1 WHERE ").arg(shown) + differs);
    });
}
