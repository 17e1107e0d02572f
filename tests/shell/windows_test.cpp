/*
 * Plays the user in the shell's dialogs and windows and checks what comes back: answers to
 * questions, password rules, file names, downloads, help topics and progress bars. A modal call
 * blocks the test, so the user's steps are lined up before the call and act on whatever window is
 * active when they run. Tests that share the fixture also use its folder, database and shell.
 */
#include "core/password_policy.h"
#include "core/progress.h"
#include "core/pump.h"
#include "shell/download.h"
#include "shell/help.h"
#include "shell/message_dialog.h"
#include "shell/shell_observer.h"
#include <QFile>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QLineEdit>
#include <QProgressBar>
#include <QUrl>
#include <shell_test.h>

TEST(Messages, ShowDataAsTheyAre)
{
    // Only bare tags such as b, u and BR pass as markup; the same b with an attribute is escaped
    // like other text. A line end in the data becomes a br in the HTML but stays as it is in the
    // plain text, where a BR turns into a newline.
    const struct {
        const char* text;
        const char* html;
        const char* plain;
    } cases[] = {
        {"a<b & c>d", "a&lt;b &amp; c&gt;d", "a<b & c>d"},
        {"<b>x</b><BR><u>y</u>\r\nz", "<b>x</b><BR><u>y</u><br>z", "x\ny\r\nz"},
        {"<img src=x><a href='y'>", "&lt;img src=x&gt;&lt;a href='y'&gt;", "<img src=x><a href='y'>"},
        {"<b onclick=1>", "&lt;b onclick=1&gt;", "<b onclick=1>"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(TMessageForm::ToHtml(c.text), c.html);
        EXPECT_EQ(TMessageForm::ToPlainText(c.text), c.plain);
    }
}

TEST_F(ShellTest, QuestionsAreAnsweredByKeys)
{
    // Asks a question and returns its answer. The step has to exist before FwMessageDlg is called,
    // because that call returns only once the dialog is answered. The keys in before are pressed
    // first, and key follows only if they left the dialog open.
    const auto answer = [&](unsigned buttons, int key, std::initializer_list<int> before = {}) {
        const Steps user({[key, keys = std::vector(before)] {
            // A key may close the dialog and delete it, so the pointer has to notice that. Whether
            // it was there is noted before the first key, since afterwards the pointer may be
            // empty although the step did its work.
            const QPointer dialog = QApplication::activeModalWidget();
            const bool isThere = dialog;
            // A keypad key arrives as one number with its modifier mixed in; the two are separated
            // again for the key event.
            for (const int one : keys)
                if (dialog && dialog->isVisible()) kit::key(dialog, one & ~Qt::KeypadModifier, one & Qt::KeypadModifier);
            if (dialog && dialog->isVisible()) kit::key(dialog, key); // not answered yet
            return isThere;
        }});
        return FwMessageDlg("?", DialogType::Confirmation, buttons);
    };
    // Escape takes the mildest button on offer: Cancel if there is one, otherwise No, and OK when
    // that is the only one.
    EXPECT_EQ(answer(mbYesNo, Qt::Key_Escape), DialogResult::No);
    EXPECT_EQ(answer(mbYesNo, Qt::Key_Return), DialogResult::Yes);
    EXPECT_EQ(answer(mbYesNoCancel, Qt::Key_Escape), DialogResult::Cancel);
    EXPECT_EQ(answer(mbOK, Qt::Key_Escape), DialogResult::OK);
    EXPECT_EQ(answer(mbYesNo, Qt::Key_N), DialogResult::No);
    EXPECT_EQ(answer(mbYesNoCancel, Qt::Key_A), DialogResult::Yes);
    EXPECT_EQ(answer(mbYesNoCancel, Qt::Key_Escape, {Qt::Key_H, Qt::Key_N, Qt::Key_A}), DialogResult::Cancel)
        << "typed for the page behind";
    EXPECT_EQ(answer(mbYesNo, Qt::Key_Return, {Qt::Key_N}), DialogResult::No) << "the letter counts, not the usual button";
    // Return alone would answer Yes, as checked above, so No shows that Return after a run of
    // typing does not press the usual button. The keypad digit followed by Enter below is the same
    // check for numbers.
    EXPECT_EQ(answer(mbYesNo, Qt::Key_Escape, {Qt::Key_N, Qt::Key_O, Qt::Key_Space, Qt::Key_Return}), DialogResult::No) << "no answer";
    EXPECT_EQ(answer(mbYesNo, Qt::Key_Escape, {Qt::Key_5 | int(Qt::KeypadModifier), Qt::Key_Enter}), DialogResult::No) << "an amount";
}

TEST_F(ShellTest, PasswordsFollowThePolicy)
{
    // With 0 as the second member five letters are refused and six accepted, so 0 does not switch
    // the length check off. The last two passwords differ only in their final sign: ! satisfies
    // the strictest policy and ? does not.
    const struct {
        PasswordPolicy policy;
        const char* password;
        bool valid;
    } cases[] = {
        {{true, 0}, "abcde", false},
        {{true, 0}, "abcdef", true},
        {{true, 6, true}, "Áabcdef", false},
        {{true, 6, true, true, true}, "Abcde1!", true},
        {{true, 6, true, true, true}, "Abcde1?", false},
    };
    for (const auto& c : cases) EXPECT_EQ(CheckPassword(c.password, c.policy).valid, c.valid) << c.password;

    LogInAs("user", "heslo123");
    // The password is ten days old while the row itself was edited today. Nine valid days make it
    // expired and ten do not, so age is counted from the password change and the last day still
    // counts.
    GetDB().Run("UPDATE _UsersGroups SET usgPassChanged=DATEADD(day,-10,GETDATE()),usgLastUpdated=GETDATE() WHERE usgLoginName='user'");
    PasswordPolicy policy{.enabled = true, .validDays = 9};
    EXPECT_TRUE(ValidatePassword("heslo123", policy).expired) << "an edit of the user does not renew it";
    policy.validDays = 10;
    EXPECT_TRUE(ValidatePassword("heslo123", policy).valid);

    GetDB().Run("UPDATE _UsersGroups SET usgAdmin=1 WHERE usgLoginName='user'"); // while he is logged in
    EXPECT_TRUE(ChangePassword("heslo123", "heslo124", "heslo124"));
    EXPECT_EQ(GetAppSys().LoginUser({.userName = "user", .password = "heslo124"}), LoginResult::OK);

    // Without stored parameters the policy is off. Asking for one default adds one row; asking for
    // all of them brings the group to 7, including the row already there.
    GetDB().Run("DELETE FROM _Params WHERE paramGroup=15");
    EXPECT_FALSE(ReadPasswordPolicy().enabled);
    EnsureDefaultParams(15101);
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM _Params WHERE paramGroup=15"), 1);
    EnsureDefaultParams();
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM _Params WHERE paramGroup=15"), 7);
}

TEST_F(ShellTest, FilesAreListedByThePatternsOfTheirKind)
{
    QStringList listed;
    // Queued before AskFile, whose dialog blocks until it is closed. The patterns are read from
    // the dialog's file model, which shows what is really listed, and the dialog is then rejected
    // so that the call can return.
    Later(qApp, [&] {
        auto* const dialog = dynamic_cast<QFileDialog*>(QApplication::activeModalWidget());
        if (dialog) listed = dialog->findChild<QFileSystemModel*>()->nameFilters();
        if (dialog) dialog->reject();
    });
    ShellObserver().AskFile({.filter = "Textové soubory (*.txt;*.csv)|*.txt;*.csv|Všechny soubory (*.*)|*.*"});
    EXPECT_EQ(listed, QStringList({"*.txt", "*.csv"}));
}

TEST_F(ShellTest, FilesAreSavedWithTheirEndingAndReplacedOnlyWhenTheUserSaysSo)
{
    // Makes a step that types a name into the open file dialog and confirms it. The name is
    // captured by copy because the step runs after this call has returned. The full path is typed,
    // so the file lands in the test's folder whatever folder was proposed.
    const auto type = [this](const QString& name) {
        return [this, name] {
            auto* const dialog = dynamic_cast<QFileDialog*>(QApplication::activeModalWidget());
            if (!dialog) return false;
            auto* const edit = dialog->findChild<QLineEdit*>("fileNameEdit");
            edit->setText(folder.filePath(name));
            kit::key(edit, Qt::Key_Return);
            return true;
        };
    };
    // A missing ending comes from the proposed name if it has one, otherwise from the filter: mzdy
    // becomes mzdy.xlsx although *.xls is listed first. In "Mzdy 05.2026" the part after the dot
    // is not taken for an ending, while .001 and .csv are kept as typed.
    const struct {
        const char *filter, *proposed, *typed, *saved;
    } cases[] = {{"XML|*.xml", "", "Mzdy 05.2026", "Mzdy 05.2026.xml"}, {"Excel|*.xls;*.xlsx", "sestava.xlsx", "mzdy", "mzdy.xlsx"},
        {"Všechny soubory (*.*)|*.*", "/smlouva.pdf", "kopie", "kopie.pdf"},
        {"Všechny soubory (*.*)|*.*", "prikaz.txt", "prikaz.001", "prikaz.001"}, {"Text|*.txt", "", "mzdy.csv", "mzdy.csv"}};
    for (const auto& one : cases) {
        const Steps user({type(one.typed)});
        EXPECT_EQ(shell.AskFile({.save = true, .filter = one.filter, .folder = one.proposed}), folder.filePath(one.saved));
    }
    QFile older(folder.filePath("mzdy.xml"));
    ASSERT_TRUE(older.open(QFile::WriteOnly));
    // The name typed first gets .xml and so meets the existing file. After No the file dialog has
    // to ask again, which is what the third step answers.
    const Steps user({type("mzdy"), [] { return Answer("mzdy.xml již existuje", "No"); }, type("jiné")});
    EXPECT_EQ(shell.AskFile({.save = true, .filter = "XML|*.xml"}), folder.filePath("jiné.xml"));
}

TEST_F(ShellTest, DownloadsWholeFilesOrNone)
{
    const QString source = folder.filePath("source"), target = folder.filePath("target");
    for (const auto& [name, text] : {std::pair(source, "new"), std::pair(target, "old")}) {
        QFile file(name);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(text);
    }
    const auto content = [&] {
        QFile file(target);
        file.open(QIODevice::ReadOnly);
        return file.readAll();
    };
    QString error;
    TfwDownLoadURL download;
    download.FileName = target;
    // Each report overwrites the text, so after a failed download it holds the last one.
    download.OnDownloadProgress = [&](const TfwDownLoadURL::Progress& progress, bool&) { error = progress.text; };
    download.URL = QUrl::fromLocalFile(folder.filePath("missing")).toString();
    // The failure comes first, while the target still says "old"; the later success then shows
    // that an existing target is replaced.
    EXPECT_FALSE(download.DownloadFile());
    EXPECT_EQ(error, "Error downloading URL: " + download.URL);
    EXPECT_EQ(content(), "old");
    download.URL = QUrl::fromLocalFile(source).toString();
    EXPECT_TRUE(download.DownloadFile());
    EXPECT_EQ(content(), "new");
}

TEST_F(ShellTest, HelpKnowsTheWindow)
{
    // The form class decides where it can. TfrmSingleGrid gets its topic from the caption, without
    // the "(1)" at its end, and a caption that is not known gives an empty topic.
    const struct {
        const char* formClass;
        const char* caption;
        const char* topic;
    } cases[] = {{"TfrmOsobaAdresy", "", "Osoby_Adresy"}, {"TfrmOsobaNova", "", "Osoby"},
        {"TfrmSingleGrid", "Zkušební doba (1)", "RPP_ZkusebniDoba"}, {"TfrmSingleGrid", "Jiné", ""},
        {"TfrmViewer", "Uživatelská práva - admin", "UzivatelskaPrava"}};
    for (const auto& c : cases) {
        QWidget form;
        SetFormClass(form, c.formClass);
        form.setWindowTitle(c.caption);
        auto* edit = new QLineEdit(&form);
        // CurrentHelpTopic takes no argument and has to find the window itself, so the form must
        // be on screen with the focus inside it.
        ASSERT_TRUE(kit::shown(&form));
        edit->setFocus();
        EXPECT_EQ(CurrentHelpTopic(), c.topic);
    }
}

TEST_F(ShellTest, ProgressHasABarForRowsAndOneForLists)
{
    // The helper below looks through all top-level windows, so a progress form left open earlier
    // would add its bars to the result.
    CloseProgressForm();
    // Lists the visible bars as value/maximum. A QProgressBar that has not started reports -1,
    // which is shown as 0.
    const auto positions = [] {
        QStringList shown;
        for (QWidget* window : QApplication::topLevelWidgets())
            for (const QProgressBar* bar : window->findChildren<QProgressBar*>())
                if (bar->isVisible()) shown.append(QStringLiteral("%1/%2").arg(std::max(0, bar->value())).arg(bar->maximum()));
        return shown.join(' ');
    };
    {
        const ProgressForm form("Sestavují se platební příkazy");
        EXPECT_EQ(positions(), "0/1");
        StartMaster(2);
        StartDetail(3);
        EXPECT_EQ(positions(), "0/2 0/3");
        // Four steps for three rows: the bar stops at 3/3.
        for (int row = 0; row < 4; ++row) StepDetail();
        StepMaster();
        EXPECT_EQ(positions(), "1/2 3/3");
        // An empty list gets a maximum of 1, because a QProgressBar with a maximum of 0 turns into
        // a busy indicator.
        StartDetail(0);
        EXPECT_EQ(positions(), "1/2 0/1");
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window->isVisible()) kit::picture(window, "progress");
    }
    // The form has left its scope, and its bars must have gone with it.
    EXPECT_EQ(positions(), "");
}
