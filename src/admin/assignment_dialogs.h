// The dialogs in which the memberships and grants of one user, group or right are changed together. What is taken back stays as an
// invalid row. Execute() is true after OK.
#pragma once
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "controls/check_box.h"
#include "forms/modal_form.h"

class TfwVirtualDBTree;

class AssignmentDialog : public TfwModalForm {
protected:
    struct Filter {
        const char *field, *czech, *english;
    };
    struct Contents {
        const char* form;
        QString title;
        QString sql; // ID, the columns, Checked, and MayChange: false for rows that are only shown
        AdminColumns columns;
        std::vector<Filter> filters;
        bool isGranted = false; // Checked is how far a right goes, see ShowAsAccess; else a tick
        QString checkedCaption = InLanguage("Člen", "Member"), okCaption = "&OK", cancelCaption = InLanguage("&Storno", "&Cancel");
        std::function<void(const QString& row, const Variant& checked)> write;
    };
    explicit AssignmentDialog(Contents contents);
    ~AssignmentDialog() override;

    TfwTabSheet* AddPage(const QString& caption); // beside that of the list
    virtual bool FiltersRows() const { return true; }
    void ApplyFilter();

    MemTable table_;
    DataSource source_;
    TfwPageControl* pages_;
    TfwTabSheet* listPage_;

private:
    QWidget* MakeFilters();
    const Variant& Cell(int record, const char* field) const;
    CellUse UseOf(const TfwGridColumn& column, int record) const;
    bool Passes(const DataSet& row) const;
    bool HandOver();
    void Save();

    Contents contents_;
    QWidget* filterPanel_;
    TfwGrid* grid_;
    std::vector<std::pair<QString, CustomEdit*>> filters_; // by field
    TfwCheckBox* onlyChecked_ = nullptr;
    QHash<QString, Variant> before_; // Checked by row
};

class TfrmRightUserGroupsChange final : public AssignmentDialog {
public:
    explicit TfrmRightUserGroupsChange(const QString& user);
};

class TfrmRightGroupUsersChange final : public AssignmentDialog {
public:
    explicit TfrmRightGroupUsersChange(const QString& group);
};

class TfrmRightObjectGroupsChange final : public AssignmentDialog {
public:
    explicit TfrmRightObjectGroupsChange(const QString& right);
};

class TfrmRightGroupObjectsChange final : public AssignmentDialog {
public:
    explicit TfrmRightGroupObjectsChange(const QString& group);

private:
    bool FiltersRows() const override { return pages_->GetActivePage() == listPage_; }
    TfwVirtualDBTree* tree_;
};
