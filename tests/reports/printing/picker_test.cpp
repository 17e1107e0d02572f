#include "forms/select_grid.h"
#include "reports/printing/person_picker.h"
#include "reports/printing/wage_code_picker.h"
#include "reports/procedures/payroll_reports.h"
#include <payroll_test.h>

// A report shows only whom the user picked in the list, which offers everybody once.
TEST_F(PayrollTest, PeopleOfAReportArePicked)
{
    OpenMainWindow();
    TfwReportManager manager;
    RegisterPayrollReports(manager);
    TfrmVyberOsobP picker;
    const auto print = [&](const QString& button) {
        const Steps user({[&] {
            auto* const dialog = dynamic_cast<TfrmShdSelectGrid*>(QApplication::activeModalWidget());
            if (!dialog) return false;
            EXPECT_EQ(dialog->windowTitle(), "Výběr");
            QStringList shown;
            for (const TfwGridColumn* column : dialog->View().VisibleItems()) shown.append(column->DisplayCaption());
            EXPECT_EQ(shown, QStringList({"Číslo", "Jméno", "HS", "Název HS", "VS", "DruhPPV", "Odesláno e-mailem"}));
            kit::type(dialog->View().Site(), "1016");
            return Press(button);
        }});
        const auto report =
            manager.MakeReport({.code = "pam7932", .parameters = {{"OBDOBI", 202604}, {"FILTER", true}}}, {.picker = &picker});
        const DataSet& people = *report->FindSet("OpisUvpSub")->data;
        return people.RecordCount() == 1 ? people.ValueAt(0, people.FieldByName("CisPrac").Index()).ToText()
                                         : QString::number(people.RecordCount()) + " people";
    };
    EXPECT_EQ(print("btnOk"), "1016");
    EXPECT_EQ(print("btnStorno"), "0 people"); // not all
}

TEST_F(PayrollTest, WageCodesOfAReportAreTicked)
{
    OpenMainWindow();
    QStringList ids;
    const auto pick = [&](const char* report, const QString& tick, const QString& button) {
        const Steps user({[&] { return tick.isEmpty() ? Shown("btnStorno") != nullptr : Press(tick); }, [&] { return Press(button); }});
        return PickWageCodes(report, ids);
    };
    EXPECT_TRUE(pick("PAM604", "btnVse", "btnOk"));
    EXPECT_EQ(ids, Rows("SELECT DISTINCT kds_mdkodId FROM kdSrazky ORDER BY kds_mdkodId"));
    EXPECT_EQ(WageCodesText(ids), ids.join(','));
    const QStringList before = ids;
    EXPECT_FALSE(pick("pam725", "btnVse", "btnStorno"));
    EXPECT_EQ(ids, before);
    EXPECT_TRUE(pick("pam725", "btnVse", "btnOk"));
    EXPECT_EQ(WageCodesText(ids), ids.join(',').left(47) + "...");
    EXPECT_FALSE(pick("pam605", {}, "btnStorno")); // has none to offer
}
