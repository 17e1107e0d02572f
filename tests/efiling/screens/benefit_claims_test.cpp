// A clerk claims benefits for sick people, after the payroll run: she chooses, completes, sends and corrects.
#include "../../exports/calculated_month.h"
#include "filing_screen_test.h"
#include <schemas.h>

namespace {

struct ClaimScreenTest : FilingScreenTest {
    explicit ClaimScreenTest(const char* action = "actCSSZNemPri25", const char* grid = "grdNEMPRI25")
        : FilingScreenTest(action, grid)
    {
        CalculateMonth();
        GetDB().Run("UPDATE vpnDavkyNP SET vpnCSSZDatumOd='2025-01-02' WHERE vpnCSSZDatumOd>GETDATE()"); // the sample lives in 2026
    }
    void BuildAll(const char* picture)
    {
        Steps steps({[&] {
            if (!Shown("frmCSSZNemPriVpnVyber")) return false;
            Shown<TfwGrid>("grdVyber")->ActiveView()->DataController.SelectAll();
            kit::picture(Shown("frmCSSZNemPriVpnVyber"), picture);
            return Press("btnOk");
        }});
        Build("Řádné podání");
    }
    void OpenRecord(const char* key, const Variant& value)
    {
        ASSERT_TRUE(Records().Locate(key, {value}));
        RunAction(*main, "actFormPage");
        Work();
    }
};

TEST_F(ClaimScreenTest, CareIsCompletedAndSent)
{
    HaveCertificates();
    BuildAll("claims_choice");
    ASSERT_EQ(Records().RecordCount(), 4);
    kit::picture(main.get(), "claims");

    // The father's child comes from his family, the days from a dialog
    OpenRecord("nempri_kdaId", 1042);
    Press("grpZadostObtnVybrat");
    Work();
    kit::picture(main.get(), "family");
    ASSERT_TRUE(Shown<TfwGrid>("grdRodPris"));
    Shown<TfwGrid>("grdRodPris")->ActiveView()->DataController.GetDataSet()->Locate("kddJmeno", {"Jakub"});
    Keys({Qt::Key_Return});
    Work();
    EXPECT_EQ(Records().Value("nempriZOsobaJmeno").ToText() + Records().Value("nempriZOsobaRodCislo").ToText(), "Jakub2012024212");
    Shown<CustomEdit>("grpZadostOrbtDuvod")->Input()->setFocus();
    Keys({Qt::Key_Space});
    EXPECT_TRUE(Records().Value("nempriZDuvodOSE1Onemocnela").ToBool());
    {
        Steps steps({[&] {
                         if (!Shown("frmCSSZPracePriND")) return false;
                         kit::picture(Shown("frmCSSZPracePriND"), "care_days");
                         return Press("btnNew");
                     },
            [&] {
                Type("12.5.2026");
                Type("15.5.2026");
                return Press("btnSave");
            },
            [] { return Shown("frmCSSZPracePriND")->close(); }});
        Shown<CustomEdit>("grpZadostOO")->OwnProperties().OnButtonClick(*Shown<CustomEdit>("grpZadostOO"), 0);
    }
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(Shown<CustomEdit>("grpZadostOO")->EditValue().ToText(), "12.-15.5.");
    EXPECT_TRUE(Shown<TfwGrid>("grdProtokol")->ActiveView()->DataController.GetDataSet()->IsEmpty());
    for (const int employment : {1042, 1018}) {
        RunAction(*main, "actGridPage");
        Work();
        OpenRecord("nempri_kdaId", employment);
        QWidget* const page = Shown("grpDoklad")->parentWidget();
        page->resize(page->width(), page->sizeHint().height());
        kit::picture(page, QStringLiteral("claim%1").arg(employment));
    }
    RunAction(*main, "actGridPage");
    Work();

    SelectAll();
    Send();
    ASSERT_EQ(gateway.Filings().size(), 1);
    const QByteArray document = gateway.Filings().back().document;
    EXPECT_EQ(document.count("<datovaVeta"), 4);
    EXPECT_EQ(kit::SchemaProblem(document, "cssz/nempri25/NEMPRI25.xsd"), "");
    EXPECT_TRUE(document.contains("<od>2026-05-12</od>"));
}

}
