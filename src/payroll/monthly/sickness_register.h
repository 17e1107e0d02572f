// "Nemocenské dávky": the documents of all employees. A new one is somebody's whom the user chooses first.
#pragma once
#include "payroll/screens/sickness_documents.h"

class TfrmNemDavkyHrom final : public TfrmNemDavkyBase {
public:
    using TfrmNemDavkyBase::TfrmNemDavkyBase;
    void NewRecord() override;

protected:
    QString GetCondition() const override;
    Variant GetEmploymentKey() const override { return employment_; }

private:
    int employment_ = 0; // chosen for the new document
};
