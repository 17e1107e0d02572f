// Deductions, advances, ways of paying out and contributions of one person. Whose they are, each list says.
#pragma once
#include "payroll/registers/deductions.h"
#include "payroll/screens/owned_list.h"

// Accounts and addresses are called with the person to whom they belong. False: the call is for something else.
bool PrepareOwnPayee(FormCall& call, const Variant& kdoId);

class TfrmContainerSrazkyBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void RefreshFromMaster() override;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

protected:
    virtual Variant GetMasterValue() const = 0; // kdoId; null: none

    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    std::vector<Node> MakeRecordPage() override;
    void InitNewRow(DataSet& deduction) override { deduction.SetValue("kds_kdoId", GetMasterValue()); }
    FieldUse UseOf(const QString& field, int record) const override;
    void ApplyRowRules() override;
    bool CheckBeforePost(DataSet& deduction) override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    DeductionChoices ChoicesOf(int record) const;
    void ReadOwnPayees();
};

class TfrmOsobaSrazky final : public TfrmContainerSrazkyBase {
public:
    using TfrmContainerSrazkyBase::TfrmContainerSrazkyBase;

protected:
    Variant GetMasterValue() const override { return MasterValue("kdoId"); }
};

// Of the person whose employment is in hand.
class TfrmPracPomerSrazky final : public TfrmContainerSrazkyBase {
public:
    using TfrmContainerSrazkyBase::TfrmContainerSrazkyBase;

protected:
    Variant GetMasterValue() const override { return GetPersonKey(); }
};
