// Queries that users wrote for their exports. They may read everything that the database holds, and change nothing.
#pragma once
#include "exports/content.h"

// Exactly one SELECT that only reads; else throws Error with the reason. Tested when it is stored, and again whenever it runs.
void CheckStoredQuery(const QString& sql);

// #EIPID# and #OBDOBI# as numbers; for batches of all plants the word vhpPriBanka as GvhpPriBanka.
QString FillStoredQuery(QString sql, const ExportBatch& batch);

// Runs one. Its columns: "Veta1", "Veta2" ... the lines; "Pocet" records of the row, else 1; "Castka" its amount in crowns; "Skupina".
ExportContent MakeStoredContent(const ExportBatch& batch, const QString& sql);
