#include "payroll/core/package.h"
#include "core/app.h"
#include "payroll/core/insurers.h"
#include "payroll/core/person_lists.h"

namespace {

void RegisterForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterViewerClass<TfrmOsobaViewer>("TfrmOsobaViewer");
    forms.RegisterViewerClass<TfrmPracPomerViewer>("TfrmPracPomerViewer");
    forms.RegisterEditForm<TfrmZdravPojEdit>("frmZdravPojEdit");
}

class PayrollPackage final : public IfwActionNotify {
public:
    void ActionNotify(const QString& name, const std::any&) override
    {
        if (name == "can_MainFrmCreated") RegisterForms();
    }
};

class SharedPackage final : public IfwActionNotify { // persons belong to all packages
public:
    void ActionNotify(const QString&, const std::any&) override { }
};

}

void RegisterPayrollPackage()
{
    GetApp().RegisterActionNotifyCatcher(std::make_shared<SharedPackage>(), QStringLiteral("SHDL"));
    GetApp().RegisterActionNotifyCatcher(std::make_shared<PayrollPackage>(), QStringLiteral("MZDL"));
}
