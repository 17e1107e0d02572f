// The list of persons: those whom the user may see, their status, and how one is taken on and deleted.
#pragma once
#include "forms/viewer.h"

class TfrmOsobaViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override; // "LocateID" is a kdoId
    bool GetParamValue(const QString& name, Variant& value) override;
    void PrepareEditParams(TfwParams& params, bool forNew) override;
    bool HandleNotification(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    void NewRecord() override; // asks for the status first
    void DeleteRecord() override;

private:
    void ChangeStatus();
    void DeletePersonInHand();
    bool IsInFront() const { return &ActiveToolBar() == &ToolBar(); }
    Variant newStatus_;
};
