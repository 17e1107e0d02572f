// Claims for sickness benefits: what the employer tells the office about each. Records of sszNemPri in two versions, the annex of 2020
// ("NEMPRI") and the notice of 2025 ("NEMPRI25").
#pragma once
#include "efiling/documents/benefit_choice.h"
#include "efiling/filing.h"

struct BenefitKind {
    const char *code, *annexCode; // "OSE", which the annex calls "OCR"
    char letter; // of the documents' tables and of code lists
    int wageCode; // 0: all others
};
const BenefitKind* FindBenefitKind(const QString& code); // of either version; nullptr: unknown

BuiltFilings BuildFromBenefits(const FilingType& type, const QStringList& benefits); // rows of vpnDavkyNP; all or none. Throws Error
int CorrectClaim(const FilingType& type, int record); // answers the new one, as the next
int CopyClaim(const FilingType& type, int record, int period); // for another month of the same care
// A benefit that was typed anew has another document: the month's claims of the former one, sent or not, belong to that.
void FollowDocuments(int period);
// The months that the benefit is computed from, out of the payroll's bases. With a probable income there are none.
void FillIncomeTable(const std::vector<int>& records);

// What the document can hold of a benefit, by its letter.
QStringList ColumnsOfNotice(QChar letter);

extern const char kContactPersons[]; // KontaktJmeno, KontaktTelef, KontaktEmail
extern const char kClaimRecords[]; // their query, with the account or the address that they are paid to
void WriteNempri20Body(XmlText& xml, FilingRecords& records, const QString& version);
void WriteNempri25Body(XmlText& xml, FilingRecords& records, const QString& version);
void CheckAnnex(const RecordValues& record, FilingFindings& findings);
void CheckNotice(const RecordValues& record, FilingFindings& findings);
