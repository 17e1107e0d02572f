// The editor of formatted text; its value is RTF.
#pragma once
#include "controls/edit_flavours.h"

class QTextEdit;

class TfwRichEditProperties : public KindProperties<EditProperties, "TfwRichEditProperties", "fwRichEdit"> {
public:
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override; // without formatting
    Property<bool> WantReturns{this, "WantReturns", true};
    Property<bool> WantTabs{this, "WantTabs"};
};

class TfwCustomRichEdit : public EditOf<TfwRichEditProperties> {
public:
    explicit TfwCustomRichEdit(QWidget* parent);
    QString Text() const override;
    void SelectAll() override;
    QTextEdit& Area() const { return *area_; }

protected:
    void ShowValue() override;
    bool ReadInput(Variant& value, QString& error) const override;
    void ApplyLook() override;
    void ApplyProperties() override;
    void CopySelection() override;
    bool HandleKey(QKeyEvent& key) override; // Ctrl+B, Ctrl+I, Ctrl+U
    bool NeedsKey(const QKeyEvent& key) const override;
    bool NeedsEnter() const override { return Active().WantReturns(); }
    int Lines() const override { return 5; }

private:
    QTextEdit* area_;
    bool showing_ = false;
};
using TfwRichEdit = FreeEdit<TfwCustomRichEdit, "TfwRichEdit">;
using TfwDBRichEdit = BoundEdit<TfwCustomRichEdit, "TfwDBRichEdit">;
using TfwEditRepositoryRichItem = RepositoryItem<TfwRichEditProperties, "TfwEditRepositoryRichItem">;
