/*
 * Drives the program's actions from the outside: rows written to the database become menus, hot
 * keys and buttons of a main window, which are then used by name, key or click. Small receivers
 * record what reached them, so a test compares one ordered list with the calls it expects. Rows,
 * receivers and the login are prepared before the window opens, and a row changed later is tried
 * with a new window. The plain functions behind this, which split extended info and merge
 * favourites, are also checked without a window.
 */
#include "base/properties.h"
#include "core/tools.h"
#include "shell/action_commands.h"
#include "shell/favourites.h"
#include "shell/image_list.h"
#include "shell/side_bar.h"
#include <QClipboard>
#include <QFile>
#include <QFileInfo>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPlainTextEdit>
#include <shell_test.h>

namespace {

// Keeps the name of each notification in order, followed by "=" and the ExtInfo when the data
// carries parameters.
struct HearingPackage : IfwActionNotify {
    QStringList heard;
    void ActionNotify(const QString& name, const std::any& data) override
    {
        // Given a pointer, any_cast returns null for data of another type instead of throwing, so
        // notifications without parameters are recorded by their bare name.
        const auto* params = std::any_cast<TfwParams*>(&data);
        heard.append(name + (params ? '=' + (*params)->GetValue("ExtInfo").ToText() : QString()));
    }
};

// Answers the macro Who for as long as the object lives, since it registers and unregisters
// itself. Its value mixes an apostrophe, quotes, spaces and a semicolon, which would show up if it
// were split or quoted again on its way to a program.
struct WhoMacro : IfwParamProvider {
    WhoMacro() { GetTools().RegisterMacroResolver(this); }
    ~WhoMacro() override { GetTools().UnregisterMacroResolver(this); }
    bool GetParamValue(const QString& name, Variant& value) override
    {
        // The value is set for other names too; only the returned result says whether it counts.
        value = "O'Neil \"x\" ;ls";
        return name == "Who";
    }
};

// Stands for the screens and for their active form at once, so the calls to both end in one list
// in the order they came.
struct OneScreen : IfwScreens, IfwScreen {
    QStringList calls;
    IfwScreen* GetActiveMDIForm() override { return this; }
    void OpenForm(const QString& name, bool newWindow) override { calls.append(name + (newWindow ? " new" : "")); }
    void NewRecord() override { calls.append("NewRecord"); }
    void SwitchPage(int page) override { calls.append("SwitchPage " + QString::number(page)); }
    void ActionNotify(const QString& name, const std::any&) override { calls.append(name); }
};

}

