// A clerk hands next month's employees over to the attendance terminals.
#include "controls/custom_edit.h"
#include "exports/screens/package.h"
#include "payroll/monthly/package.h"
#include "shell/main_form.h"
#include <QAbstractButton>
#include <QFile>
#include <payroll_test.h>

// Builds the list of employees for the coming month and exports it with the keyboard alone, then
// checks the size of the file. A local fixture answers the question for a file name and remembers
// which name was proposed.
TEST(EmployeeExportsScreen, EmployeesLeaveForTheTerminals)
{
    struct Program : PayrollTest {
        struct : ShellObserver {
            QString file, proposed;
            // The comma stores the proposal first and then returns the test's own path.
            QString AskFile(const FileQuestion& question) override { return proposed = question.folder, file; }
        } user;
        Program()
            : PayrollTest({MonthlyPart(), ExportsPart()})
        {
            OpenMainWindow();
            SetObserver(&user);
        }
        // The fixture's own observer comes back before user is destroyed, so no pointer to a dead
        // object stays behind.
        ~Program() override { SetObserver(&shell); }
        // GoogleTest leaves this method abstract; a fixture used as a plain object has to define
        // it.
        void TestBody() override { }
    } program;
    program.user.file = program.folder.filePath("DARAR.txt");
    EXPECT_TRUE(kit::shown(program.main.get()));
    program.main->RunAction("actExportZamest");
    program.Work();
    EXPECT_EQ(Shown<CustomEdit>("cboObdobi")->Text(), "2026/06") << "the month after the present one";
    EXPECT_FALSE(Shown("btnExport")->isEnabled());
    program.Keys({Qt::Key_Return}); // "Sestavit" has the focus, then "Export"
    program.Work();
    kit::picture(program.main.get(), "export_employees");
    EXPECT_TRUE(kit::answer("OK", [&] { program.Keys({Qt::Key_Return}); }).contains("převedeno 44 záznamů."));
    EXPECT_EQ(program.user.proposed, "DARAR.txt");
    QFile written(program.user.file);
    ASSERT_TRUE(written.open(QFile::ReadOnly));
    // A record has 101 bytes and a line end of two: 44 * 103 = 4532.
    EXPECT_EQ(written.size(), 44 * (101 + 2));

    Shown<CustomEdit>("ckbKmenZam")->SetEditValue(false);
    program.Work();
    EXPECT_FALSE(Shown("btnExport")->isEnabled()) << "nobody is wanted";
}
