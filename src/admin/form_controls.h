// The views of a form, and what the chosen one says of its controls: below the record of the form.
#pragma once
#include "admin/text_items.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "forms/viewer.h"

class QLabel;

class TfrmFormControls final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmFormControls() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;

    // Of the views while the focus is on their list, else of the controls.
    void NewRecord() override;
    void EditRecord() override;
    void SaveRecord() override;
    void DeleteRecord() override;
    void EditLangText() override;
    void RefreshForm() override;

private:
    bool IsOnViews() const;
    bool IsDefaultView() const { return !View().isEmpty() && View() == formID_; }
    QString View() const { return views_->EditValue().ToText(); }
    IfwDEO& Rows() const { return items_->GetDataSet(); }
    QString MasterFormID() const;
    QStringList SelectedRows() const;
    void FollowMaster(Variant&);
    void ReadViews(const QString& view); // and chooses that one, or the first
    void ShowView();
    void ReadRows();
    void EditView(const QString& view);
    void DeleteView();
    void PasteRows();
    void TellChanged() const;

    std::unique_ptr<TextItems> items_;
    DataSource source_, viewSource_;
    std::unique_ptr<TfwDataSet> viewList_;
    TfwLookupComboBox* views_ = nullptr;
    QLabel* isDefault_ = nullptr;
    TfwGrid* grid_ = nullptr;
    QString formID_, shownView_;
    bool isOpen_ = false;
    QStringList copied_; // frcID
};

// The controls of all forms in one list.
class TfrmFormControlsAllViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;

private:
    bool CanSwitchSelection() const;
};
