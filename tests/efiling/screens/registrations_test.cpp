// A clerk deregisters somebody who left.
#include "../../exports/calculated_month.h"
#include "filing_screen_test.h"
#include <schemas.h>

namespace {

struct RegistrationScreenTest : FilingScreenTest {
    RegistrationScreenTest()
        : FilingScreenTest("actZmenySocPoj", "grdONZ")
    {
        HaveCertificates();
        CalculateMonth();
    }
    static void Choose(const char* employment)
    {
        Steps steps({[&] {
            auto* const offered = Shown<TfwGrid>("grdVyber");
            if (!offered) return false;
            TfwGridView& view = *offered->ActiveView();
            EXPECT_TRUE(view.DataController.GetDataSet()->Locate("kdaId", {QString(employment).toInt()}));
            kit::picture(Shown("frmShdSelectGrid"), "employments");
            return Press("btnOk");
        }});
        Build("Vybrané zaměstnance…");
    }
};

TEST_F(RegistrationScreenTest, SomebodyWhoLeftIsDeregistered)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDatVZPV='2026-01-01', kdaDatVznikPoj='2026-01-01' WHERE kdaId=1059"); // its months are known
    Choose("1059");
    ASSERT_EQ(Records().RecordCount(), 1);
    EXPECT_EQ(Records().Value("TypAkce").ToText(), "??????????");
    kit::picture(main.get(), "registrations");
    RunAction(*main, "actFormPage");
    Work();
    auto* const action = Shown<CustomEdit>("grpAkcesszAkceLook");
    action->Input()->setFocus();
    Keys({Qt::Key_F4, Qt::Key_Down, Qt::Key_Down, Qt::Key_Return});
    Work();
    EXPECT_EQ(Records().Value("sszAkce"), 2);
    EXPECT_EQ(Records().Value("sszDatKonPV").ToDate(), QDate(2026, 5, 15));
    EXPECT_EQ(Shown<CustomEdit>("grpPPVPopisCinn")->EditValue().ToText(), "pracovní poměr");
    EXPECT_FALSE(Shown("grpAkcesszNovyVS")->isEnabled()) << "he goes nowhere else";
    EXPECT_TRUE(Press("grpNezambtnNezam"));
    Work();
    kit::picture(main.get(), "registration");
    EXPECT_EQ(Rows("SELECT sszNezamPrumMesC, sszCorrect FROM sszPrihlOdhl"), QStringList{"26568|True"});
    EXPECT_EQ(Rows("SELECT zprZprava FROM infProtokol WHERE zprUloha='ONZ'"), QStringList());
    files.file = folder.filePath("zápočtový list.pdf");
    WriteFile(files.file, "obsah");
    Press("btnPrilPridat");
    RunAction(*main, "actGridPage");
    Work();
    EXPECT_EQ(Records().Value("TypAkce").ToText(), "skončení zaměstnání");
    SelectAll();
    Send();
    EXPECT_EQ(Records().Value("StavText").ToText(), "Odesláno");
    const QByteArray document = gateway.Filings().back().document;
    EXPECT_EQ(kit::SchemaProblem(document), "");
    EXPECT_TRUE(document.contains("<attach name=\"zápočtový list.pdf\""));

    // Records of older versions are only looked at.
    GetDB().Run("UPDATE sszPrihlOdhl SET sszVerze=2, ssz_eipId=NULL");
    RunAction(*main, "actRefresh");
    RunAction(*main, "actFormPage");
    Work();
    EXPECT_FALSE(Shown("grpOsobasszJmeno")->isEnabled() || Shown("btnPrilOdebrat")->isEnabled());
}

}
