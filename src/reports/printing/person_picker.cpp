#include "reports/printing/person_picker.h"
#include "forms/select_grid.h"

// The same dialog as everywhere, sorted as the report will be.
QStringList TfrmVyberOsobP::Pick(const ReportRows& offered, const std::vector<TRepColumnsRec>& columns, const QString& order)
{
    MemTable list;
    ReportRows(offered).HandOver(list); // the report still needs them, so they are copied
    TfrmShdSelectGrid dialog(QStringLiteral("frmVyberOsobP"));
    dialog.srcVyber.SetDataSet(&list);
    for (const TRepColumnsRec& column : columns) dialog.Columns.push_back({column.Name, column.Caption, (column.Marks & Hidden) != 0});
    dialog.SetColumns();
    TfwGridView& view = dialog.View();
    for (const QString& field : order.split(';', Qt::SkipEmptyParts))
        if (TfwGridColumn* const column = view.GetColumnByFieldName(field); column && column->Visible())
            column->SetSortOrder(SortOrder::Ascending);
    return dialog.Execute() ? dialog.SelectedValues(columns.at(0).Name) : QStringList();
}
