// The page "Jazyky" of "Správa sestav", and the windows in which longer texts are written.
#include "admin/package.h"
#include "controls/grid.h"
#include "controls/rich_edit.h"
#include "core/password.h"
#include "forms/mdi_form.h"
#include "reports/designer/package.h"
#include "reports/manager/report_texts.h"
#include "reports/printing/program_reports.h"
#include "reports/printing/text_editors.h"
#include "richtext/rtf.h"
#include <QComboBox>
#include <QFile>
#include <QTextEdit>
#include <payroll_test.h>

// Gives the page a report R on the form F with two controls: A has a short caption in _LangText, B
// a rich text in _ReportTextsLang. R belongs to an organization that exists, and the rows are
// written before a test opens the window.
struct ReportTextsPageTest : PayrollTest {
    ReportTextsPageTest()
        : PayrollTest({ReportsPart(), ReportDesignPart()})
    {
        RegisterAdministrationPackage();
        reportManager = CreateReportManager;
        GetDB().Run(
            "DECLARE @own char(32) SELECT TOP 1 @own=sogID FROM _Organization"
            " INSERT INTO _Forms (frmID,frmName,frmType) VALUES ('F','moje',1) INSERT INTO _FormView (frvID,frv_frmID) VALUES ('F','F')"
            " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (3,1029,'F','Moje'),(4,1029,'A','Číslo')"
            " INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_otgID) VALUES ('R','F',2,@own)"
            " INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName,frcValidation) VALUES "
            "('A','F','hsCislo',NULL),('B','F','Uvod','True')"
            " INSERT INTO _ReportTextsLang (rtlID,rtl_frcID,rtl_lngID,rtlText) VALUES ('B','B',1029,'{\\rtf1 Dobry den}')");
    }
    ~ReportTextsPageTest() override
    {
        // Goes over a copy, because deleting a form may change the list of open ones. Forms go
        // before the main window; if a test opened no window, there are none to ask for.
        for (TfwAdvancedForm* form : std::vector(main ? GetFormsSys().GetOpenForms() : std::vector<TfwAdvancedForm*>())) delete form;
        main.reset();
    }
    // Opens the main window itself, so a test that needs another user has to log him in before.
    // LocateID puts the screen on R, whose texts the page then lists.
    TfwMDIForm& OpenPage()
    {
        OpenMainWindow();
        TfwParams params;
        params.SetValue("LocateID", "R");
        GetForms()->OpenForm("frmRepMan", params);
        Work();
        ClickPage("Jazyky");
        return *GetActiveMDIForm();
    }
    static TfwGridView& View() { return *Shown<TfwGrid>("grdFormControls")->ActiveView(); }
    static IfwDEO& Items() { return dynamic_cast<IfwDEO&>(*View().DataController.GetDataSet()); }
    // For use while the editor is on the screen; otherwise Shown gives a null pointer.
    static QTextEdit& Text() { return Shown<TfwRichEdit>("edText")->Area(); }
    // Goes through the list by keys, first down and then up, as it isn't known where the box
    // stands. Each way takes at most as many presses as there are items, so a missing item ends in
    // false and not in an endless loop.
    static bool Choose(const char* name, const QString& item)
    {
        auto* const box = Shown<QComboBox>(name);
        if (!box) return false;
        box->setFocus();
        for (int left = box->count(); left > 0 && box->currentText() != item; --left) kit::key(box, Qt::Key_Down);
        for (int left = box->count(); left > 0 && box->currentText() != item; --left) kit::key(box, Qt::Key_Up);
        return box->currentText() == item;
    }
};

TEST_F(ReportTextsPageTest, CaptionsAreTypedSharedAndWrittenAtLength)
{
    GetDB().Run("UPDATE _FormControls SET frcIryCode='pozdrav' WHERE frcID='B'"); // its long texts are its own all the same
    TfwMDIForm& screen = OpenPage();
    TfwGridView& view = View();
    IfwDEO& rows = Items();
    ASSERT_EQ(rows.RecordCount(), 2);
    TfwGridColumn& caption = *view.GetColumnByFieldName("lntShortText");

    ASSERT_TRUE(rows.Locate("frcID", {"A"}));
    EXPECT_EQ(view.UseOf(caption, rows.RecNo() - 1), CellUse::Typed);
    ASSERT_TRUE(rows.Edit());
    rows.SetValue("lntShortText", "Středisko");
    ASSERT_TRUE(rows.Post());
    EXPECT_EQ(Value("SELECT repLastGenID FROM _Reports WHERE repID='R'"), 999999999);
    // The caption moves to the shared ones after Ano. It keeps its text and stays the current row,
    // but its cell is no longer a typed one.
    kit::answer("Ano", [&] { EXPECT_TRUE(RunAction(screen, "actSwitchToRepository")); });
    EXPECT_EQ(rows.Value("frcID"), "A");
    EXPECT_EQ(rows.Value("frc_iryLook"), "hsCislo");
    EXPECT_EQ(rows.Value("lntShortText"), "Středisko");
    EXPECT_EQ(view.UseOf(caption, rows.RecNo() - 1), CellUse::Passed);
    EXPECT_FALSE(Offers(screen, "actEditLangText"));

    ASSERT_TRUE(rows.Locate("frcID", {"B"}));
    EXPECT_EQ(rows.Value("ShortText"), "[TEXT]");
    {
        // The steps are set up first because RunAction returns only when the editor is closed. A
        // step answers false as long as its window isn't there.
        const Steps steps({[] {
            if (!Shown("edText")) return false;
            EXPECT_EQ(Text().toPlainText(), "Dobry den");
            EXPECT_TRUE(Choose("edLang", "EN"));
            // B has only a Czech text. Writing the English one must not overwrite it, although
            // both go through the same field.
            EXPECT_EQ(Text().toPlainText(), "");
            kit::type(&Text(), "Hello");
            return Press("btnOK");
        }});
        EXPECT_TRUE(RunAction(screen, "actEditLangText"));
    }
    EXPECT_EQ(rows.Value("frcID"), "B");
    const QMap<int, QString> texts = ReadLongTexts("B");
    EXPECT_EQ(PlainTextOfRtf(texts[1033]).trimmed(), "Hello");
    EXPECT_EQ(PlainTextOfRtf(texts[1029]).trimmed(), "Dobry den");
}

