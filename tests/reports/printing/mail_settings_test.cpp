#include "base/ini_file.h"
#include "controls/custom_edit.h"
#include "core/app.h"
#include "core/databases.h"
#include "reports/mailing/payslip_mailer.h"
#include "reports/printing/mail_settings_page.h"
#include <mail_server.h>
#include <payroll_test.h>

struct MailSettingsTest : PayrollTest {
    MailSettingsPage page;

    MailSettingsTest()
    {
        OpenMainWindow();
        page.resize(420, 520);
        page.show();
        EXPECT_TRUE(kit::shown(&page));
    }
};

TEST_F(MailSettingsTest, TheConnectionIsTriedAsItStandsOnThePage)
{
    kit::MailServer server(kit::MailServer::Tls, "mzdy:heslo");
    MailSettings settings;
    settings.trustedRoots = server.Certificate();
    settings.payslipText = "zůstane";
    page.SetSettings(settings);
    int changes = 0;
    page.OnChannel = [&] { changes += 1; };
    EXPECT_FALSE(Shown("edUserName")->isEnabled());
    TypeInto("edHost", "localhost");
    TypeInto("edPort", QString::number(server.Port()));
    kit::click(Shown<CustomEdit>("ckbAutentizace")->Input(), 8, 8);
    EXPECT_TRUE(Shown("edUserName")->isEnabled());
    TypeInto("edUserName", "mzdy");
    TypeInto("edPassword", "jiné");
    kit::click(Shown<CustomEdit>("ckbTLS")->Input(), 8, 8);
    const auto answer = [&] { return kit::answer("OK", [] { Press("btnConnect"); }); };
    EXPECT_EQ(answer(), "Server odmítl přihlášení. (535 5.7.8 Authentication credentials invalid)");
    TypeInto("edPassword", "heslo");
    EXPECT_EQ(answer(), "OK");
    EXPECT_EQ(LoadMailSettings().host, "");
    kit::click(Shown("rbtDLLMime"), 8, 8);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(answer(), "OK");
    EXPECT_EQ(LoadMailSettings().host, "localhost");
    EXPECT_EQ(page.Settings().payslipText, "zůstane");
    kit::picture(&page, "settings");
}

TEST_F(MailSettingsTest, EachCompanyHasItsOwnSender)
{
    SaveMailSettings({.host = "mail.example.cz", .trustedRoots = "roots.pem", .fromMail = "mzdy@prvni.cz", .payslipText = "První s.r.o."});
    DatabaseList::Add({"file", "Korvat", {}, {}, 0, {}});
    EXPECT_EQ(LoadMailSettings().fromMail, "mzdy@prvni.cz") << "the only one";
    DatabaseList::Add({"file", "Korvat_druha", {}, {}, 0, {}});
    MailSettings own = LoadMailSettings();
    EXPECT_EQ(own.host, "mail.example.cz");
    EXPECT_EQ(own.fromMail + own.payslipText, "");
    own.fromMail = "mzdy@druha.cz";
    SaveMailSettings(own);
    EXPECT_EQ(LoadMailSettings(), own);
    EXPECT_EQ(IniFile(GetApp().GetIniPath() + "SendMail.ini").ReadString("ADMIN", "FromMail"), "mzdy@prvni.cz");
    IniFile::Change(GetApp().GetIniPath() + "DB.ini", [](IniFile& file) { file.WriteInteger("DB", "Count", 1); });
    EXPECT_EQ(LoadMailSettings(), own) << "whoever remains alone";
}

TEST_F(MailSettingsTest, ACommonMessageNeedsAnAddressAndAPassword)
{
    struct Case {
        const char *email, *password;
        bool isEnough;
    };
    const Case cases[] = {{"a@bcd.cz", "1", false}, {"ab@bcd.cz", "1", true}, {"ab@bcd.cz", "", false}, {"a.bcd@efcz", "1", false},
        {"abcdef.cz", "1", false}};
    QString email = "puvodni@example.cz", password = "stredisko";
    Steps user({[&] {
                    if (!Shown("edHeslo")) return false;
                    EXPECT_TRUE(Shown("btnOK")->isEnabled());
                    for (const Case& c : cases) {
                        TypeInto("edEmail", c.email);
                        TypeInto("edHeslo", c.password);
                        if (!*c.password) kit::key(Shown<CustomEdit>("edHeslo")->Input(), Qt::Key_Backspace);
                        EXPECT_EQ(Shown("btnOK")->isEnabled(), c.isEnough) << c.email << ' ' << c.password;
                    }
                    kit::picture(QApplication::activeModalWidget(), "common");
                    return Press("btnStorno");
                },
        [&] {
            TypeInto("edEmail", "mistr@example.cz");
            return Press("btnOK");
        }});
    EXPECT_FALSE(AskCommonMail(email, password));
    EXPECT_EQ(email, "puvodni@example.cz");
    EXPECT_TRUE(AskCommonMail(email, password));
    EXPECT_EQ(email + ' ' + password, "mistr@example.cz stredisko");
}
