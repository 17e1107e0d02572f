// "Výchozí hodnoty": what new records start with, in one form, for everybody or for one user.
#pragma once
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"

class QLabel;
class TfwButton;

class TfrmDefaultValues final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmDefaultValues() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void CallInitialization(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool canStay) override;
    bool HasUnsavedInput() const override { return isChanged_ || TfwMDIForm::HasUnsavedInput(); }

    // The rows of the list; "Uložit hodnoty" writes them all.
    void SaveRecord() override { PostRow(); }
    void CancelRecord() override;
    void RefreshForm() override;

private:
    void MakeHead(class QBoxLayout& rows);
    void MakeValues();
    bool HasChoice() const { return !user_.isEmpty() && !view_.isEmpty(); }
    void ReadLists();
    void Choose(); // what the pickers say
    void ShowValues();
    Variant ReadStored() const;
    void EditValue();
    bool PostRow();
    bool SaveValues();
    void ResetValues(bool ofAllForms);
    void CopyToUser();

    struct Picker {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwLookupComboBox* edit = nullptr;
        QString Key() const { return edit->EditValue().ToText(); }
    };
    Picker& MakePicker(Picker& picker, const char* name, const QString& sql, const char* key, const char* shown);

    Picker users_, views_;
    QLabel* isStandard_ = nullptr;
    TfwButton *resetAll_ = nullptr, *resetForm_ = nullptr, *copy_ = nullptr, *save_ = nullptr;
    MemTable values_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    QString user_, view_; // whose values are shown
    QString owner_; // the user, or nobody when his values are those of everybody
    Variant stored_; // the values as they were read
    bool isChanged_ = false;
};
