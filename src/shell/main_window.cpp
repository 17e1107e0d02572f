/*
 * Builds the main window in stages and then keeps actions, toolbars and panels in step with the
 * screen in use. The constructor makes the action store and the screens, InitMainWindow() loads
 * actions, packages, panels and menus, ShowFirst() brings the window up and RunStartupAction()
 * comes last. Keys, clicks, focus and window changes call UpdateMainActions(), which only starts a
 * short timer; UpdatePass() then does the work once for all of them. Closing runs through
 * closeEvent(), which asks, closes the screens and stores the placement.
 */
#include "shell/main_window.h"
#include "core/app.h"
#include "core/db.h"
#include "core/observer.h"
#include "core/pump.h"
#include "core/tools.h"
#include "shell/about.h"
#include "shell/change_password.h"
#include "shell/guard.h"
#include "shell/help.h"
#include "shell/menu_builder.h"
#include "shell/shell_observer.h"
#include "shell/side_panels.h"
#include "shell/standard_actions.h"
#include "shell/start_panel.h"
#include "shell/status_area.h"
#include "shell/work_area.h"
#include <QApplication>
#include <QCloseEvent>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QScreen>
#include <QToolBar>
#include <QWindow>

namespace {

constexpr char kName[] = "frmKorvatMain";
constexpr char kLookSection[] = "ApplicationLook";
constexpr int kMaximised = 2; // as window states are stored: 0 normal, 1 minimised
constexpr int kUpdateDelay = 10;

}

TfrmKorvatMain::TfrmKorvatMain(const ProgramParts& parts, ShellObserver& observer)
    : parts_(parts)
    , observer_(observer)
    , area_(new TfwWorkArea(this))
    , connection_([this] { return close(); })
{
    setObjectName(kName);
    SetFormClass(*this, "TfrmKorvatMain");
    setWindowIcon(GetPicture("korvat"));
    setWindowTitle(QApplication::applicationName());
    setContextMenuPolicy(Qt::NoContextMenu);
    store_ = std::make_unique<TfwActionStore>(images_, *this, *area_);
    // Registered before the factory below runs, so that code called from there can already find
    // the main window.
    SetMainForm(this);
    if (parts_.screens) screens_ = parts_.screens(*this);
    // Without a factory, or when it returns nothing, the plain base class stands in, so the calls
    // through screens_ need no test for null.
    if (!screens_) screens_ = std::make_unique<IfwScreens>();
    store_->SetScreens(screens_.get());
    // One shot for each start: a burst of requests ends in a single pass.
    update_.setSingleShot(true);
    update_.callOnTimeout(this, &TfrmKorvatMain::UpdatePass);
    observer_.OnConnectionLost = [this] { connection_.Lost(); };
}

// The registry lets its forms go before the packages that they come from.
TfrmKorvatMain::~TfrmKorvatMain()
{
    // The handler holds this window, so it is taken off before anything is torn down.
    observer_.OnConnectionLost = nullptr;
    // Events sent while the parts below go would otherwise still reach eventFilter().
    qApp->removeEventFilter(this);
    // An exception that left a destructor would end the program. One thrown here skips the rest of
    // this block, but not the steps after it.
    try {
        screens_->ClearRegistry();
        GetAppSys().PackageCommand("_Destroy_");
        GetAppSys().WriteWaitingLog();
    } catch (...) { // nobody is there any more to read it
    }
    delete takeCentralWidget(); // screens know the registry
    GetApp().SetReportManager(nullptr);
    // The store lets go of the screens before they are deleted, so it is not left with a pointer
    // to them.
    store_->SetScreens(nullptr);
    screens_.reset();
    SetMainForm(nullptr);
}

