// The list of employments: those whom the user may see, and how one is deleted.
#pragma once
#include "forms/viewer.h"

class TfrmPracPomerViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    bool GetParamValue(const QString& name, Variant& value) override;
    bool LocateKey(const Variant& key) override; // also by kdaId
    void PrepareEditParams(TfwParams& params, bool forNew) override;
    bool HandleNotification(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    void DeleteRecord() override;

private:
    void ReloadReliefs(Variant&); // of somebody's taxes: a detail changed them
    bool forbidsNew_ = false;
};

// The authority's numbers are imported in a window that comes with the filings; lists of employments offer it.
constexpr char kImportIdentifiers[] = "acImportID4JMHZ", kIdentifierImport[] = "frmJMHZImportID";
void OfferIdentifierImport(IfwToolBar& toolBar, bool isEnabled);
