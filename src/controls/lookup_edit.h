// The editor for code lists: its value is a key, its text and its list come from the rows of another data set.
#pragma once
#include "controls/search_list_edit.h"
#include "data/data_source.h"
#include <QHash>

struct ListColumn {
    QString fieldName;
    QString caption;
    int width = 0; // 0: by content
    bool operator==(const ListColumn&) const = default;
};

class LookupProperties : public ListProperties {
public:
    LookupProperties();
    ~LookupProperties() override;
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    bool ShowsOtherText() const override { return true; }
    std::vector<ListColumn> ShownColumns() const; // the columns, else the list fields

    Property<QPointer<DataSource>> ListSource{this, "ListSource"};
    Property<QString> KeyFieldNames{this, "KeyFieldNames"}, ListFieldNames{this, "ListFieldNames"};
    Property<std::vector<ListColumn>> ListColumns{this, "ListColumns"};
    Property<int> ListFieldIndex{this, "ListFieldIndex"}; // the column whose text stands in the editor
    Property<bool> ShowHeader{this, "ListOptions.ShowHeader"};
    std::function<QString()> OfferedRows; // the SQL condition by which forms narrow the list while it is open; may be empty

private:
    class Texts;
    std::unique_ptr<Texts> texts_;
};

class LookupEdit : public SearchListEdit {
public:
    using SearchListEdit::SearchListEdit;
    bool WriteField(Field& field, const Variant& value, QString& error) override;

protected:
    void FillList(PickList& list) override;
    void Picked(int row) override;
    void ButtonClicked(int index) override;
    int TextColumn() const override { return Settings().ListFieldIndex(); }

private:
    const LookupProperties& Settings() const { return static_cast<const LookupProperties&>(ActiveProperties()); }
    std::vector<Variant> keys_; // row by row
    Variant pickedKey_; // of a lookup field, whose value is the text
};

class TfwLookupComboBoxProperties : public KindProperties<LookupProperties, "TfwLookupComboBoxProperties", "fwLookupComboBox"> { };
using TfwCustomLookupComboBox = EditOf<TfwLookupComboBoxProperties, LookupEdit>;
using TfwLookupComboBox = FreeEdit<TfwCustomLookupComboBox, "TfwLookupComboBox">;
using TfwDBLookupComboBox = BoundEdit<TfwCustomLookupComboBox, "TfwDBLookupComboBox">;
using TfwEditRepositoryLookupComboBoxItem = RepositoryItem<TfwLookupComboBoxProperties, "TfwEditRepositoryLookupComboBoxItem">;

// The same with the look of a table: several columns under their headers.
class TfwExtLookupComboBoxProperties : public KindProperties<LookupProperties, "TfwExtLookupComboBoxProperties", "fwExtLookupComboBox"> {
public:
    TfwExtLookupComboBoxProperties() { ShowHeader = true; }
};
using TfwCustomExtLookupComboBox = EditOf<TfwExtLookupComboBoxProperties, LookupEdit>;
using TfwExtLookupComboBox = FreeEdit<TfwCustomExtLookupComboBox, "TfwExtLookupComboBox">;
using TfwEditRepositoryExtLookupComboBoxItem = RepositoryItem<TfwExtLookupComboBoxProperties, "TfwEditRepositoryExtLookupComboBoxItem">;
