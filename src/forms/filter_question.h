// One row of the filter and parameter panel.
#pragma once
#include "core/db.h"
#include "forms/filter_params.h"
#include "forms/stored_list.h"

struct TfrmFilterParams::TfwFilterParam {
    FilterParamKind kind = fpOwn;
    QString name, caption, operation;
    FieldType type = FieldType::Unknown;
    bool isLike = false, ask = true, extra = false;
    Variant initial, value;
    std::function<void()> onChange;
    StoredList list;
    DataSource source; // of a field's own list
    std::unique_ptr<EditProperties> editor; // goes first: it reads the list
};
