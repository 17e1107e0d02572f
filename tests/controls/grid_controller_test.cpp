// Rows without a window: sorting, groups, sums, filters, trees, focus and selection.
#include "controls/grid_controller.h"
#include "testkit.h"

namespace {
struct StaffRow {
    int number;
    const char* name;
    const char* place;
    Variant wage;
};
const StaffRow kStaff[] = {{1, "Chalupa", "Brno", 30000}, {2, "Čermák", "Praha", 41000.5}, {3, "Cibulka", "Brno", {}},
    {4, "Hora", "praha", 25000}, {5, "čermák", "Brno", 28000}, {6, "Ilčík", {}, 52000}};

// The rows above, in a table or kept by the controller itself.
struct Staff {
    explicit Staff(bool bound = true)
    {
        table.Define({{"number", FieldType::Integer}, {"name", FieldType::String, 30}, {"place", FieldType::String, 30},
            {"wage", FieldType::Float}});
        for (const StaffRow& row : kStaff) table.AppendRow({row.number, row.name, row.place ? Variant(row.place) : Variant(), row.wage});
        table.Open();
        source.SetDataSet(&table);
        if (bound)
            grid.SetDataSource(&source);
        else
            grid.SetRecordCount(int(std::size(kStaff)));
        int field = 0;
        for (GridDataColumn** column : {&number, &name, &place, &wage}) {
            *column = &grid.AddColumn(bound ? table.GetField(field).Name() : QString());
            for (int record = 0; !bound && record < table.RecordCount(); ++record)
                grid.SetValue(record, **column, table.ValueAt(record, field));
            ++field;
        }
    }
    // Group rows as "[value count", closing footers as "]", records by their number.
    QString Lines() const
    {
        QStringList lines;
        for (const GridLine& line : grid.Lines()) {
            const GridGroup* group = line.group < 0 ? nullptr : &grid.Groups()[size_t(line.group)];
            if (line.kind == GridLine::Kind::Group)
                lines.push_back(QString("[%1 %2").arg(grid.GroupValue(*group).ToText()).arg(group->count));
            else
                lines.push_back(line.kind == GridLine::Kind::GroupFooter ? QString("]") : grid.Value(line.record, *number).ToText());
        }
        return lines.join(' ');
    }
    MemTable table;
    DataSource source;
    TfwGridDataController grid;
    GridDataColumn *number, *name, *place, *wage;
};
}

TEST(GridController, SortsGroupsAndFilters)
{
    for (const bool bound : {true, false}) {
        Staff s(bound);
        EXPECT_EQ(s.Lines(), "1 2 3 4 5 6");
        s.grid.SetSortOrder(*s.name, SortOrder::Ascending); // c < č, h < ch < i, letter case ignored, equal ones keep their order
        EXPECT_EQ(s.Lines(), "3 2 5 4 1 6");
        s.grid.SetSortOrder(*s.name, SortOrder::Descending);
        EXPECT_EQ(s.Lines(), "6 1 4 2 5 3");
        s.grid.SetSortOrder(*s.wage, SortOrder::Ascending);
        s.grid.SetSortIndex(*s.wage, 0);
        EXPECT_EQ(s.Lines(), "3 4 5 1 2 6"); // nothing stands before everything
        s.grid.ClearSorting();

        s.grid.SetGroupFooters(GroupFooters::VisibleWhenExpanded);
        s.grid.SetGroupIndex(*s.place, 0);
        EXPECT_EQ(s.Lines(), "[ 1 [Brno 3 [Praha 2");
        s.grid.SetExpanded(1, true);
        s.grid.SetSortOrder(*s.name, SortOrder::Descending); // groups stay open while rows move
        EXPECT_EQ(s.Lines(), "[ 1 [Brno 3 1 5 3 ] [Praha 2");
        s.grid.ExpandAll(true);
        EXPECT_EQ(s.Lines(), "[ 1 6 ] [Brno 3 1 5 3 ] [Praha 2 4 2 ]");
        s.grid.SetGroupIndex(*s.wage, 1);
        s.grid.ExpandAll(false);
        EXPECT_EQ(s.grid.Groups().size(), 9u);
        EXPECT_EQ(s.Lines(), "[ 1 [Brno 3 [Praha 2");
        s.grid.ClearGrouping();
        s.grid.ClearSorting();

        using Op = GridCondition::Op;
        const struct {
            std::vector<GridCondition> filter;
            const char* left;
        } cases[] = {{{{s.place, Op::Equal, "PRAHA"}}, "2 4"}, {{{s.place, Op::NotEqual, "Brno"}}, "2 4 6"},
            {{{s.name, Op::Like, "č%"}}, "2 5"}, {{{s.name, Op::NotLike, "?i*"}}, "1 2 4 5 6"}, {{{s.wage, Op::Less, 30000}}, "4 5"},
            {{{s.wage, Op::GreaterOrEqual, 30000}, {s.place, Op::NotBlank, {}}}, "1 2"}, {{{s.wage, Op::Blank, {}}}, "3"}};
        for (const auto& c : cases) {
            s.grid.SetFilter(c.filter);
            EXPECT_EQ(s.Lines(), c.left);
        }
    }
}

