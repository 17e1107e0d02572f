// The screen in which administrators keep the catalogue of reports, over the sample company.
#include "admin/package.h"
#include "controls/grid.h"
#include "controls/tree_list.h"
#include "core/password.h"
#include "forms/mdi_form.h"
#include "reports/designer/package.h"
#include "reports/designer/report_folders.h"
#include "reports/manager/packed_template.h"
#include "reports/manager/report_definitions.h"
#include "reports/printing/program_reports.h"
#include "reports/printing/rep_manager.h"
#include "table_workbook.h"
#include <QFile>
#include <QRegularExpression>
#include <payroll_test.h>

// Works the report catalogue screen frmRepMan by its grid, keys and actions, then reads the tables
// to see what was stored. The constructor adds three reports: R1 prints D1 and its child D2, R2
// prints D1, and R3 prints D3, so shared and sole use of a data set can both be tried. Open brings
// up the main window when first needed and puts the screen on one report; List, Details and Data
// then lead from a grid to its records. Dialogs are answered by steps that are set before the
// action which raises them.
struct AdministrationTest : PayrollTest {
    AdministrationTest()
        : PayrollTest({ReportsPart(), ReportDesignPart()})
    {
        RegisterAdministrationPackage();
        reportManager = CreateReportManager;
        // "people" prints persons with their employments, "own" the persons alone; a workbook prints cost centres.
        GetDB().Run(WithKeys(R"(
            DECLARE @own char(32) SELECT TOP 1 @own=sogID FROM _Organization
            INSERT INTO _Forms (frmID,frmName,frmType) VALUES ('F1','people',1),('F2','own',1),('F3','book',1)
            INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (3,1029,'F1','A lidé'),(3,1029,'F2','B osoby'),
              (3,1029,'F3','C sešit'),(12,1029,'O1','Personální'),(12,1029,'O2','Seznamy'),(16,1029,'L1','Jen ženy')
            INSERT INTO _Folders (folID,folParent_folID) VALUES ('O1',NULL),('O2','O1')
            INSERT INTO _SqlCommands (sqcID,sqcCommand) VALUES ('Q1','SELECT kdoId FROM kdOsoba'),('Q2','SELECT kdaId,kda_kdoId FROM kdaPracPom'),
              ('Q3','SELECT hsCislo FROM cisStred')
            INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_folID,rep_otgID) VALUES ('R1','F1',2,'O2',@own),('R2','F2',2,'O1',@own),
              ('R3','F3',4,NULL,@own)
            INSERT INTO _DataSets (dstID,dstName,dstType,dst_sqcID,dstParent_dstID,dst_otgID) VALUES ('D1','People',2,'Q1',NULL,@own),
              ('D2','Jobs',2,'Q2','D1',@own),('D3','Centres',2,'Q3',NULL,@own)
            INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID) VALUES ('R1','D1'),('R1','D2'),('R2','D1'),('R3','D3')
            INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic) VALUES ('L1','R1',2,1)
            INSERT INTO _FilterExt (fleID) VALUES ('L1'))"));
    }
    ~AdministrationTest() override
    {
        // The forms go before the main window. If no test step opened a main window, none are
        // asked for. The list is copied so that deleting a form can't disturb the loop.
        for (TfwAdvancedForm* form : std::vector(main ? GetFormsSys().GetOpenForms() : std::vector<TfwAdvancedForm*>())) delete form;
        main.reset();
    }
    static QString Key(const QString& name) { return name.leftJustified(32, '0'); }
    // Pads each quoted literal of one capital letter and one digit to the 32 characters of a key,
    // as Key does: 'R1' gets thirty zeros, 'people' stays. SQL passed through here can't hold a
    // plain value of that shape.
    static QString WithKeys(QString sql) { return sql.replace(QRegularExpression("'([A-Z]\\d)'"), "'\\1" + QString(30, '0') + '\''); }
    TfwMDIForm& Open(const QString& repID = Key("R1"))
    {
        if (!main) OpenMainWindow();
        TfwParams params;
        params.SetValue("LocateID", repID);
        GetForms()->OpenForm("frmRepMan", params);
        Work();
        return *GetActiveMDIForm();
    }
    static TfwGridView& List(const char* grid = "grdRepMan") { return *Shown<TfwGrid>(grid)->ActiveView(); }
    static IfwDEO& Data(const TfwGridView& view) { return dynamic_cast<IfwDEO&>(*view.DataController.GetDataSet()); }
    static IfwDEO& Reports() { return Data(List()); }
    TfwGridView& Details(int level = 0) // of the current report, opened by keys
    {
        TfwGridLevel& details = List().Level()->Items(level);
        // The plus key is sent just when the current report has no detail view open. A later call,
        // such as Details(1) after Details(0), finds one open and returns the view of its own
        // level without touching the focus.
        if (!List().Site()->Detail()) {
            Shown<TfwGrid>("grdRepMan")->setFocus();
            Keys({Qt::Key_Plus});
            EXPECT_TRUE(kit::becomes([&] { return Shown<TfwGrid>("grdRepMan")->FocusedView() == details.GridView(); }));
        }
        return *details.GridView();
    }
    bool PanelOffers(const char* report) const
    {
        for (QWidget* const panel : main->findChildren<QWidget*>("frmRepManager"))
            if (auto* const reports = dynamic_cast<TfwRepManagerForm*>(panel)) return reports->LocateReport(report);
        return false;
    }
    // How many rows every table has: what is deleted whole leaves them as they were.
    static QStringList RowCounts()
    {
        QStringList counts;
        // Tables beginning with _AppSession or _Log are left out, so rows that come into them in
        // the meantime don't count as a difference.
        for (const QString& table : GetDB().GetTableNames())
            if (table.startsWith('_') && !table.startsWith("_AppSession") && !table.startsWith("_Log"))
                counts += table + ' ' + Value("SELECT COUNT(*) FROM [" + table + ']').ToText();
        return counts;
    }
};

