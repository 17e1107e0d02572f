// One data set in one editable grid: the screen of simple lists. Packages only say which data:
//   forms.RegisterSingleGridForm("frmTypyDotaci", [](const QString&) { return std::make_unique<TfwDataSet>(...); });
#pragma once
#include "forms/default_values.h"
#include "forms/mdi_form.h"
#include "forms/translation.h"

class TfrmSingleGrid : public TfwMDIForm {
public:
    explicit TfrmSingleGrid(const FormCreation& creation);
    ~TfrmSingleGrid() override;

    // For descendants. The base runs what the data set did by itself.
    virtual void AfterInsertRecord(DataSet& row);
    virtual bool BeforePostRecord(DataSet& row); // false refuses
    virtual void AfterPostRecord(DataSet& row);
    virtual void FocusedRecordChanged(); // as a master it tells the details
    virtual void LookupEditing(TfwGridColumn& column, bool active); // its list is about to open, or was closed

    TranslatedTexts Translated = TranslatedTexts::All; // in its panel

    TfwDataSet& FormDataSet() const { return *dataSet_; }
    IfwDEO& Rows() const;
    TfwGrid& Grid() const { return *grid_; }
    TfwGridView& View() const { return *grid_->ActiveView(); }

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void CallInitialization(const TfwParams& params) override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void SaveRecord() override;
    void SaveDefValues() override;
    void EditLangText() override;
    void TranslatePanel() override;
    bool GetParamValue(const QString& name, Variant& value) override; // ":Filter": the keys of the selected rows
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

private:
    bool IsDetail() const { return IsInDetailContainer() && !detailField_.isEmpty(); }
    bool HasMasterRecord() const;
    Variant MasterKeyValue() const;
    void AfterMasterSeek(Variant&);
    void HookEvents();
    void NarrowToMaster();
    void SetUpLookup(TfwGridColumn& column);
    QString ExcludedDefaults() const;

    std::unique_ptr<TfwDataSet> dataSet_;
    DataSource source_;
    TfwGrid* grid_;
    // "kda_kdoId=kdoId": the field that holds the master's key, and where the master has it; its own key when that isn't said.
    QString detailField_, masterField_;
    TfwDefValuesStore defValues_;
    DataSet::After ownAfterInsert_, ownAfterPost_;
    DataSet::Before ownBeforePost_;
    QPointer<QWidget> restored_; // the frame of a window that is maximised again when this one goes
};
