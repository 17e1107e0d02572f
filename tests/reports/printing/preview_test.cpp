#include "../../payroll/core/payroll_test.h"
#include "core/app.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/program_reports.h"

struct PreviewTest : PayrollTest {
    PreviewTest()
        : PayrollTest({ReportsPart()})
    {
        reportManager = CreateReportManager;
        OpenMainWindow();
    }
    static QWidget* Preview()
    {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window->isVisible() && window->windowTitle().startsWith("Náhled")) return window;
        return nullptr;
    }
};

TEST_F(PreviewTest, AReportIsShownFromAnywhere)
{
    GetApp().GetReportManager()->RunReport("pam605", nullptr, false);
    ASSERT_TRUE(Preview());
    EXPECT_EQ(Preview()->windowTitle(), "Náhled [Seznam pracovníků s čísly karet]");
    if (qEnvironmentVariableIsSet("PICTURES")) Preview()->grab().save(qEnvironmentVariable("PICTURES") + "/first.png");
}
