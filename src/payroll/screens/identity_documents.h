// Identity documents and cards of a person: below the person, or on their own.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmOsobaPrukazy final : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;
    bool GetParamValue(const QString& name, Variant& value) override; // ":Filter" is the current document

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& document) override;
    void AfterPostHook(DataSet& document) override;
    QString WhyKept() const override;

private:
    int group_ = 0;
};
