// Documents in a small store that answers as the real one does, and the settings that say where it is.
#include "admin/tools/documents.h"
#include "admin/tools/settings_pages.h"
#include "controls/custom_edit.h"
#include "http_server.h"
#include "payroll/registers/employment_rules.h"
#include "tools_test.h"
#include <QElapsedTimer>
#include <QFile>
#include <QMenu>
#include <QTcpServer>
#include <list_below.h>

namespace {

void Write(const QString& name, const QByteArray& content)
{
    QFile file(name);
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(content);
}

QByteArray Read(const QString& name)
{
    QFile file(name);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

}

struct DocumentsTest : ToolsTest {
    struct Clerk : TestObserver { // chooses files, and answers yes
        QString file, proposed;
        QString AskFile(const FileQuestion& question) override { return proposed = question.folder, file; }
    };
    using Answer = kit::HttpServer::Answer;
    const QByteArray path = qgetenv("PATH");
    QByteArray content, listed; // of the store; changed while it isn't asked
    Answer next; // in place of the usual one, unless its status is 200 and it is whole
    kit::HttpServer store{[this](const kit::HttpServer::Request& request) { return Serve(request); }};

    DocumentsTest()
    {
        Write(folder.filePath("smlouva.pdf"), "wage: 1");
        Write(folder.filePath("xdg-open"), "#!/bin/sh\n/bin/cat \"$1\" > \"$1.opened\"; echo \"$1\" > " + Opened().toUtf8() + "\n");
        QFile::setPermissions(folder.filePath("xdg-open"), QFile::ReadOwner | QFile::ExeOwner);
        qputenv("PATH", folder.path().toUtf8());
    }
    ~DocumentsTest() override
    {
        SetObserver(&observer);
        qputenv("PATH", path);
    }
    QString Opened() const { return folder.filePath("opened"); }
    Answer Serve(const kit::HttpServer::Request& request)
    {
        if (next.status != 200 || next.end != Answer::Whole) return next;
        const QByteArray operation = request.path.split('/').value(3);
        if (operation == "PutFile") {
            const qsizetype from = request.body.indexOf("\r\n\r\n") + 4;
            content = request.body.mid(from, request.body.lastIndexOf("\r\n--") - from);
            return {request.path.endsWith("/1002/0") ? "\"D/1\"" : "\"\""};
        }
        return {operation == "GetFile" ? content : operation == "GetFiles" ? '"' + listed + '"' : "\"ok\""};
    }
    void UseStore(const QString& address) { ASSERT_TRUE(GetApp().SetParam(13, 13001, address)); }
    static QString Document(const char* column)
    {
        return Value(QString("SELECT %1 FROM FileStoreTab WHERE fstId='D/1'").arg(column)).ToText();
    }
    static QString Problem(const std::function<void()>& work)
    {
        try {
            work();
            return {};
        } catch (const Error& error) {
            return error.Text();
        }
    }
};

TEST_F(DocumentsTest, AClerkKeepsAContractOpensItAndDeclaresItInvalid)
{
    UseStore(store.Address() + '/');
    StoreBelow("frmOsobaFileStore");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmOsobaFileStore>("kdoId", 1002);
    ASSERT_TRUE(form);
    Clerk clerk;
    clerk.file = folder.filePath("smlouva.pdf");
    ASSERT_TRUE(Press("btnUlozit"));
    EXPECT_EQ(content, "wage: 1");
    EXPECT_EQ(Document("fstObjType") + Document("fstFileName") + Document("fstFileSize"), "1smlouva.pdf7");
    EXPECT_EQ(Document("fstObjectGuid"), Value("SELECT kdoEntityID FROM kdOsoba WHERE kdoId=1002").ToText());
    TfwGridView& view = ViewOf(*form, "grdDokumenty");
    EXPECT_EQ(TextsOf(view, "fstFileName"), QStringList("smlouva.pdf"));

    const auto choose = [&](const char* entry) { // as the menu key does
        QMenu menu;
        view.OnPopupMenu(view, menu, nullptr);
        for (QAction* const action : menu.actions())
            if (action->text() == entry && action->isEnabled()) return action->trigger(), Work(), true;
        return false;
    };
    ASSERT_TRUE(choose("Otevřít"));
    EXPECT_TRUE(kit::becomes([&] { return Read(Opened()).endsWith("/smlouva.pdf\n"); }));
    EXPECT_EQ(Read(Read(Opened()).trimmed() + ".opened"), "wage: 1");
    clerk.file = folder.filePath("kopie.pdf");
    ASSERT_TRUE(choose("Stáhnout"));
    EXPECT_EQ(clerk.proposed, "smlouva.pdf");
    EXPECT_EQ(Read(clerk.file), "wage: 1");
    ASSERT_TRUE(choose("Zneplatnit"));
    EXPECT_EQ(store.Requests().back().path, "/api/Safe/DeleteFile/D%2F1");
    EXPECT_EQ(view.DataController.RecordCount(), 0);
    const QStringList history = Document("fstHistory").trimmed().split('\n');
    ASSERT_EQ(history.size(), 4);
    EXPECT_TRUE(history[0].startsWith("P;") && history[1].endsWith(";smlouva.pdf") && history[2].endsWith(";" + clerk.file)
        && history[3].startsWith("D;"))
        << Document("fstHistory").toStdString();
    Shown<CustomEdit>("ckbDokPlatne")->SetEditValue(false);
    Work();
    EXPECT_EQ(view.DataController.RecordCount(), 1);
    EXPECT_FALSE(choose("Otevřít") || choose("Stáhnout")) << "it is gone from the store";
    EXPECT_EQ(clerk.messages, QStringList("Opravdu chcete dokument zneplatnit?"));
}

TEST_F(DocumentsTest, WhoMayOnlyReadOpensDocumentsAndChangesNone)
{
    UseStore(store.Address());
    GetDB().Run("INSERT INTO FileStoreTab (fstId,fstObjType,fstParentId,fstDetailId,fstFileName) VALUES ('D/1',2,1002,1002,'smlouva.pdf')");
    GetDB().Run("UPDATE _UsrGrpRights SET ugrReadOnly=1 WHERE ugr_rigID IN (SELECT rigID FROM _RightObjects INNER JOIN _Forms ON "
                "rigObjectID=frmID WHERE frmName='frmFileStoreAll')");
    LogInAsPayClerk("jana");
    OpenMainWindow();
    ASSERT_TRUE(GetForms()->OpenForm("frmFileStoreAll"));
    auto* const form = dynamic_cast<TfrmFileStoreAll*>(GetActiveMDIForm());
    ASSERT_TRUE(form && !form->IsEditable());
    TfwGridView& view = ViewOf(*form, "grdDokumenty");
    EXPECT_EQ(TextsOf(view, "CisloZam"), QStringList(Value("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaId=1002").ToText()));
    QMenu menu;
    view.OnPopupMenu(view, menu, nullptr);
    QStringList offered;
    for (const QAction* action : menu.actions())
        if (action->isEnabled()) offered.append(action->text());
    EXPECT_EQ(offered, QStringList({"Otevřít", "Stáhnout"}));
    EXPECT_FALSE(Shown("btnUlozit") || Shown("btnMyOpenTest"));
}

TEST_F(DocumentsTest, WhatTheStoreRefusesOrBreaksOffChangesNothing)
{
    UseStore(store.Address());
    Clerk clerk;
    clerk.file = folder.filePath("smlouva.pdf");
    EXPECT_FALSE(UploadDocument({"1003", "0"}));
    EXPECT_EQ(clerk.messages, QStringList("Nenalezeno ID zaměstnance (1003)"));
    next.status = 500;
    EXPECT_TRUE(Problem([] { UploadDocument({"1002", "0"}); }).endsWith("chybou 500.")) << "it doesn't say that he is unknown";
    next = {"<html>Přihlaste se</html>", 203};
    EXPECT_TRUE(Problem([] { UploadDocument({"1002", "0"}); }).endsWith("není uložený.")) << "another server's page is no identifier";
    EXPECT_EQ(Value("SELECT COUNT(*) FROM FileStoreTab").ToInt(), 0);

    next = {};
    ASSERT_TRUE(UploadDocument({"1002", "0"}));
    next = {QByteArray(100000, 'x'), 200, Answer::Broken};
    EXPECT_TRUE(Problem([] { SaveDocumentAs("D/1"); }).startsWith("Dokument je nedostupný\n"));
    EXPECT_EQ(Read(clerk.file), "wage: 1") << "the older file stays whole";
    next.status = 404;
    EXPECT_FALSE(Problem([] { InvalidateDocument("D/1"); }).isEmpty());
    EXPECT_EQ(Document("fstDeleted"), Variant(false).ToText());
    EXPECT_EQ(Document("fstHistory").count('\n'), 1);

    next = {};
    GetDB().Run("UPDATE FileStoreTab SET fstFileName='..\\../../" + folder.path().section('/', -1) + "/smlouva.pdf'");
    content = "another";
    ASSERT_TRUE(OpenDocument("D/1"));
    EXPECT_TRUE(kit::becomes([&] { return Read(Opened()).endsWith("/smlouva.pdf\n"); }));
    EXPECT_EQ(Read(folder.filePath("smlouva.pdf")), "wage: 1") << "it went into a folder of its own";

    SeeOnlyCentre(
        Value("SELECT TOP 1 hsCislo FROM cisStred WHERE hsId NOT IN (SELECT kdaHs_hsId FROM kdaPracPom WHERE kda_kdoId=1002)").ToText());
    EXPECT_FALSE(Problem([] { OpenDocument("D/1"); }).isEmpty()) << "somebody else's employee";
}

TEST_F(DocumentsTest, LostRowsComeBackFromTheStoresOwnList)
{
    UseStore(store.Address());
    Clerk clerk;
    clerk.file = folder.filePath("smlouva.pdf");
    ASSERT_TRUE(UploadDocument({"1002", "0"}));
    listed = "D/1;smlouva.pdf;7;2026-05-01T10:00:00;0\\nD2;../a;b.txt;12;1.4.2026 8:30;0\\nD3;cizí.txt;1;;1002\\n;nic.txt;1;;0\\nD4;"
        + QByteArray("ž").repeated(300) + ".txt;1;;0";
    clerk.messages.clear();
    EXPECT_TRUE(RestoreDocuments({"1002", "0"}));
    EXPECT_EQ(clerk.messages.size(), 2);
    EXPECT_EQ(Rows("SELECT fstId,fstFileName,fstFileSize,fstFileDate,LEFT(fstHistory,2) FROM FileStoreTab WHERE fstId NOT IN ('D/1','D4')"),
        QStringList("D2|a;b.txt|12|01.04.2026 08:30:00|O;"));
    EXPECT_FALSE(RestoreDocuments({"1002", "0"})) << "all are there";
    EXPECT_TRUE(OpenDocument("D4")) << "no file can be called as the store calls it";
    EXPECT_TRUE(kit::becomes([&] { return Read(Opened()).endsWith(".txt\n"); }));

    SeeOnlyCentre(Value("SELECT hsCislo FROM cisStred INNER JOIN kdaPracPom ON kdaHs_hsId=hsId WHERE kda_kdoId=1002").ToText());
    clerk.messages.clear();
    RestoreDocuments({"1002", "0"});
    EXPECT_TRUE(clerk.messages.join(' ').contains("smlouva.pdf") && !clerk.messages.join(' ').contains("cizí.txt"));
}

TEST_F(DocumentsTest, WhoHasPapersInTheStoreIsNotDeleted)
{
    const Variant employment = GetDB().Run("INSERT INTO kdaPracPom (kda_kdoId,kdaCisPrac) VALUES (1002,99)").identity;
    GetDB().Run("INSERT INTO FileStoreTab (fstId,fstObjType,fstParentId,fstDetailId,fstFileName) VALUES ('D/1',2,1002,@id,'smlouva.pdf')",
        {{"id", employment}});
    UseStore(store.Address());
    Clerk clerk;
    EXPECT_FALSE(DeleteEmployment(int(employment.ToInt())));
    EXPECT_TRUE(clerk.messages.last().contains("zneplatněte") && clerk.messages.last().contains("smlouva.pdf"));
    ASSERT_TRUE(InvalidateDocument("D/1"));
    EXPECT_TRUE(DeleteEmployment(int(employment.ToInt())));
}

TEST_F(DocumentsTest, WithoutAStoreNobodyIsOfferedDocuments)
{
    LogInAsPayClerk("jana");
    QTcpServer silent; // takes connections, and never answers
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    UseStore("http://127.0.0.1:" + QString::number(silent.serverPort()));
    QElapsedTimer time;
    time.start();
    OpenMainWindow();
    EXPECT_LT(time.elapsed(), 30000) << "a dead address must not hold up the start for the minute that others may take";
    const auto offered = [] { return GetFormsSys().GetFormRegInfo("frmOsobaFileStore").IsAvailable(); };
    const auto inMenu = [&] { return main->GetAction("actFileStoreAll", true)->GetVisible(); };
    EXPECT_FALSE(offered() || inMenu());
    UseStore(store.Address());
    FollowDocumentStore();
    EXPECT_TRUE(offered() && inMenu());
    UseStore({});
    FollowDocumentStore();
    EXPECT_TRUE(offered() && !inMenu()) << "open pages stay until the next start";
}

TEST_F(DocumentsTest, SettingsThatNobodyTouchedStayAsTheyAre)
{
    OpenMainWindow();
    const auto set = [](int code, const Variant& value) { ASSERT_TRUE(GetApp().SetParam(code / 1000, code, value)); };
    const auto stored = [] {
        return Rows("SELECT paramCode,paramValText,paramValBool,paramValNum FROM _Params ORDER BY paramCode,paramId");
    };
    set(15001, true);
    set(15002, 9);
    set(15006, 30); // what counts for administrators themselves is a year
    const QStringList before = stored();
    TfrmConfigSys passwords(nullptr);
    const auto editor = [&](const char* name) -> CustomEdit& { return RequireControl<CustomEdit>(passwords, name); };
    EXPECT_EQ(editor("sgnPwdExpiryDays").EditValue().ToInt(), 30);
    passwords.ApplySettings();
    EXPECT_EQ(stored(), before);
    editor("sgnMinPwdLength").SetEditValue(12);
    editor("chkPwdCheckActive").SetEditValue(false);
    passwords.ApplySettings();
    EXPECT_FALSE(GetApp().GetParam(15, 15001).ToBool());
    EXPECT_EQ(GetApp().GetParam(15, 15002).ToInt(), 9) << "the rules wait for the next time";

    const auto icon = [] { return Value("SELECT actIcon16 FROM _Actions WHERE actName='actMFiles_XXX'").ToBytes(); };
    GetDB().Run("EXEC AddAction 'actMFiles_XXX','M','M'");
    TfrmConfigMFiles links(nullptr);
    for (const QByteArray picture : {"first", "second"}) RequireControl<CustomEdit>(links, "imgIcon").SetEditValue(picture);
    EXPECT_EQ(icon(), "first") << "a picture is never replaced";

    TfrmConfigVELDAN services(nullptr);
    RequireControl<CustomEdit>(services, "edHDHash").SetEditValue("tajný klíč");
    RequireControl<CustomEdit>(services, "edFSServer").SetEditValue(store.Address());
    services.ApplySettings();
    EXPECT_TRUE(ShdGlob().HasDocumentStore());
    EXPECT_FALSE(stored().join(' ').contains("tajný")) << "stored in the clear";
    const auto hash = [] { return RequireControl<CustomEdit>(TfrmConfigVELDAN(nullptr), "edHDHash").EditValue().ToText(); };
    EXPECT_EQ(hash(), "tajný klíč");
    set(13004, "0123456789ABCDEF");
    EXPECT_EQ(hash(), "") << "encrypted by another installation";
}
