// Containers without a master: on pages, by a combo box, and docked side by side.
#include "controls/combo_edit.h"
#include "forms/dock_container.h"
#include "viewer_test.h"
#include <QApplication>
#include <QDialog>
#include <QTimer>

struct SideBySideTest : ViewerTest {
    static constexpr int kCombo = 2, kPages = 3, kDocked = 4;
    SideBySideTest()
    {
        for (const char* name : {"frmList", "frmSecond", "frmThird"}) {
            StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"}, name);
            GetDB().Run("UPDATE _LangText SET lntShortText=@name WHERE lntObjectID=dbo.FormName2FormID(@name)", {{"name", name}});
        }
    }
    // A click on its menu entry, or somebody who asks for one of its screens
    TfwFormContainer* OpenContainer(const QString& wanted = {}, bool newWindow = false)
    {
        if (!main) {
            OpenMainWindow();
            GetForms()->RegisterEditForm<TfrmItemEdit>("frmItemEdit");
            kit::shown(main.get());
        }
        TfwParams params;
        if (!wanted.isEmpty()) params.SetValue("cp_ActiveInnerForm", wanted);
        const CreationContext click({.NewWindow = newWindow});
        GetForms()->OpenContainer("frmAll", {}, params);
        Settle();
        return dynamic_cast<TfwFormContainer*>(GetForms()->FindOpenForm("frmAll"));
    }
    static TfwViewer& Shown(const TfwFormContainer& container) { return dynamic_cast<TfwViewer&>(*container.GetActiveForm()); }
    static TfwViewer& Inner(const TfwFormContainer& container, const char* name)
    {
        return dynamic_cast<TfwViewer&>(*container.findChild<QWidget*>(name));
    }
    // As after the seconds of RefreshTimer
    static void TimePasses(const TfwFormContainer& container)
    {
        container.findChild<QTimer*>("tmrRefresh")->start(0);
        Settle();
    }
};

TEST_F(SideBySideTest, AnotherPageIsShownOnceThePresentOneLetsGo)
{
    StoreForm("frmSecret", "Tajné", true);
    LogInAs("novak");
    for (const int type : {kPages, kCombo}) {
        SCOPED_TRACE(type);
        StoreContainer({"frmSecret", "frmSecond", "frmThird"}, {"frmList"}, "FixedTabWidth=90", type);
        main.reset();
        TfwFormContainer* const container = OpenContainer("frmThird");
        ASSERT_TRUE(container) << observer.messages.join('|').toStdString();
        auto& pages = dynamic_cast<TfwPageControl&>(*container->findChild<QWidget*>("pgcForm"));
        auto* const combo = dynamic_cast<TfwComboBox*>(container->findChild<QWidget*>("edForms"));
        const auto shown = [&] {
            EXPECT_TRUE(!combo || combo->Text() == pages.GetActivePage()->Caption());
            EXPECT_EQ(container->GetActiveForm()->GetFormName(), pages.GetActivePage()->Caption());
            return container->GetActiveForm()->GetFormName();
        };
        EXPECT_EQ(shown(), "frmThird");
        EXPECT_EQ(pages.PageCount(), combo ? 4 : 3) << "without the one that he may not see";
        EXPECT_TRUE(combo || pages.tabBar()->tabRect(1).width() == 90);

        Shown(*container).SwitchPage(1);
        TfrmItemEdit::refused = "špatně";
        Type(Shown(*container), "špatně");
        observer.answer = DialogResult::Yes;
        OpenContainer("frmSecond");
        EXPECT_EQ(shown(), "frmThird");
        if (combo)
            combo->SetItemIndex(0);
        else
            pages.setCurrentIndex(0);
        EXPECT_EQ(shown(), "frmThird");
        EXPECT_EQ(Form(Shown(*container)).GetFieldValue("name"), "špatně");

        TfrmItemEdit::refused.clear();
        OpenContainer("frmSecond");
        EXPECT_EQ(shown(), "frmSecond");
        EXPECT_EQ(NameOf(1), "špatně");
        OpenContainer("frmSecret");
        EXPECT_EQ(shown(), "frmSecond");
        OpenContainer(); // who asks for none finds the one that was there
        EXPECT_EQ(shown(), "frmSecond");
        pages.GoToPage(pages.PageCount() - 1);
        EXPECT_EQ(shown(), "frmThird");
        EXPECT_EQ(Shown(*container).GetRecordCount(), kRows) << "its data are open again";
        EXPECT_TRUE(container->CloseForm());
        Settle();
    }
}

// Reads only when it is opened anew, as screens do that come forward as they are.
class TfrmReadsOnce : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    bool isOpen = false;
    bool ApplyCallParams(const TfwParams&, bool repeated) override { return isOpen = isOpen || !repeated; }
    void FormClosing() override { isOpen = false; }
};

TEST_F(SideBySideTest, WhoeverReturnsToAPageFindsItsData)
{
    StoreForm("frmOnce", "frmOnce");
    for (const int type : {kPages, kCombo}) {
        StoreContainer({"frmSecond"}, {"frmOnce"}, {}, type);
        main.reset();
        OpenMainWindow();
        GetForms()->RegisterMDIForm<TfrmReadsOnce>("frmOnce");
        TfwFormContainer* const container = OpenContainer("frmOnce");
        ASSERT_TRUE(container);
        auto& pages = dynamic_cast<TfwPageControl&>(*container->findChild<QWidget*>("pgcForm"));
        const int first = pages.currentIndex();
        pages.GoToPage(first + 1);
        pages.GoToPage(first);
        ASSERT_EQ(pages.currentIndex(), first);
        EXPECT_TRUE(dynamic_cast<TfrmReadsOnce&>(*container->GetActiveForm()).isOpen) << type;
        EXPECT_TRUE(container->CloseForm());
        Settle();
    }
}

