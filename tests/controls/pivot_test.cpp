// Cross tables: sums over areas, intervals, totals, top values and dragged fields.
#include "controls/pivot_config.h"
#include "testkit.h"
#include <QApplication>
#include <QMouseEvent>
#include <QPdfWriter>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTimer>

namespace {
// Builds a small wage table wired to a pivot grid, and the tests change that pivot and compare it
// as text. Records run from the table through the data source into the pivot, which sums amounts
// by unit and month. Each test or case makes its own copy, so settings never leak between them.
// Headings and Cells read the computed result, while the field accessors give the tests something
// to change.
struct Wages {
    Wages()
    {
        // Column order matters beyond this struct: the dialog test picks Mesic and Druh by their
        // positions 1 and 2.
        table.Define({{"Stredisko", FieldType::String, 30}, {"Mesic", FieldType::Date}, {"Druh", FieldType::String, 20},
            {"Castka", FieldType::Float}});
        const auto add = [&](const char* unit, int month, const char* kind, const Variant& amount) {
            table.AppendRow({unit, QDate(2026, month, 5), kind, amount});
        };
        add("Dílna", 1, "Mzda", 100.0);
        add("Účtárna", 1, "Mzda", 200.0);
        add("Účtárna", 2, "Mzda", 250.0);
        add("Účtárna", 2, "Odměna", 50.0);
        add("Chov", 2, "Mzda", 30.0);
        // The only record for March, and its amount is null. It gives March a column where the sum
        // shows 0, while a cell with no record at all stays blank.
        add("Dílna", 3, "Odměna", Variant());
        table.Open();
        source.SetDataSet(&table);
        pivot.Data.SetDataSource(&source);
        // The accessors below dereference what FindField returns, so the fields have to be created
        // first.
        pivot.Data.CreateAllFields();
        unit().SetArea(PivotArea::Row);
        month().SetArea(PivotArea::Column);
        month().GroupInterval = PivotInterval::DateMonth;
        amount().SetArea(PivotArea::Data);
    }
    TfwPivotField& unit() { return *pivot.Data.FindField("Stredisko"); }
    TfwPivotField& month() { return *pivot.Data.FindField("Mesic"); }
    TfwPivotField& kind() { return *pivot.Data.FindField("Druh"); }
    TfwPivotField& amount() { return *pivot.Data.FindField("Castka"); }

    // Takes only the innermost heading level. With two row fields it lists the inner values alone,
    // so it can hold fewer texts than Cells has lines.
    static QString Headings(const TfwPivotData::Side& side)
    {
        QStringList texts;
        for (const auto& heading : side.headings.back()) texts.push_back(heading.text);
        return texts.join(',');
    }
    // Blank cells stay between the commas, so "100,,0,100" is January, an empty February, March
    // and the total. Decimals use a comma too, hence "166,67" in a single-column result is one
    // cell.
    QString Cells()
    {
        QStringList rows;
        for (int row = 0; row < int(pivot.Data.Rows().lines.size()); ++row) {
            QStringList cells;
            for (int column = 0; column < int(pivot.Data.Columns().lines.size()); ++column) cells.push_back(pivot.Data.Text(row, column));
            rows.push_back(cells.join(','));
        }
        return rows.join(" | ");
    }
    // Destroyed in reverse order: the pivot goes before the source it points to, and the source
    // before its table.
    MemTable table;
    DataSource source;
    TfwDBPivotGrid pivot;
};
}

