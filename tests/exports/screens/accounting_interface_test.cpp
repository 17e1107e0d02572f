// An outside accounting system takes over: somebody defines what it gets, and the clerk's exports go there.
#include "../calculated_month.h"
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "controls/page_control.h"
#include "exports/payment_orders.h"
#include "exports/screens/accounting_interface.h"
#include "exports/screens/package.h"
#include "payroll/monthly/package.h"
#include <QPushButton>
#include <payroll_test.h>

struct InterfaceScreenTest : PayrollTest {
    InterfaceScreenTest()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
    }
    static TfwGridView& View() { return *Shown<TfwGrid>("grdIfsParams")->ActiveView(); }
    static DataSet& Items() { return *View().DataController.GetDataSet(); }
    static void FocusCell(const char* column)
    {
        Shown("grdIfsParams")->setFocus();
        View().Controller.SetFocusedItem(View().GetColumnByFieldName(column));
        Work();
    }
    static bool PressIn(const QWidget& dialog, const char* button) // the screen below has one of that name too
    {
        dialog.findChild<QPushButton*>(button)->click();
        return true;
    }
    static void ChooseType(int tab)
    {
        Shown<TfwTabControl>("tbcTypy")->SetTabIndex(tab);
        Work();
    }
};

TEST_F(InterfaceScreenTest, OrdersGoThereOnceItIsDefined)
{
    GetDB().Run("INSERT INTO ie_data_line_tab (EXECUTE_BATCH_ID,LINE_ID,SCHEMA_ID,S1,S2) VALUES (1,1,'COMPANY','10',NULL),"
                "(2,1,'PAYMENT_WAY','10','BANKA')");
    main->RunAction("actDefiniceVetIFS");
    Work();
    EXPECT_TRUE(Press("btnFunkce"));
    Work();
    ASSERT_EQ(Items().RecordCount(), 4);
    Items().Locate("ifsItem", {"PLATBY"});
    FocusCell("ifsPMItem");
    Keys({Qt::Key_Space});
    EXPECT_TRUE(RunAction(*main, "actSave"));
    EXPECT_EQ(Value("SELECT ifsPMItem FROM ifsParams WHERE ifsItem='PLATBY'"), "True");

    ChooseType(1);
    ASSERT_TRUE(Items().Locate("ifsStrana", {9}));
    EXPECT_EQ(kit::answer("OK", [&] { RunAction(*main, "actDelete"); }), "Definici položky 'záhlaví' nelze zrušit.");
    ChooseType(2);
    FocusCell("ifsItem");
    EXPECT_TRUE(RunAction(*main, "actNew"));
    Work();
    Type("s15");
    EXPECT_EQ(kit::answer("OK", [&] { RunAction(*main, "actSave"); }), "Položka \"Název\" a \"Obsah\" musí být vyplněna!");
    Items().SetValue("ifsPMItem", "KodNazevMS");
    EXPECT_TRUE(RunAction(*main, "actSave"));
    EXPECT_EQ(Rows("SELECT ifsId,ifsParamType,ifsStrana,ifsPMItemType,ifsPMItem FROM ifsParams WHERE ifsItem='s15'"),
        QStringList("37|P|0|1|KodNazevMS"));
    ChooseType(3);

    // The outside system has told no way of payment yet.
    GetDB().Run("UPDATE ie_data_line_tab SET SCHEMA_ID='X' WHERE SCHEMA_ID='PAYMENT_WAY'");
    {
        Steps steps({[] {
            if (!Shown("cboZpusob")) return false;
            EXPECT_FALSE(QApplication::activeModalWidget()->findChild<QPushButton*>("btnExport")->isEnabled());
            return Press("btnZavrit");
        }});
        EXPECT_FALSE(ShowIfsPaymentParams());
    }
    GetDB().Run("UPDATE ie_data_line_tab SET SCHEMA_ID='PAYMENT_WAY' WHERE SCHEMA_ID='X'");

    CalculateMonth();
    BuildPaymentOrders({.period = 202605});
    const QString marked =
        Rows("SELECT COUNT(*),SUM(vhpCastka) FROM vhpPriBanka WHERE vhpKOdeslani=1 AND vhpTyp BETWEEN 10 AND 99").join(' ');
    main->RunAction("actPrikazy");
    Work();
    {
        Steps steps({[] { return Answer("Provést export před uzávěrkou období ?", "Yes"); },
            [] {
                if (!Shown("cboZpusob")) return false;
                return PressIn(*QApplication::activeModalWidget(), "btnExport");
            },
            [] { return Answer("Zapsat do databáze?", "Yes"); }});
        Press("btnExport");
    }
    EXPECT_EQ(Rows("SELECT COUNT(*),SUM(N1) FROM ie_data_line_tab WHERE SCHEMA_ID='PAYMENT_WITHOUT_INVOICE' AND S11='BANKA' AND S15>''")
                  .join(' '),
        marked);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM vhpPriBanka WHERE vhpKOdeslani=1 AND vhpTyp BETWEEN 10 AND 99"), 0);

    main->RunAction("actDefiniceVetIFS");
    Work();
    ClickPage("Přehled převodů");
    EXPECT_EQ(kit::answer("OK",
                  [] {
                      Steps steps({[] { return Press("OkButton"); }});
                      Press("btnFunkce");
                  }),
        "Dávky jsou v souladu");
}

