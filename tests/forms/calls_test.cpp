// Screens that call others: from a field, as context views, for a record that was picked.
#include "base/texts.h"
#include "controls/control_data.h"
#include "controls/edit_buttons.h"
#include "controls/lookup_edit.h"
#include "forms/modal_form.h"
#include "forms/toolbar_proxy.h"
#include "forms_test.h"
#include "shell/notify_program.h"
#include <QLocalServer>
#include <QLocalSocket>
#include <QTimer>

namespace {

// Closes itself as accepted: the timer of zero length set while showing fires once the dialog's
// event loop runs, so a modal call comes back without a user.
class TfrmQuickDialog : public TfwModalForm {
public:
    void showEvent(QShowEvent* event) override
    {
        QTimer::singleShot(0, this, &QDialog::accept);
        TfwModalForm::showEvent(event);
    }
};

// Empties the register first, so the given form is the only one that can be called, and only for
// fields ending in "kind".
void StoreCall(const char* form)
{
    GetDB().Run("DELETE FROM _FormCallRegister INSERT INTO _FormCallRegister (fcrID,fcrFormName,fcrFieldNameEnd) VALUES ('F',@form,'kind')",
        {{"form", form}});
}

// The editor's own button comes first, the one added for the call second, hence index 1.
void ClickSecondButton(const CustomEdit& edit)
{
    EditButtonBox* const buttons = DescendantsOf<EditButtonBox>(edit).at(0);
    const QPoint at = buttons->ButtonRect(1).center();
    kit::click(buttons, at.x(), at.y());
}

// frmItems is the master of a container, in the group "3".
void StoreContainer()
{
    GetDB().Run("INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID) VALUES ('C','frmAll',1,@group)"
                " INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName,ctrIsMaster,ctrGroup) VALUES ('R','C','frmItems',1,'3')",
        {{"group", kBaseObjectGroupID}});
}

}

TEST_F(FormsTest, AButtonInAnEditorOrACellCallsTheFormOfItsValue)
{
    StoreCall("frmItems");
    StoreForm("frmCaller", "Volající");
    OpenMainWindow();
    // The caller is of the same class as the called form but has another name, so looking up
    // "frmItems" below can't find the caller by mistake.
    GetForms()->RegisterMDIForm<TfrmItems>("frmCaller");
    GetForms()->OpenForm("frmCaller");
    TfrmItems& caller = *Items("frmCaller");
    TfwGridColumn& column = *caller.View().GetColumnByFieldName("kind");
    TfwDBLookupComboBox editor(&caller.Client());
    editor.BindTo(caller.source, "kind");
    editor.show();
    column.SetPropertiesClass("TfwLookupComboBoxProperties");
    for (QObject* control : {static_cast<QObject*>(&editor), static_cast<QObject*>(&column)}) {
        auto& settings = dynamic_cast<LookupProperties&>(*GetControlProperties(control));
        settings.KeyFieldNames = "id";
        AddFormCall(caller, *control, "name"); // no form supplies names
        // Fewer than two rather than none, as a lookup has a button of its own. The call for
        // "kind" then adds the second, which is clicked below.
        EXPECT_LT(settings.Buttons().size(), 2u);
        AddFormCall(caller, *control, "kind");
    }
    // Raised before each use: the editor gets 5 and the cell 6, so the second round can't pass on
    // the value left by the first.
    int chosen = 4;
    for (const bool inCell : {false, true}) {
        if (inCell) {
            caller.View().Controller.SetFocusedItem(&column);
            // A cell has an editor only while it is being edited, so it must be opened before its
            // button can be clicked.
            ASSERT_TRUE(caller.View().Site()->OpenEditor());
        }
        ClickSecondButton(inCell ? *caller.View().Site()->Editor() : editor);
        TfrmItems* const called = Items("frmItems");
        ASSERT_TRUE(called) << inCell;
        Settle();
        called->LocateKey(++chosen);
        called->ReturnValue();
        Settle();
        EXPECT_TRUE(caller.isEnabled());
        EXPECT_EQ(caller.GetFieldValue("kind"), chosen) << inCell;
        EXPECT_EQ(caller.focusWidget() == editor.Input(), !inCell) << "the user goes on where he was";
    }
}

