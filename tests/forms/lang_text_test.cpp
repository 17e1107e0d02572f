// Texts in all languages: typed for one object, and translated outside for a whole list.
#include "controls/button.h"
#include "controls/form_builder.h"
#include "forms/lang_text_edit.h"
#include "forms/translation_panel.h"
#include "viewer_test.h"
#include <QApplication>
#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QTimer>

namespace lang_text_test {

constexpr int kType = 25, kCzech = 1029, kEnglish = 1033;

// An open screen that listens for changed texts and keeps each as "before>after", so that a new
// text begins with ">".
class TfrmHearing : public TfrmItems {
public:
    using TfrmItems::TfrmItems;
    QStringList changed; // texts that it was told of
    void ActionNotify(const QString& name, const std::any& data) override
    {
        // The cast throws on data of another type, so the notification's name is checked first.
        if (name == "can_LangTextLog")
            for (const TfwLangTextLogItem& item : std::any_cast<const TfwLangTextLog&>(data).Items())
                changed += item.before.shortText + '>' + item.after.shortText;
    }
};

}
using namespace lang_text_test;

// Objects A, B and C have Czech texts and A alone has English ones, so saving English for B has to
// add a row. The listening screen is open before a test starts.
struct LangTextTest : FormsTest {
    TfrmHearing* screen = nullptr;
    LangTextTest()
    {
        GetDB().Run("DELETE FROM _LangText WHERE lnt_obtID=25");
        for (const char* id : {"A", "B", "C"})
            GetDB().Run("INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortcut,lntShortText,lntLongText) VALUES "
                        "(25,1029,@id,'z'+@id,'název '+@id,'popis '+@id)",
                {{"id", id}});
        GetDB().Run(
            "INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLongText) VALUES (25,1033,'A','name A','desc A')");
        StoreForm("frmHearing", "Poslouchá");
        OpenMainWindow();
        GetForms()->RegisterMDIForm<TfrmHearing>("frmHearing");
        GetForms()->OpenForm("frmHearing");
        screen = dynamic_cast<TfrmHearing*>(GetActiveMDIForm());
    }
    // One entry per language, Czech before English as 1029 is below 1033, with the fields joined
    // by a bar and a missing text left empty.
    static QStringList Texts(const char* object)
    {
        return Rows(QStringLiteral("SELECT lnt_lngID,lntShortcut,lntShortText,lntLongText FROM _LangText WHERE lnt_obtID=25 AND "
                                   "lntObjectID='%1' ORDER BY lnt_lngID")
                        .arg(object));
    }
};

TEST_F(LangTextTest, OneObjectIsTypedInAllLanguages)
{
    const auto edit = [&](const char* object, const char* button, const std::function<void(TfrmLngEditLocal&)>& work) {
        TfrmLngEditLocal dialog;
        // Queued before Execute, so it runs inside the dialog's event loop. The click on the
        // button then ends Execute, whose result tells OK from Cancel.
        QTimer::singleShot(0, [&] {
            work(dialog);
            RequireControl<TfwButton>(dialog, button).click();
        });
        return dialog.Execute(kType, object);
    };
    const auto clickHeader = [](TfrmLngEditLocal& dialog, int column) {
        TfwGridView& view = *RequireControl<TfwGrid>(dialog, "grdLang").ActiveView();
        const QPoint header = view.Site()->HeaderRect(&view.Items(column)).center();
        kit::click(view.Site()->viewport(), header.x(), header.y());
    };
    EXPECT_TRUE(edit("A", "btnOK", [&](TfrmLngEditLocal& dialog) {
        // A click on the header limits the copy to the short texts. That is why B below gets the
        // names of A but keeps its own shortcut and description.
        clickHeader(dialog, 2);
        dialog.Copy();
    }));
    // OK without a change tells the screens nothing.
    EXPECT_TRUE(screen->changed.isEmpty());
    EXPECT_TRUE(edit("B", "btnOK", [](TfrmLngEditLocal& dialog) { dialog.Paste(); }));
    EXPECT_EQ(Texts("B"), QStringList({"1029|zB|název A|popis B", "1033||name A|"}));
    EXPECT_EQ(screen->changed, QStringList({"název B>název A", ">name A"}));
    EXPECT_TRUE(edit("B", "btnOK", [](TfrmLngEditLocal& dialog) { // from a table, over the import page
        RequireControl<TfwButton>(dialog, "btnImport").click();
        // One line per language in the order of the grid. The first line has no third cell, so the
        // Czech description stays; the second starts with an empty one, so English gets no
        // shortcut.
        QGuiApplication::clipboard()->setText("x1\tnázev 1\r\n\tname 2\tdesc 2\r\n");
        RequireControl<TfwButton>(dialog, "btnPaste").click();
        RequireControl<TfwButton>(dialog, "btnImportOK").click();
    }));
    EXPECT_EQ(Texts("B"), QStringList({"1029|x1|název 1|popis B", "1033||name 2|desc 2"}));
    EXPECT_FALSE(edit("C", "btnCancel", [](TfrmLngEditLocal& dialog) { dialog.Paste(); }));
    EXPECT_EQ(Texts("C"), QStringList({"1029|zC|název C|popis C"}));
}

