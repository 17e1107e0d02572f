// The window that sends payslips, by keys and clicks, with a real mail server behind it.
#include "../engine/kit.h"
#include "base/ini_file.h"
#include "controls/grid.h"
#include "core/secrets.h"
#include "reports/mailing/pdf_passwords.h"
#include "reports/printing/payslip_mail.h"
#include "reports/printing/program_reports.h"
#include <QJsonArray>
#include <mail_server.h>
#include <payroll_test.h>

struct PayslipMailWindowTest : PayrollTest {
    kit::MailServer server{kit::MailServer::Tls, "mzdy:heslo"};

    PayslipMailWindowTest()
        : PayrollTest({ReportsPart()})
    {
        reportManager = CreateReportManager;
        IniFile::Change(GetApp().GetIniPath() + "SendMail.ini", [&](IniFile& file) {
            file.WriteString("SMTP", "Host", "localhost");
            file.WriteInteger("SMTP", "Port", server.Port());
            file.WriteBool("SMTP", "TLS", true);
            file.WriteBool("SMTP", "Authenticate", true);
            file.WriteString("SMTP", "Username", "mzdy"); // as older files hold it
            file.WriteString("SMTP", "Password", ScrambleHex("heslo"));
            file.WriteString("SMTP", "DLL", "INDY");
            file.WriteString("SMTP", "TrustedRoots", server.Certificate());
            file.WriteString("USER", "FromMail", "mzdy@strojirna.example");
        });
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
        main->RunAction("actVP2EMail");
        Work();
    }
    void Shoot(const char* name) const
    {
        main->resize(1280, 800);
        Work();
        kit::picture(main.get(), name);
    }
    static TfwGridView& View(const char* grid) { return *Shown<TfwGrid>(grid)->ActiveView(); }
    static void Tick(const char* box) { kit::click(Shown<CustomEdit>(box)->Input(), 8, 8); }
    QString SendToAll()
    {
        View("grdVPVyber").Site()->setFocus();
        Keys({Qt::Key_A}, Qt::ControlModifier);
        return kit::answer("OK", [] { Press("btnOdeslat"); });
    }
};

TEST_F(PayslipMailWindowTest, AClerkSendsPasswordsAndThenPayslips)
{
    ASSERT_TRUE(Shown("grdVyberOsob")) << "nobody has a password yet";
    Shoot("people");
    Keys({Qt::Key_A}, Qt::ControlModifier);
    Press("btnGenerHesla");
    Work();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdOsoba WHERE kdoHeslo4PDF IS NULL AND kdo_ppsId>0").ToInt(), 0);
    Shoot("passwords");

    ClickPage("Odeslání hesel a výplatních pásek");
    Shoot("payslips");
    EXPECT_EQ(View("grdVPVyber").DataController.RecordCount(), 10);
    Tick("ckbHesla");
    EXPECT_EQ(SendToAll(), "Hotovo. Počet zpráv\nOdeslaných: 10");
    Tick("ckbPasky");
    EXPECT_EQ(SendToAll(), "Hotovo. Počet zpráv\nOdeslaných: 10");
    EXPECT_EQ(Shown<CustomEdit>("memProtokol")->EditValue().ToText().count(": OK"), 10);
    Shoot("sent");

    // Another month is shown once it is chosen, and who was picked stays so.
    const TfwGridView& recipients = View("grdVPVyber");
    const auto picked = [&](const char* column) {
        return recipients.DataController.SelectedCount() != 1
            ? QString("?")
            : recipients.GetColumnByFieldName(column)->TextOf(recipients.DataController.SelectedRecords()[0]);
    };
    View("grdVPVyber").DataController.GoToRow(3);
    const QString person = picked("oswOsCis");
    EXPECT_NE(picked("PDavka"), "");
    Shown<CustomEdit>("cboObdobi")->Input()->setFocus();
    Keys({Qt::Key_Down}, Qt::AltModifier);
    Keys({Qt::Key_Down, Qt::Key_Return});
    EXPECT_EQ(picked("PDavka"), "");
    EXPECT_EQ(picked("oswOsCis"), person);

    const QList<QJsonObject> messages = server.Messages();
    ASSERT_EQ(messages.size(), 20);
    for (int i = 0; i < 10; ++i) {
        const QString password = messages[i]["text"].toString().trimmed();
        EXPECT_TRUE(messages[i + 10]["tls"].toBool() && messages[i + 10]["login"].toBool());
        EXPECT_EQ(messages[i]["recipients"], messages[i + 10]["recipients"]);
        const QJsonObject slip = messages[i + 10]["files"].toArray().at(0).toObject();
        QFile pdf(folder.filePath("slip.pdf"));
        ASSERT_TRUE(pdf.open(QIODevice::WriteOnly));
        pdf.write(QByteArray::fromBase64(slip["bytes"].toString().toLatin1()));
        pdf.close();
        const QString number = slip["name"].toString().section('_', 2).remove(".pdf");
        EXPECT_TRUE(OutputOf("pdftotext", {"-upw", password, pdf.fileName(), "-"}).contains(number)) << password.toStdString();
    }

    ClickPage("Přehled odeslání podle osob");
    EXPECT_EQ(View("grdPrehledOsob").DataController.RecordCount(), 20);
    Shoot("served");
    ClickPage("Přehled odeslání podle dávek");
    EXPECT_EQ(View("grdPrehledDavekMaster").DataController.RecordCount(), 2);
    Shoot("batches");
}

