#include "payroll/monthly/input_cells.h"
#include <algorithm>

namespace {

constexpr const char* kTypedInputs[] = {"mdaOd", "mdaDo", "mdaDny", "mdaHod", "mdaPenRuc", "mda_hsId", "mda_saaId", "mdaZakazka"};
constexpr const char* kPassedInputs[] = {"mdaZaloha", "mdaStala", "mdaSpocit", "mdaPoznamka"};
constexpr int kWorkedOut = 2; // amounts of this kind

}

FieldUse UseOfInput(const WageCodeInputs& code, const QString& field, bool hasAgreedAmount)
{
    const auto isOneOf = [&](const auto& fields) { return std::ranges::any_of(fields, [&](const char* known) { return field == known; }); };
    const bool isTyped = isOneOf(kTypedInputs);
    if (!isTyped && !isOneOf(kPassedInputs)) return FieldUse::Shown;
    if (!code.IsKnown() || !code.Takes(field)) return FieldUse::None;
    const bool isWorkedOut = field == "mdaPenRuc" && code.amountKind == kWorkedOut && !hasAgreedAmount;
    return isTyped && !isWorkedOut ? FieldUse::Edited : FieldUse::Optional;
}
