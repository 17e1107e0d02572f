// What submissions to offices need besides their text: certificates, and gateways that take them. Whoever can sign and send hands
// it over; until then a submission can only be written into a file.
#pragma once
#include <QString>
#include <functional>
#include <vector>

struct FilingCertificate {
    QChar kind; // 'P' signs, 'S' is the office's to encrypt for it, 'K' the user's own, for which the office encrypts
    QString name;
    QString description = {}; // several lines for the user
};

struct FilingGateway {
    QString name; // of its host
    bool isTest = false; // offered in the developer mode only
};

class SubmissionServices {
public:
    virtual ~SubmissionServices() = default;
    // Those of the wanted kinds that can be used now; an ExportChoice names them by their places. `problem` says what is missing.
    virtual std::vector<FilingCertificate> LoadCertificates(const QString& kinds, QString& problem) = 0;
    virtual std::vector<FilingGateway> GetGateways(QString& problem) = 0;
    virtual bool OpensKey(int certificate, const QString& password) = 0;
    // From a file as authorities issue it. Its password is only asked for when it holds a key. Throws Error.
    virtual void AddCertificate(const QString& file, const std::function<QString()>& askPassword) = 0;
};

void SetSubmissionServices(SubmissionServices* services); // not owned
SubmissionServices* GetSubmissionServices(); // nullptr: there are none
