// Forms that administrators make and change: what belongs to them comes and goes with them, and counts at once.
#include "admin/form_controls.h"
#include "admin/form_lists.h"
#include "admin/form_records.h"
#include "admin_test.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "forms/form_container.h"

// Works the forms administration as a user does and checks the result in the database and in
// windows opened afterwards. Open shows the container and can select one form; List, Record and
// Controls then reach into that container and need it to be open. Records are changed through the
// data sets of the visible screens, so the screens' own checks and messages take part. Rows that
// no screen under test creates are inserted by SQL, and row counts before and after show whether
// deletion leaves anything behind.
struct FormsTest : AdminTest {
    TfwFormContainer* container = nullptr;

    static QString IDOf(const QString& form) { return Value("SELECT dbo.FormName2FormID('" + form + "')").ToText(); }
    void Open(const QString& form = {})
    {
        // A test may already have opened the main window, for instance to work as another user,
        // and that one must be kept.
        if (!main) OpenMainWindow();
        ASSERT_TRUE(kit::shown(main.get()));
        ASSERT_TRUE(GetForms()->OpenContainer("frmFormsContainer"));
        // The container opened last is at the end of the list of open forms.
        container = dynamic_cast<TfwFormContainer*>(GetFormsSys().GetOpenForms().back());
        ASSERT_TRUE(container);
        Work();
        if (form.isEmpty()) return;
        ASSERT_TRUE(List().LocateKey(IDOf(form)));
        // Moves from the list to the page where the selected form is edited.
        List().SwitchPage(1);
        Work();
    }
    TfwViewer& List() const { return dynamic_cast<TfwViewer&>(*container->GetMasterForm()); }
    DataSet& Record() const
    {
        // Reached through the binding of the name's edit control, so tests write to the very data
        // set that the edit form shows.
        return RequireControl<CustomEdit>(*List().GetEditForm(), "grpFormfrmName").Binding()->GetField()->GetDataSet();
    }
    TfrmFormControls& Controls() const { return *DescendantsOf<TfrmFormControls>(*container).at(0); }
    static QStringList RowsPerTable()
    {
        QStringList counts;
        for (const char* const table :
            {"_Forms", "_FormView", "_FormControls", "_LangText", "_DataSets", "_Filters", "_FilterExt", "_ViewerStructure", "_SqlCommands",
                "_Dsp2Object", "_ContextViews", "_PropertyStore", "_UserDefValues", "_RightObjects", "_UsrGrpRights"})
            counts += QString(table) + ' ' + Value("SELECT COUNT(*) FROM " + QString(table)).ToText();
        return counts;
    }
};