// The order matters: actions are loaded before built-in code is tied to their names, and the
// panels exist before _MainFrmCreated_ is sent. When _LoadPlugins_ fails, status_, panels_, start_
// and menus_ are still null; when _MainFrmCreated_ fails, menus_, tbxFormat_ and userPopup_ are.
bool TfrmKorvatMain::InitMainWindow(const StatusText& tell)
{
    tell(QStringLiteral("Načítám akce"));
    store_->Load();
    SetBuiltInActions();

    tell(QStringLiteral("Načítám moduly"));
    if (!GetAppSys().PackageCommand("_LoadPlugins_")) return false;

    tell(QStringLiteral("Načítám hlavní formulář"));
    settings_ = MainSettings::Load();
    status_ = new TfwStatusArea(this);
    setStatusBar(status_);
    screens_->LoadFormRegistry();
    panels_ = new TfwSidePanels(area_, this);
    setCentralWidget(panels_);
    AddSidePanels();
    if (!GetAppSys().PackageCommand("_MainFrmCreated_")) return false;
    store_->HideMissing();
    start_->Reload();

    // UpdatePass() takes menus_ as the sign that the window is complete and then uses tbxFormat_
    // without a test, so nothing from here to the toolbar may run the event loop.
    menus_ = std::make_unique<TfwMenuBuilder>(*store_);
    menuBar()->setObjectName("mnuMain");
    menus_->BuildMenuBar(*menuBar(), *area_);
    tbxFormat_ = addToolBar(QStringLiteral("Format"));
    tbxFormat_->setObjectName("tbxFormat");
    tbxFormat_->setMovable(false);
    menus_->BuildFormatToolbar(*tbxFormat_);
    tbxFormat_->hide();
    userPopup_ = new QMenu(this);
    menus_->BuildUserPopup(*userPopup_);
    ResetFormatToolbar();

    new HelpKey(this);
    // Installed on the application, the filter sees the events of all its objects, not just those
    // of this window.
    qApp->installEventFilter(this);
    connect(area_, &QMdiArea::subWindowActivated, this, &TfrmKorvatMain::UpdateMainActions);
    connect(qApp, &QGuiApplication::applicationStateChanged, this, &TfrmKorvatMain::ApplicationStateChanged);
    return true;
}

void TfrmKorvatMain::SetBuiltInActions()
{
    const auto closeActive = [this] {
        if (QMdiSubWindow* child = area_->activeSubWindow()) child->close();
    };
    const auto showSettings = [this] { screens_->ShowSettings(settings_, [this] { settings_.Save(); }); };
    const auto traceSql = [this] {
        // The new state is the opposite of what the database object reports, not of the check
        // mark, which is set afterwards to agree with it.
        const bool trace = !GetDBSys().GetSQLTrace();
        GetDBSys().SetSQLTrace(trace);
        GetActionObject("actMonitorSql").SetChecked(trace);
    };
    // actExit closes the active screen as long as there are screens, and the window itself once
    // none is left: with two open, the third run closes the program if both screens agreed to go.
    const std::pair<const char*, std::function<void()>> actions[] = {
        {"actExit", [this, closeActive] { area_->subWindowList().isEmpty() ? void(close()) : closeActive(); }},
        {"actChangePass", [this] { TfrmChangePass(this).exec(); }},
        {"actConfig", showSettings},
        {"actMonitorSql", traceSql},
        {"actCloseAll", [this] { CloseChildren(false); }},
        {"actCloseActive", closeActive},
        {"actAbout", [this] { TfrmAbout(this).exec(); }},
        {"actSystemInfo", [this] { screens_->ShowSystemInfo(); }},
        {"actDescribeForm", [this] { screens_->DescribeScreen(); }},
        {"actFormMetadata", [this] { screens_->EditDescription(); }},
    };
    for (const auto& [name, run] : actions) store_->SetBuiltIn(name, run);
}

void TfrmKorvatMain::AddSidePanels()
{
    // Start is added first and so has index 0, which OpenPanel(0) relies on here and in
    // ShowFirst().
    start_ = new TfwStartPanelForm(
        *this,
        [this](const QString& name) {
            HideAutoHidePanels();
            store_->Run(name);
        },
        panels_);
    start_->OnCustomized = [this] { panels_->OpenPanel(0); };
    panels_->AddPanel(QStringLiteral(" Start"), start_);
    // Both a missing factory and one that returns null mean that there is no panel for reports.
    if (QWidget* const reports = parts_.reportManager ? parts_.reportManager(panels_) : nullptr)
        panels_->AddPanel(InLanguage(" Reporty", " Reports"), reports);
}

