// The list of persons: those whom the user may see.
#pragma once
#include "forms/viewer.h"

class TfrmOsobaViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool GetParamValue(const QString& name, Variant& value) override;
};
