/*
 * Connects the dialog of parameters with certificates and gateways, then turns its answers into
 * the login and the signer of a submission. One static object serves the dialog and keeps the list
 * of certificates as last offered. The dialog answers with places in that list, so GetSigner and
 * GetChannel hold only until certificates are loaded again. Gateways and the report's login are
 * read from the settings on each call.
 */
#include "efiling/services.h"
#include "base/system.h"
#include "core/app.h"
#include "efiling/openssl_objects.h"
#include "exports/global_settings.h"
#include "exports/submissions.h"
#include "payroll/registers/shared_data.h"
#include <openssl/err.h>

namespace {

constexpr int kGateways = 14, kGateway = 14002, kTestGateway = 14003, kReportUser = 14008, kReportPassword = 14009,
              kReportTestKey = 14010; // settings

QString ReadSetting(int code) { return GetApp().GetParam(kGateways, code).ToText().trimmed(); }

class FilingServices final : public SubmissionServices {
public:
    std::vector<FilingCertificate> LoadCertificates(const QString& kinds, QString& problem) override
    {
        // A new offer replaces the list, so places chosen from the previous one no longer apply.
        certificates_.clear();
        if (::LoadCertificates(kinds, certificates_) != "AA")
            problem =
                (FindExpired() << QStringLiteral("Proč certifikát chybí, stojí v souboru %1Cert.log").arg(GetFilingFolder())).join("\r\n");
        std::vector<FilingCertificate> offered;
        for (const TRecCert& one : certificates_) offered.push_back({one.kind, one.CommonName(), GetCertInfoText(one)});
        return offered;
    }
    std::vector<FilingGateway> GetGateways(QString& problem) override
    {
        std::vector<FilingGateway> gateways;
        for (const int code : {kGateway, kTestGateway}) {
            const QString address = ReadSetting(code);
            if (!address.isEmpty()) gateways.push_back({address, code == kTestGateway});
        }
        // The production gateway is asked for first, so a test gateway in front means that
        // production has no address. With only the test address set, the list holds one gateway
        // and the problem is told as well.
        if (gateways.empty() || gateways.front().isTest) problem = WhyMissing(GlobalSetting::ReportGateway);
        return gateways;
    }
    bool OpensKey(int certificate, const QString& password) override
    {
        const PrivateKey key = OpenKey(certificates_.at(size_t(certificate)).pem, password.toUtf8());
        // A wrong password leaves its error in OpenSSL's queue. Left there, it could later turn up
        // as the reason of an unrelated failure in signing.
        ERR_clear_error();
        return key != nullptr;
    }
    void AddCertificate(const QString& file, const std::function<QString()>& askPassword) override
    {
        const QByteArray bytes = ReadFile(file);
        // The user is asked for a password only when the file holds a key.
        const QString password = HoldsKey(bytes) ? askPassword() : QString();
        const QByteArray pem = ImportCertificate(bytes, password.toUtf8());
        // The check comes before storing, so an expired certificate is refused with its reason and
        // doesn't get into the folder.
        if (const QString reason = WhyExpired(pem); !reason.isEmpty()) throw Error(reason);
        ::AddCertificate(pem, GetCertificateFolders().own);
    }
    const TRecCert& At(int place) const { return certificates_.at(size_t(place)); }

private:
    std::vector<TRecCert> certificates_; // as they were last offered
};

FilingServices services;

}

void OfferSubmissions() { SetSubmissionServices(&services); }

FilingSigner GetSigner(const ExportChoice& choice)
{
    return {services.At(choice.signingCertificate), services.At(choice.encryptionCertificate), choice.keyPassword.toUtf8()};
}

QString ReportVariableSymbol()
{
    // The test number counts only in developer mode. When it is empty, the employer's own number
    // is used there too.
    const QString test = GetApp().IsDeveloperMode() ? ReadSetting(kReportTestKey) : QString();
    return test.isEmpty() ? ShdGlob().Employer().orgVariabilni : test;
}

QString ReportGateway() { return ReadSetting(GetApp().IsDeveloperMode() ? kTestGateway : kGateway); }

GatewayLogin GetReportLogin(const QString& gateway)
{
    return {.address = gateway,
        .user = ReadSetting(kReportUser),
        .password = ReadSetting(kReportPassword),
        .key = ReportVariableSymbol(),
        .trustedRoots = AuthoritiesFile(GetCertificateFolders().authorities)};
}

SubmissionChannel GetChannel(const ExportChoice& choice, const ExportBatch& batch)
{
    // For a submission that is sent, the batch's file name is the address of the gateway.
    if (choice.gatewayUser.isEmpty())
        return {.login = GetReportLogin(batch.fileName), .signer = GetSigner(choice)}; // nobody types who he is
    return {.login = {.address = batch.fileName,
                .user = choice.gatewayUser,
                .password = choice.gatewayPassword,
                .key = ShdGlob().Employer().orgVariabilni,
                .trustedRoots = AuthoritiesFile(GetCertificateFolders().authorities)},
        .signer = GetSigner(choice)};
}
