// Standing additions to the bases of a person's insurance and tax. Whose they are, each list says.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmContainerPripoctyBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;

protected:
    virtual Variant GetMasterValue() const = 0; // kdoId; null: none

    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void InitNewRow(DataSet& addition) override { addition.SetValue("kds_kdoId", GetMasterValue()); }
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& addition) override;
};

class TfrmOsobaPripocty final : public TfrmContainerPripoctyBase {
public:
    using TfrmContainerPripoctyBase::TfrmContainerPripoctyBase;

protected:
    Variant GetMasterValue() const override { return MasterValue("kdoId"); }
};

// Of the person whose employment is in hand.
class TfrmPracPomerPripocty final : public TfrmContainerPripoctyBase {
public:
    using TfrmContainerPripoctyBase::TfrmContainerPripoctyBase;

protected:
    Variant GetMasterValue() const override { return GetPersonKey(); }
};
