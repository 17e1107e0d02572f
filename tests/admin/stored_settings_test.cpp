// What administrators do with the layouts and default values that people have stored.
#include "admin_test.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "forms/default_values.h"
#include "forms/form_storage.h"
#include "forms/viewer.h"
#include <QFile>

// Stores layouts and default values under one login and checks under another what people then get.
// StoreLayout and WidthNow each open the list of insurers and close it again, so a width that is
// read comes from the store and not from a form left open. OpenLayout and MakeDefault do the
// administrator's part on the stored row. DefaultValuesTest builds on this: Choose picks the user,
// Add enters a row, a press of the button saves, and NewInsurer logs in as somebody and shows how
// a new record begins for him.
struct StoredSettingsTest : AdminTest {
    static constexpr char kInsurers[] = "frmZdravPojViewer";

    static TfwViewer& Open(const char* form)
    {
        GetForms()->OpenForm(form);
        Work();
        return dynamic_cast<TfwViewer&>(*GetActiveMDIForm());
    }
    static TfwGridColumn& NameColumn(const TfwViewer& insurers) { return *insurers.RootLevel().View()->GetColumnByFieldName("subNazev"); }
    // The one who works stores the list with a column as wide as that. Answers the layout's key.
    static QString StoreLayout(int width)
    {
        TfwViewer& insurers = Open(kInsurers);
        NameColumn(insurers).Width = width;
        insurers.SaveLayout();
        insurers.CloseForm();
        Work();
        // The row written last is the one just stored. If two have the same time, a user's row (0)
        // goes before one that belongs to nobody (1).
        return Value("SELECT TOP 1 pseID FROM _PropertyStore ORDER BY pseLastUpdated DESC,CASE WHEN pse_usgID IS NULL THEN 1 ELSE 0 END")
            .ToText();
    }
    static int WidthNow()
    {
        TfwViewer& insurers = Open(kInsurers);
        const int width = NameColumn(insurers).Width();
        insurers.CloseForm();
        Work();
        return width;
    }
    static TfwViewer& OpenLayout(const QString& layout)
    {
        TfwViewer& layouts = Open("frmPropertyStore");
        EXPECT_TRUE(layouts.LocateKey(layout));
        // The editors of the record are on this page, and MakeDefault looks for one that is shown.
        layouts.SwitchPage(1);
        Work();
        return layouts;
    }
    static void MakeDefault(const QString& layout)
    {
        TfwViewer& layouts = OpenLayout(layout);
        // Reaches the record through the binding of an editor and sets the field there. SaveRecord
        // then saves by way of the form.
        DataSet& record = *Shown<CustomEdit>("grpLayoutpseDefault")->Binding()->GetDataSet();
        record.Edit();
        record.SetValue("pseDefault", true);
        layouts.SaveRecord();
        layouts.CloseForm();
        Work();
    }
};

TEST_F(StoredSettingsTest, ALayoutThatBecomesTheDefaultReplacesTheOneBefore)
{
    for (const char* const user : {"jana", "petr", "vedouci"}) LogInAs(user);
    // The loop ends with "vedouci", so GetUserID is his, and of the three he alone joins the
    // administrators.
    GetDB().Run("INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID) VALUES (@group,@user)",
        {{"group", kAdminGroupID}, {"user", GetApp().GetUserID()}});
    OpenMainWindow();
    WorkAs("vedouci", "heslo123");
    // What the administrator stores belongs to no user, as the empty login name in the rows below
    // shows.
    const QString common = StoreLayout(111);
    WorkAs("jana", "heslo123");
    const QString hers = StoreLayout(222);
    EXPECT_NE(hers, common);

    const QString rows = "SELECT pseStoreID,pseDefault,ISNULL(usgLoginName,'') FROM _PropertyStore LEFT JOIN _UsersGroups ON "
                         "usgID=pse_usgID ORDER BY pseDefault DESC,usgLoginName";
    WorkAs("vedouci", "heslo123");
    MakeDefault(hers);
    EXPECT_EQ(Rows(rows), QStringList({"0|True|jana", "0|False|"}));
    // He has stored nothing himself and gets the default, though it is another user's layout.
    WorkAs("petr", "heslo123");
    EXPECT_EQ(WidthNow(), 222);

    WorkAs("jana", "heslo123");
    // Her layout is the default by now, so this doesn't overwrite it but adds a third row, in
    // which she has her own again.
    StoreLayout(333);
    WorkAs("vedouci", "heslo123");
    MakeDefault(common); // the one that was the default is nobody's now: she has another
    EXPECT_EQ(Rows(rows), QStringList({"0|True|", "0|False|", "0|False|jana"}));
    EXPECT_EQ(WidthNow(), 111);
    WorkAs("jana", "heslo123");
    // Her own layout goes before the default.
    EXPECT_EQ(WidthNow(), 333);
}

