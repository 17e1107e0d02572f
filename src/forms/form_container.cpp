/*
 * Runs a window that holds several screens, from opening to closing. CreateContainer makes the
 * window, hands the parameters out with TakeParams, has the screens prepared and initialised,
 * shows the window, and closes and deletes it if a step fails. Each entry of inner_ first gets a
 * host widget, then CreateInnerForm makes the screen inside it, and RegisterInnerForm finds the
 * entry again by that host. Until then the entry's form is null, which code going through inner_
 * must expect. At most one container is the active one, kept in activeContainer for the whole
 * program.
 */
#include "forms/form_container.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/form_storage.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QScopeGuard>
#include <QShortcut>
#include <algorithm>

namespace {
// Becomes null by itself when the container is deleted.
QPointer<TfwFormContainer> activeContainer;
const QString kActiveInnerForm = "cp_ActiveInnerForm";
}

TfwFormContainer::TfwFormContainer(const ContainerInfo& info, TfwFormCreationInfo context)
    : info_(info)
    , context_(std::move(context))
    , instance_(SetInstanceName(*this, info.name, context_.NewWindow && GetApp().GetParam(0, 4).ToBool()))
{
    GetFormsSys().AddOpenForm(*this);
    AddKey(*this, Qt::CTRL | Qt::Key_F6, [this] { GoToOtherPart(); });
}

TfwFormContainer::~TfwFormContainer()
{
    // Deleted here and not left to QWidget, which would delete its children only after the
    // container's own members are gone.
    for (auto inner = inner_.rbegin(); inner != inner_.rend(); ++inner) delete (*inner)->form; // they still ask the container
}

// Opening

bool TfwFormContainer::CreateContainer(const ContainerClass& create, const ContainerInfo& info, const TfwFormCreationInfo& context,
    const TfwParams& params, const std::vector<TfwParams>& paramSets)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    QPointer<TfwFormContainer> container;
    bool opened = false;
    Guarded([&] {
        container = create(info, context);
        container->TakeParams(params, paramSets);
        if (!container->PrepareInnerForms() || !container->InitializeInnerForms(false)) return;
        container->setWindowTitle(OpeningCaption(info.caption, container->instance_, context, params));
        const WindowLock lock;
        container->ShowContainer();
        // Set last, so that a refusal or an error at any step leads to the closing below. DoClose
        // then also releases the caller, which has known this container since TakeParams.
        opened = true;
    });
    if (opened) {
        if (container && container->GetActiveForm()) container->GetActiveForm()->Activate();
    } else if (container) {
        Guarded([&] { container->DoClose(); });
        delete container;
    }
    return opened;
}

// Each screen gets the set of its name, else the one without a name.
void TfwFormContainer::TakeParams(const TfwParams& params, const std::vector<TfwParams>& paramSets)
{
    params_.Assign(&params);
    const auto setFor = [&](const QString& name) {
        return std::find_if(
            paramSets.begin(), paramSets.end(), [&](const TfwParams& set) { return set.Text.compare(name, Qt::CaseInsensitive) == 0; });
    };
    for (const InnerFormInfo& registration : info_.forms) {
        auto set = setFor(registration.formName);
        if (set == paramSets.end()) set = setFor({});
        inner_.push_back(std::make_unique<TfwIFInfo>(TfwIFInfo{registration, set == paramSets.end() ? TfwParams() : *set}));
    }
    if (Caller()) Caller()->SetCalledForm(this);
}

IfwCallerForm* TfwFormContainer::Caller() const { return dynamic_cast<IfwCallerForm*>(context_.Caller.data()); }

// Who doesn't ask for a screen finds the one that was there.
void TfwFormContainer::CallInitialization(const TfwParams& params)
{
    params_.SetValue(kActiveInnerForm, {});
    params_.Assign(&params);
    if (GetMasterForm())
        GetMasterForm()->CallInitialization(params);
    else
        Guarded([this] { InitializeInnerForms(true); });
}

std::vector<TfwMDIForm*> TfwFormContainer::FormsToShow() const
{
    TfwMDIForm* const form = GetMasterForm() ? GetMasterForm() : GetActiveForm();
    return form ? std::vector{form} : std::vector<TfwMDIForm*>();
}

