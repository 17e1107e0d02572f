// "Přiřazení sestav uživatelům": reports with their users beside users with their reports.
#pragma once
#include "admin/tools/report_assignment.h"
#include "controls/tree_list.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "forms/modal_form.h"

class CustomEdit;
class TfwCheckListBox;

class TfrmSestVyber final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmSestVyber() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool RefreshData(bool soft) override;
    void NewRecord() override; // assigns to the focused report or user
    void DeleteRecord() override; // the selected assignments

private:
    struct List {
        std::unique_ptr<TfwDataSet> rows;
        DataSource source;
        TfwDBTreeList* tree = nullptr;
        Variant Value(TfwTreeListNode node, const char* field) const;
        TfwTreeListNode FocusedTop() const; // the report or user
        std::vector<TfwTreeListNode> SelectedAssignments() const;
    };
    void MakeList(AssignedBy by, const char* name, QWidget& parent);
    void ListEntered(AssignedBy by);
    const List& Active() const { return lists_[int(active_)]; }
    void ReadLists(AssignedBy focused, const QString& key); // and goes to its row, else to the first one
    void CopyReports();

    List lists_[2]; // by AssignedBy
    AssignedBy active_ = AssignedBy::Report;
};

// "Kopie práv k sestavám": whose reports others get.
class TfrmSestVyberKopiePar final : public TfwModalForm {
public:
    explicit TfrmSestVyberKopiePar(const QString& from); // the user proposed

    QString From; // after OK, as the others
    std::vector<std::pair<QString, QString>> To; // keys and names
    bool Replaces = true;

    void accept() override;

private:
    CustomEdit& Editor(const char* name) const;
    void ShowTargets(); // all but the one copied from
    void EnableOk();

    std::vector<std::pair<QString, QString>> users_, shown_; // who may get reports, and who of them is listed
    TfwCheckListBox* targets_;
    QWidget* ok_ = nullptr;
};
