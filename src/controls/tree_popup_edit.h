// Picks a record of a code list whose records hang below each other: opens as a tree, its value is the key.
#pragma once
#include "controls/lookup_edit.h"

class TfwDBTreeList;
class TfwGridView;

void ShowToChooseFrom(TfwGridView& tree); // by whole rows, without a header

class TfwTreePopupEditProperties : public KindProperties<LookupProperties, "TfwTreePopupEditProperties", "fwTreePopup"> {
public:
    TfwTreePopupEditProperties()
    {
        PopupWidth = 350;
        PopupHeight = 300;
    }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override; // nothing while the list is closed

    Property<QString>& ListKeyFieldName = KeyFieldNames;
    Property<QString> ListParentFieldName{this, "ListParentFieldName"};

private:
    LinkedProperty keyName_{
        this, "ListKeyFieldName", [this] { return Variant(KeyFieldNames()); }, [this](const Variant& v) { KeyFieldNames = v.ToText(); }};
};

class TfwCustomTreePopupEdit : public EditOf<TfwTreePopupEditProperties, CustomDropDownEdit> {
public:
    using EditOf::EditOf;

protected:
    QWidget* PopupContent() override;
    bool PreparePopup() override;
    void PopupClosed() override;
    bool ContentTakesKeys() const override { return true; }
    void ApplyLook() override { Line().setReadOnly(true); }
    bool HandleKey(QKeyEvent& key) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    DataSet* List() const; // nullptr while it is closed or empty
    void ChooseNode();
    TfwDBTreeList* tree_ = nullptr;
};
using TfwTreePopupEdit = FreeEdit<TfwCustomTreePopupEdit, "TfwTreePopupEdit">;