void TfwFormContainer::ShowContainer()
{
    {
        std::vector<QPointer<TfwMDIForm>> forms;
        // DoAfterShow follows for each form whose DoBeforeShow was begun, also when a later step
        // throws. It is guarded because an exception leaving a scope guard would end the program.
        // The block makes it run before the focus is set.
        const auto shown = qScopeGuard([&] {
            for (const QPointer<TfwMDIForm>& form : forms)
                if (form) Guarded([&] { form->DoAfterShow(); });
        });
        for (TfwMDIForm* form : FormsToShow()) {
            forms.push_back(form);
            form->DoBeforeShow();
        }
        ShowInWorkArea();
        if (storage_ && !info_.id.isEmpty()) storage_->LoadStore(info_.id, 0, {}); // now that the window has its size
    }
    FocusForm(GetActiveForm());
    Later(this, [this] { // a menu gives the focus back to where it was
        if (!isAncestorOf(QApplication::focusWidget())) FocusForm(GetActiveForm());
    });
}

// Inner screens

TfwIFInfo* TfwFormContainer::FindInnerForm(const QString& formName) const
{
    for (const auto& inner : inner_)
        if (inner->registration.formName.compare(formName, Qt::CaseInsensitive) == 0) return inner.get();
    return nullptr;
}

TfwIFInfo* TfwFormContainer::FirstToShow() const
{
    // A name that fits none of the screens gives null as well, and ActsAsCalledForm then falls
    // back on the master.
    const Variant name = params_.GetValue(kActiveInnerForm);
    return name.IsEmpty() ? nullptr : FindInnerForm(GetForms()->ResolveAlias(name.ToText()));
}

bool TfwFormContainer::IsGroupIncluded(const QString& group) const
{
    const Variant groups = params_.GetValue(QStringLiteral("_SysIncludedGroups_")); // one a line
    // Without the parameter every group is included. With the lines "A" and "B", a screen of group
    // "b" is included and one of "C" isn't.
    return groups.IsNull() || groups.ToText().split('\n').contains(group, Qt::CaseInsensitive);
}

bool TfwFormContainer::CanShowInnerForm(const TfwIFInfo& inner) const
{
    const InnerFormInfo& form = inner.registration;
    // IsAvailable knows nothing of rights, so these are asked for separately.
    return IsGroupIncluded(form.group) && form.registration->IsAvailable() && GetForms()->HasFormRight(form.formName, true);
}

// The one that the opener names, else the master, returns the value to who called the container.
bool TfwFormContainer::ActsAsCalledForm(const TfwIFInfo& inner) const
{
    if (!IsCalledContainer()) return false;
    const TfwIFInfo* const named = FirstToShow();
    return named ? named == &inner : inner.registration.isMaster;
}

bool TfwFormContainer::CreateInnerForm(TfwIFInfo& inner)
{
    // The package comes first, because the class that CreateInContainer needs may be registered by
    // it. The host must be set by now. Screens that don't act as the called one get an empty
    // context, so that they don't answer the caller.
    if (!GetFormsSys().LoadPackage(inner.registration.packageID)) return false;
    const CreationContext context(ActsAsCalledForm(inner) ? context_ : TfwFormCreationInfo());
    return inner.registration.registration->CreateInContainer(*this, *inner.host, inner.params);
}

void TfwFormContainer::RegisterInnerForm(TfwMDIForm& form)
{
    for (const auto& inner : inner_) // not by its name: the same screen may stand there twice
        if (inner->host == form.parentWidget()) inner->form = &form;
}

bool TfwFormContainer::InitializeInnerForm(TfwIFInfo& inner, bool repeated)
{
    return inner.form && inner.form->ActivateInnerForm(inner.params, repeated);
}

TfwTabSheet& TfwFormContainer::AddSheet(TfwPageControl& pages, int index)
{
    // A wrong index throws before the sheet is made. Tag keeps the index, which leads from a sheet
    // back to its entry in inner_.
    TfwIFInfo& inner = *inner_.at(size_t(index));
    auto* const sheet = new TfwTabSheet;
    sheet->Tag = index;
    sheet->SetCaption(GetForms()->GetFormCaption(inner.registration.formName));
    sheet->SetTabColor(inner.registration.tabColor);
    sheet->SetPageControl(&pages);
    inner.host = sheet;
    return *sheet;
}

QShortcut* TfwFormContainer::AddKey(QWidget& part, const QKeySequence& keys, std::function<void()> run)
{
    auto* const key = new QShortcut(keys, &part);
    // The key works only while the focus is inside the part, so different parts can use the same
    // keys. The action runs in Guarded since Qt doesn't support exceptions that leave a slot.
    key->setContext(Qt::WidgetWithChildrenShortcut);
    connect(key, &QShortcut::activated, &part, [run = std::move(run)] { Guarded(run); });
    return key;
}

