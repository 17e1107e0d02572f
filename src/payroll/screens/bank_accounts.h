// Bank accounts of one subject. Whose they are, each list says.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmBankaUctyBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& account) override { account.SetValue("cuc_subId", GetSubjectKey()); }
    bool AskBeforePost(DataSet& account) override;
    bool CheckBeforePost(DataSet& account) override;
    QString WhyKept() const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
};

// Of the subject above, or of the one that a caller names.
class TfrmSubBankaUcty final : public TfrmBankaUctyBase {
public:
    using TfrmBankaUctyBase::TfrmBankaUctyBase;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;

protected:
    bool CheckBeforePost(DataSet& account) override;
    int GetOwnerKind() const override;
    void FitColumns(int subjectType) override;
};

class TfrmOrgBankaUcty final : public TfrmBankaUctyBase { // the employer's
    using TfrmBankaUctyBase::TfrmBankaUctyBase;
};
