// The window of groups, users and rights, worked as an administrator does.
#include "admin/rights_window.h"
#include "admin_test.h"
#include "base/system.h"
#include "forms/forms.h"
#include "forms/lang_text_grid.h"
#include "shell/help.h"
#include <QLabel>
#include <QMenuBar>

// Works the window of rights with clicks at pixel positions and with steps for its dialogs, then
// reads what came of it mostly from the database. Open has to come first, since List finds a tree
// by name among the controls that are shown. The text of a row leads through Find to a node,
// through Place to a rectangle in the viewport, and from there to a click: Choose hits the row and
// makes it the subject, ClickMark hits the box before it and changes a grant. Which list was
// chosen from last decides what a mark means, so the order of these calls matters.
struct RightsWindowTest : AdminTest {
    // The main window is opened once for a test and then kept. The cast to a reference throws if
    // the form of that name has another class, so a test can't go on with the wrong window.
    TfrmRights& Open()
    {
        if (!main) OpenMainWindow();
        GetForms()->OpenForm("frmRights");
        Work();
        return dynamic_cast<TfrmRights&>(*GetForms()->FindOpenForm("frmRights"));
    }

    static TfwDBTreeList& List(const char* name) { return *Shown<TfwDBTreeList>(name); }
    // Compares the text of the first column record by record, so the first match counts where a
    // text occurs twice. A text that isn't found fails the test with that text in the message, and
    // the answer is an empty node.
    static TfwTreeListNode Find(TfwDBTreeList& list, const QString& text)
    {
        for (int record = 0; record < list.View().DataController.RecordCount(); ++record)
            if (list.NodeOf(record).Value(list.View().Items(0)).ToText() == text) return list.NodeOf(record);
        ADD_FAILURE() << "no " << text.toStdString();
        return {};
    }
    // The rectangle is taken last, after the scrolling and Work, because it is in coordinates of
    // the viewport and these shift with the top line.
    static QRect Place(TfwDBTreeList& list, const QString& text, int column = 0)
    {
        const TfwTreeListNode node = Find(list, text);
        node.MakeVisible();
        // The top line counts rows, not records, hence the conversion.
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
    // The box lies outside the cell, to the left of its edge. With a cell that begins at 40, this
    // clicks at 34, while Choose clicks at 60.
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
    // The editor and the text are captured by value, because the step runs later, when the dialog
    // is open and fill has long returned.
    const auto fill = [](const char* editor, const char* text) { return [=] { return TypeInto(editor, text); }; };
    const auto ok = [] { return Press("btnOK"); };
    {
        // The steps are laid ready before RunAction, as the dialog they fill opens within that
        // call. The block ends their life before the next ones are made.
        const Steps steps({fill("edtName", "Personalisté"), ok});
        EXPECT_TRUE(RunAction(window, "actAddGroup"));
    }
    {
        // End puts the caret behind whatever the box already shows, so that the password is typed
        // after it and not into the middle.
        const auto typeBehindDots = [this] {
            Shown<CustomEdit>("edPsw1")->Input()->setFocus();
            Keys({Qt::Key_End});
            kit::type(QApplication::focusWidget(), "heslo123");
            return true;
        };
        const Steps steps({fill("edtLogin", "novakova"), fill("edtName", "Jana Nováková"), typeBehindDots, fill("edPsw2", "heslo123"), ok});
        EXPECT_TRUE(RunAction(window, "actAddUser"));
    }
    // The new user is chosen; she joins the new group.
    ClickMark("vtrGroups", "Personalisté");
    Choose("vtrGroups", "Všichni uživatelé");
    // Everybody held both rights in full. One click takes the action's right away; the form's
    // right goes from full to read-only first and needs the second click below to be gone.
    for (const char* right : {"Osoby [A]", "Osoby [F]"}) ClickMark("vtrRights", right); // full, then for forms read-only
    ClickMark("vtrRights", "Osoby [F]");
    Choose("vtrGroups", "Personalisté");
    // The new group starts with nothing: one click gives the action's right in full, two bring the
    // form's right to read-only. The rows below show this as False and True.
    for (const char* right : {"Osoby [A]", "Osoby [F]", "Osoby [F]"}) ClickMark("vtrRights", right);

    // A group without a grant has no row here, so the absence of "Všichni uživatelé" from both
    // results proves the loss.
    const QString granted = "SELECT usgName,ugrReadOnly FROM _UsrGrpRights INNER JOIN _UsersGroups ON usgID=ugr_usgID INNER JOIN "
                            "dbo.RightNames(1029) ON rigID=ugr_rigID WHERE lntShortText='%1' ORDER BY usgName";
    EXPECT_EQ(Rows(granted.arg("Osoby [A]")), QStringList({"Administrátoři|False", "Personalisté|False"}));
    EXPECT_EQ(Rows(granted.arg("Osoby [F]")), QStringList({"Administrátoři|False", "Personalisté|True"}));

    // As a member of the new group she has the action in full but the form read-only: the list
    // opens, yet can't be edited.
    WorkAs("novakova", "heslo123");
    GetForms()->OpenForm("frmOsobaViewer");
    const TfwMDIForm* const persons = GetActiveMDIForm();
    ASSERT_TRUE(persons);
    EXPECT_FALSE(persons->IsEditable());
    EXPECT_TRUE(GetMainFormIntf()->Actions().GetAction("actOsoby", true));
    EXPECT_FALSE(GetForms()->HasFormRight("frmRights", true)) << "for administrators only";

    // The other side: this user was not put into the new group, so what everybody lost is missing
    // for him.
    LogInAs("jiny");
    WorkAs("jiny", "heslo123");
    EXPECT_FALSE(GetMainFormIntf()->Actions().GetAction("actOsoby", true));
    EXPECT_FALSE(GetForms()->HasFormRight("frmOsobaViewer", true));
    EXPECT_EQ(MenuEntries(*main->menuBar()).filter("Správa"), QStringList());
    // Whatever the menu "Správa" leads to, also within a container.
    const QStringList forms =
        Rows("SELECT frmName FROM _Forms INNER JOIN _ActionStruct ON acsGroup=2 INNER JOIN _Actions ON actID=acs_actID "
             "WHERE frm_pkgID='ADMN' AND frmID IN (SELECT rigObjectID FROM _RightObjects) AND (frmName=actExtInfo OR "
             "frmName IN (SELECT ctrFrmName FROM _ContainerRegister INNER JOIN _Containers ON cnsID=ctr_cnsID WHERE "
             "cnsName=actExtInfo))");
    // Without a lower bound the loop would also pass on an empty list, for instance if the query
    // no longer matched the tables.
    EXPECT_GT(forms.size(), 15);
    for (const QString& form : forms) EXPECT_FALSE(GetForms()->HasFormRight(form, true)) << form.toStdString();
}

TEST_F(RightsWindowTest, MarksSpeakOfWhatWasChosenLast)
{
    TfrmRights& window = Open();
    // Leaves out "Administrátoři", so that the results hold just what the clicks change.
    const auto granted = [](const QString& right) {
        return Rows("SELECT usgName,CAST(ugrReadOnly AS int) FROM _UsrGrpRights INNER JOIN _UsersGroups ON usgID=ugr_usgID INNER JOIN "
                    "dbo.RightNames(1029) ON rigID=ugr_rigID WHERE usgName<>'Administrátoři' AND lntShortText='"
            + right + "' ORDER BY usgName");
    };
    // For a right, a group gets all of it or nothing; what is taken back leaves no row.
    Choose("vtrRights", "Systémové číselníky [F]");
    ClickMark("vtrGroups", "Mzdová účtárna");
    EXPECT_EQ(granted("Systémové číselníky [F]"), QStringList({"Mzdová účtárna|0", "Všichni uživatelé|0"}));
    // Both hold the right in full, and one click each removes it. With a group chosen instead, a
    // form's right would have stopped at read-only on the way.
    for (const char* group : {"Mzdová účtárna", "Všichni uživatelé"}) ClickMark("vtrGroups", group);
    EXPECT_EQ(granted("Systémové číselníky [F]"), QStringList());
    ClickMark("vtrRights", "Systémové číselníky [A]");
    EXPECT_EQ(granted("Systémové číselníky [A]"), QStringList("Všichni uživatelé|0")) << "the list that was chosen from takes no marks";

    // The sum of a user's rights can only be looked at.
    Choose("vtrUsers", "Mzdová účetní (CS)");
    // The action switches to and fro. In the first round the sum is shown and the click leaves no
    // row; in the second the user's own rights are back and the same click grants one. The list
    // adds "(CS)" to the name, the table doesn't have it.
    for (const char* const expected : {"", "Mzdová účetní|0"}) {
        EXPECT_TRUE(RunAction(window, "actComplexRights"));
        ClickMark("vtrRights", "Systémové číselníky [F]");
        EXPECT_EQ(granted("Systémové číselníky [F]").join(','), expected);
    }

    // A right is hidden with all below it, and shown with all that it hangs below.
    const auto clickFlag = [](const char* right) {
        const QRect flag = Place(List("vtrRights"), right, 1);
        kit::answer("Ano", [&] { kit::click(List("vtrRights").viewport(), flag.center().x(), flag.center().y()); }); // that many change
        Work();
    };
    clickFlag("Akce");
    // A right with rigAdmin=0 counts as shown. The query takes the actions and their common parent
    // "Akce".
    const QString shownActions = "SELECT lntShortText FROM dbo.RightNames(1029) WHERE rigAdmin=0 AND (rig_obtID=6 OR lntShortText='Akce')";
    EXPECT_EQ(Rows(shownActions), QStringList());
    // After the first click none of them is shown. This one brings back "Osoby [A]" and "Akce"
    // above it, while the other actions stay hidden.
    clickFlag("Osoby [A]");
    EXPECT_EQ(Rows(shownActions + " ORDER BY 1"), QStringList({"Akce", "Osoby [A]"}));
}

// The first user is the current row of the list from the start, while the boxes show the rights of a group.
TEST_F(RightsWindowTest, AClickOnTheCurrentRowChoosesItToo)
{
    TfrmRights& window = Open();
    TfwDBTreeList& users = List("vtrUsers");
    const QString user = users.FocusedNode().Value(users.View().Items(0)).ToText();
    // Looks through the labels of the whole window, so the test needs no name of a label. The
    // colon before the subject keeps a longer name with the same ending from matching.
    const auto isTold = [&](const QString& subject) {
        return std::ranges::any_of(
            window.findChildren<QLabel*>(), [&](const QLabel* label) { return label->text().endsWith(": " + subject); });
    };
    EXPECT_TRUE(isTold("Administrátoři"));
    const QString holders =
        "SELECT usgName FROM _UsrGrpRights INNER JOIN _UsersGroups ON usgID=ugr_usgID INNER JOIN dbo.RightNames(1029) ON "
        "rigID=ugr_rigID WHERE lntShortText='Osoby [A]' ORDER BY usgType,usgName";
    const QStringList before = Rows(holders);
    // The row has the focus already, so no change of row can tell the window of the choice; the
    // click itself must do it.
    Choose("vtrUsers", user);
    EXPECT_TRUE(isTold(user));
    ClickMark("vtrRights", "Osoby [A]");
    // The part before " (" is the name as the table has it: "Mzdová účetní (CS)" would give
    // "Mzdová účetní". The user is expected in front, as the query sorts by usgType before the
    // name.
    EXPECT_EQ(Rows(holders), QStringList(user.section(" (", 0, 0)) + before);
    EXPECT_TRUE(isTold(user)) << "a box chooses nothing";
    EXPECT_FALSE(FindBesideProgram("HELP/" + CurrentHelpTopic() + ".html").isEmpty());
}

TEST_F(RightsWindowTest, RightsAreAddedMovedAndDeleted)
{
    TfrmRights& window = Open();
    // Sets the value straight into the editor instead of typing it. If the editor isn't shown, the
    // step answers false.
    const auto choose = [](const char* editor, const Variant& key) {
        return [=] {
            auto* const edit = Shown<CustomEdit>(editor);
            if (edit) edit->SetEditValue(key);
            return edit != nullptr;
        };
    };
    const auto typeName = [this](const char* text) {
        return [this, text] {
            auto* const texts = Shown<LangTextGrid>("grdLang");
            if (!texts) return false;
            texts->setFocus();
            // Puts the focus into the second column first, since the typing that follows goes to
            // the focused item.
            texts->ActiveView()->Controller.SetFocusedItem(&texts->ActiveView()->Items(1));
            Type(QString::fromUtf8(text));
            return true;
        };
    };
    const auto press = [](const char* button) { return [=] { return Press(button); }; };
    const auto answer = [](const char* text, const char* button) { return [=] { return Answer(text, button); }; };
    // Runs when the steps are put together, not when they are carried out, so the right has to
    // exist by then.
    const auto keyOf = [](const char* right) {
        return Value("SELECT rigID FROM dbo.RightNames(1029) WHERE lntShortText='" + QString::fromUtf8(right) + "'");
    };
    // Joins the names to themselves, r for the right and p for its parent. The answer is empty if
    // the right has no parent or doesn't exist, and the end of the test relies on the latter.
    const auto placeOf = [](const char* right) {
        return Rows(
            "SELECT p.lntShortText FROM dbo.RightNames(1029) r INNER JOIN dbo.RightNames(1029) p ON p.rigID=r.rigParent_rigID WHERE "
            "r.lntShortText='"
            + QString::fromUtf8(right) + "'")
            .join(',');
    };
    const Variant persons = Value("SELECT frmID FROM _Forms WHERE frmName='frmOsobaViewer'");
    Choose("vtrRights", "Osoby [F]");
    {
        // The form has a right already, so the first attempt is refused. The dialog stays open,
        // and the same steps go on with another type and a typed name.
        const Steps steps({choose("cboObjectTypeID", 3), choose("cboObjectID", persons), press("btnOK"),
            answer("Práva k tomuto objektu již existují.", "OK"), choose("cboObjectTypeID", 2), typeName("Rodná čísla"), press("btnOK")});
        EXPECT_TRUE(RunAction(window, "actAddRight"));
    }
    // The new right hangs below the one that was chosen when the action ran.
    EXPECT_EQ(placeOf("Rodná čísla"), "Osoby [F]");
    EXPECT_EQ(Rows("SELECT lntShortText FROM dbo.RightNames(1033) WHERE rigID='" + keyOf("Rodná čísla").ToText() + "'"),
        QStringList("Rodná čísla"))
        << "a language without a text gets the one that is there";
    Choose("vtrGroups", "Administrátoři");
    // Nobody marked the new right for the administrators, yet it is among their grants.
    EXPECT_EQ(
        Value("SELECT COUNT(*) FROM dbo.RightGrants('" + QString(kAdminGroupID) + "',0) WHERE ID='" + keyOf("Rodná čísla").ToText() + "'"),
        1);

    Choose("vtrRights", "Formuláře");
    {
        // "Formuláře" stands above "Rodná čísla", so the change would close a ring. After the
        // refusal the dialog is still open and has to be cancelled.
        const Steps steps({choose("cboParentID", keyOf("Rodná čísla")), press("btnOK"),
            answer("Nelze nastavit právo jako podřízené svému podřízenému.", "OK"), press("btnCancel")});
        EXPECT_TRUE(RunAction(window, "actEditRight"));
    }
    EXPECT_EQ(placeOf("Formuláře"), "Práva");
    Choose("vtrRights", "Rodná čísla");
    {
        const Steps steps({choose("cboParentID", keyOf("Akce")), press("btnOK")});
        EXPECT_TRUE(RunAction(window, "actEditRight"));
    }
    EXPECT_EQ(placeOf("Rodná čísla"), "Akce");
    kit::answer("Ano", [&] { EXPECT_TRUE(RunAction(window, "actDelRight")); });
    EXPECT_EQ(placeOf("Rodná čísla"), "");
}
