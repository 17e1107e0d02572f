// An administrator takes over vacation balances of an earlier program.
#include "controls/lists.h"
#include "exports/screens/package.h"
#include "forms/advanced_form.h"
#include "forms/forms.h"
#include "imports/screens/package.h"
#include "payroll/monthly/package.h"
#include "shell/main_form.h"
#include <QFile>
#include <QPlainTextEdit>
#include <payroll_test.h>

struct SystemImportTest : PayrollTest {
    struct : ShellObserver {
        QString file;
        QString AskFile(const FileQuestion&) override { return file; }
        bool isLost = false; // the connection
        DialogResult ShowMessage(const Message& message) override
        {
            return isLost ? throw SilentAbort() : ShellObserver::ShowMessage(message);
        }
    } files;

    SystemImportTest()
        : PayrollTest({MonthlyPart(), ExportsPart(), ImportsPart()})
    {
        OpenMainWindow();
        files.file = folder.filePath("dovolená.txt");
        QFile file(files.file);
        EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write("1002;160;160;8;120,5;0;0;0\n1003;160\n9999;1;1;1;1;1;1;1\n") > 0);
        SetObserver(&files);
        EXPECT_TRUE(kit::shown(main.get()));
    }
    static QString Protocol() { return Shown<QPlainTextEdit>("memProtokol")->toPlainText().section('\n', 1); }
};

TEST_F(SystemImportTest, VacationBalancesAreTakenOver)
{
    main->RunAction("actImportSyst");
    Work();
    kit::picture(main.get(), "import_batch");
    ClickPage("Import podle struktury");
    kit::picture(main.get(), "import_layout");
    const QString balances = "SELECT kdaDovMin, kdaDovBez FROM kdaPracPom WHERE kdaId=1002";
    const QStringList before = Rows(balances);
    const QString refused = "Řádek 2: Chybí sloupec 3.\nŘádek 3: Nenalezeno kdaCisPrac = \"9999\"";
    for (const char* const answer : {"No", "Yes"}) {
        EXPECT_EQ(Rows(balances), before);
        const Steps answers({[=] {
                                 const QString shown = Protocol();
                                 const bool isAnswered = Answer("Počet záznamů k zápisu: 1.", answer);
                                 EXPECT_TRUE(!isAnswered || shown == refused) << "who is asked sees what went wrong";
                                 return isAnswered;
                             },
            [] { return Answer("Zapsat chybový log?", "No"); }});
        Press("btnImport");
    }
    EXPECT_EQ(Protocol(), refused + "\nKonec. Počet záznamů k zápisu: 1");
    EXPECT_EQ(Rows(balances), QStringList("8|120,5"));
    kit::picture(main.get(), "import_layout_done");

    files.isLost = true;
    Press("btnImport");
    EXPECT_TRUE(GetForms()->FindOpenForm("frmImportSyst")->CloseForm()) << "the program would never end";
}

TEST_F(SystemImportTest, ThePersonnelModuleOpensItAsADialog)
{
    const Steps steps({[] {
                           auto* const layout = Shown<TfwAdvStringGrid>("grdStru");
                           if (!layout) return false;
                           EXPECT_EQ(layout->Cell(0, 1), "*kdaCisPrac");
                           kit::picture(layout->window(), "import_dialog");
                           layout->SetCell(1, 1, "");
                           return true;
                       },
        [] { return Press("btnImport"); }, [] { return Answer("Není uvedena povinná položka (*)", "OK"); },
        [] {
            QApplication::activeModalWidget()->close();
            return true;
        }});
    GetForms()->OpenForm("TfrmPerZpeImport");
}
