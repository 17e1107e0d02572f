/*
 * Makes the administration screens known to the framework once the main window exists.
 * RegisterAdministrationPackage only hands a catcher of notifications to the application; the real
 * work waits for can_MainFrmCreated, when Start makes the shared lists and registers the forms,
 * ending with those of the parts. Notifications also run the parts' actions of the same name, and
 * PrepareCall can add to a form call before it goes on.
 */
#include "admin/package.h"
#include "admin/actions_editor.h"
#include "admin/connections.h"
#include "admin/containers.h"
#include "admin/data_set_params.h"
#include "admin/default_values_screen.h"
#include "admin/entity_extensions.h"
#include "admin/form_controls.h"
#include "admin/form_edit.h"
#include "admin/form_lists.h"
#include "admin/forms_viewer.h"
#include "admin/holder_edit.h"
#include "admin/menu_structure.h"
#include "admin/metadata_lists.h"
#include "admin/number_registers.h"
#include "admin/property_store.h"
#include "admin/right_edit.h"
#include "admin/rights_viewer.h"
#include "admin/rights_window.h"
#include "admin/styles_formats.h"
#include "admin/tables_screen.h"
#include "admin/text_items.h"
#include "admin/viewer_levels.h"
#include "controls/control_data.h"
#include "core/app.h"
#include "forms/caller_form.h"
#include "forms/viewer.h"

namespace {

// A constructor has no address to pass on, so this function stands in for it where
// RegisterSingleGridForm wants something to call.
template <typename Form> TfwMDIForm* Create(const FormCreation& creation) { return new Form(creation); }

// When the main window is there. Every new screen adds its line.
void RegisterAdministrationForms()
{
    // The strings are the names by which the forms are asked for, so they must stay as the callers
    // write them. Viewers go by their class name with the "T", the other forms by a name starting
    // with "frm".
    IfwForms& forms = *GetForms();
    forms.RegisterMDIForm<TfrmRights>("frmRights");
    forms.RegisterMDIForm<TfrmActions>("frmActions");
    forms.RegisterMDIForm<TfrmActionStruct>("frmActionStruct");
    forms.RegisterMDIForm<TfrmTablesFields>("frmTablesFields");
    forms.RegisterMDIForm<TfrmNumReg>("frmNumReg");
    forms.RegisterMDIForm<TfrmDataSetParams>("frmDataSetParams");
    forms.RegisterMDIForm<TfrmConnMan>("frmConnMan");
    forms.RegisterMDIForm<TfrmEntityExtMan>("frmEntityExtMan");
    forms.RegisterMDIForm<TfrmContainers>("frmContainers");
    forms.RegisterMDIForm<TfrmStyleRepository>("frmStyleRepository");
    forms.RegisterMDIForm<TfrmFormatRepository>("frmFormatRepository");
    forms.RegisterMDIForm<TfrmDefaultValues>("frmDefaultValues");
    forms.RegisterViewerClass<TfrmRightViewer>("TfrmRightViewer");
    forms.RegisterMDIForm<TfrmFormControls>("frmFormControls");
    forms.RegisterViewerClass<TfrmFormControlsAllViewer>("TfrmFormControlsAllViewer");
    forms.RegisterViewerClass<TfrmFormsViewer>("TfrmFormsViewer");
    forms.RegisterViewerClass<TfrmViewerStructureViewer>("TfrmViewerStructureViewer");
    forms.RegisterViewerClass<TfrmPropertyStoreViewer>("TfrmPropertyStoreViewer");
    forms.RegisterEditForm<TfrmPropertyStoreEdit>("frmPropertyStoreEdit");
    forms.RegisterEditForm<TfrmFormsEdit>("frmFormsEdit");
    forms.RegisterEditForm<TfrmViewerStructureEdit>("frmViewerStructureEdit");
    forms.RegisterEditForm<TfrmRightUserEdit>("frmRightUserEdit");
    forms.RegisterEditForm<TfrmRightGroupEdit>("frmRightGroupEdit");
    forms.RegisterEditForm<TfrmRightObjectEdit>("frmRightObjectEdit");
}

class TPkgInterface final : public IfwActionNotify, public IfwFormCallHandler {
public:
    explicit TPkgInterface(std::vector<PackagePart> parts)
        : parts_(std::move(parts))
    {
    }
    void ActionNotify(const QString& name, const std::any&) override
    {
        const auto isName = [&](const char* other) { return name.compare(QLatin1StringView(other), Qt::CaseInsensitive) == 0; };
        // Comes before the parts' actions: one that waits for the same notification finds the
        // lists made and the forms registered.
        if (isName("can_MainFrmCreated")) Start();
        for (const PackagePart& part : parts_)
            for (const PackageAction& action : part.actions)
                if (isName(action.name)) action.run();
    }

private:
    void Start()
    {
        // Made before any builder is handed out, since the builders reach the lists through this
        // object. They use them when a form is built, long after Start has returned.
        lists_ = std::make_unique<MetadataLists>();
        RegisterAdministrationForms();
        // A bare pointer is registered here, and the builders below capture this too, so the
        // object has to live as long as forms can be called.
        GetForms()->AddCallHandler(this);
        // One builder serves all these forms: it passes the form's name on, and BuildFormDataSet
        // picks the data by it.
        const DataSetBuilder build = [this](const QString& form) { return lists_->BuildFormDataSet(form); };
        for (const char* const list : {"frmItemRepository", "frmEntity", "frmFormCallRegister"})
            GetForms()->RegisterSingleGridForm(list, build);
        GetForms()->RegisterSingleGridForm("frmContainerRegister", build, Create<TfrmContainerRegister>, "ctr_cnsID=cnsID");
        GetForms()->RegisterSingleGridForm("frmContextViews", build, Create<TfrmContextViews>, "cxv_frmID=frmID");
        GetForms()->RegisterSingleGridForm("frmFormFilters", build, Create<TfrmFormFilters>, "frmID=frmID");
        // This form ignores the name and the shared lists; its class builds its own data.
        GetForms()->RegisterSingleGridForm(
            "frmFormDst", [](const QString&) { return TfrmFormDst::BuildDataSet(); }, Create<TfrmFormDst>, "dst_frmID=frmID");
        // Called without a test, so each part has to bring a registerForms that can be called.
        for (const PackagePart& part : parts_) part.registerForms();
    }
    // The item repository opens with the item that the code stands for.
    bool PrepareCall(FormCall& call) override
    {
        // Calls from other fields, and from a control that has no field behind it, pass unchanged.
        // The result is true either way, so the call is never held back here.
        const Field* const code = call.fieldName == "_iryID" ? GetControlField(call.control) : nullptr;
        if (code) call.handler.SetMasterValue(QStringLiteral("LocateID"), FindRepositoryItem(code->AsString()));
        return true;
    }

    // Kept after Start, because the actions are looked up at each notification.
    std::vector<PackagePart> parts_;
    std::unique_ptr<MetadataLists> lists_;
};

}

void RegisterAdministrationPackage(std::vector<PackagePart> parts)
{
    GetApp().RegisterActionNotifyCatcher(std::make_shared<TPkgInterface>(std::move(parts)), QStringLiteral("ADMN"));
}
