// The one implementation of the form registry. The main window makes it with CreateFormRegistry.
#pragma once
#include "core/actions.h"
#include "forms/config_form.h"
#include "forms/form_catalog.h"
#include "shell/screens.h"
#include <QPointer>

class QMdiSubWindow;

// The screen that follows the focus. While the program tells of a new focus nobody may be asked anything: others who hear of it hold
// controls that would be gone after the answer. So unsaved input is settled before the next key or click arrives, the click that brought
// the focus included, which is dropped where the user stays. The work area gives the focus to some control of a window that comes forward,
// more than once until it tells of the activation: the user's own gets it back in the same way, before the next key. Inside the change it
// would let the work area answer without end.
class FocusFollower final : public QObject {
public:
    void FocusMoved(QWidget* focus);
    void WindowActivated() { isInFront_ = true; }

private:
    void Follow(QWidget& control);
    void Watch();
    void GiveBack();
    void Enter();
    bool eventFilter(QObject* receiver, QEvent* event) override;
    QPointer<QWidget> comesBackTo_; // waits for GiveBack
    QPointer<QWidget> entered_; // waits for Enter
    bool isInFront_ = false; // the window of comesBackTo_
    bool givesBack_ = false;
    bool refused_ = false;
};

class TfwFormsImpl final : public IfwForms, public IfwFormsSys, public IfwScreens, private ActionUpdates {
public:
    explicit TfwFormsImpl(IfwMainForm& mainForm);
    ~TfwFormsImpl() override;

    void AddConfigPage(const QString& name, std::function<TfwConfigPage*(QWidget* owner)> create) override;
    void AddMDIForm(const QString& name, MDIFormClass create, bool reuseOpenWindow, const TfwParams& params) override;
    void AddModalForm(const QString& name, ModalFormClass create) override;
    void AddEditForm(const QString& name, EditFormClass create) override;
    void AddViewerClass(const QString& className, MDIFormClass create) override;
    void AddContainerClass(int type, ContainerClass create) override { containerClasses_[type] = std::move(create); }
    void RegisterSingleGridForm(const QString& name, DataSetBuilder builder, MDIFormClass create, const QString& detailField) override;

    bool OpenForm(const QString& name, const TfwParams& params) override;
    bool OpenContainer(
        const QString& name, const QStringList& groups, const TfwParams& params, const std::vector<TfwParams>& paramSets) override;
    void PickRecordAndOpen(const QString& sql, const QString& container, const Variant& value) override;
    bool HasFormRight(const QString& name, bool silent) override;
    TfwAdvancedForm* FindOpenForm(const QString& name) const override;
    QString GetFormCaption(const QString& name) override;
    QString GetFormID(const QString& name) override { return catalog_.Find(name).formID; }
    QString ResolveAlias(const QString& name) const override { return catalog_.ResolveAlias(name); }
    QString AliasOf(const QString& name) const override { return catalog_.AliasOf(name); }

    void AddCallHandler(IfwFormCallHandler* handler) override { callHandlers_.push_back(handler); }
    bool HasFormCallForField(const QString& fieldName) override { return !CallsFor(fieldName).empty(); }
    bool HasFormCallForControl(QObject* control) override;
    void CallFormFromControl(IfwCallerForm& caller, QObject* control, bool editable) override;
    void CallForm(IfwCallerForm& caller, QObject* control, bool editable, const QString& keyFieldName, const QString& fieldName) override;
    std::unique_ptr<IfwFormParamsHandler> CreateParamsHandler(const QString& formName) override;
    bool SendApplicationNotify(const QString& application, const QString& name, const TfwParams& params) override;

