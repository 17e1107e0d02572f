// What the popup menus over lists do to their rows and sums.
#include "forms/viewer_moves.h"
#include "viewer_test.h"
#include <QApplication>
#include <QLineEdit>
#include <QMenu>
#include <QWidgetAction>

namespace {

// The menu over a column of the current row, opened by its key.
QMenu* OpenMenu(TfwGridView& view, const QString& column)
{
    TfwGridColumn* const item = view.GetColumnByFieldName(column);
    // The record is the first one by number; the tests set the current row beforehand.
    TfwGridSite::PopupMenu(*view.Site(), {.area = TfwGridSite::Hit::Area::Cell, .item = item, .record = 0}, {}, true);
    // Null when no menu came up, which Choose turns into a failure.
    return dynamic_cast<QMenu*>(QApplication::activePopupWidget());
}

// Goes through submenus depth first and returns the first entry with exactly this text, or null.
// Hidden entries are found too, so callers have to look at their state.
QAction* FindEntry(const QMenu& menu, const QString& text)
{
    for (QAction* entry : menu.actions()) {
        if (entry->text() == text) return entry;
        if (QAction* const below = entry->menu() ? FindEntry(*entry->menu(), text) : nullptr) return below;
    }
    return nullptr;
}

// An entry that takes a text gets it typed.
void Choose(TfwGridView& view, const QString& column, const QString& text, const QString& typed = {})
{
    QMenu* const menu = OpenMenu(view, column);
    ASSERT_TRUE(menu);
    QAction* const entry = FindEntry(*menu, text);
    ASSERT_TRUE(entry && entry->isEnabled()) << text.toStdString();
    // An entry with a field of its own takes effect on Return in its editor. A plain entry is
    // triggered directly after the menu is closed, so no popup is left open while it works.
    if (auto* const field = dynamic_cast<QWidgetAction*>(entry)) {
        auto* const edit = field->defaultWidget()->findChild<QLineEdit*>();
        kit::type(edit, typed);
        kit::key(edit, Qt::Key_Return);
    } else {
        menu->close();
        entry->trigger();
    }
    FormsTest::Settle();
}

// Expects the id in the first column and gives the ids in the order of the rows, such as "1 2 4".
QString Shown(const DataSet& data)
{
    QStringList ids;
    for (int row = 0; row < data.RecordCount(); ++row) ids.append(data.ValueAt(row, 0).ToText());
    return ids.join(' ');
}

}

TEST_F(FormsTest, RowsOfMemoryTablesAreFilteredByColumn)
{
    OpenMainWindow();
    MemTable table;
    table.Define({{"id", FieldType::Integer}, {"text", FieldType::String, 20}, {"amount", FieldType::Float}, {"flag", FieldType::Boolean},
        {"day", FieldType::Date}});
    const Variant none, first = QDate(2026, 5, 1), second = QDate(2026, 5, 12);
    // The rows differ in what filters may trip over: upper and lower case, a quote, a percent
    // sign, a fraction, and a null in each of text, amount, flag and day.
    const std::vector<std::vector<Variant>> rows = {{1, "Novák", 1.5, true, first}, {2, "o'Neil", none, false, second},
        {3, none, 1000.25, none, none}, {4, "novotný", 1.5, true, first}, {5, "50%", 2, none, second}};
    for (const auto& row : rows) table.AppendRow(row);
    table.Open();
    DataSource source;
    source.SetDataSet(&table);
    TfwGrid grid;
    TfwGridView& view = grid.AddView("TfwGridDBTableView", "grdRows");
    view.DataController.SetDataSource(&source);
    view.DataController.CreateAllItems();
    grid.show();
    // This filter hides row 5 throughout. Filters from the menu must add to it, and clearing them
    // must not bring row 5 back.
    table.OnFilterRecord = [](const DataSet& row) { return row.Value("id") != 5; }; // the screen's own
    table.SetFiltered(true);
    // Nulls are what most needs care here. Leaving out the text of row 2 keeps row 3, whose text
    // is null, and leaving out 1.5 keeps the null amount of row 2. A null flag goes with false, so
    // both flag filters treat rows 2 and 3 alike. An empty typed text means null. Typed patterns
    // ignore case, numbers take a decimal comma, and 12.* finds a day by its written form.
    const struct {
        // Counted from 0 among the four visible rows, while SetRecNo counts from 1.
        int row;
        const char *column, *entry, *typed, *shown;
    } cases[] = {{0, "text", "Filtrovat podle buňky", "", "1"}, {2, "text", "Filtrovat podle buňky", "", "3"},
        {2, "text", "Filtr mimo buňku", "", "1 2 4"}, {1, "text", "Filtr mimo buňku", "", "1 3 4"},
        {0, "amount", "Filtr mimo buňku", "", "2 3"}, {0, "flag", "Filtrovat podle buňky", "", "1 4"},
        {0, "flag", "Filtr mimo buňku", "", "2 3"}, {2, "flag", "Filtrovat podle buňky", "", "2 3"},
        {2, "flag", "Filtr mimo buňku", "", "1 4"}, {0, "text", "Filtr pro:", "nov%", "1 4"}, {0, "text", "Filtr pro:", "O'NEIL", "2"},
        {0, "text", "Filtr pro:", "", "3"}, {0, "text", "Filtr mimo:", "", "1 2 4"}, {0, "text", "Filtr mimo:", "nov*", "1 2 3 4"},
        {0, "amount", "Filtr pro:", "1000,25", "3"}, {0, "day", "Filtr pro:", "1.5.2026", "1 4"}, {0, "day", "Filtr pro:", "12.*", "2"}};
    for (const auto& c : cases) {
        table.SetRecNo(c.row + 1);
        observer.messages.clear();
        Choose(view, c.column, c.entry, c.typed);
        EXPECT_EQ(Shown(table), c.shown) << c.column << c.entry << c.typed;
        // The comparison counts as 1 for nov* and as 0 otherwise: a pattern can't be left out, so
        // that case filters nothing and says so in one message.
        EXPECT_EQ(observer.messages.size(), QString(c.typed) == "nov*") << c.entry;
        // The next case picks its row by number, which is right only when all four rows are back.
        Choose(view, c.column, "Zrušit VŠECHNY kontextové filtry");
        EXPECT_EQ(Shown(table), "1 2 3 4");
    }
}