TEST_F(LangTextTest, ATranslationGoesOutAndComesBack)
{
    // A comma, quotes and a line feed in one text, which both file formats must carry there and
    // back unchanged.
    GetDB().Run("UPDATE _LangText SET lntShortText='a,\"b\"'+CHAR(10)+'c' WHERE lnt_obtID=25 AND lntObjectID='B'");
    Translation names(kType, TranslatedTexts::Name, {"A", "B"});
    names.SetLanguages(kCzech, kEnglish);
    const QString book = folder.filePath("texty.xlsx"), text = folder.filePath("texty.TXT");
    // Exporting the workbook also leaves texty.TXT beside it, from which the second import below
    // reads.
    names.Export(book);
    names.Import(book);
    names.Import(text);
    EXPECT_FALSE(names.Modified()); // both say what was there

    QFile file(text);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    QByteArray content = file.readAll();
    // Quoted as in CSV: inner quotes are doubled and the line feed may stand inside the field.
    content.replace("name A", "\"new, \"\"A\"\"\nline\"");
    // One more row is for an object outside this translation and one has an unknown key with
    // another type. Neither may change anything.
    content += "C,25,,x,foreign\r\nA' OR 1=1--,3,,x,bad\r\n";
    file.resize(0);
    file.write(content);
    file.close();
    names.Import(text);
    EXPECT_TRUE(names.Modified());
    names.Save();
    EXPECT_EQ(Texts("A"), QStringList({"1029|zA|název A|popis A", "1033||new, \"A\"\nline|desc A"})); // the description survives
    EXPECT_EQ(Texts("C").size(), 1); // it isn't in the open list
    EXPECT_EQ(screen->changed, QStringList("name A>new, \"A\"\nline"));

    // The first file lists cells as column, row and text after a line with the size 5 by 3. Column
    // 0 holds the key and column 4 the translation, so "4,2" is the English name of B. The cw1
    // line is passed over and the cell at 9,9 lies outside the size. Inside a text a tab stands
    // for a carriage return and a backspace for a line feed.
    const struct {
        QByteArray content;
        const char* name; // of B in English afterwards; nullptr: refused
    } files[] = {
        {"5,3\r\ncw1,50\r\n0,1,A\r\n4,1,one\r\n0,2,B\r\n4,2,x\ty\bz\r\n9,9,out\r\n", "x\ry\nz"},
        {"key,,InternalName,N\xE1zev,N\xE1zev\r\nB,25,,,caf\xE9\r\n", "caf\xC3\xA9"}, // in a code page
        {"key,,InternalName,a,b,c,d\r\nB,25,,,1,2,3\r\n", nullptr}, // of a panel with other texts
        {"", nullptr},
    };
    for (const auto& f : files) {
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(f.content);
        file.close();
        if (!f.name) {
            EXPECT_THROW(names.Import(text), Error);
            continue;
        }
        names.Import(text);
        names.Save();
        EXPECT_EQ(Value("SELECT lntShortText FROM _LangText WHERE lnt_obtID=25 AND lnt_lngID=1033 AND lntObjectID='B'").ToText(), f.name);
    }
    // B has an English row by now, so saving it is an update and meets the trigger.
    GetDB().Run("CREATE TRIGGER Refuses ON _LangText AFTER UPDATE AS IF EXISTS (SELECT * FROM inserted WHERE lntShortText='two') "
                "RAISERROR('ne',16,1)");
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("5,3\n0,1,A\n4,1,one more\n0,2,B\n4,2,two\n");
    file.close();
    names.Import(text);
    EXPECT_THROW(names.Save(), Error);
    // The text of A was valid, yet it must not remain either: Save stores everything or nothing.
    // The translation still counts as modified afterwards.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _LangText WHERE lntShortText IN ('one more','two')"), 0);
    EXPECT_TRUE(names.Modified());
}