void TfrmKorvatMain::ShowFirst()
{
    RestorePlacement();
    show();
    const bool autoHide = GetTools().ReadIniValue(kName, "InitShowStartPanelAutoHide", true).ToBool(true);
    panels_->SetAutoHide(autoHide);
    // A panel that does not hide itself is opened even when the user switched off opening at the
    // start; only that switch off together with automatic hiding leaves it closed.
    if (settings_.initShowStartPanel || !autoHide) panels_->OpenPanel(0);
    UpdateMainActions();
}

void TfrmKorvatMain::RunStartupAction(const QString& action)
{
    TellProblems();
    // An action passed in replaces the one from the settings. If it cannot run, the one from the
    // settings is not tried instead, and the panels stay as they are.
    const QString wanted = action.isEmpty() ? settings_.launchOnStartup : action;
    if (!wanted.isEmpty() && store_->Run(wanted)) HideAutoHidePanels();
}

// One bad row must not keep anybody from working, least of all him who can repair it.
void TfrmKorvatMain::TellProblems()
{
    if (Problems().isEmpty()) return;
    // With 12 problems the text has the first 10 and a line of dots; with exactly 10 there are no
    // dots. The log gets this same shortened text for every user, the dialog is for
    // administrators.
    constexpr int kShown = 10;
    const QString text = QStringLiteral("Některé položky nabídek jsou chybně uloženy a byly vynechány:\n")
        + Problems().mid(0, kShown).join('\n') + (Problems().size() > kShown ? QStringLiteral("\n...") : QString());
    GetApp().WriteLog("50B6F62C6777484EA8D19A875D509EDF", text);
    if (GetApp().IsAdmin()) FwMessageDlg(text, DialogType::Warning);
}

// Actions

void TfrmKorvatMain::UpdateMainActions()
{
    // A timer that runs is not started anew, or steady events could put the pass off without end.
    // Requests made during the pass are dropped, since its own changes would otherwise call for
    // the next one.
    if (!updating_ && !update_.isActive()) update_.start(kUpdateDelay);
}

void TfrmKorvatMain::UpdatePass()
{
    IfwScreen* screen = screens_->GetActiveMDIForm();
    // A pass skipped here is not made up for: toolbars follow only after the next call of
    // UpdateMainActions().
    if (updating_ || !menus_ || (screen && screen->IsToolbarUpdateSuspended())) return;
    updating_ = true;
    Guarded([&] {
        tbxFormat_->setVisible(formatToolbar_ && screen);
        screens_->BeginActionUpdate();
        // Created after BeginActionUpdate() succeeded, it ends the update even when a later step
        // throws.
        struct End {
            IfwScreens& screens;
            ~End() { screens.EndActionUpdate(); }
        } end{*screens_};
        const bool hasWindows = !area_->subWindowList().isEmpty();
        // The first three need an active screen, the last two just any window in the work area.
        // Actions that are missing or restricted come back as nullptr below and are passed over.
        const std::pair<const char*, bool> states[] = {{"actSystemInfo", screen}, {"actDescribeForm", screen}, {"actFormMetadata", screen},
            {"actCloseAll", hasWindows}, {"actCloseActive", hasWindows}};
        for (const auto& [name, enabled] : states)
            if (IfwAction* action = GetAction(name, true)) action->SetEnabled(enabled);
        store_->UpdateStandardActions();
        if (screen) screen->UpdateToolbar();
    });
    updating_ = false;
}

void TfrmKorvatMain::SetFormatToolbar(bool shown)
{
    // Only the wish is noted. The toolbar appears with the next pass, and only while a screen is
    // active.
    formatToolbar_ = shown;
    UpdateMainActions();
}

