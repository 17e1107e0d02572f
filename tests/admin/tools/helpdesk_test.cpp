// The helpdesk's windows over a small service that answers as the real one does.
#include "admin/tools/helpdesk_service.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/secrets.h"
#include "http_server.h"
#include "tools_test.h"
#include <QFile>
#include <QTextEdit>

struct HelpdeskTest : ToolsTest {
    FileChooser chooser;
    std::atomic<int> failures = 0; // so many files are refused
    std::atomic<int> messages = 1; // of the second request
    kit::HttpServer server{[this](const kit::HttpServer::Request& request) { return Serve(request); }};

    ~HelpdeskTest() override { SetObserver(&observer); }

    void Connect(const QString& address)
    {
        for (const auto& [code, value] : {std::pair(13002, address), {13003, "77"}, {13004, ScrambleHex("tajný&klíč")}})
            ASSERT_TRUE(GetApp().SetParam(13, code, value));
        OpenMainWindow();
        SetObserver(&chooser);
    }
    static kit::HttpServer::Answer Result(const QByteArray& operation, const QByteArray& result)
    {
        return {
            "<?xml version=\"1.0\" encoding=\"utf-8\"?><soap:Envelope xmlns:soap=\"http://schemas.xmlsoap.org/soap/envelope/\"><soap:Body><"
            + operation + "Response xmlns=\"PDV_HelpDesk\"><" + operation + "Result>" + result + "</" + operation + "Result></" + operation
            + "Response></soap:Body></soap:Envelope>"};
    }
    static QByteArray Operation(const kit::HttpServer::Request& request)
    {
        const qsizetype begin = request.body.indexOf("<soap:Body><") + 12;
        return request.body.mid(begin, request.body.indexOf(' ', begin) - begin);
    }
    kit::HttpServer::Answer Serve(const kit::HttpServer::Request& request)
    {
        const QByteArray operation = Operation(request), count = QByteArray::number(messages);
        if (operation == "GetMessages")
            return Result(operation,
                "<HelpDeskView><countMessages>12</countMessages><priorityCS>Běžná</priorityCS><idProject>5</idProject><subject>Výpočet "
                "&lt;b&gt;"
                "</subject><dateSended>2026-05-04T08:30:00.1234567</dateSended><lastSended>0001-01-01T00:00:00</lastSended>"
                "<statusText>Nový</statusText></HelpDeskView><HelpDeskView><countMessages>"
                    + count + "</countMessages><idProject>6</idProject></HelpDeskView>");
        if (operation == "GetPrioryties")
            return Result(operation,
                "<HelpDeskPriority><id>3</id><name>Vysoká</name><isDefault>false</isDefault></HelpDeskPriority>"
                "<HelpDeskPriority><id>4</id><name>Běžná</name><isDefault>true</isDefault></HelpDeskPriority>");
        if (operation == "GetMessageDetail") {
            QByteArray tasks;
            for (int i = 1; i <= 12; ++i)
                tasks += "<HelpDeskTask><idFileStore>F" + QByteArray::number(i) + "</idFileStore><originalFileName>../soubor "
                    + QByteArray::number(i)
                    + ".txt</originalFileName><text>Viz #9 &lt;b&gt;tučně&lt;/b&gt;</text><author>Eva</author></HelpDeskTask>";
            return Result(operation, tasks);
        }
        if (operation == "GetFileContent") return Result(operation, QByteArray("obsah").toBase64());
        if (operation == "SaveFileContent" && failures-- > 0)
            return {"<s:Envelope xmlns:s=\"x\"><s:Body><s:Fault><faultstring>Plný disk, klíč tajný&amp;klíč, "
                    "?sh=tajn%c3%bd%26kl%c3%ad%c4%8d</faultstring></s:Fault></s:Body>"
                    "</s:Envelope>",
                500};
        if (operation == "SaveResponseMessage" || operation == "SaveNewTask") ++messages;
        return Result(operation, "901");
    }
    std::vector<QByteArray> Sent(const QByteArray& operation) // bodies of these calls
    {
        std::vector<QByteArray> bodies;
        for (const kit::HttpServer::Request& request : server.Requests())
            if (Operation(request) == operation) bodies.push_back(request.body);
        return bodies;
    }
    static QString Cell(int row, int column)
    {
        const TfwGridView& view = *Shown<TfwGrid>("grdPozadavky")->ActiveView();
        return view.Items(column).TextOf(row);
    }
    static bool Lists(int requests)
    {
        const auto* const grid = Shown<TfwGrid>("grdPozadavky");
        return grid && grid->ActiveView()->DataController.RecordCount() == requests;
    }
    void Open() { main->findChild<TfwAction*>("actHelpDesk")->Execute(); }
};

