// The month's inputs of one wage code, and what is done to many rows at once.
#include "controls/grid.h"
#include "controls/grid_view.h"
#include "forms/mdi_form.h"
#include "monthly_test.h"
#include "payroll/registers/monthly_inputs.h"
#include <QMdiArea>
#include <QMdiSubWindow>

TEST_F(MonthlyTest, RowsAreEnteredForAllOrForNobody)
{
    GetDB().Run("UPDATE mdkodZVP SET mdkodKl_zakazka=1 WHERE mdkodId=1200");
    GetDB().Run("UPDATE kdaPracPom SET kdaZakazka='Z1' WHERE kdaId=1016");
    const int first = EnterMonthlyRows(InputsOfWageCode(1200), {"1020", "1016"});
    EXPECT_EQ(first, Value("SELECT MIN(mdaId) FROM mdaMesData").ToInt());
    EXPECT_EQ(Inputs("mda_kdaId,CASE WHEN mda_saaId=(SELECT kda_saaId FROM kdaPracPom WHERE kdaId=mda_kdaId) THEN 1 END,mdaZakazka"),
        "1020|1| 1016|1|Z1");
    EXPECT_EQ(Value("SELECT COUNT(*) FROM mdaMesData INNER JOIN cisStred ON hsId=mda_hsId WHERE hsCislo='200'").ToInt(), 2);

    // Somebody left the list while the others were being chosen
    GetDB().Run("DELETE FROM mdaMesData; UPDATE kdaPracPom SET kdaArchiv=1 WHERE kdaId=1011");
    EXPECT_THROW(EnterMonthlyRows(InputsOfWageCode(4000), {"1009", "1010", "1011", "1012", "1013"}), Error);
    EXPECT_EQ(Inputs("mda_kdaId"), "");

    // Whoever may see one cost centre changes only its people's pay
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaPenRuc) VALUES (1002,4000,500),(1016,4000,600)");
    const QStringList all = Rows("SELECT mdaId FROM mdaMesData");
    SeeOnlyCentre("200");
    EXPECT_EQ(Rows(MonthlyRowsSQL(4000)).size(), 1);
    EXPECT_THROW(EnterMonthlyRows(InputsOfWageCode(4000), {"1016", "1002"}), Error);
    ChangeWageCode(all, InputsOfWageCode(4700));
    EXPECT_EQ(Inputs("mda_kdaId,mda_mdkodId"), "1002|4000 1016|4700");
    DeleteMonthlyRows(all);
    EXPECT_EQ(Inputs("mda_kdaId"), "1002");
}

TEST_F(MonthlyTest, AnotherCodeClearsWhatItDoesntTake)
{
    GetDB().Run("UPDATE mdkodZVP SET mdkodKl_zakazka=1 WHERE mdkodId=1401");
    GetDB().Run("UPDATE kdaPracPom SET kdaZakazka='Z1', kda_saaId=7 WHERE kdaId=1016");
    const struct {
        int code;
        const char* row; // od, dny, hodiny, Kč, hotově, profese, zakázka, stálá
    } cases[] = {
        {4700, "|||900|True|||True"},
        {3200, "04.05.2026|2|16|||||True"},
        {1401, "||16|900||7|Z1|True"},
        {100, "||16|||||"},
    };
    for (const auto& one : cases) {
        GetDB().Run(
            "DELETE FROM mdaMesData; INSERT INTO mdaMesData "
            "(mda_kdaId,mda_mdkodId,mdaOd,mdaDny,mdaHod,mdaPenRuc,mdaZaloha,mdaStala) VALUES (1016,3060,'2026-05-04',2,16,900,1,1)");
        ChangeWageCode(Rows("SELECT mdaId FROM mdaMesData"), InputsOfWageCode(one.code));
        EXPECT_EQ(Inputs("mdaOd,mdaDny,mdaHod,mdaPenRuc,mdaZaloha,mda_saaId,mdaZakazka,mdaStala"), one.row) << one.code;
    }
}