const ActionTree& TfrmKorvatMain::GetActionTree(int index) const
{
    // Static because a reference is returned; it serves callers that ask before the menus are
    // built.
    static const ActionTree none;
    return menus_ ? menus_->GetActionTree(index) : none;
}

// Screens show those that they offer for the rows selected now; what another one offered is of no use.
void TfrmKorvatMain::HideEntriesOfScreens()
{
    // Entries are matched with the store by object name. Other kinds of actions keep their
    // visibility.
    for (const QAction* entry : userPopup_->actions())
        if (const TfwActionInfoEx* info = store_->Find(entry->objectName());
            info && info->group == kGridActions && (info->type == kTellsScreen || info->type == kCallsPackage))
            info->action->setVisible(false);
}

void TfrmKorvatMain::ShowUserPopup()
{
    IfwScreen* screen = screens_->GetActiveMDIForm();
    if (!screen) return;
    HideEntriesOfScreens();
    // By now the entries of screens are hidden, and this notice gives the active one its chance to
    // show those that fit. A menu with nothing visible but separators counts as empty and does not
    // open.
    screen->ActionNotify("can_BeforePopup", {});
    if (!userPopup_->isEmpty()) userPopup_->popup(QCursor::pos());
}

void TfrmKorvatMain::AttachUserPopup(QMenu& popup)
{
    if (!userPopup_) return;
    HideEntriesOfScreens();
    popup.addSeparator();
    // The actions are shared, not copied, so showing or hiding one changes both menus. No notice
    // goes to the screen here, unlike in ShowUserPopup().
    popup.addActions(userPopup_->actions());
}

IfwMainStatus& TfrmKorvatMain::Status() { return *status_; }
void TfrmKorvatMain::HideAutoHidePanels() { panels_->HideAutoHidePanels(); }

void TfrmKorvatMain::PurgeOrphanLangTexts()
{
    bool done = false;
    {
        // The inner block ends the hourglass before the message appears.
        const CursorGuard cursor(CursorKind::Hourglass);
        done = GetDBSys().DeleteOrphanLangTexts();
    }
    if (done) FwMessageDlg(QStringLiteral("Dokončeno."), DialogType::Information);
}

// What the update pass depends on changes with keys, clicks and the focus.
bool TfrmKorvatMain::eventFilter(QObject* receiver, QEvent* event)
{
    // Returning false lets the receiver have the event as usual. Just for FocusOut does
    // KeepForMenuBar() decide whether it is held back.
    switch (event->type()) {
    case QEvent::KeyRelease:
    case QEvent::MouseButtonRelease:
    case QEvent::FocusIn: UpdateMainActions(); break;
    case QEvent::FocusOut: return KeepForMenuBar(receiver, *static_cast<QFocusEvent*>(event));
    default: break;
    }
    return false;
}

// Closing

bool TfrmKorvatMain::CloseChildren(bool untilOneStays)
{
    QList<QPointer<QMdiSubWindow>> children; // one may take others along
    for (QMdiSubWindow* child : area_->subWindowList()) children.append(child);
    if (children.isEmpty()) return true;
    IfwProgressWin& progress = GetProgressWin();
    // Takes the progress window away on each way out, also when a screen throws while closing.
    struct Closer {
        IfwProgressWin& window;
        ~Closer() { window.Close(); }
    } closer{progress};
    const int count = int(children.size());
    if (count > 1) {
        progress.Show({});
        progress.SetRange(count);
    }
    bool allClosed = true;
    // From the last to the first. If the middle one of three refuses, untilOneStays leaves the
    // first untouched, while without it the first is closed too; the result is false both times.
    for (int i = count - 1; i >= 0 && (allClosed || !untilOneStays); --i) {
        progress.Hide(); // the screen may have a question, and be seen then
        // Brought to the front so that the user sees which screen asks. It may vanish during this
        // call, hence the new test below; one that is gone counts as closed.
        if (children[i]) area_->setActiveSubWindow(children[i]);
        // close() stands before allClosed on purpose: the other way round, one refusal would keep
        // all later screens from being asked.
        allClosed = (!children[i] || children[i]->close()) && allClosed;
        progress.Restore();
        progress.StepBy(1);
    }
    return allClosed;
}

