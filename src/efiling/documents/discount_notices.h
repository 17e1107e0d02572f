// "Oznámení záměru uplatňovat slevu na pojistném": for whom the employer will pay less, or no longer. Records of sszOZUSPOJ, which the
// payroll reads, too.
#pragma once
#include "efiling/filing.h"

enum class DiscountNotice { Claim = 1, End, Cancellation }; // ozuspojTypPodani

QString DiscountNoticesSQL(); // the kinds: TypKod, TypPopis
QString DiscountableEmploymentsSQL(); // with the last notice of each
std::vector<int> BuildForEmployments(const QStringList& employments); // the clerk says which kind. All or none; throws Error

void WriteOzuspojBody(XmlText& xml, FilingRecords& records, const QString& version);
void CheckDiscountNotice(const RecordValues& record, FilingFindings& findings);
