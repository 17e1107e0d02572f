// "Hlášení zaměstnavatele o ukončení pracovní neschopnosti": whether and when somebody came back to work. Records of sszHZUPN.
#pragma once
#include "efiling/documents/benefit_choice.h"
#include "efiling/filing.h"

BuiltFilings BuildIncapacityEnds(const QStringList& benefits); // rows of vpnDavkyNP; all or none. Throws Error

void WriteHzupnBody(XmlText& xml, FilingRecords& records, const QString& version);
void CheckIncapacityEnd(const RecordValues& record, FilingFindings& findings);
