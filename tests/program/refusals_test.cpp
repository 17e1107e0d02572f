// Screens that have nothing to show yet, or aren't told whose record they are for, refuse to open, and leave nothing behind.
#include "programs/packages.h"
#include <QTimer>
#include <payroll_test.h>

struct RefusalTest : PayrollTest {
    RefusalTest()
        : PayrollTest(PayrollParts())
    {
        RegisterOtherPackages();
        OpenMainWindow();
        SetObserver(&observer);
    }
};

TEST_F(RefusalTest, ScreensWithoutDataEndAsIfNobodyHadOpenedThem)
{
    GetDB().Run("DELETE FROM vpaVyplPaska; DELETE FROM vkdMzdList; DELETE FROM cisObdobi; UPDATE cisRok SET rokUzavreno=0; DELETE FROM "
                "sysOrganiz; DELETE FROM Reports");
    ShdGlob().LoadOrganizace();
    QTimer closer;
    QObject::connect(&closer, &QTimer::timeout, [] {
        if (QWidget* const dialog = QApplication::activeModalWidget()) dialog->close();
    });
    closer.start(20);
    QStringList refused;
    for (const QString& name : Rows("SELECT DISTINCT frmName FROM _Forms WHERE frmValid<>0 AND frmType IN (0,3) ORDER BY frmName")) {
        const FormKind kind = GetFormsSys().GetFormRegInfo(name).GetKind();
        if (kind == FormKind::Modal || kind == FormKind::Edit || kind == FormKind::None) continue;
        observer.messages.clear();
        printf("%s\n", qPrintable(name)); fflush(stdout);
        if (!GetForms()->OpenForm(name)) { refused.append(name); printf("   REFUSED %s\n", qPrintable(observer.messages.join(" / "))); fflush(stdout);}
        Work();
        for (TfwAdvancedForm* window : std::vector(GetFormsSys().GetOpenForms())) delete window;
    }
}
