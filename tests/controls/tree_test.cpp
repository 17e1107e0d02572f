// Tree lists, and the editors that open a tree or a list of found records.
#include "controls/search_combo.h"
#include "controls/tree_list.h"
#include "controls/tree_popup_edit.h"
#include "controls/virtual_db_tree.h"
#include "editor_window.h"
#include <QApplication>
#include <QDropEvent>
#include <QMimeData>

namespace {
// Units of a company: a name and the unit above.
struct Units {
    // Rows enter the table in the order given, even when a child comes before its parent, and
    // record numbers follow that order: with {{3, 2}, {1, none}} record 0 holds Id 3. A null
    // Variant as the parent means that nobody is above. The name is made from the key, so Id 4 is
    // "Útvar 4".
    explicit Units(const std::vector<std::pair<int, Variant>>& parents)
    {
        table.Define({{"Id", FieldType::Integer}, {"ParentId", FieldType::Integer}, {"Nazev", FieldType::String, 40}});
        for (const auto& [id, parent] : parents) table.AppendRow({id, parent, QString("Útvar %1").arg(id)});
        table.Open();
        source.SetDataSet(&table);
    }
    MemTable table;
    DataSource source;
};

// "1 .2 ..3": what is shown, with a dot for each level; "+" where more can be opened.
QString Shown(const TfwCustomTreeList& tree, int column = 0)
{
    // Lines() holds just the lines that can be seen now, so whatever lies below a closed node is
    // missing from the text. A test that wants the whole tree has to expand it first.
    const TfwGridDataController& data = tree.View().DataController;
    QStringList rows;
    for (const GridLine& line : data.Lines())
        rows += QString(line.level, '.') + data.Value(line.record, tree.View().Items(column).Data()).ToText()
            + (line.hasChildren && !line.expanded ? "+" : "");
    return rows.join(' ');
}

// A tree without a data set: mzdy holds páska and listy, listy holds roční, and osoby stands
// beside mzdy. The column is a reference obtained from the tree while the members are initialised,
// so tree must stay declared before name.
struct FreeTree {
    FreeTree()
    {
        top = Add({}, "mzdy");
        Add(top, "páska");
        lists = Add(top, "listy");
        Add(lists, "roční");
        Add({}, "osoby");
        tree.resize(300, 200);
        tree.show();
        // The key presses in the tests act on the focused node, so mzdy gets the focus here.
        // Pending events are handled before the first key is sent.
        top.Focus();
        QApplication::processEvents();
    }
    // An empty parent puts the node at the top level. The returned node lets the caller hang
    // others below it, as the constructor does with top and lists.
    TfwTreeListNode Add(TfwTreeListNode parent, const char* text)
    {
        const TfwTreeListNode node = tree.Add(parent);
        node.SetValue(name, text);
        return node;
    }
    TfwTreeList tree;
    TfwGridColumn& name = tree.CreateColumn("Nazev");
    TfwTreeListNode top, lists;
};
}

// A record becomes a top node when its parent is null, equals the root value or is not in the
// table. With root 0, record 1 therefore stands beside 0 although a record 0 exists. In the last
// case 2 hangs on 3, 3 on 4 and 4 on 2; the loop is cut at 4, which goes to the top with the other
// two below it, and 1, its own parent, goes to the top as well.
TEST(TreeList, HangsRecordsBelowTheirParents)
{
    const Variant none;
    const struct {
        std::vector<std::pair<int, Variant>> parents;
        Variant root;
        const char* shown;
    } cases[] = {
        {{{3, 2}, {1, none}, {2, 1}, {4, 1}}, none, "1 .2 ..3 .4"}, // children may come before their parents
        {{{1, none}, {2, 99}, {3, 2}}, none, "1 2 .3"}, // nobody is 99
        {{{0, none}, {1, 0}, {2, 1}}, 0, "0 1 .2"},
        {{{1, 1}, {2, 3}, {3, 4}, {4, 2}, {5, 3}}, none, "1 4 .3 ..2 ..5"}, // loops are cut, nothing is lost
    };
    for (const auto& c : cases) {
        Units units(c.parents);
        TfwDBTreeList tree;
        tree.CreateColumn("Id");
        tree.Bind(&units.source, "Id", "ParentId", c.root);
        tree.ExpandAll(true);
        EXPECT_EQ(Shown(tree), c.shown);
    }
}

