/*
 * Registers the personnel screens and answers two application notifications.
 * RegisterPersonnelPackage hands the application a catcher; once that hears that the main window
 * has been created, it binds form names to classes, and it opens the settings when their action
 * arrives. Names are plain strings, so a screen is found by the name registered here and one class
 * can stand behind several names.
 */
#include "personnel/screens/package.h"
#include "core/app.h"
#include "core/packages.h"
#include "forms/forms.h"
#include "personnel/screens/activities.h"
#include "personnel/screens/career_history.h"
#include "personnel/screens/code_lists.h"
#include "personnel/screens/competence_tree.h"
#include "personnel/screens/competences.h"
#include "personnel/screens/hostel.h"
#include "personnel/screens/person_info.h"
#include "personnel/screens/position_chart.h"
#include "personnel/screens/positions.h"
#include "personnel/screens/relation_lists.h"
#include "personnel/screens/request_edit.h"
#include "personnel/screens/request_lists.h"
#include "personnel/screens/request_rates.h"
#include "personnel/screens/settings.h"
#include "personnel/screens/workplaces.h"

namespace {

// When the main window is there. Every new screen adds its line.
void RegisterForms()
{
    // Fetched when the notification arrives, not when the package is registered, because that call
    // comes before the program runs.
    IfwForms& forms = *GetForms();
    forms.RegisterViewerClass<TfrmPerWorkPlaceViewer>("TfrmPerWorkPlaceViewer");
    forms.RegisterEditForm<TfrmPerWorkPlaceEdit>("frmPerWorkPlaceEdit");
    for (const char* const list : {"frmPerOsobaActiv", "frmPerWorkPlaceActiv", "frmPerProfeseActiv", "frmPerWorkPlaceHS"})
        forms.RegisterMDIForm<TfrmEI2EIDetailBase>(list);
    forms.RegisterMDIForm<TfrmPerOrgStruct>("frmPerOrgStruct");
    forms.RegisterMDIForm<TfrmPerPracStru>("frmPerPracStru");
    forms.RegisterMDIForm<TfrmPerHistory>("frmPerHistory");
    forms.RegisterMDIForm<TfrmPerInfo>("frmPerInfo");
    // TfrmPerInfoBase derives its category from the name it is opened under, so each name here
    // needs a row in kCategories of person_info.cpp; without one its constructor throws.
    for (const char* const page : {"frmPerInfoTools", "frmPerInfoInjury", "frmPerInfoOblig", "frmPerInfoMember", "frmPerInfoVarious"})
        forms.RegisterMDIForm<TfrmPerInfoBase>(page);
    for (const char* const list : {"TfrmPerEmtChangeNewViewer", "TfrmPerEmtChangeUpdViewer", "TfrmPerEmtChangeEndViewer"})
        forms.RegisterViewerClass<TfrmPerEmtChangeBaseViewer>(list);
    forms.RegisterEditForm<TfrmPerEmtChangeNewEdit>("frmPerEmtChangeNewEdit");
    forms.RegisterEditForm<TfrmPerEmtChangeUpdEdit>("frmPerEmtChangeUpdEdit");
    forms.RegisterEditForm<TfrmPerEmtChangeEndEdit>("frmPerEmtChangeEndEdit");
    for (const char* const rates : {"frmPerEmtChMesSazbyNew", "frmPerEmtChMesSazbyUpd"}) forms.RegisterMDIForm<TfrmPerEmtChMesSazby>(rates);
    forms.RegisterMDIForm<TfrmPerEmtChMesSazbyRO>("frmPerEmtChMesSazbyRO");
    forms.RegisterMDIForm<TfrmPerProfese>("frmPerProfese");
    forms.RegisterMDIForm<TfrmPerActivities>("frmPerActivities");
    forms.RegisterMDIForm<TfrmPerQualif>("frmPerQualif");
    for (const char* const screen : {"frmPerZpusobPlan", "frmPerZpusobOsoba"}) forms.RegisterMDIForm<TfrmPerZpusob>(screen);
    forms.RegisterMDIForm<TfrmVERBOSUbytovna>("frmVERBOSUbytovna");
    RegisterPersonnelCodeLists();
    // Adds the list of pairs that the position chart opens as the source for dragging.
    RegisterPairsList();
}

// The built-in administrator can import records of competences here, where there is a window for it.
void Configure()
{
    constexpr char kImport[] = "TfrmPerZpeImport";
    // The form registry is asked only for the built-in administrator; for others the test ends at
    // the first condition.
    const bool hasImport = GetApp().IsBuiltInAdmin() && GetFormsSys().GetFormRegInfo(kImport).IsAvailable();
    // Answering No does not end the action: it goes on to the settings dialog below, as it does
    // for users who are never asked.
    if (hasImport && FwMessageDlg(QStringLiteral("Import?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes) {
        GetForms()->OpenForm(kImport);
        return;
    }
    TfrmPerConfigRPP dialog;
    // Settings are written only when the dialog was accepted.
    if (dialog.Execute()) dialog.Save();
}

class TdmoPerGlob final : public IfwActionNotify {
public:
    void ActionNotify(const QString& name, const std::any&) override
    {
        // Notification names are matched whatever their case, so "ACTPERCONFIGRPP" would open the
        // settings too. Other names pass without effect.
        const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
        if (is("can_MainFrmCreated")) RegisterForms();
        if (is("actPerConfigRPP")) Configure();
    }
};

}

void RegisterPersonnelPackage() { GetApp().RegisterActionNotifyCatcher(std::make_shared<TdmoPerGlob>(), QStringLiteral("PERL")); }
