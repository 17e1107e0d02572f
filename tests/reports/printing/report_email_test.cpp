#include "base/ini_file.h"
#include "core/secrets.h"
#include "reports/mailing/mail_settings.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/program_reports.h"
#include "reports/printing/report_email.h"
#include <QJsonArray>
#include <QUrlQuery>
#include <mail_server.h>
#include <payroll_test.h>

struct ReportEmailTest : PayrollTest {
    ReportEmailTest()
        : PayrollTest({ReportsPart()})
    {
        reportManager = CreateReportManager;
        OpenMainWindow();
    }
    static ReportPages Pages()
    {
        ReportPages pages;
        pages.pages.emplace_back();
        pages.emailBody = "Dobrý den,\nposílám sestavu & přílohu.";
        pages.emailRecipient = "jana@example.cz";
        return pages;
    }
};

TEST_F(ReportEmailTest, TheMailProgramIsGivenTheReport)
{
    // Stands for the user's mail program: the desktop's opener asks it first.
    const QString hook = folder.filePath("bin/xdg-email-hook.sh"), opened = folder.filePath("opened");
    QDir().mkpath(folder.filePath("bin"));
    QFile script(hook);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    script.write(
        "#!/bin/sh\nprintf %s \"$1\" >'" + opened.toUtf8() + ".new' && mv '" + opened.toUtf8() + ".new' '" + opened.toUtf8() + "'\n");
    script.close();
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", folder.filePath("bin").toUtf8() + ':' + path);
    const auto mail = [&](const std::function<void()>& send) {
        QFile::remove(opened);
        send();
        EXPECT_TRUE(kit::becomes([&] { return QFile::exists(opened); }));
        QFile uri(opened);
        EXPECT_TRUE(uri.open(QIODevice::ReadOnly));
        return QUrlQuery(QUrl(QString::fromUtf8(uri.readAll())));
    };
    const auto value = [](const QUrlQuery& query, const char* name) { return query.queryItemValue(name, QUrl::FullyDecoded); };

    const QUrlQuery pdf = mail([] { SendByMailClient([](bool) { return Pages(); }, "Páska, 05/2026", MailedAs::Pdf); });
    EXPECT_EQ(value(pdf, "subject"), "Páska, 05/2026");
    EXPECT_EQ(value(pdf, "to"), "jana@example.cz");
    EXPECT_EQ(value(pdf, "body").remove('\r'), Pages().emailBody);
    EXPECT_EQ(QFileInfo(value(pdf, "attach")).fileName(), "Páska_ 05_2026.pdf");
    const QUrlQuery rtf = mail([] { SendReport([](bool) { return Pages(); }, "Páska", MailedAs::Rtf); });
    EXPECT_TRUE(value(rtf, "attach").endsWith("/Páska.rtf"));
    EXPECT_FALSE(rtf.hasQueryItem("body") || rtf.hasQueryItem("to"));

    const QUrlQuery run = mail([] { GetApp().GetReportManager()->EmailReport("pam605", nullptr); });
    EXPECT_EQ(value(run, "subject"), "Seznam pracovníků s čísly karet");
    QFile file(value(run, "attach"));
    EXPECT_FALSE(file.fileName().startsWith(GetApp().GetTempFolder())); // that goes with the program
    EXPECT_TRUE(file.open(QIODevice::ReadOnly) && file.read(4) == "%PDF");

    QFile::remove(hook);
    QFile::link("/bin/false", folder.filePath("bin/xdg-email"));
    bool isTold = false;
    const Steps user({[&] { return isTold = Answer("ErrCode 1", "OK"); }});
    SendReport([](bool) { return Pages(); }, "Páska", MailedAs::Html);
    EXPECT_TRUE(kit::becomes([&] { return isTold; }));
    qputenv("PATH", path);
}

TEST_F(ReportEmailTest, AReportGoesStraightToTheServer)
{
    kit::MailServer server(kit::MailServer::Tls, "mzdy:heslo"), open(kit::MailServer::Plain, "mzdy:heslo");
    MailSettings payslips;
    payslips.host = "localhost";
    payslips.port = server.Port();
    payslips.authenticates = payslips.tls = true;
    payslips.userName = "mzdy";
    payslips.password = "heslo";
    payslips.fromMail = "pasky@example.cz";
    SaveMailSettings(payslips);
    const auto sendTo = [](int port) {
        const Steps user({[] { return TypeInto("edValue", "jana@example.cz") && Press("OkButton"); },
            [] { return Answer("Odeslání emailu skončilo chybou", "OK"); }});
        return SendPdfBySmtp([](bool) { return Pages(); }, "Páska", port);
    };
    EXPECT_FALSE(sendTo(1)) << "a stranger's certificate";
    IniFile::Change(GetApp().GetIniPath() + "SendMail.ini",
        [&](IniFile& settings) { settings.WriteString("SMTP", "TrustedRoots", server.Certificate()); });
    {
        const Steps user({[] { return Press("OkButton"); }});
        EXPECT_TRUE(SendPdfBySmtp([](bool) { return Pages(); }, "Páska", 1)) << "by the payslips' server";
    }
    EXPECT_EQ(server.Messages().size(), 1);

    IniFile::Change(GetApp().GetGlobalIniFile(), [](IniFile& settings) {
        settings.WriteString("smtp", "host", "localhost");
        settings.WriteString("smtp", "login", ScrambleHex("mzdy"));
        settings.WriteString("smtp", "pswd", ScrambleHex("heslo"));
        settings.WriteString("smtp", "fromemail", "mzdy@example.cz");
    });
    const auto send = [&](int port) { return SendPdfBySmtp([](bool) { return Pages(); }, "Páska Řehoře", port); };
    EXPECT_FALSE(sendTo(open.Port())) << "no login leaves unencrypted";
    {
        const Steps user({[] { return Press("CloseButton"); }});
        EXPECT_FALSE(send(server.Port()));
    }
    {
        const Steps user({[] { return TypeInto("edValue", "jana@example.cz; petr@example.cz") && Press("OkButton"); }});
        EXPECT_TRUE(send(server.Port()));
    }
    {
        const Steps user({[] { return Press("OkButton"); }, // the address of the last time
            [] { return Answer("Wrong login. Server neodpovídá.", "OK"); }});
        EXPECT_FALSE(send(1));
    }
    {
        const Steps user({[] { return TypeInto("edValue", "petr@example.cz;refused@example.cz") && Press("OkButton"); },
            [] { return Answer("550 5.1.1 No such user [MailTo(refused@example.cz)]", "OK"); }});
        EXPECT_FALSE(send(server.Port()));
    }
    ASSERT_EQ(server.Messages().size(), 2);
    EXPECT_EQ(open.Messages().size(), 0);
    const QJsonObject mail = server.Messages().last();
    EXPECT_EQ(mail["recipients"].toArray(), QJsonArray({"jana@example.cz", "petr@example.cz"}));
    EXPECT_EQ(mail["to"].toString(), "jana@example.cz, petr@example.cz");
    EXPECT_EQ(mail["subject"].toString(), "Páska Řehoře");
    EXPECT_TRUE(mail["tls"].toBool());
    EXPECT_TRUE(mail["html"].toString().contains("Požadovaná sestava je připojena k tomuto emailu"));
    EXPECT_TRUE(QByteArray::fromBase64(mail["files"][0]["bytes"].toString().toLatin1()).startsWith("%PDF"));
}