TEST_F(AdministrationTest, AReportGoesWithAllThatIsItsOwn)
{
    // Counted before the copy is made. After its deletion the numbers must be equal again, so a
    // text, data set or link left over in a counted table fails the test.
    const QStringList before = RowCounts();
    const QString report = CopyReport(Key("R1"),
        {.name = "copy", .kind = 2, .objectGroup = GetApp().GetUserObjectGroupID(), .links = ReadReportDefinition(Key("R1")).links}, true);
    EXPECT_NE(RowCounts(), before);
    TfwMDIForm& screen = Open(report);
    ASSERT_EQ(Reports().Value("repID"), report);
    EXPECT_TRUE(PanelOffers("copy"));
    {
        const Steps steps({[] { return Answer("Skutečně si přejete smazat tuto položku?", "Yes"); },
            [] { return Answer("Některé datasety nejsou použity v žádné sestavě.", "Yes"); }});
        ASSERT_TRUE(RunAction(screen, "actDelete"));
    }
    EXPECT_EQ(RowCounts(), before);
    EXPECT_FALSE(PanelOffers("copy"));

    ASSERT_TRUE(Reports().Locate("repID", {Key("R1")}));
    {
        // This time the unused data sets are kept. R2 still prints D1, but D2 belonged to R1
        // alone; after the answer No it must stay in _DataSets although its report is gone.
        const Steps steps({[] { return Answer("Skutečně si přejete smazat tuto položku?", "Yes"); },
            [] { return Answer("Některé datasety nejsou použity v žádné sestavě.", "No"); }});
        ASSERT_TRUE(RunAction(screen, "actDelete"));
    }
    EXPECT_EQ(Rows("SELECT dstID FROM _DataSets WHERE dstID LIKE 'D[0-9]000000%' AND dstType=2 ORDER BY 1"),
        QStringList({Key("D1"), Key("D2"), Key("D3")}));
    EXPECT_EQ(Value(WithKeys("SELECT COUNT(*) FROM _Reports WHERE repID='R1'")), 0);
}

