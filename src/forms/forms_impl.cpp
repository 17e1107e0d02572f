#include "forms/forms_impl.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/control_help.h"
#include "forms/describe_form.h"
#include "forms/dock_container.h"
#include "forms/grid_menus.h"
#include "forms/master_detail.h"
#include "forms/paged_container.h"
#include "forms/single_grid.h"
#include "forms/system_info.h"
#include "forms/toolbar_proxy.h"
#include "forms/viewer.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include "shell/notify_program.h"
#include <QApplication>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScopedValueRollback>

namespace {

constexpr QLatin1StringView kFramework("CORE"); // stands for a package in rows of its forms

template <typename Class> void CheckClass(const Class& create, const QString& name, const char* base)
{
    if (!create) throw Error(QStringLiteral("Form %1 have to be class of %2 !").arg(name, QLatin1StringView(base)));
}

template <typename Container> TfwFormContainer* MakeContainer(const ContainerInfo& info, const TfwFormCreationInfo& context)
{
    return new Container(info, context);
}

// Also from the tabs round it: a window that comes forward may put the focus there.
TfwMDIForm* FormAt(QWidget* focus)
{
    if (TfwMDIForm* const form = FindMDIForm(focus)) return form;
    for (; focus && !focus->isWindow(); focus = focus->parentWidget())
        if (const auto* const container = dynamic_cast<TfwFormContainer*>(focus)) return container->GetActiveForm();
    return nullptr;
}

}

IfwFormsSys& GetFormsSys() { return dynamic_cast<IfwFormsSys&>(*GetForms()); }

void FocusFollower::FocusMoved(QWidget* focus)
{
    const TfwMDIForm* const form = FormAt(focus);
    if (!form || !form->isVisible()) return; // a window that goes behind another gives the focus to some control of its own
    const auto frameOf = [](QWidget* widget) {
        while (widget && !qobject_cast<QMdiSubWindow*>(widget)) widget = widget->parentWidget();
        return widget;
    };
    if (comesBackTo_ && frameOf(comesBackTo_) == frameOf(focus)) {
        if (isInFront_) comesBackTo_ = focus; // somebody chose it
        return;
    }
    isInFront_ = false;
    comesBackTo_ = givesBack_ ? nullptr : form->WhereUserWas();
    if (comesBackTo_)
        Watch();
    else if (FindMDIForm(focus))
        Follow(*focus);
}

void FocusFollower::Follow(QWidget& control)
{
    entered_ = &control;
    const auto asks = [](const TfwMDIForm* form) { return form && form->HasUnsavedInput(); };
    if (asks(GetActiveMDIForm()) || asks(FindMDIForm(&control))) // the entered one may hold it in another of its lists
        Watch();
    else
        Enter();
}

void FocusFollower::Watch()
{
    qApp->installEventFilter(this);
    Later(this, [this] {
        GiveBack();
        Guarded([this] { Enter(); });
        if (entered_ || comesBackTo_) return; // the focus went back, which is followed too
        refused_ = false;
        qApp->removeEventFilter(this);
    });
}

void FocusFollower::GiveBack()
{
    const QPointer<QWidget> last = std::exchange(comesBackTo_, nullptr);
    if (!last || !last->isVisible()) return;
    const QScopedValueRollback guard(givesBack_, true); // the control may hand the focus on to a part of it
    if (last->hasFocus())
        Follow(*last);
    else
        last->setFocus();
}

void FocusFollower::Enter()
{
    const QPointer<QWidget> control = std::exchange(entered_, nullptr);
    const QPointer<TfwMDIForm> form = FindMDIForm(control);
    if (!form || FindMDIForm(QApplication::focusWidget()) != form) return; // another window has opened meanwhile
    const bool entered = form->FocusEntered(*control), activated = !form || form->Activate();
    refused_ = !entered || !activated;
    if (refused_) Watch();
}

bool FocusFollower::eventFilter(QObject* receiver, QEvent* event)
{
    const QEvent::Type type = event->type();
    const bool isInput = type == QEvent::MouseButtonPress || type == QEvent::ShortcutOverride || type == QEvent::KeyPress;
    if (!isInput || !receiver->isWidgetType()) return false;
    if (comesBackTo_) {
        GiveBack();
        QWidget* const focus = QApplication::focusWidget();
        if (type != QEvent::MouseButtonPress && focus && focus != receiver) return QCoreApplication::sendEvent(focus, event), true;
    }
    if (!entered_ && !refused_) return false;
    const QPointer<QObject> target = receiver;
    Guarded([this] { Enter(); });
    if (target && !refused_) return false;
    event->accept(); // or the key would go on as a shortcut
    return true;
}

std::unique_ptr<IfwScreens> CreateFormRegistry(IfwMainForm& mainForm) { return std::make_unique<TfwFormsImpl>(mainForm); }

