// How quick a grid is on 100,000 rows of 8 columns, painting included.
#include "controls/grid.h"
#include "controls/look.h"
#include <QApplication>
#include <QElapsedTimer>
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <malloc.h>

namespace {
constexpr int kRows = 100'000, kColumns = 8, kRounds = 9;
const char* const kNames[] = {"Novák", "Dvořák", "Černý", "Procházka", "Kučera", "Veselý", "Horák", "Němec", "Pokorný", "Marek", "Řezníček",
    "Šťastný", "Chalupa", "Žák"};
const char* const kPlaces[] = {
    "Praha", "Brno", "Ostrava", "Plzeň", "Liberec", "Olomouc", "České Budějovice", "Hradec Králové", "Ústí nad Labem", "Žďár nad Sázavou"};

// Blocks in use within the heap plus those mapped on their own. Large blocks, such as those of
// long columns, tend to be of the second kind and would be missed without hblkhd.
size_t UsedMemory() { return mallinfo2().uordblks + mallinfo2().hblkhd; }

void Fill(MemTable& table)
{
    table.Define({{"cislo", FieldType::Integer}, {"prijmeni", FieldType::String, 30}, {"jmeno", FieldType::String, 60},
        {"misto", FieldType::String, 40}, {"nastup", FieldType::Date}, {"mzda", FieldType::Currency}, {"hodiny", FieldType::Float},
        {"aktivni", FieldType::Boolean}});
    // A fixed seed gives the same table in every run, so times can be compared.
    quint32 seed = 1;
    // The product wraps around at 32 bits, as unsigned numbers may. Dividing by 256 drops the
    // lowest bits, which repeat soonest in such a generator.
    const auto random = [&](quint32 below) { return (seed = seed * 1664525 + 1013904223) / 256 % below; };
    // The row number at the end makes each jmeno different, while prijmeni has 14 values and misto
    // 10. Sorting by a unique and by a repeated text are thus two different tasks.
    for (int i = 0; i < kRows; ++i)
        table.AppendRow({i + 1, kNames[random(std::size(kNames))],
            QString("%1 %2 %3").arg(kNames[random(std::size(kNames))]).arg(random(1'000'000'000), 0, 36).arg(i),
            kPlaces[random(std::size(kPlaces))], DateTime(36526.0 + random(9000)), 18000.0 + random(60000), random(200) / 4.0,
            random(2) == 1});
}
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    SetUpLook(app);
    // Taken before the table is filled, so the memory printed at the end covers the data as well
    // as the grid.
    const size_t before = UsedMemory();
    MemTable table;
    Fill(table);
    DataSource source;
    source.SetDataSet(&table);
    TfwGrid grid;
    grid.resize(1200, 800);
    TfwGridView& view = grid.AddView("TfwGridDBTableView");
    TfwGridDataController& data = view.DataController;
    data.SetDataSource(&source);
    // The columns are made while the table is open, and it is closed again before the window is
    // shown, so that nothing has to be painted from it yet.
    table.Open();
    view.DataController.CreateAllItems();
    view.OptionsView.Footer = true;
    data.SetSummary(view.GetColumnByFieldName("mzda")->Data(), SummaryKind::Sum, false);
    table.Close();
    grid.show();
    const auto paint = [] { QApplication::processEvents(); }; // into the window's own picture, as on a real screen
    // The median of several rounds, each from the same start, in milliseconds.
    const auto measure = [&](const char* what, double aim, int rounds, const std::function<void()>& prepare,
                             const std::function<void()>& action) {
        // The name is matched by a part of it, with the case of letters. A skipped measure doesn't
        // run its preparation either.
        if (argc > 1 && !std::strstr(what, argv[1])) return; // bench_grid "page": that one alone
        std::vector<double> times;
        for (int round = 0; round < rounds; ++round) {
            prepare();
            // The preparation is painted before the clock starts, otherwise its paint would be
            // counted with the action.
            paint();
            QElapsedTimer timer;
            timer.start();
            action();
            paint();
            times.push_back(double(timer.nsecsElapsed()) / 1e6);
        }
        std::ranges::sort(times);
        std::printf("%-34s %8.2f ms   aim %5.0f\n", what, times[times.size() / 2], aim);
    };
    const auto column = [&](const char* name) -> TfwGridColumn& { return *view.GetColumnByFieldName(name); };
    // Gives each round the same start: no groups, no order, all rows and the first one focused.
    const auto plain = [&] {
        data.ClearGrouping();
        data.ClearSorting();
        data.SetFilter({});
        data.GoToRow(0);
    };

    measure(
        "open", 25, 5, [&] { table.Close(); }, [&] { table.Open(); });
    // Needed when "open" was skipped by its name, as the table would still be closed for the
    // measures below.
    table.Open();
    // One round, since a second one would no longer be the first sort.
    measure("first sort, all texts different", 400, 1, plain, [&] { column("jmeno").SetSortOrder(SortOrder::Ascending); });
    measure("sort by a repeated text", 25, 1, plain, [&] { column("prijmeni").SetSortOrder(SortOrder::Ascending); });
    measure("sort by money", 25, 1, plain, [&] { column("mzda").SetSortOrder(SortOrder::Ascending); });
    measure("sort again", 25, kRounds, plain, [&] { column("jmeno").SetSortOrder(SortOrder::Descending); });
    measure("group", 25, kRounds, plain, [&] { column("misto").SetGroupIndex(0); });
    // Works on the groups by misto, which the last round of "group" leaves behind. The preparation
    // collapses them, as expanding what is expanded would measure nothing.
    measure(
        "expand all", 25, kRounds, [&] { data.ExpandAll(false); }, [&] { data.ExpandAll(true); });
    measure(
        "collapse all", 25, kRounds, [&] { data.ExpandAll(true); }, [&] { data.ExpandAll(false); });
    measure("filter", 25, kRounds, plain, [&] { data.SetFilter({{&column("misto").Data(), GridCondition::Op::Equal, "Brno"}}); });
    measure(
        "select all", 25, kRounds, [&] { plain(), view.OptionsSelection.MultiSelect = true, data.ClearSelection(); },
        [&] { view.Controller.SelectAll(); });
    // There is nothing to prepare: each round goes on a page below the row where the last one
    // ended, so the 999 rounds cover different parts of the table.
    measure(
        "one page down", 3, 999, [] {}, [&] { data.GoToRow(data.FocusedRow() + grid.Site()->PageRows()); });
    // Divided by 800,000 cells, so 80 million bytes would be just the aim of 100.
    const double used = double(UsedMemory() - before) / kRows / kColumns;
    std::printf("%-34s %8.1f bytes a cell   aim 100\n", "memory", used);
    return 0;
}
