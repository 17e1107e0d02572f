// The helpdesk's service, SOAP 1.1: what customers ask, the conversations about it, and the files that belong to them. No windows.
#pragma once
#include "base/variant.h"
#include <vector>

// What the service sends, field by field.

struct HelpDeskPriority {
    int id = 0;
    QString name;
    bool isDefault = false;
};

struct HelpDeskView { // a request in the list
    QString hash;
    int countMessages = 0, idPriority = 0;
    QString priorityCS; // the priority's Czech name
    int idProject = 0; // the request's number
    QString subject;
    bool ismy = false;
    QString text, authorName;
    Variant dateSended, lastSended, dateTakeOver; // local times; null: not yet
    int wasViewed = 0, status = 0, statusid = 0;
    QString statusText;
    int totalCount = 0;
};

struct HelpDeskTask { // a message of a request
    int idMessage = 0;
    QString idFileStore, originalFileName; // its attachment; empty: none
    int idOriginalMessage = 0;
    bool hasUpdate = false, isExternal = false, ismy = false, isSent = false, isInternalMsg = false;
    QString subject, text, author, customerName, dateSended, msgStatus;
    Variant dateSendedDt;
    QString emaily;
    int priorita = 0, popis = 0;
};

constexpr char kLocalHelpDesk[] = "http://localhost/Lib/ASPX/PradelvoHelpDeskService.asmx";
QString HelpDeskAddress(const QString& server, int customer, const QString& hash); // holds the secret hash: show it to nobody

// All of them throw Error with a reason that may be shown.
class HelpDeskSoap {
public:
    explicit HelpDeskSoap(const QString& address = QString::fromLatin1(kLocalHelpDesk))
        : address_(address)
    {
    }
    std::vector<HelpDeskView> GetMessages(int idAdrP) const; // the customer's requests
    std::vector<HelpDeskPriority> GetPrioryties() const;
    std::vector<HelpDeskTask> GetMessageDetail(int idProject, qint64 idAdrP) const;
    // Both answer the number of the new message.
    int SaveResponseMessage(int idProject, qint64 idAdrP, const QString& text) const;
    int SaveNewTask(qint64 idAdrP, const QString& text, const QString& subject, int priority) const;
    QByteArray GetFileContent(const QString& idFile) const;
    void SaveFileContent(int idMessage, const QString& filename, const QByteArray& data) const;

private:
    QString address_;
};
