/*
 * Sends a report as an attachment, either through the user's mail program, started by xdg-email,
 * or directly by SMTP. SendReport takes SMTP only for PDF and only when the setting says so. Both
 * ways call the PagesSource when they need the pages, so the report is made during sending. The
 * SMTP way asks for the address first, then settles server and sender, and tells the user itself
 * about a missing sender or an SmtpError before it returns false.
 */
#include "reports/printing/report_email.h"
#include "base/ini_file.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/databases.h"
#include "core/observer.h"
#include "core/secrets.h"
#include "core/tools.h"
#include "forms/input_dialogs.h"
#include "forms/open_file.h"
#include "mail/message.h"
#include "mail/smtp_client.h"
#include "reports/engine/pdf.h"
#include "reports/mailing/mail_settings.h"
#include <QRegularExpression>

namespace {

constexpr int kMailsBySmtp = 50; // setting of group 0

// Mail programs take a comma for the end of a file's name, and an apostrophe for that of all of them.
QString AttachmentName(const QString& documentName)
{
    // Spaces are tidied first, then the two characters replaced: "Pay, May's" ends as "Pay_
    // May_s". A name with nothing left becomes "Report", so the file never consists of an ending
    // alone.
    const QString name = TextToFileName(documentName.simplified()).replace(',', '_').replace('\'', '_');
    return name.isEmpty() ? QStringLiteral("Report") : name;
}

// An empty text counts as a missing one there.
void AddArgument(QStringList& arguments, const char* name, const QString& text)
{
    if (!text.trimmed().isEmpty()) arguments << name << text.trimmed();
}

}

bool SendsReportsBySmtp() { return GetApp().GetParam(0, kMailsBySmtp).ToBool(); }

bool SendReport(const PagesSource& report, const QString& documentName, MailedAs form)
{
    if (form == MailedAs::Pdf && SendsReportsBySmtp()) return SendPdfBySmtp(report, documentName);
    SendByMailClient(report, documentName, form);
    return true;
}

void SendByMailClient(const PagesSource& report, const QString& documentName, MailedAs form)
{
    // Indexed by MailedAs, so the order has to be that of the enum: Html, Pdf, Rtf.
    constexpr const char* kEndings[] = {".htm", ".pdf", ".rtf"};
    const CursorGuard busy(CursorKind::Hourglass);
    ReportPages pages; // the last ones made
    // Keeps a copy of the pages that SaveReport asks for. Subject, body and recipient are taken
    // from it below, which is why the file is saved before the arguments are put together.
    const auto made = [&](bool endless) { return pages = report(endless); };
    const QString file = SaveReport(made, documentName, MakeHandoverFolder() + AttachmentName(documentName) + kEndings[int(form)]);
    QStringList arguments{"--utf8"};
    AddArgument(arguments, "--subject", pages.documentName.isEmpty() ? documentName : pages.documentName);
    if (form == MailedAs::Pdf) {
        AddArgument(arguments, "--body", pages.emailBody);
        AddArgument(arguments, "--to", pages.emailRecipient);
    }
    AddArgument(arguments, "--attach", file);
    StartOutside("xdg-email", arguments,
        [](int code) { FwMessageDlg(QStringLiteral("Poštovní program se nepodařilo otevřít.\nErrCode %1").arg(code), DialogType::Error); });
}

bool SendPdfBySmtp(const PagesSource& report, const QString& documentName, int port)
{
    const QString prompt = QStringLiteral("Zadejte emailovou adresu:");
    const auto addressOf = [](const QString& suffix) { return GetTools().ReadIniValue("RptPreview", "ReportEmail" + suffix).ToText(); };
    // The key whose address is proposed is also the one written below, so a new address replaces
    // exactly the one the user saw.
    const QString lastAddress = "ReportEmail" + CompanySuffix([&](const QString& suffix) { return !addressOf(suffix).isEmpty(); });
    QString address = GetTools().ReadIniValue("RptPreview", lastAddress).ToText();
    if (!InputTextDlg(prompt, prompt, address)) return false;
    // Stored before anything is sent, so the address needn't be typed again after a failure.
    GetTools().WriteIniValue("RptPreview", lastAddress, address, IniErrors::Show);

    const MailSettings payslips = LoadMailSettings();
    SmtpServer server = MailServerOf(payslips);
    TfwBodyParam message;
    message.from = {payslips.fromMail, payslips.fromName};
    const IniFile settings(GetApp().GetGlobalIniFile());
    const auto setting = [&](const char* name) { return settings.ReadString("smtp", name); };
    const bool hasOwnServer = !setting("host").isEmpty();
    // A host in the global ini file replaces server, login and sender of the payslip settings
    // together; the two sources aren't mixed. The port comes from the caller.
    if (hasOwnServer) {
        server.host = setting("host");
        server.port = port;
        server.login = UnscrambleHex(setting("login"));
        server.password = UnscrambleHex(setting("pswd"));
        // With a login encryption is required, or the password could cross the network readable.
        // Without one it is used when the server offers it.
        server.tls = server.login.isEmpty() ? MailTls::WhenOffered : MailTls::Required;
        message.from = {setting("fromemail")};
    }
    message.subject = documentName;
    message.html = QStringLiteral("<!DOCTYPE html PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\"><html><head></head><body>"
                                  "Požadovaná sestava je připojena k tomuto emailu</body></html>");
    // Semicolons and commas both separate, and empty parts are skipped: "a;b,,c" gives three
    // recipients.
    const QStringList recipients = StripAddressList(address).split(QRegularExpression("[;,]"), Qt::SkipEmptyParts);
    for (const QString& recipient : recipients) message.to.append({recipient});
    // Checked before the report is made, which may take long.
    if (message.from.address.trimmed().isEmpty()) {
        FwMessageDlg(QStringLiteral("Není uvedena e-mailová adresa odesílatele!"), DialogType::Error);
        return false;
    }
    try {
        // Lives inside the try block, so the hourglass is gone before the error message opens.
        // Errors other than SmtpError go on to the caller.
        const CursorGuard busy(CursorKind::Hourglass);
        message.files.append({"Report.pdf", MakePdf(report(false), documentName)});
        SmtpClient(server).Send(message.from.address, recipients, BuildMessage(message));
    } catch (const SmtpError& error) {
        // An error without a step is shown as a refused login; otherwise the step follows the text
        // in brackets.
        const QString reason = error.step.isEmpty() ? "Wrong login. " + error.Text() : error.Text() + " [" + error.step + ']';
        FwMessageDlg(QStringLiteral("Odeslání emailu skončilo chybou:\r\n%1\r\n\r\nZkontrolujte nastavení %2.")
                         .arg(reason, hasOwnServer ? "smtp v globálním ini souboru" : "pošty v okně „Výplatní pásky e-mailem“"),
            DialogType::Error);
        return false;
    }
    return true;
}
