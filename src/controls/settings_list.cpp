#include "controls/settings_list.h"
#include "controls/combo_edit.h"
#include "controls/edit_kinds.h"
#include "controls/setting_texts.h"
#include <algorithm>

SettingsList::SettingsList(TfwGridView& view)
    : view_(view)
    , caption_(view.CreateItem())
    , value_(view.CreateItem())
{
    constexpr int kCaptionWidth = 230, kValueWidth = 160;
    heading_.Bold = true;
    view.OptionsView.Header = false;
    view.OptionsBehavior.GoToNextCellOnEnter = true;
    caption_.Width = kCaptionWidth;
    caption_.Options.Editing = false;
    caption_.Options.Focusing = false;
    value_.Width = kValueWidth;
    value_.OnGetProperties = [this](TfwGridColumn&, int record) {
        return record >= 0 && record < int(rows_.size()) ? rows_[size_t(record)].editor : nullptr;
    };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn&, int record) {
        return record < int(rows_.size()) && rows_[size_t(record)].editor ? CellUse::Typed : CellUse::Closed;
    };
    view.OnEditValueChanged = [this](TfwGridView& v, TfwGridColumn& item) {
        const int record = v.DataController.FocusedRecord();
        const SettingRow row = rows_[size_t(record)]; // the list may be filled anew meanwhile
        row.set(v.DataController.Value(record, item.Data()));
        if (OnEdited) OnEdited();
    };
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) -> const TfwStyle* {
        return record >= 0 && record < int(rows_.size()) && !rows_[size_t(record)].editor ? &heading_ : nullptr;
    };
}

std::vector<ImageComboItem> SettingChoices(const QStringList& choices)
{
    std::vector<ImageComboItem> items;
    for (const QString& choice : choices) items.push_back({choice, SettingText(choice)});
    return items;
}

void SettingsList::Show(std::vector<SettingRow> rows)
{
    rows_ = std::move(rows);
    view_.BeginUpdate();
    view_.DataController.SetRecordCount(int(rows_.size()));
    for (size_t i = 0; i < rows_.size(); ++i) {
        view_.DataController.SetValue(int(i), caption_.Data(), rows_[i].caption);
        view_.DataController.SetValue(int(i), value_.Data(), rows_[i].get ? rows_[i].get() : Variant());
    }
    view_.EndUpdate();
    if (view_.Controller.FocusedItem()) return;
    const auto first = std::ranges::find_if(rows_, [](const SettingRow& row) { return row.editor; }); // no key leads there from a heading
    if (first == rows_.end()) return;
    view_.DataController.GoToRow(int(first - rows_.begin()));
    view_.Controller.SetFocusedItem(&value_);
}

EditProperties* SettingsList::EditorFor(const QString& propertiesClass, const QString& choices)
{
    auto& editor = editors_[{propertiesClass, choices}];
    if (editor) return editor.get();
    editor = CreateEditProperties(propertiesClass);
    editor->Alignment = HorzAlign::Left;
    editor->ImmediatePost = true; // a choice counts as soon as it is made
    if (auto* combo = dynamic_cast<TfwImageComboBoxProperties*>(editor.get())) combo->Items = SettingChoices(choices.split('|'));
    return editor.get();
}

EditProperties* SettingsList::EditorFor(const NamedProperty& property)
{
    if (const char* const* names = property.Choices()) {
        QStringList choices;
        for (; *names; ++names) choices.push_back(QLatin1String(*names));
        return EditorFor("TfwImageComboBoxProperties", choices.join('|'));
    }
    const Variant::Type type = property.Get().GetType();
    return EditorFor(type == Variant::Type::Boolean ? "TfwCheckBoxProperties"
            : type == Variant::Type::Integer        ? "TfwSpinEditProperties"
                                                    : "TfwMaskEditProperties");
}
