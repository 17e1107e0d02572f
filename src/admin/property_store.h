// "Uložená rozložení": the layouts that users have stored, and those that everybody has at first.
#pragma once
#include "forms/record_form.h"
#include "forms/viewer.h"

class TfrmPropertyStoreViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;

private:
    void SaveToFile();
    void LoadFromFile();
};

class TfrmPropertyStoreEdit final : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    bool LoadRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
};
