#pragma once
#include "http_server.h"

namespace kit {
// The office's gateway, with an authority, a clerk and an office made for all of them (make_certificates.sh). It opens what it gets by the
// openssl command, takes it, and says so, unless the test wants another answer.
class FilingGateway {
public:
    struct Filing {
        QByteArray filingClass, documentType, sender, password, key;
        QByteArray request; // as it came
        QByteArray document; // empty: it couldn't be opened, or the clerk didn't sign it
    };
    using Answers = std::function<HttpServer::Answer(const Filing& filing, const QByteArray& number)>;
    explicit FilingGateway(Answers answers = Taken);
    static HttpServer::Answer Taken(const Filing& filing, const QByteArray& number);

    QString Address() const { return server_.Address(); }
    static QString At(const QString& file); // "clerk.p12" with the password "heslo", "office.pem", "root.pem"
    std::vector<Filing> Filings();

private:
    HttpServer::Answer Receive(const HttpServer::Request& request);
    const Answers answers_;
    std::mutex lock_;
    std::vector<Filing> filings_;
    HttpServer server_; // the last one: it begins to call at once
};
}