TEST_F(FormsTest, AFormHasItsViewAtOnceAndLeavesNothingBehind)
{
    Open();
    const QStringList before = RowsPerTable();
    // Only fills in a new record; saving is left to the caller, because some of the names are
    // meant to be refused.
    const auto makeForm = [&](const char* name) {
        List().NewRecord();
        Work();
        Record().SetValue("frmName", name);
        Record().SetValue("lntShortText", "Vlastní");
    };
    makeForm("frmVlastni");
    List().SaveRecord();
    Work();
    const QString id = IDOf("frmVlastni");
    // The view is found under the form's own key, with a caption in both languages, although only
    // the form was saved.
    EXPECT_EQ(Rows("SELECT lnt_lngID,lntShortText FROM _LangText WHERE lnt_obtID=27 AND lntObjectID='" + id + "' ORDER BY lnt_lngID"),
        QStringList({"1029|(1) Default", "1033|(1) Default"}));
    EXPECT_EQ(GetForms()->GetFormCaption("frmVlastni"), "Vlastní");
    Controls().NewRecord();
    Controls().GetDataSet()->SetValue("frcFieldName", "kdoId");
    Controls().SaveRecord(); // stamps the form, whose record can be changed all the same
    Work();

    // Gives the form dependants in many tables so that deletion has something to clear. Of the two
    // lists, one has the form's name within its own, in another case, and the other does not.
    GetDB().Run(
        "INSERT INTO _DataSets (dstID,dstName,dstType,dst_frmID) VALUES (@a,'dstFrmVlastniOsoby',1,@form)"
        " INSERT INTO _DataSets (dstID,dstName,dstType,dst_frmID) VALUES (@b,'dstJina',1,@form)"
        " INSERT INTO _Filters (fltID,fltObjectID,fltType) VALUES (@a,@a,1) INSERT INTO _FilterExt (fleID) VALUES (@a)"
        " INSERT INTO _SqlCommands (sqcID) VALUES (@a) INSERT INTO _ViewerStructure (vwsID,vws_frmID,vws_sqcID) VALUES (@a,@form,@a)"
        " INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID) VALUES (@b,@a)"
        " INSERT INTO _ContextViews (cxvID,cxv_frmID) VALUES (@a,@form)"
        " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID) VALUES (33,1029,@a)"
        " INSERT INTO _PropertyStore (pseID,pseObjectID) VALUES (@a,@form)"
        " INSERT INTO _UserDefValues (udv_frvID,udv_usgID) VALUES (@form,@a)",
        {{"form", id}, {"a", QString(32, 'A')}, {"b", QString(32, 'B')}});
    kit::answer("OK", [&] { AddRightOn(obt::kForm, id, {}); });
    Record().Edit();
    Record().SetValue("frmName", "frmJiny");
    List().SaveRecord();
    Work();
    // Renaming the form turned dstFrmVlastniOsoby into dstfrmJinyOsoby, matching without regard to
    // case, and left dstJina alone.
    EXPECT_EQ(
        Rows("SELECT dstName FROM _DataSets WHERE dst_frmID='" + id + "' ORDER BY dstID"), QStringList({"dstfrmJinyOsoby", "dstJina"}));
    EXPECT_TRUE(GetForms()->GetFormID("frmVlastni").isEmpty());

    // Taken already by frmJiny, as case does not count. The refused record stays in insertion, so
    // the two names that follow are tried on the same record.
    makeForm("FRMJINY");
    kit::answer("OK", [&] { List().SaveRecord(); });
    EXPECT_TRUE(List().IsInserting()) << "two forms of one name";
    Record().SetValue("frmName", "frm.treti");
    kit::answer("OK", [&] { List().SaveRecord(); });
    EXPECT_TRUE(List().IsInserting()) << "it would be looked for in a container";
    Record().SetValue("frmName", "frmTreti");
    List().SaveRecord();
    Work();
    for (const char* const name : {"frmTreti", "frmJiny"}) {
        ASSERT_TRUE(List().LocateKey(IDOf(name)));
        kit::answer("Ano", [&] { List().DeleteRecord(); });
        Work();
    }
    // Covers the rows made by the screens as well as those inserted by SQL.
    EXPECT_EQ(RowsPerTable(), before);
}

TEST_F(FormsTest, WhatTheInstallationMadeCountsBeforeWhatWasShipped)
{
    OpenMainWindow();
    const QString name = "frmZdravPojViewer", shipped = IDOf(name), group = GetApp().GetObjectGroupID();
    // The registration is reset before each reading so that the answer reflects the database as it
    // is now. The result is the form's key and the view's key.
    const auto now = [&] {
        GetFormsSys().ResetFormRegInfo(name);
        return GetFormsSys().GetFormRegInfo(name).GetFormID() + '/' + GetFormsSys().GetFormRegInfo(name).GetViewID();
    };
    // A default view has the same key as its form, hence the same value twice.
    EXPECT_EQ(now(), shipped + '/' + shipped);
    const QString view = AddFormView(shipped, group, {{1029, {}, "Naše", {}}}, shipped);
    // A view of the installation's group replaces the shipped default, while the form itself is
    // still the shipped one.
    EXPECT_EQ(now(), shipped + '/' + view);

    const QString own(32, 'F');
    // A second form with the same name but of the installation's group, with a view that is not
    // its default. That view exists first and its key of zeros sorts first, yet the default view
    // added next has to win.
    GetDB().Run("INSERT INTO _Forms (frmID,frmName,frmType,frm_otgID) VALUES (@own,@name,3,@group)"
                " INSERT INTO _FormView (frvID,frv_frmID,frv_otgID) VALUES (@other,@own,@group)",
        {{"own", own}, {"other", QString(32, '0')}, {"name", name}, {"group", group}});
    AddDefaultView(own);
    EXPECT_EQ(now(), own + '/' + own);
    // Without the installation's view and form, the shipped pair must be found again.
    RemoveFormView(view);
    ASSERT_TRUE(GetDBSys().DeleteForm(own));
    EXPECT_EQ(now(), shipped + '/' + shipped);
}