TEST_F(LangTextTest, ThePanelSavesWhatWasImportedBeforeItShowsAnotherLanguage)
{
    // Answers each question for a file with the current path, so changing the path between the
    // clicks decides what is exported and what is imported.
    struct : TestObserver {
        QString file;
        QString AskFile(const FileQuestion&) override { return file; }
    } translator;
    SetObserver(&translator);
    translator.file = folder.filePath("panel.xlsx");
    TfrmLngEditGlobal panel(kType, {"A", "B"}, TranslatedTexts::All);
    const auto press = [&](const char* button) { RequireControl<TfwButton>(panel, button).click(); };
    const auto choose = [&](int language) { RequireControl<CustomEdit>(panel, "cboTarget").SetEditValue(language); };
    QTimer::singleShot(0, [&] {
        choose(kEnglish);
        press("btnExport");
        translator.file = folder.filePath("panel.TXT");
        QFile text(translator.file);
        ASSERT_TRUE(text.open(QIODevice::ReadWrite));
        const QByteArray content = text.readAll().replace("name A", "new A");
        text.resize(0);
        text.write(content);
        text.close();
        press("btnImport");
        // The imported texts aren't saved yet, so another language first brings up a question, and
        // the observer's answer lets them be saved.
        choose(kCzech);
        EXPECT_TRUE(translator.messages.value(0).startsWith("Jestliže změníte jazyk")) << translator.messages.join('|').toStdString();
        press("btnCancel");
    });
    EXPECT_FALSE(panel.Execute());
    // The import was saved at the change of language, so the Cancel that ends the panel doesn't
    // take it back.
    EXPECT_EQ(Texts("A"), QStringList({"1029|zA|název A|popis A", "1033||new A|desc A"}));
    // translator is local and must not stay registered beyond this test's body.
    SetObserver(&observer);
}

TEST_F(ViewerTest, ARowsTextsAreEditedInAllLanguages)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    // Names the field with the object's ID and the type of its texts, which is what makes the
    // action available for this list.
    GetDB().Run("UPDATE _ViewerStructure SET vwsEntityItemField='id;25'");
    TfwViewer& viewer = *Open();
    Settle();
    ASSERT_TRUE(viewer.ToolBar().GetEditLangTextAction().GetVisible() && viewer.ToolBar().GetEditLangTextAction().GetEnabled());
    // Moves to id 2, so the saved row shows that the dialog took the current record and not the
    // first.
    viewer.NextRecord();
    QTimer::singleShot(0, [] {
        QWidget& dialog = *QApplication::activeModalWidget();
        // The focus is asked for anew with each letter, because the first one may open a cell's
        // editor that takes the others.
        for (const char* letter : {"d", "v", "a"}) kit::type(dialog.focusWidget(), letter);
        RequireControl<TfwButton>(dialog, "btnOK").click();
    });
    viewer.EditLangText();
    EXPECT_EQ(Rows("SELECT lntObjectID,lntShortcut FROM _LangText WHERE lnt_obtID=25 AND lntShortcut='dva'"), QStringList("2|dva"));
    EXPECT_EQ(viewer.GetFieldValue("id"), 2);
}
