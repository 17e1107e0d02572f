// Messages of payslips and passwords at a real mail server, and the settings by which they leave.
#include "base/ini_file.h"
#include "core/secrets.h"
#include "reports/mailing/payslip_mailer.h"
#include <QJsonArray>
#include <mail_server.h>
#include <test_session.h>

// Sends messages through PayslipMailer to a mail server started in the test, then compares what
// arrived, what was queued and what was logged with what should be there. Each sending test takes
// its settings from Ways for a running server, changes what its case is about, and calls Connect
// before SendPayslipMessage. The settings test needs no server: it writes the ini file, loads it,
// saves it and loads it again, at last as another user. The ini file and indy.log both lie in the
// program's ini folder.
struct PayslipMailerTest : DatabaseTest {
    QString file = GetApp().GetIniPath() + "SendMail.ini";
    // The login matches the "mzdy:heslo" with which the tests start their servers, and the
    // server's own certificate is the trusted root. The server has to exist first, as its port is
    // asked for here.
    static MailSettings Ways(const kit::MailServer& server)
    {
        MailSettings settings;
        settings.host = "localhost";
        settings.port = server.Port();
        settings.authenticates = settings.tls = true;
        settings.userName = "mzdy";
        settings.password = "heslo";
        settings.trustedRoots = server.Certificate();
        settings.fromName = "Mzdová účtárna";
        settings.fromMail = "mzdy@example.cz";
        return settings;
    }
    // A failed open is reported but doesn't end the test. The result is then empty, and checks
    // that something is absent would pass on it by themselves.
    static QString Written(const QString& path)
    {
        QFile text(path);
        EXPECT_TRUE(text.open(QIODevice::ReadOnly));
        return QString::fromUtf8(text.readAll());
    }
};

TEST_F(PayslipMailerTest, EachKindOfMessageHasItsText)
{
    kit::MailServer server(kit::MailServer::Tls, "mzdy:heslo");
    MailSettings settings = Ways(server);
    settings.payslipText = "Páska za #obdobi#\nNashledanou";
    // The password holds the characters that HTML reserves, so the cases below can show it raw in
    // the plain text and escaped in the HTML part.
    const TGetInfo4VPBase to{"1", "1001", "Novák Řehoř", "rehor@example.cz", "a<b>&\"c"};
    const PayslipRun payslips{.payslips = true, .period = 202605}, passwords{.passwords = true};
    // Settings are captured by reference and each call builds a new mailer, so a passwordText
    // changed between two calls reaches the next message.
    const auto send = [&](const PayslipRun& run, const QList<MailFile>& files) {
        PayslipMailer mailer(settings, run);
        mailer.Connect();
        mailer.SendPayslipMessage(to, PayslipSubject(run), files);
    };
    send(payslips, {{"VP.pdf", "%PDF"}});
    settings.passwordText = "Heslo je #heslo#.";
    send(passwords, {});
    // Without a placeholder the password is expected after the text: "Heslo:" becomes "Heslo:
    // a<b>&\"c".
    settings.passwordText = "Heslo:";
    send(passwords, {});

    const QList<QJsonObject> mails = server.Messages();
    // Must stop the test on failure, because the loop below reads three messages by index.
    ASSERT_EQ(mails.size(), 3);
    struct Case {
        const char *type, *subject, *text, *html;
    };
    const Case cases[] = {
        {"multipart/mixed", "Výplatní páska za období 202605", "Páska za 202605\nNashledanou", "<p>Páska za 202605<BR>Nashledanou</p>"},
        {"multipart/alternative", "Výplatní pásky e-mailem", "Heslo je a<b>&\"c.", "<p>Heslo je a&lt;b&gt;&amp;&quot;c.</p>"},
        {"multipart/alternative", "Výplatní pásky e-mailem", "Heslo: a<b>&\"c", "<p>Heslo: a&lt;b&gt;&amp;&quot;c</p>"}};
    for (int i = 0; i < 3; ++i) {
        const QJsonObject& mail = mails[i];
        EXPECT_EQ(mail["type"].toString(), cases[i].type);
        EXPECT_EQ(mail["subject"].toString(), cases[i].subject);
        EXPECT_EQ(mail["text"].toString().trimmed(), cases[i].text);
        EXPECT_EQ(mail["html"].toString().trimmed(), cases[i].html);
        EXPECT_EQ(mail["from"].toString(), "Mzdová účtárna <mzdy@example.cz>");
        EXPECT_EQ(mail["to"].toString(), "Novák Řehoř <rehor@example.cz>");
    }
    EXPECT_EQ(mails[0]["files"].toArray().size(), 1);
}