TEST_F(ShellTest, RunsActionsByTheirType)
{
    GetDB().Run("EXEC AddAction 'actPay', 'Pay', 'Pay', @type=2, @extInfo='[TEST] Month=3', @menu='actPersonsMenu'");
    GetDB().Run("EXEC AddAction 'actAll', 'All', 'All', @type=2, @hotKey='Ctrl+Shift+F7'");
    GetDB().Run("EXEC AddAction 'actTell', 'Tell', 'Tell', @type=3, @group=4, @menu='UserPopup'");
    GetDB().Run("EXEC AddAction 'actOpen', 'Open', 'Open', @type=5, @extInfo='MZDL.frmX'");
    // Registered before the window opens, because the opening itself is the first thing heard.
    const auto package = std::make_shared<HearingPackage>();
    GetApp().RegisterActionNotifyCatcher(package, "TEST");
    auto* screen = new OneScreen;
    // The window owns the screen from here on; the raw pointer is good for reading the calls only
    // while the window lives.
    const auto window = OpenMainWindow({.screens = [&](IfwMainForm&) { return std::unique_ptr<IfwScreens>(screen); }, .reportManager = {}});
    for (const char* name : {"actPay", "actTell", "actOpen"}) EXPECT_TRUE(window->RunAction(name)) << name;
    ASSERT_TRUE(kit::shown(window.get()));
    kit::key(window.get(), Qt::Key_F7, Qt::ControlModifier | Qt::ShiftModifier);
    // The code in brackets picks the receiver and is cut off, so "[TEST] Month=3" arrives as
    // "Month=3". The hot key's action has no extended info and reaches the package without
    // parameters. The other two actions go to the screen and leave nothing here.
    EXPECT_EQ(package->heard, QStringList({"can_MainFrmCreated", "actPay=Month=3", "actAll"}));
    QMenu popup;
    window->AttachUserPopup(popup);
    EXPECT_FALSE(MenuEntries(popup).contains("Tell")) << "hidden until the screen shows it";
    window->GetAction("actTell", false)->SetVisible(true);
    EXPECT_TRUE(MenuEntries(popup).contains("Tell")) << "over every grid";

    QWidget form;
    // A form has its own set of the screen actions, each hidden and refusing to run until it is
    // made visible.
    TfwChildActionList actions(&form);
    window->CreateChildActions(actions);
    EXPECT_FALSE(actions.Find("actNew")->action->Execute()) << "hidden until the screen shows it";
    for (const char* name : {"actNew", "actFormPage"}) {
        actions.GetAction(name)->SetVisible(true);
        EXPECT_TRUE(actions.Find(name)->action->Execute());
    }
    // Locking wins over visibility: actNew has just run and is still visible, yet it is refused.
    actions.SetLocked(true);
    EXPECT_FALSE(actions.Find("actNew")->action->Execute());
    // The first two come from RunAction by type: 3 notifies the active form, 5 opens the form
    // named in the extended info, here without a new window. The last two come from the form's own
    // actions. Both refused runs of actNew left no entry.
    EXPECT_EQ(screen->calls, QStringList({"actTell", "MZDL.frmX", "NewRecord", "SwitchPage 1"}));
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM _Log WHERE logMessage='Action actPay executed.'"), 1);
}

TEST_F(ShellTest, RestrictedActionsHaveNoWayIn)
{
    // The three rows differ in one thing at a time: actSecret asks for rights 2, the others for 1,
    // and actChange also writes. With read-only rights only actCommon remains for the user.
    GetDB().Run("EXEC AddAction 'actSecret', 'Secret', 'Secret', @type=2, @hotKey='Ctrl+Shift+F7', @menu='actHelpMenu', @rights=2");
    GetDB().Run("EXEC AddAction 'actCommon', 'Common', 'Common', @type=2, @menu='actHelpMenu', @rights=1");
    GetDB().Run("EXEC AddAction 'actChange', 'Change', 'Change', @type=2, @menu='actHelpMenu', @rights=1, @writes=1");
    GetDB().Run("UPDATE _UsrGrpRights SET ugrReadOnly=1"); // enough for Common
    const auto package = std::make_shared<HearingPackage>();
    GetApp().RegisterActionNotifyCatcher(package, "TEST");
    LogInAs("user");
    auto window = OpenMainWindow();
    // Neither actSecret nor actChange may show in the menu, although all three rows were put
    // there.
    EXPECT_EQ(MenuEntries(*window->findChild<QMenu*>("actHelpMenu")), QStringList({"Common", "-", "O programu..."}));
    ASSERT_TRUE(kit::shown(window.get()));
    kit::key(window.get(), Qt::Key_F7, Qt::ControlModifier | Qt::ShiftModifier);
    // From here each way to an action is tried in turn: the hot key above, the start of the
    // program, the action object itself and the call by name.
    window->RunStartupAction("actSecret");
    window->GetActionObject("actSecret").setEnabled(true); // whoever does this gets no further
    window->GetActionObject("actSecret").setVisible(true);
    window->GetActionObject("actSecret").trigger();
    // With true a refused action is returned as null, with false the same request throws.
    EXPECT_EQ(window->GetAction("actSecret", true), nullptr);
    EXPECT_THROW(window->GetAction("actSecret", false), Error);
    EXPECT_FALSE(window->RunAction("actChange"));
    // Nothing but the window's creation was heard, so none of the attempts got through.
    EXPECT_EQ(package->heard, QStringList("can_MainFrmCreated"));
}

