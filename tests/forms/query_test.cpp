// Stored SQL commands: behind one record, or shared by name; and what support hears of a screen.
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/page_control.h"
#include "forms/query_editor.h"
#include "forms/sql_text_edit.h"
#include "forms/stored_list.h"
#include "forms_test.h"
#include <QApplication>
#include <QTextEdit>
#include <QTimer>

// Holds one TfwQueryDefHelper that the dialogs of a test share, so a command chosen or written in
// one is what the next one starts from. The helpers work the controls of an open dialog by their
// names.
struct QueryTest : FormsTest {
    TfwQueryDefHelper query;
    const QString owner = CreateGuidID(), other = CreateGuidID();
    QueryTest()
    {
        // Clears the shared commands, so that the tests can compare their number with 1 and 2
        // directly.
        GetDB().Run("DELETE FROM _SqlCommands WHERE sqcList=1");
        OpenMainWindow();
    }
    // Takes the first such control and needs the dialog to have one.
    static SqlTextEdit& Text(QWidget& dialog) { return *DescendantsOf<SqlTextEdit>(dialog).front(); }
    // Writes the statement first, then sets the other controls, which are found by the names of
    // their fields.
    static void Fill(QWidget& dialog, const QString& sql, const std::vector<std::pair<const char*, QString>>& fields)
    {
        Text(dialog).setPlainText(sql);
        for (const auto& [field, text] : fields) RequireControl<CustomEdit>(dialog, field).SetEditValue(text);
    }
    static void Press(QWidget& dialog, const char* button) { RequireControl<TfwButton>(dialog, button).click(); }
    // The dialog, worked by `work`, which closes it.
    bool Edit(unsigned flags, const std::function<void(TfrmQueryDefinition&)>& work)
    {
        // Queued before the dialog opens, because query.Edit returns only when it is closed;
        // `work` runs inside the dialog's own event loop. That is also why capturing by reference
        // is enough. Should another window be the active one, the cast throws.
        QTimer::singleShot(0, [&] {
            auto& dialog = dynamic_cast<TfrmQueryDefinition&>(*QApplication::activeModalWidget());
            work(dialog);
            // A `work` that leaves the dialog open would hang the test, so it is closed here as if
            // cancelled. Edit then returns false.
            if (dialog.isVisible()) dialog.done(0);
        });
        return query.Edit(flags);
    }
    // Counts the shipped commands as well, so the tests compare it with a number taken at their
    // start.
    static int Stored() { return int(Value("SELECT COUNT(*) FROM _SqlCommands").ToInt()); }
};

TEST_F(QueryTest, ACommandBelongsToItsRecord)
{
    const int before = Stored();
    query.Load({}, owner);
    EXPECT_TRUE(Edit(qdMasterDetail | qdConnection, [&](TfrmQueryDefinition& dialog) {
        // An empty statement is refused: the dialog stays open and is worked on below.
        Press(dialog, "btnOK");
        EXPECT_EQ(observer.messages, QStringList("Položka SQL dotaz musí být vyplněna!"));
        // Only :x is a real parameter; the one in quotes and the one in the comment must be left
        // alone. The tried values come from "x=6;y", and id>6 leaves three rows. #MDPART# is
        // filled from the master part, which changes nothing here.
        Fill(dialog, "SELECT * FROM t WHERE id>:x #MDPART# AND name<>':y' #CtxFilter# -- :y",
            {{"sqcKeyField", "id"}, {"sqcDefParams", "x=6;y"}, {"sqcMasterPart", "AND 1=1"}});
        auto& pages = *DescendantsOf<TfwPageControl>(dialog).front();
        pages.setCurrentIndex(1); // tries it
        EXPECT_EQ(DescendantsOf<TfwGrid>(dialog).front()->ActiveView()->DataController.RecordCount(), 3);
        pages.setCurrentIndex(0);
        // A statement that fails keeps the user on the page where it can be corrected, with a
        // single message.
        Text(dialog).setPlainText("SELECT nothing FROM nowhere");
        observer.messages.clear();
        pages.setCurrentIndex(1);
        EXPECT_EQ(pages.currentIndex(), 0);
        EXPECT_EQ(observer.messages.size(), 1);
        Text(dialog).setPlainText("SELECT 1 #MDPART#");
        Press(dialog, "btnOK");
    }));
    // The key is given in the dialog, before anything is stored. It is kept here because `query`
    // loses it when the command is cleared below.
    const Variant id = query.CommandID;

    // The owner's post fails, then succeeds.
    GetDB().RunInTransaction([&] {
        query.Save();
        return false;
    });
    // The rollback has taken the row away, so the second Save must write it again rather than
    // believe the first one.
    EXPECT_EQ(Stored(), before);
    query.Save();
    // Nothing was given up, so this must leave the row alone; the next check finds it with the
    // values from the dialog.
    query.Delete();
    EXPECT_EQ(Rows("SELECT sqcCommand,sqcKeyField,sqcMasterPart,sqcList FROM _SqlCommands WHERE sqcID='" + id.ToText() + "'"),
        QStringList("SELECT 1 #MDPART#|id|AND 1=1|False"));

    // Cleared and written anew, it keeps its key.
    query.Load(id, owner);
    EXPECT_TRUE(Edit(0, [](TfrmQueryDefinition& dialog) { Press(dialog, "btnDelete"); }));
    // Clearing affects only the helper so far: the row stays in the table.
    EXPECT_TRUE(query.CommandID.IsNull());
    EXPECT_TRUE(Edit(qdKeyOptional, [](TfrmQueryDefinition& dialog) {
        Fill(dialog, "SELECT 2", {});
        dialog.reject(); // "Yes" is "Save"
    }));
    // The old key is used again, so Save changes the existing row, and the Delete after it must no
    // longer remove what had been cleared. Hence still one row above the start.
    EXPECT_EQ(query.CommandID.ToText(), id.ToText());
    query.Save();
    query.Delete();
    EXPECT_EQ(Stored(), before + 1);

    // Loading a record forgets the mark, so the Delete that follows removes nothing. Below, the
    // mark is set with no Load after it, survives Save, and the row goes.
    query.MarkDeleted(true);
    query.Load(id, owner); // the record was given up
    query.Delete();
    EXPECT_EQ(Stored(), before + 1);
    query.MarkDeleted(true);
    query.Save();
    query.Delete();
    EXPECT_EQ(Stored(), before);
}

