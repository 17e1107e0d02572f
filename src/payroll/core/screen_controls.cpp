#include "payroll/core/screen_controls.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "forms/form_container.h"
#include "payroll/registers/sql_texts.h"
#include <QKeyEvent>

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
