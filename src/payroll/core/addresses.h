// Addresses and contacts of one subject: a person, the organisation, an authority. Whose they are, each list says.
#pragma once
#include "payroll/core/edit_list.h"

class TfrmAdresyBase : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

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
};
