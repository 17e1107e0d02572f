// Changes told to health insurers. Whose they are, each list says.
#pragma once
#include "payroll/registers/insurer_changes.h"
#include "payroll/screens/owned_list.h"

class TfrmZmenyZdrPojBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    void DeleteRecord() override;
    bool DeleteCurrentRecord() override;

protected:
    virtual QString GetWhereClause() const = 0; // behind "SELECT * FROM kdZmenyPoj "

    Setup GetSetup() const override;
    QString GetSQL() const override { return "SELECT * FROM kdZmenyPoj " + GetWhereClause(); }
    void MakeLists() override; // "codes"
    FieldUse UseOf(const QString& field, int record) const override;
    bool AskBeforePost(DataSet& change) override;
    bool CheckBeforePost(DataSet& change) override;
    void AfterPostHook(DataSet& change) override;

private:
    bool IsSent(int record) const;
    InsuredPersonUpdate update_; // of the person, as the user agreed
    std::vector<WrittenInsurance> withdrawn_; // by what is being deleted
};

// Of one person: below him, or on its own.
class TfrmOsobaZdrPoj final : public TfrmZmenyZdrPojBase {
public:
    using TfrmZmenyZdrPojBase::TfrmZmenyZdrPojBase;
    bool InitForm(const TfwParams& params) override;

protected:
    QString GetWhereClause() const override { return "WHERE kdzp_kdoId=" + KeyText(GetPersonKey()); }
    void InitNewRow(DataSet& change) override;
};
