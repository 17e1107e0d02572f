// "Přihlášky / odhlášky": beginnings and ends of insured employments, and what changed in between. Records of sszPrihlOdhl.
#pragma once
#include "efiling/filing.h"

constexpr int kRegistrationVersion = 22; // older ones are only looked at

enum class RegistrationAction { Beginning = 1, End, Change, Correction = 5, Transfer, Joining = 9, Leaving }; // sszAkce, code list 440

QString RegistrableEmploymentsSQL(); // with the days when their registration and deregistration were accepted
// A record for each of the chosen employments, which has no action yet. Answers the new records; throws Error.
std::vector<int> BuildRegistrations(const QStringList& employments);
void WorkOutRegistrations(std::vector<NewFiling>& records); // addresses, pensions, what the labour office gets

QString DescribeActivity(const Variant& code, const Variant& day); // as the list of activities had it then

void ChangeAction(const RecordValues& record, const SetRecordValue& set); // another one was chosen
// What the labour office needs to know of somebody who left: earnings, severance pay, periods of insurance. Without need for it: cleared.
void FillUnemploymentInfo(const RecordValues& record, const SetRecordValue& set);

void WriteRegistrations(XmlText& xml, FilingRecords& records, const QString& version);
void CheckRegistration(const RecordValues& record, FilingFindings& findings);