TEST_F(SideBySideTest, ADashboardReadsItsDataAgainButTakesNothingFromWhoIsTyping)
{
    StoreContainer({"frmSecond"}, {"frmList"}, "RefreshTimer=5", kDocked);
    TfwFormContainer* const container = OpenContainer();
    ASSERT_TRUE(container) << observer.messages.join('|').toStdString();
    EXPECT_EQ(container->findChild<QTimer*>("tmrRefresh")->interval(), 10000);
    TfwViewer &list = Inner(*container, "frmList"), &second = Inner(*container, "frmSecond");
    const auto names = [&] { return list.GetFieldValue("name").ToText() + '|' + second.GetFieldValue("name").ToText(); };
    const auto rename = [](const char* name) { GetDB().Run("UPDATE t SET name=@name", {{"name", name}}); };
    View(list).DataController.FocusRecord(3);
    second.SwitchPage(1);
    Type(second, "psáno");

    rename("jinde");
    TimePasses(*container);
    EXPECT_EQ(names(), "jinde|name 1");
    EXPECT_EQ(Form(second).GetFieldValue("name"), "psáno");
    EXPECT_EQ(list.GetFieldValue("id"), 4) << "the row is the same";

    // A question is about the row that was current when it was asked.
    QDialog question(main.get());
    question.setModal(true);
    question.show();
    GetDB().Run("DELETE FROM t WHERE id=4");
    TimePasses(*container);
    EXPECT_EQ(list.GetFieldValue("id"), 4);
    question.close();
    EXPECT_TRUE(kit::becomes([&] { return list.GetFieldValue("id") != 4; })) << "it was put off";

    // In the background it waits.
    container->NotifyApplicationActivated(false);
    rename("zatím");
    TimePasses(*container);
    EXPECT_EQ(names(), "jinde|name 1");
    container->NotifyApplicationActivated(true);
    EXPECT_EQ(names(), "zatím|name 1");

    // Whose record somebody else deleted must not type into the next one.
    observer.answer = DialogResult::No;
    second.CheckPendingChanges(true);
    ASSERT_TRUE(second.ViewerFlag());
    GetDB().Run("DELETE FROM t WHERE id=1");
    TimePasses(*container);
    EXPECT_FALSE(second.ViewerFlag());
}

TEST_F(SideBySideTest, AClickBesideAnUnsavedRecordCanBeTakenBack)
{
    StoreContainer({"frmSecond"}, {"frmList"}, {}, kDocked);
    TfwFormContainer* const container = OpenContainer();
    ASSERT_TRUE(container) << observer.messages.join('|').toStdString();
    TfwViewer &list = Inner(*container, "frmList"), &second = Inner(*container, "frmSecond");
    second.GetMainGrid()->setFocus();
    second.SwitchPage(1);
    Type(second, "psáno");
    for (const DialogResult answer : {DialogResult::Cancel, DialogResult::No}) {
        SCOPED_TRACE(int(answer));
        const bool stays = answer == DialogResult::Cancel;
        observer.messages.clear();
        observer.answer = answer;
        list.GetMainGrid()->setFocus();
        Settle();
        EXPECT_EQ(observer.messages.size(), 1);
        EXPECT_EQ(container->GetActiveForm(), stays ? &second : &list);
        EXPECT_EQ((stays ? second : list).isAncestorOf(QApplication::focusWidget()), true);
        EXPECT_EQ(Form(second).GetFieldValue("name"), stays ? "psáno" : "name 1");
    }
}

TEST_F(SideBySideTest, AStoredArrangementFitsScreensThatCameAndWent)
{
    StoreContainer({"frmSecond", "frmThird"}, {"frmList"}, {}, kDocked);
    const auto docks = [](const TfwFormContainer& container) {
        return dynamic_cast<TfwDockingManager*>(container.findChild<QWidget*>("dckManager"));
    };
    const auto panel = [&](const TfwFormContainer& container, const QString& name) {
        return container.findChild<QDockWidget*>("dkp" + name);
    };
    TfwFormContainer* container = OpenContainer();
    ASSERT_TRUE(container) << observer.messages.join('|').toStdString();
    const auto at = [&](const char* name) { return panel(*container, name)->geometry(); };
    EXPECT_LT(at("frmList").bottom(), at("frmSecond").top());
    EXPECT_LT(at("frmSecond").bottom(), at("frmThird").top());
    docks(*container)->addDockWidget(Qt::TopDockWidgetArea, panel(*container, "frmThird"), Qt::Horizontal);
    Settle();
    docks(*container)->resizeDocks({panel(*container, "frmList"), panel(*container, "frmThird")}, {450, 300}, Qt::Horizontal);
    Settle();
    ASSERT_LT(at("frmList").right(), at("frmThird").left());
    const int width = at("frmThird").width();
    container->GetActiveForm()->findChild<QAction*>("actSaveLayout")->trigger();
    container->CloseForm();
    main.reset();

    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"}, "frmNew");
    StoreContainer({"frmThird", "frmNew"}, {"frmList"}, {}, kDocked);
    container = OpenContainer();
    OpenContainer({}, true);
    for (TfwAdvancedForm* window : GetFormsSys().GetOpenForms())
        if (auto* const opened = dynamic_cast<TfwFormContainer*>(window)) {
            SCOPED_TRACE(window->objectName().toStdString());
            container = opened;
            EXPECT_EQ(docks(*container)->Panels().size(), 3u);
            EXPECT_LT(at("frmList").right(), at("frmThird").left());
            EXPECT_EQ(at("frmThird").width(), width);
            EXPECT_LT(at("frmList").bottom(), at("frmNew").top());
            EXPECT_TRUE(panel(*container, "frmNew")->isVisible());
        }
}
