// The editor of several lines.
#pragma once
#include "controls/edit_flavours.h"

class QPlainTextEdit;

class TfwMemoProperties : public KindProperties<EditProperties, "TfwMemoProperties", "fwMemo"> {
public:
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const override;
    Property<int> MaxLength{this, "MaxLength"};
    Property<bool> WordWrap{this, "WordWrap", true};
    Property<bool> WantReturns{this, "WantReturns", true};
    Property<bool> WantTabs{this, "WantTabs"};
};

class TfwCustomMemo : public EditOf<TfwMemoProperties> {
public:
    explicit TfwCustomMemo(QWidget* parent);
    QString Text() const override;
    void SetText(const QString& text); // as if it had been typed
    void SelectAll() override;

protected:
    void ShowValue() override;
    void ApplyLook() override;
    void ApplyProperties() override;
    void CopySelection() override;
    bool NeedsKey(const QKeyEvent& key) const override;
    bool NeedsEnter() const override { return Active().WantReturns(); }
    bool HandleKey(QKeyEvent& key) override;
    int Lines() const override { return 4; }

private:
    QPlainTextEdit* area_;
    bool showing_ = false;
};

using TfwMemo = FreeEdit<TfwCustomMemo, "TfwMemo">;
using TfwDBMemo = BoundEdit<TfwCustomMemo, "TfwDBMemo">;
using TfwEditRepositoryMemoItem = RepositoryItem<TfwMemoProperties, "TfwEditRepositoryMemoItem">;
