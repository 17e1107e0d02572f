// Descriptions of controls: written from a running window, found again by their names, changed by Shift+F1.
#include "base/formats.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "controls/pivot_grid.h"
#include "forms/control_help.h"
#include "forms/describe_form.h"
#include "forms/named_parts.h"
#include "forms_test.h"
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

namespace describe_test {

// One of each kind that can be described.
class TfrmDescribed : public TfrmItems {
public:
    using TfrmItems::TfrmItems;
    // The base form has to succeed first, since the controls added here sit in its client area and
    // read from its source; on failure nothing is added and the form reports false.
    bool InitForm(const TfwParams& params) override
    {
        if (!TfrmItems::InitForm(params)) return false;
        auto* const pages = new TfwPageControl(&Client());
        // Whatever source name is asked for, the builder gets the form's own source. A control's
        // name joins its group and its field, so "name" in "grpName" is found as "grpNamename" and
        // the button as "grpNamebtnRun".
        FormBuilder([this](const QString&) { return source; })
            .AddPages({Page("tabMain", "Hlavní",
                          {Group("grpName", "Jméno",
                              {Text("name", "Název").Mandatory(), Number("amount", "Částka").ReadOnly(), Text("kind", "Druh").Hidden(),
                                  Check("isGood", "Dobrý").Free(), Button("btnRun", "Spustit", [] {})})})},
                *pages);
        auto* const banded = new TfwGrid(&Client());
        TfwGridView& view = banded->AddView("TfwGridDBBandedTableView", "grdBandsView");
        view.DataController.SetDataSource(source);
        view.DataController.CreateAllItems();
        // The items exist only after CreateAllItems. Hiding the first one, id, keeps its caption
        // out of this view's descriptions, which the count of "id" in the first test relies on.
        view.Items(0).SetHidden(true);
        view.Bands.Items(0).Caption = "Pás";
        auto* const pivot = new TfwDBPivotGrid(&Client());
        pivot->setObjectName("pvgItems");
        pivot->Data.SetDataSource(source);
        pivot->Data.CreateAllFields();
        auto* const label = new TfwLabel(&Client());
        label->setObjectName("lblNote");
        // The label brings a text for both languages, so an import can store "Note" as well as
        // "Poznámka" whichever language the window shows.
        label->SetCaption(InLanguage("Poznámka", "Note"));
        for (QWidget* part : std::initializer_list<QWidget*>{pages, banded, pivot, label}) Client().layout()->addWidget(part);
        // Disabled only after the builder has made it, so the first test can see that neither an
        // import nor reopening enables it.
        RequireControl(*this, "grpNamebtnRun").setEnabled(false);
        return true;
    }
};

// Stands for the list of forms in which descriptions are edited.
class TfrmForms : public TfrmItems {
public:
    using TfrmItems::TfrmItems;
    // Keeps the ID with which the list was called and accepts the call without passing it to the
    // base class.
    bool ApplyCallParams(const TfwParams& params, bool) override
    {
        shown = params.GetValue("LocateID").ToText();
        return true;
    }
    // Static because the test never gets hold of the window that the import opens; it can read the
    // ID through the class alone.
    static inline QString shown;
};

class TfrmAsking : public TfwModalForm {
public:
    // The only field is Free and the builder gets no source, so the dialog works without data.
    TfrmAsking()
        : TfwModalForm("frmAsking")
    {
        setWindowTitle("Dotaz");
        FormBuilder({}).Build(Text("edAnswer", "Odpověď").Free(), this);
    }
};

// Captions come in the order of the parts, and empty ones are kept. The size is therefore the
// number of described parts, and two lists can be compared place by place.
QStringList Captions(const QWidget& form)
{
    QStringList all;
    for (const DescribedPart& part : ListDescribedParts(form)) all += part.caption;
    return all;
}

}
using namespace describe_test;

