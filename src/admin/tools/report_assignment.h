// Which reports each user is offered in the list of reports: rows of sesRepPrava. Everything leaves out users whom the administrator at
// work may not see, and tests again what it writes.
#pragma once
#include <QStringList>
#include <vector>

enum class AssignedBy { Report, User };

// Two levels, hung by Klic and Parent: each report with its users, or each user with his reports. Pravo is null where no more may be
// assigned.
QString AssignmentTreeSQL(AssignedBy by);
void DeleteOrphanAssignments(); // of users and reports that are gone; throws

// What can be assigned yet to a report or a user, with Id and Text.
QString OfferedForAssignmentSQL(AssignedBy by, const QString& key);
void Assign(AssignedBy by, const QString& key, const QStringList& ids); // all or nothing; throws

struct Assignment {
    QString report, user;
};
void DeleteAssignments(const std::vector<Assignment>& assignments); // all or nothing; throws

QString UsersWithReportsSQL(); // who can be copied from: usgID, usgName
QString UsersForReportsSQL(); // who may get reports
void CopyAssignments(const QString& from, const QString& to, bool replace); // all or nothing; throws