TEST_F(ViewerTest, SumsAreThoseOfAllRowsThatTheListWouldShow)
{
    // Four copies of t are crossed to get more rows than the first block holds. The new ids start
    // at 1211 and so don't clash with the old ones. The null amount checks that sums pass over it.
    GetDB().Run(
        "INSERT INTO t SELECT 100+A.id*1000+B.id*100+C.id*10+D.id,'x',1,1 FROM t A,t B,t C,t D UPDATE t SET amount=NULL WHERE id=2");
    // The OR stands without brackets on purpose: a condition added to the list must bracket this
    // one, or rows 1 to 3 would slip past it.
    const QString list = "id BETWEEN 1 AND 3 OR kind=1 AND id>0";
    StoreViewer({"/*INCLOAD*/SELECT id,name,amount,kind FROM t WHERE " + list + " ORDER BY id"});
    TfwViewer* const form = Open();
    TfwGridView& view = View(*form);
    view.OptionsView.Footer = true;
    TfwGridDBDataController& rows = view.DataController;
    const struct {
        const char* column;
        SummaryKind kind;
        const char* sql;
    } sums[] = {{"amount", SummaryKind::Sum, "SUM(amount)"}, {"id", SummaryKind::Average, "AVG(1.0*id)"},
        {"kind", SummaryKind::Max, "MAX(kind)"}, {"name", SummaryKind::Count, "COUNT(name)"}};
    // FindSummary is used without a check, so the column must have got its summary before this is
    // called.
    const auto sum = [&](const char* column) {
        return rows.FooterValue(*rows.FindSummary(view.GetColumnByFieldName(column)->Data(), false));
    };
    // Lets the database compute the same four values under a condition and compares them as texts
    // with the footer.
    const auto expect = [&](const QString& condition) {
        for (const auto& s : sums)
            EXPECT_EQ(sum(s.column).ToText(), Value("SELECT " + QString(s.sql) + " FROM t WHERE " + condition).ToText())
                << s.column << condition.toStdString();
    };
    for (const auto& s : sums) rows.SetSummary(view.GetColumnByFieldName(s.column)->Data(), s.kind, false);
    ASSERT_FALSE(form->RootLevel().Data().AllRowsLoaded());
    EXPECT_TRUE(sum("amount").IsNull()); // not that of the first rows

    Choose(view, "id", "Přepočítat souhrny");
    expect(list);
    form->RootLevel().FetchMore(false);
    expect(list); // they stay while more rows come
    // Rows count from 0. The list begins with ids 1, 2, 3 and 5, since 4 is of another kind, so
    // rows 1 to 3 are ids 2, 3 and 5.
    rows.SelectRow(1, TfwGridDataController::Select::Only);
    rows.SelectRow(3, TfwGridDataController::Select::Range);
    Choose(view, "id", "Přepočítat souhrny - vybrané");
    expect("id IN (2,3,5)");
    // The added rows are all named 'x' and drop out here, which leaves few enough to be loaded at
    // once.
    Choose(view, "name", "Filtr pro:", "name*");
    expect("name LIKE 'name%' AND (" + list + ")"); // all are there now

    // Without the table the recalculation fails. That must give one message and an empty footer
    // instead of the former sums.
    GetDB().Run("DROP TABLE t");
    observer.messages.clear();
    Choose(view, "id", "Přepočítat souhrny");
    EXPECT_EQ(observer.messages.size(), 1);
    EXPECT_TRUE(sum("amount").IsNull());
}

