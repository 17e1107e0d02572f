/*
 * Opens, activates, calls and closes screens through the forms service and checks what the user is
 * told when that is refused. A test stores the forms' rows and grants first, then opens the main
 * window, registers the classes it needs and opens them by name. Messages gather in
 * `observer.messages`, which is cleared where a check needs only the latest ones. Settle is called
 * where a closing or an update has to take effect before the next check. Most screens are
 * TfrmItems under different names; a dialog and a container are defined here for the cases it
 * can't cover.
 */
#include "forms/modal_form.h"
#include "forms/toolbar_proxy.h"
#include "forms_test.h"
#include <QApplication>
#include <QLayout>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QTimer>

namespace {

// A modal dialog that closes itself, so that opening it from a test returns without a user.
class TfrmDialog : public TfwModalForm {
public:
    // Static because the tests never hold the dialog object. It has to be set back to 0 before an
    // opening is counted.
    static inline int shown = 0;
    void showEvent(QShowEvent* event) override
    {
        ++shown;
        // Queued rather than called, so the dialog finishes showing and its event loop does the
        // accepting. With `this` as the context, the call is dropped if the dialog is gone by
        // then.
        QTimer::singleShot(0, this, &QDialog::accept);
        TfwModalForm::showEvent(event);
    }
};

// All its forms on one page each; the first is the master.
class TestContainer : public TfwFormContainer {
public:
    using TfwFormContainer::TfwFormContainer;
    // Filled in the order of registration, which decides the master. The container's other methods
    // work from this list.
    std::vector<TfwMDIForm*> forms;
    void RegisterInnerForm(TfwMDIForm& form) override
    {
        // The base class runs first, while the new form is not in the list yet; IsMasterForm
        // counts on this for the first form.
        TfwFormContainer::RegisterInnerForm(form);
        forms.push_back(&form);
    }
    // With an empty list the answer is yes, because the form asked about is then the first one,
    // still being registered. Later only the first entry qualifies.
    bool IsMasterForm(const TfwMDIForm& form) const override { return forms.empty() || &form == forms.front(); }
    TfwMDIForm* GetMasterForm() const override { return forms.empty() ? nullptr : forms.front(); }
    // This and the next two methods need a registered form, since GetMasterForm returns null
    // before that.
    bool MasterFieldExists(const QString& name) const override { return GetMasterForm()->FieldExists(name); }
    Variant GetMasterFieldValue(const QString& name) const override { return GetMasterForm()->GetFieldValue(name); }
    bool IsMasterInserting() const override { return GetMasterForm()->IsInserting(); }

protected:
    bool PrepareInnerForms() override
    {
        // The page widgets belong to the container through Qt's parent link. The created forms are
        // not collected here but arrive through RegisterInnerForm, and having none means failure.
        for (const InnerFormInfo& inner : Info().forms) inner.registration->CreateInContainer(*this, *new QWidget(this), {});
        return !forms.empty();
    }
    bool InitializeInnerForms(bool repeated) override
    {
        // Stops at the first form that refuses, so the ones after it are not activated.
        return std::all_of(forms.begin(), forms.end(), [&](TfwMDIForm* form) { return form->ActivateInnerForm({}, repeated); });
    }
};

// Parameters that make a screen stand on the record with this id.
TfwParams Locate(int id)
{
    TfwParams params;
    params.SetValue("LocateID", id);
    return params;
}

}

TEST_F(FormsTest, AnOpenScreenComesForwardWithItsNewParameters)
{
    OpenMainWindow();
    EXPECT_TRUE(GetForms()->OpenForm("frmItems", Locate(3)));
    TfrmItems* const first = Items();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetFieldValue("id"), 3);
    EXPECT_EQ(first->windowTitle(), "Položky");
    EXPECT_EQ(GetActiveMDIForm(), first);
    // False means that no new screen was opened. The parameters still reach the open one, which
    // moves from record 3 to record 7.
    EXPECT_FALSE(GetForms()->OpenForm("frmItems", Locate(7)));
    EXPECT_EQ(GetFormsSys().GetOpenForms().size(), 1u);
    EXPECT_EQ(first->GetFieldValue("id"), 7);

    // The same class under another name counts as a separate screen, so two of them can be open
    // side by side.
    GetForms()->RegisterMDIForm<TfrmItems>("frmOther");
    ASSERT_TRUE(GetForms()->OpenForm("frmOther"));
    EXPECT_EQ(GetActiveMDIForm(), Items("frmOther"));
    GetForms()->OpenForm("frmItems");
    EXPECT_EQ(GetActiveMDIForm(), first);
    Items("frmOther")->CloseForm();

    TfwParams refused;
    refused.SetValue("Refuse", true);
    // Closed first, because an open screen would make OpenForm return false whatever the
    // parameters say.
    first->CloseForm();
    Settle();
    EXPECT_FALSE(GetForms()->OpenForm("frmItems", refused)); // without a message
    EXPECT_TRUE(GetFormsSys().GetOpenForms().empty());
    EXPECT_TRUE(observer.messages.isEmpty()) << observer.messages.join('|').toStdString();
}

