// Files that go with a record to the office: rows of sszPrilohy.
#pragma once
#include "efiling/filing.h"

constexpr int kMostAttachments = 9; // of one record

QString SupportedAttachmentsText(); // above their list
bool AddFilingAttachment(const QString& task, int record); // asks for a file; false: none was added, which the user was told
void WriteAttachments(XmlText& xml, const FilingRecords& records); // of the present record, as registrations hold them