TEST_F(StoredSettingsTest, ALayoutGoesThroughAFile)
{
    // Answers each question for a file with the name that the test has set, so no file dialog is
    // needed.
    struct Files : ShellObserver {
        QString name;
        QString AskFile(const FileQuestion&) override { return name; }
    } files;
    OpenMainWindow();
    const QString layout = StoreLayout(111);
    const auto image = [&] { return Value("SELECT pseStore FROM _PropertyStore WHERE pseID='" + layout + "'").ToBytes(); };
    const QByteArray before = image();
    TfwViewer& layouts = OpenLayout(layout);
    SetObserver(&files);
    // Given without an ending; saving adds ".stg", and the test then uses the full name for
    // loading.
    files.name = folder.filePath("vzhled");
    EXPECT_TRUE(RunAction(layouts, "actSavePropertyStore"));
    files.name += ".stg";
    ASSERT_TRUE(QFile::exists(files.name));

    // The image is overwritten so that a load can be told from none. While the row has store 1,
    // the file from store 0 leaves it alone; back at 0 the old bytes return.
    GetDB().Run("UPDATE _PropertyStore SET pseStore=CAST('x' AS varbinary(MAX)),pseStoreID=1");
    EXPECT_TRUE(RunAction(layouts, "actLoadPropertyStore"));
    EXPECT_EQ(image(), "x") << "the file holds another store";
    GetDB().Run("UPDATE _PropertyStore SET pseStoreID=0");
    EXPECT_TRUE(RunAction(layouts, "actLoadPropertyStore"));
    EXPECT_EQ(image(), before);

    QFile damaged(files.name);
    // A single missing byte is enough for the file to be refused, and the image must stay as it
    // was.
    ASSERT_TRUE(damaged.open(QIODevice::ReadWrite) && damaged.resize(damaged.size() - 1));
    damaged.close();
    const Steps steps({[] { return Answer("Chyba v načítání nastavení.", "OK"); }});
    EXPECT_TRUE(RunAction(layouts, "actLoadPropertyStore"));
    EXPECT_EQ(image(), before);
    // The observer set above is local to this test, so the fixture's own one takes its place again
    // before it goes.
    SetObserver(&shell);
}

struct DefaultValuesTest : StoredSettingsTest {
    // The values are kept under the form in which a record is edited, not under the list that
    // opens it. Read after the base class is built, which the query needs.
    QString view = Value("SELECT frmID FROM _Forms WHERE frmName='frmZdravPojEdit'").ToText();

    static TfwMDIForm& Screen() { return *GetActiveMDIForm(); }
    void Choose(const QString& user) const
    {
        GetForms()->OpenForm("frmDefaultValues");
        Work();
        Shown<CustomEdit>("cboUser")->SetEditValue(user);
        Shown<CustomEdit>("cboForm")->SetEditValue(view);
        Work();
    }
    // SaveRecord ends the row on the screen. The values are stored when btnSave is pressed, or
    // when the question about changes is answered with yes.
    static void Add(const char* field, const char* value)
    {
        Screen().NewRecord();
        Screen().GetDataSet()->SetValue("Field", field);
        Screen().GetDataSet()->SetValue("Value", value);
        Screen().SaveRecord();
    }
    static QString Listed()
    {
        QStringList values;
        const DataSet& rows = *Screen().GetDataSet();
        for (int row = 0; row < rows.RecordCount(); ++row)
            values += rows.ValueAt(row, rows.FieldByName("Field").Index()).ToText() + '='
                + rows.ValueAt(row, rows.FieldByName("Value").Index()).ToText();
        return values.join(',');
    }
    // Answers the short name and the name with a bar between; an empty part is a field that got no
    // default. The record is only looked at, and the form is closed without saving it.
    QString NewInsurer(const QString& login) const // as it begins for him
    {
        const_cast<DefaultValuesTest*>(this)->WorkAs(login, login == "admin" ? kPassword : "heslo123");
        TfwViewer& insurers = Open(kInsurers);
        insurers.NewRecord();
        Work();
        const QString values = insurers.GetEditForm()->GetFieldValue("subZkracNazev").ToText() + '|'
            + insurers.GetEditForm()->GetFieldValue("subNazev").ToText();
        insurers.CloseForm();
        Work();
        return values;
    }
};