TEST_F(AdministrationTest, DataSetsAreNamedAndCopied)
{
    TfwMDIForm& screen = Open();
    TfwGridView& view = Details();
    IfwDEO& sets = Data(view);
    ASSERT_EQ(sets.RecordCount(), 2);
    // Three names for D2, one after another. "1st set" loses its space and gets an underscore
    // before the digit, which the user is told. "PEOPLE" differs from the name of D1 by case alone
    // and is refused, so _1stset stays. "jobs" is stored without a word.
    const struct {
        const char *typed, *told, *stored;
    } names[] = {{"1st set", "\"_1stset\"", "_1stset"}, {"PEOPLE", "\"PEOPLE\" již existuje", "_1stset"}, {"jobs", "", "jobs"}};
    for (const auto& [typed, told, stored] : names) {
        ASSERT_TRUE(sets.Locate("dstID", {Key("D2")}) && sets.Edit());
        sets.SetValue("dstName", typed);
        // An empty text to be told means that no message is expected: Post then runs without
        // anybody waiting to answer, and the check passes because each string contains the empty
        // one.
        const bool isTold = *told;
        const QString message = isTold ? kit::answer("OK", [&] { sets.Post(); }) : (sets.Post(), QString());
        EXPECT_TRUE(message.contains(told)) << message.toStdString();
        if (sets.IsEditing()) sets.Cancel();
        EXPECT_EQ(Value(WithKeys("SELECT dstName FROM _DataSets WHERE dstID='D2'")), stored);
    }
    ASSERT_TRUE(sets.Locate("dstID", {Key("D1")}) && sets.Edit());
    sets.SetValue("dstParent_dstID", Key("D2")); // which stands below it
    EXPECT_TRUE(kit::answer("OK", [&] { sets.Post(); }).contains("sama sobě"));
    sets.Cancel();
    // Of the edits so far only those of D2 were stored, and D2 belongs to R1. The change to D1 was
    // cancelled, so R2, which prints D1 alone, has no value here.
    EXPECT_EQ(Value(WithKeys("SELECT repLastGenID FROM _Reports WHERE repID='R1'")), 999999999);
    EXPECT_TRUE(Value(WithKeys("SELECT repLastGenID FROM _Reports WHERE repID='R2'")).IsNull());

    List().Controller.SetFocusedItem(List().GetColumnByFieldName("lntShortText"));
    Shown<TfwGrid>("grdRepMan")->Site()->setFocus(); // the report was stamped since it was read
    Type("A lidé firmy");
    ASSERT_TRUE(RunAction(screen, "actSave"));
    EXPECT_EQ(Value(WithKeys("SELECT lntShortText FROM _LangText WHERE lntObjectID='F1' AND lnt_lngID=1029")), "A lidé firmy");

    Shown<TfwGrid>("grdRepMan")->SiteOf(view)->setFocus();
    ASSERT_TRUE(sets.Locate("dstID", {Key("D1")}));
    {
        const Steps steps({[] { return Press("OkButton"); }, [] { return Answer("Zkontrolujte vazby datových množin", "OK"); }});
        ASSERT_TRUE(RunAction(screen, "actCopyAndReplaceDataset"));
    }
    // D1 was shared. R1 now has the copy People1 in its place, while R2 must still print the
    // original.
    const QString names1 =
        "SELECT dstName FROM _DataSets INNER JOIN _Reports2DataSets ON rep2dst_dstID=dstID WHERE rep2dst_repID='%1' ORDER BY 1";
    EXPECT_EQ(Rows(names1.arg(Key("R1"))), QStringList({"jobs", "People1"}));
    EXPECT_EQ(Rows(names1.arg(Key("R2"))), QStringList("People"));

    ClickPage("Datové množiny sestav");
    IfwDEO& all = Data(List("grdReportDataSets"));
    ASSERT_TRUE(all.Locate("dstID", {Key("D3")}) && all.Edit());
    all.SetValue("dstName", "Costs"); // a workbook has a table of the old name
    EXPECT_TRUE(kit::answer("OK", [&] { all.Post(); }).contains("zkontrolovat šablonu"));
    ASSERT_TRUE(all.Locate("dstID", {Key("D1")}));
    ASSERT_TRUE(RunAction(screen, "actCopyDataset"));
    EXPECT_EQ(all.Value("dstName"), "People2");
    kit::answer("Ano", [&] { RunAction(screen, "actDelete"); });
    ASSERT_TRUE(all.Locate("dstID", {Key("D1")}));
    EXPECT_TRUE(kit::answer("Ano", [&] { RunAction(screen, "actDelete"); }).contains("B osoby")) << "it still prints it";
    // People2, the second copy, was deleted first. Then D1 went too, after a warning that named
    // R2, and its command Q1 with it. What is left of the three names is jobs, and the empty part
    // after the bar says that it has no parent.
    EXPECT_EQ(Rows("SELECT dstName,dstParent_dstID FROM _DataSets WHERE dstName IN ('jobs','People','People2')"), QStringList("jobs|"));
    EXPECT_EQ(Value(WithKeys("SELECT COUNT(*) FROM _SqlCommands WHERE sqcID='Q1'")), 0);
}

