// The sample company, with the payroll's packages: rules alone, or the whole program with its main window.
#pragma once
#include "forms/forms_impl.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/package.h"
#include "shell_test.h"

struct PayrollTest : DatabaseTest {
    ShellObserver shell; // real dialogs once the main window is open: answer them with kit::answer or with steps
    std::unique_ptr<TfrmKorvatMain> main;

    std::function<QWidget*(QWidget*)> reportManager; // of the program, for tests that print

    explicit PayrollTest(std::vector<PackagePart> parts = {});
    ~PayrollTest() override;
    void OpenMainWindow(); // the packages hear of it
    void OpenByAction(const QString& action); // in a main window that is shown, ready for keys
    static void SeeOnlyCentre(const QString& hsCislo); // its people's data, from now on

    // Somebody who works with keys: they go to what has the focus, or to the list that is open.
    static void Work();
    QWidget* Target() const;
    static bool IsInDialog(); // one is open, and takes the keys
    void Keys(std::initializer_list<int> keys, int modifiers = 0) const;
    void Type(const QString& text, int then = Qt::Key_Return) const;
    void ClickPage(const QString& caption) const;
    static bool SaidOK(); // the window of a run waits for its user
    static bool Offers(const QWidget& screen, const char* name); // an action that can be run now
    static bool RunAction(const QWidget& screen, const char* name); // of the toolbar that offers it
};