TEST_F(FormsTest, AViewIsCopiedWholeOrNotAtAll)
{
    OpenMainWindow();
    const QString form = IDOf("frmZdravPojViewer"), group = GetApp().GetObjectGroupID();
    GetDB().Run("UPDATE _LangText SET lntShortcut='N.' WHERE lnt_obtID=4 AND lntObjectID IN (SELECT frcID FROM _FormControls WHERE "
                "frc_frvID=@form AND frcFieldName='subNazev')",
        {{"form", form}});
    const auto texts = [](const QString& view) {
        return Rows(
            "SELECT frcFieldName,frcVisible,lnt_lngID,lntShortText,lntShortcut FROM _FormControls LEFT JOIN _LangText ON lntObjectID=frcID "
            "AND lnt_obtID=4 WHERE frc_frvID='"
            + view + "' ORDER BY frcFieldName,lnt_lngID");
    };
    const QStringList source = texts(form), before = RowsPerTable();
    // Guards the comparisons below: without shortcuts in the source, a copy that drops them and
    // one that keeps them would look alike.
    ASSERT_EQ(source.filter("N.").size(), 2);
    // Fails only when subNazev is among the inserted rows. The new view and its texts must then
    // vanish along with the controls.
    GetDB().Run("CREATE TRIGGER diskFull ON _FormControls FOR INSERT AS IF EXISTS (SELECT * FROM inserted WHERE frcFieldName='subNazev') "
                "RAISERROR('x',16,1)");
    EXPECT_THROW(AddFormView(form, group, {{1029, {}, "Naše", {}}}, form), Error);
    EXPECT_EQ(RowsPerTable(), before);
    GetDB().Run("DROP TRIGGER diskFull");

    const QString view = AddFormView(form, group, {{1029, {}, "Naše", {}}}, form);
    // The replacement changes a list in place, so it works on a copy and leaves source intact for
    // the last comparison.
    EXPECT_EQ(texts(view), QStringList(source).replaceInStrings("N.", "")); // its shortcuts stay behind
    const QString other = AddFormView(IDOf("frmForms"), group, {{1029, {}, "Jiný", {}}});
    // Copying controls into an existing view can take the shortcuts too, unlike the copy made by
    // AddFormView.
    CopyControls(ControlsOf(form), other, CopiedTexts::All);
    EXPECT_EQ(texts(other), source);
}

TEST_F(FormsTest, ACaptionChangedBelowTheFormIsSeenWhenItOpens)
{
    Open("frmZdravPojViewer");
    auto& views = RequireControl<CustomEdit>(Controls(), "cboViews");
    const int controls = Controls().GetRecordCount();
    ASSERT_GT(controls, 3);
    // The focus decides what a new record is: from the box of views it is a view, whose name is
    // then asked for, not another control.
    views.Input()->setFocus();
    {
        // The answers are set up before NewRecord, which waits for its dialog to be closed.
        const Steps steps({[] { return TypeInto("edName", "Naše"); }, [] { return Press("btnOK"); }});
        Controls().NewRecord();
    }
    EXPECT_EQ(views.Text(), "Naše");
    // The new view starts with as many controls as the one it was made from.
    EXPECT_EQ(Controls().GetRecordCount(), controls);

    DataSet& rows = *Controls().GetDataSet();
    ASSERT_TRUE(rows.Locate("frcFieldName", {"subNazev"}) && rows.Edit());
    rows.SetValue("lntShortText", "Pojišťovna");
    ASSERT_TRUE(rows.Post());
    TfwGridView& shown = *Shown<TfwGrid>("grdFormControls")->ActiveView();
    // Asks the grid's own handler whether the caption of the current row may be typed into.
    const auto takesCaption = [&] { return shown.OnEditing(shown, *shown.GetColumnByFieldName("lntShortText")); };
    EXPECT_TRUE(takesCaption());
    ASSERT_TRUE(rows.Edit());
    // With a shared code in the row, the caption comes from there and its cell is closed to
    // typing. The change is cancelled below, so the window opened next shows the row's own
    // caption.
    rows.SetValue("frcIryCode", "Společný");
    EXPECT_FALSE(takesCaption()) << "what is typed over a shared caption would be lost";
    rows.Cancel();
    GetForms()->OpenForm("frmZdravPojViewer");
    Work();
    const auto& list = dynamic_cast<TfwViewer&>(*GetActiveMDIForm());
    EXPECT_EQ(list.RootLevel().View()->GetColumnByFieldName("subNazev")->DisplayCaption(), "Pojišťovna");
}