    bool LocalizeForm(QWidget& form, const QString& formName, const QString& recordType, int language) override;
    bool EditLangTexts(int objectType, const QString& object) override;
    bool EditRowLangTexts(TfwGridDataController& rows, int objectType, const QString& keyField) override;
    bool ShowTranslationPanel(DataSet& objects, int objectType, TranslatedTexts shown, const QString& keyField) override;
    bool ShowRowTranslationPanel(TfwGridDataController& rows, int objectType, TranslatedTexts shown, const QString& keyField) override;
    bool GetItemRepositoryText(const QString& code, int language, QString& text) override;
    QStringList ListRepositoryItemColumns(const QString& formID) override;
    TfwEntityExtender* CreateEntityExtender(QWidget& parent, TfwDataSet& owner, const QString& name) override;
    std::vector<TfwEntityExtender*> CreateEntityExtenderPages(TfwPageControl& pages, TfwDataSet& owner, int entity) override;
    QWidget* CreateEntityRowInfoPanel(QWidget& parent, TfwDataSet& master) override;
    void SetupEditGrid(QWidget& grid) override;
    void SetupBrowseGrid(QWidget& grid) override;
    void ApplyGridDefaults(QWidget& grid) override;
    void HookContentStyles(TfwGridView& view) override;
    const TfwStyle* GetStyle(const QString& code) const override { return catalog_.GetStyle(code); }
    void BeginWindowLock() override;
    void EndWindowLock() override;

    // IfwFormsSys
    TfwFormRegInfo& GetFormRegInfo(const QString& name) override { return catalog_.Find(name); }
    void ResetFormRegInfo(const QString& name) override { catalog_.Reset(name); }
    EditFormClass GetEditFormClass(const QString& name) override;
    MDIFormClass FindViewerClass(const QString& className) const override;
    const ContainerInfo* FindContainer(const QString& name) const override { return catalog_.FindContainer(name); }
    bool SplitContainerName(const QString& text, QString& container, QString& form) const override
    {
        return catalog_.SplitContainerName(text, container, form);
    }
    bool ImportForm(QWidget& form) override;
    void ImportActiveForm() override;
    void EditActiveFormMetadata() override;
    void AddOpenForm(TfwAdvancedForm& form) override { openForms_.push_back(&form); }
    void RemoveOpenForm(TfwAdvancedForm& form) override { std::erase(openForms_, &form); }
    const std::vector<TfwAdvancedForm*>& GetOpenForms() const override { return openForms_; }
    TfwFormCreationInfo& GetCreationInfo() override { return creationInfo_; }
    bool LoadPackage(const QString& packageID) override;
    void BeginActionUpdate() override { ++actionUpdates_; }
    void EndActionUpdate() override;

    // IfwScreens
    void LoadFormRegistry() override;
    void ClearRegistry() override;
    IfwScreen* GetActiveMDIForm() override;
    void ApplicationActivated(bool active) override;
    bool HasForm(const QString& name) override;
    bool IsContainer(const QString& name) const override { return catalog_.FindContainer(name); }
    void OpenForm(const QString& name, bool newWindow) override;
    void OpenContainer(const QString& name, bool newWindow) override;

private:
    void WindowActivated(QMdiSubWindow* frame);
    void OpenMetadataEditor(const QString& formName);
    bool ComeForward(const QString& name, const TfwParams& params); // true: a window of the name is open
    std::vector<const TfwFormToCallItem*> CallsFor(const QString& fieldName);
    int ChooseCall(IfwCallerForm& caller, QObject* control, const QString& fieldName, const std::vector<const TfwFormToCallItem*>& calls);
    bool PrepareCall(IfwCallerForm& caller, struct FormCall& call);

    bool IsActionUpdating() const override { return actionUpdates_ > 0; }
    void QueueActionUpdate(IfwActionSys& action) override { queuedActions_.push_back(&action); }
    void ForgetActionUpdate(IfwActionSys& action) override { std::erase(queuedActions_, &action); }

    IfwMainForm& mainForm_;
    FormCatalog catalog_;
    std::map<QString, MDIFormClass> viewerClasses_; // by lower-case name
    std::map<int, ContainerClass> containerClasses_;
    std::vector<ConfigPageInfo> configPages_;
    std::vector<IfwFormCallHandler*> callHandlers_;
    std::vector<TfwAdvancedForm*> openForms_;
    TfwFormCreationInfo creationInfo_;
    bool isDescribing_ = false;
    int windowLocks_ = 0, actionUpdates_ = 0;
    std::vector<IfwActionSys*> queuedActions_;
    QObject watcher_; // of focus and windows
    FocusFollower follower_;
};

// For ProgramParts::screens.
std::unique_ptr<IfwScreens> CreateFormRegistry(IfwMainForm& mainForm);
