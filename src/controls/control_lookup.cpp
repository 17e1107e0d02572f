/*
 * Finds the list that a lookup editor or column chooses from, and the key field in it.
 * LookupPlaceOf first reduces the control to its properties and field; the list then comes from
 * the properties' own source or, failing that, from the field's lookup data set. GetLookupKeyField
 * has to make the same choice as GetLookupDataSet, or the key would be sought in the wrong list.
 */
#include "controls/control_lookup.h"
#include "base/texts.h"
#include "controls/access_control.h"
#include "controls/grid_view.h"
#include "controls/search_combo.h"

namespace {
struct LookupPlace {
    const EditProperties* properties = nullptr;
    const Field* field = nullptr;
};

LookupPlace LookupPlaceOf(QObject* control)
{
    if (const auto* edit = dynamic_cast<CustomEdit*>(control)) return {&edit->ActiveProperties(), edit->CurrentField()};
    const auto* view = dynamic_cast<TfwGridView*>(control);
    const TfwGridColumn* column = view ? view->Controller.FocusedItem() : dynamic_cast<TfwGridColumn*>(control);
    return column ? LookupPlace{&column->GetProperties(), column->GetField()} : LookupPlace{};
}
}

DataSet* GetLookupDataSet(QObject* control)
{
    const LookupPlace place = LookupPlaceOf(control);
    const auto* lookup = dynamic_cast<const LookupProperties*>(place.properties);
    if (lookup && lookup->ListSource()) return lookup->ListSource()->GetDataSet();
    // A search combo box without a grid source ends here with null; the field's lookup data set is
    // not tried for it.
    if (const auto* search = dynamic_cast<const TfwSearchComboBoxProperties*>(place.properties))
        return search->GridDataSource() ? search->GridDataSource()->GetDataSet() : nullptr;
    return place.field ? place.field->LookupDataSet.data() : nullptr;
}

Field* GetLookupKeyField(QObject* control)
{
    const DataSet* list = GetLookupDataSet(control);
    if (!list) return nullptr;
    const LookupPlace place = LookupPlaceOf(control);
    if (const auto* search = dynamic_cast<const TfwSearchComboBoxProperties*>(place.properties))
        return list->FindField(search->KeyFieldName());
    const auto* lookup = dynamic_cast<const LookupProperties*>(place.properties);
    // The field can't be null here: a list was found, and neither a search combo box nor a list
    // source gave it, so it came from the field.
    const QString keys = lookup && lookup->ListSource() ? lookup->KeyFieldNames() : place.field->LookupKeyFields;
    // Of several key names only the first counts.
    return list->FindField(GetToken(keys, 0));
}

void SetLookupColumnWidths(LookupProperties& properties, const QString& widths)
{
    std::vector<ListColumn> columns = properties.ShownColumns();
    int sum = 0;
    for (size_t i = 0; i < columns.size(); ++i) {
        // What isn't a number becomes 0 and changes nothing. With two columns of 100, "60;x" gives
        // 60 and 100, and the popup is 160 wide.
        const int width = GetToken(widths, int(i)).trimmed().toInt();
        if (width > 0) columns[i].width = width;
        sum += columns[i].width;
    }
    // Columns and popup width belong together, so both are set within one update.
    properties.BeginUpdate();
    properties.ListColumns = std::move(columns);
    properties.PopupWidth = sum;
    properties.EndUpdate();
}

void SetControlReadOnly(QObject* control, bool readOnly)
{
    auto* access = dynamic_cast<IfwControlAccess*>(control);
    if (access)
        access->SetAccess(AccessFlags(readOnly ? access->GetAccess() | faControlReadOnly : access->GetAccess() & ~faControlReadOnly));
}
