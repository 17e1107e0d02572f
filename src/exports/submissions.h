// What submissions to offices need besides their text: certificates, and gateways that take them. Whoever can sign and send hands
// it over; until then a submission can only be written into a file.
#pragma once
#include <QString>
#include <vector>

struct FilingCertificate {
    bool isOwn = false; // with its private key, to sign; else the office's, to encrypt for it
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
    // Those that can be used now; an ExportChoice names them by their places. `problem` says why they couldn't be read.
    virtual std::vector<FilingCertificate> LoadCertificates(QString& problem) = 0;
    virtual std::vector<FilingGateway> GetGateways() = 0;
};

void SetSubmissionServices(SubmissionServices* services); // not owned
SubmissionServices* GetSubmissionServices(); // nullptr: there are none