TEST(Pivot, SumsOverTwoAreas)
{
    Wages w;
    EXPECT_EQ(w.Headings(w.pivot.Data.Rows()), "Dílna,Chov,Účtárna,Celkem"); // Ch stands behind H, so behind D
    EXPECT_EQ(w.Headings(w.pivot.Data.Columns()), "leden,únor,březen,Celkem");
    EXPECT_EQ(w.Cells(), "100,,0,100 | ,30,,30 | 200,300,,500 | 300,330,0,630");

    w.kind().SetArea(PivotArea::Row); // below the unit, with a total where there are several kinds
    EXPECT_EQ(w.Cells(), "100,,,100 | ,,0,0 | 100,,0,100 | ,30,,30 | 200,250,,450 | ,50,,50 | 200,300,,500 | 300,330,0,630");
    const int unit = w.pivot.Data.Rows().headings[0][3].node;
    w.pivot.Data.SetExpanded(true, unit, false);
    EXPECT_EQ(w.Cells(), "100,,,100 | ,,0,0 | 100,,0,100 | ,30,,30 | 200,300,,500 | 300,330,0,630");
    w.table.Resync(); // read again: it stays closed
    EXPECT_EQ(w.pivot.Data.Rows().lines.size(), 6u);
}

TEST(Pivot, FieldSettingsDecideWhatIsShown)
{
    struct Case {
        const char* what;
        std::function<void(Wages&)> change;
        const char* rows;
        const char* cells;
    };
    // Expected values follow from the six records. Counting includes the null, so Dílna has 2 and
    // the whole table 6. The variation needs both neighbours: Účtárna gives 300 - 200 = 100 in
    // February, but nothing in March, where it has no record. Hiding Odměna also removes March,
    // whose only record is of that kind.
    const Case cases[] = {
        {"count with nulls", [](Wages& w) { w.amount().SummaryType = PivotSummary::Count; }, "Dílna,Chov,Účtárna,Celkem",
            "1,,1,2 | ,1,,1 | 1,2,,3 | 2,3,1,6"},
        {"average without nulls",
            [](Wages& w) {
                w.amount().SummaryType = PivotSummary::Average;
                // The null leaves the divisor as well: the total is 630 / 5 = 126, where six
                // records would give 105.
                w.pivot.Data.OptionsData.SummaryNullIgnore = true;
                w.month().SetArea(PivotArea::Filter);
            },
            "Dílna,Chov,Účtárna,Celkem", "100 | 30 | 166,67 | 126"},
        {"deviation of a sample",
            [](Wages& w) {
                // Divides by n - 1, so a unit with a single amount has no deviation and stays
                // blank. Účtárna has 200, 250 and 50 around a mean of 166,67: the root of 21667 /
                // 2 is 104,08.
                w.amount().SummaryType = PivotSummary::StdDev;
                w.month().SetArea(PivotArea::Filter);
            },
            "Dílna,Chov,Účtárna,Celkem", " |  | 104,08 | 95,55"},
        {"sorted by sum, the best one and the rest",
            [](Wages& w) {
                w.unit().SortBySummaryField = "Castka";
                w.unit().SortOrder = SortOrder::Descending;
                // Only Účtárna with 500 is kept; Dílna and Chov merge into Ostatní with 100 + 30 =
                // 130.
                w.unit().TopValueCount = 1;
                w.unit().TopValueShowOthers = true;
            },
            "Účtárna,Ostatní,Celkem", "200,300,,500 | 100,30,0,130 | 300,330,0,630"},
        {"change against the month before", [](Wages& w) { w.amount().SummaryVariation = PivotVariation::Absolute; },
            "Dílna,Chov,Účtárna,Celkem", ",,, | ,,, | ,100,, | ,30,-330,"},
        {"hidden values", [](Wages& w) { w.kind().HiddenValues = QStringList{"Odměna"}; }, "Dílna,Chov,Účtárna,Celkem",
            "100,,100 | ,30,30 | 200,250,450 | 300,280,580"},
        {"custom totals",
            [](Wages& w) {
                w.month().SetArea(PivotArea::Filter);
                w.kind().SetArea(PivotArea::Row);
                w.unit().TotalsVisibility = PivotTotals::Custom;
                // Each custom total adds a line below the unit's kinds: the largest single amount,
                // 250, and the count of its three records in its own format.
                w.unit().CustomTotals = std::vector<PivotCustomTotal>{{PivotSummary::Max}, {PivotSummary::Count, "0 ks"}};
                w.unit().HiddenValues = QStringList{"Chov", "Dílna"};
            },
            "Mzda,Odměna", "450 | 50 | 250 | 3 ks"},
    };
    for (const Case& c : cases) {
        Wages w;
        c.change(w);
        EXPECT_EQ(w.Headings(w.pivot.Data.Rows()), c.rows) << c.what;
        EXPECT_EQ(w.Cells(), c.cells) << c.what;
    }
}

