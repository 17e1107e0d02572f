// "Podklady pro ePodaní" that are kept: requests for refunds, one for each employee, of which many leave in one file.
#pragma once
#include "forms/edit_list.h"

class TfrmCSSZOstatniXML final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void RefreshFromMaster() override;
    void UpdateActionStates() override;

private:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    std::vector<Node> MakeRecordPage() override;
    void ApplyRowRules() override;
    bool CanAdd() const override { return false; } // they are made for chosen employees
    void MakeRecords(const QString& type);
    void WriteFile();

    CustomEdit* title_ = nullptr; // above the record
};
