// The certificates that filings need, as PEM files: those of the user in a folder of his own, the authorities that vouch for others in
// one that all users share.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <functional>
#include <vector>

struct TRecCert {
    QChar kind; // 'P' signs, 'S' is the office's to encrypt for it, 'K' the user's own, for which the office encrypts
    QString issuer, subject, serial; // names as parts joined by ", "
    DateTime from, to;
    bool hasKey = false;
    QByteArray pem;

    QString CommonName() const; // of the subject
};

struct CertificateFolders {
    QString own; // lists of revoked certificates are kept there, too, until their next ones are due
    QString authorities;
};
QString GetFilingFolder(); // of whoever runs the program, and closed to others: his certificates, and logs of what failed
CertificateFolders GetCertificateFolders();

// The list of revoked certificates at an address; throws Error when it can't be had.
using RevocationSource = std::function<QByteArray(const QString& url)>;

// Appends those of the wanted kinds that hold now, the newest first. Answers a letter for 'P' and one for 'S': "A" there is one, "P" none
// of them holds, "N" there is none. `log` says of each why it was refused.
QString LoadCertificates(const QString& kinds, const CertificateFolders& folders, const RevocationSource& revoked,
    std::vector<TRecCert>& list, QStringList& log);
// The same for the user. While he lacks one to sign or to encrypt with, "Cert.log" in his folder says why.
QString LoadCertificates(const QString& kinds, std::vector<TRecCert>& list);

QString WhyExpired(const QByteArray& pem); // names the certificate; empty: it hasn't
QStringList FindExpired(); // the same of all that the user has
QString GetCertInfoText(const TRecCert& certificate); // for people, on several lines

// A file as authorities issue it (.p12, .pfx, .cer, .crt, .pem) becomes PEM. A key in it is encrypted with the password from then on,
// whether or not it was before. Throws Error.
QByteArray ImportCertificate(const QByteArray& file, const QByteArray& password);
bool HoldsKey(const QByteArray& file); // then it needs a password
void AddCertificate(const QByteArray& pem, const QString& folder); // under its own name: the same one again takes its place

QString AuthoritiesFile(const QString& folder); // all of them in one file, for a connection's certificate; empty: there are none