TEST(TreeList, FocusAndDataSetStayTogether)
{
    Units units({{1, Variant()}, {2, 1}, {3, 2}, {4, Variant()}});
    TfwDBTreeList tree;
    tree.CreateColumn("Id");
    tree.Bind(&units.source, "Id", "ParentId");
    int told = 0;
    tree.SetFocusedRecordHook([&](QObject* sender) { told += sender == &tree; });
    // Moving the data set to 3 has to open both 1 and 2, or the focused node would be out of
    // sight. The hook must still report a single change, not one for each node opened on the way.
    units.table.Locate("Id", {3}); // below closed ones
    EXPECT_EQ(Shown(tree), "1 .2 ..3 4");
    EXPECT_EQ(tree.FocusedNode().Level(), 2);
    EXPECT_EQ(told, 1);
    // Closing 1 hides the focused 3, so the focus climbs to 1 and takes the data set with it.
    ASSERT_TRUE(tree.TopNodes().front().SetExpanded(false));
    EXPECT_EQ(units.table.Value("Id"), Variant(1)) << "what is edited now must be what is seen";

    // NodeOf takes a record number, not a key: record 1 holds Id 2 and record 3 holds Id 4.
    // Hanging 1 below its own child would make a loop, so that move is refused. The second one
    // writes 4 into ParentId of record 1, and 3 travels along without being named.
    const TfwTreeListNode second = tree.NodeOf(1), first = second.Parent();
    EXPECT_FALSE(tree.MoveNode(first, second)) << "below itself";
    ASSERT_TRUE(tree.MoveNode(second, tree.NodeOf(3)));
    EXPECT_EQ(units.table.ValueAt(1, 1), Variant(4));
    EXPECT_EQ(Shown(tree), "1 4 .2 ..3");

    tree.View().OptionsData.Deleting = true;
    // Since 3 hangs below the focused 2, the question has to mention subordinate records, and one
    // "Ano" removes both.
    const QString question = kit::answer("Ano", [&] { tree.DeleteRecords(); }); // the focus is on 2
    EXPECT_TRUE(question.contains("podřízené")) << question.toStdString();
    EXPECT_EQ(Shown(tree), "1 4");
}

TEST(TreeList, ExpandsAsHandlersAllow)
{
    FreeTree t;
    QString told;
    bool allows = false;
    // The handler reads allows by reference, so the test can change its mind without setting the
    // handler again. The refused first key must leave no trace in told: the text compared below
    // starts with the second one, where OnExpanded runs before the hook.
    t.tree.OnExpanding = [&](TfwTreeListNode) { return allows; };
    t.tree.OnExpanded = [&](TfwTreeListNode) { told += "expanded "; };
    t.tree.SetExpandedHook([&](QObject*) { told += "hook "; });
    t.tree.SetCollapsedHook([&](QObject*) { told += "collapsed "; });
    kit::key(&t.tree, Qt::Key_Plus);
    EXPECT_EQ(Shown(t.tree), "mzdy+ osoby");
    allows = true;
    kit::key(&t.tree, Qt::Key_Plus);
    EXPECT_EQ(Shown(t.tree), "mzdy .páska .listy+ osoby");
    kit::key(&t.tree, Qt::Key_Minus);
    EXPECT_EQ(told, "expanded hook collapsed ");

    TfwTreeListNode asked;
    // A handler for this key replaces the built-in action: it receives the focused node and the
    // tree stays closed. Once the handler is emptied, the same key opens the whole branch, down to
    // roční.
    t.tree.OnExpandAllKey = [&](TfwCustomTreeList&, TfwTreeListNode node) { asked = node; };
    kit::key(&t.tree, Qt::Key_Asterisk, Qt::KeypadModifier);
    EXPECT_EQ(asked, t.top);
    EXPECT_EQ(Shown(t.tree), "mzdy+ osoby");
    t.tree.OnExpandAllKey = {};
    kit::key(&t.tree, Qt::Key_Asterisk, Qt::KeypadModifier);
    EXPECT_EQ(Shown(t.tree), "mzdy .páska .listy ..roční osoby");

    // Children that come only when they are asked for
    const TfwTreeListNode late = t.Add({}, "pozdě");
    // The node gets its "+" before it has a single child. OnExpanding then adds the child just in
    // time, and its check for an empty node keeps a repeated opening from adding "načteno" twice.
    t.tree.SetHasChildren(late, true);
    t.tree.OnExpanding = [&](TfwTreeListNode node) {
        if (node == late && node.Children().empty()) t.Add(node, "načteno");
        return true;
    };
    EXPECT_TRUE(Shown(t.tree).endsWith("pozdě+"));
    // The second round proves that DeleteChildren closes the node but keeps its "+". Otherwise it
    // could not be opened again, and the handler would never get to load fresh children.
    for (int round = 0; round < 2; ++round) {
        late.SetExpanded(true);
        EXPECT_TRUE(Shown(t.tree).endsWith("pozdě .načteno"));
        t.tree.DeleteChildren(late); // they are out of date
        EXPECT_TRUE(Shown(t.tree).endsWith("pozdě+"));
    }
}

