// How a name becomes a window.
#include "core/db.h"
#include "core/fw_data_set.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/forms_impl.h"
#include "forms/record_list.h"

namespace {

void Tell(const QString& text, const QString& name) { FwMessageDlg(text.arg(name), DialogType::Information); }

void TellMissing(const QString& name) { Tell(QStringLiteral("Chybějící informace o formuláři (%1)."), name); }

// A stored form without a class or levels, which only says how to show a query, stands in the window of overviews.
constexpr char kOverviews[] = "frmViewer";

bool IsOverview(const TfwFormRegInfo& form)
{
    // A viewer counts as having a class only if extInfo names one. Forms with a class are settled
    // here without a query.
    const bool hasClass = form.kind != FormKind::None && (form.kind != FormKind::Viewer || !form.extInfo.isEmpty());
    return !hasClass && !form.formID.isEmpty()
        && GetDB().Exists("_GridView WHERE grw_frvID=@form AND grwValid<>0 AND NOT EXISTS (SELECT * FROM "
                          "_ViewerStructure WHERE vws_frmID=@form AND vwsValid<>0)",
            {{"form", form.formID}});
}

// What every form of the registration gets: the caller's parameters, then those fixed at registration.
TfwParams OpeningParams(const TfwFormRegInfo& form, const TfwParams& params)
{
    TfwParams all;
    all.Assign(&params);
    all.Assign(&form.params);
    // Set last, so the registered name holds whatever the caller passed under this key.
    all.SetValue(QStringLiteral("_FormName_"), form.formName);
    return all;
}

// The class of a screen. None: refused, the user was told. `keeper` owns the data set of a single grid until the screen takes it.
MDIFormClass ScreenClass(const TfwFormRegInfo& form, TfwParams& params, QObject& keeper)
{
    if (form.kind == FormKind::MDI) return form.mdiClass;
    if (form.kind == FormKind::Viewer) {
        // A viewer that names no class of its own is shown by the general one.
        const QString className = form.extInfo.isEmpty() ? QStringLiteral("TfrmViewer") : form.extInfo;
        const MDIFormClass create = GetFormsSys().FindViewerClass(className);
        if (!create) TellMissing(className);
        return create;
    }
    // What is left is a single grid, with its own window class or the common one. The data set is
    // built only if there is a class to show it; lacking either gives the same message.
    const MDIFormClass create = form.mdiClass ? form.mdiClass : GetFormsSys().FindViewerClass(QStringLiteral("TfrmSingleGrid"));
    std::unique_ptr<TfwDataSet> dataSet = create && form.dataSetBuilder ? form.dataSetBuilder(form.formName) : nullptr;
    if (!dataSet) {
        TellMissing(form.formName);
        return {};
    }
    // From here the keeper deletes the data set unless the screen takes it over. The unique_ptr
    // must let go below, or it would be deleted twice.
    dataSet->setParent(&keeper);
    params.SetValue(QStringLiteral("_SingleGridDetailFieldName_"), form.detailField);
    params.SetObject(QStringLiteral("_SingleGridFormDataSet_"), dataSet.release());
    return create;
}

// The first window made takes the caller over; what it opens itself has none.
TfwFormCreationInfo TakeCreationInfo()
{
    TfwFormCreationInfo& info = GetFormsSys().GetCreationInfo();
    // Only NewWindow stays behind for windows opened later; the rest goes to the window being made
    // now.
    return std::exchange(info, {.NewWindow = info.NewWindow});
}

}

// True means that an open window has dealt with the request, even if the user was only told about
// it.
bool TfwFormsImpl::ComeForward(const QString& name, const TfwParams& params)
{
    if (creationInfo_.CallingForField) return false; // an open window has its own caller, or none
    TfwAdvancedForm* const open = FindOpenForm(name);
    if (!open) return false;
    // A disabled window gets no new parameters: the form in front of it comes forward instead,
    // with a message.
    if (open->isEnabled()) {
        open->BringToFront();
        open->CallInitialization(params);
        return true;
    }
    TfwAdvancedForm& front = open->GetFrontForm();
    front.BringToFront();
    Tell(QStringLiteral("Požadované okno je již otevřené:\n%1"), front.windowTitle());
    return true;
}

