// A clerk files the month's premiums, and corrects what the office has accepted.
#include "../../exports/calculated_month.h"
#include "filing_screen_test.h"
#include <schemas.h>

namespace {

struct PremiumScreenTest : FilingScreenTest {
    PremiumScreenTest()
        : FilingScreenTest("actCSSZPVPoj", "grdPVPOJ")
    {
        HaveCertificates();
        CalculateMonth();
    }
};

TEST_F(PremiumScreenTest, TheMonthIsFiledCorrectedAndCancelled)
{
    {
        Steps steps({[] { return Press("OkButton"); }, [] { return Answer("Sestavit za neuzavřené období?", "Yes"); }});
        Build("Řádný"); // May is the newest
    }
    ASSERT_EQ(Records().RecordCount(), 1);
    EXPECT_EQ(Records().Value("pvpojUhrnPojKUhrade").ToDouble(), 662160);
    kit::picture(main.get(), "overviews");

    // Totals follow what is typed; the page shows what this version holds.
    RunAction(*main, "actFormPage");
    Work();
    kit::picture(main.get(), "overview");
    EXPECT_TRUE(Shown("grpPoj2025") && Shown("grpSlevy2025") && !Shown("grpPoj2023") && Shown("grdZamSleva"));
    EXPECT_FALSE(Shown("grpPoj2025pvpojUhrnPojKUhrade")->isEnabled());
    TypeInto("grpPoj2025pvpojUhrnPojZamestnanec", "148135");
    Keys({Qt::Key_Tab});
    Work();
    EXPECT_EQ(Records().Value("pvpojUhrnPojKUhrade").ToDouble(), 662161);
    kit::answer("Ano", [&] { RunAction(*main, "actCancel"); });
    RunAction(*main, "actGridPage");
    Work();
    EXPECT_EQ(Value("SELECT pvpojUhrnPojKUhrade FROM sszPVPoj"), 662160);

    const auto offers = [](const char* kind) {
        for (QAction* action : Shown<QPushButton>("btnSestavit")->menu()->actions())
            if (action->text() == kind) return action->isEnabled();
        return false;
    };
    EXPECT_FALSE(offers("Oprava"));
    Send();
    EXPECT_EQ(Records().Value("StavText").ToText(), "Odesláno");
    EXPECT_EQ(Rows("SELECT eipObdobi, eipPocExp FROM eiParams"), QStringList{"202605|1"});
    EXPECT_EQ(kit::SchemaProblem(gateway.Filings().back().document), "");
    EXPECT_FALSE(offers("Storno"));
    Accept();
    EXPECT_TRUE(offers("Oprava") && offers("Storno"));
    Build("Storno");
    EXPECT_FALSE(offers("Oprava"));
    List().Controller.GoToFirst();
    Work();
    Shown<QPushButton>("btnSestavit")->menu()->aboutToShow();
    EXPECT_TRUE(offers("Oprava"));
    List().Controller.GoToLast();
    Work();
    EXPECT_EQ(Rows("SELECT pvpojTyp, pvpojCorrId FROM sszPVPoj ORDER BY pvpojId"), (QStringList{"N|", "S|C0FFEE1"}));
    EXPECT_EQ(Records().Value("OK").ToText(), "!!!") << "it needs a note";
    RunAction(*main, "actFormPage");
    Work();
    EXPECT_FALSE(Shown("grpPoj2025"));
    TypeInto("grpKontpvpojPoznamka", "dvakrát podáno");
    RunAction(*main, "actSave");
    Work();
    kit::picture(main.get(), "cancellation");
    RunAction(*main, "actGridPage");
    Work();
    EXPECT_EQ(Records().Value("OK").ToText(), "");
    kit::answer("Ano", [&] { RunAction(*main, "actDelete"); });
    EXPECT_EQ(Records().RecordCount(), 1);
}

// A reduction of the employer's base was possible for three months.
TEST_F(PremiumScreenTest, TheReductionIsClaimedByABox)
{
    GetDB().Run(
        "INSERT INTO sszPVPoj (pvpoj_obdId, pvpojTyp, pvpojVerze, pvpojSazba, pvpojUhrnPojNemPbezDS) VALUES (202607, 'N', '2019.0', "
        "'0', 100)");
    RunAction(*main, "actRefresh");
    RunAction(*main, "actFormPage");
    Work();
    auto* const box = Shown("grpPoj2020pvpojSazba");
    ASSERT_TRUE(box);
    EXPECT_FALSE(Shown("grpPoj2020pvpojUhrnVZDuch")->isEnabled());
    EXPECT_TRUE(Shown("grpPoj2020pvpojUhrnPojNem")->isEnabled()) << "without a reduction this is filed";
    box->setFocus();
    Keys({Qt::Key_Space});
    Work();
    EXPECT_TRUE(Shown("grpPoj2020pvpojUhrnVZDuch")->isEnabled());
    EXPECT_TRUE(TypeInto("grpPoj2020pvpojUhrnVZDuch", "1001000"));
    Keys({Qt::Key_Tab});
    Work();
    EXPECT_EQ(Records().Value("pvpojUhrnVZDuch").ToDouble(), 1001000);
    RunAction(*main, "actSave");
    Work();
    kit::picture(main.get(), "reduction");
    EXPECT_EQ(
        Rows("SELECT pvpojVerze, pvpojSazba, pvpojUhrnPojDuch, pvpojRozdilPojNahr FROM sszPVPoj"), QStringList{"2020.0|1|248248|248348"});

    GetDB().Run("UPDATE sszPVPoj SET pvpojVerze='2013.0'");
    RunAction(*main, "actRefresh");
    RunAction(*main, "actFormPage");
    Work();
    EXPECT_TRUE(Shown("grpPoj2015") && !Shown("grpPoj2020")) << "pension savings were told apart";
}

}
