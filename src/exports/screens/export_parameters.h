// "Parametry pro export textového souboru": where every export and submission begins. It offers the formats of the request's group
// with what was typed the last time, and writes the batch.
#pragma once
#include "exports/export.h"

ExportChoice AskExportParameters(const ExportRequest& request);
