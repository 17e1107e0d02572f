// Whom the authority should be told about: the lists from which users pick before they build registrations and announcements.
#pragma once
#include <QString>

// What is told, by the authority's numbers (jmhr10008, jmhp10008). They are the numbers in code list 450, element 10008.
enum class ReportedAction {
    Completion, // of what it knows already
    Registration,
    Deregistration,
    Change,
    Correction,
    Transfer, // to another variable symbol of the employer
    CzechLaw, // applies from now on
    ForeignLaw,
    NotStarted,
    ExpectedStart, // told in advance
    ExpectedNotStarted,
};

// Employments (kdaId) that suit the action, and what was told of them before. Only those whom the user may see.
QString ReportableEmployments(ReportedAction action); // for larger queries
QString ReportableEmploymentsSQL(ReportedAction action); // in their order
QString UnansweredLeaversSQL(); // who can't be deregistered yet
