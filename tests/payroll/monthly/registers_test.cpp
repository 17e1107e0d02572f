// Benefits and sickness documents of everybody.
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "forms/mdi_form.h"
#include "monthly_test.h"
#include "payroll/registers/benefits.h"
#include "shell/main_form.h"

namespace {

QString Benefits()
{
    return PayrollTest::Rows("SELECT rdnb_kdoId,rdnb_mdkodId,rdnb_obdId,rdnbPocet,rdnbSazba,rdnbPen FROM rdnBenefity ORDER BY rdnbId")
        .join(' ');
}

}

TEST_F(MonthlyTest, BenefitsAreEnteredForAllOrForNobody)
{
    GetDB().Run("DELETE FROM rdnBenefity");
    const NewBenefit benefit{.mdkodId = 5600, .obdId = 202605, .count = 2, .rate = 150};
    const int first = EnterBenefits(benefit, {"1003", "1002"});
    EXPECT_EQ(first, Value("SELECT MIN(rdnbId) FROM rdnBenefity").ToInt());
    EXPECT_EQ(Benefits(), "1003|5600|202605|2|150|300 1002|5600|202605|2|150|300");
    GetDB().Run("DELETE FROM rdnBenefity");
    EnterBenefits({.mdkodId = 5600, .obdId = 202605, .count = 2, .rate = 150, .amount = 500}, {"1002"});
    EXPECT_EQ(Benefits(), "1002|5600|202605|2|150|500");

    GetDB().Run("DELETE FROM rdnBenefity; UPDATE kdaPracPom SET kdaArchiv=1 WHERE kda_kdoId=1004"); // he left while the others were chosen
    EXPECT_THROW(EnterBenefits(benefit, {"1002", "1003", "1004", "1005", "1006"}), Error);
    EXPECT_EQ(Benefits(), "");
}

TEST_F(MonthlyTest, ABenefitForSomePeopleIsTypedOnce)
{
    GetDB().Run("DELETE FROM rdnBenefity");
    OpenByAction("actBenefity");
    const auto enter = [&](const QStringList& typed, const QStringList& people) {
        const Steps user({[&] {
            if (!IsInDialog()) return false;
            for (const QString& value : typed) Type(value);
            for (const QString& who : people) {
                kit::type(QApplication::focusWidget(), who);
                Keys({Qt::Key_Space}, Qt::ControlModifier);
            }
            Keys({Qt::Key_Return});
            return true;
        }});
        Keys({Qt::Key_N}, Qt::ControlModifier);
    };
    enter({"5600", "", "", "2", "150", ""}, {"1016", "1009"});
    EXPECT_EQ(Benefits(), "1009|5600|202605|2|150|300 1016|5600|202605|2|150|300");
    enter({"", "", "", "", "70"}, {"1010"}); // the same benefit again
    EXPECT_EQ(Benefits().section(' ', 2), "1010|5600|202605|||70");

    // All rows at once: another amount, but nobody else's benefit, and then none
    TfwGridView& view = *Shown<TfwGrid>("grdBenefity")->ActiveView();
    view.DataController.SelectAll();
    for (const auto& [column, offered] : {std::pair("kdoInternalName", false), {"KodNazevLook", false}, {"rdnbPen", true}}) {
        view.Controller.SetFocusedItem(view.GetColumnByFieldName(column));
        GetActiveMDIForm()->ActionNotify("can_BeforePopup", {});
        EXPECT_EQ(GetMainFormIntf()->Actions().GetAction("actHromZmena", true)->GetVisible(), offered) << column;
    }
    view.DataController.SelectAll();
    const Steps user({[] { return Answer("Přejete si odstranit označené záznamy (3)?", "Yes"); }});
    Keys({Qt::Key_Delete}, Qt::ControlModifier);
    EXPECT_EQ(Benefits(), "");
}

TEST_F(MonthlyTest, ASicknessDocumentBelongsToWhomeverIsChosen)
{
    OpenByAction("actNemDavkyHrom");
    const QString before = Value("SELECT COUNT(*) FROM mdNemDav").ToText();
    {
        const Steps user({[] { return Shown("grdVyber") && Press("btnStorno"); }});
        Keys({Qt::Key_N}, Qt::ControlModifier);
    }
    EXPECT_FALSE(GetActiveMDIForm()->IsEditing());
    {
        const Steps user({[&] {
            if (!IsInDialog()) return false;
            Type("1016");
            return true;
        }});
        Keys({Qt::Key_N}, Qt::ControlModifier);
    }
    Type("6900");
    Type("4.5.2026");
    GetActiveMDIForm()->SaveRecord();
    Work();
    EXPECT_EQ(Rows("SELECT mdn_kdaId,mdn_mdkodId,DAY(mdnNemocenOd) FROM mdNemDav WHERE mdnId=(SELECT MAX(mdnId) FROM mdNemDav)"),
        QStringList("1016|6900|4"));
}

// As after a closing: the record whose page was left open was one of the month before.
TEST_F(MonthlyTest, AListThatComesBackHearsTheKeysThoughItsPageIsGone)
{
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    GetDB().Run("DELETE FROM mdNemDav; INSERT INTO mdNemDav (mdn_kdaId,mdn_mdkodId,mdnDatumOd,mdnNemocenOd) VALUES "
                "(1002,6900,'2026-05-04','2026-05-04')");
    main->RunAction("actNemDavkyHrom");
    Work();
    TfwMDIForm* const list = GetActiveMDIForm();
    ASSERT_TRUE(list);
    list->SwitchPage(1);
    main->RunAction("actPracPomery");
    Work();
    GetDB().Run("DELETE FROM mdNemDav");
    list->ShowOthers();
    Work();
    main->RunAction("actNemDavkyHrom");
    Work();
    EXPECT_EQ(GetActiveMDIForm(), list);
    EXPECT_TRUE(list->GetMainGrid()->isAncestorOf(QApplication::focusWidget()));
}
