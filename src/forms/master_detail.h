// A list on top, and below it screens with what belongs to its current record: a person's addresses, deductions, employments.
// docs/forms.md tells in which order master and details hear of each other.
#pragma once
#include "controls/lists.h"
#include "controls/lookup_edit.h"
#include "controls/page_control.h"
#include "forms/form_container.h"

class TfrmMasterDetailContainer final : public TfwFormContainer {
public:
    TfrmMasterDetailContainer(const ContainerInfo& info, TfwFormCreationInfo context);

    void SetActiveForm(TfwMDIForm* form) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void ContainerActivated(bool active) override;
    TfwMDIForm* GetMasterForm() const override { return master_ ? master_->form : nullptr; }
    void UpdateInnerToolbars() override;
    bool SettleDetails(bool canStay) override;

    bool GetDetailEnabled() const override { return details_->isEnabled(); }
    void SetDetailEnabled(bool enabled) override { details_->setEnabled(enabled); }
    bool GetDetailVisible() const override { return !details_->isHidden(); }
    void SetDetailVisible(bool visible) override;
    void RefreshActiveDetail() override; // after the present event, however often it is called until then
    void FireCallbacks(const QString& name) override;
    QString GetActiveDetailName() const override;
    void SetInnerFormEnabled(const QString& formName, bool enabled) override;
    void ShowInnerForm(const QString& formName, bool takesFocus = true) override;
    bool IsMasterForm(const TfwMDIForm& form) const override;
    bool MasterFieldExists(const QString& name) const override;
    Variant GetMasterFieldValue(const QString& name) const override;
    bool IsMasterInserting() const override { return GetMasterForm() && GetMasterForm()->IsInserting(); }
    bool IsMasterEmpty() const override { return !GetMasterForm() || GetMasterForm()->IsDataEmpty(); }
    bool RefreshMaster(bool soft) override;
    int GetMasterHeight() const override;
    void SetMasterHeight(int height) override; // -1: the usual one

protected:
    bool PrepareInnerForms() override;
    bool InitializeInnerForms(bool repeated) override;
    void ShowContainer() override;
    void DoClose() override;
    void GoToOtherPart() override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    void BuildMasterViews();
    bool SelectMasterView(TfwIFInfo& view, bool initialise);
    void ChooseMasterView();
    bool HasViewerMaster() const; // its details are there only while it shows a record

    void HoldMasterForDetails();
    void BuildDetailPages();
    bool OpenDetail(TfwIFInfo& detail);
    bool DetailPageChanging(TfwTabSheet& next);
    TfwMDIForm* ShownDetail() const;
    void ReloadDetail();
    void FollowMasterState();
    void FollowMasterPages();
    void ApplyMasterHeight();

    // Notices of a viewer that is the master
    void EditSheetOpening(Variant&);
    void EditSheetOpened(Variant&);
    void SeekSheetOpened(Variant&);

    QWidget* top_;
    TfwLookupComboBox* views_;
    MemTable viewList_;
    DataSource viewSource_;
    TfwSplitter* splitter_;
    TfwPageControl *masters_, *details_;
    TfwIFInfo *master_ = nullptr, *detail_ = nullptr;
    int masterHeight_ = -1, usualMasterHeight_ = -1; // as the user left it; as the master asks, at most
    bool detailsBuilt_ = false, detailOpen_ = false, reloadQueued_ = false;
    bool switching_ = false; // by code: nobody is asked
    bool focusStays_ = false; // the master chooses among the details, and goes on
};
