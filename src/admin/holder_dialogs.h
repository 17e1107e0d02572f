// The dialogs in which groups and users are added and changed. An empty key adds one; its key is there after OK.
#pragma once
#include "admin/password_fields.h"
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/modal_form.h"

class CustomEdit;

class TfrmGroupEdit : public TfwModalForm {
public:
    explicit TfrmGroupEdit(const QString& group);
    const QString& Key() const { return group_; }

private:
    void Save();
    QString group_;
};

class TfrmUserEdit : public TfwModalForm {
public:
    explicit TfrmUserEdit(const QString& user);
    const QString& Key() const { return account_.id; }
    void ActionNotify(const QString& name, const std::any& data) override;

private:
    CustomEdit& Find(const char* name) const;
    void ShowAccount();
    void UpdateButtons();
    void Save();

    UserAccount account_;
    TfwDataSet languages_, objectGroups_;
    DataSource languageSource_, groupSource_;
    std::unique_ptr<PasswordFields> passwords_;
    class TfwButton* ok_ = nullptr;
};