TEST_F(FormsTest, WhatWasTypedIsSettledBeforeRowsAreFiltered)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems& form = *Items();
    // Leaves record 3 in an unsaved edit, the state from which each part of this test starts.
    const auto type = [&] {
        form.LocateKey(3);
        form.Data().Edit();
        form.Data().SetValue("name", "rozepsané");
    };
    type();
    // The record can't be posted, so the filter must not be applied either: all nine rows stay and
    // the typed name with them.
    form.Data().BeforePostLast = [](DataSet&) { return false; };
    Choose(form.View(), "kind", "Filtrovat podle buňky");
    EXPECT_EQ(form.GetRecordCount(), kRows);
    EXPECT_EQ(form.GetFieldValue("name"), "rozepsané");
    EXPECT_TRUE(form.Data().IsEditing());

    form.Data().BeforePostLast = {};
    // Now the post succeeds. The name is in the database, and the filter keeps the rows of the
    // same kind as record 3.
    Choose(form.View(), "kind", "Filtrovat podle buňky");
    EXPECT_EQ(Value("SELECT name FROM t WHERE id=3"), "rozepsané");
    EXPECT_EQ(Shown(form.Data()), "1 3 5 7 9");

    type();
    // With Cancel as the answer the filter isn't cleared: its five rows and the open edit remain.
    observer.answer = DialogResult::Cancel;
    Choose(form.View(), "kind", "Zrušit VŠECHNY kontextové filtry");
    EXPECT_EQ(form.GetRecordCount(), 5);
    EXPECT_TRUE(form.Data().IsEditing());
}

// Writes down the call instead of changing data, and permits the change for one column, so that
// both the offer and the passed keys can be checked.
class TfrmMassUpdated : public TfrmBaseMassUpdateViewer {
public:
    using TfrmBaseMassUpdateViewer::TfrmBaseMassUpdateViewer;
    QString updated;
    bool CanMassUpdateField(const QString& field) override { return field == "kind"; }
    void MassUpdate(const QString& field, const QString& keys) override { updated = field + ':' + keys; }
};

TEST_F(ViewerTest, AColumnIsChangedInAllSelectedRows)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    // The stored name selects the viewer's class and must equal the name registered below. Were
    // another class opened, the cast to a reference would throw.
    GetDB().Run("UPDATE _Forms SET frmExtInfo='TfrmMassUpdated' WHERE frmName='frmList'");
    OpenMainWindow();
    GetForms()->RegisterEditForm<TfrmItemEdit>("frmItemEdit");
    GetForms()->RegisterViewerClass<TfrmMassUpdated>("TfrmMassUpdated");
    auto& list = dynamic_cast<TfrmMassUpdated&>(*Open());
    TfwGridView& view = View(list);
    view.DataController.SelectRow(1, TfwGridDataController::Select::Only);
    view.DataController.SelectRow(3, TfwGridDataController::Select::Range);
    QMenu* const menu = OpenMenu(view, "name");
    // For a column that can't be changed the entry is in the menu but hidden. Its caption carries
    // the number of selected rows.
    EXPECT_FALSE(FindEntry(*menu, "Hromadná změna (3)")->isVisible());
    menu->close();
    Choose(view, "kind", "Hromadná změna (3)");
    // Rows 1 to 3, counted from 0, have the ids 2, 3 and 4, which arrive as one text separated by
    // commas.
    EXPECT_EQ(list.updated, "kind:2,3,4");
}