TEST_F(AdministrationTest, AWorkbookIsLoadedWithItsReport)
{
    const auto answerFile = [this](const QString& name) {
        struct Files : ShellObserver {
            QString name;
            QString AskFile(const FileQuestion&) override { return name; }
        };
        // Static, because the observer is still in use after this lambda has returned. Later calls
        // change just the name, which is given as the answer whether a file is to be read or
        // written.
        static Files files;
        files.name = folder.filePath(name);
        SetObserver(&files);
    };
    const QByteArray book = kit::TableWorkbook("Centres", {"hsCislo"}).Save();
    const auto write = [this](const char* name, const QByteArray& content) {
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
    };
    write("book.xlsx", book);
    write("old.xls", "\xD0\xCF\x11\xE0");
    Open(Key("R3"));
    const auto choose = [&](int item) { // in the menu of the file's cell
        // The cell may already have its editor, which then takes the focus. If not, the grid takes
        // it and a first Return opens the editor. Ctrl+Return then opens the menu, where item 0
        // loads a file and item 1 saves it.
        List().Controller.SetFocusedItem(List().GetColumnByFieldName("repExtInfo"));
        if (CustomEdit* const editor = List().Site()->Editor())
            editor->Input()->setFocus();
        else
            Shown<TfwGrid>("grdRepMan")->setFocus();
        const Steps steps({[&] {
            if (!QApplication::activePopupWidget()) return false;
            for (int i = 0; i < item; ++i) kit::key(QApplication::activePopupWidget(), Qt::Key_Down);
            kit::key(QApplication::activePopupWidget(), Qt::Key_Return);
            return true;
        }});
        if (!List().Site()->Editor()) Keys({Qt::Key_Return});
        Keys({Qt::Key_Return}, Qt::ControlModifier);
        Work();
    };
    answerFile("old.xls");
    kit::answer("OK", [&] { choose(0); });
    EXPECT_FALSE(Reports().IsEditing());
    answerFile("book.xlsx");
    choose(0);
    EXPECT_EQ(Reports().Value("repExtInfo"), "book.xlsx");
    EXPECT_TRUE(Value(WithKeys("SELECT repTemplate FROM _Reports WHERE repID='R3'")).IsNull()) << "not before the report is saved";
    ASSERT_TRUE(RunAction(*GetActiveMDIForm(), "actSave"));
    // The table holds the workbook compressed, so it is unpacked before it is compared byte by
    // byte.
    EXPECT_EQ(DecompressStreamLzh(Value(WithKeys("SELECT repTemplate FROM _Reports WHERE repID='R3'")).ToBytes()), book);
    Work();
    answerFile("saved.xlsx");
    choose(1);
    QFile saved(folder.filePath("saved.xlsx"));
    ASSERT_TRUE(saved.open(QIODevice::ReadOnly));
    EXPECT_EQ(saved.readAll(), book);
}

TEST_F(AdministrationTest, NobodyOutsideTheGroupChangesAReport)
{
    const QString user = LogInAs("kolega");
    // The colleague is a member of the administrators' group, but his own object group becomes X,
    // while the reports belong to another one. The login follows these changes, so he gets the
    // screen but not the right to change those reports.
    GetDB().Run("INSERT INTO _ObjectGroup (otgID,otgName,otgLevel) VALUES ('X','Jiná',1)"
                " UPDATE _UsersGroups SET usg_otgID='X' WHERE usgID=@user"
                " INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user)",
        {{"user", user}, {"group", kAdminGroupID}});
    ASSERT_EQ(GetAppSys().LoginUser({.userName = "kolega", .password = "heslo123"}), LoginResult::OK);
    // The user and the number of the last change are read as well, so even a report that was
    // merely stamped counts as changed.
    const auto state = [] {
        return Rows("SELECT repID,repExtInfo,rep_folID,rep_sqcID,repModUser,repLastGenID FROM _Reports ORDER BY 1")
            + Rows("SELECT dstID,dstName,dst_sqcID FROM _DataSets ORDER BY 1") + Rows("SELECT fleHidden FROM _FilterExt") + RowCounts();
    };
    const QStringList before = state();
    TfwMDIForm& screen = Open();
    // It isn't enough that an action isn't offered. Each is also sent straight to the screen, and
    // the comparison of states at the end shows whether it did anything.
    for (const char* const action :
        {"actEdit", "actDelete", "actRepSelectParams", "actRepOrderBy", "actRepLocalization", "actEditLangText", "actTranslatePanel"}) {
        EXPECT_FALSE(Offers(screen, action)) << action;
        screen.ActionNotify(action, {});
    }
    EXPECT_FALSE(Offers(screen, "actBuild"));
    kit::answer("OK", [&] { screen.ActionNotify("actBuild", {}); });
    screen.DeleteRecord();
    screen.EditLangText();
    EXPECT_FALSE(Reports().Edit());
    for (const int level : {0, 1}) {
        EXPECT_FALSE(Data(Details(level)).IsEmpty());
        EXPECT_FALSE(Data(Details(level)).Edit());
    }
    EXPECT_FALSE(Offers(screen, "actCopyAndReplaceDataset"));
    screen.ActionNotify("actCopyAndReplaceDataset", {});
    ClickPage("Datové množiny sestav");
    ASSERT_TRUE(Data(List("grdReportDataSets")).Locate("dstID", {Key("D1")}));
    EXPECT_FALSE(Data(List("grdReportDataSets")).Edit());
    EXPECT_FALSE(Offers(screen, "actDelete"));
    screen.DeleteRecord();
    EXPECT_EQ(state(), before);
    EXPECT_EQ(Offers(screen, "actNew"), true) << "he makes his own ones";
}

