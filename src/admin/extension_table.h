// The table that keeps the values of an extension: a column for each of its fields.
#pragma once
#include "base/variant.h"

// Makes what the definition of the extension asks for and the table doesn't have yet. Columns whose field is gone stay, and with them
// their values. Throws when the table belongs to something else, or stored values don't fit a field's new type.
// `renamed`: the field that was called otherwise before, and how. It takes its values along.
void FitExtensionTable(const Variant& extender, const QString& renamed = {}, const QString& before = {});
