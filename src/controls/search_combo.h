// Finds a record by typing: half a second after the last letter it opens the records that the form found for the text. Its
// value is the key of the chosen record.
#pragma once
#include "controls/drop_down_edit.h"
#include "data/data_source.h"
#include <QTimer>

class TfwGrid;
class TfwGridView;

class TfwSearchComboBoxProperties : public KindProperties<DropDownProperties, "TfwSearchComboBoxProperties", "fwSearchComboBox"> {
public:
    TfwSearchComboBoxProperties() { ImmediatePost = true; }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    bool ShowsOtherText() const override { return true; }

    Property<QString> KeyFieldName{this, "KeyFieldName"};
    Property<QString> ListFieldNames{this, "ListFieldNames"}, ListFieldWidths{this, "ListFieldWidths"}; // separated by ";"
    Property<QPointer<DataSource>> GridDataSource{this, "GridDataSource"}; // of the records found
    Property<QPointer<DataSource>> ListSource{this, "ListSource"}; // for the form's own use
    // Prepares the data set for the typed text; the list opens it.
    Event<CustomEdit&, DataSet*, const QString& /*text*/> OnSetSearchGridQuery{this, "OnSetSearchGridQuery"};
    Event<const Variant& /*key*/, Variant& /*shown*/> OnGetResultListValue{this, "OnGetResultListValue"};
};

class TfwCustomSearchComboBox : public EditOf<TfwSearchComboBoxProperties, CustomDropDownEdit> {
public:
    explicit TfwCustomSearchComboBox(
        QWidget* parent, std::unique_ptr<EditProperties> properties = std::make_unique<TfwSearchComboBoxProperties>());
    bool CanModify() const override;

protected:
    bool ReadInput(Variant& value, QString& error) const override;
    QWidget* PopupContent() override;
    bool PreparePopup() override;
    QSize PopupSize() override;
    bool ContentTakesKeys() const override { return true; }
    bool HandleKey(QKeyEvent& key) override;
    void Left() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool ListKey(QKeyEvent& key); // false: the list moves its focus
    void ChooseRecord();
    TfwGrid* grid_ = nullptr;
    TfwGridView* found_ = nullptr;
    QTimer wait_;
};
using TfwSearchComboBox = FreeEdit<TfwCustomSearchComboBox, "TfwSearchComboBox">;
