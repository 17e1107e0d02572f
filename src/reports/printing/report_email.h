// Reports as attachments of e-mails.
#pragma once
#include "reports/engine/files.h"

enum class MailedAs { Html, Pdf, Rtf };

bool SendsReportsBySmtp(); // the company's setting, for those in PDF

// By the way that is set. False: the user gave up, or was told why it didn't leave.
bool SendReport(const PagesSource& report, const QString& documentName, MailedAs form);

// The user's mail program shows the message; he sends it from there. Throws Error when there is nothing to attach.
void SendByMailClient(const PagesSource& report, const QString& documentName, MailedAs form);

constexpr int kSmtpPort = 25;
bool SendPdfBySmtp(const PagesSource& report, const QString& documentName, int port = kSmtpPort);
