// A clerk tells the insurers what they get, and corrects it.
#include "../../payroll/core/payroll_test.h"
#include "../calculated_month.h"
#include "controls/grid.h"
#include "exports/export.h"
#include "exports/screens/package.h"
#include "payroll/monthly/package.h"
#include <QMenu>
#include <QPushButton>

struct OverviewScreenTest : PayrollTest {
    OverviewScreenTest()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        CalculateMonth();
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
    }
    ~OverviewScreenTest() override { SetExportDialog({}); }

    static void Build(const char* kind)
    {
        for (QAction* action : Shown<QPushButton>("btnSestavit")->menu()->actions())
            if (action->text() == kind) action->trigger();
        Work();
    }
};

TEST_F(OverviewScreenTest, OneIsSentAndCorrected)
{
    main->RunAction("actZdrPojPPZ");
    Work();
    main->grab().save("/tmp/w/ifs/p0.png");
    {
        Steps steps({[] { return Press("OkButton"); }, [] { return Answer("Sestavit za neuzavřené období?", "Yes"); }});
        Build("&Řádný");
    }
    main->grab().save("/tmp/w/ifs/p1.png");
}
