// A clerk fetches sick notes and makes documents of them.
#include "base/system.h"
#include "filing_screen_test.h"
#include "forms/mdi_form.h"

namespace {

struct SickNoteScreenTest : FilingScreenTest {
    SickNoteScreenTest()
        : FilingScreenTest("actCSSZDZDPN", "grdDZDPN")
    {
    }
    // An entry is found by its text alone; if the menu holds none with that text, nothing is
    // triggered and only the checks after the call show it.
    static void Choose(const char* entry)
    {
        for (QAction* action : Shown<QPushButton>("btnNacist")->menu()->actions())
            if (action->text() == entry) action->trigger();
        Work();
    }
    // Clicks the Akce cell of the given note. The column is searched by field name, so its place
    // in the grid doesn't matter, and RecNo() - 1 turns the record's number into a row: the first
    // record is clicked in row 0. A failed Locate leaves only this function, and the test itself
    // goes on.
    void Act(const char* note)
    {
        ASSERT_TRUE(Records().Locate("dpnIdNotifikace", {note}));
        Work();
        list->setFocus();
        TfwGridView& view = List();
        for (int i = 0; i < view.ItemCount(); ++i)
            if (view.Items(i).FieldName() == "Akce") view.OnCellClick(view, {&view.Items(i), Records().RecNo() - 1, {}});
        Work();
    }
};

TEST_F(SickNoteScreenTest, DocumentsAreMadeOfNotes)
{
    files.file = kit::source("tests/efiling/data/sick_notes.xml");
    {
        // Set up before Choose, because the message comes up while Choose is still running.
        Steps steps({[] { return Answer("naimportováno 9, s chybou 0", "OK"); }});
        Choose("XML");
    }
    ASSERT_EQ(Records().RecordCount(), 9);
    kit::picture(main.get(), "notes");
    {
        // Only this first note asks for its kind; the three below are transferred with no dialog
        // to answer.
        Steps steps({[] {
            if (!Shown("OkButton")) return false;
            kit::picture(QApplication::activeModalWidget(), "note_kind");
            return Press("OkButton");
        }});
        Act("N0001");
    }
    Act("N0003");
    Act("N0004");
    Act("N0005");
    // Four notes make three documents: N0001 opens the one for 1045 and N0003 gives it its end,
    // 29.05.2026, while N0004 and N0005 open their own for 1046 and 1027.
    EXPECT_EQ(Rows("SELECT mdn_kdaId, mdn_mdkodId, mdnNemocenDo FROM mdNemDav WHERE mdnZmeKdo LIKE '%(import)' ORDER BY mdnId"),
        (QStringList{"1045|6900|29.05.2026", "1046|6903|", "1027|6905|"}));
    kit::picture(main.get(), "notes_done");
    EXPECT_EQ(kit::answer("OK", [&] { Act("N0001"); }), "Doklad již existuje");
    EXPECT_EQ(kit::answer("OK", [&] { Act("N0008"); }), "Nenalezen pracovní poměr");
    EXPECT_EQ(kit::answer("OK", [] { Press("btnDoimportovat"); }), "Žádná nedokončená data k doimportování.");
    ClickPage("Polozky");
    Work();
    kit::picture(main.get(), "note_items");
    ClickPage("Protokol o provedených transakcích");
    Work();
    kit::picture(main.get(), "note_runs");
    // Deleting here, on the page of the runs, must clear the notes as well as the log.
    kit::answer("Ano", [&] { RunAction(*main, "actDelete"); });
    EXPECT_EQ(Value("SELECT COUNT(*) FROM sszDZDPN"), 0);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM sszDPNLog"), 0);
}

TEST_F(SickNoteScreenTest, ANoteStaysWithItsPerson)
{
    files.file = kit::source("tests/efiling/data/sick_notes.xml");
    kit::answer("OK", [] { Choose("XML"); });
    ASSERT_TRUE(Records().Locate("dpnIdNotifikace", {"N0001"}));
    // The called form becomes the active one, so its pointer is taken right after the call, before
    // ReturnValue hands the employment back to the notes.
    const auto choose = [this](int employment) {
        GetForms()->CallFormFromControl(*GetActiveMDIForm(), List().GetColumnByFieldName("CisloPPVLook"), true);
        TfwMDIForm* const called = GetActiveMDIForm();
        called->LocateKey(employment);
        called->ReturnValue();
        Work();
    };
    EXPECT_EQ(kit::answer("OK", [&] { choose(1024); }), "Zvolený záznam nelze použít.");
    EXPECT_EQ(Records().Value("dpn_kdaId"), 1045);
}

TEST_F(SickNoteScreenTest, TheQuestionNeedsAPassword)
{
    HaveCertificates();
    {
        // Both tries are refused, first for the password, then for the date, and the form stays
        // open until btnStorno; neither may leave a run in the log.
        Steps steps({[] {
                         if (!Shown("frmCSSZDZDPNPar")) return false;
                         kit::picture(Shown("frmCSSZDZDPNPar"), "note_question");
                         return TypeInto("edHesloPodpis", "jiné") && Press("btnStart");
                     },
            [] { return Answer("Heslo k podpisovému certifikátu nesouhlasí.", "OK"); },
            [] {
                Shown<CustomEdit>("edHesloPodpis")->SetEditValue("heslo");
                return TypeInto("edDatumDo", "31.12.2100") && Press("btnStart");
            },
            [] { return Answer("Chybné datum do", "OK"); }, [] { return Press("btnStorno"); }});
        Choose("ČSSZ");
    }
    EXPECT_EQ(Value("SELECT COUNT(*) FROM sszDPNLog"), 0);
}

}