TEST_F(AdministrationTest, FoldersGoWithThoseBelowThem)
{
    GetDB().Run(WithKeys("DELETE FROM _Folders WHERE folID NOT IN ('O1','O2')")); // those of the program
    Open();
    const auto folders = [] {
        return Rows("SELECT COALESCE(P.lntShortText,''),N.lntShortText FROM _Folders INNER JOIN _LangText N ON N.lntObjectID=folID AND "
                    "N.lnt_lngID=1029 LEFT JOIN _LangText P ON P.lntObjectID=folParent_folID AND P.lnt_lngID=1029 ORDER BY 2")
            .join(' ');
    };
    const auto name = [this](const char* text) {
        return [this, text] {
            // False until the dialog that asks for the name is in front. The folder screen can be
            // the active modal window too, so it is told apart by its object name; otherwise the
            // text would be typed there.
            if (!Shown("btnCopyToAll") && !dynamic_cast<QDialog*>(QApplication::activeModalWidget())) return false;
            if (QApplication::activeModalWidget()->objectName() == "frmFolders") return false;
            Type(text);
            return Press("btnOK");
        };
    };
    // Adds Mzdy as a child and then Archiv, goes to the first top folder and deletes it with its
    // substructure. As no folder is left after this single deletion, both new ones must stand
    // below it, and R1 and R2 must have lost their folders.
    const Steps steps({[] { return Press("btnAddChild"); }, name("Mzdy"), [] { return Press("btnAdd"); }, name("Archiv"),
        [] {
            auto& tree = *Shown<TfwDBTreeList>("treFolders");
            return tree.TopNodes().front().Focus();
        },
        [] { return Press("btnDelete"); }, [] { return Answer("včetně jeho podstruktury", "Yes"); }, [] { return Press("btnClose"); }});
    RunAction(*GetActiveMDIForm(), "actRepFolders");
    EXPECT_EQ(folders(), "");
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Reports WHERE rep_folID IS NOT NULL"), 0);
}

TEST_F(AdministrationTest, AReportOfTwoScreensStandsBelowEach)
{
    // Makes two data sets of type 1, each bound to a screen, and links both to R1 as defaults.
    // Their keys are the form names filled up with zeros to 32 characters. In the grid R1 must
    // still be one record.
    GetDB().Run(WithKeys(R"(
        INSERT INTO _DataSets (dstID,dstName,dstType,dst_frmID) SELECT LEFT(frmName+'00000000000000000000000000000000',32),'x'+frmName,1,frmID
          FROM _Forms WHERE frmName IN ('frmConnMan','frmNumReg')
        INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID,rep2dstDefault) SELECT 'R1',dstID,1 FROM _DataSets WHERE dstName LIKE 'xfrm%')"));
    Open();
    Reports().GetSQLIntf().SetFilter("frmName='people'"); // as stored filters narrow it
    Reports().Reopen(true);
    EXPECT_EQ(Reports().RecordCount(), 1);
    ClickPage("Strom sestav");
    auto& tree = *Shown<TfwDBTreeList>("treReports");
    QStringList shown;
    // Walks the tree depth first. The path is passed by value, so each branch extends its own
    // copy, and paths without the report are dropped. What remains is the report once below each
    // screen, each time with both data sets under it.
    const std::function<void(const TfwTreeListNode&, QString)> add = [&](const TfwTreeListNode& node, QString above) {
        above += '/' + node.Value(tree.View().Items(0)).ToText();
        if (above.contains("/A lidé")) shown += above;
        for (const TfwTreeListNode& child : node.Children()) add(child, above);
    };
    for (const TfwTreeListNode& node : tree.TopNodes()) add(node, {});
    EXPECT_EQ(shown,
        QStringList({"/Cizí databáze/A lidé", "/Cizí databáze/A lidé/Jobs", "/Cizí databáze/A lidé/People", "/Číselné řady/A lidé",
            "/Číselné řady/A lidé/Jobs", "/Číselné řady/A lidé/People"}));
}
