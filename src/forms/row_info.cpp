#include "forms/row_info.h"
#include "base/formats.h"
#include "controls/form_builder.h"
#include "forms/placed_fields.h"

TfwEntityRowInfoPanel::TfwEntityRowInfoPanel(QWidget& parent, TfwDataSet& master)
    : PageArea(&parent)
{
    source_.SetDataSet(&master.GetDataSet());
    auto* const fields = new PlacedFields;
    setWidget(fields);
    FormBuilder builder([this](const QString&) { return &source_; });
    const std::pair<const char*, QString> rows[] = {{"eitWhoInserted", InLanguage("Založil", "Inserted")},
        {"eitWhenInserted", InLanguage("Datum založení", "Date of insertion")}, {"eitWhoUpdated", InLanguage("Změnil", "Updated")},
        {"eitWhenUpdated", InLanguage("Datum změny", "Date of update")}};
    for (const auto& [field, caption] : rows) {
        QWidget& editor = *builder.Build(Text(field, caption), fields);
        editor.setEnabled(false);
        fields->Add(caption, editor);
    }
}

TfwEntityRowInfoPanel::~TfwEntityRowInfoPanel() { source_.SetDataSet(nullptr); } // editors go after it
