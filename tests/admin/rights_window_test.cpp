// The window of groups, users and rights, worked as an administrator does.
#include "admin/rights_window.h"
#include "admin_test.h"
#include "forms/forms.h"

struct RightsWindowTest : AdminTest {
    TfrmRights& Open()
    {
        if (!main) OpenMainWindow();
        GetForms()->OpenForm("frmRights");
        Work();
        return dynamic_cast<TfrmRights&>(*GetForms()->FindOpenForm("frmRights"));
    }

    static TfwDBTreeList& List(const char* name) { return *Shown<TfwDBTreeList>(name); }
    static TfwTreeListNode Find(TfwDBTreeList& list, const QString& text)
    {
        for (int record = 0; record < list.View().DataController.RecordCount(); ++record)
            if (list.NodeOf(record).Value(list.View().Items(0)).ToText() == text) return list.NodeOf(record);
        ADD_FAILURE() << "no " << text.toStdString();
        return {};
    }
    static QRect Place(TfwDBTreeList& list, const QString& text, int column = 0)
    {
        const TfwTreeListNode node = Find(list, text);
        node.MakeVisible();
        list.SetTopLine(list.View().DataController.RowOfRecord(node.Record()));
        Work();
        return list.CellRect(node.Record(), &list.View().Items(column));
    }
    static void Choose(const char* list, const QString& text)
    {
        const QRect place = Place(List(list), text);
        kit::click(List(list).viewport(), place.left() + 20, place.center().y());
        Work();
    }
    static void ClickMark(const char* list, const QString& text)
    {
        const QRect place = Place(List(list), text);
        kit::click(List(list).viewport(), place.left() - 6, place.center().y());
        Work();
    }
};

TEST_F(RightsWindowTest, AGroupGetsAListThatOthersLose)
{
    TfrmRights& window = Open();
    const auto fill = [](const char* editor, const char* text) { return [=] { return TypeInto(editor, text); }; };
    const auto ok = [] { return Press("btnOK"); };
    {
        const Steps steps({fill("edtName", "Personalisté"), ok});
        EXPECT_TRUE(RunAction(window, "actAddGroup"));
    }
    {
        const Steps steps(
            {fill("edtLogin", "novakova"), fill("edtName", "Jana Nováková"), fill("edPsw1", "heslo123"), fill("edPsw2", "heslo123"), ok});
        EXPECT_TRUE(RunAction(window, "actAddUser"));
    }
    // The new user is chosen; she joins the new group.
    ClickMark("vtrGroups", "Personalisté");
    Choose("vtrGroups", "Všichni uživatelé");
    for (const char* right : {"Osoby [A]", "Osoby [F]"}) ClickMark("vtrRights", right); // full, then for forms read-only
    ClickMark("vtrRights", "Osoby [F]");
    Choose("vtrGroups", "Personalisté");
    for (const char* right : {"Osoby [A]", "Osoby [F]", "Osoby [F]"}) ClickMark("vtrRights", right);

    const QString granted = "SELECT usgName,ugrReadOnly FROM _UsrGrpRights INNER JOIN _UsersGroups ON usgID=ugr_usgID INNER JOIN "
                            "dbo.RightNames(1029) ON rigID=ugr_rigID WHERE lntShortText='%1' ORDER BY usgName";
    EXPECT_EQ(Rows(granted.arg("Osoby [A]")), QStringList({"Administrátoři|False", "Personalisté|False"}));
    EXPECT_EQ(Rows(granted.arg("Osoby [F]")), QStringList({"Administrátoři|False", "Personalisté|True"}));

    WorkAs("novakova", "heslo123");
    GetForms()->OpenForm("frmOsobaViewer");
    const TfwMDIForm* const persons = GetActiveMDIForm();
    ASSERT_TRUE(persons);
    EXPECT_FALSE(persons->IsEditable());
    EXPECT_TRUE(GetMainFormIntf()->Actions().GetAction("actOsoby", true));
    EXPECT_FALSE(GetForms()->HasFormRight("frmRights", true)) << "for administrators only";

    LogInAs("jiny");
    WorkAs("jiny", "heslo123");
    EXPECT_FALSE(GetMainFormIntf()->Actions().GetAction("actOsoby", true));
    EXPECT_FALSE(GetForms()->HasFormRight("frmOsobaViewer", true));
}