TEST(Pivot, IntervalsGroupValues)
{
    // A fixed day is passed in, so the ages don't depend on the clock.
    const QDate today(2026, 3, 10);
    struct Case {
        PivotInterval interval;
        int range;
        Variant value;
        const char* text;
    };
    // Weeks start on Monday, and 1 January 2027 still belongs to week 53 of the year before.
    // Numeric ranges round downwards: -1 falls into -1 000 to -1, not into the range around zero.
    const Case cases[] = {
        {PivotInterval::DateDayOfWeek, 1, QDate(2026, 3, 8), "neděle"},
        {PivotInterval::DateWeekOfMonth, 1, QDate(2026, 3, 2), "2. týden"}, // the first one has only a Sunday
        {PivotInterval::DateWeekOfYear, 1, QDate(2027, 1, 1), "53. týden"},
        {PivotInterval::DateQuarter, 1, QDate(2026, 10, 1), "4. čtvrtletí"},
        {PivotInterval::YearAge, 1, QDate(2000, 3, 11), "25"}, // the birthday is tomorrow
        {PivotInterval::YearAge, 10, QDate(2000, 3, 11), "20 – 29"},
        {PivotInterval::Alphabetical, 1, "chata", "CH"},
        {PivotInterval::Numeric, 1000, -1, "-1 000 – -1"},
    };
    for (const Case& c : cases) {
        const QString text = PivotGroupText(c.interval, c.range, PivotGroupValue(c.interval, c.range, c.value, today));
        // Non-breaking spaces become ordinary ones, so the expected texts can be typed plainly.
        EXPECT_EQ(QString(text).replace(QChar(0xA0), ' '), c.text);
    }
}

