// The payroll package: its flags, its parameters of the current period, and what its menu actions do.
#pragma once
#include "core/packages.h"
#include "core/tools.h"
#include "forms/caller_form.h"
#include "payroll/screens/package.h"

class TdmoAppGlob final : public IfwActionNotify, public IfwParamProvider, public IfwFormCallHandler {
public:
    explicit TdmoAppGlob(std::vector<PackagePart> parts);
    ~TdmoAppGlob() override;

    void ActionNotify(const QString& name, const std::any& data) override;
    bool GetParamValue(const QString& name, Variant& value) override; // ":SQL"
    bool PrepareCall(FormCall& call) override; // tells the form of code lists which one to show

    static void UpdatePayrollActions(); // which of them this customer and this user have
    static void UpdateActionState(const QString& action);

private:
    void Start();
    std::vector<PackagePart> parts_;
    bool isStarted_ = false;
};

// The code list behind a field. False: the field has none; a type of 0: one that is no code list.
bool FindCodeListOfField(const QString& field, int& type);
