/*
 * Builds a lookup field on a shared list, limited to valid rows.
 */
#include "personnel/screens/pickers.h"
#include "forms/lookups.h"
#include "payroll/registers/shared_data.h"

Node PickFrom(TfwRecordForm& form, const char* field, const char* caption, const char* list, const char* shown, const char* listKey,
    std::function<QString()> condition)
{
    // Without listKey the list's own key is used. The lambda keeps `field` as a bare pointer, so
    // pass a literal.
    return Lookup(field, QString::fromUtf8(caption), list, listKey ? listKey : ShdGlob().Lists().Get(list).GetKeyField(), shown)
        .With(OnlyValidRows(std::move(condition)))
        .With([&form, field](QWidget& control) { AddFormCall(form, control, field); });
}
