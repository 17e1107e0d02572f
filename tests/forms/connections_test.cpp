// Outside databases: their stored connections, and that they stay as they are.
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/secrets.h"
#include "forms/connection_edit.h"
#include "forms_test.h"
#include <QApplication>
#include <QTimer>

// Checks how the login to an outside database is edited and stored, and that connecting leaves
// that database alone. The fixture stores one connection under a fresh id. A test prepares its
// answer first and only then opens the dialog, which doesn't return until it is closed.
struct ConnectionsTest : FormsTest {
    const QString id = CreateGuidID();
    ConnectionsTest()
    {
        OpenMainWindow();
        GetDB().Run("INSERT INTO _Connections (conID,conCode,conType,conConnection) VALUES (@id,'C','2','Database=Cizi')", {{"id", id}});
    }
    // Types into the dialog and presses a button of it.
    static void Answer(const std::vector<std::pair<const char*, QString>>& typed, const char* button)
    {
        // Runs inside the dialog's own event loop. By then the caller's arguments are gone, so
        // they are captured by value.
        QTimer::singleShot(0, [=] {
            QWidget& dialog = *QApplication::activeModalWidget();
            for (const auto& [field, text] : typed) {
                auto& edit = RequireControl<CustomEdit>(dialog, field);
                // Emptied first, so the text replaces the old one, and typing nothing clears the
                // field.
                edit.SetEditValue({});
                edit.setFocus();
                kit::type(dialog.focusWidget(), text); // and the button's letter, which leaves the focus here
            }
            RequireControl<TfwButton>(dialog, button).click();
        });
    }
};

TEST_F(ConnectionsTest, LoginAndPasswordAreStoredScrambled)
{
    Answer({{"conLogin", "jana"}, {"conPass", "tajné"}}, "btnOK");
    EXPECT_TRUE(EditConnectionByID(id));
    EXPECT_EQ(UnscrambleHex(Value("SELECT conPass FROM _Connections").ToText()), "tajné");
    Answer({{"conPass", "jiné"}}, "btnCancel");
    EXPECT_FALSE(EditConnectionByID(id));
    EXPECT_EQ(UnscrambleHex(Value("SELECT conPass FROM _Connections").ToText()), "tajné");
    Answer({{"conLogin", ""}, {"conPass", ""}}, "btnOK");
    EXPECT_TRUE(EditConnectionByID(id));
    EXPECT_EQ(Rows("SELECT conConnection,conLogin,conPass FROM _Connections"), QStringList("Database=Cizi||"));
    // An id that isn't stored: no answer is prepared, so no dialog may open.
    EXPECT_FALSE(EditConnectionByID(CreateGuidID()));
}

TEST_F(ConnectionsTest, AnOutsideDatabaseKeepsItsOwnTablesOnly)
{
    const QString file = GetApp().GetDataPath() + "/Cizi.db";
    OpenEmbeddedDatabase(file, {.create = true})->Execute("CREATE TABLE zbozi (id int PRIMARY KEY)");
    const std::shared_ptr<IfwDSFactory> outside = GetDB().ConnectFactoryByID(id);
    // Connecting must not create the program's own tables there.
    EXPECT_EQ(outside->GetTableNames(), QStringList("zbozi"));
    EXPECT_EQ(outside->GetInt("SELECT COUNT(*) FROM zbozi"), 0);
}
