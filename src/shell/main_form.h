// The main window as the rest of the program sees it. GetMainFormIntf() of core/services.h finds it.
#pragma once
#include "core/services.h"
#include "shell/actions.h"

class QMdiArea;
class QMenu;
class QPixmap;

// The picture and text in the status bar.
class IfwMainStatus {
public:
    virtual ~IfwMainStatus() = default;
    virtual QPixmap GetStatusImage() const = 0;
    virtual QString GetStatusText() const = 0;
    virtual void SetStatusText(const QString& text) = 0;
    virtual void SetStatusImage(const TfwImageList& images, int index) = 0;
};

class IfwMainActions {
public:
    virtual ~IfwMainActions() = default;
    virtual bool GetFormatToolbar() const = 0;
    virtual void SetFormatToolbar(bool shown) = 0; // the toolbar for formatted text, while a screen is active
    // A missing action, or one that the user may not run: nullptr when silent, else throws Error.
    virtual IfwAction* GetAction(const QString& name, bool silent = false) = 0;
    virtual void ShowUserPopup() = 0; // the users' own entries at the mouse
};

class IfwMainActionsSys {
public:
    virtual ~IfwMainActionsSys() = default;
    virtual void CreateChildActions(TfwChildActionList& target) = 0; // all hidden: the screen shows those that it supports
    virtual const ActionTree& GetActionTree(int index) const = 0; // 0: toolbar of screens, 1: their further functions
    virtual const TfwFormChildActionsRestrict* GetFormRestrictions(const QString& formName) const = 0; // nullptr: none
    virtual TfwAction& GetActionObject(const QString& name) = 0; // throws Error
    // Something changed that toolbars depend on: they follow within 10 ms, however often this is called.
    virtual void UpdateMainActions() = 0;
};

enum MainFeature { kMainToolbar = 2, kCompactFormToolbars = 4 };

class IfwMainForm {
public:
    virtual ~IfwMainForm() = default;
    virtual QMdiArea& GetWorkArea() = 0; // where all screens live
    virtual TfwImageList& GetImageList() = 0;
    virtual int GetFeatures() const = 0; // MainFeature
    virtual bool GetDirectOpenExport() const = 0; // exported grids open at once
    virtual bool GetShowExitToolButton() const = 0; // in the toolbars of screens
    virtual void ResetFormatToolbar() = 0;
    virtual void HideAutoHidePanels() = 0;
    virtual void AttachUserPopup(QMenu& popup) = 0; // a screen's popup menu shows the users' entries too
    virtual bool IsConnectionLost() const = 0;
    virtual void PurgeOrphanLangTexts() = 0; // of objects that are gone

    virtual IfwMainStatus& Status() = 0;
    virtual IfwMainActions& Actions() = 0;
    virtual IfwMainActionsSys& ActionsSys() = 0;
};
