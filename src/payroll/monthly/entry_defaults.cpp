#include "payroll/monthly/entry_defaults.h"
#include "core/db.h"

EntryDefaults DefaultsOfEmployment(int kdaId)
{
    const SqlResult found = GetDB().Run("SELECT kdaHs_hsId, kda_saaId, kdaZakazka FROM kdaPracPom WHERE kdaId=@id", {{"id", kdaId}});
    const ResultSet& employment = found.sets.at(0);
    if (employment.Rows() == 0) return {};
    return {employment.At(0, 0), employment.At(0, 1), employment.At(0, 2)};
}

void FillEmpty(DataSet& row, const char* field, const Variant& value)
{
    if (row.Value(field).ToText().trimmed().isEmpty() && !value.IsEmpty()) row.SetValue(field, value);
}

void LearnDefaults(EntryDefaults& defaults, const DataSet& row, const PlaceFields& fields)
{
    for (const auto& [value, field] : {std::pair(&defaults.costCentre, fields.costCentre),
             std::pair(&defaults.profession, fields.profession), std::pair(&defaults.order, fields.order)})
        if (const Variant posted = row.Value(field); !posted.ToText().trimmed().isEmpty()) *value = posted;
}
