// A clerk claims benefits for sick people, after the payroll run: she chooses, completes, sends and corrects.
#include "../../exports/calculated_month.h"
#include "efiling/documents/sick_notes.h"
#include "filing_screen_test.h"
#include "payroll/screens/month_detail.h"
#include <schemas.h>

namespace {

struct ClaimScreenTest : FilingScreenTest {
    explicit ClaimScreenTest(const char* action = "actCSSZNemPri25", const char* grid = "grdNEMPRI25")
        : FilingScreenTest(action, grid)
    {
        ImportSickNotes(AddSickNoteFile("květen.xml", ReadFile(kit::source("tests/efiling/data/sick_notes.xml"))));
        for (const char* note : {"N0001", "N0002", "N0003", "N0004", "N0005"})
            TransferSickNote(
                int(Value(QStringLiteral("SELECT dpnId FROM sszDZDPN WHERE dpnIdNotifikace='%1'").arg(note)).ToInt()), [] { return 6900; });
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
};

TEST_F(ClaimScreenTest, AnOpenListSaysWhatTheRunHasFound)
{
    BuildAll("claims_choice");
    ASSERT_TRUE(Records().Locate("nempri_kdaId", {1040}));
    EXPECT_EQ(Records().Value("OK"), "");
    GetDB().Run("DELETE FROM mdNemDav WHERE mdn_kdaId=1040");
    CalculateMonth();
    ReloadShownMonths();
    EXPECT_EQ(Records().Value("OK"), "!!!");
    EXPECT_EQ(Records().Value("nempri_kdaId"), 1040);
}

TEST_F(ClaimScreenTest, CareIsCompletedAndSent)
{
    HaveCertificates();
    BuildAll("claims_choice");
    ASSERT_EQ(Records().RecordCount(), 5);
    kit::picture(main.get(), "claims");
    SelectAll();
    EXPECT_EQ(kit::answer(kit::kEnterMeansNo, [] { Press("btnExport"); }), "Při kontrole byly nalezeny chybné položky. Pokračovat ?");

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
    Shown<CustomEdit>("grpZadostOKodRodVztahLook")->Input()->setFocus();
    Keys({Qt::Key_F4});
    Work();
    Keys({Qt::Key_Down, Qt::Key_Return});
    Work();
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
    EXPECT_TRUE(Shown("grpPotvrzeniN") && !Shown("grpPodkladyN")) << "a sickness has nothing of it";
    RunAction(*main, "actGridPage");
    Work();

    SelectAll();
    Send();
    ASSERT_EQ(gateway.Filings().size(), 1);
    const QByteArray document = gateway.Filings().back().document;
    EXPECT_EQ(document.count("<datovaVeta"), 5);
    EXPECT_EQ(kit::SchemaProblem(document), "");
    EXPECT_TRUE(document.contains("<od>2026-05-12</od>"));

    // The office has accepted them; one was wrong after all
    List().DataController.SelectAll();
    Accept();
    ASSERT_TRUE(Records().Locate("nempri_kdaId", {1018}));
    Build("Opravné podání");
    ASSERT_EQ(Records().RecordCount(), 6);
    EXPECT_TRUE(Records().Value("nempriOprava").ToBool() && Records().Value("Editable").ToBool());
    EXPECT_EQ(Records().Value("nempri_kdaId"), 1018);
    kit::picture(main.get(), "correction");
    for (QAction* action : Shown<QPushButton>("btnSestavit")->menu()->actions())
        EXPECT_EQ(action->isEnabled(), action->text() == "Řádné podání") << action->text().toStdString();
}

struct AnnexScreenTest : ClaimScreenTest {
    AnnexScreenTest()
        : ClaimScreenTest("actCSSZNemPri", "grdNEMPRI")
    {
    }
};

TEST_F(AnnexScreenTest, TheAnnexOf2020HasTheSamePage)
{
    BuildAll("annex_choice");
    ASSERT_EQ(Records().RecordCount(), 4);
    OpenRecord("nempri_kdaId", 1018);
    QWidget* const page = Shown("grpDoklad")->parentWidget();
    page->resize(page->width(), page->sizeHint().height());
    kit::picture(page, "annex");
    EXPECT_FALSE(Shown("grpPotvrzeninempriNastupPPM")->isEnabled()) << "only for maternity";
    TypeInto("grpROnempriROPravPrij", "30000");
    Press("grpRObtnPrepocitat");
    Work();
    EXPECT_EQ(Records().Value("nempriROPocObdCelk"), 0) << "a probable income takes the months' place";
    EXPECT_EQ(Records().Value("nempriCorrect"), true);
}

struct EndScreenTest : ClaimScreenTest {
    EndScreenTest()
        : ClaimScreenTest("actCSSZHZUPN", "grdHZUPN")
    {
        GetDB().Run("UPDATE vpnDavkyNP SET vpnNemocDo='2026-01-02' WHERE vpnNemocDo>GETDATE()");
    }
};

TEST_F(EndScreenTest, EachEndAsksForTheDayOfReturn)
{
    BuildAll("ends_choice");
    ASSERT_EQ(Records().RecordCount(), 3);
    const auto findings = [] { return Rows("SELECT DISTINCT zprZprava FROM infProtokol WHERE zprUloha='HZUPN'"); };
    EXPECT_EQ(findings(), QStringList{"Není uvedeno datum návratu do práce"});
    kit::picture(main.get(), "ends");
    OpenRecord("hzupn_kdaId", 1018);
    EXPECT_EQ(Records().Value("NemocOd").ToText(), "27.04.2026");
    kit::picture(main.get(), "end");
    TypeInto("grpChzupnNavratDatum", "18.5.2026");
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(Records().Value("hzupnCorrect"), true);
    auto* const returned = Shown<CustomEdit>("grpChzupnNavrat");
    returned->Input()->setFocus();
    Keys({Qt::Key_Right}); // "NE"
    Work();
    EXPECT_EQ(Records().Value("hzupnNavrat"), false);
    EXPECT_TRUE(Records().Value("hzupnNavratDatum").IsNull());
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(findings().size(), 2);
    kit::picture(main.get(), "no_return");
}

struct DiscountScreenTest : FilingScreenTest {
    DiscountScreenTest()
        : FilingScreenTest("actCSSZOZUSPOJ", "grdOZUSPOJ")
    {
    }
};

TEST_F(DiscountScreenTest, ANoticeLeavesAlone)
{
    HaveCertificates();
    const int before = Records().RecordCount();
    {
        Steps steps({[] {
            if (!Shown("frmShdSelectGrid")) return false;
            kit::picture(Shown("frmShdSelectGrid"), "discount_choice");
            TfwGridView& view = *Shown<TfwGrid>("grdVyber")->ActiveView();
            view.DataController.GetDataSet()->First();
            return Press("btnOk");
        }});
        Build("Vybrané zaměstnance…");
    }
    ASSERT_EQ(Records().RecordCount(), before + 1);
    EXPECT_EQ(Rows("SELECT zprZprava FROM infProtokol WHERE zprUloha='OZUSPOJ'"), QStringList{"Není uveden typ podani"});
    const int made = int(Records().Value("ozuspojId").ToInt());
    OpenRecord("ozuspojId", made);
    Shown<CustomEdit>("grpPodaniTypPodaniLook")->Input()->setFocus();
    Keys({Qt::Key_F4});
    Work();
    Keys({Qt::Key_Down, Qt::Key_Return});
    Work();
    TypeInto("grpAozuspojSlevaOd", "1.6.2026");
    RunAction(*main, "actSave");
    Work();
    kit::picture(main.get(), "discount");
    EXPECT_EQ(Rows("SELECT ozuspojTypPodani, ozuspojDtAkce, ozuspojCorrect FROM sszOZUSPOJ WHERE ozuspojId=" + QString::number(made)),
        QStringList{"1|01.06.2026|True"});
    RunAction(*main, "actGridPage");
    Work();
    GetDB().Run("INSERT INTO sszOZUSPOJ (ozuspoj_kdoId, ozuspoj_kdaId, ozuspoj_obdId) VALUES (1001, 1001, 202605)");
    RunAction(*main, "actRefresh");
    Work();
    SelectAll();
    EXPECT_EQ(kit::answer("OK", [] { Press("btnExport"); }), "Lze odeslat pouze 1 záznam!");
    GetDB().Run("DELETE FROM sszOZUSPOJ WHERE ozuspojId<>@made", {{"made", made}});
    RunAction(*main, "actRefresh");
    Work();
    SelectAll();
    Send();
    EXPECT_EQ(kit::SchemaProblem(gateway.Filings().back().document), "");
}

}
