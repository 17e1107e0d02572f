// Payslips and their passwords as messages.
#pragma once
#include "mail/smtp_client.h"
#include "reports/mailing/mail_settings.h"
#include "reports/mailing/payslip_run.h"

class PayslipMailer final : public PayslipChannel {
public:
    PayslipMailer(const MailSettings& settings, const PayslipRun& run)
        : settings_(settings)
        , run_(run)
    {
    }
    void Connect() override;
    void SendPayslipMessage(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files) override;

private:
    QString Body(const QString& password) const;
    Variant AddQueueRow(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files) const;

    const MailSettings& settings_;
    const PayslipRun& run_;
    std::unique_ptr<SmtpClient> client_;
};

void TestMailServer(const MailSettings& settings); // throws Error when no message could be sent there
