// Competences: the plan, orders and records, in their windows.
#include "personnel_test.h"

struct CompetenceScreenTest : PersonnelTest {
};

TEST_F(CompetenceScreenTest, Opens)
{
    OpenMainWindow();
    Open("frmPerZpusobPlan");
    kit::picture(main.get(), "competences");
}
