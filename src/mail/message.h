// Writes e-mails: any letters in subjects, names and texts, attached files, lines as short as mail servers want them.
#pragma once
#include <QByteArray>
#include <QList>
#include <QString>

struct MailAddress {
    QString address;
    QString name = {};
};

struct MailFile {
    QString name; // its ending says of which kind it is
    QByteArray bytes;
};

struct TfwBodyParam {
    MailAddress from;
    QList<MailAddress> to;
    QList<MailAddress> cc;
    QString subject;
    QString text; // the same in two forms; either may be empty
    QString html = {};
    QList<MailFile> files = {};
};

QByteArray BuildMessage(const TfwBodyParam& message);
MailFile ReadMailFile(const QString& path); // throws Error
QString StripAddressList(const QString& text); // without blanks and control characters
