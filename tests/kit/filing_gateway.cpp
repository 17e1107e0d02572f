#include "filing_gateway.h"
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace kit {

namespace {

QByteArray Between(const QByteArray& text, const char* begin, const char* end)
{
    const qsizetype from = text.indexOf(begin);
    const qsizetype at = from < 0 ? -1 : text.indexOf(end, from + qsizetype(strlen(begin)));
    return at < 0 ? QByteArray() : text.mid(from + qsizetype(strlen(begin)), at - from - qsizetype(strlen(begin)));
}

QByteArray ReadAll(const QString& name)
{
    QFile file(name);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// An authority that also says whom it no longer vouches for.
struct Authority {
    const QTemporaryDir folder;
    HttpServer revocations{[this](const HttpServer::Request&) { return HttpServer::Answer{ReadAll(folder.filePath("root.crl"))}; }};

    Authority()
    {
        const QStringList arguments{KIT_DIR "/make_certificates.sh", folder.path(), revocations.Address() + "/root.crl"};
        EXPECT_EQ(QProcess::execute("/bin/sh", arguments), 0);
    }
};

QByteArray Decode(const char* command, const QByteArray& message)
{
    QProcess openssl;
    openssl.setWorkingDirectory(FilingGateway::At({}));
    openssl.start("openssl", QStringList{"cms", "-binary", "-inform", "DER"} + QString(command).split(' '));
    openssl.write(message);
    openssl.closeWriteChannel();
    return openssl.waitForFinished() && openssl.exitCode() == 0 ? openssl.readAllStandardOutput() : QByteArray();
}

FilingGateway::Filing Open(const QByteArray& body)
{
    static const QRegularExpression kSigned("<Signature [^>]*>([^<]*)<"), kEnveloped("<Body encrypted[^>]*>([^<]*)<");
    const QString text = QString::fromLatin1(body);
    const auto content = [&](const QRegularExpression& element) {
        return QByteArray::fromBase64(element.match(text).captured(1).toLatin1());
    };
    const QByteArray document = Decode("-decrypt -recip office.pem -inkey office.key", content(kEnveloped));
    QFile file(FilingGateway::At("document"));
    if (file.open(QIODevice::WriteOnly)) file.write(document);
    file.close();
    const bool isSigned = Decode("-verify -content document -CAfile root.pem", content(kSigned)) == document;
    return {.filingClass = Between(body, "<Class>CSSZ_", "<"),
        .documentType = Between(body, "etype=\"", "\""),
        .sender = Between(body, "<SenderID>", "<"),
        .password = Between(body, "<Value>", "<"),
        .key = Between(body, "<Key Type=\"vars\">", "<"),
        .request = body,
        .document = isSigned ? document : QByteArray()};
}

}

QString FilingGateway::At(const QString& file)
{
    static const Authority authority;
    return authority.folder.filePath(file);
}

FilingGateway::FilingGateway(Answers answers)
    : answers_(std::move(answers))
    , server_([this](const HttpServer::Request& request) { return Receive(request); }, At("gateway.pem"))
{
}

HttpServer::Answer FilingGateway::Taken(const Filing&, const QByteArray& number)
{
    return {"<GovTalkMessage xmlns=\"http://www.govtalk.gov.uk/CM/envelope\"><Header><MessageDetails><Qualifier>acknowledgement</Qualifier>"
            "<CorrelationID>"
        + number + "</CorrelationID></MessageDetails></Header><Body/></GovTalkMessage>"};
}

std::vector<FilingGateway::Filing> FilingGateway::Filings()
{
    const std::lock_guard guard(lock_);
    return filings_;
}

HttpServer::Answer FilingGateway::Receive(const HttpServer::Request& request)
{
    const Filing filing = Open(request.body);
    QByteArray number;
    {
        const std::lock_guard guard(lock_);
        filings_.push_back(filing);
        number = "C0FFEE" + QByteArray::number(qulonglong(filings_.size()));
    }
    return answers_(filing, number);
}

}
