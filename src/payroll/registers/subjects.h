// Everybody the payroll deals with: the employer, its people, insurers, payees. Each has addresses and bank accounts.
#pragma once
#include "data/data_set.h"

class IfwDEO;
class TfwDataSet;

// sysTypSubj; from kOutsideSubject on others know them by an identifier of their own, sub_pperId
constexpr int kEmployer = 0, kPerson = 1, kHealthInsurer = 10, kUnion = 20, kPayee = 120, kOutsideSubject = 1000;
constexpr int kOtherPayee = 50; // code list 310: from here on, payments have no kinds of their own

struct SubjectKind {
    int type = -1; // -1: no such subject
    int payee = 0; // the numeric code of its sub_cisId; 0 without one
};
SubjectKind GetSubjectKind(const Variant& subId);

QString VisibleSubjectsCondition(); // " AND .." on cisSubject: without people whom the user may not see
bool IsSubjectVisible(const Variant& subId);
constexpr char kSubjectGone[] = "Subjekt nebyl nalezen."; // to somebody who would write what is his

// The code list behind sub_cisId; 0: subjects of this type have none.
int GetCodeListOfSubjects(int type);
void CompleteSubject(DataSet& subject); // before a post: what follows from the rest
void SubjectSaved(const DataSet& subject); // in the post's transaction
void RefreshSubjectLists(int type); // what others choose from

QString WhySubjectKept(const Variant& subId); // something refers to it, to an address or to an account of it
void DeleteSubjectWithParts(TfwDataSet& subjects); // addresses and accounts go with it

// Foreign accounts are known by their IBAN alone.
bool IsForeignAccount(const DataSet& account);
// Of number and IBAN the other one follows what was typed. The first is asked before the number is checked: what is wrong with a typed
// IBAN, or nothing; the second afterwards.
QString FollowTypedIban(DataSet& account);
void CompleteAccount(DataSet& account);
QString PaymentKindsOf(int payee); // condition on code list 360