// With keys only: bonuses for several people, their amounts typed down the column, two moved to another code, one deleted.
TEST_F(MonthlyTest, BonusesAreEnteredByKeyboard)
{
    OpenByAction("actMesData");
    ASSERT_TRUE(QApplication::focusWidget()) << "typing begins at once";
    Type("4000");
    {
        const Steps user({[&] {
            if (!IsInDialog()) return false;
            for (const char* who : {"1016", "1009", "Volf"}) {
                kit::type(QApplication::focusWidget(), who);
                Keys({Qt::Key_Space}, Qt::ControlModifier);
            }
            Keys({Qt::Key_Return});
            return true;
        }});
        Keys({Qt::Key_N}, Qt::ControlModifier);
    }
    EXPECT_EQ(Inputs("mda_kdaId,mda_mdkodId"), "1009|4000 1016|4000 1015|4000") << "by name, as they were shown";
    TfwGridView& view = *Shown<TfwGrid>("grdMDA")->ActiveView();
    view.DataController.SetSortOrder(view.GetColumnByFieldName("mdaPenRuc")->Data(), SortOrder::Descending);
    Type("1000", Qt::Key_Down);
    Type("2000", Qt::Key_Down);
    Type("3000", Qt::Key_Up); // leaving the row posts it
    EXPECT_EQ(Inputs("mdaPenRuc"), "1000 2000 3000");
    for (const char* window : {"actOsoby", "actMesData"}) { // whoever comes back by the menu is in the same row, among the same others
        main->RunAction(window);
        Work();
    }
    Type("2500", Qt::Key_Up);
    EXPECT_EQ(Inputs("mdaPenRuc"), "1000 2500 3000");

    Keys({Qt::Key_Down}, Qt::ShiftModifier);
    {
        const Steps user({[&] {
            if (!IsInDialog()) return false;
            Type("4700");
            Press("OkButton");
            return true;
        }});
        Keys({Qt::Key_K}, Qt::ControlModifier);
    }
    EXPECT_EQ(Inputs("mda_mdkodId,mdaPenRuc"), "4700|1000 4700|2500 4000|3000");
    {
        const Steps user({[] { return Answer("Skutečně si přejete smazat tuto položku?", "Yes"); }});
        Keys({Qt::Key_Delete}, Qt::ControlModifier);
    }
    EXPECT_EQ(Inputs("mda_mdkodId,mdaPenRuc"), "4700|1000 4700|2500");
}

TEST_F(MonthlyTest, ABonusTypedAsHoursIsRefused)
{
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId) VALUES (1002,1401)");
    OpenByAction("actMesData");
    Type("1401");
    TfwGridView& view = *Shown<TfwGrid>("grdMDA")->ActiveView();
    Shown<TfwGrid>("grdMDA")->setFocus();
    view.Controller.SetFocusedItem(view.GetColumnByFieldName("mdaHod"));
    bool told = false;
    {
        const Steps user({[&] { return told = Answer("Hodin je víc, než má měsíc.", "OK"); }});
        Type("12000", Qt::Key_Tab);
        Keys({Qt::Key_S}, Qt::ControlModifier);
    }
    EXPECT_TRUE(told);
    EXPECT_EQ(Inputs("mdaHod"), "");
}

// The amount is typed at once: it must never reach the row that a filter leaves in view.
TEST_F(MonthlyTest, ANewRowIsTypedWhateverIsFilteredOrGrouped)
{
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaPenRuc) VALUES (1002,4000,5000)");
    OpenByAction("actMesData");
    Type("4000");
    TfwGridView& view = *Shown<TfwGrid>("grdMDA")->ActiveView();
    IfwDEO& rows = *GetDEOIntf(view.DataController.GetDataSet());
    ASSERT_TRUE(rows.GetSQLIntf().AddFilterItem(FilterKind::Equal, rows.FieldByName("mdaPenRuc"), "Kč"));
    rows.Reopen(true);
    QString expected = "1002|5000";
    for (const char* const who : {"1016", "1009"}) {
        const Steps user({[&] {
            if (!IsInDialog()) return false;
            kit::type(QApplication::focusWidget(), who);
            Keys({Qt::Key_Return});
            return true;
        }});
        Keys({Qt::Key_N}, Qt::ControlModifier);
        Type("44", Qt::Key_Up);
        expected += QString(" %1|44").arg(who);
        EXPECT_EQ(Inputs("mda_kdaId,mdaPenRuc"), expected);
        view.DataController.SetGroupIndex(view.GetColumnByFieldName("HsNazevLook")->Data(), 0); // the next one's group is closed
        view.DataController.ExpandAll(false);
    }
    EXPECT_EQ(rows.RecordCount(), 3);
}

