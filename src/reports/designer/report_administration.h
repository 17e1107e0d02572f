// "Správa sestav": administrators make, file and translate the reports of the catalogue.
#pragma once
#include "reports/designer/catalogue_page.h"

class DataSetsPage;
class ReportsPage;

class TfrmRepMan final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmRepMan() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override; // "LocateID": the report (repID) to begin with
    void CallInitialization(const TfwParams& params) override;
    void LoadStoredLayouts() override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override; // "RefreshModified": another window changed the report (repID)
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool canStay) override;
    void NewRecord() override { Page().NewRecord(); }
    void EditRecord() override { Page().EditRecord(); }
    void SaveRecord() override { Page().SaveRecord(); }
    void CancelRecord() override { Page().CancelRecord(); }
    void DeleteRecord() override { Page().DeleteRecord(); }
    void EditLangText() override { Page().EditLangText(); }
    void TranslatePanel() override { Page().TranslatePanel(); }
    void RefreshForm() override;

private:
    CataloguePage& Page() const; // the one in front
    void PageChanged();

    std::unique_ptr<CatalogueLists> lists_;
    TfwPageControl* pages_ = nullptr;
    ReportsPage* reports_ = nullptr;
    DataSetsPage* dataSets_ = nullptr;
};