TEST_F(FormsTest, ACopyOpensInPlaceOfTheShippedListUntilItIsDeleted)
{
    const QString shipped = IDOf("frmOsobaViewer");
    // Returns the key of the form that the persons' container shows as its master. The key is read
    // before the container is deleted, so the next call opens a new one and looks the form up
    // again.
    const auto opened = [] { // as the menu does
        GetForms()->OpenContainer("frmOsobaContainer");
        Work();
        auto* const persons = dynamic_cast<TfwFormContainer*>(GetFormsSys().GetOpenForms().back());
        const QString form = persons->GetMasterForm()->GetFormID();
        delete persons;
        return form;
    };
    Open("frmOsobaViewer");
    kit::answer("Ano", [&] { List().ActionNotify("actDuplicateForm", {}); });
    Work();
    EXPECT_EQ(Record().Value("frmName"), "Copy1OffrmOsobaViewer");
    const QString copy = Record().Value("frmID").ToText();
    // A copy under its own name changes nothing for the menu.
    EXPECT_EQ(opened(), shipped);
    ASSERT_TRUE(Record().Edit());
    // Taking the shipped form's name is accepted here, and from then on the container opens the
    // copy.
    Record().SetValue("frmName", "frmOsobaViewer");
    List().SaveRecord();
    Work();
    EXPECT_EQ(opened(), copy);
    kit::answer("Ano", [&] { List().DeleteRecord(); });
    // The shipped form was never touched, so removing the copy is enough to bring it back.
    EXPECT_EQ(opened(), shipped);
}

TEST_F(FormsTest, ListsBelongToTheFormAndTakeTheirFiltersAlong)
{
    Open("frmOsobaViewer");
    const QString form = IDOf("frmOsobaViewer");
    container->ShowInnerForm("frmFormDst", true);
    Work();
    auto& lists = *DescendantsOf<TfrmFormDst>(*container).at(0);
    EXPECT_EQ(lists.GetRecordCount(), 1);
    lists.NewRecord();
    lists.Rows().SetValue("dstName", "dstNovy");
    lists.SaveRecord();
    // Type, form and group are filled in without being entered; the test set only the name.
    EXPECT_EQ(Rows("SELECT dstType,dst_frmID,dst_otgID FROM _DataSets WHERE dstName='dstNovy'"),
        QStringList("1|" + form + '|' + QString::fromLatin1(kBaseObjectGroupID)));
    // Adds a list below the new one and two filters on it: A is the default, B is not. The rows of
    // _FilterExt and the captions are made for whatever _Filters holds at that point.
    GetDB().Run(
        "INSERT INTO _DataSets (dstID,dstName,dstType,dstParent_dstID) SELECT @a,'dstPod',2,dstID FROM _DataSets WHERE dstName='dstNovy'"
        " INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic,fltDefault,flt_otgID) SELECT @a,dstID,1,1,1,@group FROM _DataSets "
        "WHERE dstName='dstNovy'"
        " INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic,flt_otgID) SELECT @b,dstID,1,1,@group FROM _DataSets WHERE "
        "dstName='dstNovy'"
        " INSERT INTO _FilterExt (fleID) SELECT fltID FROM _Filters"
        " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) SELECT 16,1029,fltID,fltID FROM _Filters",
        {{"a", QString(32, 'A')}, {"b", QString(32, 'B')}, {"group", kBaseObjectGroupID}});

    container->ShowInnerForm("frmFormFilters", true);
    Work();
    auto& filters = *DescendantsOf<TfrmFormFilters>(*container).at(0);
    ASSERT_EQ(filters.GetRecordCount(), 2);
    EXPECT_FALSE(filters.ToolBar().GetNewAction().GetEnabled());
    // Acts on filter B whatever row is current, since it looks for it each time.
    const auto change = [&](const char* field, const Variant& value) {
        filters.Rows().Locate("fltID", {QString(32, 'B')});
        filters.Rows().Edit();
        filters.Rows().SetValue(field, value);
        filters.SaveRecord();
    };
    change("fleOrder", 3);
    // A is still the default, so B is refused with a message and its edit has to be cancelled.
    // Clearing A first and then setting B goes through.
    kit::answer("OK", [&] { change("fltDefault", true); });
    EXPECT_TRUE(filters.Rows().IsEditing()) << "two defaults of one owner";
    filters.Rows().Cancel();
    filters.Rows().Locate("fltID", {QString(32, 'A')});
    filters.Rows().Edit();
    filters.Rows().SetValue("fltDefault", false);
    filters.SaveRecord();
    change("fltDefault", true);
    // Ordered by key, A comes first with no order and no default, then B with the order 3 that was
    // saved earlier.
    EXPECT_EQ(Rows("SELECT fleOrder,fltDefault FROM _Filters INNER JOIN _FilterExt ON fleID=fltID ORDER BY fltID"),
        QStringList({"|False", "3|True"}));

    container->ShowInnerForm("frmFormDst", true);
    Work();
    ASSERT_TRUE(lists.Rows().Locate("dstName", {"dstNovy"}));
    kit::answer("Ano", [&] { lists.DeleteRecord(); });
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Filters"), 0);
    // The filters go with their list, but the list below it stays and only loses its parent.
    EXPECT_EQ(Rows("SELECT dstName,dstParent_dstID FROM _DataSets WHERE dstName IN ('dstNovy','dstPod')"), QStringList("dstPod|"));
}