TEST_F(FormsTest, ADialogCalledFromAFieldLeavesTheCallerUsable)
{
    StoreCall("frmDialog");
    OpenMainWindow();
    GetForms()->RegisterModalForm<TfrmQuickDialog>("frmDialog");
    GetForms()->OpenForm("frmItems");
    GetForms()->CallForm(*Items(), Items()->View().GetColumnByFieldName("kind"), true, "id", "kind");
    // A called screen keeps its caller disabled until it closes. A dialog is over when the call
    // returns, so the caller must be usable at once.
    EXPECT_TRUE(Items()->isEnabled());
}

TEST_F(FormsTest, ContextViewsShowWhatBelongsToTheRecord)
{
    QString form;
    GetDB().GetStr("SELECT frmID FROM _Forms WHERE frmName='frmItems'", form);
    StoreForm("frmOther", "Jiné");
    StoreContainer();
    // Judged for the first record, whose kind is 1: "KIND=1" holds in spite of its capitals,
    // "kind=0" doesn't, an empty condition always lets the view through, and "kind" alone is no
    // condition and must be reported.
    const struct {
        const char *caption, *target, *condition;
    } views[] = {{"Stejný druh", "frmOther", "KIND=1"}, {"Sudé", "frmOther", "kind=0"}, {"V okně", "frmAll.frmItems", ""},
        {"Chybný", "frmOther", "kind"}};
    // The count of rows stored so far serves as the order (0, 1, 2, 3), so the menu keeps the
    // order of the array and both can share an index below.
    for (const auto& view : views)
        GetDB().Run("INSERT INTO _ContextViews (cxvID,cxv_frmID,cxvContextView,cxvCtxFilter,cxvVisibilityCondition,cxvOrder) VALUES "
                    "(@caption,@form,@target,'kind=#MDST_kind# AND name<>#MDST_name#',@condition,(SELECT COUNT(*) FROM _ContextViews))"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (33,1029,@caption,@caption)",
            {{"caption", view.caption}, {"form", form}, {"target", view.target}, {"condition", view.condition}});
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmItems>("frmOther");
    GetForms()->OpenForm("frmItems");
    TfrmItems& caller = *Items();
    QMenu& menu = static_cast<TfwToolBarProxy&>(caller.ToolBar()).GetContextViewsMenu();
    // Conditions are judged when the menu is about to show. Emitting the signal brings that about
    // without a popup on the screen, and the messages are cleared so that only those of this round
    // are seen.
    const auto offered = [&] {
        observer.messages.clear();
        emit menu.aboutToShow();
        QStringList shown;
        for (const QAction* action : menu.actions())
            if (action->isVisible()) shown.append(action->text());
        return shown;
    };
    EXPECT_EQ(offered(), (QStringList{"Stejný druh", "V okně"}));
    EXPECT_EQ(observer.messages, QStringList("Chybná podmínka pro zobrazení contextového pohledu."));

    // The two offered views. Hidden actions stay in the menu and count too, so "V okně" is at 2,
    // not at 1.
    for (const int index : {0, 2}) {
        menu.actions().at(index)->trigger();
        Settle();
        TfwMDIForm* const view = GetActiveMDIForm();
        ASSERT_TRUE(view && view != &caller) << observer.messages.join('|').toStdString();
        EXPECT_FALSE(caller.isEnabled());
        EXPECT_FALSE(view->ToolBar().GetReturnValueAction().GetVisible());
        Variant filter;
        EXPECT_TRUE(view->GetParamValue(":CtxFilter", filter));
        // The placeholders are filled from the caller's record: the number goes in bare, the text
        // in quotes.
        EXPECT_EQ(filter, "kind=1 AND name<>'name 1'");
        // A view inside a container has neither the caption nor the closing to itself; both belong
        // to the container's window.
        TfwAdvancedForm* const window = view->Container() ? static_cast<TfwAdvancedForm*>(view->Container()) : view;
        EXPECT_EQ(window->windowTitle(), QString("Položky -> ") + views[index].caption);
        EXPECT_TRUE(window->CloseForm());
        Settle();
        EXPECT_TRUE(caller.isEnabled());
        EXPECT_EQ(GetActiveMDIForm(), &caller);
        EXPECT_TRUE(caller.grid->isAncestorOf(caller.focusWidget())) << "the user goes on where he was";
    }
    GetDB().Run("DELETE FROM t");
    caller.RefreshForm();
    EXPECT_EQ(offered(), QStringList("Pro zvolený záznam není určen žádný kontextový pohled"));
}

