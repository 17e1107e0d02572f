// A command takes the rows that its user sees as chosen: in sorted lists, after a deletion, and when they were read again.
#include "controls/grid.h"
#include "exports/payment_orders.h"
#include "forms/edit_list.h"
#include "forms/screen_controls.h"
#include "forms/viewer.h"
#include "programs/packages.h"
#include <payroll_test.h>

// Checks that deleting and other commands act on the rows the user sees as chosen, not on those at
// the same place in the data. KeysOf turns the shown order or the selection into keys, which stay
// valid when rows are sorted, deleted or read again. The tests keep the expected keys in a list of
// their own and compare it with the screen after each step. Rows are counted from 0, so row 1 is
// the second one shown.
struct ChosenRowsTest : PayrollTest {
    ChosenRowsTest()
        : PayrollTest(PayrollParts())
    {
        RegisterOtherPackages();
        OpenMainWindow();
        SetObserver(&observer);
        main->show();
    }
    static TfwGridDataController& ListOf(const TfwMDIForm& form) { return GetGridView(form.GetMainGrid())->DataController; }
    // As shown, by their keys
    static QStringList KeysOf(TfwMDIForm& form, bool selected)
    {
        // The controller gives record numbers, which differ from places on the screen once the
        // list is sorted. They are used to read the data set, and only keys leave this method.
        const TfwGridDataController& list = ListOf(form);
        const DataSet& rows = *list.GetDataSet();
        const int key = rows.FieldByName(GetDEOIntf(form.GetDataSet(), true)->GetSQLIntf().GetKeyField()).Index();
        QStringList keys;
        for (const int record : selected ? list.SelectedRecords() : list.Order()) keys += rows.ValueAt(record, key).ToText();
        return keys;
    }
};

TEST_F(ChosenRowsTest, CommandsTakeWhatIsSeenAsChosen)
{
    // The deletions below take 1 + 2 rows, so these seven leave at least four, enough for the
    // focus to walk on to row 3.
    GetDB().Run("INSERT INTO kdZmenyPoj (kdzp_kdoId,kdzpCisloZP_subId,kdzpDatOd) SELECT TOP 7 kdoId,kdoCisloZP_subId,'2026-05-01' FROM "
                "kdOsoba ORDER BY kdoId DESC");
    BuildPaymentOrders({.period = 202604});
    const struct {
        const char *form, *sortedBy;
        bool several; // can be selected
    } cases[] = {{"frmPrikazy", "vhpCastka", false}, {"frmNemDavkyHrom", "mdnCisDok", false}, {"frmZmenyZdrPoj", "JmenoLook", true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.form);
        ASSERT_TRUE(GetForms()->OpenForm(c.form));
        Work();
        TfwMDIForm& form = *GetActiveMDIForm();
        TfwGridDataController& list = ListOf(form);
        GetGridView(form.GetMainGrid())->GetColumnByFieldName(c.sortedBy)->SetSortOrder(SortOrder::Descending);
        QStringList keys = KeysOf(form, false);
        // A list without multiple selection loses two rows, and two of four have to remain for row
        // 1 to exist.
        ASSERT_GE(keys.size(), 4);
        list.GoToRow(1);
        form.RefreshForm();
        // Refreshing reads the rows again; the selection has to find its record by key.
        EXPECT_EQ(KeysOf(form, true), keys.mid(1, 1));
        for (const int count : {1, 2}) {
            list.GoToRow(1);
            if (count == 2 && c.several) list.SelectRow(2, TfwGridDataController::Select::Range);
            const QStringList chosen = KeysOf(form, true);
            observer.messages.clear();
            form.DeleteRecord();
            Work();
            keys.removeIf([&](const QString& key) { return chosen.contains(key); });
            EXPECT_EQ(KeysOf(form, false), keys);
            // The row that moves up is chosen next: after B is deleted from A, B, C, D, it is C.
            EXPECT_EQ(KeysOf(form, true), keys.mid(1, 1));
            // The question with the number comes only for several rows: none for one, a single one
            // for two.
            EXPECT_EQ(observer.messages.filter("označené záznamy (2)?").size(), chosen.size() - 1);
        }
        if (c.several) { // a mark stays while the focus walks on
            list.GoToRow(1);
            list.MarkRow(1);
            list.FocusRow(3);
            form.DeleteRecord();
            EXPECT_EQ(KeysOf(form, false), keys.mid(0, 1) + keys.mid(2));
        }
        form.CloseForm();
    }
}

TEST_F(ChosenRowsTest, APageMeansItsOwnRecord)
{
    ASSERT_TRUE(GetForms()->OpenForm("frmOsobaViewer"));
    Work();
    auto& persons = dynamic_cast<TfwViewer&>(*GetActiveMDIForm());
    ListOf(persons).SelectAll();
    EXPECT_GT(persons.RootLevel().SelectedKeys().size(), 50u);
    persons.SwitchPage(1);
    // On the page of one record the selection of the whole list no longer counts, or a command
    // would reach persons who are not shown.
    EXPECT_EQ(persons.RootLevel().SelectedKeys(), std::vector<Variant>{persons.RootLevel().GetKeyValue()});
}

TEST_F(ChosenRowsTest, ViewersTakeTheMarkedRowAndNoneOfAClosedGroup)
{
    ASSERT_TRUE(GetForms()->OpenForm("frmOsobaViewer"));
    Work();
    auto& persons = dynamic_cast<TfwViewer&>(*GetActiveMDIForm());
    TfwGridDataController& list = ListOf(persons);
    list.GoToRow(3);
    list.MarkRow(3);
    list.FocusRow(5);
    const Variant marked = persons.RootLevel().SelectedKeys().at(0);
    EXPECT_NE(persons.RootLevel().GetKeyValue(), marked);
    // A command for one person first moves the viewer to the marked row, although the focus was
    // elsewhere.
    persons.ActionNotify("actOfOnePerson", {});
    EXPECT_EQ(persons.RootLevel().GetKeyValue(), marked);

    EXPECT_FALSE(persons.IsDataEmpty());
    // Grouping leaves the focus on a closed group, which stands for no record, so the viewer
    // counts as empty although the list has rows.
    GetGridView(persons.GetMainGrid())->GetColumnByFieldName("Status")->SetGroupIndex(0);
    EXPECT_TRUE(persons.IsDataEmpty());
}
