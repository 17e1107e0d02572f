// The office's gateway: what it takes, and what it answers.
#pragma once
#include <QByteArray>
#include <QString>

struct GatewayLogin {
    QString address; // "https://host" or the host alone: nothing leaves without TLS
    QString user, password;
    QString key; // the employer's variable symbol
    QString trustedRoots = {}; // a file in PEM, besides those of the system
};

struct GatewayAnswer {
    enum Kind {
        Taken, // the office has it; a poll: it still works on it
        Data, // a poll: `body` holds the result
        Refused, // it said no, or nothing left this computer
        Lost // no answer came, or none that says so: the office may have it
    } kind = Refused;
    QString correlationId = {}, errorNumber = {};
    QString text = {}; // for the user, unless it was taken
    QByteArray body = {}; // as it came
};

// Around a signature and an enveloped document, both in Base64. `documentType` is "PVPOJ25".
QByteArray BuildFilingEnvelope(const QString& documentType, const QByteArray& signature, const QByteArray& enveloped);
// What is posted. `filingClass` is without "CSSZ_".
QByteArray BuildGovTalkSubmit(const GatewayLogin& login, const QString& filingClass, const QByteArray& body);

// Nothing is shown: whoever calls tells the user. An exchange that failed is written down in a file beside "Cert.log".
GatewayAnswer SubmitFiling(const GatewayLogin& login, const QString& filingClass, const QByteArray& envelope);
GatewayAnswer PollFiling(const GatewayLogin& login, const QString& filingClass, const QString& correlationId);
