// Entitlements to vacation, and closed months whose vacation is split anew.
#include "controls/grid.h"
#include "monthly_test.h"
#include "payroll/registers/vacations.h"
#include "payroll/screens/mass_update.h"

namespace {

TfwGridView& ViewOf(const char* grid) { return *Shown<TfwGrid>(grid)->ActiveView(); }

// Agrees to everything. While the second month waits for an answer, what it has to write to goes away.
struct LosesSecondMonth : Observer {
    QStringList messages;
    int questions = 0;
    DialogResult ShowMessage(const Message& message) override
    {
        messages.append(message.text);
        if (message.type == DialogType::Confirmation && ++questions == 2) GetDB().Run("DROP TABLE kdaPracPom");
        return DialogResult::Yes;
    }
};

}

TEST_F(MonthlyTest, FiveWeeksOfVacation)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDovPocTydnu=0 WHERE kdaId=1003; UPDATE kdaPracPom SET kdaPdSkut=NULL WHERE kdaId=1024");
    OpenByAction("actDovolena");
    TfwGridView& view = ViewOf("grdDovolena");
    DataSet& rows = *view.DataController.GetDataSet();
    EXPECT_FALSE(rows.Locate("kdaId", {1003})) << "without an entitlement";
    const auto entitlement = [&] {
        return QStringList({rows.Value("kdaDovNezkr").ToText(), rows.Value("CalcDovNezkrPd").ToText(), rows.Value("kdaDovBez").ToText()})
            .join('|');
    };

    rows.Locate("kdaId", {1021});
    EXPECT_EQ(entitlement(), "160|20|152");
    Keys({Qt::Key_F2});
    Type("5", Qt::Key_Down);
    rows.Locate("kdaId", {1021});
    EXPECT_EQ(entitlement(), "200|25|192");
    EXPECT_EQ(Value("SELECT kdaDovNezkr FROM kdaPracPom WHERE kdaId=1021").ToInt(), 200);

    // Hours are taken as they were typed, until somebody has them determined. Who lacks his working time keeps nobody else from it
    rows.Edit();
    rows.SetValue("kdaDovNezkr", 100);
    rows.SetValue("kdaDovBez", 40);
    rows.Post();
    EXPECT_EQ(entitlement(), "100|12,5|40");
    view.DataController.SelectAll();
    EXPECT_EQ(kit::answer("OK", [&] { RunAction(*main, "actStanoveniDovolene"); }), "Chybí údaje rozhodné pro stanovení dovolené");
    rows.Locate("kdaId", {1021});
    EXPECT_EQ(entitlement(), "200|25|192");
}

// Where only requests end and change employments, this list is no way round them.
TEST_F(MonthlyTest, VacationsLeaveEmploymentsToRequests)
{
    GetApp().SetParam(10, 10022, true);
    OpenByAction("actDovolena");
    TfwGridView& view = ViewOf("grdDovolena");
    const auto isEdited = [&](const char* field) { return view.OnEditing(view, *view.GetColumnByFieldName(field)); };
    for (const char* const field : {"kdaDatKonPV", "kdaPdSkut"}) EXPECT_FALSE(isEdited(field)) << field;
    EXPECT_TRUE(isEdited("kdaDovPocTydnu"));
    const QStringList before = Rows("SELECT kdaId,kdaDatKonPV FROM kdaPracPom");
    const Steps user({[] { return Press("btnOk"); }, [] { return Answer("Nepovolená hodnota", "OK"); }, [] { return Press("btnStorno"); }});
    EXPECT_FALSE(ShowMassUpdate(*view.GetColumnByFieldName("kdaDatKonPV"))); // proposes today
    EXPECT_EQ(Rows("SELECT kdaId,kdaDatKonPV FROM kdaPracPom"), before);
}

TEST_F(MonthlyTest, VacationOfClosedMonthsIsSplitAnew)
{
    GetDB().Run(
        "DELETE FROM vkdMzdList; DELETE FROM vpaVyplPaska; EXEC zTables_Insert 202601; EXEC zTables_Insert 202602; EXEC zTables_Insert "
        "202603; EXEC zTables_Insert 202604;"
        "UPDATE zkdaPracPom SET kdaDovMin=8, kdaDovBez=160 WHERE kdaId=1001; UPDATE zkdaPracPom SET kdaDovBez=100 WHERE kdaId=1001 "
        "AND kda_obdId=202601;"
        "INSERT INTO vkdMzdList (vkd_kdaId,vkd_obdId,vkdDovBez) VALUES (1001,202601,0),(1001,202602,0),(1001,202603,24),(1001,202604,0);"
        "INSERT INTO vpaVyplPaska (vpa_kdaId,vpa_obdId,vpa_mdkodId,vpaHod) VALUES (1001,202603,3000,16),(1001,202603,3500,8),"
        "(1001,202604,3000,8)");
    const auto month = [](int obdId) {
        return Rows(
            QStringLiteral(
                "SELECT vpaDov3000+vpaDov3500,vkdDovMin,vkdDovBez,DovMinNext,DovBezNext FROM (%1) m WHERE kdaId=1001 AND kda_obdId=%2")
                .arg(VacationMonthsSQL())
                .arg(obdId))
            .join(' ');
    };
    EXPECT_EQ(month(202603), "24||24|8|160");

    LosesSecondMonth user;
    SetObserver(&user);
    EXPECT_TRUE(RepairVacationMonths(1001, 202601));
    SetObserver(&observer);
    ASSERT_EQ(user.messages.size(), 5) << user.messages.join('\n').toStdString();
    EXPECT_EQ(user.messages[0], "Za období 202601 žádná oprava") << "the year begins with the whole entitlement";
    EXPECT_TRUE(user.messages[2].startsWith("VKD:UPDATE vkdMzdList SET vkdDovMin=8, vkdDovBez=16,")) << user.messages[2].toStdString();
    EXPECT_TRUE(user.messages[2].contains("KDA:UPDATE zkdaPracPom SET kdaDovMin=0, kdaDovBez=144,"));
    EXPECT_TRUE(user.messages[3].contains("KDA:UPDATE kdaPracPom SET kdaDovMin=0, kdaDovBez=136,"));
    EXPECT_EQ(Rows("SELECT vkdDovMin,vkdDovBez FROM vkdMzdList WHERE vkd_kdaId=1001 AND vkd_obdId>202602 ORDER BY vkd_obdId").join(' '),
        "8|16 |0");
    EXPECT_EQ(Rows("SELECT kdaDovMin,kdaDovBez FROM zkdaPracPom WHERE kdaId=1001 AND kda_obdId=202604"), QStringList("0|144"));
}
