// What holds for import schemas while users define them.
#pragma once
#include "data/data_set.h"

// Gives schemas the fields of the catalogue that they lack. 0: all schemas.
void FillUsrDefFromCatalogue(int schema = 0);

QString MissingInSchema(const DataSet& schema); // what it can't be saved without; empty when all is there
QString MissingInDefinition(const DataSet& definition, int format); // the same for where a field stands

bool HasBatchRows(int schema); // imports by it still count: it can't be deleted
void DeleteSchema(int schema); // with its batches; throws when it can't be
