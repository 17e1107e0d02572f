#include "forms/screen_controls.h"
#include "base/formats.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/key_lists.h"
#include "forms/form_container.h"
#include <QKeyEvent>

void AddGridColumns(TfwGridView& view, std::span<const GridColumn> columns)
{
    const bool banded = view.GetKind() == TfwGridView::Kind::Banded;
    QString band = QString::fromUtf8(columns[0].band);
    if (banded) (view.ItemCount() > 0 ? view.Bands.Add() : view.Bands.Items(0)).Caption = band;
    for (const GridColumn& column : columns) {
        if (const QString next = QString::fromUtf8(column.band); banded && next != band) view.Bands.Add().Caption = band = next;
        TfwGridColumn& item = view.CreateColumn(column.field);
        item.Caption = QString::fromUtf8(column.caption);
        if (column.width > 0) item.Width = column.width;
        if (banded) item.SetBandIndex(view.Bands.Count() - 1);
        if (column.editor || column.format) item.SetPropertiesClass(column.editor ? column.editor : "TfwNumberEditProperties");
        if (auto* const box = dynamic_cast<TfwCheckBoxProperties*>(&item.GetProperties()))
            box->NullStyle = NullStyle::Unchecked; // empty means no
        if (column.format) item.GetProperties().Find("DisplayFormat")->Set(QString(column.format));
    }
}

void ReadForSelected(TfwGridView& view, const QString& keyField, const std::function<void()>& read)
{
    TfwGridDataController& rows = view.DataController;
    const auto keyOf = [&](int record) {
        const DataSet& data = *rows.GetDataSet();
        return data.ValueAt(record, data.FieldByName(keyField).Index()).ToText();
    };
    const QString focused = rows.FocusedRecord() < 0 ? QString() : keyOf(rows.FocusedRecord());
    QSet<QString> selected;
    for (const int record : rows.SelectedRecords()) selected.insert(keyOf(record));
    read();
    if (selected.isEmpty()) return;
    std::vector<int> found;
    for (int record = 0; record < rows.RecordCount(); ++record)
        if (selected.contains(keyOf(record))) found.insert(keyOf(record) == focused ? found.begin() : found.end(), record);
    rows.Unfocus();
    if (!found.empty()) rows.FocusRecord(found.front());
    for (const int record : found) {
        rows.SetSelectionAnchor(rows.RowOfRecord(record));
        rows.SelectRow(rows.RowOfRecord(record), TfwGridDataController::Select::AddRange);
    }
}

void LeaveZerosBlank(TfwGridView& view)
{
    view.OnCustomDrawCell = [](QPainter&, TfwGridView&, const GridCell& cell) {
        double number = 1;
        return !cell.focused && Formats::Current().ReadNumber(cell.item->TextOf(cell.record), number) && number == 0;
    };
}

TfwGridView* GetGridView(QWidget* control)
{
    auto* grid = dynamic_cast<TfwGrid*>(control);
    return grid ? grid->ActiveView() : nullptr;
}

Variant FieldValueOrNull(const IfwFormContainer& container, const QString& field)
{
    return container.IsMasterEmpty() || container.IsMasterInserting() ? Variant() : container.GetMasterFieldValue(field);
}

void FillComboItemsSQL(TfwComboBoxProperties& combo, const QString& sql)
{
    std::vector<ComboItem> items;
    for (const QString& value : ReadFirstColumn(sql))
        if (!value.trimmed().isEmpty()) items.emplace_back(value);
    combo.Items = items;
}

void AddComboItem(TfwComboBoxProperties& combo, const QString& text)
{
    std::vector<ComboItem> items = combo.Items();
    const auto same = [&](const ComboItem& item) { return item.text.compare(text, Qt::CaseInsensitive) == 0; };
    if (text.trimmed().isEmpty() || std::any_of(items.begin(), items.end(), same)) return;
    items.emplace_back(text);
    combo.Items = items;
}

namespace {
class SignKeyFilter : public QObject {
public:
    using QObject::QObject;
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress) return false;
        const QString typed = static_cast<QKeyEvent*>(event)->text();
        return typed == "+" || typed == "-";
    }
};
}

void IgnoreSignKeys(QWidget& editor)
{
    const auto* edit = dynamic_cast<CustomEdit*>(&editor);
    (edit ? edit->Input() : &editor)->installEventFilter(new SignKeyFilter(&editor));
}
