/*
 * Decides by the code of a way of paying which values and scales apply, partly by its tens and
 * partly by short lists of codes.
 */
#include "payroll/registers/profession_rules.h"
#include "payroll/registers/payroll_parameters.h"
#include <algorithm>

namespace {

constexpr int kHourlyReward = 85;
constexpr int kWithProfessionBonus[] = {52, 56};
constexpr int kWithScale[] = {12, 13, 16, 17, 18, 22, 26, 27, 32, 34, 42, 44, 53, 57};

template <size_t count> bool IsOneOf(const int (&codes)[count], int code) { return std::ranges::find(codes, code) != std::end(codes); }

}

bool TakesProfessionField(int wayOfPaying, const QString& field)
{
    // Division drops the fraction, so -1 gives 0 and takes none of the four fields named below. 57
    // gives 5 and takes saaTarif; 85 takes it only as the exception.
    const int tens = wayOfPaying / 10;
    if (field == "saaTarif") return (tens >= 1 && tens <= 5) || wayOfPaying == kHourlyReward;
    if (field == "saaTarifSm") return tens == 3 || tens == 4;
    if (field == "saaTarifPrum") return tens == 1 || tens == 3;
    return field != "saaProcPrem" || IsOneOf(kWithProfessionBonus, wayOfPaying);
}

bool HasBonusScale(int wayOfPaying) { return IsOneOf(kWithScale, wayOfPaying); }

QString OfferedWaysOfPaying()
{
    const bool pieceWork = GetPayrollParameter(payroll::parameter::pieceWork).ToBool(),
               collective = GetPayrollParameter(payroll::parameter::collectiveWage).ToBool();
    // Piece work alone leaves out 20 to 29 and 40 to 49, the collective wage alone 10 to 19 and 30
    // to 39.
    if (pieceWork && collective) return {};
    if (pieceWork) return QStringLiteral("(cisNumKod BETWEEN 10 AND 19 OR cisNumKod BETWEEN 30 AND 39 OR cisNumKod >= 50)");
    return collective ? QStringLiteral("(cisNumKod BETWEEN 20 AND 29 OR cisNumKod >= 40)") : QStringLiteral("cisNumKod >= 50");
}