TEST_F(HelpdeskTest, AConversationWithItsAttachments)
{
    Connect(server.Address() + '/');
    chooser.file = folder.filePath("uložený.txt");
    Steps user({[] { return Lists(2); },
        [this] {
            EXPECT_EQ(Cell(0, 2) + '|' + Cell(0, 4) + '|' + Cell(0, 6), "Výpočet <b>|04.05.2026 08:30:00|");
            return Keys({Qt::Key_Return}), true;
        },
        [] { return Shown("cboPrilohy") && Shown("cboPrilohy")->isEnabled(); },
        [this] {
            auto* const talk = Shown<QTextEdit>("edtKonverzace");
            auto* const files = Shown<TfwComboBox>("cboPrilohy");
            EXPECT_TRUE(talk->toPlainText().contains("Viz #9 <b>tučně</b>\nPříloha #1: ../soubor 1.txt\n\nEva"))
                << talk->toPlainText().toStdString();
            EXPECT_EQ(files->Text(), "#1 ../soubor 1.txt");
            QTextCursor caret = talk->document()->find("#11: ");
            caret.setPosition(caret.selectionStart());
            talk->setTextCursor(caret);
            EXPECT_EQ(files->ItemIndex(), 10);
            talk->moveCursor(QTextCursor::End);
            EXPECT_EQ(files->ItemIndex(), 11);
            return Press("btnUlozitJako");
        },
        [] { return Press("btnZavritPozadavek"); }, [] { return !Shown("cboPrilohy") && Press("btnZavrit"); }});
    Open();
    EXPECT_EQ(chooser.proposed, "soubor 12.txt");
    QFile saved(chooser.file);
    ASSERT_TRUE(saved.open(QIODevice::ReadOnly));
    EXPECT_EQ(saved.readAll(), "obsah");
    EXPECT_TRUE(Sent("GetFileContent").at(0).contains("<idFile>F12</idFile>"));
    const kit::HttpServer::Request first = server.Requests().at(0);
    EXPECT_EQ(first.path, "/Lib/ASPX/PradelvoHelpDeskService.asmx?si=77&sh=tajn%C3%BD%26kl%C3%AD%C4%8D");
    EXPECT_TRUE(first.headers.contains("SOAPAction: \"PDV_HelpDesk/GetMessages\"")) << first.headers.toStdString();
}

TEST_F(HelpdeskTest, AMessageWhoseFileFailsTwiceArrivesOnce)
{
    Connect(server.Address());
    QFile file(folder.filePath("příloha.txt"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("data") == 4);
    file.close();
    failures = 2;
    const auto isTold = [] { return Answer("Zpráva je odeslaná, její příloha ne.\n\nPlný disk, klíč …, ?sh=…", "OK"); };
    Steps user({[] { return Lists(2) && Press("btnNovy"); },
        [] { return Shown<TfwComboBox>("cboPriorita") && Shown<TfwComboBox>("cboPriorita")->Text() == "Běžná"; },
        [] { return Press("btnOdeslat"); }, [] { return Answer("Zpráva je prázdná.", "OK"); },
        [] { return TypeInto("edtPredmet", "Daň & €"); }, [] { return TypeInto("edtZprava", "Příliš <žluťoučký> ☺"); },
        [&] { return TypeInto("edtPriloha", folder.filePath("chybí")); }, [] { return Press("btnOdeslat"); },
        [] { return Answer("chybí", "OK"); },
        [&] {
            EXPECT_TRUE(Sent("SaveNewTask").empty());
            return TypeInto("edtPriloha", file.fileName());
        },
        [] { return Press("btnOdeslat"); }, isTold, [] { return Press("btnOdeslat"); }, isTold, [] { return Press("btnOdeslat"); },
        [] { return !Shown("edtZprava") && Cell(1, 5) == "2" && Press("btnZavrit"); }});
    Open();
    ASSERT_EQ(Sent("SaveNewTask").size(), 1u);
    const QByteArray message = Sent("SaveNewTask").front(), narrow = QByteArray("P\xF8\xEDli\x9A <\x9Elu\x9Dou\xE8k\xFD> ?").toBase64();
    EXPECT_TRUE(message.contains(
        "<idAdrP>77</idAdrP><text>Příliš &lt;žluťoučký&gt; ☺</text><textA>" + narrow + "</textA><subject>Daň &amp; €</subject>"))
        << message.toStdString();
    EXPECT_TRUE(message.contains("<priority>4</priority>"));
    ASSERT_EQ(Sent("SaveFileContent").size(), 3u);
    EXPECT_TRUE(Sent("SaveFileContent").back().contains("<idMessage>901</idMessage><filename>příloha.txt</filename><data>ZGF0YQ==</data>"));
}

TEST_F(HelpdeskTest, WithoutTheServiceTheWindowsSayWhy)
{
    Connect("http://127.0.0.1:1");
    Steps user({[] { return Answer("127.0.0.1:1: Server neodpovídá.", "OK"); }, [] { return Press("btnNovy"); },
        [] { return Answer("Selhala komunikace s helpdesk serverem.", "OK"); }, [] { return TypeInto("edtZprava", "Pomoc"); },
        [] { return Press("btnOdeslat"); }, [] { return Answer("127.0.0.1:1: Server neodpovídá.", "OK"); },
        [] { return Press("btnZavritPozadavek"); }, [] { return !Shown("edtZprava") && Press("btnZavrit"); }});
    Open();
    GetApp().SetParam(13, 13003, "x7");
    EXPECT_EQ(kit::answer("OK", [this] { Open(); }), "„x7“ není platné číslo.");
    GetApp().SetParam(13, 13004, Variant());
    EXPECT_EQ(kit::answer("OK", [this] { Open(); }), "Není definováno připojení");
}
