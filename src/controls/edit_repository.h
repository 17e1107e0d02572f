// Which editor a column or a form gets for a field when nobody names one.
#pragma once
#include "controls/edit_properties.h"

// The shared item with the usual settings; lives as long as the program.
EditRepositoryItem& DefaultRepositoryItem(const Field& field);
EditRepositoryItem& DefaultRepositoryItem(Variant::Type type);
