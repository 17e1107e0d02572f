// Forms about single employees, and requests for refunds that are kept.
#include "../../exports/calculated_month.h"
#include "filing_screen_test.h"

namespace {

// Gives employments 1033 and 1053 five days, 40 hours, of code 3190 before CalculateMonth runs, so
// that the calculation covers them. files.file is both the path that the file button picks and the
// one Written() reads. RefundScreenTest reuses all this with another action.
struct SingleFormScreenTest : FilingScreenTest {
    explicit SingleFormScreenTest(const char* action = "actCSSZDalsiXML")
        : FilingScreenTest(action, "")
    {
        GetDB().Run("INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny) SELECT kdaId, 3190, kdaHs_hsId, "
                    "kda_saaId, 40, 5 FROM "
                    "kdaPracPom WHERE kdaId IN (1033, 1053)");
        CalculateMonth();
        files.file = folder.filePath("podání.xml");
    }
    // Holubář and Zábranka went to a camp with children
    static bool PickCampers()
    {
        if (!Shown("frmShdSelectGrid")) return false;
        TfwGridDataController& rows = Shown<TfwGrid>("grdVyber")->ActiveView()->DataController;
        // Marks that are already set would otherwise join the selection.
        rows.ClearSelection();
        for (const int employment : {1033, 1053}) {
            // Locate moves the focus to the employment, and MarkRow then marks the row that has
            // it.
            EXPECT_TRUE(rows.GetDataSet()->Locate("kdaId", {employment}));
            rows.MarkRow(rows.FocusedRow());
        }
        return Press("btnOk");
    }
    QString Written() const { return QString::fromUtf8(ReadFile(files.file)); }
};

TEST_F(SingleFormScreenTest, ARefundIsRequested)
{
    kit::picture(main.get(), "form_none");
    // Without a type chosen there is nothing to pick and nothing to build.
    EXPECT_FALSE(Shown("grpZaznamybtnVyber")->isEnabled() || Shown("grpSouborbtnSestavit")->isEnabled());
    Shown<CustomEdit>("grpTypcboTyp")->SetEditValue("ZOUPNM");
    Work();
    for (const char* month : {"grpParametrycboObdobiOd", "grpParametrycboObdobiDo"}) Shown<CustomEdit>(month)->SetEditValue(202605);
    Shown<CustomEdit>("grpVystavilcboKontakt")->SetEditValue(1002);
    TypeInto("grpVystaviledKde", "Lhotka");
    {
        Steps steps({PickCampers});
        Press("grpZaznamybtnVyber");
    }
    auto* const file = Shown<CustomEdit>("grpSouboredSoubor");
    // Calls the handler of the field's button directly, which takes the path from files.file.
    file->OwnProperties().OnButtonClick(*file, 0);
    // The fields above are filled in by now and only cboKod is empty, so that is what the refusal
    // must name.
    EXPECT_EQ(kit::answer("OK", [] { Press("grpSouborbtnSestavit"); }), "Není uvedena mzdová složka");
    Shown<CustomEdit>("grpParametrycboKod")->SetEditValue(3190);
    kit::picture(main.get(), "form");
    EXPECT_TRUE(kit::answer("OK", [] { Press("grpSouborbtnSestavit"); }).startsWith("Export úspěšně dokončen"));
    EXPECT_TRUE(Written().contains("<castka>24708</castka>"));
}

// The base is given no grid name, so the list is set here once the form is open.
struct RefundScreenTest : SingleFormScreenTest {
    RefundScreenTest()
        : SingleFormScreenTest("actCSSZOstatniXML")
    {
        list = Shown<TfwGrid>("grdOstatniXML");
    }
};

TEST_F(RefundScreenTest, KeptRequestsLeaveInOneFile)
{
    {
        Steps steps({PickCampers});
        Build("Žádost o úhradu náhrady mzdy při akci pro děti a mládež");
    }
    ASSERT_EQ(Records().RecordCount(), 2);
    OpenRecord("oep_kdaId", 1033);
    Records().Edit();
    // Only the record of 1033 gets a month and a code; that of 1053 is left as it was created, and
    // the export of both below still succeeds.
    Records().SetValue("oep_obdId", 202605);
    Records().SetValue("oep_mdkodId", 3190);
    RunAction(*main, "actSave");
    Work();
    kit::picture(main.get(), "refund_record");
    RunAction(*main, "actGridPage");
    Work();
    SelectAll();
    EXPECT_TRUE(kit::answer("OK", [] { Press("btnXml"); }).startsWith("Export úspěšně dokončen"));
    EXPECT_TRUE(Written().contains("<castka>24708</castka>"));
    kit::picture(main.get(), "refunds");
}

}
