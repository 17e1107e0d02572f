// "Registrace zaměstnance": what the authority is told of employments. Records of jmhRegZec, one for each action.
#pragma once
#include "efiling/employer_report/selection.h"
#include "efiling/filing.h"

extern const FilingType kRegistrations;
constexpr char kRegistrationDocument[] = "REGZEC25";

struct BuiltRegistrations {
    std::vector<int> records;
    QStringList leftOut; // who, and why
};
// Of the chosen employments, for actions up to NotStarted: all or none, but for those that can't be told. Throws Error.
BuiltRegistrations SestavitRegZec(ReportedAction action, const QStringList& employments);

// What the register says now in records that exist; for the labour office only in those that tell why it gets nothing (10376). They have
// one action.
void WorkOutRegZec(std::vector<NewFiling>& records);

void FollowAction(const RecordValues& record, const SetRecordValue& set); // another one was chosen
// What the labour office needs to know of somebody who left: earnings and times of insurance. Without need for it: cleared.
void SestavUnemplComp(const RecordValues& record, const SetRecordValue& set);

const char* IdentityDocumentKind(const QString& code); // of the register's "IC", "CP" and others

// The four addresses of a record, by their columns; nullptr: the document has no such part.
struct RegisteredAddress {
    const char *caption, *flag; // of the person's address that is taken
    const char *street, *house, *orientation, *town, *postcode, *country, *point; // the last: its code in the register of addresses
};
constexpr RegisteredAddress kRegisteredAddresses[] = {
    {"Trvalý pobyt", "adrDefault", "jmhr10077", "jmhr10078", "jmhr10079", "jmhr10080", "jmhr10082", "jmhr10083", "jmhr10076"},
    {"Kontaktní adresa", "adrKontakt", "jmhr10506", "jmhr10507", "jmhr10508", "jmhr10509", "jmhr10510", "jmhr10511", "jmhr10505"},
    {"Adresa cizince v ČR", "adrCizinecCR", "jmhr10513", "jmhr10514", "jmhr10515", "jmhr10516", "jmhr10517", nullptr, "jmhr10512"},
    {"Adresa ve státě rezidence", "adrRezidence", "jmhr10519", "jmhr10520", "jmhr10521", "jmhr10523", "jmhr10522", "jmhr10524", nullptr}};
