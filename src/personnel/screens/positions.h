// "Pracovní pozice": their list, and the page of one.
#pragma once
#include "forms/record_form.h"
#include "forms/viewer.h"
#include "personnel/positions.h"

class TfrmPerWorkPlaceViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;

private:
    void Copy();
};

class TfrmPerWorkPlaceEdit final : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    QWidget& FocusPanel() override { return *this; } // its code and name come first
    bool SaveRecord(TfwSaveInfo& info) override;
    void CloseRecord() override;
    bool PrepareDelete(const TfwParams& params) override;
    bool DeleteRecord(const TfwParams& params) override;

protected:
    int Entity() const override;
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakeHead() override;
    std::vector<Node> MakePages() override;
    DataSource* FindSource(const QString& name) override;

private:
    void AskWhoFollows();
    std::vector<FollowedChange> followed_; // what the post carries over
};
