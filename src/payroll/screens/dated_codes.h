// Dated codes of a person or of an employment. Whose rows they are and of which code list, each list says.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmKdcZmenyBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;
    bool PrepareCalledForm(FormCall& call) override;

protected:
    struct MasterValues {
        Variant person, employment; // null: none; rows of the person alone have no employment
    };
    virtual int GetCodeListType() const = 0;
    virtual MasterValues GetMasterValues() const { return {.person = GetPersonKey(), .employment = {}}; }
    virtual void CodeChanged(Field&) { }

    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override; // "codes"
    void InitNewRow(DataSet& row) override;
    void FieldChanged(Field& field) override;
    bool CheckBeforePost(DataSet& row) override;
};

class TfrmOsobaDuchod final : public TfrmKdcZmenyBase {
public:
    using TfrmKdcZmenyBase::TfrmKdcZmenyBase;

protected:
    int GetCodeListType() const override { return 200; }
    bool ShowOnlyOpenByDefault() const override { return false; }
    std::optional<QString> GetLookupFilter(const QString&) const override { return {}; } // old kinds are still paid
};

class TfrmOsobaZPS final : public TfrmKdcZmenyBase {
public:
    using TfrmKdcZmenyBase::TfrmKdcZmenyBase;

protected:
    int GetCodeListType() const override { return 220; }
    bool ShowOnlyOpenByDefault() const override { return false; }
};

// When an employee is outside the register: on parental leave, in the army.
class TfrmPracPomerZmenaEs final : public TfrmKdcZmenyBase {
public:
    using TfrmKdcZmenyBase::TfrmKdcZmenyBase;

protected:
    int GetCodeListType() const override { return 170; }
    bool IsOfEmployment() const override { return true; }
    MasterValues GetMasterValues() const override { return {.person = GetPersonKey(), .employment = MasterValue("kdaId")}; }
};
