#include "personnel/screens/package.h"
#include "core/app.h"
#include "core/packages.h"
#include "forms/forms.h"
#include "personnel/screens/code_lists.h"
#include "personnel/screens/positions.h"
#include "personnel/screens/relation_lists.h"

namespace {

// When the main window is there. Every new screen adds its line.
void RegisterForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterViewerClass<TfrmPerWorkPlaceViewer>("TfrmPerWorkPlaceViewer");
    forms.RegisterEditForm<TfrmPerWorkPlaceEdit>("frmPerWorkPlaceEdit");
    for (const char* const list : {"frmPerOsobaActiv", "frmPerWorkPlaceActiv", "frmPerProfeseActiv", "frmPerWorkPlaceHS"})
        forms.RegisterMDIForm<TfrmEI2EIDetailBase>(list);
    RegisterPersonnelCodeLists();
}

class TdmoPerGlob final : public IfwActionNotify {
public:
    void ActionNotify(const QString& name, const std::any&) override
    {
        const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
        if (is("can_MainFrmCreated")) RegisterForms();
    }
};

}

void RegisterPersonnelPackage() { GetApp().RegisterActionNotifyCatcher(std::make_shared<TdmoPerGlob>(), QStringLiteral("PERL")); }
