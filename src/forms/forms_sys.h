// The form registry as the framework's own windows use it: registrations, containers, open windows, the caller's context.
#pragma once
#include "forms/forms.h"
#include <QColor>

class IfwActionSys;
class IfwToolBar;
class TfwFormContainer;

enum class FormKind { None, MDI, Modal, Viewer, SingleGrid, Edit };

// For whom the next window is made. The first one made takes it over.
struct TfwFormCreationInfo {
    bool CallingForField = false; // a form is called: to pick a value, or as a context view
    bool ContextView = false; // ... as a context view
    QString CallerFieldName = {}; // whose value is to come back
    QPointer<QObject> Caller = {}; // an IfwCallerForm; none when no value may come back
    bool NewWindow = true; // also when one is open already
};

class IfwFormRegInfo {
public:
    virtual ~IfwFormRegInfo() = default;
    virtual const QString& GetFormName() const = 0;
    virtual const QString& GetFormID() const = 0; // frmID
    virtual const QString& GetViewID() const = 0; // frvID of the user's view
    virtual Variant GetAccess() const = 0; // null: no right guards it; true: may be changed
    virtual FormKind GetKind() const = 0;
    virtual bool IsAvailable() const = 0; // there is a class behind the name
    // Makes the form as an inner form. False: refused, the user was told.
    virtual bool CreateInContainer(TfwFormContainer& container, QWidget& host, const TfwParams& params) = 0;
};

struct InnerFormInfo {
    QString formName;
    QString group;
    bool isMaster = false;
    QString packageID;
    QColor tabColor; // invalid: none of its own
    IfwFormRegInfo* registration = nullptr;
};

struct ContainerInfo {
    QString id, name, caption; // id: cnsID, under which its layout is kept
    int type = 0; // 1 master and details, 2 combo, 3 pages, 4 docking; 0: not stored
    bool hideSinglePage = false, usePages = false;
    int refreshTimer = 0, fixedTabWidth = 0;
    std::vector<InnerFormInfo> forms;
};

using ContainerClass = std::function<TfwFormContainer*(const ContainerInfo& info, const TfwFormCreationInfo& context)>;

class IfwFormsSys {
public:
    virtual ~IfwFormsSys() = default;
    virtual IfwFormRegInfo& GetFormRegInfo(const QString& name) = 0; // also of a name that nobody registered
    virtual void ResetFormRegInfo(const QString& name) = 0; // its row changed and is read again
    virtual EditFormClass GetEditFormClass(const QString& name) = 0; // none: refused, the user was told

    // The general screens are found here too: "TfrmViewer" and "TfrmSingleGrid". None when nobody registered the class.
    virtual MDIFormClass FindViewerClass(const QString& className) const = 0;

    virtual void AddContainerClass(int type, ContainerClass create) = 0;
    virtual const ContainerInfo* FindContainer(const QString& name) const = 0; // nullptr when there is none
    // "Container.Form", "Container" or "Form". False: empty, or the container has no such form.
    virtual bool SplitContainerName(const QString& text, QString& container, QString& form) const = 0;

    // Stored descriptions of controls. Those of the active window ask first, and only who may describe forms is asked.
    virtual bool ImportForm(QWidget& form) = 0; // describes what isn't described yet; false: failed, nothing was written
    virtual void ImportActiveForm() = 0;
    virtual void EditActiveFormMetadata() = 0;

    virtual void AddOpenForm(TfwAdvancedForm& form) = 0;
    virtual void RemoveOpenForm(TfwAdvancedForm& form) = 0;
    virtual const std::vector<TfwAdvancedForm*>& GetOpenForms() const = 0; // in the order of opening

    virtual TfwFormCreationInfo& GetCreationInfo() = 0;
    // Loads the package of a form. False: refused, the user was told.
    virtual bool LoadPackage(const QString& packageID) = 0;

    // Another screen is in front, or another of its lists; or one closes. The panel of reports shows what belongs to it.
    std::function<void(TfwMDIForm& form, bool closing)> ContextChanged;

    // Nested. Toolbars are updated many times in between and their actions change once.
    virtual void BeginActionUpdate() = 0;
    virtual void EndActionUpdate() = 0;
};
IfwFormsSys& GetFormsSys(); // only while GetForms() answers

class ActionUpdate {
public:
    ActionUpdate() { GetFormsSys().BeginActionUpdate(); }
    ~ActionUpdate() { GetFormsSys().EndActionUpdate(); }
    ActionUpdate(const ActionUpdate&) = delete;
};

// The context for one opening. What was not taken over is forgotten afterwards, also after an error.
class CreationContext {
public:
    explicit CreationContext(TfwFormCreationInfo info)
        : before_(std::exchange(GetFormsSys().GetCreationInfo(), std::move(info)))
    {
    }
    ~CreationContext() { GetFormsSys().GetCreationInfo() = before_; }
    CreationContext(const CreationContext&) = delete;

private:
    TfwFormCreationInfo before_;
};