TEST(GridController, Sums)
{
    Staff s;
    s.grid.SetGroupIndex(*s.place, 0);
    const struct {
        SummaryKind kind;
        bool ignoresNull;
        const char *total, *brno;
    } cases[] = {{SummaryKind::Sum, false, "176000,5", "58000"}, {SummaryKind::Min, false, "25000", "28000"},
        {SummaryKind::Max, false, "52000", "30000"}, {SummaryKind::Count, false, "6", "3"}, {SummaryKind::Count, true, "5", "2"},
        {SummaryKind::Average, true, "35200,1", "29000"}};
    for (const auto& c : cases) {
        s.grid.SummaryNullIgnore = c.ignoresNull;
        for (const bool ofGroups : {false, true}) s.grid.SetSummary(*s.wage, c.kind, ofGroups);
        EXPECT_EQ(s.grid.FooterValue(*s.grid.FindSummary(*s.wage, false)).ToText(), c.total);
        EXPECT_EQ(s.grid.GroupSummary(1, *s.grid.FindSummary(*s.wage, true)).ToText(), c.brno);
    }
    s.grid.SetSummary(*s.wage, SummaryKind::Sum, false);
    TfwGridTableSummaryItem& sum = *s.grid.FindSummary(*s.wage, false);
    s.table.First();
    s.table.Edit();
    s.table.SetValue("wage", 0);
    s.table.Post();
    EXPECT_EQ(s.grid.FooterValue(sum).ToDouble(), 146000.5);
    s.grid.SetFilter({{s.place, GridCondition::Op::Equal, "Brno"}});
    EXPECT_EQ(s.grid.FooterValue(sum).ToDouble(), 28000);
}

// Who types down a list goes on with the next person on his papers.
TEST(GridController, AChangedRowKeepsItsPlaceUntilTheListIsArrangedAnew)
{
    for (const bool grouped : {false, true}) {
        Staff s;
        const auto change = [&](int number, const char* field, const Variant& value) {
            ASSERT_TRUE(s.table.Locate("number", {number}) && s.table.Edit());
            s.table.SetValue(field, value);
            ASSERT_TRUE(s.table.Post());
        };
        s.grid.SetSortOrder(*s.wage, SortOrder::Ascending);
        if (grouped) s.grid.SetGroupIndex(*s.place, 0);
        s.grid.ExpandAll(true);
        s.grid.SetSummary(*s.wage, SummaryKind::Sum, true);
        QString rows = grouped ? "[ 1 6 [Brno 3 3 5 1 [Praha 2 4 2" : "3 4 5 1 2 6";
        EXPECT_EQ(s.Lines(), rows);
        s.table.SetUserFilter([](const DataSet& row) { return row.Value("place").ToText() != "Plzeň"; });
        change(3, "wage", 60000);
        change(1, "place", "Plzeň");
        EXPECT_EQ(s.Lines(), rows);
        if (grouped) {
            EXPECT_EQ(s.grid.GroupSummary(1, *s.grid.FindSummary(*s.wage, true)).ToDouble(), 118000);
        }

        s.table.Append(); // everything is sorted again
        s.table.SetValue("number", 7);
        s.table.SetValue("wage", 26000);
        s.table.Post();
        rows = grouped ? "[ 2 7 6 [Brno 3 3 5 1 [Praha 2 4 2" : "3 4 5 1 2 6 7";
        EXPECT_EQ(s.Lines(), rows);
        s.grid.KeepPlaces("number", [&] { // a screen that reads its list after each save
            s.table.SetUserFilter({});
            s.table.DisableControls();
            s.table.Close();
            s.table.Open();
            s.table.EnableControls();
        });
        EXPECT_EQ(s.Lines(), rows);
        s.grid.SetSortOrder(*s.wage, SortOrder::Descending);
        EXPECT_EQ(s.Lines(), grouped ? "[ 2 6 7 [Brno 2 3 5 [Plzeň 1 1 [Praha 2 2 4" : "3 6 2 1 5 7 4");
        s.table.SetUserFilter([](const DataSet& row) { return row.Value("place").ToText() != "Plzeň"; });
        EXPECT_EQ(s.Lines(), grouped ? "[ 2 6 7 [Brno 2 3 5 [Praha 2 2 4" : "3 6 2 5 7 4");
    }
}

