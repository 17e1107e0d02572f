// The table that keeps the values of an extension: a column for each of its fields.
#pragma once
#include "base/variant.h"

// What was called otherwise before, and takes its values along.
struct RenamedExtension {
    QString field = {}, fieldBefore = {}, tableBefore = {};
};

// Makes what the definition of the extension asks for and the table doesn't have yet. Columns whose field is gone stay, and with them
// their values. Throws when the table belongs to something else, has another field of that name, or stored values don't fit a field's new
// type.
void FitExtensionTable(const Variant& extender, const RenamedExtension& renamed = {});
