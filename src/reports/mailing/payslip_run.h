// One run of the window "Výplatní pásky e-mailem": a message for each person, and the batch that tells later who was served.
#pragma once
#include "mail/message.h"
#include "reports/manager/report_manager.h"

struct TGetInfo4VPBase { // one message
    QString people; // kdoId; of a message about several "0,1001,1002"
    QString number, name; // of the person; about several: of the cost centre
    QString email, password;
};

struct PayslipRun { // what was chosen
    bool payslips = false, passwords = false, others = false; // never the first two together
    int period = 0;
    QString type = {}; // code of the payslips' report
    bool test = false; // payslips without wages
    QStringList files = {}; // the others
    QStringList people = {}; // kdoId, in the order in which they get their messages
    std::optional<TGetInfo4VPBase> together = {}; // all payslips in this one message
};

// How messages leave the program.
class PayslipChannel {
public:
    virtual ~PayslipChannel() = default;
    virtual void Connect() = 0; // before the first message; throws Error, then nothing is sent
    virtual void SendPayslipMessage(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files) = 0; // throws Error
};

// Whoever looks on
class PayslipRunObserver {
public:
    virtual ~PayslipRunObserver() = default;
    virtual void Log(const QString& line) = 0; // of the protocol
    virtual void Progress(int done, int all) = 0;
    virtual bool AskStop(const QString& error) = 0; // a message failed, and others wait
};

struct PayslipRunResult {
    int sent = 0, unsent = 0;
    bool wasTried = false; // some message was ready to be sent
};

QString PayslipSubject(const PayslipRun& run);
// One message about all of them, for the user to confirm: the first one's cost centre; address and password where all have the same.
TGetInfo4VPBase ProposeCommonMessage(const QStringList& people);

// Whoever fails a check is left out, and the protocol says why. Throws what isn't the fault of one message; those that were sent are
// recorded by then.
PayslipRunResult SendPayslips(const PayslipRun& run, TfwReportManager& reports, PayslipChannel& channel, PayslipRunObserver& observer);
