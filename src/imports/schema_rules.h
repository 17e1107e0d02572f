// What holds for import schemas while users define them.
#pragma once
#include "imports/schemas.h"
#include <functional>

class DataSet;

QString ImportSchemasSQL(); // without those of other customers' procedures
void FillUsrDefFromCatalogue(int schema = 0); // gives it the fields of the catalogue that it lacks; 0: all schemas

// Before a post: why the row can't be stored; empty when it can. The first one completes it, too.
QString CompleteSchema(DataSet& schema);
QString CheckDefinition(const DataSet& definition, ImportFormat format);

int CountUnplaced(const ImportSchema& schema); // fields that are to be read from nowhere

// False: imports by it still count, or the user didn't agree. With its batches; throws.
bool DeleteSchema(int schema, const std::function<bool()>& isAgreed);
