// "Evidence osobních a pracovních čísel": everybody's numbers, changed in place, beside those that are free.
#pragma once
#include "forms/edit_list.h"

class TfrmEvidKDCisla final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    void RowSaved() override;
    bool CanAdd() const override { return false; }

private:
    void ShowFreeNumbers();
    std::vector<CustomEdit*> free_; // in the order of NumberKind
};