TEST(TreeList, MovesAndDeletesWholeBranches)
{
    FreeTree t;
    t.tree.ExpandAll(true);
    const TfwTreeListNode persons = t.tree.TopNodes().back();
    // listy lies inside the branch of mzdy, so mzdy cannot move there. The opposite case follows:
    // listy goes below osoby and brings roční with it, still open from ExpandAll.
    EXPECT_FALSE(t.tree.MoveNode(t.top, t.lists));
    ASSERT_TRUE(t.tree.MoveNode(t.lists, persons));
    persons.SetExpanded(true);
    EXPECT_EQ(Shown(t.tree), "mzdy .páska osoby .listy ..roční");
    // The focus is put inside the branch that is about to go. Deleting osoby must then empty the
    // handle kept in t.lists, so that it tests false, and pass the focus to páska, the last line
    // left.
    t.lists.Children().front().Focus();
    t.tree.Delete(persons);
    EXPECT_EQ(Shown(t.tree), "mzdy .páska");
    EXPECT_FALSE(t.lists);
    EXPECT_EQ(t.tree.FocusedNode(), t.top.Children().front());
    t.tree.Clear();
    EXPECT_FALSE(t.tree.FocusedNode());

    // Something dropped from elsewhere
    const TfwTreeListNode folder = t.Add({}, "složka");
    TfwTreeListNode target;
    // The first handler decides whether a place will do, and an empty node means that the pointer
    // is over no record. The second uses the comma operator to remember the node and then report
    // success.
    t.tree.OnDragOver = [&](QObject*, TfwTreeListNode node) { return bool(node); };
    t.tree.OnDragDrop = [&](QObject*, TfwTreeListNode node, const QPoint&) { return target = node, true; };
    QMimeData content;
    // After Clear the numbering starts again, so "složka" is record 0. The point (20, 150) lies
    // below this single line and must be refused. It has to be tried first, because target is not
    // reset between the rounds and must still be empty then.
    const QRect cell = t.tree.CellRect(0, &t.name);
    for (const auto& [at, allowed] : {std::pair(QPoint(20, 150), false), {cell.center(), true}}) {
        QDragEnterEvent enter(at, Qt::MoveAction, &content, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(t.tree.viewport(), &enter);
        QDropEvent drop(at, Qt::MoveAction, &content, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(t.tree.viewport(), &drop);
        EXPECT_EQ(drop.isAccepted(), allowed);
        EXPECT_EQ(bool(target), allowed);
    }
    EXPECT_EQ(target, folder);
}

TEST(TreePopupEdit, ChoosesANode)
{
    Units units({{1, Variant()}, {2, 1}, {3, 2}, {4, Variant()}});
    EditorWindow window;
    auto& edit = window.Add<TfwTreePopupEdit>();
    auto& properties = edit.GetProperties();
    properties.ListSource = QPointer<DataSource>(&units.source);
    properties.ListKeyFieldName = "Id";
    properties.ListParentFieldName = "ParentId";
    properties.ListFieldNames = "Nazev";
    kit::shown(&window);
    edit.Input()->setFocus();
    // The tree is looked up anew at each call, as the widget with the focus in the open popup.
    // Call it only while the list is dropped down: without an active popup there is no widget to
    // ask.
    const auto tree = [] { return dynamic_cast<TfwDBTreeList*>(QApplication::activePopupWidget()->focusWidget()); };

    // A value that no record has is kept, though the text stays blank and no node gets the focus.
    // Return then has nothing to choose: 99 survives and the popup stays open, which the Escape
    // sent to its tree relies on.
    edit.SetEditValue(99);
    EXPECT_EQ(edit.Text(), "");
    kit::key(edit.Input(), Qt::Key_F4);
    ASSERT_TRUE(edit.DroppedDown());
    EXPECT_FALSE(tree()->FocusedNode()) << "nobody is 99";
    kit::key(tree(), Qt::Key_Return);
    EXPECT_EQ(edit.EditValue(), Variant(99));
    kit::key(tree(), Qt::Key_Escape);

    edit.SetEditValue(4);
    EXPECT_EQ(edit.Text(), "Útvar 4");
    // The first letter goes to the editor and the rest to the tree, yet both make up one search
    // for "Útvar 3". The hit opens 1 and 2 above it. Escape closes the list without taking the
    // hit, so the value is still 4.
    kit::type(edit.Input(), "Ú"); // opens, and searches
    ASSERT_TRUE(edit.DroppedDown());
    kit::type(tree(), "tvar 3"); // below closed nodes
    EXPECT_EQ(Shown(*tree()), "Útvar 1 .Útvar 2 ..Útvar 3 Útvar 4");
    kit::key(tree(), Qt::Key_Escape);
    EXPECT_FALSE(edit.DroppedDown());
    EXPECT_EQ(edit.EditValue(), Variant(4));

    edit.SetDroppedDown(true);
    TfwDBTreeList& open = *tree();
    const QRect cell = open.CellRect(0, &open.View().Items(0));
    // Eight pixels left of the text is the button, which opens the node without choosing it, so
    // the popup must stay. A click 30 pixels into the text chooses record 0, whose Id is 1.
    kit::click(open.viewport(), cell.left() - 8, cell.center().y()); // its expand button
    EXPECT_TRUE(edit.DroppedDown());
    kit::click(open.viewport(), cell.left() + 30, cell.center().y());
    EXPECT_FALSE(edit.DroppedDown());
    EXPECT_EQ(edit.EditValue(), Variant(1));
    kit::key(edit.Input(), Qt::Key_Delete);
    EXPECT_TRUE(edit.EditValue().IsNull());

    // With no records to offer, F4 must not open an empty list.
    units.table.EmptyTable();
    kit::key(edit.Input(), Qt::Key_F4);
    EXPECT_FALSE(edit.DroppedDown());
}

namespace {
// Units is a base class, so the table and its data source exist before the editor that uses them.
// Among the members, window must come before edit and other, because both are created inside it.
struct Search : Units {
    Search()
        : Units({{10, Variant()}, {21, Variant()}, {22, Variant()}})
    {
        auto& properties = edit.GetProperties();
        properties.GridDataSource = QPointer<DataSource>(&source);
        properties.KeyFieldName = "Id";
        properties.ListFieldNames = "Id; Nazev;ParentId";
        properties.ListFieldWidths = "50;50;50";
        // Each query is noted in asked, so a test can tell how many were made and with which text.
        // The filter holds its own copy of text, since it goes on working after this handler has
        // returned.
        properties.OnSetSearchGridQuery = [this](CustomEdit&, DataSet* found, const QString& text) {
            asked += text;
            found->OnFilterRecord = [text](const DataSet& unit) { return unit.Value("Nazev").ToText().contains(text); };
            found->SetFiltered(true);
        };
        // The text is built from the key alone, with no look at the found records. The editor can
        // thus show "Útvar 21" even while the search has filtered that record out.
        properties.OnGetResultListValue = [](const Variant& key, Variant& shown) { shown = "Útvar " + key.ToText(); };
        properties.OnValidate = [this](CustomEdit&, Variant& key, QString&, bool&) { validated += key.IsNull() ? "null" : key.ToText(); };
        other.setParent(&window);
        kit::shown(&window);
        edit.Input()->setFocus();
    }
    // Typing opens the list only after a delay, so this waits for the condition where a plain
    // DroppedDown() would come too early.
    bool Opens() const
    {
        return kit::becomes([&] { return edit.DroppedDown(); });
    }
    // Needs an open popup, like the lookup in the tree editor's test: the active popup is used
    // without a check.
    static TfwGridSite* List() { return dynamic_cast<TfwGridSite*>(QApplication::activePopupWidget()->focusWidget()); }
    QStringList asked, validated;
    EditorWindow window;
    TfwSearchComboBox& edit = window.Add<TfwSearchComboBox>();
    QLineEdit& other = *new QLineEdit(&window);
};
}

TEST(SearchComboBox, FindsWhatIsTyped)
{
    Search s;
    // Three quick letters must lead to one query for "Útv", not to three, and the list must not
    // open before the typing has paused.
    for (const char* letter : {"Ú", "t", "v"}) kit::type(s.edit.Input(), letter);
    EXPECT_FALSE(s.edit.DroppedDown());
    ASSERT_TRUE(s.Opens());
    EXPECT_EQ(s.asked, QStringList("Útv"));
    // A letter typed into the open list closes it and is added to the editor's text, giving
    // "Útva".
    kit::type(s.List(), "a"); // typing goes on
    EXPECT_FALSE(s.edit.DroppedDown());
    EXPECT_EQ(s.edit.Text(), "Útva");
    kit::type(s.edit.Input(), "r 2");
    // Down skips the delay. "Útvar 2" leaves records 21 and 22 and the list starts on the first,
    // so one more Down and Return choose 22. OnValidate hears of that choice once.
    kit::key(s.edit.Input(), Qt::Key_Down); // at once
    ASSERT_TRUE(s.edit.DroppedDown());
    kit::key(s.List(), Qt::Key_Down);
    kit::key(s.List(), Qt::Key_Return);
    EXPECT_FALSE(s.edit.DroppedDown());
    EXPECT_EQ(s.edit.EditValue(), Variant(22));
    EXPECT_EQ(s.edit.Text(), "Útvar 22");
    EXPECT_EQ(s.validated, QStringList("22"));
}

TEST(SearchComboBox, KeepsTheChosenRecordUnlessCleared)
{
    Search s;
    s.edit.SetEditValue(21);
    s.edit.SelectAll();
    // No name contains "xyz", so the list opens empty. Neither Return nor a click may close it or
    // touch the value, as there is nothing to take.
    kit::type(s.edit.Input(), "xyz");
    kit::key(s.edit.Input(), Qt::Key_Down);
    ASSERT_TRUE(s.edit.DroppedDown());
    kit::key(s.List(), Qt::Key_Return); // nothing was found
    kit::click(s.List()->viewport());
    EXPECT_TRUE(s.edit.DroppedDown());
    EXPECT_EQ(s.edit.EditValue(), Variant(21));
    kit::key(s.List(), Qt::Key_Escape);
    // Leaving the editor drops a typed text that was never turned into a choice, and "Útvar 21"
    // comes back.
    s.other.setFocus();
    EXPECT_EQ(s.edit.EditValue(), Variant(21));
    EXPECT_EQ(s.edit.Text(), "Útvar 21");

    s.edit.Input()->setFocus();
    s.edit.SelectAll();
    // An emptied text is different from an unmatched one: on leaving the editor it sets the value
    // to null, and OnValidate is told so.
    kit::key(s.edit.Input(), Qt::Key_Backspace);
    s.other.setFocus();
    EXPECT_TRUE(s.edit.EditValue().IsNull());
    EXPECT_EQ(s.validated.last(), "null");
}

TEST(SearchComboBox, LastColumnFillsTheList)
{
    Search s;
    s.edit.setFixedWidth(300);
    QApplication::processEvents();
    // At a width of 300 the list has 278 for its columns: the first two take 50 each and the last
    // gets the remaining 178 instead of its own 50. Three columns of 200 are already too wide, so
    // the last keeps its 200. The widths are set while the list is closed and count from the next
    // opening.
    for (const auto& [widths, last] : {std::pair("50;50;50", 178), {"200;200;200", 200}}) {
        s.edit.GetProperties().ListFieldWidths = widths;
        s.edit.SetDroppedDown(true);
        EXPECT_EQ(s.List()->View().Items(2).Width(), last);
        s.edit.SetDroppedDown(false);
    }
}

TEST(TreeList, MarksChangeWithoutTakingTheFocus)
{
    FreeTree shown;
    QStringList clicked;
    const auto name = [&](TfwTreeListNode node) { return node.Value(shown.name).ToText(); };
    // The tree keeps no marks itself here: the first function supplies a node's state whenever it
    // is wanted, the second is told of a click. Names are appended without a check for duplicates,
    // so clicked also counts the clicks.
    shown.tree.SetMarks([&](TfwTreeListNode node) { return clicked.contains(name(node)) ? CheckState::Grayed : CheckState::Unchecked; },
        [&](TfwTreeListNode node) { clicked.append(name(node)); });
    shown.top.SetExpanded(true);
    const QRect text = shown.tree.CellRect(shown.lists.Record(), &shown.name);
    // The box lies just left of the text, so 5 pixels to the left hits it and leaves the focus on
    // mzdy, while 8 pixels to the right hits the text and moves the focus.
    kit::click(shown.tree.viewport(), text.left() - 5, text.center().y());
    kit::click(shown.tree.viewport(), text.left() - 5, text.center().y(), true);
    EXPECT_EQ(clicked, QStringList({"listy", "listy"})) << "the second of two quick clicks counts too";
    EXPECT_EQ(shown.tree.FocusedNode(), shown.top);
    kit::click(shown.tree.viewport(), text.left() + 8, text.center().y());
    EXPECT_EQ(shown.tree.FocusedNode(), shown.lists);
    clicked.clear();
    kit::key(&shown.tree, Qt::Key_Space);
    EXPECT_EQ(clicked, QStringList("listy"));
    for (TfwGridColumn* const column : shown.tree.View().VisibleItems()) column->SetVisible(false);
    kit::key(&shown.tree, Qt::Key_Space);
    EXPECT_EQ(clicked, QStringList("listy")) << "without a column there are no boxes";
}

namespace {
// Records named by the keys above them: "1.3" and the like.
struct Branches {
    // An empty parent is stored as null, while an empty path stays an empty text. Uroven is left
    // null on purpose, so a test can see which records the tree has written. The tree's columns
    // are Id as item 0 and Nazev as item 1, and the tests rely on these numbers.
    explicit Branches(const std::vector<std::array<const char*, 3>>& rows) // key, parent, path
    {
        table.Define({{"Id", FieldType::String, 9}, {"ParentId", FieldType::String, 9}, {"Cesta", FieldType::String, 40},
            {"Uroven", FieldType::Integer}, {"Nazev", FieldType::String, 40}});
        for (const auto& [id, parent, path] : rows)
            table.AppendRow({id, *parent ? Variant(parent) : Variant(), path, Variant(), QString("Útvar %1").arg(id)});
        table.Open();
        source.SetDataSet(&table);
        tree.CreateColumn("Id");
        tree.CreateColumn("Nazev");
        tree.resize(300, 200);
        tree.show();
    }
    // Binding is a step of its own so that a test can first set options and handlers that must
    // already work while the records are read.
    void Bind() { tree.Bind(&source, {"Id", "ParentId", "Cesta", "Uroven", "Nazev"}); }
    QString ShownNow()
    {
        tree.ExpandAll(true);
        return Shown(tree);
    }
    // Values come in the order of the records, not of the tree, and a null gives an empty piece.
    // "B D  " therefore stands for four records, the last two of them null.
    QString Stored(const QString& field) const
    {
        QStringList values;
        for (int record = 0; record < table.RecordCount(); ++record)
            values += table.ValueAt(record, table.FieldByName(field).Index()).ToText();
        return values.join(' ');
    }
    void Option(TDBVTOptions option, bool on) { tree.SetDBOptions(on ? tree.DBOptions() | option : tree.DBOptions() & ~option); }
    MemTable table;
    DataSource source;
    TfwVirtualDBTree tree;
};
// The path lists the keys above a record and leaves out its own: C below B below A has "A.B". The
// records lie in the order C, B, A, D, which is also the order of the list view.
const std::vector<std::array<const char*, 3>> kUnits = {{"C", "B", "A.B"}, {"B", "A", "A"}, {"A", "", ""}, {"D", "", ""}};
}

TEST(VirtualDBTree, HangsByParentOrPath)
{
    const struct {
        std::vector<std::array<const char*, 3>> rows;
        const char *byParent, *byPath, *asList;
    } cases[] = {
        {kUnits, "A .B ..C D", "A .B ..C D", "C B A D"},
        {{{"A", "A", ""}, {"B", "X", "X"}, {"C", "B", "X.B"}, {"A", "", ""}, {"", "A", "A"}}, "A", "A", "A"}, // lost, double, without a key
        {{{"A", "B", ""}, {"B", "A", "A"}, {"C", "B", "A.B"}}, "B .A .C", "A .B ..C", "A B C"}, // a loop of parents
        {{{"1", "", ""}, {"2", "", ""}, {"3", "1", "1"}, {"3", "2", "2"}}, "1 .3 2", "1 .3 2 .3", "1 2 3"}, // a path tells them apart
    };
    // Records with a missing parent are left out here, even from the plain list: nobody is X, so B
    // goes and C with it. Where the key 3 occurs twice, the parent structure keeps the first,
    // while paths "1" and "2" give each its own place. Choosing the path structure has to switch
    // the parent structure off.
    for (const auto& c : cases) {
        Branches b(c.rows);
        b.Bind();
        EXPECT_EQ(b.ShownNow(), c.byParent);
        b.Option(dboListView, true);
        EXPECT_EQ(b.ShownNow(), c.asList);
        b.Option(dboListView, false);
        b.Option(dboPathStructure, true);
        EXPECT_FALSE(b.tree.DBOptions() & dboParentStructure);
        EXPECT_EQ(b.ShownNow(), c.byPath);
    }
    Branches b(kUnits);
    // The table has no field "Nadrizeny". Binding must fail as a whole and leave the tree empty.
    EXPECT_THROW(b.tree.Bind(&b.source, {.KeyFieldName = "Id", .ParentFieldName = "Nadrizeny", .ViewFieldName = "Nazev"}), Error);
    EXPECT_EQ(b.ShownNow(), "");
}

TEST(VirtualDBTree, FollowsAsFarAsItIsTold)
{
    Branches b(kUnits);
    QStringList read;
    b.tree.OnReadNodeFromDB = [&](TfwTreeListNode node) { read += node.Value(b.tree.View().Items(0)).ToText(); };
    b.Bind();
    b.table.Locate("Id", {"C"});
    // The key is stored as "C" but sought as "c": letter case does not matter.
    EXPECT_EQ(b.tree.FocusedNode(), b.tree.FindNodeByKey("c"));
    b.table.Edit();
    b.table.SetValue("Nazev", "jinak");
    EXPECT_EQ(b.tree.FocusedNode().Value(b.tree.View().Items(1)), Variant("jinak"));
    b.table.Cancel();
    b.table.Append();
    EXPECT_TRUE(Shown(b.tree).endsWith("D ")) << "the new one, still without a key";
    b.table.Cancel();
    EXPECT_EQ(b.ShownNow(), "A .B ..C D");

    // Giving up the changes also switches the cursor tracking off and read-only on. The row E
    // added next stays unseen, even after Resync, until RefreshTree is called.
    b.Option(dboTrackChanges, false);
    EXPECT_TRUE(b.tree.DBOptions() & dboReadOnly);
    EXPECT_FALSE(b.tree.DBOptions() & dboTrackCursor);
    b.table.AppendRow({"E", "D", "D", Variant(), "později"});
    b.table.Resync();
    EXPECT_EQ(b.ShownNow(), "A .B ..C D");
    // Emptied so that only the refresh is counted. It must read the new E alone and keep the nodes
    // it already has.
    read.clear();
    b.tree.RefreshTree();
    EXPECT_EQ(b.ShownNow(), "A .B ..C D .E");
    EXPECT_EQ(read, QStringList("E"));
    // Without this option the tree is emptied when the data set closes and does not fill again
    // when it opens. Turning the cursor tracking on brings the records back.
    b.Option(dboTrackActive, false);
    b.table.Close();
    b.table.Open();
    EXPECT_EQ(b.ShownNow(), "");
    b.Option(dboReadOnly, false);
    EXPECT_TRUE(b.tree.DBOptions() & dboReadOnly) << "what isn't followed can't be written";
    b.Option(dboTrackCursor, true);
    EXPECT_EQ(b.ShownNow(), "A .B ..C D .E");
}

TEST(VirtualDBTree, WritesTextsAndPlaces)
{
    Branches b(kUnits);
    b.Bind();
    b.ShownNow();
    QApplication::processEvents();
    const auto node = [&](const char* key) { return b.tree.FindNodeByKey(key); };
    EXPECT_FALSE(b.tree.MoveNode(node("A"), node("C")));
    ASSERT_TRUE(b.tree.MoveNode(node("B"), node("D")));
    EXPECT_EQ(b.ShownNow(), "A D .B ..C");
    // In the order C, B, A, D: B now hangs on D, and C, still below B, gets the new path "D.B" and
    // level 2. A and D did not move, so their levels stay null.
    EXPECT_EQ(b.Stored("ParentId"), "B D  ");
    EXPECT_EQ(b.Stored("Cesta"), "D.B D  ");
    EXPECT_EQ(b.Stored("Uroven"), "2 1  ");
    ASSERT_TRUE(b.tree.MoveNode(node("C"), {}));
    EXPECT_EQ(b.ShownNow(), "C A D .B");
    EXPECT_TRUE(b.table.ValueAt(0, 1).IsNull());

    node("B").Focus();
    b.tree.View().Controller.SetFocusedItem(&b.tree.View().Items(0));
    EXPECT_FALSE(b.tree.OpenEditor()) << "only the text can be typed";
    b.tree.View().Controller.SetFocusedItem(&b.tree.View().Items(1));
    ASSERT_TRUE(b.tree.OpenEditor());
    kit::type(b.tree.Editor()->Input(), "účtárna");
    kit::key(b.tree.Editor()->Input(), Qt::Key_Return);
    QApplication::processEvents();
    EXPECT_EQ(b.table.State(), DataSetState::Browse) << "posted";
    EXPECT_EQ(b.table.Value("Nazev"), Variant("účtárna"));
    // The handler is asked before the editor opens, so refusing B keeps typing from starting at
    // all.
    b.tree.OnWritingDataSet = [&](TfwTreeListNode written) { return written != node("B"); };
    EXPECT_FALSE(b.tree.OpenEditor());

    // One record refuses: its whole branch stays.
    b.table.BeforePost = [](DataSet& unit) { return unit.Value("Id") != Variant("B"); };
    EXPECT_FALSE(b.tree.MoveNode(node("B"), node("A")));
    EXPECT_FALSE(b.table.IsEditing());
    EXPECT_EQ(b.ShownNow(), "C A D .B");
    // Both handlers above let C through, so here it is the option that stops the move.
    b.Option(dboReadOnly, true);
    EXPECT_FALSE(b.tree.MoveNode(node("C"), node("A")));
}

TEST(VirtualDBTree, TickedNodesAreShownAlone)
{
    Branches b(kUnits);
    b.Option(dboShowChecks, true);
    EXPECT_FALSE(b.tree.DBOptions() & dboShowChecks) << "not while the focus follows the data set";
    b.Option(dboTrackCursor, false);
    b.Option(dboShowChecks | dboAllowChecking | dboCheckChildren, true);
    // Set before Bind, so C is already ticked when the tree is first shown.
    b.tree.OnReadNodeFromDB = [&](TfwTreeListNode node) {
        if (node.Value(b.tree.View().Items(0)) == Variant("C")) b.tree.SetChecked(node, true);
    };
    b.Bind();
    EXPECT_EQ(b.ShownNow(), "A .B ..C D");
    // Without dboViewAll the ticked C stays with A and B, which are needed to reach it, and D
    // disappears. The list view shows C alone, because A and B carry no tick of their own.
    b.Option(dboViewAll, false);
    EXPECT_EQ(b.ShownNow(), "A .B ..C");
    b.Option(dboListView, true);
    EXPECT_EQ(b.ShownNow(), "C");
    b.Option(dboListView, false);
    b.tree.SetChecked(b.tree.FindNodeByKey("C"), false);
    EXPECT_EQ(b.ShownNow(), "");
    b.Option(dboViewAll, true);
    b.ShownNow();
    b.tree.FindNodeByKey("A").Focus();
    kit::key(&b.tree, Qt::Key_Space);
    b.Option(dboViewAll, false);
    EXPECT_EQ(b.ShownNow(), "A .B ..C") << "its children with it";
    b.Option(dboAllowChecking, false);
    EXPECT_FALSE(b.tree.SetChecked(b.tree.FindNodeByKey("C"), false));
    // dboViewAll is still off, but without boxes there is no choice to show, so all records
    // return.
    b.Option(dboShowChecks, false);
    EXPECT_EQ(b.ShownNow(), "A .B ..C D");
}
