// Containers that administrators make: from their typing to the window that opens, and what is refused.
#include "admin/containers.h"
#include "admin_test.h"
#include "controls/control_data.h"
#include "controls/page_control.h"
#include "forms/form_container.h"
#include "forms/viewer.h"
#include <QMenu>
#include <QTabBar>

// Works on one container window at a time: Open sets it, and the helpers below reach into the
// window opened last.
struct ContainersTest : AdminTest {
    TfwFormContainer* window = nullptr;

    // Returns void because the ASSERT macros of GoogleTest need that. The container just opened is
    // taken to be the last of the open forms.
    void Open(const char* name = "frmContainersContainer")
    {
        if (!main) OpenMainWindow();
        ASSERT_TRUE(kit::shown(main.get()));
        ASSERT_TRUE(GetForms()->OpenContainer(name));
        window = dynamic_cast<TfwFormContainer*>(GetFormsSys().GetOpenForms().back());
        ASSERT_TRUE(window);
        Work();
    }
    // Fits only the window that Open shows by default: over another master form the cast to a
    // reference throws.
    TfrmContainers& List() const { return dynamic_cast<TfrmContainers&>(*window->GetMasterForm()); }
    TfrmContainerRegister& Members() const { return *DescendantsOf<TfrmContainerRegister>(*window).at(0); }
    // Post may throw instead of returning false; the new row then stays pending until the caller
    // cancels it. A null group leaves cns_otgID to the program.
    bool Save(const char* name, const Variant& group = {}) const
    {
        if (!List().Rows().Append()) return false;
        List().Rows().SetValue("cnsName", name);
        List().Rows().SetValue("lntShortText", "Vlastní");
        List().Rows().SetValue("cnsType", 1);
        if (!group.IsNull()) List().Rows().SetValue("cns_otgID", group);
        return List().Rows().Post();
    }
};

// Follows a container from its typed name through its properties and two member forms to the
// window that opens by that name.
TEST_F(ContainersTest, AnOwnOneOpensAfterTheNextStart)
{
    Open();
    ASSERT_TRUE(Save("mojeOsoby"));
    Work();
    ASSERT_TRUE(List().View().Controller.SetFocusedItem(List().View().GetColumnByFieldName("cnsProperties")));
    List().Rows().Edit();
    // Starts with one known property and one the dialog does not show being edited. The text
    // expected at the end keeps Own in its place, has UsePages switched to 1 and gains the other
    // properties behind them.
    List().Rows().SetValue("cnsProperties", "UsePages=0;Own=a b");
    {
        // Prepared before the keys are sent, since its condition waits for the dialog that those
        // keys bring up.
        const Steps steps({[] { return Shown("frmContainerProp") && kit::shown(Shown("UsePages")); },
            [this] {
                EXPECT_FALSE(Shown("RefreshTimer")) << "of docked ones";
                Shown("UsePages")->setFocus();
                Keys({Qt::Key_Space});
                return TypeInto("FixedTabWidth", "120") && Press("btnOK");
            }});
        List().Grid().setFocus();
        Keys({Qt::Key_F2});
        Keys({Qt::Key_Return}, Qt::ControlModifier);
        Work();
    }
    List().SaveRecord();
    // The form marked as master here is the one that GetMasterForm must return after the restart.
    for (const auto& [form, isMaster] : {std::pair("frmOsobaViewer", true), {"frmPracPomerViewer", false}}) {
        ASSERT_TRUE(Members().Rows().Append());
        Members().Rows().SetValue("ctrFrmName", form);
        Members().Rows().SetValue("ctrIsMaster", isMaster);
        ASSERT_TRUE(Members().Rows().Post());
    }
    List().Rows().Edit();
    List().Rows().SetValue("lntShortText", "Moje osoby");
    EXPECT_TRUE(List().Rows().Post()) << "nobody else has changed it";
    EXPECT_EQ(
        Rows("SELECT cnsProperties,otgLevel,COUNT(*) FROM _Containers INNER JOIN _ObjectGroup ON otgID=cns_otgID INNER JOIN _LangText "
             "ON lntObjectID=cnsID AND lnt_obtID=5 WHERE cnsName='mojeOsoby' GROUP BY cnsProperties,otgLevel"),
        QStringList("UsePages=1;Own=a b;HideSinglePage=0;FixedTabWidth=120;RefreshTimer=0|1|2"));

    // Deletes the open forms, so window points to nothing until Open sets it again.
    WorkAs("admin", kPassword);
    Open("mojeOsoby");
    EXPECT_EQ(window->GetMasterForm()->GetFormName(), "frmOsobaViewer");
}

// Two members differ only in their ctrID, so a container that told its forms apart by name would
// show one viewer instead of two.
TEST_F(ContainersTest, MayShowAScreenTwice)
{
    GetDB().Run("INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID) SELECT 'D','dvakrat',4,sogID FROM _Organization"
                " INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName) VALUES ('1','D','frmZdravPojViewer'),('2','D',"
                "'frmZdravPojViewer')");
    Open("dvakrat");
    EXPECT_EQ(DescendantsOf<TfwViewer>(*window).size(), 2u);
}