// Three ways for a name to fail: frmNobody is stored but has no registered class, frmUnknown has
// neither, and the part before the dot names a package that isn't there.
TEST_F(FormsTest, NamesThatCantBeOpenedSayWhy)
{
    StoreForm("frmNobody", "Bez třídy");
    OpenMainWindow();
    const struct {
        const char* name;
        const char* message;
    } cases[] = {
        {"frmNobody", "Chybějící informace o formuláři (frmNobody)."},
        {"frmUnknown", "Chybějící informace o formuláři (frmUnknown)."},
        {"XXXX.frmItems", "Balíček 'XXXX' nebyl nalezen."},
    };
    for (const auto& c : cases) {
        observer.messages.clear();
        EXPECT_FALSE(GetForms()->OpenForm(c.name));
        EXPECT_EQ(observer.messages, QStringList{c.message});
    }
    // Names are compared without regard to case, so this one collides with the registered
    // frmItems.
    EXPECT_THROW(GetForms()->RegisterMDIForm<TfrmItems>("FRMITEMS"), Error);
}

TEST_F(FormsTest, RightsDecideWhatOpensAndWhatMayBeChanged)
{
    // The ids run parallel to `names`: for jana the first gets no grant, the second a read-only
    // one and the third a full one.
    const QString ids[] = {StoreForm("frmNone", "", true), StoreForm("frmRead", "", true), StoreForm("frmFull", "", true)};
    const char* const names[] = {"frmNone", "frmRead", "frmFull"};
    // A container that lists the same three forms. Its type, 1, is the number under which
    // TestContainer is added below.
    GetDB().Run(
        "INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID) VALUES ('C','frmAll',1,@group)", {{"group", kBaseObjectGroupID}});
    for (const char* name : names)
        GetDB().Run("INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName) VALUES (@name,'C',@name)", {{"name", name}});
    GetDB().Run("EXEC AddAction 'actFill', 'Fill', 'Fill', @group=2, @type=3, @writes=1");
    // Most checks compare with `admin`: what jana's missing or read-only grants deny her, the
    // administrator may do with no grant at all. The administrator's pass needs its own login, as
    // jana is still logged in from the first.
    for (const bool admin : {false, true}) {
        if (admin)
            ASSERT_EQ(GetAppSys().LoginUser({.userName = "admin", .password = kPassword}), LoginResult::OK);
        else {
            LogInAs("jana");
            GrantForm(ids[1], Grant::ReadOnly);
            GrantForm(ids[2], Grant::Full);
        }
        OpenMainWindow();
        for (const char* name : names) GetForms()->RegisterMDIForm<TfrmItems>(name);
        observer.messages.clear();
        EXPECT_EQ(GetForms()->OpenForm("frmNone"), admin);
        EXPECT_EQ(observer.messages, admin ? QStringList() : QStringList("Nemáte právo pro přístup k tomuto formuláři (frmNone)"));

        ASSERT_TRUE(GetForms()->OpenForm("frmRead"));
        TfrmItems* const readOnly = Items("frmRead");
        IfwAction& fill = *readOnly->ToolBar().FindAction("actFill");
        fill.SetVisible(true);
        // The toolbar's states are read only after this update and Settle.
        readOnly->UpdateToolbar();
        Settle();
        // A read-only right has to reach six places: the form, its edit control, the grid, the New
        // action, an action marked as writing, and the one that switches the tree state.
        EXPECT_EQ(readOnly->IsEditable(), admin);
        EXPECT_EQ(readOnly->edName->CanModify(), admin);
        EXPECT_EQ(readOnly->View().OptionsData.Editing(), admin);
        EXPECT_EQ(readOnly->ToolBar().GetNewAction().GetEnabled(), admin);
        EXPECT_EQ(fill.GetEnabled(), admin);
        EXPECT_EQ(readOnly->ToolBar().GetTreeStateAction().GetEnabled(), admin);
        ASSERT_TRUE(GetForms()->OpenForm("frmFull"));
        EXPECT_TRUE(Items("frmFull")->IsEditable() && Items("frmFull")->edName->CanModify());

        GetFormsSys().AddContainerClass(
            1, [](const ContainerInfo& info, const TfwFormCreationInfo& context) { return new TestContainer(info, context); });
        dynamic_cast<IfwScreens&>(*GetForms()).OpenContainer("frmAll", false); // as a click does
        const auto& inner = dynamic_cast<TestContainer*>(GetForms()->FindOpenForm("frmAll"))->forms;
        ASSERT_EQ(inner.size(), admin ? 3u : 2u); // left out silently
        // Counted from the end, since the administrator has one form more. Jana's two include the
        // read-only one, which makes the whole false.
        EXPECT_EQ(inner[inner.size() - 1]->IsEditable() && inner[inner.size() - 2]->IsEditable(), admin);
        // Goes through a copy of the list, so deleting the forms can't disturb the loop. They go
        // before the main window does.
        for (TfwAdvancedForm* form : std::vector(GetFormsSys().GetOpenForms())) delete form;
        main.reset();
    }
}

