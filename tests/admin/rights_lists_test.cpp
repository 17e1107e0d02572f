// The lists of users, groups and rights, their edit pages, and the dialogs that change what belongs to a row.
#include "admin/assignment_dialogs.h"
#include "admin/rights.h"
#include "admin/rights_viewer.h"
#include "admin_test.h"
#include "controls/virtual_db_tree.h"

struct RightsListsTest : AdminTest {
    TfrmRightViewer& Open(const char* form, const QString& key)
    {
        if (!main) OpenMainWindow();
        GetForms()->OpenForm(form);
        Work();
        auto& viewer = dynamic_cast<TfrmRightViewer&>(*GetActiveMDIForm());
        EXPECT_TRUE(viewer.LocateKey(key));
        return viewer;
    }
    static QString KeyOf(const QString& name) // of a user, group or right
    {
        return Value("SELECT usgID FROM _UsersGroups WHERE usgName='" + name
            + "' UNION ALL SELECT rigID FROM dbo.RightNames(1029) WHERE lntShortText='" + name + "'")
            .ToText();
    }
    // In the dialog that is open: says what the row's first cell holds from now on.
    static std::function<bool()> Set(const char* name, const Variant& checked)
    {
        return [=] {
            auto* const grid = Shown<TfwGrid>("grdRows");
            if (!grid) return false;
            TfwGridView& view = *grid->ActiveView();
            for (int record = 0; record < view.DataController.RecordCount(); ++record)
                if (view.DataController.Value(record, view.Items(1).Data()) == Variant(name)) {
                    view.DataController.FocusRecord(record);
                    return view.UseOf(view.Items(0), record) == CellUse::Typed
                        && view.DataController.SetFocusedValue(view.Items(0).Data(), checked);
                }
            return false;
        };
    }
    static std::function<bool()> Fill(const char* editor, const char* text)
    {
        return [=] { return TypeInto(editor, text); };
    }
    static std::function<bool()> Click(const char* button)
    {
        return [=] { return Press(button); };
    }
    static QStringList FirstColumn(const char* grid) // the first column of a list
    {
        TfwGridView& view = *Shown<TfwGrid>(grid)->ActiveView();
        QStringList texts;
        for (int record : view.DataController.Order()) texts += view.Items(0).TextOf(record);
        return texts;
    }
};

