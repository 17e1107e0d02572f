// The screen in which users look at overviews; the parameter "ViewID" names the one to show. Whoever has the full right on it changes and
// deletes them too.
#pragma once
#include "admin/tools/overview_definition.h"
#include "controls/combo_edit.h"
#include "core/ds.h"
#include "forms/mdi_form.h"

class TfrmAcViewer final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void UpdateActionStates() override;
    void NewRecord() override { } // overviews are made as copies of others, in the list of forms
    void EditRecord() override;
    void DeleteRecord() override;
    bool DeleteCurrentRecord() override;
    void TreeStateChanged() override;
    bool GetParamValue(const QString& name, Variant& value) override;

    void LoadOverview(const QString& id, const TfwParams& answers = {}); // empty: none is shown
    void ReapplyView(); // its layout and captions as they are stored now

private:
    bool MayChange() const { return IsEditable() && !shown_.id.isEmpty(); }
    void ReadList();
    void ShowNothing();
    void Build(const QString& id);
    QWidget* BuildControl();
    QWidget* BuildGrid(const char* viewClass);
    QWidget* BuildTree();

    TfwImageComboBox* chooser_ = nullptr;
    Overview shown_; // without a key: none
    TfwParams answers_; // for the macros of its query
    std::unique_ptr<IfwDEO> rows_;
    DataSource source_{this}; // the description of an overview finds it there
};

void RegisterOverviewPackage();