TEST(Pivot, FieldsAreDraggedAndLayoutsComeBack)
{
    Wages w;
    w.pivot.resize(700, 300);
    w.pivot.show();
    QApplication::processEvents();
    // Presses 8 pixels inside the field's corner and releases at the target, both in viewport
    // coordinates. The start is worked out before any event is sent.
    const auto drag = [&](TfwPivotField& field, const QPoint& to) {
        const QPoint from = w.pivot.FieldRect(field).topLeft() + QPoint(8, 8);
        for (const auto& [type, at] :
            {std::pair(QEvent::MouseButtonPress, from), std::pair(QEvent::MouseMove, to), std::pair(QEvent::MouseButtonRelease, to)}) {
            QMouseEvent event(type, at, w.pivot.viewport()->mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
            QApplication::sendEvent(w.pivot.viewport(), &event);
        }
    };
    drag(w.kind(), w.pivot.FieldRect(w.month()).topLeft() + QPoint(2, 5)); // before the month
    EXPECT_EQ(w.kind().Area(), PivotArea::Column);
    EXPECT_EQ(w.kind().AreaIndex(), 0);
    w.pivot.Data.SetGroups({{"Čas", true, {&w.month(), &w.kind()}}});
    EXPECT_EQ(w.month().AreaIndex(), 0); // the group's order holds

    const QStringList stored = {w.pivot.Data.Find("Groups")->Get().ToText(), w.month().Find("Area")->Get().ToText()};
    Wages other;
    // The lower-case name must find the same property as "Area" above.
    other.month().Find("area")->Set(stored[1]);
    other.pivot.Data.Find("Groups")->Set(stored[0]);
    // Nobody set this field's area here; it arrives with the restored group.
    EXPECT_EQ(other.kind().Area(), PivotArea::Column);
    EXPECT_EQ(other.Cells(), w.Cells());
    kit::picture(&w.pivot, "pivot");
}

TEST(Pivot, TheDialogWritesFieldsAndGroupsBack)
{
    Wages w;
    const QString longFormat = QString("0.00 ") + QString(40, 'x');
    // Execute blocks, so the change is queued beforehand and runs once the form's event loop
    // turns. A text that matches no button rejects the form, and the result tells which way it
    // closed.
    const auto run = [&](const char* button, const std::function<void(TfrmPivotConfigForm&)>& change) {
        TfrmPivotConfigForm form;
        form.SetPivotGrid(&w.pivot);
        QTimer::singleShot(0, &form, [&] {
            change(form);
            kit::picture(&form, "pivot_config");
            const auto buttons = form.findChildren<QPushButton*>();
            const auto close = std::ranges::find(buttons, QString(button), &QPushButton::text);
            close == buttons.end() ? form.reject() : (*close)->click();
        });
        return form.Execute();
    };
    const auto edit = [](TfrmPivotConfigForm& form) {
        form.Fields.Locate("Name", {"Castka"});
        form.Fields.Edit();
        form.Fields.SetValue("SummaryType", int(PivotSummary::Average));
        form.Fields.SetValue("DisplayFormat", QString("0.00 ") + QString(40, 'x')); // stays unposted: the button takes it along
        form.FieldGroups.Append();
        form.FieldGroups.SetValue("Caption", "Čas a druh");
        form.FieldGroups.SetValue("Area", int(PivotArea::Column));
        form.FieldGroups.Post();
        // Each row posted here belongs to the group posted just above, and their order gives the
        // order in the area.
        for (int field : {1, 2}) {
            form.GroupFields.Append();
            form.GroupFields.SetValue("Field", field);
            form.GroupFields.Post();
        }
    };
    // The same edits are first rejected, which must leave the grid's own fields as they were.
    EXPECT_FALSE(run("", edit));
    EXPECT_EQ(w.amount().SummaryType(), PivotSummary::Sum);
    EXPECT_TRUE(run("&Zavřít", edit));
    EXPECT_EQ(w.amount().SummaryType(), PivotSummary::Average);
    EXPECT_EQ(w.amount().DisplayFormat(), longFormat);
    ASSERT_EQ(w.pivot.Data.Groups().size(), 1u);
    EXPECT_EQ(w.kind().Area(), PivotArea::Column);
    EXPECT_EQ(w.kind().AreaIndex(), 1);
    EXPECT_TRUE(run("&Zavřít", [](TfrmPivotConfigForm& form) {
        form.FieldGroups.Delete();
        form.FieldGroups.Append();
        EXPECT_TRUE(form.GroupFields.IsEmpty()) << "the deleted one's";
        // Drops the group just begun, so closing the form writes back none.
        form.FieldGroups.Cancel();
    }));
    EXPECT_TRUE(w.pivot.Data.Groups().empty());
    EXPECT_EQ(w.kind().Area(), PivotArea::Column); // the fields stay where they are
    EXPECT_TRUE(run("&Zavřít", [](TfrmPivotConfigForm& form) {
        form.Fields.Locate("Name", {"Castka"});
        form.CustomTotals.Append();
        // Appending again keeps the first untouched row, and closing takes the second along, hence
        // two totals.
        form.CustomTotals.Append(); // a sum has nothing to be typed
    }));
    EXPECT_EQ(w.amount().CustomTotals().size(), 2u);
}

TEST(Pivot, PaperTakesAllRowsAndColumns)
{
    Wages w;
    for (int i = 0; i < 100; ++i) w.table.AppendRow({QString("Středisko %1").arg(i), QDate(2026, 1 + i % 12, 1), "Mzda", 1.0});
    w.table.Resync();
    for (int i = 0; i < w.pivot.Data.FieldCount(); ++i) w.pivot.Data.Fields(i).Width = 90;
    // Declared before the writer, so the file is closed before its folder is removed.
    QTemporaryDir folder;
    QPdfWriter paper(folder.filePath("pivot.pdf"));
    EXPECT_EQ(PrintPivot(w.pivot.Data, paper, "Mzdy"), 4); // 104 rows by 13 columns: two pages down, two across
}
