// The family of a person: below the person, or on its own, where a child can be picked.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmOsobaRodPris final : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& member) override { member.SetValue("kdd_kdoId", GetPersonKey()); }
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    void ApplyRowRules() override;
    bool CheckBeforePost(DataSet& member) override;
    QString WhyKept() const override;

private:
    bool picksAnybody_ = false; // else only supported children
};
