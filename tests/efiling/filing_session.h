// A clerk with certificates and a gateway that takes her filings, on the sample company.
#pragma once
#include "base/system.h"
#include "efiling/certificates.h"
#include "efiling/services.h"
#include "exports/submissions.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include <QDir>
#include <filing_gateway.h>
#include <test_session.h>

struct FilingSession : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared;
    // The colleague's statement runs before the reply is handed back, so the program gets its
    // reply with the database already changed.
    kit::FilingGateway gateway{[this](const kit::FilingGateway::Filing& filing, const QByteArray& number) {
        if (elsewhere) OpenEmbeddedDatabase(folder.filePath("Korvat.db"))->Execute(elsewhere);
        const kit::HttpServer::Answer taken = kit::FilingGateway::Taken(filing, number);
        return answer.value_or(taken);
    }};
    std::optional<kit::HttpServer::Answer> answer; // in place of its own
    std::function<void()> meanwhile; // while the dialog is open
    const char* elsewhere = nullptr; // what a colleague does while the office thinks
    bool toGateway = true;

    FilingSession()
        : DatabaseTest(payroll::LiveSampleMonths)
        , shared(MakeShdGlob())
    {
        shared->SetCurrentPeriod();
        shared->LoadOrganizace();
        // Set before the folders are asked for, so that paths derived from it lie in the test's
        // folder.
        qputenv("XDG_DATA_HOME", folder.filePath("user").toUtf8());
        const CertificateFolders folders = GetCertificateFolders();
        // QFile::copy creates no missing folder, hence mkpath first.
        QDir().mkpath(folders.authorities);
        QFile::copy(gateway.At("root.pem"), folders.authorities + "/root.pem");
        for (const char* file : {"clerk.p12", "office.pem"})
            AddCertificate(ImportCertificate(ReadFile(gateway.At(file)), "heslo"), folders.own);
        OfferSubmissions();
        SetExportDialog([this](const ExportRequest& request) { return Answer(request); });
    }
    ~FilingSession() override
    {
        // The dialog's lambda holds this, so it must not outlive the fixture.
        SetExportDialog({});
        SetSubmissionServices(nullptr);
    }
    ExportChoice Answer(const ExportRequest& request)
    {
        QString problem;
        const std::vector<FilingCertificate> certificates = GetSubmissionServices()->LoadCertificates("PS", problem);
        EXPECT_EQ(certificates.size(), 2) << problem.toStdString();
        // An index into certificates; a kind that is missing gives the size, one past the last.
        const auto place = [&](QChar kind) {
            return int(std::ranges::find(certificates, kind, &FilingCertificate::kind) - certificates.begin());
        };
        const int id = AddBatch({.format = ReadExportFormats(request.group, request.subgroup).at(0),
            .period = request.period,
            .fileName = toGateway ? gateway.Address() : folder.filePath("podání.xml")});
        // The batch is already stored here, but the caller has no choice yet.
        if (meanwhile) meanwhile();
        return {.batchId = id,
            .toGateway = toGateway,
            .isSigned = toGateway,
            .signingCertificate = place('P'),
            .encryptionCertificate = place('S'),
            .keyPassword = "heslo",
            .gatewayUser = "SenderID",
            .gatewayPassword = "Password",
            .bundle = {}};
    }
    static void InsureEveryOtherMonth(int employment) // of the two years before its end on 15 May 2026
    {
        GetDB().Run("UPDATE kdaPracPom SET kdaDatVZPV='2020-01-01', kdaDatVznikPoj=NULL, kdaDatKonPV='2026-05-15' WHERE kdaId=@id",
            {{"id", employment}});
        GetDB().Run("DELETE FROM vkdMzdList WHERE vkd_kdaId=@id", {{"id", employment}});
        // Thirteen months, from 202405 (i = 0) through 202407 to 202605 (i = 24).
        for (int i = 0; i <= 24; i += 2) {
            const QDate month = QDate(2024, 5, 1).addMonths(i);
            const int period = month.year() * 100 + month.month();
            // Months the sample already has are kept, as a second insert would duplicate them.
            GetDB().Run(
                "IF NOT EXISTS (SELECT * FROM cisObdobi WHERE obdId=@id) INSERT INTO cisObdobi (obdId, obdDatZac, obdDatKon, obdStav) "
                "VALUES (@id, @from, @to, 2)",
                {{"id", period}, {"from", month}, {"to", month.addMonths(1).addDays(-1)}});
            GetDB().Run(
                "INSERT INTO vkdMzdList (vkd_obdId, vkd_kdaId, vkdKdDZ) VALUES (@month, @id, 30)", {{"month", period}, {"id", employment}});
        }
    }
};
