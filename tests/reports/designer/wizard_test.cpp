// The wizard that defines reports, by keys alone.
#include "reports/designer/wizard.h"
#include "reports/manager/report_definitions.h"
#include <payroll_test.h>

// Sets up a report prvni with Alfa as its main data set and Cizi linked. Cizi belongs to another
// group than the user, the other data sets to his own.
struct WizardTest : PayrollTest {
    QString report;
    WizardTest()
    {
        OpenMainWindow();
        GetDB().Run("INSERT INTO _DataSets (dstID,dstName,dstType,dst_otgID) VALUES ('D1','Alfa',2,@group),('D2','Beta',2,@group),"
                    "('D3','Gama',2,@group),('D4','Cizi',2,'X')",
            {{"group", GetApp().GetUserObjectGroupID()}});
        report = CreateReport({"prvni", 2, GetApp().GetUserObjectGroupID(), {{"D1", ReportLink::Default}, {"D4", ReportLink::Linked}}});
    }
    // Does it once this page is in front
    std::function<bool()> On(const char* page, const std::function<void()>& work) const
    {
        // Both are copied into the step, which runs long after On has returned. The dialog is
        // checked besides the page, because a message box in front of the wizard would get the
        // keys instead.
        return [page, work] {
            const QWidget* const dialog = QApplication::activeModalWidget();
            if (!Shown(page) || !dialog || dialog->objectName() != "frmRepWizard") return false;
            Shoot(page);
            work();
            return true;
        };
    }
    void Next() const { Keys({Qt::Key_D}, Qt::AltModifier); }
    void Finish() const { Keys({Qt::Key_U}, Qt::AltModifier); }
    static void Shoot(const QString& name) { kit::picture(QApplication::activeModalWidget(), name); }
    static QStringList Links(const QString& repID)
    {
        return Rows("SELECT dstName+CASE rep2dstDefault WHEN 1 THEN ' main' ELSE '' END FROM _Reports2DataSets INNER JOIN _DataSets ON"
                    " dstID=rep2dst_dstID WHERE rep2dst_repID='"
            + repID + "' ORDER BY dstName");
    }
};

TEST_F(WizardTest, ANewReportIsDefined)
{
    QString made;
    {
        const Steps user({
            On("tabMode", [&] { Next(); }),
            On("tabDefinition",
                [&] {
                    Next(); // not without a name, and no letter of it
                    EXPECT_FALSE(Shown("btnNext")->isEnabled());
                    // PRVni is left of it, which differs from prvni only in case; that is why the
                    // message follows.
                    Type("PRV č.ni"); // neither blanks nor accents nor points
                    Next();
                }),
            [] { return Answer("Interní jméno sestavy není jedinečné.", "OK"); },
            On("tabDefinition",
                [&] {
                    Keys({Qt::Key_End});
                    Type("2");
                    Next();
                }),
            On("tabReportSets",
                [&] {
                    // Space goes round: linked, main, not used. Alfa gets two presses, Beta one.
                    Keys({Qt::Key_Space, Qt::Key_Space, Qt::Key_Down, Qt::Key_Space}); // Alfa is the main one
                    Keys({Qt::Key_Z}, Qt::AltModifier); // what was ticked stays
                }),
            On("tabDefinition", [&] { Next(); }),
            On("tabReportSets",
                [&] {
                    // The third press brings the last data set back to not used, so it adds no
                    // link.
                    Keys({Qt::Key_End, Qt::Key_Space, Qt::Key_Space, Qt::Key_Space}); // ticked, and given up
                    Next();
                }),
            On("tabFormSets",
                [&] {
                    Keys({Qt::Key_Space, Qt::Key_Down, Qt::Key_Space, Qt::Key_Space}); // opens the screen; its list prints this report
                    Shoot("ticked");
                    Finish();
                }),
            [] { return Answer("její dotazy nejmenují #Filter#", "OK"); },
        });
        made = AddReport(report);
    }
    ASSERT_FALSE(made.isEmpty());
    EXPECT_EQ(ReadReportDefinition(made).name, "PRVni2");
    const QStringList links = Links(made);
    // Alfa and Beta come from the wizard's page of data sets, the third link from the choice of
    // the screen. It is marked as main as well.
    ASSERT_EQ(links.size(), 3);
    EXPECT_EQ(links.mid(0, 2), QStringList({"Alfa main", "Beta"}));
    EXPECT_TRUE(links[2].endsWith(" main"));
}

TEST_F(WizardTest, ReportsAreCopiedAndChanged)
{
    QString copy;
    {
        const Steps user({
            On("tabMode",
                [&] {
                    Keys({Qt::Key_Down}); // to copy
                    // ASSERT_TRUE leaves just this lambda: the step still counts as done, and Next
                    // isn't pressed.
                    ASSERT_TRUE(Shown("chkCopyDatasets"));
                    Keys({Qt::Key_Tab, Qt::Key_Space});
                    Shoot("copy");
                    Next();
                }),
            On("tabDefinition", [&] { Next(); }),
            On("tabReportSets", [&] { Next(); }),
            On("tabFormSets", [&] { Finish(); }),
        });
        copy = AddReport(report);
    }
    ASSERT_FALSE(copy.isEmpty());
    // prvni is taken, so the copy gets a 1. Its data sets are copies as well, even the one of
    // another group, and Alfa1 stays the main one.
    EXPECT_EQ(ReadReportDefinition(copy).name, "prvni1");
    EXPECT_EQ(Links(copy), QStringList({"Alfa1 main", "Cizi1"}));

    const Steps user({
        On("tabDefinition",
            [&] {
                // Replaces the whole name. The report's own name in other case is no clash with
                // itself.
                Type("PRVNI1");
                Next();
            }),
        On("tabReportSets",
            [&] {
                // Alfa comes first and Alfa1 below it. As the main one it needs a single press to
                // be dropped, and no other takes its place.
                Keys({Qt::Key_Home, Qt::Key_Down, Qt::Key_Space}); // Alfa1 is no longer used
                Next();
            }),
        On("tabFormSets", [&] { Finish(); }),
    });
    EXPECT_TRUE(EditReport(copy));
    EXPECT_EQ(ReadReportDefinition(copy).name, "PRVNI1");
    EXPECT_EQ(Links(copy), QStringList("Cizi1"));
}
