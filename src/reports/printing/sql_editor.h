// Shows administrators the stored queries of a report, and copies them as a run would send them.
#pragma once
#include "controls/lookup_edit.h"
#include "controls/memo.h"
#include "forms/modal_form.h"
#include "reports/manager/stored_sets.h"

class IfwDEO;
class TfwButton;

class TfrmSQLEditor : public TfwModalForm {
public:
    using Fill = std::function<QString(const StoredQuery&)>; // with all that was chosen for the report
    TfrmSQLEditor(const QString& repID, Fill fill);
    ~TfrmSQLEditor() override;
    bool HandlesEnterKey() const override { return false; } // it begins a line

private:
    void ShowChosen();
    void Copy();
    Fill fill_;
    std::unique_ptr<IfwDEO> sets_;
    DataSource srcDatasets;
    TfwLookupComboBox* edDatasets;
    TfwMemo* edSQL;
    TfwButton* btnCopy;
};
