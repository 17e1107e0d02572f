// One row of the condition in the filter editor. For its two source files only.
#pragma once
#include "controls/edit_properties.h"
#include "forms/filter_editor.h"
#include "forms/stored_list.h"

struct TfrmFilterAgend::Row {
    FilterRow data;
    StoredList list; // offers the value
    DataSource fieldList; // of a lookup column
    std::unique_ptr<EditProperties> value; // goes first: it reads the list
};