// One customer's premiums that the criteria kept back.
TEST_F(InterfaceScreenTest, KeptPremiumsGoThereAfterTheClosing)
{
    GetDB().Run("INSERT INTO ie_data_line_tab (EXECUTE_BATCH_ID,LINE_ID,SCHEMA_ID,S1) VALUES (1,1,'COMPANY','10')");
    CalculateMonth();
    GetDB().Run("DELETE FROM infProtokol"); // nobody has sent May's advance
    GetDB().Run("INSERT INTO mdZadrzeno (mdz_obdId,mdz_kdaId,mdz_mdkodId,mdzPenRuc) VALUES (202605,1002,951,120.5)");
    GetDB().Run("UPDATE _Organization SET sogType=141");
    ShdGlob().LoadSettings();
    const Steps clerk({[] { return Answer("Opravdu chcete provést uzávěrku období  5 / 2026", "Yes"); },
        [] { return Shown<QPushButton>("btnKonec") && Shown<QPushButton>("btnKonec")->text() == "OK" && Press("btnKonec"); },
        [] { return Answer("Převedeno 1 záznamů a 120,50 Kč", "Yes"); }});
    main->RunAction("actUzaverkaMesObdobi");
    EXPECT_EQ(Rows("SELECT DESCRIPTION,N3 FROM ie_execute_batch_tab B INNER JOIN ie_data_line_tab L ON "
                   "L.EXECUTE_BATCH_ID=B.EXECUTE_BATCH_ID WHERE SCHEMA_ID='PERSON_BONUS'"),
        QStringList("Prémie KORVAT-202605|120,5"));
    EXPECT_EQ(Rows("SELECT parValBool FROM mzdParams WHERE parValText='NORDEM_NevyplacenePremie'"), QStringList("")) << "done";
}

// The first closing finds the interface not ready yet: what it kept back waits for the next one.
TEST_F(InterfaceScreenTest, KeptPremiumsOfEachMonthGoThereOnce)
{
    GetDB().Run("UPDATE _Organization SET sogType=141");
    ShdGlob().LoadSettings();
    const auto close = [&](int month, std::vector<std::function<bool()>> answers) {
        CalculateMonth();
        GetDB().Run("DELETE FROM infProtokol"); // nobody has entered June's piece earnings
        GetDB().Run("INSERT INTO mdZadrzeno (mdz_obdId,mdz_kdaId,mdz_mdkodId,mdzPenRuc) VALUES (@period,1002,951,@month)",
            {{"period", 202600 + month}, {"month", month}});
        answers.insert(answers.begin(),
            {[=] { return Answer(QStringLiteral("Opravdu chcete provést uzávěrku období  %1 / 2026").arg(month), "Yes"); },
                [] { return Shown<QPushButton>("btnKonec") && Shown<QPushButton>("btnKonec")->text() == "OK" && Press("btnKonec"); }});
        const Steps clerk(answers);
        main->RunAction("actUzaverkaMesObdobi");
    };
    close(5, {[] { return Answer("Nenalezena konstanta \"Company\"", "OK"); }});
    GetDB().Run("INSERT INTO ie_data_line_tab (EXECUTE_BATCH_ID,LINE_ID,SCHEMA_ID,S1) VALUES (1,1,'COMPANY','10')");
    close(
        6, {[] { return Answer("Převedeno 1 záznamů a 5,00 Kč", "Yes"); }, [] { return Answer("Převedeno 1 záznamů a 6,00 Kč", "Yes"); }});
    EXPECT_EQ(Rows("SELECT DESCRIPTION,N2,N3 FROM ie_execute_batch_tab B INNER JOIN ie_data_line_tab L ON "
                   "L.EXECUTE_BATCH_ID=B.EXECUTE_BATCH_ID WHERE SCHEMA_ID='PERSON_BONUS' ORDER BY B.EXECUTE_BATCH_ID"),
        QStringList({"Prémie KORVAT-202605|5|5", "Prémie KORVAT-202606|6|6"}));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM mzdParams WHERE parValText='NORDEM_NevyplacenePremie' AND parValBool=1"), 0);
}