TEST_F(RightsListsTest, DialogsWriteWhatWasChanged)
{
    const QString clerk = KeyOf("Mzdová účetní"), clerks = KeyOf("Mzdová účtárna"), right = KeyOf("Osoby [F]");
    const auto memberships = [&] {
        return Rows(
            "SELECT usgName,CAST(u2gValid AS int) FROM _Users2Groups INNER JOIN _UsersGroups ON usgID=u2g_usgID WHERE usgType=2 AND "
            "u2gUser_usgID='"
            + clerk + "' ORDER BY usgName");
    };
    TfrmRightViewer& users = Open("frmRightUserView", clerk);
    {
        const Steps steps({Set("Administrátoři", true), Set("Administrátoři", false), Set("Mzdová účtárna", false),
            Fill("edtusgName", "všichni"), Click("btnOK"), [] { return Answer("přijde i o přiřazené sestavy", "Yes"); }});
        EXPECT_TRUE(RunAction(users, "actUserGroupsChange"));
    }
    EXPECT_EQ(memberships(), QStringList({"Mzdová účtárna|0", "Všichni uživatelé|1"})) << "also a row that the filter hides";
    {
        const Steps steps({Set("Mzdová účetní", true), Click("btnOK")});
        EXPECT_TRUE(RunAction(Open("frmRightGroupView", clerks), "actGroupUsersChange"));
    }
    EXPECT_EQ(memberships(), QStringList({"Mzdová účtárna|1", "Všichni uživatelé|1"}));

    const auto grants = [&] {
        return Rows(
            "SELECT usgName,CAST(ugrReadOnly AS int),CAST(ugrValid AS int) FROM _UsrGrpRights INNER JOIN _UsersGroups ON usgID=ugr_usgID "
            "WHERE ugr_rigID='"
            + right + "' AND usgName<>'Administrátoři' ORDER BY usgName");
    };
    {
        const Steps steps({Set("Mzdová účtárna", true), Set("Všichni uživatelé", {}), Click("btnOK")});
        EXPECT_TRUE(RunAction(Open("frmRightObjectGridView", right), "actObjectGroupsChange"));
    }
    EXPECT_EQ(grants(), QStringList({"Mzdová účtárna|1|1", "Všichni uživatelé|0|0"}));
    {
        const auto onTree = [&] {
            auto* const tree = Shown<TfwVirtualDBTree>("vtrRights");
            if (!tree) return Shown<TfwGrid>("grdRows") && (Shown<TfwPageControl>("pgcRights")->GoToPage(1), false);
            tree->FindNodeByKey(KeyOf("Práva")).Focus();
            tree->View().Controller.SetFocusedItem(&tree->View().Items(1));
            EXPECT_FALSE(tree->OpenEditor()) << "what stands at the top holds the others";
            tree->FindNodeByKey(right).Focus();
            EXPECT_TRUE(tree->OpenEditor());
            tree->CloseEditor(true);
            return tree->View().DataController.SetFocusedValue(tree->View().Items(1).Data(), false);
        };
        const Steps steps({onTree, Click("btnOK")});
        EXPECT_TRUE(RunAction(Open("frmRightGroupView", clerks), "actGroupRightsChange"));
    }
    EXPECT_EQ(grants(), QStringList({"Mzdová účtárna|0|1", "Všichni uživatelé|0|0"}));

    // Whoever may only keep ordinary users finds no way to the administrators' rights.
    const QString keeper = LogInAs("vedouci");
    for (const char* const list : {"Uživatelé [F]", "Skupiny uživatelů [F]"})
        GetDB().Run(
            "UPDATE _RightObjects SET rigAdmin=0 WHERE rigID=@id INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly) VALUES "
            "(@user,@id,0)",
            {{"id", KeyOf(list)}, {"user", GetApp().GetUserID()}});
    WorkAs("vedouci", "heslo123");
    for (const char* form : {"frmRightObjectGridView", "frmRightObjectTreeView", "frmRights"})
        EXPECT_FALSE(GetForms()->HasFormRight(form, true)) << form;
    {
        TfrmRightViewer& groups = Open("frmRightGroupView", kAdminGroupID);
        groups.SwitchPage(1);
        EXPECT_TRUE(TypeInto("grpGroupusgName", "Noví"));
        const Steps steps({[] { return Answer(kNoRight, "OK"); }, [] { return Answer("Přejete si zrušit změny?", "Yes"); }});
        EXPECT_TRUE(RunAction(groups, "actSave"));
        EXPECT_TRUE(RunAction(groups, "actCancel"));
    }
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _UsersGroups WHERE usgName='Noví'"), 0);
    TfrmRightViewer& own = Open("frmRightUserView", keeper);
    for (const QString& other : {QString(kSystemUserID), clerk})
        EXPECT_FALSE(own.LocateKey(other)) << "with a new password he would see all pay";
    const Steps steps(
        {[] { return Shown<TfwGrid>("grdRows") && !Set("Administrátoři", true)() && !Set("Mzdová účtárna", false)(); }, Click("btnOK")});
    EXPECT_TRUE(RunAction(own, "actUserGroupsChange"));
    EXPECT_EQ(memberships(), QStringList({"Mzdová účtárna|1", "Všichni uživatelé|1"}));
}

TEST_F(RightsListsTest, AUserIsMadeAndDeletedInTheList)
{
    TfrmRightViewer& users = Open("frmRightUserView", kSystemUserID);
    EXPECT_TRUE(RunAction(users, "actNew"));
    Work();
    for (const auto& [editor, text] :
        {std::pair("grpUserusgLoginName", "novakova"), {"grpUserusgName", "Jana Nováková"}, {"grpUserPsw1", "heslo123"}})
        EXPECT_TRUE(TypeInto(editor, QString::fromUtf8(text)));
    {
        const Steps steps({[] { return Answer("Heslo k potvrzení je jiné než zadané.", "OK"); }});
        EXPECT_TRUE(RunAction(users, "actSave"));
    }
    EXPECT_TRUE(users.IsInserting());
    EXPECT_TRUE(TypeInto("grpUserPsw2", "heslo123"));
    EXPECT_TRUE(RunAction(users, "actSave"));
    EXPECT_FALSE(users.IsInserting());
    EXPECT_EQ(FirstColumn("grdGroups"), QStringList("Všichni uživatelé"));
    ClickPage("Práva uživatele");
    auto& tree = *Shown<TfwVirtualDBTree>("vtrRights");
    EXPECT_TRUE(tree.FindNodeByKey(KeyOf("Osoby [F]"))) << "by the group of all";
    EXPECT_EQ(GetAppSys().LoginUser({.userName = "novakova", .password = "heslo123"}), LoginResult::OK);
    GetAppSys().LoginUser({.userName = "admin", .password = kPassword});

    const auto told = [](const char* text, const char* button) { return [=] { return Answer(text, button); }; };
    {
        const Steps steps({told("Skutečně si přejete smazat tuto položku?", "Yes")});
        EXPECT_TRUE(RunAction(users, "actDelete"));
    }
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _UsersGroups WHERE usgLoginName='novakova' AND usgValid<>0"), 0);
    const Steps steps({told("Tato hodnota je systémová a nesmí být smazána.", "OK")});
    EXPECT_TRUE(RunAction(Open("frmRightGroupView", kAllUsersGroupID), "actDelete"));
}

