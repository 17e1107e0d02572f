// SendMail.ini, or the company's own where the login offers several: how payslips leave, and what their window remembers.
#pragma once
#include <QString>

struct SmtpServer;

struct MailSettings {
    QString host;
    int port = 25;
    bool authenticates = false;
    QString userName = {}, password = {};
    bool tls = false; // no message leaves without it
    bool isQueued = false; // messages also become rows of eiEmails
    bool isLogged = false; // not remembered
    QString trustedRoots; // a file; empty: the system's. Nobody changes it here
    QString fromName = {}, fromMail = {}; // of the user

    QString payslipType = {}; // the report's code
    bool together = false; // one message about all
    QString payslipText = {}, passwordText = {};

    bool operator==(const MailSettings&) const = default;
};

bool MaySendTogether(); // one message about several people: not every customer wants that
MailSettings LoadMailSettings(); // a login or password that can't be read is empty, and the user is told
void SaveMailSettings(const MailSettings& settings); // throws Error

// Throws Error without a log that could be written.
SmtpServer MailServerOf(const MailSettings& settings);
