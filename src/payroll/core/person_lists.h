// The list of employments, with those whom the user may see.
#pragma once
#include "forms/viewer.h"

class TfrmPracPomerViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool GetParamValue(const QString& name, Variant& value) override;
};