TEST_F(ReportTextsPageTest, NobodyOutsideTheGroupChangesTexts)
{
    // The user becomes a member of the administrators, but his own group is X, while R belongs to
    // another. So what stops him has to be the group of the report.
    GetDB().Run("INSERT INTO _ObjectGroup (otgID,otgName,otgLevel) VALUES ('X','Jiná',1) UPDATE _UsersGroups SET usg_otgID='X' WHERE "
                "usgID=@user INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user)",
        {{"user", LogInAs("kolega")}, {"group", kAdminGroupID}});
    // The login comes after the groups were written, so that it finds them.
    ASSERT_EQ(GetAppSys().LoginUser({.userName = "kolega", .password = "heslo123"}), LoginResult::OK);
    // MAX(lntLastUpdated) shows a caption that was written again with the same words; the count
    // alone wouldn't.
    const auto state = [] {
        return Rows("SELECT frcID,frcIryCode,frcVisible FROM _FormControls WHERE frc_frvID='F' ORDER BY 1")
            + Rows("SELECT * FROM _ReportTextsLang") + Rows("SELECT COUNT(*),MAX(lntLastUpdated) FROM _LangText");
    };
    const QStringList before = state();
    TfwMDIForm& screen = OpenPage();
    EXPECT_EQ(Items().RecordCount(), 2);
    for (const char* const action :
        {"actNew", "actSave", "actDelete", "actEditLangText", "actTranslatePanel", "actRepLocalization", "actSwitchToRepository"}) {
        EXPECT_FALSE(Offers(screen, action)) << action;
        // An action that isn't offered is sent all the same, and further down the methods and the
        // data set are called directly: each way has to refuse by itself.
        screen.ActionNotify(action, {});
    }
    screen.NewRecord();
    screen.DeleteRecord();
    screen.EditLangText();
    screen.TranslatePanel();
    EXPECT_FALSE(Items().Edit());
    EXPECT_FALSE(Items().Append());
    EXPECT_EQ(state(), before);
}

TEST_F(ReportTextsPageTest, ATextOfAllLanguagesIsPlainOrRich)
{
    OpenMainWindow();
    const QString file = folder.filePath("text");
    for (const bool isRich : {false, true}) {
        TfwRtfMultiLangEditor editor;
        editor.RichText = isRich;
        editor.SetText(1029, "Ahoj");
        editor.SetText(7, "nikde");
        {
            const Steps steps({[&] {
                if (!Shown("edText")) return false;
                Text().selectAll();
                // Bold leaves a trace in the rich text alone; a plain one must stay free of RTF.
                kit::key(&Text(), Qt::Key_B, Qt::ControlModifier);
                return Press("btnCopyToAll") && Press("btnOK");
            }});
            EXPECT_TRUE(editor.Execute());
        }
        for (const int language : {1029, 1033}) {
            EXPECT_EQ(IsRtf(editor.GetText(language)), isRich);
            EXPECT_EQ(editor.GetText(language).contains("\\b"), isRich);
            EXPECT_EQ(PlainTextOfRtf(editor.GetText(language)).trimmed(), "Ahoj");
        }
        EXPECT_EQ(editor.GetText(7), "");
        const Steps steps({[&] {
            if (!Shown("edText")) return false;
            kit::type(&Text(), "x");
            return Press("btnCancel");
        }});
        EXPECT_FALSE(editor.Execute());
    }
}

TEST_F(ReportTextsPageTest, TheTextsOfARunAreKeptOnlyWhenTheUserSaysSo)
{
    OpenMainWindow();
    const struct {
        const char *answer, *expected;
    } cases[] = {{"Yes", "Novy text"}, {"No", "text"}};
    for (const auto& [answer, expected] : cases) {
        ReportTexts texts{{"Uvod", "{\\rtf1 text}"}, {"Zaver", "{\\rtf1 konec}"}};
        TfrmRtfEditors editors;
        editors.LoadTexts(texts);
        const Steps steps({[] {
                               auto* const text = Shown<TfwRichEdit>("Uvod");
                               if (!text) return false;
                               // Typed at the start of the text, which gives "Novy text". Escape
                               // then brings the question whether to keep it.
                               kit::type(&text->Area(), "Novy ");
                               kit::key(&text->Area(), Qt::Key_Escape);
                               return true;
                           },
            [answer = answer] { return Answer("Chcete ulozit zmeny a zavrit editor", answer); }});
        // After No, Execute gives false and texts keep what they were loaded with.
        if (editors.Execute()) editors.SaveTexts(texts);
        EXPECT_EQ(PlainTextOfRtf(texts[0].rtf).trimmed(), expected);
        EXPECT_EQ(PlainTextOfRtf(texts[1].rtf).trimmed(), "konec");
    }
}