TEST_F(PayslipMailerTest, TheQueueTellsWhatFailedAndNoPassword)
{
    kit::MailServer server(kit::MailServer::Tls, "mzdy:heslo");
    MailSettings settings = Ways(server);
    settings.isQueued = settings.isLogged = true;
    settings.passwordText = "Heslo je #HESLO#";
    const PayslipRun run{.passwords = true, .others = true};
    PayslipMailer mailer(settings, run);
    mailer.Connect();
    mailer.SendPayslipMessage({"1", "1001", "Novák", "novak@example.cz", "tajenka"}, "Hesla", {{"a.txt", "a"}, {"b.txt", "b"}});
    // The failed message has to be queued as well: its row is read below with the server's reply
    // as the error, while the row of the delivered one has an empty error.
    EXPECT_THROW(mailer.SendPayslipMessage({"2", "1002", "Nová", "refused@example.cz", "tajenka"}, "Hesla", {}), Error);
    // The password is replaced by six asterisks although "tajenka" has seven letters, so not even
    // its length shows. Each attached file's name is followed by a semicolon.
    EXPECT_EQ(Rows("SELECT emEmailFrom, emEmailFromName, emEmailTo, emEmailSubject, emEmailText, emEmailFiles, emErrorDesc FROM eiEmails "
                   "ORDER BY emId"),
        QStringList({"mzdy@example.cz|Mzdová účtárna|novak@example.cz|Hesla|Heslo je ******|a.txt;b.txt;|",
            "mzdy@example.cz|Mzdová účtárna|refused@example.cz|Hesla|Heslo je ******||550 5.1.1 No such user"}));
    const QString log = Written(GetApp().GetIniPath() + "indy.log");
    // Shows that the conversation really was logged. In an empty log the search for secrets below
    // would prove nothing.
    EXPECT_TRUE(log.contains("RCPT TO:<novak@example.cz>") && log.contains("AUTH LOGIN")) << log.toStdString();
    // The search is case-sensitive, so a capital "Heslo" from the message's text would not count
    // as the login's password.
    for (const char* secret : {"tajenka", "heslo", "aGVzbG8="}) EXPECT_FALSE(log.contains(secret)) << log.toStdString();
}

TEST_F(PayslipMailerTest, WithoutAWayNothingIsSent)
{
    kit::MailServer plain(kit::MailServer::Plain, "mzdy:heslo"), tls(kit::MailServer::Tls, "mzdy:heslo");
    const PayslipRun run{.passwords = true};
    // Takes the settings by value and turns the outcome into text: the error's words, or a null
    // string once connected, which Qt holds equal to "".
    const auto refusal = [&](MailSettings settings) {
        try {
            PayslipMailer(settings, run).Connect();
        } catch (const Error& error) {
            return error.Text();
        }
        return QString();
    };
    const QString notConnected = "Nepřipojeno k SMTP serveru. Zkontrolujte nastavení !\n";
    // The accepted case comes first: it shows that the login itself is good, so the refusals below
    // stem from what each case changes.
    EXPECT_EQ(refusal(Ways(tls)), "");
    EXPECT_EQ(refusal(Ways(plain)), notConnected + "Server nenabízí šifrované spojení (TLS).");
    MailSettings anonymous = Ways(plain);
    anonymous.authenticates = false; // encryption is demanded without a login, too
    EXPECT_EQ(refusal(anonymous), notConnected + "Server nenabízí šifrované spojení (TLS).");
    MailSettings nobody = Ways(tls);
    nobody.fromMail.clear();
    // This text comes without the "Nepřipojeno" sentence, although the server here is one that
    // accepts the login.
    EXPECT_EQ(refusal(nobody), "Není uvedena e-mailová adresa odesílatele!");
}

TEST_F(PayslipMailerTest, SettingsAreKeptForEachUser)
{
    MailSettings settings = LoadMailSettings();
    EXPECT_EQ(settings.port, 25);
    EXPECT_FALSE(settings.isQueued || settings.tls || settings.authenticates);

    IniFile::Change(file, [](IniFile& old) { // of an earlier version
        old.WriteString("SMTP", "Username", "mzdy");
        old.WriteString("SMTP", "Password", ScrambleHex("heslo"));
        old.WriteBool("SMTP", "TLS", true);
        old.WriteString("USER", "FromName", "Účtárna");
        // A key that has nothing to do with sending; saving the settings must leave it in the
        // file.
        old.WriteBool("VPPARAM", "VPFonts", true);
    });
    settings = LoadMailSettings();
    EXPECT_EQ(settings.userName + ' ' + settings.password + ' ' + settings.fromName, "mzdy heslo Účtárna");
    // None of the keys written above mentions the queue, and before they were written it was off.
    EXPECT_TRUE(settings.isQueued);

    settings.fromName = "Jana";
    settings.isQueued = false;
    // Line breaks must survive a file whose values take up one line each.
    settings.passwordText = "Dobrý den,\n\nheslo je #HESLO#";
    SaveMailSettings(settings);
    const QString text = Written(file);
    // The older file held the user name readable. The patterns match whole values, so "heslo je"
    // inside the password text is no hit.
    EXPECT_FALSE(text.contains("=mzdy") || text.contains("heslo\n")) << text.toStdString();
    EXPECT_TRUE(text.contains("VPFonts=1"));
    const MailSettings again = LoadMailSettings();
    EXPECT_EQ(again.userName + ' ' + again.password + ' ' + again.fromName, "mzdy heslo Jana");
    EXPECT_EQ(again.passwordText, settings.passwordText);
    EXPECT_FALSE(again.isQueued);
    LogInAs("petr");
    // "Jana" belongs to the user who saved it. Another user still gets the name from the older
    // file.
    EXPECT_EQ(LoadMailSettings().fromName, "Účtárna");
    EXPECT_TRUE(observer.messages.isEmpty());
}