// Whoever moves to a group with the same rights keeps his reports; with the group they go.
TEST_F(RightsListsTest, NobodyLosesReportsUnasked)
{
    const QString group(32, 'D'), clerk = KeyOf("Mzdová účetní");
    GetDB().Run("INSERT INTO _UsersGroups (usgID,usgType,usgName) VALUES (@group,2,'Nová účtárna') INSERT INTO _UsrGrpRights "
                "(ugr_usgID,ugr_rigID,ugrReadOnly) SELECT @group,ugr_rigID,0 FROM _UsrGrpRights WHERE ugr_usgID=@payroll",
        {{"group", group}, {"payroll", KeyOf("Mzdová účtárna")}});
    const auto reports = [&] { return Value("SELECT COUNT(*) FROM sesRepPrava WHERE srp_usgId='" + clerk + "'").ToInt(); };
    const qint64 all = reports();
    {
        const Steps steps({Set("Mzdová účtárna", false), Set("Nová účtárna", true), Click("btnOK")});
        EXPECT_TRUE(RunAction(Open("frmRightUserView", clerk), "actUserGroupsChange"));
    }
    EXPECT_EQ(reports(), all);
    for (const char* const answer : {"No", "Yes"}) {
        const Steps steps({[] { return Answer("Skutečně si přejete smazat tuto položku?", "Yes"); },
            [&] { return Answer("přijde i o přiřazené sestavy", answer); }});
        EXPECT_TRUE(RunAction(Open("frmRightGroupView", group), "actDelete"));
        const bool isKept = answer == QString("No");
        EXPECT_EQ(Value("SELECT COUNT(*) FROM _UsersGroups WHERE usgValid<>0 AND usgID='" + group + "'"), isKept);
        EXPECT_EQ(reports() == all, isKept);
    }
}

TEST_F(RightsListsTest, RightsAreNamedAndMovedInTheirTree)
{
    EXPECT_EQ(Rows("SELECT lntShortText FROM dbo.RightNames(1029) WHERE rig_obtID IN (3,6) GROUP BY lntShortText HAVING COUNT(*)>1"),
        QStringList());
    const QString forms = KeyOf("Formuláře"), persons = KeyOf("Osoby [F]");
    TfrmRightViewer& tree = Open("frmRightObjectTreeView", forms);
    EXPECT_TRUE(RunAction(tree, "actNewChild"));
    Work();
    EXPECT_EQ(Shown<CustomEdit>("grpRightParent")->Text(), "Práva / Formuláře");
    auto& type = *Shown<CustomEdit>("grpRightrig_obtID");
    type.Binding()->GetField()->SetValue(obt::kRightObject);
    Work();
    TfwGridView& texts = *Shown<TfwGrid>("grdTexts")->ActiveView();
    EXPECT_TRUE(texts.DataController.SetFocusedValue(texts.GetColumnByFieldName("lntShortText")->Data(), "Mzdy vedení"));
    {
        const Steps steps({[] { return Answer("Vyplňte text ve všech jazycích.", "OK"); }});
        EXPECT_TRUE(RunAction(tree, "actSave"));
    }
    EXPECT_TRUE(Press("btnCopyBlank"));
    EXPECT_TRUE(RunAction(tree, "actSave"));
    const QString added = KeyOf("Mzdy vedení");
    EXPECT_EQ(Rows("SELECT lnt_lngID FROM _LangText WHERE lntObjectID='" + added + "' ORDER BY 1"), QStringList({"1029", "1033"}));
    EXPECT_EQ(Rows("SELECT ugr_usgID FROM _UsrGrpRights WHERE ugr_rigID='" + added + "'"), QStringList(kAdminGroupID));

    tree.SwitchPage(0);
    Work();
    TfwTreeList& list = tree.RootLevel().Tree()->List();
    const auto parent = [](const QString& right) { return Value("SELECT rigParent_rigID FROM _RightObjects WHERE rigID='" + right + "'"); };
    ASSERT_TRUE(tree.LocateKey(persons));
    const TfwTreeListNode below = list.FocusedNode();
    ASSERT_TRUE(tree.LocateKey(forms));
    tree.StartDrag();
    EXPECT_FALSE(tree.CanDropOn(below));
    EXPECT_TRUE(tree.CanDropOn({}));
    tree.MoveDragged({});
    EXPECT_TRUE(parent(forms).IsNull());
    EXPECT_EQ(parent(persons), Variant(forms));
}