TEST_F(FormsTest, DialogsAskForTheRightToo)
{
    const QString id = StoreForm("frmDialog", "", true);
    LogInAs("jana");
    // The refusal comes first, then the same dialog with the grant. Each pass opens a new main
    // window and registers the class again.
    for (const Grant grant : {Grant::None, Grant::Full}) {
        GrantForm(id, grant);
        OpenMainWindow();
        GetForms()->RegisterModalForm<TfrmDialog>("frmDialog");
        TfrmDialog::shown = 0;
        EXPECT_EQ(GetForms()->OpenForm("frmDialog"), grant == Grant::Full);
        // Compares a count with a bool, so it wants exactly 0 or 1 showings; a dialog shown twice
        // would fail.
        EXPECT_EQ(TfrmDialog::shown, grant == Grant::Full);
        main.reset();
    }
}

TEST_F(FormsTest, ACalledFormReturnsItsValueAndFreesItsCaller)
{
    // This row is what lets column "kind" call another form: it names the form to open and the
    // field it fills.
    GetDB().Run("INSERT INTO _FormCallRegister (fcrID,fcrFormName,fcrFieldNameEnd) VALUES ('F','frmItems','kind')");
    StoreForm("frmCaller", "Volající");
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmItems>("frmCaller");
    GetForms()->OpenForm("frmItems"); // open already, but it can't bring a value back
    GetForms()->OpenForm("frmCaller", Locate(2));
    TfrmItems* const caller = Items("frmCaller");
    TfwGridColumn* const column = caller->View().GetColumnByFieldName("kind");
    ASSERT_TRUE(GetForms()->HasFormCallForControl(column));
    // "id" is the field whose value the called form gives back, "kind" the caller's field that
    // receives it.
    GetForms()->CallForm(*caller, column, true, "id", "kind");

    // The frmItems opened earlier stays as it is, so the called one is a second instance with a
    // number added to its name.
    TfrmItems* const called = Items("frmItems_1");
    ASSERT_TRUE(called);
    EXPECT_EQ(called->windowTitle(), "Volající -> Položky");
    // Until the called form is finished the caller can be neither used nor closed, and asking for
    // it by name leads to the form that holds it up.
    EXPECT_FALSE(caller->isEnabled());
    EXPECT_FALSE(caller->CloseForm());
    EXPECT_FALSE(GetForms()->OpenForm("frmCaller")); // the called form comes forward
    EXPECT_EQ(observer.messages, QStringList("Požadované okno je již otevřené:\nVolající -> Položky"));
    Settle();
    EXPECT_TRUE(called->ToolBar().GetReturnValueAction().GetVisible());

    Variant value;
    called->LocateKey(5);
    // The parameter gives the field "name" of the current record as a quoted literal; the
    // apostrophes are part of the value.
    EXPECT_TRUE(called->GetParamValue(":MDST_name", value));
    EXPECT_EQ(value, "'name 2'");
    called->ReturnValue();
    Settle();
    // Returning closes the called form and frees the caller. Record 5 was chosen, so "kind"
    // becomes 5 on the caller's record 2, which stays in edit with the change not yet posted.
    EXPECT_EQ(Items("frmItems_1"), nullptr);
    EXPECT_TRUE(caller->isEnabled());
    EXPECT_EQ(caller->GetFieldValue("kind"), 5);
    EXPECT_EQ(caller->GetFieldValue("id"), 2);
    EXPECT_TRUE(caller->IsEditing());
}

