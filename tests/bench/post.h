// A mail server that wants encryption and a login, and the run that hands payslips to it.
#pragma once
#include "mail/smtp_client.h"
#include "mail_server.h"
#include "reports/mailing/payslip_run.h"

// Runs a mail server in the same process and sends payslips to it without anybody at the screen.
// The client is built from Account, which reads the server's port and certificate, so server must
// stay declared before client. Connecting and sending go to the client, while log and progress are
// dropped.
struct Post final : PayslipChannel, PayslipRunObserver {
    kit::MailServer server{kit::MailServer::Tls, "mzdy:heslo"};
    SmtpClient client{Account()};

    SmtpServer Account() const
    {
        SmtpServer account;
        account.host = "localhost";
        account.port = server.Port();
        account.login = "mzdy";
        account.password = "heslo";
        // The server's own certificate serves as the trusted root, so the client can verify the
        // encrypted connection.
        account.trustedRoots = server.Certificate();
        return account;
    }
    void Connect() override { client.Connect(); }
    void SendPayslipMessage(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files) override
    {
        client.Send(
            "mzdy@example.cz", {to.email}, BuildMessage({{"mzdy@example.cz"}, {{to.email, to.name}}, {}, subject, "Text", {}, files}));
    }
    void Log(const QString&) override { }
    void Progress(int, int) override { }
    // Prints the error and answers true, as nobody is there to decide.
    bool AskStop(const QString& error) override
    {
        fprintf(stderr, "%s\n", qPrintable(error));
        return true;
    }
};
