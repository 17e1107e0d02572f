// From the register of advances to their payment orders.
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "exports/screens/package.h"
#include "forms/mdi_form.h"
#include "payroll/monthly/package.h"
#include <payroll_test.h>

// Follows an advance from the register to its payment order. The code chosen in the register
// decides whether the order form opens or a message says there is no advance to an account. Return
// in that form builds the order, which is then read from vhpPriBanka.
struct AdvancesTest : PayrollTest {
    AdvancesTest()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
    }
};

TEST_F(AdvancesTest, TheRegisterOpensTheirOrders)
{
    GetDB().Run(
        "UPDATE cisUcet SET cucUcet2='63799076' WHERE cucId=(SELECT kds_cucId FROM kdSrazky WHERE kds_kdoId=1053 AND kds_mdkodId=7200)");
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    main->RunAction("actSrazky");
    Work();
    Shown<CustomEdit>("cboSkupina")->SetEditValue("Záloha/doplatek");
    Shown<CustomEdit>("cboKod")->SetEditValue(7220);
    Work();
    // With code 7220 there is nothing to pay to an account, so the action ends with the message;
    // 7200 opens the form.
    EXPECT_EQ(kit::answer("OK", [&] { RunAction(*main, "actPlatebniPrikaz"); }), "Žádná záloha na účet");
    Shown<CustomEdit>("cboKod")->SetEditValue(7200);
    Work();
    ASSERT_TRUE(RunAction(*main, "actPlatebniPrikaz"));
    Work();
    ASSERT_EQ(GetActiveMDIForm()->GetFormName(), "frmPrikazyZal");
    Keys({Qt::Key_Return});
    // The whole list is compared, so a second order of these types would fail the test too.
    EXPECT_EQ(Rows("SELECT vhpZaloha,vhp_kdoId,vhpCastka FROM vhpPriBanka WHERE vhpTyp>9"), QStringList("True|1053|5000"));
    EXPECT_TRUE(Shown<TfwGrid>("grdNezarazene")->ActiveView()->OptionsData.Editing()) << "the wrong account is put right there";
    kit::picture(main.get(), "advances");
}
