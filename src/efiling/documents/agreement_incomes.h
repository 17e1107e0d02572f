// "Výkaz příjmů zaměstnanců na DPP": what agreements to perform work paid, when they began and ended. Records of sszVPDPP.
#pragma once
#include "efiling/filing.h"

enum class AgreementStatement { Income = 1, Beginning, End, Correction, Cancellation }; // vpdppTypAkce

QString AgreementStatementsSQL(); // the kinds: TypKod, TypPopis, TypKodPopis

constexpr int kFirstStatementPeriod = 202407;
// Employments (kdaId) whose statement of that kind is missing in the month, with all that it says.
QString MissingStatementsSQL(AgreementStatement kind, int period);
// Income, beginning or end of the chosen employments: for all of them or for none. Answers the new records; throws Error.
std::vector<int> BuildAgreementStatements(AgreementStatement kind, int period, const QStringList& employments);
int CopyAgreementStatement(int record, AgreementStatement kind); // corrects or cancels it; answers the new record

void WriteAgreementIncomes(XmlText& xml, FilingRecords& records, const QString& version);
void CheckAgreementIncomes(const RecordValues& record, FilingFindings& findings);