TEST_F(QueryTest, SharedCommandsAreChosenByName)
{
    const QString countNames = "SELECT COUNT(*) FROM _LangText WHERE lnt_obtID=24";
    const qint64 shipped = Value(countNames).ToInt();
    // Has to be called before the button that opens the naming dialog, since that press returns
    // only when the dialog is closed. The name is typed letter by letter into whatever has the
    // focus there.
    const auto nameIt = [](const char* name) { // in the dialog that opens next
        QTimer::singleShot(0, [name] {
            QWidget& names = *QApplication::activeModalWidget();
            for (const QChar letter : QString(name)) kit::type(names.focusWidget(), letter);
            RequireControl<TfwButton>(names, "btnOK").click();
        });
    };
    const auto list = [](TfrmQueryDefinition& dialog) { return RequireControl<CustomEdit>(dialog, "sqcID").Text(); };
    EXPECT_TRUE(Edit(qdListMode, [&](TfrmQueryDefinition& dialog) {
        nameIt("střediska");
        Press(dialog, "spbAdd");
        EXPECT_EQ(list(dialog), "střediska (0)");
        Fill(dialog, "SELECT * FROM t", {{"sqcKeyField", "id"}, {"sqcListFields", "name"}, {"sqcListWidths", "120"}});
        // Renaming must not reload the command, or the statement that is not saved yet would be
        // lost.
        nameIt("x");
        Press(dialog, "spbEdit");
        EXPECT_EQ(Text(dialog).toPlainText(), "SELECT * FROM t"); // still there
        Press(dialog, "spbCopy"); // asks, and saves it
        EXPECT_TRUE(list(dialog).endsWith(" - copy (0)")) << list(dialog).toStdString();
        EXPECT_EQ(Text(dialog).toPlainText(), "SELECT * FROM t");
        Press(dialog, "btnOK");
    }));
    // The original and its copy: the copy has taken over the list fields as well as the statement.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _SqlCommands WHERE sqcList=1 AND sqcCommand='SELECT * FROM t' AND sqcListFields='name'"), 2);

    // Makes some data set use the chosen command, which leaves the other of the two free to be
    // deleted.
    GetDB().Run("UPDATE _DataSetParams SET dsp_sqcID=@id WHERE dspID=(SELECT TOP 1 dspID FROM _DataSetParams)", {{"id", query.CommandID}});
    query.Load(query.CommandID, owner);
    const Variant unused = Value("SELECT sqcID FROM _SqlCommands WHERE sqcList=1 AND sqcID<>'" + query.CommandID.ToText() + "'");
    const QString use = "UPDATE _DataSetParams SET dspDV_sqcID=@id WHERE dspID=(SELECT TOP 1 dspID FROM _DataSetParams)";
    EXPECT_FALSE(Edit(qdListMode, [&](TfrmQueryDefinition& dialog) {
        RequireControl<CustomEdit>(dialog, "sqcID").SetEditValue(unused);
        // Put to use only after it was chosen, so the dialog still offers the deletion. The press
        // has to look again, refuse, keep the typed text and switch the button off.
        GetDB().Run(use, {{"id", unused}}); // elsewhere, meanwhile
        Text(dialog).setPlainText("SELECT 3");
        observer.messages.clear();
        Press(dialog, "spbDel");
        EXPECT_EQ(observer.messages, QStringList("Výběr se už používá, nelze jej odstranit."));
        EXPECT_EQ(Text(dialog).toPlainText(), "SELECT 3");
        EXPECT_FALSE(RequireControl<TfwButton>(dialog, "spbDel").isEnabled());
    }));
    GetDB().Run(use, {{"id", Variant()}});
    // The dialog opens on the command in use, so the free one has to be chosen before the button
    // works. The deletion holds although the dialog is then left without OK.
    EXPECT_FALSE(Edit(qdListMode, [&](TfrmQueryDefinition& dialog) {
        EXPECT_FALSE(RequireControl<TfwButton>(dialog, "spbDel").isEnabled()); // somebody uses it
        RequireControl<CustomEdit>(dialog, "sqcID").SetEditValue(unused);
        Press(dialog, "spbDel");
    }));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _SqlCommands WHERE sqcList=1"), 1);
    EXPECT_EQ(Value(countNames), shipped + 2);

    // A wrong statement leaves the dialog and its changes.
    EXPECT_FALSE(Edit(qdListMode | qdReadOnly, [&](TfrmQueryDefinition& dialog) {
        // Read-only mode leaves nothing to confirm: the statement can't be changed, and closing is
        // the only way out.
        EXPECT_FALSE(RequireControl<TfwButton>(dialog, "btnOK").isEnabled());
        EXPECT_TRUE(Text(dialog).isReadOnly());
        dialog.reject();
    }));
}

