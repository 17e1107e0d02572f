// The rows that an export sent: orders, changes for insurers, overviews. They carry the time of their batch.
#pragma once
#include "exports/batch.h"

struct SentRows {
    int count = 0;
    qint64 hellers = 0;
};

// Marks what the batch covers as sent. Nothing for groups that mark no rows. Within the export's transaction.
std::optional<SentRows> MarkSent(const ExportBatch& batch, const std::vector<int>& ids);

// The export failed after all: its rows wait again, and those that were sent before count as sent then. Answers how many.
int ReturnMarks(const ExportBatch& batch);
