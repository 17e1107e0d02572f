// Fields of records that hold the key of a row of a shared list.
#pragma once
#include "forms/record_form.h"

// Offers what holds today (and `condition`); a second button opens the list's own form.
Node PickFrom(TfwRecordForm& form, const char* field, const char* caption, const char* list, const char* shown,
    const char* listKey = nullptr, std::function<QString()> condition = {});