TfwFormsImpl::TfwFormsImpl(IfwMainForm& mainForm)
    : mainForm_(mainForm)
{
    SetForms(this);
    SetActionUpdates(this);
    IfwScreens::ShowSystemInfo = ::ShowSystemInfo;
    IfwScreens::ShowSettings = [this](MainSettings& settings, const std::function<void()>& save) {
        if (GetAppSys().PackageCommand(QStringLiteral("_LoadConfigPkg_"))) TfrmConfig(settings, save, configPages_).Execute();
    };
    HookGridMenus();
    new ControlHelpKey(&watcher_);
    QObject::connect(
        qApp, &QApplication::focusChanged, &watcher_, [this](QWidget*, QWidget* now) { Guarded([&] { follower_.FocusMoved(now); }); });
    QObject::connect(&mainForm.GetWorkArea(), &QMdiArea::subWindowActivated, &watcher_,
        [this](QMdiSubWindow* frame) { Guarded([&] { WindowActivated(frame); }); });
}

void TfwFormsImpl::WindowActivated(QMdiSubWindow* frame)
{
    follower_.WindowActivated();
    auto* const window = frame ? dynamic_cast<TfwAdvancedForm*>(frame->widget()) : nullptr;
    if (!window || window->IsClosing()) return;
    TfwFormContainer::TrackActive(*window);
    if (!window->isEnabled()) { // it waits for the form that it has called
        if (TfwAdvancedForm& front = window->GetFrontForm(); &front != window) Later(&front, [&front] { front.BringToFront(); });
        return;
    }
    if (auto* const container = dynamic_cast<TfwFormContainer*>(window)) {
        if (container->GetActiveForm()) container->GetActiveForm()->Activate();
    } else if (auto* const form = dynamic_cast<TfwMDIForm*>(window))
        form->Activate();
}

TfwFormsImpl::~TfwFormsImpl()
{
    SetActionUpdates(nullptr);
    SetForms(nullptr);
}

// The framework's own classes; packages register theirs.
void TfwFormsImpl::LoadFormRegistry()
{
    catalog_.Load();
    if (MayDescribeForms()) {
        DescribeScreen = [this] { ImportActiveForm(); };
        if (catalog_.FindContainer(kMetadataEditor)) EditDescription = [this] { EditActiveFormMetadata(); };
    }
    RegisterViewerClass<TfrmViewer>(QStringLiteral("TfrmViewer"));
    AddViewerClass(
        QStringLiteral("TfrmSingleGrid"), [](const FormCreation& creation) -> TfwMDIForm* { return new TfrmSingleGrid(creation); });
    AddContainerClass(1, MakeContainer<TfrmMasterDetailContainer>);
    AddContainerClass(2, MakeContainer<TfrmComboContainer>);
    AddContainerClass(3, MakeContainer<TfrmPaginalContainer>);
    AddContainerClass(4, MakeContainer<TfrmDockContainer>);
}

void TfwFormsImpl::ClearRegistry()
{
    callHandlers_.clear();
    configPages_.clear();
    viewerClasses_.clear();
    catalog_ = {}; // the classes belong to packages that go now
}

void TfwFormsImpl::AddConfigPage(const QString& name, std::function<TfwConfigPage*(QWidget* owner)> create)
{
    if (!create || name.isEmpty()) throw Error(QStringLiteral("Chybný parametr %1!").arg("RegisterConfigPage"));
    configPages_.push_back({name, std::move(create)});
}

void TfwFormsImpl::AddMDIForm(const QString& name, MDIFormClass create, bool reuseOpenWindow, const TfwParams& params)
{
    CheckClass(create, name, "TfwMDIForm");
    TfwFormRegInfo& form = catalog_.FindForRegistering(name);
    form.kind = FormKind::MDI;
    form.mdiClass = std::move(create);
    form.reuseOpenWindow = reuseOpenWindow;
    form.params.Assign(&params);
}

void TfwFormsImpl::AddModalForm(const QString& name, ModalFormClass create)
{
    CheckClass(create, name, "TfwModalForm");
    TfwFormRegInfo& form = catalog_.FindForRegistering(name);
    form.kind = FormKind::Modal;
    form.modalClass = std::move(create);
}

void TfwFormsImpl::AddEditForm(const QString& name, EditFormClass create)
{
    CheckClass(create, name, "TfwEditForm");
    TfwFormRegInfo& form = catalog_.FindForRegistering(name);
    form.kind = FormKind::Edit;
    form.editClass = std::move(create);
}

void TfwFormsImpl::AddViewerClass(const QString& className, MDIFormClass create)
{
    CheckClass(create, className, "TfwViewer");
    viewerClasses_[className.toLower()] = std::move(create);
}