// Reports and shortcuts mean the active one.
TEST_F(FormsTest, ANewWindowIsTheActiveOneWhileAnotherHoldsInput)
{
    StoreForm("frmOthers", "Další");
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmItems>("frmOthers");
    // Focus can be checked only in a window that is really on screen.
    ASSERT_TRUE(kit::shown(main.get()));
    GetForms()->OpenForm("frmItems");
    Settle();
    // Leaves an unsaved change in the first screen, so that it has a reason to hold on to the
    // input.
    Items()->Data().Edit();
    Items()->Data().SetValue("name", "napsáno");
    main->menuBar()->setFocus();
    Items()->edName->Input()->setFocus(); // a menu gives it back before its action runs
    GetForms()->OpenForm("frmOthers");
    Settle();
    EXPECT_EQ(GetActiveMDIForm(), Items("frmOthers"));
    EXPECT_TRUE(Items("frmOthers")->isAncestorOf(QApplication::focusWidget()));
}

TEST_F(FormsTest, ARefusedSaveKeepsTheWindowAndTheInput)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems* const form = Items();
    form->Data().Edit();
    form->Data().SetValue("name", "napsáno");
    // Two ways for a save to fail: the handler quietly returns false, or it throws. Both must keep
    // the window open, the record in edit and the typed text.
    for (const bool fails : {false, true}) {
        // `fails` is captured by value because the handler stays on the data after this pass of
        // the loop has ended.
        form->Data().BeforePost = [fails](DataSet&) -> bool {
            if (fails) throw Error("Nejde to.");
            return false;
        };
        observer.messages.clear();
        EXPECT_FALSE(form->CloseForm());
        EXPECT_EQ(observer.messages.value(0), "Přejete si uložit změny?");
        // value(1) gives an empty string when there is no second message, so a quiet refusal
        // passes only without an additional text.
        EXPECT_EQ(observer.messages.value(1), fails ? "Nejde to." : "");
        EXPECT_TRUE(form->IsEditing());
        EXPECT_EQ(form->GetFieldValue("name"), "napsáno");
    }
    // With the handler gone the same closing succeeds, and the text kept through both refusals
    // ends up in the database.
    form->Data().BeforePost = {};
    EXPECT_TRUE(form->CloseForm());
    Settle();
    QString name;
    GetDB().GetStr("SELECT name FROM t WHERE id=1", name);
    EXPECT_EQ(name, "napsáno");
}

TEST_F(FormsTest, ActionsFollowTheRecord)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems* const form = Items();
    // One digit per action, in the order New, Save, Cancel, Delete, Next. "10011" thus means that
    // New, Delete and Next are enabled and there is nothing to save or cancel.
    const auto states = [&] {
        Settle();
        QString enabled;
        for (const char* name : {"actNew", "actSave", "actCancel", "actDelete", "actNext"})
            enabled += form->ToolBar().GetAction(name).GetEnabled() ? '1' : '0';
        return enabled;
    };
    EXPECT_EQ(states(), "10011");
    form->NewRecord();
    EXPECT_TRUE(form->IsInserting());
    EXPECT_EQ(states(), "11111");
    form->CancelRecord();
    EXPECT_EQ(states(), "10011");
    form->TreeStateChanged(); // locked by the user
    // The lock takes away whatever changes data; only moving to the next record remains.
    EXPECT_EQ(states(), "00001");
    form->TreeStateChanged();
    EXPECT_EQ(states(), "10011");
    // Row 0 of a grouped list is a heading with no record behind it, so Delete is off while New
    // and Next stay.
    form->View().DataController.SetGroupIndex(form->View().GetColumnByFieldName("kind")->Data(), 0);
    form->View().DataController.GoToRow(0);
    EXPECT_EQ(states(), "10001") << "on a group's heading";
    const int groups = form->View().DataController.RowCount();
    form->NewRecord();
    // The closed groups show only their headings. The new record adds two rows, its own group's
    // heading and itself.
    EXPECT_EQ(form->View().DataController.RowCount(), groups + 2) << "a new record begins a group of its own, which is open";
    form->CancelRecord();
    form->View().DataController.ClearGrouping();
    form->View().DataController.ClearSorting();

    // Sorted downwards, so the record after 4 is 3. In the order of the ids it would be 5, and the
    // check below tells the two apart.
    form->View().DataController.SetSortOrder(form->View().GetColumnByFieldName("id")->Data(), SortOrder::Descending);
    form->LocateKey(4);
    form->DeleteRecord();
    EXPECT_EQ(form->GetFieldValue("id"), 3) << "the next one in the list";
    EXPECT_EQ(form->GetRecordCount(), kRows - 1);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM t WHERE id=4"), 0);
    // The rows go behind the screen's back, so it must be refreshed to notice. An empty list
    // leaves only New.
    GetDB().Run("DELETE FROM t");
    form->RefreshForm();
    EXPECT_EQ(states(), "10000");
}