TEST_F(FormsTest, LongCaptionsKeepTheirEnds)
{
    OpenMainWindow();
    main->setWindowTitle("Korvat 15 znaků - [Osoby]"); // 100 are left
    const auto some = [](char letter, int count) { return QString(count, QLatin1Char(letter)); };
    const QString tail = "začátek" + some('b', 40) + "konec";
    // With " -> " taking 4 characters, 36 + 4 + 60 makes exactly 100 and stays whole. One more on
    // the left, and it is cut to 34 and two dots: 36 + 4 + 60 again. In a longer path the first
    // part stays and the middle one loses its beginning. When the right side alone is too long,
    // the left shrinks to 10 and dots and the right loses its end: 12 + 4 + 84.
    const struct {
        QString left, right, path;
    } cases[] = {
        {"Osoby", "Adresy", "Osoby -> Adresy"},
        {some('a', 36), some('r', 60), some('a', 36) + " -> " + some('r', 60)},
        {some('a', 37), some('r', 60), some('a', 34) + ".. -> " + some('r', 60)},
        {some('a', 20) + " -> " + tail, some('r', 30), some('a', 20) + " -> .." + tail.right(41) + " -> " + some('r', 30)},
        {some('a', 20) + " -> b", some('r', 90), some('a', 10) + ".. -> " + some('r', 82) + ".."},
    };
    for (const auto& c : cases) EXPECT_EQ(CaptionPath(c.left, c.right), c.path);
}

TEST_F(FormsTest, ThePickedRecordIsTheGroupThatOpens)
{
    StoreContainer();
    OpenMainWindow();
    // No record has the id 99, so there is nothing to pick and no window opens, without a message
    // either.
    GetForms()->PickRecordAndOpen("SELECT id,name,name FROM t WHERE id=%s", "frmAll", 99);
    EXPECT_TRUE(GetFormsSys().GetOpenForms().empty());
    GetForms()->PickRecordAndOpen("SELECT id,name,name FROM t WHERE id=%s", "frmAll", 3); // the only one: nobody is asked
    EXPECT_EQ(GetFormsSys().GetOpenForms().size(), 1u);
    // Several records match from 3 on, so this time a choice is shown and confirmed. The result is
    // a second window beside the first.
    kit::answer("OK", [] { GetForms()->PickRecordAndOpen("SELECT id,name,name FROM t WHERE id>=%s ORDER BY id", "frmAll", 3); });
    EXPECT_EQ(GetFormsSys().GetOpenForms().size(), 2u);
    EXPECT_TRUE(observer.messages.isEmpty()) << observer.messages.join('|').toStdString();
}

TEST_F(FormsTest, OtherProgramsHearNotices)
{
    OpenMainWindow();
    TfwParams params;
    params.SetValue("id", 7);
    params.SetValue("name", "ř");
    // Nobody listens yet, which the sender learns from the result.
    EXPECT_FALSE(GetForms()->SendApplicationNotify("Tester", "can_Changed", params));
    QLocalServer server;
    // On Unix a socket file left by a run that crashed would make listen fail.
    QLocalServer::removeServer(NotifySocket("Tester_ApplicationNotifyWnd"));
    ASSERT_TRUE(server.listen(NotifySocket("Tester_ApplicationNotifyWnd"))) << server.errorString().toStdString();
    EXPECT_TRUE(GetForms()->SendApplicationNotify("Tester", "can_Changed", params));
    ASSERT_TRUE(server.waitForNewConnection(30000));
    QLocalSocket* const socket = server.nextPendingConnection();
    socket->waitForReadyRead(30000);
    const QStringList parts = QString::fromUtf8(socket->readAll()).remove(QChar(0)).split(QChar(29));
    // The name of the notice, then one part for each parameter in the order they were set. Within
    // a part, character 31 divides the name from the value, which carries its type as a tag.
    ASSERT_EQ(parts.size(), 3);
    EXPECT_EQ(parts[0], "can_Changed");
    EXPECT_EQ(parts[2].section(QChar(31), 0, 0), "name");
    EXPECT_EQ(TaggedStrToVar(parts[2].section(QChar(31), 1)), "ř");
}

TEST_F(FormsTest, AScreenMayGoWhileItsActionsAreUpdated)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    Settle();
    // Lives until the end of the test, so it ends after the form and its toolbar were deleted. The
    // action changed in the meantime must not be touched then.
    const ActionUpdate update;
    Items()->ToolBar().GetNewAction().SetEnabled(false);
    delete Items();
}
