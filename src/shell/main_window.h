// The main window: menus, side panels, work area and status bar. It owns them and brings them together.
#pragma once
#include "shell/action_store.h"
#include "shell/connection_watch.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include "shell/main_settings.h"
#include "shell/screens.h"
#include <QMainWindow>
#include <QTimer>

class ShellObserver;
class TfwMenuBuilder;
class TfwSidePanels;
class TfwStartPanelForm;
class TfwStatusArea;

// One object serves as the Qt window and as three interfaces, which is why Actions() and
// ActionsSys() return the object itself. Calls come in this order: constructor, InitMainWindow(),
// and if that gave true, ShowFirst() and RunStartupAction(). Status() and HideAutoHidePanels() use
// widgets that InitMainWindow() creates, so they must not be called earlier.
class TfrmKorvatMain : public QMainWindow, public IfwMainForm, public IfwMainActions, public IfwMainActionsSys {
public:
    using StatusText = std::function<void(const QString&)>;
    TfrmKorvatMain(const ProgramParts& parts, ShellObserver& observer);
    ~TfrmKorvatMain() override;
    bool InitMainWindow(const StatusText& tell); // false: a package refused, and the user was told
    // After the first show: runs this action, or the one that the user set.
    void RunStartupAction(const QString& action);
    // Needs the panels and settings from InitMainWindow().
    void ShowFirst();
    bool RunAction(const QString& name) { return store_->Run(name); } // false: missing, restricted or disabled
    const QStringList& Problems() const { return store_->Problems(); }

    QMdiArea& GetWorkArea() override { return *area_; }
    TfwImageList& GetImageList() override { return images_; }
    int GetFeatures() const override { return kCompactFormToolbars; }
    bool GetDirectOpenExport() const override { return settings_.directOpenExport; }
    bool GetShowExitToolButton() const override { return settings_.showExitToolButton; }
    void ResetFormatToolbar() override { SetFormatToolbar(false); }
    void HideAutoHidePanels() override;
    void AttachUserPopup(QMenu& popup) override;
    bool IsConnectionLost() const override { return connection_.IsLost(); }
    void PurgeOrphanLangTexts() override;
    IfwMainStatus& Status() override;
    IfwMainActions& Actions() override { return *this; }
    IfwMainActionsSys& ActionsSys() override { return *this; }

    bool GetFormatToolbar() const override { return formatToolbar_; }
    void SetFormatToolbar(bool shown) override;
    IfwAction* GetAction(const QString& name, bool silent) override { return store_->GetAction(name, silent); }
    void ShowUserPopup() override;

    void CreateChildActions(TfwChildActionList& target) override { store_->CreateChildActions(target); }
    const ActionTree& GetActionTree(int index) const override;
    const TfwFormChildActionsRestrict* GetFormRestrictions(const QString& formName) const override
    {
        return store_->Restrictions(formName);
    }
    TfwAction& GetActionObject(const QString& name) override { return store_->GetActionObject(name); }
    void UpdateMainActions() override;

private:
    void SetBuiltInActions();
    void AddSidePanels();
    // Run by update_ only; whoever wants a pass calls UpdateMainActions().
    void UpdatePass();
    bool CloseChildren(bool untilOneStays); // false: one of them refused
    void RestorePlacement();
    void StorePlacement();
    void TellProblems();
    void HideEntriesOfScreens();
    void ApplicationStateChanged(Qt::ApplicationState state);
    bool MayClose() const;
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

    ProgramParts parts_;
    // Must outlive the window, whose destructor still clears the handler in it.
    ShellObserver& observer_;
    TfwImageList images_;
    // The widgets held by plain pointers belong to their Qt parents. This one exists from the
    // constructor on, the five below it only from InitMainWindow() on.
    QMdiArea* area_;
    TfwSidePanels* panels_ = nullptr;
    TfwStartPanelForm* start_ = nullptr;
    TfwStatusArea* status_ = nullptr;
    QToolBar* tbxFormat_ = nullptr;
    QMenu* userPopup_ = nullptr;
    // Members go in reverse order, so the menu builder, which works on the store, is deleted
    // before it, and the store before the pictures it was given.
    std::unique_ptr<TfwActionStore> store_;
    std::unique_ptr<TfwMenuBuilder> menus_;
    std::unique_ptr<IfwScreens> screens_;
    // Holds the defaults of the struct until InitMainWindow() loads the user's values.
    MainSettings settings_;
    TfwConnectionWatch connection_;
    QTimer update_;
    QList<QPointer<QWidget>> topmost_; // windows above all others, while another program is in use
    // The first is the wish for the toolbar, not whether it can be seen; the second is true during
    // UpdatePass() and blocks new requests.
    bool formatToolbar_ = false, updating_ = false;
};
