// What earlier months have paid: the overview of payslips with its details, and one employment's history.
#include "controls/lists.h"
#include "forms/select_grid.h"
#include "monthly_test.h"
#include "payroll/monthly/employment_month.h"
#include "payroll/monthly/results_overview.h"
#include "payroll/registers/month_results.h"
#include "payroll/screens/wage_history.h"
#include <QAbstractButton>
#include <list_below.h>

struct ResultsTest : MonthlyTest {
    template <typename Form> Form& Screen() const { return *DescendantsOf<Form>(*main).at(0); }
    TfwGridView& Months() const { return ViewOf(*main, "grdMaster"); }
    // Answers the window of parameters, and on demand the one with the people after it.
    void Choose(const std::function<void()>& parameters, const std::function<void(TfwGridDataController&)>& people = {}) const
    {
        std::vector<std::function<bool()>> steps = {[&] {
            if (!Shown("frmVpaVyberPar") || !IsInDialog()) return false;
            parameters();
            return Press("btnOk");
        }};
        if (people)
            steps.push_back([&] {
                auto* const dialog = Shown<TfrmShdSelectGrid>("frmHromVybOsob");
                if (!dialog) return false;
                people(dialog->View().DataController);
                return Press("btnOk");
            });
        {
            const Steps user(steps);
            Press("btnVyberPar");
        }
        Work();
    }
};

TEST_F(ResultsTest, PayslipsOfChosenMonthsAreListedWithTheirInputs)
{
    OpenByAction("actUVP");
    ASSERT_TRUE(main->findChild<TfwGrid*>("grdMaster"));
    EXPECT_EQ(Months().DataController.RecordCount(), 0);
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "btnVyberPar");
    Choose([&] { Keys({Qt::Key_Space}); }); // the last month
    const auto count = [&] { return Months().DataController.RecordCount(); };
    const int all = int(Value("SELECT COUNT(DISTINCT vpa_kdaId) FROM vpaVyplPaska WHERE vpa_mdkodId<9000 AND vpa_obdId=202604").ToInt());
    EXPECT_EQ(count(), all);
    EXPECT_EQ(TextsOf(Months(), "kda_obdId").at(0), "2026/04");

    main->findChild<TfwGrid*>("grdMaster")->setFocus();
    Type("Volf", Qt::Key_Shift); // he is found
    EXPECT_TRUE(Screen<TfrmUVP>().GetFieldValue("kdoInternalName").ToText().startsWith("Volf"));

    // Down the list, the details follow
    const int key = int(Value("SELECT MIN(mda_kdaId) FROM zmdaMesData WHERE mda_obdId=202604 AND mda_mdkodId=1200").ToInt());
    ASSERT_TRUE(Screen<TfrmUVP>().GetDataSet()->Locate("kdaId", {key}));
    Work();
    ClickPage("Vstupní data");
    const QString ofMonth = " WHERE mda_obdId=202604 AND mda_kdaId=" + QString::number(key);
    EXPECT_EQ(TextsOf(ViewOf(*main, "grdMDA"), "mda_mdkodId"), Rows("SELECT mda_mdkodId FROM zmdaMesData" + ofMonth + " ORDER BY 1"));
    EXPECT_TRUE(TextsOf(ViewOf(*main, "grdVPA"), "mdkodKod").contains("1200"));
    EXPECT_FALSE(Screen<TfrmUVPDetail>().ToolBar().GetNewAction().GetEnabled());

    // Two of them, then the same two in two months; everybody picked is everybody, nobody is nobody
    const auto pick = [&](const std::function<void(TfwGridDataController&)>& people) { Choose([] { Press("rbtnNovyVyber"); }, people); };
    pick([](TfwGridDataController& people) {
        people.ClearSelection();
        for (const int row : {0, 1}) people.MarkRow(row);
    });
    EXPECT_EQ(count(), 2);
    Choose([] { Shown<TfwCheckListBox>("clbObdobi")->SetChecked(1, true); });
    EXPECT_EQ(count(), 4);
    pick([](TfwGridDataController& people) { people.SelectAll(); });
    EXPECT_EQ(count(),
        Value("SELECT COUNT(DISTINCT vpa_kdaId*1000000+vpa_obdId) FROM vpaVyplPaska WHERE vpa_mdkodId<9000 AND vpa_obdId>202602").ToInt());
    pick([](TfwGridDataController& people) { people.ClearSelection(); });
    EXPECT_EQ(count(), 0);
}

TEST_F(ResultsTest, ANameBehindManyMonthsIsSoughtByTheDatabase)
{
    QStringList periods;
    GetDB().Run("SELECT * INTO #people FROM zkdOsoba WHERE kdo_obdId=202604 SELECT * INTO #jobs FROM zkdaPracPom WHERE kda_obdId=202604");
    for (int month = 0; month < 24; ++month) {
        periods.append(QString::number(202401 + month / 12 * 100 + month % 12));
        GetDB().Run(
            "UPDATE #people SET kdo_obdId=@period INSERT INTO zkdOsoba SELECT * FROM #people"
            " UPDATE #jobs SET kda_obdId=@period INSERT INTO zkdaPracPom SELECT * FROM #jobs"
            " INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) SELECT @period,kdaId,kda_kdoId,7900,1 FROM #jobs",
            {{"period", periods.back().toInt()}});
    }
    OpenByAction("actUVP");
    IfwDEO& months = *GetDEOIntf(Months().DataController.GetDataSet(), true);
    months.SetMacro("OBDOBI", periods.join(','));
    months.Reopen(false);
    const int first = months.RecordCount();
    kit::answer("Ano", [&] {
        Months().DataController.SearchByText(Months().GetColumnByFieldName("kdoInternalName")->Data(), "Žižk");
        Work();
    });
    EXPECT_GT(first, months.RecordCount());
    EXPECT_EQ(months.RecordCount(), periods.size());
    EXPECT_TRUE(months.FieldByName("kdoInternalName").AsString().startsWith("Žižkář"));
}