// Worked by keys, the menu bar takes the focus from the editor that its entries are about.
TEST_F(ShellTest, EditMenuMeansTheEditorThatWasLeft)
{
    const auto window = OpenMainWindow();
    auto* edit = new QLineEdit("Novák");
    ASSERT_TRUE(kit::shown(window.get()));
    window->GetWorkArea().addSubWindow(edit)->show();
    ASSERT_TRUE(kit::becomes([&] { return edit->hasFocus(); }));
    // Copying needs a selection, otherwise the action would have nothing to be enabled for.
    edit->selectAll();
    window->menuBar()->setFocus(Qt::MenuBarFocusReason);
    ASSERT_FALSE(edit->hasFocus());
    const TfwAction& copy = window->GetActionObject("actEditCopy");
    // The enabled state may follow the change of focus with a delay, hence the wait.
    ASSERT_TRUE(kit::becomes([&] { return copy.isEnabled(); }));
    // Emptied first, so that the text found afterwards can only come from this copy.
    QApplication::clipboard()->clear();
    EXPECT_TRUE(window->RunAction("actEditCopy"));
    EXPECT_EQ(QApplication::clipboard()->text(), "Novák");
}

// The menu's keys reach a text through its action, and must not come back as the action.
TEST_F(ShellTest, TextsThatAreOnlyReadAreSelectedAndCopiedByKeys)
{
    const auto window = OpenMainWindow();
    auto* text = new QPlainTextEdit("Načteno 5 řádků");
    text->setReadOnly(true);
    ASSERT_TRUE(kit::shown(window.get()));
    window->GetWorkArea().addSubWindow(text)->show();
    ASSERT_TRUE(kit::becomes([&] { return text->hasFocus(); }));
    QApplication::clipboard()->clear();
    // The key works through the action, so it is pressed only once the action has become enabled
    // for this text.
    ASSERT_TRUE(kit::becomes([&] { return window->GetActionObject("actEditSelectAll").isEnabled(); }));
    kit::key(text, Qt::Key_A, Qt::ControlModifier);
    // Copying becomes possible through the selection that the previous key made, so this wait also
    // proves that Ctrl+A worked.
    ASSERT_TRUE(kit::becomes([&] { return window->GetActionObject("actEditCopy").isEnabled(); }));
    kit::key(text, Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QApplication::clipboard()->text(), "Načteno 5 řádků");
}

TEST_F(ShellTest, BadRowsLockOutNobody)
{
    // Four kinds of damage follow: a screen action in a menu of the main window, a system action
    // no longer marked as one, two rows deleted, and a sparsely filled row for actConfig. The
    // window must open in spite of them.
    GetDB().Run("EXEC AddMenuItem 'actHelpMenu', 'actNew'"); // an action of screens
    GetDB().Run("UPDATE _Actions SET actSystem=0 WHERE actName='actNew'");
    GetDB().Run("DELETE FROM _Actions WHERE actName IN ('actAbout','actSave')");
    GetDB().Run("INSERT INTO _Actions (actID,actName,actGroup,act_otgID) SELECT 'T','actConfig',1,sogID FROM _Organization");
    const auto window = OpenMainWindow();
    // The help menu is left out of the bar: actAbout is gone and actNew belongs to screens, so it
    // has nothing to show.
    EXPECT_EQ(MenuEntries(*window->menuBar()), QStringList({"Moduly", "Úpravy", "Správa", "Okno"}));
    EXPECT_FALSE(window->RunAction("actAbout"));
    QWidget form;
    TfwChildActionList actions(&form);
    window->CreateChildActions(actions);
    // A form still gets actSave although its row was deleted.
    EXPECT_TRUE(actions.Find("actSave"));
    // The damage is told at startup, even with no action to start, in one message that names every
    // action concerned.
    const QString told = kit::answer("OK", [&] { window->RunStartupAction({}); });
    for (const char* name : {"actNew", "actAbout", "actSave", "actConfig"}) EXPECT_TRUE(told.contains(name)) << name;
}