// The code of the next payment is typed as before, after a look into another window.
TEST_F(MonthlyTest, WhoeverComesBackGoesOnWhereHeWas)
{
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaPenRuc) VALUES (1002,4000,40000)");
    OpenByAction("actMesData");
    auto* const code = Shown<CustomEdit>("cboVyberMdKod");
    Type("odm");
    EXPECT_TRUE(code->Text().contains(" odm")) << "by its name, too";
    for (const char* other : {"actOsoby", "actPracPomery", "actMdkod"}) {
        code->Input()->setFocus();
        Work();
        main->RunAction(other);
        Work();
        EXPECT_NE(GetActiveMDIForm()->GetFormName(), "frmMesData") << other;
        Keys({Qt::Key_F4}, Qt::ControlModifier);
        EXPECT_EQ(QApplication::focusWidget(), code->Input()) << other;
    }

    // From the list, too, and before the first key that was typed while the windows were changing
    QMdiArea& area = main->GetWorkArea();
    QMdiSubWindow* const inputs = area.activeSubWindow();
    main->RunAction("actOsoby");
    Work();
    QMdiSubWindow* const persons = area.activeSubWindow();
    for (QWidget* place : {code->Input(), main->findChild<QWidget*>("grdMDAView")}) {
        area.setActiveSubWindow(inputs);
        Work();
        place->setFocus();
        Work();
        area.setActiveSubWindow(persons);
        Work();
        area.setActiveSubWindow(inputs);
        kit::key(QApplication::focusWidget(), Qt::Key_Shift);
        EXPECT_EQ(QApplication::focusWidget(), place) << place->objectName().toStdString();
    }
}

// With keys only: the first code has left the focus in "Kč", which the next one fills in by itself.
TEST_F(MonthlyTest, AnotherCodeIsTypedFromItsFirstColumn)
{
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mda_hsId) SELECT kdaId,code,kdaHs_hsId FROM kdaPracPom INNER JOIN (VALUES "
                "(1002,4000),(1002,3000),(1007,1310)) V (id,code) ON kdaId=id ORDER BY code DESC");
    OpenByAction("actMesData");
    const std::vector<QStringList> typed{{"4000", "500"}, {"3000", "3", "24"}, {"1310", "", "40000"}};
    for (const QStringList& keys : typed) {
        Shown<CustomEdit>("cboVyberMdKod")->Input()->setFocus();
        for (const QString& text : keys) Type(text, Qt::Key_Tab);
        Keys({Qt::Key_S}, Qt::ControlModifier);
    }
    EXPECT_EQ(Inputs("mda_mdkodId,mdaDny,mdaHod,mdaPenRuc"), "4000|||500 3000|3|24| 1310|||40000") << "a director has no hours";
}

TEST_F(MonthlyTest, CodesEndAndBeginWithTheMonthThatOthersClose)
{
    GetDB().Run(
        "UPDATE mdkodZVP SET mdkodPlatnostDo='2026-05-31' WHERE mdkodId=4000 UPDATE mdkodZVP SET mdkodPlatnostOd='2026-06-01' WHERE "
        "mdkodId=4050");
    OpenByAction("actMesData");
    Type("4000");
    EXPECT_FALSE(Shown("lblNeplatnyKod"));
    SomebodyCloses(202605);
    EXPECT_TRUE(Shown("lblNeplatnyKod"));
    Shown<CustomEdit>("cboVyberMdKod")->Input()->setFocus();
    Type("4050", Qt::Key_Tab);
    EXPECT_TRUE(Shown<CustomEdit>("cboVyberMdKod")->Text().contains("4050"));
    EXPECT_FALSE(Shown("lblNeplatnyKod"));
}
