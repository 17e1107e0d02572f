// A list that exists only in the database: _ViewerStructure says what it shows and which edit form changes its rows. Screens with
// actions of their own derive from it and register with RegisterViewerClass.
#pragma once
#include "controls/page_control.h"
#include "forms/edit_form.h"
#include "forms/viewer_level.h"
#include "forms/viewer_tree.h"
#include <QScopedValueRollback>
#include <QTimer>

class TfwGanttPanel;

class TfwViewer : public TfwMDIForm {
public:
    explicit TfwViewer(const FormCreation& creation);
    ~TfwViewer() override;

    // What kinds of viewers change
    virtual bool HandleNotification(const QString& /*name*/, const std::any& /*data*/) { return false; } // actions of its own; true: done
    virtual void PrepareEditParams(TfwParams&, bool /*forNew*/) { } // more for the edit form than vwsEditFields says
    virtual bool PrepareRootDataSet(IfwDEO&) { return true; } // once, before it opens; false ends the opening
    virtual bool AcceptTreeNode(TfwTreeListNode);
    virtual QWidget* GetGanttSidePanel() { return nullptr; } // beside the resources of a Gantt panel
    virtual QString GetGanttSidePanelCaption() const { return {}; }
    virtual void GanttDateRangeChanged(const QDateTime& /*from*/, const QDateTime& /*till*/) { } // while there is a side panel
    virtual bool ConfirmDelete(int below); // `below`: so many rows hang below them and go too
    virtual bool SaveEditSheet(); // false: failed or refused, the input stays
    virtual void OpenEditSheet(); // the edit form with the current row
    virtual void RowDoubleClicked() { SwitchPage(1); }

    TfwViewerLevel& RootLevel() const { return *root_; }
    TfwViewerLevel& CurrentLevel() const { return *current_; }
    TfwEditForm* GetEditForm() const { return current_ ? current_->EditForm.data() : nullptr; } // of the current level, once it was used
    bool IsTreeViewer() const { return root_ && root_->IsTree(); }
    bool IsEditLocked();
    void SetEditable(bool editable);
    bool HasPendingChanges() const;
    static void HideTechnicalColumns(TfwGridView& view);

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void CallInitialization(const TfwParams& params) override;
    void DoBeforeShow() override;
    void DoAfterShow() override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool HandlesEnterKey() const override;
    QWidget& FocusPanel() override { return ViewerFlag() ? GetEditForm()->FocusPanel() : Client(); }
    void ViewerHook() override;
    bool ViewerFlag() const override { return pages_ && pages_->GetActivePage() == editPage_; }
    bool CheckPendingChanges(bool canStay) override;
    bool HasUnsavedInput() const override { return HasPendingChanges() || TfwMDIForm::HasUnsavedInput(); }

    void SwitchPage(int page) override;
    void NewRecord() override { AddRecord(false); }
    void NewChildRecord() override { AddRecord(true); }
    void SaveRecord() override;
    void CancelRecord() override;
    void DeleteRecord() override;
    bool DeleteCurrentRecord() override;
    void TreeStateChanged() override;
    void ExpandAll() override;
    void CollapseAll() override;
    void RefreshForm() override;
    bool RefreshData(bool soft) override;
    void RefreshUnasked() override;
    bool LocateKey(const Variant& key) override;
    bool IsInserting() const override;
    bool IsEditing() const override;
    bool IsDataEmpty() const override { return !root_ || (ViewerFlag() ? root_->IsDataEmpty() : !root_->IsOnRow()); }
    int GetRecordCount() const override { return root_ ? root_->GetRecordCount() : 0; }
    bool FieldExists(const QString& name) const override { return root_ && root_->FieldExists(name); }
    Variant GetFieldValue(const QString& name) const override { return FieldExists(name) ? root_->GetFieldValue(name) : Variant(); }
    bool LocateField(const QString& name, const Variant& value) override { return root_ && root_->LocateField(name, value); }
    IfwDEO* GetDataEngine() const override { return root_ ? &root_->Data() : nullptr; }
    bool GetParamValue(const QString& name, Variant& value) override;

    void ApplyCalledFormState() override;
    std::unique_ptr<IfwAbstractData> CreateAbstractData(DataSet* dataSet, QString& keyField) override;
    void LoadStoredLayouts() override;
    QString GetStoreItem(int) const override { return GetStoreCondition(); }
    QString GetStoreCondition() const override { return root_ ? root_->Info().id : QString(); }
    void SaveLayout() override;
    void SaveLayoutTo() override;
    void LoadLayout() override;
    void DeleteLayout() override;
    void SaveDefValues() override;
    void EditLangText() override;
    bool HasMainGrid() const override { return mainControl_ && !IsTreeViewer() && !Gantt(); }
    bool ControlsGridEditing(const QWidget&) const override { return false; } // rows are edited on the edit page
    QString GetMainDataSetName() const override { return current_ ? current_->Data().objectName() : QString(); }

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    enum class Busy { No, Deleting, Expanding, Saving };

    bool IsInFront() const { return &ActiveToolBar() == &ToolBar(); } // no part of the edit form is
    bool IsMasterViewer() const;
    void BuildPages();
    bool BuildMainControl();
    QWidget* BuildGrid();
    QWidget* BuildTree();
    QWidget* BuildPivot();
    QWidget* BuildChart();
    QWidget* BuildGantt();
    void LoadGantt();
    TfwGanttPanel* Gantt() const; // nullptr: another kind
    std::vector<Variant> SelectedKeys() const;
    bool ForEachSelected(const std::function<bool()>& call);
    void GoToTop();
    void HookProgressBars(TfwGridView& view);
    void AttachRowEvents(TfwViewerLevel& level);
    void MakeFocusedRowVisible();
    void FocusOrderColumn();
    void FocusMainControl();
    void FetchNextRows();

    void RowChanged();
    bool HasCurrentRow() const;
    TfwEditForm* EnsureEditForm(); // nullptr: refused, the user was told
    bool LoadEditForm();
    void ApplyEditLock();
    TfwParams BuildEditParams(bool forNew);
    void KeepFocusHere();
    void ShowEditPage();
    void FocusFirstEditor();
    void ShowGridPage();
    void ShowRow(); // on the edit page; without one the list comes back
    void FollowMaster();
    void AddRecord(bool child);
    void CancelEditing();
    void ReloadFromTop();
    void ShowSavedRow(const Variant& key);
    Variant ShownRecord(); // on the record page; null while the list is in front
    void LeaveWhenGone(const Variant& shown);

    void PrepareDocumentsTest();
    void RestartDocumentsTest();
    void TestDocuments();
    Variant EntityItemValue() const;

    TfwPageControl* pages_ = nullptr;
    TfwTabSheet *gridPage_ = nullptr, *editPage_ = nullptr;
    QPointer<QWidget> mainControl_;
    std::unique_ptr<TfwViewerLevel> root_;
    TfwViewerLevel* current_ = nullptr; // whose view has the focus
    Busy busy_ = Busy::No;
    bool editable_ = true, isArranged_ = false, opensForm_ = false, fetchQueued_ = false;
    std::vector<TfwParams> toDelete_;
    std::map<double, std::unique_ptr<EditProperties>> fullBars_; // of progress above 100 %
    QTimer documentsTimer_;
    QString documentsSQL_;
};

// The viewer without code of its own.
class TfrmViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
};