TEST(Actions, ReadTheirExtendedInfo)
{
    // The replacement holds spaces and quotes on purpose. If macros were filled in before the text
    // is split, "O "x" --all" would fall apart into several arguments; here it must stay one.
    const auto macros = [](QString piece) { return piece.replace("#Who#", "O \"x\" --all"); };
    const struct {
        const char* info;
        const char* file;
        QStringList arguments;
    } cases[] = {
        {"\"/opt/my tool/run\" -u #Who# \"two words\"", "/opt/my tool/run", {"-u", "O \"x\" --all", "two words"}},
        {"tool a", "tool", {"a"}},
        {"#Who#", "O \"x\" --all", {}},
        {"\"unclosed path", "unclosed path", {}},
    };
    // The first piece is the file and the rest are arguments. Quotes keep a piece with spaces
    // together, and one that is never closed reaches to the end of the text.
    for (const auto& c : cases) {
        const FileCommand command = FileCommand::Read(c.info, macros);
        EXPECT_EQ(command.file, c.file);
        EXPECT_EQ(command.arguments, c.arguments);
    }
    // Four characters in brackets are taken as the code and leave an empty rest. "[MZD] x" has
    // three, so the whole text is left as the rest.
    EXPECT_EQ(PackageCall::Read("[MZDL]").code, "MZDL");
    EXPECT_EQ(PackageCall::Read("[MZDL]").rest, "");
    EXPECT_EQ(PackageCall::Read("[MZD] x").rest, "[MZD] x");
}

TEST_F(ShellTest, StartsAProgramOnceWithItsArguments)
{
    const QString program = folder.filePath("my tool.sh"), result = folder.filePath("result");
    QFile script(program);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    // The script writes its arguments to a side file and renames it at the end, so the result
    // exists only when it is complete.
    script.write("#!/bin/sh\nout=$1; shift\nfor a; do echo \"$a\" >>\"$out.part\"; done\nmv \"$out.part\" \"$out\"\n");
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    // Closing writes the content out, and Linux refuses to run a file that is still open for
    // writing.
    script.close();
    GetDB().Run("EXEC AddAction 'actTool', 'Tool', 'Tool', @type=6");
    GetDB().Run("UPDATE _Actions SET actExtInfo=@info WHERE actName='actTool'",
        {{"info", QStringLiteral("\"%1\" \"%2\" \"a b\" #Who# $(ls)").arg(program, result)}});
    // Has to live until the action has run, as the macro is resolved through it.
    const WhoMacro macro;
    const auto window = OpenMainWindow();
    EXPECT_TRUE(window->RunAction("actTool"));
    // The program runs beside the test, so its result has to be awaited.
    ASSERT_TRUE(kit::becomes([&] { return QFile::exists(result); }));
    QFile written(result);
    ASSERT_TRUE(written.open(QIODevice::ReadOnly));
    // The script takes the first argument as its output path and prints the others. Each is on a
    // line of its own, and "$(ls)" arrives as plain text because no shell has expanded it.
    EXPECT_EQ(written.readAll(), "a b\nO'Neil \"x\" ;ls\n$(ls)\n");
    GetDB().Run("UPDATE _Actions SET actExtInfo='/nowhere/x y' WHERE actName='actTool'");
    const auto next = OpenMainWindow();
    // A program that cannot be started is reported with its arguments: "/nowhere/x" is the file
    // and "y" the parameter.
    EXPECT_TRUE(kit::answer("OK", [&] { next->RunAction("actTool"); }).contains("Parametry: y"));
}