TEST_F(FormsTest, WhatWasShippedKeepsItsNameAndStays)
{
    const QString boss = LogInAs("vedouci");
    // Made an administrator, so that what is refused below is refused because the form was shipped
    // and not for want of that role.
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user)", {{"group", kAdminGroupID}, {"user", boss}});
    OpenMainWindow();
    WorkAs("vedouci", "heslo123");
    Open("frmZdravPojViewer");
    // Only the name is locked; the caption of a shipped form may still be changed.
    EXPECT_FALSE(RequireControl(*List().GetEditForm(), "grpFormfrmName").isEnabled());
    EXPECT_TRUE(RequireControl(*List().GetEditForm(), "grpFormlntShortText").isEnabled());
    container->ShowInnerForm("frmFormDst", true);
    Work();
    auto& lists = *DescendantsOf<TfrmFormDst>(*container).at(0);
    EXPECT_FALSE(lists.ToolBar().GetNewAction().GetEnabled());
    EXPECT_FALSE(lists.Rows().Edit());
    // Confirming the question is not enough: the refusal comes after it, and the form must still
    // be there.
    const Steps steps({[] { return Answer("Skutečně si přejete smazat tuto položku?", "Yes"); },
        [] { return Answer("Nemáte právo smazat okno frmZdravPojViewer.", "OK"); }});
    List().DeleteRecord();
    EXPECT_FALSE(IDOf("frmZdravPojViewer").isEmpty());
}

// Its right guards what the program shows under its name: without the record everybody would have it.
TEST_F(FormsTest, AShippedFormIsNeverWithoutItsGuard)
{
    Open("frmPracPomerPodklPD");
    EXPECT_FALSE(RequireControl(*List().GetEditForm(), "grpFormfrmName").isEnabled());
    const Steps steps({[] { return Answer("Skutečně si přejete smazat tuto položku?", "Yes"); },
        [] { return Answer("Okno frmPracPomerPodklPD patří k programu, nelze je smazat ani přejmenovat. Můžete je zkopírovat.", "OK"); }});
    List().DeleteRecord();
    // Shows that the right exists while the record does; otherwise the refusal after deletion
    // would prove nothing.
    ASSERT_TRUE(GetForms()->HasFormRight("frmPracPomerPodklPD", true));
    // Deletes below the screen, which has just refused to, to create the state that the screen
    // prevents.
    ASSERT_TRUE(GetDBSys().DeleteForm(IDOf("frmPracPomerPodklPD")));
    GetFormsSys().ResetFormRegInfo("frmPracPomerPodklPD");
    // A shipped name whose record is gone is denied to everybody, whereas a name that was never
    // stored is allowed.
    EXPECT_FALSE(GetForms()->HasFormRight("frmPracPomerPodklPD", true));
    EXPECT_TRUE(GetForms()->HasFormRight("frmNeverStored", true));
}

TEST_F(FormsTest, OnlyAdministratorsDesignScreens)
{
    LogInAs("jana");
    OpenMainWindow();
    // Each screen has to be refused by a message of its own when opened by name, and the last
    // check makes sure that none was left open behind the message.
    for (const char* const form : {"frmActions", "frmActionStruct", "frmForms", "frmFormControls", "frmFormControlsAll", "frmFormDst",
             "frmFormFilters", "frmContextViews", "frmViewerStructure", "frmContainers", "frmContainerRegister", "frmStyleRepository",
             "frmFormatRepository", "frmPropertyStore", "frmDefaultValues"})
        EXPECT_TRUE(kit::answer("OK", [&] { GetForms()->OpenForm(form); }).contains("Nemáte právo")) << form;
    EXPECT_TRUE(GetFormsSys().GetOpenForms().empty());
}