bool TfwFormsImpl::OpenForm(const QString& name, const TfwParams& params)
{
    // "sklad.frmPrijem" gives package "sklad" and form "frmPrijem". Without a dot the index is -1,
    // so mid(0) is the whole name and the package comes from the registration.
    const qsizetype dot = name.indexOf('.');
    const QString formName = name.mid(dot + 1);
    // A reference, not a copy: a change to this entry while the package loads is seen below.
    TfwFormRegInfo& form = catalog_.Find(formName);
    const QString package = dot > 0 ? name.left(dot) : form.packageID;
    if (!LoadPackage(package)) return false;
    if (IsOverview(form)) {
        // The caller's parameters are constant, so the view is added to a copy. The second call
        // then goes through all the checks for the overview window itself.
        TfwParams shown = params;
        shown.SetValue(QStringLiteral("ViewID"), form.formID);
        return OpenForm(kOverviews, shown);
    }
    if (form.kind == FormKind::None) {
        TellMissing(formName);
        return false;
    }
    if (form.kind == FormKind::Edit) {
        Tell(QStringLiteral("Okno %1 se nesmí vytvářet přímo."), formName);
        return false;
    }
    if (form.kind == FormKind::Modal) {
        if (!HasFormRight(formName, false)) return false;
        // Declared before the dialog, so it is in force while the dialog is made, runs and is
        // destroyed.
        const CreationContext context((TfwFormCreationInfo())); // what the dialog opens isn't called by who called the dialog
        const std::unique_ptr<TfwModalForm> dialog = form.modalClass();
        // Execute localizes by GetFormName, which by default is the object name, so the name has
        // to be set before it.
        if (dialog->objectName().isEmpty()) dialog->setObjectName(form.formName);
        dialog->Execute();
        // Tells that the dialog had its turn, not that the user pressed OK.
        return true;
    }
    // With reuseOpenWindow an open window is looked for even if a new one was asked for. One that
    // came forward gives false, because this call created nothing.
    if ((form.reuseOpenWindow || !creationInfo_.NewWindow) && ComeForward(form.formName, params)) return false;

    TfwParams all = OpeningParams(form, params);
    // Must live until the window is created. It goes at the end of the function, with any data set
    // that nobody took.
    QObject keeper;
    const MDIFormClass create = ScreenClass(form, all, keeper);
    // Without a class the caller's information isn't taken and stays for the next window.
    return create && TfwMDIForm::CreateFormInstance(create, {form.formName, nullptr, TakeCreationInfo(), form.reuseOpenWindow}, all);
}

// Each call makes a new inner form; windows that are already open aren't looked for.
bool TfwFormRegInfo::CreateInContainer(TfwFormContainer& container, QWidget& host, const TfwParams& given)
{
    if (kind == FormKind::None) {
        TellMissing(formName);
        return false;
    }
    if (kind == FormKind::Modal || kind == FormKind::Edit) {
        Tell(QStringLiteral("Okno %1 se nesmí dokovat."), formName);
        return false;
    }
    if (notAvailable) return false; // containers leave out what the user may not open
    TfwParams all = OpeningParams(*this, given);
    QObject keeper;
    const MDIFormClass create = ScreenClass(*this, all, keeper);
    return create && TfwMDIForm::CreateInnerForm(create, {formName, &container, TakeCreationInfo(), false}, host, all);
}

bool TfwFormsImpl::OpenContainer(
    const QString& name, const QStringList& groups, const TfwParams& params, const std::vector<TfwParams>& paramSets)
{
    const ContainerInfo* const container = catalog_.FindContainer(name);
    // An unknown or empty container is looked up as type 0. No class may be registered under 0,
    // because the container is used below without another check.
    const auto create = containerClasses_.find(container && !container->forms.empty() ? container->type : 0);
    if (create == containerClasses_.end()) {
        Tell(QStringLiteral("Kontejner '%1' je prázdný."), name);
        return false;
    }
    if (!creationInfo_.NewWindow && ComeForward(container->name, params)) return false;

    TfwParams all;
    all.Assign(&params);
    // Without groups the value is an empty Variant, not an empty text. The container's own
    // settings follow the caller's parameters, so they hold where the names are equal.
    all.SetValue(QStringLiteral("_SysIncludedGroups_"), groups.isEmpty() ? Variant() : Variant(groups.join('\n')));
    all.SetValue(QStringLiteral("_HideSinglePage_"), container->hideSinglePage);
    all.SetValue(QStringLiteral("_UsePages_"), container->usePages);
    all.SetValue(QStringLiteral("_RefreshTimer_"), container->refreshTimer);
    all.SetValue(QStringLiteral("_FixedTabWidth_"), container->fixedTabWidth);
    return TfwFormContainer::CreateContainer(create->second, *container, TakeCreationInfo(), all, paramSets);
}

void TfwFormsImpl::PickRecordAndOpen(const QString& sql, const QString& container, const Variant& value)
{
    // Every "%s" in a copy of the query is replaced by the formatted value. The picked id becomes
    // the only group to open; an empty one opens nothing.
    const QString id = TfrmRecordList(QString(sql).replace(QLatin1StringView("%s"), GetDB().FormatVariant(value))).Pick();
    if (!id.isEmpty()) OpenContainer(container, {id}, TfwParams(), {});
}

void TfwFormsImpl::OpenForm(const QString& name, bool newWindow)
{
    // It needs a name: an unnamed object would be gone before OpenForm runs. Apart from newWindow
    // it starts from defaults, so no caller is passed on.
    const CreationContext context({.NewWindow = newWindow});
    OpenForm(name, TfwParams());
}

void TfwFormsImpl::OpenContainer(const QString& name, bool newWindow)
{
    // Holds for this one call, as with the form above; no groups and no parameter sets are given.
    const CreationContext context({.NewWindow = newWindow});
    OpenContainer(name, {}, TfwParams(), {});
}
