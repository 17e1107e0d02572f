// Each import is a batch: a row of eiParams, whose number all rows that it wrote carry.
#pragma once
#include "imports/schemas.h"

struct ImportBatch {
    int number = 0; // eipHodnI1
    int schema = 0, dataType = 0;
    QString source, protocol;
    int rows = 0; // written
};

// Within a transaction, before anything else: other imports wait until it ends. Throws when the month in hand was closed meanwhile.
int NextImportBatch();
int WriteBatchRow(const ImportBatch& batch); // answers its eipId
bool IsImported(const ImportSchema& schema, const QString& stagedBatch); // in this month, and not cancelled
