#include "mail_server.h"
#include <QJsonDocument>
#include <gtest/gtest.h>

namespace kit {

static QString MakeCertificate(const QString& file)
{
    QProcess openssl;
    openssl.start("openssl",
        {"req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:prime256v1", "-nodes", "-days", "2", "-subj", "/CN=localhost",
            "-addext", "subjectAltName=DNS:localhost", "-keyout", file, "-out", file + ".certificate"});
    EXPECT_TRUE(openssl.waitForFinished() && openssl.exitCode() == 0) << openssl.readAllStandardError().toStdString();
    QFile certificate(file + ".certificate"), both(file);
    if (certificate.open(QIODevice::ReadOnly) && both.open(QIODevice::Append)) both.write(certificate.readAll());
    return file;
}

MailServer::MailServer(Kind kind, const QString& login, int patience)
{
    QStringList arguments = {KIT_DIR "/mail_server.py", "--patience", QString::number(patience)};
    if (kind == Tls) arguments << "--certificate" << MakeCertificate(Certificate());
    if (!login.isEmpty()) arguments << "--login" << login;
    process_.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    process_.setStandardOutputFile(output_.fileName()); // a pipe would be full after two payslips
    process_.start("/usr/bin/python3", arguments);
    QByteArray port;
    for (int tries = 0; tries < 3000 && !port.endsWith('\n'); ++tries) { // else the line's end would count as a message
        process_.waitForFinished(10);
        if (output_.isOpen() || output_.open(QIODevice::ReadOnly)) port += output_.readLine();
    }
    port_ = port.trimmed().toInt();
    EXPECT_GT(port_, 0) << "the mail server didn't start";
}

MailServer::~MailServer()
{
    process_.kill();
    process_.waitForFinished();
}

QList<QJsonObject> MailServer::Messages()
{
    for (QByteArray line = output_.readLine(); !line.isEmpty(); line = output_.readLine()) // written before it answers
        messages_ += QJsonDocument::fromJson(line).object();
    return messages_;
}

}
