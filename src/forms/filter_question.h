// One row of the filter and parameter panel.
#pragma once
#include "core/db.h"
#include "forms/filter_params.h"

struct TfrmFilterParams::TfwFilterParam {
    FilterParamKind kind = fpOwn;
    QString name, caption, operation;
    FieldType type = FieldType::Unknown;
    bool isLike = false, ask = true, extra = false;
    Variant initial, value;
    std::function<void()> onChange;
    std::shared_ptr<IfwDSFactory> factory; // of the list's connection
    std::unique_ptr<IfwDEO> list;
    DataSource source;
    std::unique_ptr<EditProperties> editor; // goes first: it reads the list
};