void TfwFormsImpl::RegisterSingleGridForm(const QString& name, DataSetBuilder builder, MDIFormClass create, const QString& detailField)
{
    TfwFormRegInfo& form = catalog_.FindForRegistering(name);
    form.kind = FormKind::SingleGrid;
    form.mdiClass = std::move(create);
    form.dataSetBuilder = std::move(builder);
    form.detailField = detailField;
}

bool TfwFormsImpl::HasForm(const QString& name)
{
    const qsizetype dot = name.indexOf('.');
    if (const ContainerInfo* const container = catalog_.FindContainer(name.mid(dot + 1)))
        return std::any_of(
            container->forms.begin(), container->forms.end(), [](const InnerFormInfo& inner) { return inner.registration->IsAvailable(); });
    const TfwFormRegInfo& form = catalog_.Find(name.mid(dot + 1));
    const QString package = dot > 0 ? name.left(dot) : form.packageID;
    return form.IsAvailable() && (package.isEmpty() || package == kFramework || GetAppSys().FindPackage(package));
}

EditFormClass TfwFormsImpl::GetEditFormClass(const QString& name)
{
    const TfwFormRegInfo& form = catalog_.Find(name);
    if (!LoadPackage(form.packageID)) return {};
    if (!form.editClass) FwMessageDlg(QStringLiteral("Chybějící informace o formuláři (%1).").arg(name), DialogType::Information);
    return form.editClass;
}

MDIFormClass TfwFormsImpl::FindViewerClass(const QString& className) const
{
    const auto found = viewerClasses_.find(className.toLower());
    return found == viewerClasses_.end() ? MDIFormClass() : found->second;
}

QString TfwFormsImpl::GetFormCaption(const QString& name)
{
    const QString& caption = catalog_.Find(name).caption;
    return caption.isEmpty() ? name : caption;
}

bool TfwFormsImpl::HasFormRight(const QString& name, bool silent)
{
    if (name.isEmpty()) return true;
    const TfwFormRegInfo& form = catalog_.Find(name);
    if (!form.notAvailable) return !form.needsEverybody || !SeesEverybody || SeesEverybody(silent);
    if (!silent) FwMessageDlg(QStringLiteral("Nemáte právo pro přístup k tomuto formuláři (%1)").arg(name), DialogType::Information);
    return false;
}

TfwAdvancedForm* TfwFormsImpl::FindOpenForm(const QString& name) const
{
    const QString resolved = ResolveAlias(name);
    for (auto form = openForms_.rbegin(); form != openForms_.rend(); ++form)
        if (!(*form)->IsClosing() && (*form)->objectName().compare(resolved, Qt::CaseInsensitive) == 0) return *form;
    return nullptr;
}

bool TfwFormsImpl::LoadPackage(const QString& packageID)
{
    if (packageID.isEmpty() || packageID == kFramework) return true; // the framework itself
    if (GetAppSys().FindPackage(packageID)) return GetAppSys().PackageCommand(QStringLiteral("_LoadPkg_"));
    FwMessageDlg(QStringLiteral("Balíček '%1' nebyl nalezen.").arg(packageID), DialogType::Information);
    return false;
}

void TfwFormsImpl::EndActionUpdate()
{
    if (actionUpdates_ == 0 || --actionUpdates_ > 0) return;
    while (!queuedActions_.empty()) { // one may take others with it
        IfwActionSys* const action = queuedActions_.front();
        queuedActions_.erase(queuedActions_.begin());
        action->ApplyDeferredState();
    }
}

void TfwFormsImpl::BeginWindowLock()
{
    if (windowLocks_++ == 0) mainForm_.GetWorkArea().setUpdatesEnabled(false);
}

void TfwFormsImpl::EndWindowLock()
{
    if (windowLocks_ == 0 || --windowLocks_ > 0) return;
    mainForm_.GetWorkArea().setUpdatesEnabled(true);
}

IfwScreen* TfwFormsImpl::GetActiveMDIForm() { return ::GetActiveMDIForm(); }

void TfwFormsImpl::ApplicationActivated(bool active)
{
    TfwMDIForm* const form = ::GetActiveMDIForm();
    if (form && form->Container())
        form->Container()->NotifyApplicationActivated(active);
    else if (form)
        form->ApplicationActivated(active);
}

bool TfwFormsImpl::SendApplicationNotify(const QString& application, const QString& name, const TfwParams& params)
{
    if (application.isEmpty()) return false;
    constexpr QChar kNextParameter(29), kValue(31);
    QString text = name;
    for (int i = 0; i < params.Count(); ++i)
        text += kNextParameter + params.GetName(i) + kValue + VarToTaggedStr(params.GetValue(params.GetName(i)));
    return SendCopyData(application + "_ApplicationNotifyWnd", text);
}
