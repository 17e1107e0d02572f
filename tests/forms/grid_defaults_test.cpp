/*
 * Checks what a list's grid and toolbars make of the data, the user's rights and the page in view:
 * cell styles, sorting, available actions, layout captions and shortcut keys. Tests write their
 * rows for styles and rights before OpenMainWindow, open a form by name and then ask its grid or
 * toolbar for the result. Where toolbars follow through queued calls, Settle has to run before
 * they are asked.
 */
#include "forms_test.h"

namespace {

// A list whose ViewerFlag the test can switch. The toolbar learns of a switch through
// UpdateToolbar, so that call must follow each change.
class TfrmPaged : public TfrmItems {
public:
    using TfrmItems::TfrmItems;
    bool onRecordPage = false;
    bool ViewerFlag() const override { return onRecordPage; }
};

// The name must be among the widget's own actions, since the result of the search is used without
// a check.
QAction& ActionOf(const QWidget& part, const QString& name)
{
    const QList<QAction*> actions = part.actions();
    return **std::find_if(actions.begin(), actions.end(), [&](const QAction* action) { return action->objectName() == name; });
}

}

TEST_F(FormsTest, RowsAndCellsTakeTheStylesThatTheDataName)
{
    GetDB().Run("INSERT INTO _StyleRepository (sryID,sryCode,sryBgdColor) VALUES ('1','row',1),('2','cell',2),('3','strong',3)");
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems& form = *Items();
    // FS__ styles the whole row, FS__name one column, and FS__IgnoreColumnStyles__ wins over both.
    // Row 3 has all three and is 'strong' throughout; row 2 has 'cell' in name and 'row'
    // elsewhere. Row 5 names a style that isn't stored and row 6 names none, so both have no
    // style.
    form.items->SetSQL("SELECT id,name,amount,kind,CASE WHEN id<5 THEN 'row' WHEN id=5 THEN 'unknown' END AS FS__,"
                       "CASE WHEN id IN (2,3) THEN 'cell' END AS FS__name,CASE WHEN id=3 THEN 'strong' END AS FS__IgnoreColumnStyles__"
                       " FROM t ORDER BY id");
    form.items->Refresh();
    const struct {
        int id;
        const char *name, *amount;
    } cases[] = {{1, "row", "row"}, {2, "cell", "row"}, {3, "strong", "strong"}, {5, nullptr, nullptr}, {6, nullptr, nullptr}};
    for (const auto& c : cases)
        for (const auto& [field, style] : {std::pair("name", c.name), {"amount", c.amount}})
            EXPECT_EQ(form.View().ContentStyleOf(c.id - 1, form.View().GetColumnByFieldName(field)),
                style ? GetForms()->GetStyle(style) : nullptr)
                << c.id << field;
}

TEST_F(FormsTest, TheDatabaseSortsWhatIsLoadedInBlocks)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems& form = *Items();
    TfwGridView& view = form.View();
    // No field of the data stands behind this column, so the database can't sort by it.
    TfwGridColumn& nowhere = view.CreateColumn("nowhere");
    view.DataController.GridMode = true;
    view.GetColumnByFieldName("name")->SetSortOrder(SortOrder::Descending);
    // Descending by name, the last id comes first, which shows that the sort reached the query.
    EXPECT_EQ(form.Data().ValueAt(0, 0), kRows);
    form.LocateKey(4);
    form.Data().Edit();
    form.Data().SetValue("amount", 44);
    // The refused sort comes during an unsaved edit. It must leave the former sort, the position
    // on id 4 and the typed 44 untouched.
    nowhere.SetSortOrder(SortOrder::Ascending);
    EXPECT_EQ(observer.messages.size(), 1); // why not
    EXPECT_EQ(view.DataController.SortedColumns().size(), 1u);
    EXPECT_EQ(form.Data().ValueAt(0, 0), kRows);
    EXPECT_EQ(form.GetFieldValue("id"), 4);
    EXPECT_EQ(form.GetFieldValue("amount"), 44);
}

TEST_F(FormsTest, MissingRightsTakeActionsAway)
{
    // P is the right to the form and Q the right to its data set. The rights to actions take the
    // action's name as ID; actNew hangs under Q, the other two under P.
    GetDB().Run("INSERT INTO _DataSets (dstID,dstName,dstType,dst_frmID) SELECT 'D','dstItems',1,frmID FROM _Forms WHERE frmName='frmItems'"
                " INSERT INTO _RightObjects (rigID,rig_obtID,rigObjectID) SELECT 'P',3,frmID FROM _Forms WHERE frmName='frmItems'"
                " INSERT INTO _RightObjects (rigID,rig_obtID,rigObjectID) VALUES ('Q',28,'D')"
                " INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID,rigObjectID)"
                " SELECT actName,CASE actName WHEN 'actNew' THEN 'Q' ELSE 'P' END,6,actID FROM _Actions"
                " WHERE actName IN ('actNew','actDelete','actRefresh')");
    LogInAs("jana");
    GrantForm("P", Grant::Full);
    GrantForm("actRefresh", Grant::Full);
    OpenMainWindow();
    ASSERT_TRUE(GetForms()->OpenForm("frmItems"));
    Settle();
    // jana has P and actRefresh. actDelete lacks a grant of its own, actNew lacks that and Q as
    // well, and actNext has no right object, so nothing restricts it.
    const struct {
        const char* action;
        bool allowed;
    } cases[] = {{"actNew", false}, {"actDelete", false}, {"actRefresh", true}, {"actNext", true}};
    for (const auto& c : cases) {
        IfwAction& action = Items()->ToolBar().GetAction(c.action);
        EXPECT_EQ(action.GetVisible(), c.allowed) << c.action;
        EXPECT_EQ(action.GetEnabled(), c.allowed) << c.action;
    }
}

TEST_F(FormsTest, OnTheRecordPageLayoutsAreThoseOfTheForm)
{
    StoreForm("frmPaged", "Stránky");
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmPaged>("frmPaged");
    GetForms()->OpenForm("frmPaged");
    auto* const form = dynamic_cast<TfrmPaged*>(GetForms()->FindOpenForm("frmPaged"));
    auto* const beside = new QWidget(&form->Client());
    // A second toolbar in the same form, bound to the grid but standing on a widget of its own.
    IfwToolBar& part = form->AddToolBar(*beside);
    part.SetGrid(form->grid);
    // The third pass goes back to the list and shows that the switch can be undone.
    for (const bool onRecordPage : {false, true, false}) {
        form->onRecordPage = onRecordPage;
        form->UpdateToolbar();
        EXPECT_EQ(form->ToolBar().GetAction("actExport2XLS").GetEnabled(), !onRecordPage);
        EXPECT_EQ(form->ToolBar().GetAction("actGridOptions").GetEnabled(), !onRecordPage);
        EXPECT_TRUE(part.GetAction("actExport2XLS").GetEnabled()); // lists beside the record stay lists
        EXPECT_EQ(ActionOf(*form, "actSaveLayout").text(), onRecordPage ? "Uložit rozložení formuláře" : "Uložit rozložení tabulky");
    }
    for (const bool partActive : {false, true}) { // one toolbar has the keys
        // The first pass leaves the form's toolbar active. The second activates the other one, and
        // the shortcut of actNew must move with it, as the same key on two actions would be
        // ambiguous.
        EXPECT_TRUE(!partActive || part.SetActive(true));
        EXPECT_EQ(ActionOf(*form, "actNew").shortcut().isEmpty(), partActive);
        EXPECT_EQ(ActionOf(*beside, "actNew").shortcut().isEmpty(), !partActive);
    }
}
