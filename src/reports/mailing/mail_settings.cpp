#include "reports/mailing/mail_settings.h"
#include "base/ini_file.h"
#include "core/app.h"
#include "core/databases.h"
#include "core/observer.h"
#include "core/pump.h"
#include "core/secrets.h"
#include "mail/smtp_client.h"
#include "payroll/calc/customer_rules.h"
#include <QDateTime>
#include <QFile>

namespace {

constexpr const char *kServer = "SMTP", *kPayslips = "VPPARAM", *kAnyUser = "USER", *kTogether = "VPHromE";

// One firm's wages never leave under another one's name.
QString FileName()
{
    const auto nameOf = [](const QString& suffix) { return GetApp().GetIniPath() + "SendMail" + suffix + ".ini"; };
    return nameOf(CompanySuffix([&](const QString& suffix) { return QFile::exists(nameOf(suffix)); }));
}

QString UserSection()
{
    const QString login = GetApp().GetUserLogin().toUpper();
    return login.isEmpty() ? QString::fromLatin1(kAnyUser) : login;
}

QString ReadSecret(const IniFile& file, const char* name)
{
    try {
        return UnscrambleHex(file.ReadString(kServer, name));
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Warning);
        return {};
    }
}

QString ReadLines(const IniFile& file, const char* name)
{
    return file.ReadString(kPayslips, name).replace(QLatin1String("<BR>"), QLatin1String("\n"), Qt::CaseInsensitive);
}

QString AsLine(QString text) { return text.remove('\r').replace('\n', QLatin1String("<BR>")); }

}

bool MaySendTogether() { return payroll::RulesOfInstallation(GetApp().GetInstallationType()).payslipsInOneMail; }

MailSettings LoadMailSettings()
{
    const IniFile file(FileName());
    // A company without a file of its own begins with the server of the common one.
    const IniFile server(QFile::exists(file.FileName()) ? file.FileName() : GetApp().GetIniPath() + "SendMail.ini");
    MailSettings s;
    s.host = server.ReadString(kServer, "Host");
    s.port = int(server.ReadInteger(kServer, "Port", s.port));
    s.tls = server.ReadBool(kServer, "TLS");
    s.authenticates = server.ReadBool(kServer, "Authenticate");
    // Older files hold the login as it was typed.
    s.userName = server.ValueExists(kPayslips, kTogether) ? ReadSecret(server, "Username") : server.ReadString(kServer, "Username");
    s.password = ReadSecret(server, "Password");
    s.isQueued = server.ValueExists(kServer, "DLL") ? server.ReadString(kServer, "DLL") == QLatin1String("MIME") : s.tls;
    s.trustedRoots = server.ReadString(kServer, "TrustedRoots");
    const QString user = UserSection();
    s.fromName = file.ReadString(user, "FromName", file.ReadString(kAnyUser, "FromName"));
    s.fromMail = file.ReadString(user, "FromMail", file.ReadString(kAnyUser, "FromMail"));
    s.payslipType = file.ReadString(kPayslips, "VPTyp");
    s.together = file.ReadBool(kPayslips, kTogether, MaySendTogether());
    s.payslipText = ReadLines(file, "VPBodyP");
    s.passwordText = ReadLines(file, "VPBodyH");
    return s;
}

void SaveMailSettings(const MailSettings& s)
{
    const QString userName = ScrambleHex(s.userName), password = ScrambleHex(s.password);
    IniFile::Change(FileName(), [&](IniFile& file) {
        file.WriteString(kServer, "Host", s.host);
        file.WriteInteger(kServer, "Port", s.port);
        file.WriteBool(kServer, "TLS", s.tls);
        file.WriteBool(kServer, "Authenticate", s.authenticates);
        file.WriteString(kServer, "Username", userName);
        file.WriteString(kServer, "Password", password);
        file.WriteString(kServer, "DLL", s.isQueued ? "MIME" : "INDY");
        if (!s.trustedRoots.isEmpty()) file.WriteString(kServer, "TrustedRoots", s.trustedRoots);
        file.WriteString(UserSection(), "FromName", s.fromName);
        file.WriteString(UserSection(), "FromMail", s.fromMail);
        file.WriteString(kPayslips, "VPTyp", s.payslipType);
        file.WriteBool(kPayslips, kTogether, s.together);
        file.WriteString(kPayslips, "VPBodyP", AsLine(s.payslipText));
        file.WriteString(kPayslips, "VPBodyH", AsLine(s.passwordText));
    });
}

SmtpServer MailServerOf(const MailSettings& s)
{
    SmtpServer server;
    server.host = s.host;
    server.port = s.port;
    server.tls = s.tls ? MailTls::Required : MailTls::Never;
    server.trustedRoots = s.trustedRoots;
    server.breathe = Pump; // the session's heartbeat
    if (s.authenticates) {
        server.login = s.userName;
        server.password = s.password;
    }
    if (!s.isLogged) return server;
    const auto log = std::make_shared<QFile>(GetApp().GetIniPath() + "indy.log");
    if (!log->open(QIODevice::Append))
        throw Error(QStringLiteral("Do souboru %1 nelze zapisovat: %2").arg(log->fileName(), log->errorString()));
    server.log = [log](const QString& line) {
        log->write((QDateTime::currentDateTime().toString(Qt::ISODate) + ' ' + line + '\n').toUtf8());
        log->flush();
    };
    return server;
}
