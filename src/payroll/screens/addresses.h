// Addresses and contacts of one subject: a person, the organisation, an authority. Whose they are, each list says.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmAdresyBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;

protected:
    virtual Variant GetMasterKey() const = 0; // subId; null: none
    virtual QString GetExtraCondition() const { return {}; }

    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& address) override { address.SetValue("adr_subId", GetMasterKey()); }
    bool CheckBeforePost(DataSet& address) override;
    QString WhyKept() const override;
};

// Of the person above. Those for postal orders belong to the deductions.
class TfrmOsobaAdresy final : public TfrmAdresyBase {
public:
    using TfrmAdresyBase::TfrmAdresyBase;
    bool InitForm(const TfwParams& params) override;

protected:
    Variant GetMasterKey() const override;
    QString GetExtraCondition() const override { return QStringLiteral(" AND ISNULL(adrVlastnik,0)=0"); }
    void InitNewRow(DataSet& address) override;
};

// Of the subject above, or of the one that a caller names.
class TfrmSubAdresy final : public TfrmAdresyBase {
public:
    using TfrmAdresyBase::TfrmAdresyBase;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;

protected:
    Variant GetMasterKey() const override { return GetSubjectKey(); }
    int GetOwnerKind() const override;
    void FitColumns(int subjectType) override;
};

// The employer's; on its own to choose where somebody works.
class TfrmOrgAdresy final : public TfrmAdresyBase {
public:
    using TfrmAdresyBase::TfrmAdresyBase;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void UpdateActionStates() override;

protected:
    Variant GetMasterKey() const override;
    void FitColumns(int) override;
    void RowSaved() override;

private:
    Variant employer_;
};
