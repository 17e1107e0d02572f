// The list of stored forms.
#pragma once
#include "forms/viewer.h"

class TfrmFormsViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override; // "LocateID": shows the record of that form
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;

private:
    void Duplicate();
};