struct DescribeTest : FormsTest {
    // The first call also creates the main window and registers the form; later calls just open it
    // again, which is how the tests see changed descriptions take effect. A failed ASSERT leaves
    // only this method, not the test that called it.
    void Open()
    {
        if (!main) {
            OpenMainWindow();
            GetForms()->RegisterMDIForm<TfrmDescribed>("frmDescribed", false);
        }
        ASSERT_TRUE(GetForms()->OpenForm("frmDescribed"));
    }
    // Looks up the active window on each call, so after another Open it answers for the window
    // that is active then. A window of another class makes the cast throw.
    TfrmDescribed& Form() const { return dynamic_cast<TfrmDescribed&>(*GetActiveMDIForm()); }
    // The text is put straight after FROM, so a join with a WHERE clause works as well as a plain
    // table name.
    static int Count(const char* table) { return int(GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM ") + table)); }
    static AccessFlags AccessOf(const QWidget& form, const char* control)
    {
        return dynamic_cast<IfwControlAccess&>(RequireControl(form, control)).GetAccess();
    }
};

// Compares the form as the program built it with the form after its description was stored and
// read back. Then the stored texts are changed, to prove that the captions really come from the
// database.
TEST_F(DescribeTest, EveryControlIsFoundByTheNameUnderWhichItWasDescribed)
{
    Open();
    const QStringList before = Captions(Form());
    // One string covers the mandatory, read-only and hidden fields and the disabled button, so a
    // single comparison shows any change in access.
    const auto access = [&] {
        QString all;
        for (const char* name : {"grpNamename", "grpNameamount", "grpNamekind"}) all += QString::number(AccessOf(Form(), name)) + ' ';
        return all + (RequireControl(Form(), "grpNamebtnRun").isEnabled() ? "enabled" : "disabled");
    };
    const QString accessBefore = access();
    ASSERT_TRUE(GetFormsSys().ImportForm(Form())) << observer.messages.join('|').toStdString();
    // One row is expected for each described part, those without a caption included.
    EXPECT_EQ(Count("_FormControls C INNER JOIN _Forms F ON F.frmID=C.frc_frvID WHERE F.frmName='frmDescribed'"), before.size());
    EXPECT_EQ(before.count("id"), 2) << "in the plain list and in the pivot; the other one hides it";

    Open(); // described as it was: nothing looks or behaves otherwise
    EXPECT_EQ(Captions(Form()), before);
    EXPECT_EQ(access(), accessBefore);

    // No control in the program has this prefix, so a caption that shows it can only have been
    // read from the stored row.
    GetDB().Run("UPDATE _LangText SET lntShortText='nový '+lntShortText WHERE lnt_obtID=4");
    Open();
    QStringList renamed;
    for (const QString& caption : before) renamed += caption.isEmpty() ? caption : "nový " + caption; // an editor without a label has none
    EXPECT_EQ(Captions(Form()), renamed);
}

TEST_F(DescribeTest, ASecondImportAddsNothingAndEnglishKeepsItsCaptions)
{
    Open();
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    // Sorted by language and object, so two snapshots differ only if a text or shortcut does.
    const auto texts = [] {
        return Rows("SELECT lnt_lngID,lntObjectID,lntShortText,lntShortcut FROM _LangText WHERE lnt_obtID IN (3,4,27) ORDER BY 1,2");
    };
    // The three statements leave marks that an import must not touch. The English rows are renamed
    // first, so the second statement reaches only rows of other languages that still say "Název".
    // The zero in frmLastGenID shows later whether an import found something to change.
    GetDB().Run("UPDATE _LangText SET lntShortText='English' WHERE lnt_obtID=4 AND lnt_lngID=1033"
                " UPDATE _LangText SET lntShortcut='zkr.' WHERE lnt_obtID=4 AND lntShortText='Název'"
                " UPDATE _Forms SET frmLastGenID=0 WHERE frmName='frmDescribed'");
    Open();
    const QStringList before = texts();
    const int rows = Count("_FormControls"), dataSets = Count("_DataSets");
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    EXPECT_EQ(texts(), before);
    EXPECT_EQ(Count("_FormControls"), rows);
    EXPECT_EQ(Count("_DataSets"), dataSets);
    // Still zero: an import that changes nothing leaves the number alone. After the move below it
    // has to be above zero.
    EXPECT_EQ(Value("SELECT frmLastGenID FROM _Forms WHERE frmName='frmDescribed'").ToInt(), 0);

    // Moved to another group it keeps its row; a control of that name elsewhere has its own.
    GetDB().Run("UPDATE _FormControls SET frcParentForm='grpBefore',frcMandatory=1 WHERE frcParentForm='grpName' AND frcFieldName='name'");
    // The row was put under "grpBefore", where the form has no such control. The import has to
    // take that row and set its group back to "grpName"; the mandatory mark, which no other row
    // has, shows that it was kept and not replaced.
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    EXPECT_EQ(Count("_FormControls"), rows);
    EXPECT_EQ(Rows("SELECT frcParentForm,frcMandatory FROM _FormControls WHERE frcMandatory=1"), QStringList("grpName|True"));
    EXPECT_GT(Value("SELECT frmLastGenID FROM _Forms WHERE frmName='frmDescribed'").ToInt(), 0);
}

TEST_F(DescribeTest, NoStoredTextIsLostByAnImport)
{
    Open();
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    // Gives one line "short|long" for each language, ordered by language ID, so front() is the
    // text in language 1029, the one that store changes.
    const auto texts = [](const char* field) {
        return Rows(QString("SELECT lntShortText,lntLongText FROM _LangText INNER JOIN _FormControls ON frcID=lntObjectID"
                            " WHERE lnt_obtID=4 AND frcFieldName='%1' ORDER BY lnt_lngID")
                        .arg(field));
    };
    EXPECT_EQ(texts("lblNote"), QStringList({"Poznámka|", "Note|"})); // the program has both

    // Changes one language only and also fills the long text, so the checks can tell whether an
    // import keeps the part it has no new value for.
    const auto store = [](const char* field, const char* text) {
        GetDB().Run("UPDATE _LangText SET lntShortText=@text,lntLongText='bublina' WHERE lnt_obtID=4 AND lnt_lngID=1029"
                    " AND lntObjectID IN (SELECT frcID FROM _FormControls WHERE frcFieldName=@field)",
            {{"text", text}, {"field", field}});
    };
    Open();
    // The caption in the window is now older than the stored one. As the form itself hasn't
    // changed it since opening, the import must not write "Poznámka" back over "Sdělení".
    store("lblNote", "Sdělení"); // the open window still shows the old one
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    EXPECT_EQ(texts("lblNote").front(), "Sdělení|bublina");
    store("edName", "Jméno"); // no label shows it, but messages do
    Open();
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    EXPECT_EQ(texts("edName").front(), "Jméno|bublina");
    // Here the form did change its caption after opening, so the new text wins. Only the short
    // text in the one language is replaced: "bublina" and the English "Note" stay.
    RequireControl<TfwLabel>(Form(), "lblNote").SetCaption("Vzkaz"); // by the form itself
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    EXPECT_EQ(texts("lblNote"), QStringList({"Vzkaz|bublina", "Note|"}));
}

// The import must be all or nothing. The form is opened before the table is dropped, so it is the
// import that fails, and the counts of the four other tables must be as before, with a single
// message to the user.
TEST_F(DescribeTest, AnImportThatFailsHalfWayLeavesNothing)
{
    Open();
    const int forms = Count("_Forms"), views = Count("_FormView"), dataSets = Count("_DataSets"), texts = Count("_LangText");
    GetDB().Run("DROP TABLE _FormControls");
    EXPECT_FALSE(GetFormsSys().ImportForm(Form()));
    EXPECT_EQ(observer.messages.size(), 1);
    EXPECT_EQ(Count("_Forms"), forms);
    EXPECT_EQ(Count("_FormView"), views);
    EXPECT_EQ(Count("_DataSets"), dataSets);
    EXPECT_EQ(Count("_LangText"), texts);
}

TEST_F(DescribeTest, OnlyTheFullRightChangesADescription)
{
    Open();
    GetFormsSys().ImportActiveForm();
    // Two messages come from one import, and the second one reports the success.
    ASSERT_EQ(observer.messages.size(), 2) << observer.messages.join('|').toStdString();
    EXPECT_TRUE(observer.messages[1].contains("importován úspěšně"));
    Open();

    const auto isMandatory = [] { return Value("SELECT frcMandatory FROM _FormControls WHERE frcFieldName='edName'").ToBool(); };
    // Created while the user may still describe forms, so it has the editor for frcMandatory. It
    // stays open through all the changes of rights below.
    TfrmHelpForm help(Form(), *Form().edName);
    auto& mandatory = RequireControl<CustomEdit>(help, "frcMandatory");
    EXPECT_FALSE(RequireControl(help, "btnSave").isEnabled());
    // The failed Save further down must not lose this value, because the last Save stores it
    // without its being entered again.
    mandatory.SetEditValue(true);
    const QString right = Value("SELECT rigID FROM _RightObjects WHERE rigObjectID=dbo.FormName2FormID('frmFormControls')").ToText();
    LogInAs("jana"); // she has no right any more when it comes to saving
    EXPECT_THROW(help.Save(), Error);
    GrantForm(right, Grant::ReadOnly);
    EXPECT_FALSE(MayDescribeForms());
    // A read-only right gives a help form without the editor. The form is a temporary that ends
    // with this statement, so only the presence of the control is tested.
    EXPECT_FALSE(FindControl(TfrmHelpForm(Form(), *Form().edName), "frcMandatory"));
    // Emptied so that the next check proves that the import was refused without asking or telling
    // anything.
    observer.messages.clear();
    GetFormsSys().ImportActiveForm();
    EXPECT_TRUE(observer.messages.isEmpty());
    EXPECT_FALSE(isMandatory());
    // Lifting the read-only mark is enough for the same open help form to save: the right is
    // judged at the time of saving, not when the form was created.
    GetDB().Run("UPDATE _UsrGrpRights SET ugrReadOnly=0 WHERE ugr_rigID=@right", {{"right", right}});
    EXPECT_TRUE(help.Save());
    EXPECT_TRUE(isMandatory());
    Open();
    // The flags are compared as a whole, so apart from becoming mandatory the editor has to be
    // visible and nothing else.
    EXPECT_EQ(AccessOf(Form(), "edName"), faVisible | faMandatory);
}

TEST_F(DescribeTest, HelpFindsWhatHasARowOfItsOwn)
{
    Open();
    ASSERT_TRUE(GetFormsSys().ImportForm(Form()));
    Open();
    // Opens a help form for the given object and reads the short text it found. It takes a QObject
    // because a grid column is asked about too.
    const auto textFor = [&](QObject& control) {
        return RequireControl<CustomEdit>(TfrmHelpForm(Form(), control), "lntShortText").EditValue().ToText();
    };
    EXPECT_EQ(textFor(RequireControl(Form(), "grpNamename")), "Název");
    EXPECT_EQ(textFor(RequireControl(Form(), "lblgrpNamename")), "Název"); // its label
    EXPECT_EQ(textFor(*Form().View().GetColumnByFieldName("amount")), "Částka"); // as its editor is called

    // The panel has no name and so no row. The search has to go up to the nearest parent that has
    // one, the group "grpName" with the text "Jméno". The group owns the panel and deletes it.
    auto* const panel = new QWidget(&RequireControl(Form(), "grpName")); // without a name
    const ControlPlace place = FindControlAt(panel, {});
    EXPECT_EQ(place.form, &Form());
    ASSERT_TRUE(place.control);
    EXPECT_EQ(textFor(*place.control), "Jméno");
}

TEST_F(DescribeTest, DialogsAreDescribedTooAndMakeRoomForTheEditor)
{
    GetDB().Run("UPDATE _Forms SET frm_pkgID=NULL WHERE frmName='frmForms'"); // its package isn't here
    OpenMainWindow();
    GetForms()->RegisterViewerClass<TfrmForms>("TfrmFormsViewer");
    TfrmAsking dialog;
    bool described = false;
    // Execute doesn't return while the dialog is open, so the import is queued first and runs from
    // the dialog's own event loop, when the dialog is the active form.
    QTimer::singleShot(0, &dialog, [&] {
        GetFormsSys().ImportActiveForm(); // Yes to both questions
        described = true;
    });
    // The import closes the dialog, and it ends as not confirmed. The flag checked next proves
    // that it ended after the import had run, not before.
    EXPECT_FALSE(dialog.Execute());
    ASSERT_TRUE(described);
    const QString form = Value("SELECT frmID FROM _Forms WHERE frmName='frmAsking'").ToText();
    EXPECT_FALSE(form.isEmpty());
    EXPECT_TRUE(kit::becomes([&] { return TfrmForms::shown == form; })) << observer.messages.join('|').toStdString();
}
