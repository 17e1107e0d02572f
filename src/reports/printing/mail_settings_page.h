// The page "Paramerty připojení" of the window that sends payslips, and its question about a common message.
#pragma once
#include "reports/mailing/mail_settings.h"
#include <QWidget>
#include <functional>

class MailSettingsPage : public QWidget {
public:
    MailSettingsPage();
    void SetSettings(const MailSettings& settings);
    MailSettings Settings() const; // what stands on other pages is as it was given

    std::function<void()> OnChannel; // another way out was chosen: `isQueued`

private:
    void ShowAccess();
    void Try() const;
    MailSettings settings_;
};

// Where the message about several people goes, and the password of its payslips. False: cancelled, nothing changes.
bool AskCommonMail(QString& email, QString& password);