TEST_F(DefaultValuesTest, NeverReplaceWhatSomebodyElseSavedMeanwhile)
{
    const QString jana = LogInAs("jana");
    OpenMainWindow();
    WorkAs("admin", kPassword);
    Choose(jana);
    Add("subNazev", "První");
    EXPECT_TRUE(Press("btnSave"));
    Add("subZkracNazev", "Druhá");
    EXPECT_TRUE(Press("btnSave")); // his own change is no one else's
    const Variant others = TfwDefValuesStore::ReadImage(view, jana).value();
    Add("subZkracNazev", "Třetí");
    EXPECT_TRUE(Press("btnSave"));
    // Writes past the screen, as another administrator's save would. The screen last saved
    // "Třetí", so its next save finds an image other than the one it left.
    TfwDefValuesStore::WriteImage(view, jana, others);
    Add("subZkracNazev", "Čtvrtá");
    {
        const Steps told({[] { return Answer("jiný uživatel", "OK"); }});
        EXPECT_TRUE(Press("btnSave"));
    }
    EXPECT_TRUE(TfwDefValuesStore::ReadImage(view, jana)->IsSame(others));
    GetDBSys().SetConfirmSave(false);
    {
        // Confirming is switched off, yet the question is awaited here. With "No" the unsaved rows
        // are dropped, and the list shows the two values of the stored image.
        const Steps asked({[] { return Answer("Přejete si uložit změny?", "No"); }});
        Screen().RefreshForm();
    }
    GetDBSys().SetConfirmSave(true);
    EXPECT_EQ(Listed(), "subNazev=První,subZkracNazev=Druhá");
}

TEST_F(DefaultValuesTest, BeginTheNewRecordsOfWhomTheyWereSavedFor)
{
    const QString jana = LogInAs("jana"), petr = LogInAs("petr");
    OpenMainWindow();
    WorkAs("admin", kPassword);
    Choose(jana);
    EXPECT_FALSE(Shown("lblStandard"));
    // The mark /nr/ becomes a line break in the new record, as the check further down shows.
    Add("subNazev", "Její/nr/vlastní");
    EXPECT_TRUE(Press("btnSave")); // she had no row
    Choose(kSystemUserID);
    EXPECT_TRUE(Shown("lblStandard"));
    EXPECT_EQ(Listed(), "");
    Add("subZkracNazev", "Všech");
    {
        // Going to another user with an unsaved row brings the question. "Yes" saves it for the
        // user who was chosen before, so the list for petr is still empty.
        const Steps steps({[] { return Answer("Přejete si uložit změny?", "Yes"); }});
        Choose(petr);
    }
    EXPECT_EQ(Listed(), "");
    EXPECT_TRUE(Press("btnSave")); // nothing was typed: he goes on with those of everybody
    // Her own values replace those of everybody as a whole: the short name is empty for her,
    // although everybody's "Všech" exists.
    EXPECT_EQ(NewInsurer("jana"), "|Její\r\nvlastní");
    EXPECT_EQ(NewInsurer("petr"), "Všech|");
    EXPECT_EQ(NewInsurer("admin"), "Všech|");

    Choose(jana);
    {
        const Steps steps({[&] {
            auto* const target = Shown<CustomEdit>("cboTarget");
            if (!target) return false;
            // Without a target there is nothing to copy to, so the button is enabled only by the
            // choice.
            EXPECT_FALSE(Shown("btnOK")->isEnabled());
            target->SetEditValue(petr);
            return Press("btnOK");
        }});
        EXPECT_TRUE(Press("btnCopy"));
    }
    {
        const Steps steps({[] { return Answer("Výchozí hodnoty uživatele jana budou smazány!", "Yes"); }});
        EXPECT_TRUE(Press("btnResetAll"));
    }
    EXPECT_EQ(Listed(), "");
    // Now they have changed places: petr has the copy of her values, and jana, left without any,
    // falls back to those of everybody.
    EXPECT_EQ(NewInsurer("petr"), "|Její\r\nvlastní");
    EXPECT_EQ(NewInsurer("jana"), "Všech|");
}