TEST_F(FormsTest, KeysStepThroughTheControls)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems& form = *Items();
    auto* const second = new TfwMaskEdit(&form.Client());
    form.Client().layout()->addWidget(second);
    // Qt keeps a child hidden when it is added to a parent already on screen, and a hidden control
    // can't take the focus.
    second->show();
    const struct {
        int key, modifiers;
        bool back;
    } cases[] = {{Qt::Key_Return, 0, false}, {Qt::Key_Return, Qt::ShiftModifier, true}, {Qt::Key_Down, Qt::ControlModifier, false},
        {Qt::Key_Up, Qt::ControlModifier, true}};
    for (const auto& c : cases) {
        // The backward cases start at the second control and expect the first, the others the
        // reverse. The casts give both branches one common type.
        CustomEdit& from = c.back ? static_cast<CustomEdit&>(*second) : *form.edName;
        const CustomEdit& to = c.back ? static_cast<CustomEdit&>(*form.edName) : *second;
        from.Input()->setFocus();
        kit::key(from.Input(), c.key, c.modifiers);
        // Asks the form for its own focus child, which does not depend on the window being the
        // active one.
        EXPECT_EQ(form.focusWidget(), to.Input()) << c.key << ' ' << c.modifiers;
    }
}

TEST_F(FormsTest, TheCounterKnowsWhatIsNotLoadedYet)
{
    // Six digits fit the label. From 1000000 on, the position keeps the last five digits after "~"
    // and the total the first five before it: 7654321 gives "~54321" and "76543~". The hint then
    // carries the full number.
    const struct {
        int number;
        const char *position, *total, *hint;
    } cases[] = {{42, "000042", "000042", ""}, {999999, "999999", "999999", ""}, {1000000, "~00000", "10000~", "1000000"},
        {7654321, "~54321", "76543~", "7654321"}};
    for (const auto& c : cases) {
        EXPECT_EQ(TfwToolBarProxy::FormatCounter(c.number, false).text, c.position);
        EXPECT_EQ(TfwToolBarProxy::FormatCounter(c.number, true).text, c.total);
        EXPECT_EQ(TfwToolBarProxy::FormatCounter(c.number, true).hint, c.hint);
    }
    // Joining the table with itself four times turns 9 rows into 6561 more. The joined ids serve
    // as decimal digits: 1, 2, 3 and 4 give 100 + 1234 = 1334.
    GetDB().Run("INSERT INTO t SELECT 100+A.id*1000+B.id*100+C.id*10+D.id,'x',1,1 FROM t A,t B,t C,t D");
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    TfrmItems* const form = Items();
    auto& toolbar = static_cast<TfwToolBarProxy&>(form->ToolBar());
    EXPECT_FALSE(toolbar.CanCountAll());
    // With this mark the rows are loaded in portions, so the true total is unknown until it is
    // asked for. The screen's usual statement has nothing left to count.
    form->items->SetSQL("/*INCLOAD*/SELECT id,name,amount,kind FROM t WHERE id<>#ID# ORDER BY id");
    // Set before the refresh, as the statement can't run with #ID# in it. The count has to use it
    // too, which is where the "- 1" in the total comes from.
    form->Data().SetMacro("ID", "1");
    form->items->Refresh();
    ASSERT_TRUE(toolbar.CanCountAll());
    toolbar.CountAllRecords();
    EXPECT_EQ(toolbar.TotalLabel().text(), "006569"); // 9 + 9^4 - 1
    EXPECT_FALSE(toolbar.CanCountAll());
    // Counting fetches the total without moving off the first record.
    EXPECT_EQ(toolbar.PositionLabel().text(), "000001");
}
