// Hands e-mails to a mail server.
#pragma once
#include "base/error.h"
#include <QStringList>
#include <functional>
#include <memory>

enum class MailTls { Never, WhenOffered, Required };

struct SmtpServer {
    QString host;
    int port = 25;
    QString login; // empty: none
    QString password;
    MailTls tls = MailTls::Required;
    QString trustedRoots; // a file in PEM; empty: those of the system
    std::function<void()> breathe; // many times a second, while the server is waited for
    std::function<void(const QString& line)> log; // commands and replies, never a login or a message
};

struct SmtpError : Error {
    SmtpError(const QString& text, const QString& failedStep)
        : Error(text)
        , step(failedStep)
    {
    }
    QString step; // "MailFrom", "MailTo(address)" or "MailData"; empty: the server was not reached or refused the login
};

// One connection for many messages, made when it is needed: also again, after an error or when the server hung up.
class SmtpClient {
public:
    explicit SmtpClient(const SmtpServer& server);
    ~SmtpClient();
    void Connect(); // tries the server, the encryption and the login; throws SmtpError
    // To all recipients or to none: the first one whom the server refuses throws SmtpError.
    void Send(const QString& from, const QStringList& recipients, const QByteArray& message);

private:
    struct Connection;
    std::unique_ptr<Connection> connection_;
};