TEST_F(ShellTest, KeepsFavouritesThatADialogCannotOffer)
{
    const QStringList offered{"a", "B", "c"};
    // Only a, B and c could be chosen in the dialog, so x and y stay. The chosen b and a go where
    // the first offered entry stood, giving x, b, a, y. The stored b is matched with B regardless
    // of case, or it would appear twice.
    EXPECT_EQ(MergeFavourites({"x", "a", "y", "b"}, offered, {"b", "a"}), QStringList({"x", "b", "a", "y"}));
    EXPECT_EQ(MergeFavourites({}, offered, {"c"}), QStringList("c"));

    const QString user = LogInAs("user");
    // Other actions may be offered already, so only the difference is checked.
    const size_t offeredBefore = ReadCandidates().size();
    GetDB().Run("EXEC AddAction 'actFav', 'Oblíbená', 'Favourite', @type=5, @rights=1, @favourite=2");
    GetDB().Run("EXEC AddAction 'actOther', 'Jiná', 'Other', @type=5, @rights=1, @favourite=1");
    EXPECT_EQ(ReadCandidates().size(), offeredBefore + 2);
    // Both actions are offered, but only @favourite=2 makes one a favourite of the group.
    EXPECT_TRUE(ReadGroupFavourites(user).contains("actFav") && !ReadGroupFavourites(user).contains("actOther"));
    // The apostrophe shows that names are stored as data and not pasted into the SQL text.
    SaveFavourites(user, {"actOther", "o'x"});
    EXPECT_EQ(ReadFavourites(user), QStringList({"actOther", "o'x"}));
}

// The second click would land in the window that the first one has opened.
TEST_F(ShellTest, ADoubleClickInThePanelRunsItsActionOnce)
{
    TfwSideBar panel(nullptr);
    panel.AddItem({.name = "actOsoby", .caption = "", .hint = "", .icon = ""});
    QLineEdit opened("slovo");
    int runs = 0;
    panel.OnExecute = [&](const QString&) {
        ++runs;
        opened.show();
    };
    ASSERT_TRUE(kit::shown(&panel));
    const QPoint place = panel.visualItemRect(panel.item(0)).center();
    kit::click(panel.viewport(), place.x(), place.y());
    // A double click in a line edit normally selects the word under it; no selection means that
    // the opened window never got this one.
    kit::click(&opened, 5, 5, true);
    EXPECT_FALSE(opened.hasSelectedText());
    // sendEvent delivers at once, so the count can be checked right after. Of these two releases,
    // one to the opened window and one to the panel, just one may run the action and raise the
    // count from 1 to 2.
    for (QWidget* under : {static_cast<QWidget*>(&opened), panel.viewport()}) {
        QMouseEvent release(QEvent::MouseButtonRelease, place, panel.viewport()->mapToGlobal(place), Qt::LeftButton, {}, {});
        QApplication::sendEvent(under, &release);
    }
    EXPECT_EQ(runs, 2) << "the second half of a double click does nothing, the next click does";
}

TEST_F(ShellTest, EveryActionHasAPicture)
{
    const auto rows = GetDB().Run("SELECT actName FROM _Actions WHERE actName NOT IN ('actRepLocalization','actRepSelectParams')").sets[0];
    for (int row = 0; row < rows.Rows(); ++row) {
        const QString name = rows.At(row, 0).ToText();
        // A name without a picture gives an empty image of width 0, so the loops do not run and
        // painted stays false.
        const QImage picture = GetPicture(name).pixmap(32).toImage();
        // One pixel that is not fully transparent is enough.
        bool painted = false;
        for (int x = 0; x < picture.width() && !painted; ++x)
            for (int y = 0; y < picture.height(); ++y) painted = painted || qAlpha(picture.pixel(x, y)) > 0;
        EXPECT_TRUE(painted) << name.toStdString();
    }
    EXPECT_TRUE(GetPicture("actSave").pixmap(QSize(16, 0)).isNull()) << "windows laid one below another may have no room for it";
}
