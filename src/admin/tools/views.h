// Stored lists that a company files in folders for its users, and the screen in which they open.
#pragma once
#include "controls/tree_list.h"
#include "core/fw_data_set.h"
#include "forms/viewer.h"

class QLabel;

// The folders with the views that the user may open.
class TfrmPohledy final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPohledy() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void UpdateActionStates() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    bool IsView(int record) const;
    void OpenView();
    std::unique_ptr<TfwDataSet> rows_;
    DataSource source_;
    TfwDBTreeList* tree_ = nullptr;
};

// One view, with the answers above it by which it was narrowed.
class TfrmPohledyFormsViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;

private:
    void ExportLoans();
    QLabel* parameters_ = nullptr;
};
