// Code lists: the numbered ones share the table cisCisel; entries of list 1 name those with tables of their own.
#pragma once
#include "core/ds.h"

constexpr int kFirstUserList = 5000;
constexpr int kShareOfBaseList = 350; // what users add there are percentages
constexpr int kUserKind = 2; // of a list: users add to it; of an entry: it is theirs
constexpr int kOccupationList = 2, kFieldOfStudyList = 5;

struct CodeTable {
    int list; // its number
    const char *table, *keyField;
    const char* codeField; // which users know
    const char* orderBy;
    const char* sharedList; // in ShdGlob().Lists()
};
const CodeTable* FindCodeTable(int list); // nullptr: it is a numbered one

// tcId, tcNazev, tcDruh and Systemovy of all lists; internal ones are for the built-in administrator.
QString CodeListTypesSQL(bool withInternal);
int AddUserList(const QString& name); // its number; 0 after an error, which was shown
bool RenameUserList(int list, const QString& name);
bool DeleteUserList(int list); // throws Error when anything refers to it

bool AddMissingEducation(); // the entry for those whose schooling doesn't matter; false after an error, which was shown
constexpr int kCountryFields = 7; // of cisCZEM: three codes, the name and its short form, both in English
void AddCountry(const QStringList& fields); // used as it was in the former list; throws
void InitCodeListEntry(DataSet& entry, int list);
void DescribeShareOfBase(DataSet& entry); // "4,5% z vyměřovacího základu"
bool IsOwnEntry(const Variant& access); // of cisPristup; the others come with the program

// In the post: false, and the row's `Refusal` says why. Fields are called by their labels.
bool CheckCodeListEntry(IfwDEO& entry);
bool CheckCodeTableRow(IfwDEO& row, const CodeTable& list);
// Why a row can't be deleted; empty: it can.
QString WhyCodeStays(const QString& keyField, const Variant& key);
