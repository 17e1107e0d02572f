// Queries that users store as exports: written, tried, stored, exported.
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "exports/screens/package.h"
#include "exports/screens/user_exports.h"
#include "exports/user_exports.h"
#include "payroll/monthly/package.h"
#include <QAbstractButton>
#include <QFile>
#include <QPlainTextEdit>
#include <payroll_test.h>

// Plays a user's way through the export screen: a query is typed, evaluated, exported to a file
// and saved, then forbidden statements and deletions are tried. The fixture opens the main window
// and puts its own observer in charge, so the question for a file is answered with a path in the
// test's folder. The static helpers find controls by name on whatever is shown at the moment, so
// they follow the screen that a test has just opened.
struct UserExports : PayrollTest {
    struct : ShellObserver {
        QString file;
        QString AskFile(const FileQuestion&) override { return file; }
    } user; // who chooses where to save

    UserExports()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        OpenMainWindow();
        user.file = folder.filePath("lidé.txt");
        SetObserver(&user);
    }
    // The observer is a member of this fixture. The shell's own must be back before the members
    // are destroyed, or a dangling pointer would remain.
    ~UserExports() override { SetObserver(&shell); }
    static void Write(const QString& query) { Shown<QPlainTextEdit>("memSql")->setPlainText(query); }
    static bool IsEnabled(const char* control) { return Shown(control)->isEnabled(); }
    static int Lines() { return Shown<TfwGrid>("grdVysledek")->ActiveView()->DataController.RecordCount(); }
    static QString Text(const char* editor) { return Shown<CustomEdit>(editor)->Text(); }
    static void Evaluate(const QString& parameter = {})
    {
        std::vector<std::function<bool()>> answers;
        if (!parameter.isEmpty()) answers.push_back([=] { return TypeInto("edValue", parameter) && Press("OkButton"); });
        // Has to exist before the button is pressed and live until the work is done, because the
        // question for the parameter comes up in between. Without a parameter there are no steps.
        const Steps steps(std::move(answers));
        Press("btnVyhodnotit");
        Work();
    }
    static TfwMDIForm& Screen() { return *GetActiveMDIForm(); }
};

TEST_F(UserExports, AreWrittenTriedStoredAndExported)
{
    main->RunAction("actUsrExporty");
    Work();
    EXPECT_EQ(Text("edtFormat"), "Evidenční číslo a částka");
    EXPECT_EQ(Text("cboSkupina"), "Podniková spořitelna");
    Evaluate(); // in the last calculated month
    EXPECT_TRUE(Offers(Screen(), "actSave"));

    ASSERT_TRUE(RunAction(Screen(), "actNew"));
    Type("Lidé čřž");
    Type("Nezařazené dotazy");
    Write("SELECT kdoPrijmeni, kdoOsCis, NULL AS nic FROM kdOsoba WHERE kdoOsCis<=#MEZ# ORDER BY kdoOsCis");
    EXPECT_FALSE(Offers(Screen(), "actSave")) << "never tried";
    Evaluate("1002");
    EXPECT_EQ(Lines(), 2);
    EXPECT_TRUE(kit::answer("OK", [] { Press("btnExport"); }).contains("převedeno 2 záznamů."));
    QFile written(user.file);
    ASSERT_TRUE(written.open(QFile::ReadOnly));
    // One byte per character (E1 is á), a tab between columns, CR LF after each row. The NULL
    // column leaves nothing behind the last tab.
    EXPECT_EQ(written.readAll(), "Pech\xE1nek\t1001\t\r\nLacinkov\xE1\t1002\t\r\n");
    ASSERT_TRUE(RunAction(Screen(), "actSave"));
    // Found by its placeholder: the query is stored with #MEZ#, not with the 1002 it was tried
    // with.
    EXPECT_EQ(
        Rows("SELECT eifSkupina,eifPodSkup,eifPopis FROM eiFormats WHERE eifSqlUsr LIKE '%#MEZ#%'"), QStringList("USER|USER|Lidé čřž"));

    // The list of definitions takes the place of the name.
    Shown<CustomEdit>("edtFormat")->Input()->setFocus();
    Keys({Qt::Key_Return}, Qt::ControlModifier);
    ASSERT_TRUE(Shown("cboFormat"));
    Keys({Qt::Key_Up, Qt::Key_Return});
    EXPECT_EQ(Text("edtFormat"), "Evidenční číslo a částka");
    Shown<CustomEdit>("edtFormat")->Input()->setFocus();
    Keys({Qt::Key_Return}, Qt::ControlModifier);
    Type("Lidé");
    EXPECT_EQ(Text("edtFormat"), "Lidé čřž");

    // What changes something, also by the value of a parameter, is neither run nor stored.
    const QString told = kit::answer("OK", [] { Evaluate("0; DELETE kdOsoba --"); });
    EXPECT_TRUE(told.contains("jediný příkaz SELECT")) << told.toStdString();
    // Pasted in as it is, the value would end the SELECT, empty the table and turn the ORDER BY
    // into a comment.
    EXPECT_GT(Value("SELECT COUNT(*) FROM kdOsoba").ToInt(), 0);
    Write("SELECT 1; UPDATE _UsersGroups SET usgAdmin=1");
    kit::answer("OK", [] { Evaluate(); });
    EXPECT_FALSE(Offers(Screen(), "actSave"));
    EXPECT_TRUE(kit::answer("Storno", [] { Screen().close(); }).contains("Uložit ?"));
    EXPECT_TRUE(Shown("memSql"));
    kit::answer("Ano", [] { RunAction(Screen(), "actCancel"); });
    EXPECT_TRUE(Shown<QPlainTextEdit>("memSql")->toPlainText().contains("#MEZ#"));

    kit::answer("Ano", [] { RunAction(Screen(), "actDelete"); });
    EXPECT_EQ(Value("SELECT COUNT(*) FROM eiFormats WHERE eifSqlUsr LIKE '%#MEZ#%'"), 0);
    EXPECT_EQ(Text("edtFormat"), "Evidenční číslo a částka");
}

TEST_F(UserExports, OfOneGroup)
{
    OpenUserExportDefinitions("PODSPOR", "PS");
    Work();
    EXPECT_FALSE(IsEnabled("cboSkupina"));
    EXPECT_FALSE(Shown("btnExport"));
    EXPECT_TRUE(kit::answer("OK", [] { OpenUserExportDefinitions("UCTO", "UCT"); }).contains("otevřen v jiné části"));

    EXPECT_TRUE(kit::answer("Ne", [] { Press("btnNacist"); }).contains("bude přepsán"));
    GetDB().Run("INSERT INTO eiParams (eip_eifId) SELECT eifId FROM eiFormats WHERE eifFormat='USER'");
    // Two questions in a row: the inner answer confirms the deletion, the outer one takes the
    // refusal, whose text is returned.
    const QString told = kit::answer("OK", [] { kit::answer("Ano", [] { RunAction(Screen(), "actDelete"); }); });
    EXPECT_TRUE(told.contains("patří k provedeným exportům"));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM eiFormats WHERE eifFormat='USER'"), 1) << "a batch needs it";
}