TEST_F(PayslipMailWindowTest, APasswordIsReadOnlyWhereItIsTyped)
{
    TfwGridView& view = View("grdVyberOsob");
    const auto stored = [] { return Value("SELECT kdoHeslo4PDF FROM kdOsoba WHERE kdoId=1021").ToText(); };
    TfwGridColumn& password = *view.GetColumnByFieldName("kdoHeslo4PDF");
    view.Controller.SetFocusedItem(&password);
    view.Site()->setFocus();
    Type("žluťoučký kůň");
    Keys({Qt::Key_Down}); // another row
    EXPECT_FALSE(stored().contains("kůň"));
    EXPECT_EQ(PdfPassword(stored()), "žluťoučký kůň");
    EXPECT_EQ(password.PropertiesOf(0).DisplayText(stored()), QString(6, QChar(0x2022)));
}

TEST_F(PayslipMailWindowTest, APasswordThatTheKeyDoesNotOpenIsReplacedOnDemand)
{
    const auto stored = [] { return Value("SELECT kdoHeslo4PDF FROM kdOsoba WHERE kdoId=1021").ToText(); };
    QString lost = StoredPdfPassword("tajné");
    lost[0] = lost[0] == 'A' ? 'B' : 'A';
    GetDB().Run("UPDATE kdOsoba SET kdoHeslo4PDF=@lost WHERE kdoId=1021", {{"lost", lost}});
    GetActiveMDIForm()->RefreshForm();
    Work();
    View("grdVyberOsob").Site()->setFocus();
    Keys({Qt::Key_A}, Qt::ControlModifier);
    EXPECT_TRUE(kit::answer(kit::kEnterMeansNo, [] { Press("btnGenerHesla"); }).contains("nelze přečíst: 1."));
    EXPECT_EQ(stored(), lost);
    EXPECT_EQ(Value("SELECT COUNT(kdoHeslo4PDF) FROM kdOsoba").ToInt(), 1) << "the others' would be stored with a wrong key";
    kit::answer("Ano", [] { Press("btnGenerHesla"); });
    EXPECT_EQ(PdfPassword(stored()).size(), 6);
}

TEST_F(PayslipMailWindowTest, WhatAColleagueSetMeanwhileStays)
{
    const QString file = GetApp().GetIniPath() + "SendMail.ini";
    IniFile::Change(file, [](IniFile& settings) { settings.WriteString("SMTP", "Host", "jiny.example"); });
    const auto close = [] {
        GetActiveMDIForm()->CloseForm();
        Work();
    };
    close();
    EXPECT_EQ(IniFile(file).ReadString("SMTP", "Host"), "jiny.example");
    main->RunAction("actVP2EMail");
    Work();
    ClickPage("Odeslání hesel a výplatních pásek");
    ClickPage("Paramerty připojení");
    Shown<CustomEdit>("edFromName")->SetEditValue("Jana");
    close();
    EXPECT_EQ(IniFile(file).ReadString("ADMIN", "FromName"), "Jana");
}
