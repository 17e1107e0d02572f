// A list of settings in two columns, each with the editor that suits it.
#pragma once
#include "controls/grid_view.h"
#include <map>

struct SettingRow {
    QString caption = {};
    // Its editor, from EditorFor; nullptr: a heading, or a gap when there is no caption either.
    EditProperties* editor = nullptr;
    std::function<Variant()> get = {};
    std::function<void(const Variant&)> set = {};
};

struct ImageComboItem;
std::vector<ImageComboItem> SettingChoices(const QStringList& choices); // shown in the program's language

class SettingsList {
public:
    explicit SettingsList(TfwGridView& view); // an empty table view without data
    void Show(std::vector<SettingRow> rows);
    // Of an edit kind; "a|b" are the values that an image combo box offers. Lives as long as the list.
    EditProperties* EditorFor(const QString& propertiesClass, const QString& choices = {});
    EditProperties* EditorFor(const NamedProperty& property); // by its type
    std::function<void()> OnEdited; // after a setting was written

private:
    TfwGridView& view_;
    TfwGridColumn &caption_, &value_;
    std::vector<SettingRow> rows_;
    std::map<std::pair<QString, QString>, std::unique_ptr<EditProperties>> editors_;
    TfwStyle heading_;
};
