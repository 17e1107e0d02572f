// One import: a source's rows become inputs of the payroll, all of them or none.
#pragma once
#include "imports/readers.h"

QString WhyNoImport(const ImportSchema& schema); // what stands in its way before a source is chosen; else empty

struct ImportResult {
    QString text; // for the user
    bool isFailure = false;
    int rows = 0; // written
    int batch = 0; // 0: none was written
    QString protocol = {};
};
ImportResult RunDataImport(const ImportSchema& schema, const ImportSource& source);
