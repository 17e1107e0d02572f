// One import: a source's rows become inputs of the payroll, all of them or none.
#pragma once
#include "imports/readers.h"
#include <functional>

QString WhyNoImport(const ImportSchema& schema); // what stands in its way before a source is chosen; else empty

struct ImportResult {
    QString text; // for the user
    bool isFailure = false;
    int rows = 0; // written
    int batch = 0; // 0: none was written
    QString protocol = {};
};
struct ImportWatcher {
    std::function<void(int row, int rows)> step = {}; // while they are written
    std::function<void(const StagedRows& rows)> read = {}; // before anything is written
};
ImportResult RunDataImport(const ImportSchema& schema, const ImportSource& source, const ImportWatcher& watcher = {});