TEST(GridController, RefusedMoveKeepsTheRecord)
{
    Staff s;
    s.grid.SetSortOrder(*s.name, SortOrder::Ascending);
    ASSERT_TRUE(s.grid.FocusRow(1));
    EXPECT_EQ(s.table.Value("number").ToInt(), 2);
    s.table.Edit();
    s.table.SetValue("wage", 1);
    s.table.BeforePost = [](DataSet&) { return false; };
    EXPECT_FALSE(s.grid.FocusRow(3));
    EXPECT_EQ(s.grid.FocusedRow(), 1);
    EXPECT_EQ(s.table.Value("wage").ToInt(), 1);
    s.table.BeforePost = {};
    s.grid.BeforeFocusChange = [] { return false; };
    EXPECT_FALSE(s.grid.FocusRow(3));
    EXPECT_FALSE(s.table.Next()) << "a toolbar must not get past the grid either";
    s.grid.BeforeFocusChange = {};
    EXPECT_TRUE(s.grid.FocusRow(3));
    EXPECT_EQ(s.table.Value("number").ToInt(), 4);
    EXPECT_EQ(s.table.ValueAt(1, 3).ToInt(), 1);
    s.table.First(); // the focus follows the data set
    EXPECT_EQ(s.grid.Value(s.grid.FocusedRecord(), *s.number).ToInt(), 1);
}

TEST(GridController, AClosedGroupHasTheFocusOfItsRecords)
{
    Staff s;
    s.grid.SetGroupIndex(*s.place, 0);
    s.table.First();
    QStringList told;
    s.grid.OnChange = [&](int changes) {
        if (changes & TfwGridDataController::Focus) told.append(QString::number(s.grid.FocusedRecord()));
    };
    EXPECT_TRUE(s.grid.MakeVisible(0));
    s.grid.SetExpanded(1, false);
    EXPECT_EQ(told.join(' '), "0 -1");
}

TEST(GridController, SelectionNamesRecords)
{
    Staff s;
    s.grid.MultiSelect = true;
    using Select = TfwGridDataController::Select;
    s.grid.SelectRow(4, Select::Only);
    s.grid.SelectRow(2, Select::Range);
    s.grid.SelectRow(0, Select::Toggle);
    const auto numbers = [&] {
        QStringList list;
        for (int record : s.grid.SelectedRecords()) list.push_back(s.grid.Value(record, *s.number).ToText());
        return list.join(' ');
    };
    EXPECT_EQ(numbers(), "1 3 4 5");
    s.grid.SetSortOrder(*s.number, SortOrder::Descending);
    EXPECT_EQ(numbers(), "5 4 3 1");
    for (const bool gridMode : {false, true}) {
        s.grid.GridMode = gridMode;
        s.grid.Refresh();
        QStringList visited;
        for (int i = 0; i < s.grid.SelectedCount(); ++i) {
            ASSERT_TRUE(s.grid.GotoSelectedRecord(i));
            visited.push_back(s.table.Value("number").ToText());
        }
        EXPECT_EQ(visited.join(' '), gridMode ? "1 3 4 5" : "5 4 3 1");
    }
    ASSERT_TRUE(s.grid.DeleteSelection());
    EXPECT_EQ(s.Lines(), "2 6");
    EXPECT_EQ(s.table.RecordCount(), 2);
}

TEST(GridController, SearchStartsAtTheFocusAndWraps)
{
    Staff s;
    s.grid.SetSortOrder(*s.name, SortOrder::Ascending);
    s.grid.FocusRow(0);
    const struct {
        const char* text;
        int found; // its number; 0: nothing, the focus stays
    } cases[] = {{"č", 2}, {"če", 2}, {"čx", 0}, {"CH", 1}, {"ci", 3}};
    for (const auto& c : cases) {
        const int before = s.grid.FocusedRow();
        EXPECT_EQ(s.grid.SearchByText(*s.name, c.text), c.found > 0) << c.text;
        if (c.found)
            EXPECT_EQ(s.table.Value("number").ToInt(), c.found) << c.text;
        else
            EXPECT_EQ(s.grid.FocusedRow(), before);
    }
    s.grid.SearchByText(*s.name, "č");
    s.grid.SearchNext(true);
    EXPECT_EQ(s.table.Value("number").ToInt(), 5);
    s.grid.SearchNext(true);
    EXPECT_EQ(s.table.Value("number").ToInt(), 2);
}

TEST(GridController, TreeWithALoopEnds)
{
    TfwGridDataController tree;
    const std::vector<int> parents = {-1, 0, 1, 4, 5, 3, 6, 0}; // 3, 4 and 5 stand in a circle, 6 is its own parent
    GridDataColumn& number = tree.AddColumn();
    tree.SetRecordCount(int(parents.size()));
    for (int i = 0; i < int(parents.size()); ++i) tree.SetValue(i, number, i);
    tree.ParentOf = [&](int record) { return parents[size_t(record)]; };
    tree.Refresh();
    EXPECT_EQ(tree.RowCount(), 3);
    for (int i = 0; i < int(parents.size()); ++i) tree.SetNodeExpanded(i, true);
    EXPECT_EQ(tree.RowCount(), int(parents.size()));
    tree.SetNodeExpanded(0, false);
    EXPECT_TRUE(tree.FocusRecord(2)) << "opens the nodes above it";
    EXPECT_EQ(tree.Lines()[2].level, 2);
    tree.BeforeExpand = [](int, bool) { return false; };
    EXPECT_FALSE(tree.SetNodeExpanded(0, false));
    tree.SetSortOrder(number, SortOrder::Descending);
    EXPECT_EQ(tree.ChildrenOf(0), (std::vector{7, 1}));
}
