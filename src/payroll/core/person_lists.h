// The lists of persons and employments, with those whom the user may see.
#pragma once
#include "forms/viewer.h"

class TfrmOsobaViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool GetParamValue(const QString& name, Variant& value) override;
};

class TfrmPracPomerViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool GetParamValue(const QString& name, Variant& value) override;
};
