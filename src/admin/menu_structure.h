// "Nabídky a panely": which action stands where in menus and toolbars.
#pragma once
#include "controls/tree_list.h"
#include "forms/mdi_form.h"

class TfrmActionStruct final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void UpdateActionStates() override;
    void NewRecord() override { Add(tree_->FocusedNode().Parent()); }
    void NewChildRecord() override { Add(tree_->FocusedNode()); }
    void DeleteRecord() override;
    void RefreshForm() override { Reload(KeyOf(tree_->FocusedNode())); }
    bool ControlsGridEditing(const QWidget&) const override { return false; } // nothing is typed here

private:
    enum class Step { Up, Down, Out, Into }; // of the focused node, by keys

    QString KeyOf(TfwTreeListNode node) const { return node.Value(*key_).ToText(); }
    bool IsSubmenu(TfwTreeListNode node) const;
    void Reload(const QString& focused);
    void Add(TfwTreeListNode parent);
    void SetUpDragging();
    void SetUpSteps();
    std::function<void()> FindStep(Step step) const; // what takes it there; none: there is no way
    void Change(const std::function<void()>& write, const QString& focused);

    TfwTreeList* tree_ = nullptr;
    TfwGridColumn *action_ = nullptr, *name_ = nullptr, *key_ = nullptr, *type_ = nullptr;
    int structure_ = 1; // acsGroup
    TfwTreeListNode dragged_;
};
