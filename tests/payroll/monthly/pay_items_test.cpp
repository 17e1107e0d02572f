// What chosen months paid under chosen wage codes.
#include "controls/grid.h"
#include "controls/lists.h"
#include "forms/select_grid.h"
#include "monthly_test.h"
#include "payroll/registers/pay_items.h"
#include <QAbstractButton>

struct PayItems : MonthlyTest {
    // Ticks periods and codes in the window that asks for them, and answers it.
    void Choose(const QStringList& periods, const QStringList& codes, const char* persons = "rbtnVse", std::function<bool()> then = {})
    {
        const auto tick = [](const char* name, const QStringList& wanted) {
            auto& list = *Shown<TfwCheckListBox>(name);
            for (int i = 0; i < list.count(); ++i) list.SetChecked(i, wanted.contains(list.item(i)->text().section(' ', 0, 0)));
            list.OnClickCheck(list, 0);
        };
        std::vector<std::function<bool()>> user{[=] {
            if (!Shown("clbObdobi")) return false;
            tick("clbObdobi", periods);
            tick("clbKody", codes);
            Shown<QAbstractButton>(persons)->click();
            return Press("btnOk");
        }};
        if (then) user.push_back(then);
        const Steps steps(std::move(user));
        Press("btnVyberPar");
        Work();
    }
    static TfwGridView& View() { return *Shown<TfwGrid>("grdVPA")->ActiveView(); }
    static bool IsVisible(const char* field) { return View().GetColumnByFieldName(field)->Visible(); }
    static int Lines() { return View().DataController.RecordCount(); }
    static double Total()
    {
        const GridDataColumn& total = View().GetColumnByFieldName("vpaPen")->Data();
        return View().DataController.FooterValue(*View().DataController.FindSummary(total, false)).ToDouble();
    }
};

TEST_F(PayItems, AreListedWithTheirSum)
{
    OpenByAction("actVpaVyber");
    EXPECT_EQ(QApplication::focusWidget(), Shown("btnVyberPar"));
    EXPECT_EQ(Lines(), 0);

    const QString basic = " FROM vpaVyplPaska WHERE vpa_obdId IN (202602,202604) AND vpa_mdkodId IN (1315,3000)";
    Choose({"2026/02", "2026/04"}, {"1315", "3000"});
    EXPECT_EQ(Lines(), Value("SELECT COUNT(*)" + basic).ToInt());
    EXPECT_EQ(Total(), Value("SELECT SUM(vpaPen)" + basic).ToDouble());
    EXPECT_TRUE(IsVisible("CelaProf") && IsVisible("vpaPen") && !IsVisible("vpaPocet") && !IsVisible("subNazev"));

    const int all = Lines();
    const auto pick = [](const std::function<void(TfwGridView&)>& select) {
        return [select] {
            auto* const people = dynamic_cast<TfrmShdSelectGrid*>(QApplication::activeModalWidget());
            if (!people) return false;
            select(people->View());
            return Press("btnOk");
        };
    };
    Choose({"2026/02", "2026/04"}, {"1315", "3000"}, "rbtnNovyVyber", pick([](TfwGridView& view) { view.Controller.GoToFirst(); }));
    const int ofOne = Lines();
    EXPECT_TRUE(ofOne > 0 && ofOne < all);
    Choose({"2026/02"}, {"1315", "3000"}, "rbtnVybrane");
    EXPECT_LT(Lines(), ofOne) << "the same one, in a month less";
    Choose({"2026/02", "2026/04"}, {"1315", "3000"}, "rbtnNovyVyber", pick([](TfwGridView& view) { view.DataController.SelectAll(); }));
    EXPECT_EQ(Lines(), all);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM (" + PayItemsSQL({"202602", "3000", "0"}).section(" ORDER BY", 0, 0) + ") t"), 0) << "nobody";

    Choose({"2026/04"}, {"7310", "7903"});
    EXPECT_TRUE(IsVisible("AdresaUcet") && IsVisible("subNazev"));
    Choose({"2026/04"}, {"9600"});
    EXPECT_TRUE(IsVisible("vpaPocet") && !IsVisible("vpaPen") && !IsVisible("AdresaUcet"));
    Choose({"2026/04"}, {"1315", "9600"});
    EXPECT_TRUE(IsVisible("vpaPocet") && IsVisible("vpaPen") && IsVisible("vpaPenRuc"));
}

// Somebody who is at another cost centre today takes his past with him.
TEST_F(PayItems, FollowTodaysCostCentre)
{
    SeeOnlyCentre("200");
    const auto count = [](const QString& sql) { return Value("SELECT COUNT(*) FROM (" + sql.section(" ORDER BY", 0, 0) + ") t").ToInt(); };
    const PayItemChoice items{"202604,202602", "3000", {}};
    const qint64 lines = count(PayItemsSQL(items)), people = count(EmploymentsWithItemsSQL(items));
    EXPECT_EQ(lines,
        Value("SELECT COUNT(*) FROM vpaVyplPaska INNER JOIN kdaPracPom ON vpa_kdaId=kdaId INNER JOIN cisStred ON hsId=kdaHs_hsId "
              "WHERE hsCislo='200' AND vpa_obdId IN (202602,202604) AND vpa_mdkodId=3000"));
    GetDB().Run("UPDATE kdaPracPom SET kdaHs_hsId=(SELECT hsId FROM cisStred WHERE hsCislo='100') WHERE kdaId=(SELECT MIN(vpa_kdaId) FROM "
                "vpaVyplPaska INNER JOIN kdaPracPom ON vpa_kdaId=kdaId INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='200' AND "
                "vpa_obdId=202604 AND vpa_mdkodId=3000)");
    EXPECT_LT(count(PayItemsSQL(items)), lines);
    EXPECT_EQ(count(EmploymentsWithItemsSQL(items)), people - 1);
}