// Without a connection nothing can be saved any more, and the button that closes stands where "Přerušit" was clicked.
bool TfrmKorvatMain::MayClose() const
{
    const QString question = QStringLiteral("Skutečně si přejete zavřít aplikaci?");
    // Asked even when the user switched the confirmation off.
    if (connection_.IsLost()) return ConfirmRisk(QStringLiteral("Co není uložené, se ztratí.\n") + question, DialogType::Warning);
    return !settings_.closeConfirm || FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}

void TfrmKorvatMain::closeEvent(QCloseEvent* event)
{
    // Refused in advance, so that each early return and an exception leave the window open.
    event->ignore();
    Guarded([&] {
        if (!MayClose()) return;
        if (!CloseChildren(true)) return;
        // Accepted before anything is stored: a write that fails does not keep the window open.
        event->accept();
        update_.stop();
        StorePlacement();
        GetTools().WriteIniValue(kName, "InitShowStartPanelAutoHide", panels_->IsAutoHide());
    });
}

// Place and state of the window

void TfrmKorvatMain::RestorePlacement()
{
    const QRect room = screen()->availableGeometry();
    const auto read = [](const char* key, int usual) { return int(GetTools().ReadIniValue(kName, key, usual).ToInt(usual)); };
    // At first nine tenths of the free area, centred across and at its top: for 1920 x 1080 at 0,0
    // that makes 1728 x 972 with Left (1920 - 1728) / 2 = 96.
    const QSize size(read("Width", room.width() * 9 / 10), read("Height", room.height() * 9 / 10));
    QRect place(
        QPoint(read("Left", room.left() + (room.width() - size.width()) / 2), read("Top", room.top())), size.boundedTo(room.size()));
    if (!room.contains(place.topLeft())) place.moveTopLeft(room.topLeft()); // that screen is gone
    resize(place.size());
    move(place.topLeft()); // with its frame, as x and y are stored
    // Comes after size and position, which thereby remain as the place to return to from the
    // maximised state. Without a stored state the window starts maximised.
    if (GetTools().ReadIniValue(kLookSection, "MainState", kMaximised).ToInt() == kMaximised) setWindowState(Qt::WindowMaximized);
}

void TfrmKorvatMain::StorePlacement()
{
    // The size of a maximised window would overwrite the one to return to, so the earlier values
    // are kept then.
    if (!isMaximized() && !isMinimized())
        GetTools().WriteIniValues(kName, {{"Top", y()}, {"Left", x()}, {"Height", height()}, {"Width", width()}});
    GetTools().WriteIniValue(kLookSection, "MainState", isMaximized() ? kMaximised : isMinimized() ? 1 : 0);
}

// Windows above all others would cover the programs that the user changes to.
void TfrmKorvatMain::ApplicationStateChanged(Qt::ApplicationState state)
{
    const bool active = state == Qt::ApplicationActive;
    // The state can change again while the program is inactive; the test for an empty list keeps
    // windows from being gathered twice.
    if (!active && topmost_.isEmpty())
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window->isVisible() && window->windowHandle() && (window->windowFlags() & Qt::WindowStaysOnTopHint))
                topmost_.append(window);
    // The flag is changed on the native window, because changing it on the widget would hide that.
    // Windows closed in the meantime have become null and are skipped.
    for (const QPointer<QWidget>& window : topmost_)
        if (window && window->windowHandle()) window->windowHandle()->setFlag(Qt::WindowStaysOnTopHint, active);
    if (active) topmost_.clear();
    Guarded([&] { screens_->ApplicationActivated(active); });
}

void TfrmKorvatMain::changeEvent(QEvent* event)
{
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::ActivationChange) UpdateMainActions();
}
