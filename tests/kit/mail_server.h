#pragma once
#include <QFile>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

namespace kit {
// A real mail server on "localhost" that lives as long as this object. It refuses recipients whose address begins with "refused@".
class MailServer {
public:
    enum Kind { Plain, Tls }; // Tls offers STARTTLS
    // `login` is "name:password": it asks for that. It hangs up after `patience` seconds of silence.
    explicit MailServer(Kind kind = Tls, const QString& login = {}, int patience = 300);
    ~MailServer();
    int Port() const { return port_; }
    QString Certificate() const { return folder_.filePath("server.pem"); } // its own: trust it, or it counts as wrong
    QList<QJsonObject> Messages(); // taken so far: see mail_server.py

private:
    QTemporaryDir folder_;
    QFile output_{folder_.filePath("output")};
    QProcess process_;
    QList<QJsonObject> messages_;
    int port_ = 0;
};
}
