// The layouts of "Import podle struktury": what a line's columns are, and what they write.
#pragma once
#include "imports/line_import.h"
#include <span>

struct TStruDef { // a row of the layout: it says where the file has the column
    QString name; // of the target, or a caption; "*" in front: the file must have it
    QString value; // number of the file's column; 0 or empty: it has none. Or a setting of the import
};

struct StructuredImport {
    const char* name; // as the user chooses it
    std::vector<TStruDef> (*layout)(); // that is offered at first
    // What the layout means; throws Error when something is missing in it.
    LineImport (*prepare)(const std::vector<TStruDef>& layout, const QString& boundTo); // "kda", "kdo" or empty
    unsigned places = kSystem | kCompetences; // that offer it
    enum Place : unsigned {
        kSystem = 1, // the administrator's window
        kCompetences = 2, // his window in the personnel module
        kPersonnel = 4 // the screen of those who keep competences
    };
};
std::span<const StructuredImport> StructuredImports();
