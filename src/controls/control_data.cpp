/*
 * Finds the column, field, source, data set and properties behind a control by trying its possible
 * classes in turn with dynamic_cast. The answers build on each other: a field needs the data set
 * and the field name, the data set needs the source, and a null at one step passes through as
 * null. SetDataSourceReadOnly goes the other way, from a source to the controls on its links.
 */
#include "controls/control_data.h"
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "controls/pivot_grid.h"

namespace {

TfwGridView* ViewOf(QObject* control)
{
    if (auto* grid = dynamic_cast<TfwGrid*>(control)) return grid->ActiveView();
    if (auto* site = dynamic_cast<TfwGridSite*>(control)) return &site->View();
    return dynamic_cast<TfwGridView*>(control);
}

}

TfwGridColumn* GetControlColumn(QObject* control)
{
    if (auto* column = dynamic_cast<TfwGridColumn*>(control)) return column;
    if (const auto* edit = dynamic_cast<CustomEdit*>(control)) {
        // An editor on a form belongs to no column. One in a cell climbs its parents up to the
        // grid's site; if there is none, control ends as null and ViewOf gives null for it.
        if (!edit->InPlace()) return nullptr;
        while (control && !dynamic_cast<TfwGridSite*>(control)) control = control->parent();
    }
    TfwGridView* const view = ViewOf(control);
    return view ? view->Controller.FocusedItem() : nullptr;
}

QString GetControlFieldName(QObject* control)
{
    if (const auto* edit = dynamic_cast<CustomEdit*>(control)) return edit->Binding() ? edit->Binding()->FieldName() : QString();
    const TfwGridColumn* column = GetControlColumn(control);
    return column ? column->FieldName() : QString();
}

Field* GetControlField(QObject* control)
{
    const DataSet* dataSet = GetControlDataSet(control);
    return dataSet ? dataSet->FindField(GetControlFieldName(control)) : nullptr;
}

DataSource* GetControlDataSource(QObject* control)
{
    if (const auto* edit = dynamic_cast<CustomEdit*>(control)) return edit->Binding() ? edit->Binding()->Source() : nullptr;
    if (auto* column = dynamic_cast<TfwGridColumn*>(control)) return column->View().DataController.GetDataSource();
    if (auto* pivot = dynamic_cast<TfwDBPivotGrid*>(control)) return pivot->Data.GetDataSource();
    TfwGridView* const view = ViewOf(control);
    return view ? view->DataController.GetDataSource() : nullptr;
}

DataSet* GetControlDataSet(QObject* control)
{
    const DataSource* source = GetControlDataSource(control);
    return source ? source->GetDataSet() : nullptr;
}

EditProperties* GetControlProperties(QObject* control)
{
    if (const auto* edit = dynamic_cast<CustomEdit*>(control)) return &edit->ActiveProperties();
    const TfwGridColumn* column = GetControlColumn(control);
    return column ? &column->GetProperties() : nullptr;
}

void SetDataSourceReadOnly(DataSource& source, bool readOnly)
{
    // Goes through a copy, since SetAccess calls handlers that may add or remove links meanwhile.
    for (DataLink* link : std::vector(source.Links())) {
        link->ReadOnly = readOnly;
        // Not every owner has access flags; the link itself is read-only by then. Only
        // faDataReadOnly changes, so a control locked for another reason stays locked when the
        // data are released.
        if (auto* control = dynamic_cast<IfwControlAccess*>(link->Owner))
            control->SetAccess(AccessFlags(readOnly ? control->GetAccess() | faDataReadOnly : control->GetAccess() & ~faDataReadOnly));
    }
}
