#include "reports/mailing/payslip_mailer.h"
#include "core/app.h"
#include "core/db.h"

void PayslipMailer::Connect()
{
    if (settings_.fromMail.trimmed().isEmpty()) throw Error(QStringLiteral("Není uvedena e-mailová adresa odesílatele!"));
    client_ = std::make_unique<SmtpClient>(MailServerOf(settings_));
    try {
        client_->Connect();
    } catch (const SmtpError& error) {
        throw Error(QStringLiteral("Nepřipojeno k SMTP serveru. Zkontrolujte nastavení !\n") + error.Text());
    }
}

QString PayslipMailer::Body(const QString& password) const
{
    if (run_.payslips) return QString(settings_.payslipText).replace("#OBDOBI#", QString::number(run_.period), Qt::CaseInsensitive);
    if (!run_.passwords) return {};
    const QString place = QStringLiteral("#HESLO#"), &text = settings_.passwordText;
    return text.contains(place, Qt::CaseInsensitive) ? QString(text).replace(place, password, Qt::CaseInsensitive) : text + ' ' + password;
}

void PayslipMailer::SendPayslipMessage(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files)
{
    // Texts may be marked up, a password's letters stand for themselves.
    const QString html = "<p>" + Body(to.password.toHtmlEscaped()).replace('\n', QLatin1String("<BR>")) + "</p>";
    const TfwBodyParam message{{settings_.fromMail, settings_.fromName}, {{to.email, to.name}}, {}, subject, Body(to.password), html, files};
    const Variant row = settings_.isQueued ? AddQueueRow(to, subject, files) : Variant();
    try {
        client_->Send(settings_.fromMail, {to.email}, BuildMessage(message));
    } catch (const SmtpError& error) {
        if (!row.IsNull()) GetDB().Run("UPDATE eiEmails SET emErrorDesc=@error WHERE emId=@id", {{"error", error.Text()}, {"id", row}});
        throw;
    }
}

// Without the password: whoever reads the table is not the one who gets the payslip.
Variant PayslipMailer::AddQueueRow(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files) const
{
    QString names;
    for (const MailFile& file : files) names += file.name + ';';
    const auto value = [](const QString& text) { return text.isEmpty() ? Variant() : Variant(text); };
    return GetDB()
        .Run(
            "INSERT INTO eiEmails (emCreateDate,emCreateUser,emEmailFrom,emEmailFromName,emEmailTo,emEmailSubject,emEmailText,emEmailFiles)"
            " VALUES (GetDate(),@user,@from,@fromName,@to,@subject,@text,@files)",
            {{"user", value(GetApp().GetUserName())}, {"from", value(settings_.fromMail)}, {"fromName", value(settings_.fromName)},
                {"to", value(to.email)}, {"subject", value(subject)}, {"text", value(Body(QStringLiteral("******")))},
                {"files", value(names)}})
        .identity;
}

void TestMailServer(const MailSettings& settings) { SmtpClient(MailServerOf(settings)).Connect(); }