TEST_F(QueryTest, AnOutsideDatabaseIsAskedOverItsConnection)
{
    // The table exists only in this second database, so finding its two rows proves that the
    // command was run over its own connection.
    OpenEmbeddedDatabase(GetApp().GetDataPath() + "/Cizi.db", {.create = true})
        ->Execute("CREATE TABLE zbozi (id int PRIMARY KEY) INSERT INTO zbozi VALUES (5),(6)");
    // The connection's key is `other`, the value put into the dialog's connection field below.
    GetDB().Run("INSERT INTO _Connections (conID,conCode,conType,conConnection) VALUES (@id,'C','2','Database=Cizi')", {{"id", other}});
    query.Load({}, owner);
    EXPECT_TRUE(Edit(qdConnection | qdKeyOptional, [&](TfrmQueryDefinition& dialog) {
        Fill(dialog, "SELECT * FROM zbozi", {{"sqc_conID", other}});
        DescendantsOf<TfwPageControl>(dialog).front()->setCurrentIndex(1);
        EXPECT_EQ(DescendantsOf<TfwGrid>(dialog).front()->ActiveView()->DataController.RecordCount(), 2);
        Press(dialog, "btnOK");
    }));
    query.Save();
    StoredList list; // a lookup shows what the command brings
    // Finds the command by its key in the database, which is why Save has to come first.
    ASSERT_TRUE(list.OpenCommand(query.CommandID));
    EXPECT_EQ(list.Data()->RecordCount(), 2);
}

TEST_F(QueryTest, SupportHearsWhatHadTheFocusBeforeTheMenu)
{
    // The report depends on the focus, so the window has to be on screen.
    kit::shown(main.get());
    GetForms()->OpenForm("frmItems");
    Settle();
    TfrmItems& form = *Items();
    // An edit control is reported with its field, a grid with its name and statement. The expected
    // lines are looked for as parts of the text, so the beginning of the statement is enough.
    const struct {
        QWidget* focused;
        QStringList said;
    } cases[] = {{form.edName->Input(), {"Jméno prvku: edName", "Pole: name", "Titulek formuláře: Položky"}},
        {form.grid->Site(), {"Grid name: grdItemsView", "SQL datasetu: SELECT id,name", "Jméno formuláře: frmItems"}}};
    for (const auto& c : cases) {
        c.focused->setFocus();
        // Queued before the action is triggered, as the report is a modal window: trigger returns
        // once the lambda has read and closed it.
        QTimer::singleShot(0, [&] {
            QWidget& dialog = *QApplication::activeModalWidget();
            const QString text = dialog.findChild<QTextEdit*>()->toPlainText();
            for (const QString& line : c.said) EXPECT_TRUE(text.contains(line)) << text.toStdString();
            dialog.close();
        });
        main->ActionsSys().GetActionObject("actSystemInfo").trigger();
    }
}
