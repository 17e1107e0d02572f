/*
 * Gets a new row's defaults from the employment, fills them into blank fields and renews them from
 * posted rows.
 */
#include "payroll/monthly/entry_defaults.h"
#include "core/query_rows.h"

EntryDefaults DefaultsOfEmployment(int kdaId)
{
    QueryRows employment("SELECT kdaHs_hsId,kda_saaId, kdaZakazka FROM kdaPracPom WHERE kdaId=@id", {{"id", kdaId}});
    // An unknown employment gives empty defaults, which FillEmpty doesn't write.
    if (!employment.Next()) return {};
    return {employment["kdaHs_hsId"], employment["kda_saaId"], employment["kdaZakazka"]};
}

void FillEmpty(DataSet& row, const char* field, const Variant& value)
{
    if (row.Value(field).ToText().trimmed().isEmpty() && !value.IsEmpty()) row.SetValue(field, value);
}

void LearnDefaults(EntryDefaults& defaults, const DataSet& row, const PlaceFields& fields)
{
    // Spaces alone count as blank: after order "A1", a row with "  " leaves "A1" as the default.
    for (const auto& [value, field] : {std::pair(&defaults.costCentre, fields.costCentre),
             std::pair(&defaults.profession, fields.profession), std::pair(&defaults.order, fields.order)})
        if (const Variant posted = row.Value(field); !posted.ToText().trimmed().isEmpty()) *value = posted;
}
