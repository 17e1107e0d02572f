#include "payroll_test.h"
#include "forms/advanced_form.h"
#include "payroll/calc/sample_months.h"
#include "payroll/screens/package.h"
#include <QAbstractButton>
#include <QTabBar>
#include <QThread>

PayrollTest::PayrollTest(std::vector<PackagePart> parts)
    : DatabaseTest(payroll::LiveSampleMonths)
{
    SetObserver(&observer);
    qputenv("XDG_CONFIG_HOME", folder.path().toUtf8());
    GetApp().SetGlobalIniFile(folder.filePath("ini/Global.ini"));
    RegisterPayrollPackage(std::move(parts));
    ShdGlob().SetCurrentPeriod();
    ShdGlob().LoadSettings();
    ShdGlob().LoadOrganizace();
}

PayrollTest::~PayrollTest()
{
    if (main && GetForms())
        for (TfwAdvancedForm* form : std::vector(GetFormsSys().GetOpenForms())) delete form;
    main.reset();
    GetAppSys().PackageCommand("_Destroy_");
    SetObserver(&observer);
}

void PayrollTest::OpenMainWindow()
{
    main = std::make_unique<TfrmKorvatMain>(ProgramParts{.screens = CreateFormRegistry, .reportManager = reportManager}, shell);
    ASSERT_TRUE(main->InitMainWindow([](const QString&) {}));
    main->resize(1280, 800);
    main->ShowFirst();
    SetObserver(&shell);
}

void PayrollTest::OpenByAction(const QString& action)
{
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    main->RunAction(action);
    Work();
}

void PayrollTest::SeeOnlyCentre(const QString& hsCislo)
{
    GetDB().Run("INSERT INTO _Params "
                "(paramId,paramGroup,paramValType,paramType,paramCode,paramValFkKod,paramValText,paramValidityFrom,paramValidityTo) SELECT "
                "REPLACE(NEWID(),'-',''),10,1,1,1010,@user,hsId,'2000-01-01','2100-01-01' FROM cisStred WHERE hsCislo=@centre",
        {{"user", GetApp().GetUserID()}, {"centre", hsCislo}});
    ShdGlob().LoadSettings();
    ASSERT_FALSE(ShdGlob().VisibleCostCentres().isEmpty());
}

void PayrollTest::Work()
{
    for (int i = 0; i < 5; ++i) QApplication::processEvents();
}

QWidget* PayrollTest::Target() const
{
    if (QWidget* const list = QApplication::activePopupWidget()) return list;
    QWidget* const window = QApplication::activeModalWidget() ? QApplication::activeModalWidget() : main.get();
    // A list or message took it away, and a closed one may still count as the active window; or a dialog is on its way to the front.
    if (!QApplication::focusWidget() || (QApplication::activeModalWidget() && !IsInDialog())) {
        QWidget* const last = window->focusWidget();
        QApplication::setActiveWindow(window);
        if (last) last->setFocus();
    }
    return QApplication::focusWidget() ? QApplication::focusWidget() : window;
}

bool PayrollTest::IsInDialog()
{
    const QWidget* const dialog = QApplication::activeModalWidget();
    return dialog && QApplication::focusWidget() && dialog->isAncestorOf(QApplication::focusWidget());
}

void PayrollTest::Keys(std::initializer_list<int> keys, int modifiers) const
{
    constexpr int kToolbarsFollowMs = 12;
    for (int pass = 0; modifiers & Qt::ControlModifier && pass < 3; ++pass) { // a shortcut counts only once its toolbar offers it
        QThread::msleep(kToolbarsFollowMs);
        Work();
    }
    for (const int key : keys) {
        kit::key(Target(), key, modifiers);
        Work();
    }
}

void PayrollTest::Type(const QString& text, int then) const
{
    for (const QChar letter : text) kit::type(Target(), letter);
    Keys({then});
}

namespace {
// With the arrows beside them, when there are more tabs than fit.
void ScrollTo(QTabBar& tabs, int tab)
{
    const auto press = [&](const char* arrow) {
        auto* const button = tabs.findChild<QAbstractButton*>(arrow);
        if (!button || !button->isVisible() || !button->isEnabled()) return false;
        kit::click(button, button->width() / 2, button->height() / 2);
        return true;
    };
    const auto place = [&] { return tabs.tabRect(tab).center().x(); };
    while (place() < 0 && press("ScrollLeftButton")) { }
    while (place() > tabs.width() && press("ScrollRightButton")) { }
}
}

void PayrollTest::ClickPage(const QString& caption) const
{
    Target(); // pages move the focus with them
    for (QTabBar* tabs : main->findChildren<QTabBar*>())
        for (int i = 0; tabs->isVisible() && !tabs->visibleRegion().isEmpty() && i < tabs->count(); ++i)
            if (tabs->tabText(i).trimmed() == caption) {
                ScrollTo(*tabs, i);
                kit::click(tabs, tabs->tabRect(i).center().x(), tabs->tabRect(i).center().y());
                return Work();
            }
    ADD_FAILURE() << "no page " << caption.toStdString();
}

bool PayrollTest::SaidOK()
{
    const auto* button = Shown<QAbstractButton>("btnKonec");
    return button && button->text() == "OK" && Press("btnKonec");
}

namespace {
QAction* Offered(const QWidget& screen, const char* name)
{
    const auto isOnHiddenPage = [](const QAction& action) {
        const auto* const place = dynamic_cast<const QWidget*>(action.parent() ? action.parent()->parent() : nullptr);
        return place && !place->isVisible();
    };
    QAction* offered = nullptr;
    for (QAction* action : screen.findChildren<QAction*>(name)) {
        if (!action->isVisible() || !action->isEnabled() || isOnHiddenPage(*action)) continue;
        if (!action->shortcut().isEmpty()) return action; // of the toolbar that has the keys
        if (!offered) offered = action;
    }
    return offered;
}
}

bool PayrollTest::Offers(const QWidget& screen, const char* name) { return Offered(screen, name); }

bool PayrollTest::RunAction(const QWidget& screen, const char* name)
{
    if (!kit::becomes([&] { return Offers(screen, name); })) return false; // the toolbar follows a change after some milliseconds
    return Offered(screen, name)->trigger(), QCoreApplication::processEvents(), true;
}