// Each page must have rows on every visit, not just when it is first shown.
TEST_F(ContainersTest, APageThatOneReturnsToShowsItsRows)
{
    GetDB().Run("INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID) SELECT 'P','stranky',3,sogID FROM _Organization"
                " INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName,ctrOrder) VALUES ('1','P','frmZdravPojViewer',1),('2','P',"
                "'frmOsobaViewer',2)");
    Open("stranky");
    QTabBar& tabs = *window->findChild<TfwPageControl*>("pgcForm")->tabBar();
    // The third click is the one that matters: it returns to page 1 after page 0 has been in
    // front.
    for (const int page : {1, 0, 1}) {
        kit::click(&tabs, tabs.tabRect(page).center().x(), tabs.tabRect(page).center().y());
        Work();
        EXPECT_GT(window->GetActiveForm()->GetRecordCount(), 0) << page;
    }
}

// First a context view is added below a chosen form, then that form is opened and the view is
// called from its menu.
TEST_F(ContainersTest, ContextViewsBelongToTheFormAbove)
{
    Open("frmFormsContainer");
    const Variant form = Value("SELECT dbo.FormName2FormID('frmOsobaViewer')");
    auto& forms = dynamic_cast<TfwViewer&>(*window->GetMasterForm());
    ASSERT_TRUE(forms.LocateKey(form));
    forms.SwitchPage(1);
    Work();
    ClickPage("Kontextové pohledy");
    Work();
    const TfrmContextViews& views = *DescendantsOf<TfrmContextViews>(*window).at(0);
    EXPECT_EQ(views.View().VisibleItems().at(0)->FieldName(), "lntShortText");
    // The column is hidden and the test never fills it, so the id found in the database afterwards
    // must come from the form selected above.
    EXPECT_FALSE(views.View().GetColumnByFieldName("cxv_frmID")->Visible());
    ASSERT_TRUE(views.Rows().Append());
    views.Rows().SetValue("lntShortText", "Poměry");
    views.Rows().SetValue("cxvContextView", "frmPracPomerViewer");
    views.Rows().SetValue("cxvCtxFilter", "AND kda_kdoId=#MDST_kdoId#");
    ASSERT_TRUE(views.Rows().Post());
    EXPECT_EQ(Value("SELECT cxv_frmID FROM _ContextViews WHERE cxvContextView='frmPracPomerViewer'"), form);

    // Opened only after the view is stored, so that its menu can offer it.
    GetForms()->OpenForm("frmOsobaViewer");
    Work();
    // Kept because the action changes the active form; comparing the two later proves that another
    // window has opened.
    TfwMDIForm* const persons = GetActiveMDIForm();
    persons->GetContextViewsMenu()->actions().front()->trigger();
    Work();
    const auto* const employments = dynamic_cast<TfwViewer*>(GetActiveMDIForm());
    ASSERT_TRUE(employments && employments != persons);
    EXPECT_EQ(employments->GetRecordCount(), 1);
    EXPECT_TRUE(employments->ViewerFlag()) << "the only one is shown";
}

// The refused names are empty, start with a digit, hold a space, hold an accented letter, or
// differ from a saved one in case alone.
TEST_F(ContainersTest, HaveNamesOfTheirOwnInTheirGroup)
{
    Open();
    ASSERT_TRUE(Save("mojeOsoby"));
    for (const char* const name : {"", "1moje", "moje osoby", "mojeŽeny", "MOJEOSOBY"}) {
        EXPECT_THROW(Save(name), Error) << name;
        // Drops the refused row, which would otherwise still be pending when the next name is
        // appended.
        List().Rows().Cancel();
    }
    // The same name is accepted here because the group is another one: the default group has level
    // 1, as the first test shows.
    EXPECT_TRUE(Save("MojeOsoby", Value("SELECT otgID FROM _ObjectGroup WHERE otgLevel=2")));
    EXPECT_TRUE(Save("frmOsobaContainer")) << "counts before the shipped one";
}

// Deleting a container must also remove its member forms and its texts, which the three counts
// cover.
TEST_F(ContainersTest, TakeTheirFormsWithThem)
{
    Open();
    const auto counts = [] {
        // UNION ALL keeps a row for each table even when two counts are equal.
        return Rows("SELECT COUNT(*) FROM _Containers UNION ALL SELECT COUNT(*) FROM _ContainerRegister UNION ALL SELECT COUNT(*) FROM "
                    "_LangText WHERE lnt_obtID=5");
    };
    const QStringList before = counts();
    ASSERT_TRUE(Save("mojeOsoby"));
    // One id serves both as the member's own key and as its link to the container.
    GetDB().Run("INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName) VALUES (@id,@id,'frmOsobaViewer')",
        {{"id", List().Rows().Value("cnsID")}});
    kit::answer("Ano", [&] { List().DeleteRecord(); });
    EXPECT_EQ(counts(), before);
}

// The user is put into the group of administrators before the window opens, so what is refused
// here is refused to an administrator too.
TEST_F(ContainersTest, WhatCameWithTheProgramStays)
{
    const QString boss = LogInAs("vedouci");
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user)", {{"group", kAdminGroupID}, {"user", boss}});
    Open();
    ASSERT_TRUE(List().LocateField("cnsName", "frmOsobaContainer"));
    // The answer is "OK" rather than the "Ano" that confirms a deletion: a message is expected,
    // not a question.
    kit::answer("OK", [&] { List().DeleteRecord(); });
    ASSERT_TRUE(List().Rows().Edit());
    List().Rows().SetValue("cnsName", "frmLide");
    EXPECT_THROW(List().Rows().Post(), Error);
    List().Rows().Cancel();
    // Asking for cnsValid as well would also reveal a deletion that only marks the row, and the
    // name shows that the renaming left no trace.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Containers WHERE cnsName='frmOsobaContainer' AND cnsValid<>0"), 1);
}