void TfwFormContainer::FocusForm(TfwMDIForm* form)
{
    if (!form) return;
    form->Activate();
    if (GetActiveMDIForm() != form) return; // another one has unsaved changes
    if (!form->isActiveWindow()) form->activateWindow(); // a panel may have one of its own
    form->FocusContent();
}

void TfwFormContainer::TellNoRight(const QString& name)
{
    const QString which = name.isEmpty() ? QString() : " (" + name + ')';
    FwMessageDlg(QStringLiteral("Nemáte právo pro přístup k tomuto formuláři") + which, DialogType::Warning);
}

// What is kept

IfwFormStorage& TfwFormContainer::Storage()
{
    // Made at first use. While nobody has asked for it, loading, saving and resetting the layout
    // do nothing, and the same holds for a container without an ID.
    if (!storage_) storage_ = std::make_unique<TfwFormStorage>(info_.name);
    return *storage_;
}

void TfwFormContainer::SaveContainerLayout()
{
    if (storage_ && !info_.id.isEmpty()) storage_->SaveStore(info_.id, 0, {});
}

void TfwFormContainer::DeleteContainerLayout()
{
    if (storage_ && !info_.id.isEmpty()) storage_->ResetStore(info_.id, 0, {});
}

// Life among other windows

QString TfwFormContainer::GetFormName() const { return info_.name; }

TfwAdvancedForm& TfwFormContainer::GetFrontForm()
{
    for (const auto& inner : inner_) { // whichever has called one: it needn't be the active one any more
        if (!inner->form) continue;
        // An answer that is this container itself, or that has no frame, doesn't count as a called
        // window.
        if (TfwAdvancedForm& front = inner->form->GetFrontForm(); &front != this && front.Frame()) return front;
    }
    return *this;
}

void TfwFormContainer::SetActiveForm(TfwMDIForm* form) { activeForm_ = form; }

void TfwFormContainer::ActionNotify(const QString& name, const std::any& data)
{
    if (activeForm_) activeForm_->ActionNotify(name, data);
}

void TfwFormContainer::NotifyApplicationActivated(bool active)
{
    if (activeForm_) activeForm_->ApplicationActivated(active);
}

void TfwFormContainer::UpdateInnerToolbars()
{
    if (activeForm_) activeForm_->UpdateToolbar();
}

void TfwFormContainer::TrackActive(TfwAdvancedForm& window)
{
    if (activeContainer == &window) return;
    // The variable is emptied before the old container is told, so that whatever runs then finds
    // no active one. It stays empty if the new window is no container or is closing.
    if (TfwFormContainer* const before = std::exchange(activeContainer, nullptr)) before->ContainerActivated(false);
    auto* const container = dynamic_cast<TfwFormContainer*>(&window);
    if (!container || container->IsClosing()) return;
    activeContainer = container;
    container->ContainerActivated(true);
}

DataSet* TfwFormContainer::GetMasterDataSet() const { return masterDataSet_; }
void TfwFormContainer::SetMasterDataSet(DataSet* dataSet) { masterDataSet_ = dataSet; }

// Closing

bool TfwFormContainer::CloseQuery()
{
    // The first screen that refuses ends the asking, so those after it aren't asked. Screens that
    // were never made don't object.
    return std::all_of(inner_.begin(), inner_.end(), [](const auto& inner) { return !inner->form || inner->form->CloseQuery(); });
}

void TfwFormContainer::DoClose()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    const WindowLock lock;
    // Deactivated while its screens are still there. Since activeContainer is emptied first,
    // TrackActive won't tell this container a second time.
    if (activeContainer == this) {
        activeContainer = nullptr;
        ContainerActivated(false);
    }
    for (auto inner = inner_.rbegin(); inner != inner_.rend(); ++inner)
        if ((*inner)->form) (*inner)->form->close();
    if (IfwCallerForm* const caller = Caller()) { // also when the screen that it called was never made
        caller->ClearCalledForm(this);
        caller->SetLookupColumn(nullptr);
    }
}

// Status bar

StatusText::StatusText(const QString& text)
{
    IfwMainForm* const main = GetMainFormIntf();
    if (!main) return;
    // Texts nest like their objects: if "A" is shown and a new object shows "B", its end puts "A"
    // back. They must therefore end in the reverse order of their making.
    before_ = main->Status().GetStatusText();
    main->Status().SetStatusText(text);
}

StatusText::~StatusText()
{
    // The main window is asked for again, as it may have gone meanwhile.
    if (IfwMainForm* const main = GetMainFormIntf()) main->Status().SetStatusText(before_);
}