TEST_F(ResultsTest, TheHistoryKeepsItsColumns)
{
    StoreBelow("frmPracPomerMesData");
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    ASSERT_TRUE(OpenBelow<TfrmPracPomerMesData>("kdaId", 1002));
    const auto look = [&](const std::function<void(TfwGridView&)>& at) {
        const Steps user({[&] {
            auto* const window = Shown("frmUVPHistorie");
            if (!window || !IsInDialog()) return false;
            at(ViewOf(*window, "grdHistorie"));
            return Press("btnZavrit");
        }});
        Press("btnUVPHistorie");
    };
    ShowUVPHistorie(0); // would wait for an answer

    GetDB().Run("UPDATE vkdMzdList SET vkdPlat=0,vkdTarif=210 WHERE vkd_kdaId=1002 AND vkd_obdId=202602");
    look([&](TfwGridView& months) {
        EXPECT_EQ(TextsOf(months, "vkd_obdId"), QStringList({"2026/04", "2026/03", "2026/02", "2026/01"}));
        EXPECT_EQ(TextsOf(months, "vkdTarif"), QStringList({"", "", "210,00", ""}));
        EXPECT_EQ(TextsOf(months, "vkdPlat").at(2), "");
        const auto sum = [](const char* codes) {
            return Value(
                QStringLiteral("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_kdaId=1002 AND vpa_obdId=202603 AND vpa_mdkodId ") + codes);
        };
        const auto shown = [&](const char* field) {
            return months.DataController.Value(1, months.GetColumnByFieldName(field)->Data()).ToDouble();
        };
        EXPECT_EQ(shown("KVyplate"), sum("BETWEEN 7900 AND 7979").ToDouble());
        EXPECT_EQ(shown("SocPoj"), sum("BETWEEN 7000 AND 7009").ToDouble());

        auto& columns = *Shown<TfwCheckListBox>("clbSloupce");
        EXPECT_EQ(columns.item(0)->text(), "Osobní tarif");
        columns.setFocus();
        columns.setCurrentRow(0);
        Keys({Qt::Key_Space});
        EXPECT_FALSE(months.GetColumnByFieldName("vkdTarif")->Visible());
        months.GetColumnByFieldName("KVyplate")->SetIndex(1);
        months.GetColumnByFieldName("KVyplate")->Width = 133;
    });
    look([&](TfwGridView& months) {
        const std::vector<TfwGridColumn*> columns = months.VisibleItems();
        EXPECT_EQ(columns.at(1)->FieldName(), "KVyplate");
        EXPECT_EQ(columns[1]->Width(), 133);
        EXPECT_EQ(columns.at(2)->FieldName(), "vkdPlat");
        EXPECT_FALSE(Shown<TfwCheckListBox>("clbSloupce")->Checked(0));
    });
}

TEST_F(ResultsTest, WhoSeesOneCostCentreSeesOnlyThePayOfItsPeople)
{
    SeeOnlyCentre("200");
    const auto seen = [](QString sql) {
        return Rows(sql.replace("#OBDOBI#", "202604").remove("#VYBER_KDAID#").replace("#KDAID#", "1002"));
    };
    const int people = int(Value("SELECT COUNT(*) FROM kdaPracPom INNER JOIN cisStred ON hsId=kdaHs_hsId AND hsCislo='200' WHERE kdaId IN "
                                 "(SELECT vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId=202604)")
                               .ToInt());
    EXPECT_GT(people, 0);
    EXPECT_EQ(seen(PaidMonthsSQL()).size(), people);
    EXPECT_EQ(seen(PaidEmploymentsSQL()).size(), people);
    EXPECT_EQ(seen(WageHistorySQL()).size(), 0);
}

TEST_F(ResultsTest, WhateverTheMonthsAreFilteredByAllOfThemAreFound)
{
    const QString periods = "202603,202604";
    const QString all = PaidMonthsSQL().replace("#OBDOBI#", periods).remove("#VYBER_KDAID#").section("ORDER BY", 0, 0);
    TfwDataSet list(PaidMonthsSQL(), {.keyField = "PaidMonth", .editable = false});
    IfwDEO& months = list.GetDataSet();
    IfwSQL& sql = months.GetSQLIntf();
    ChoosePaidMonths(months, periods);
    list.Refresh();
    for (int i = 0; i < months.FieldCount(); ++i) {
        const QString name = months.GetField(i).Name();
        ASSERT_TRUE(sql.AddFilterItem(FilterKind::Equal, months.GetField(i), name));
        list.Refresh();
        EXPECT_GT(months.RecordCount(), 0) << qPrintable(name);
        EXPECT_EQ(months.RecordCount(), Value("SELECT COUNT(*) FROM (" + all + ") InterParse WHERE " + sql.GetCondition()).ToInt())
            << qPrintable(name);
        sql.ClearFilterItems();
        list.Refresh();
    }
}

TEST_F(ResultsTest, NothingOpensBeforeTheFirstPayroll)
{
    OpenMainWindow();
    GetDB().Run("UPDATE cisObdobi SET obdStav=0");
    EXPECT_TRUE(kit::answer("OK", [&] { main->RunAction("actUVP"); }).contains("Nebylo zpracováno žádné období"));
    EXPECT_EQ(GetActiveMDIForm(), nullptr);
}
