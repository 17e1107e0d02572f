// The edit pages of the lists of users and of groups: the record, and below it who belongs to it and what it may do.
#pragma once
#include "admin/admin_lists.h"
#include "admin/password_fields.h"
#include "forms/record_form.h"

class HolderEdit : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    bool LoadRecord(const TfwParams& params) override;
    void CloseRecord() override;
    bool NewRecord(const TfwParams& params) override;
    bool DeleteRecord(const TfwParams& params) override;

protected:
    std::unique_ptr<TfwDataSet> MakeData(const char* fields, const char* condition) const;
    DataSource* FindSource(const QString& name) override;
    QStringList SharedFields() const override { return {"usg_otgID", "usg_lngID"}; }
    AdminDetails* details_ = nullptr;

private:
    struct Choice {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
    };
    std::map<QString, Choice> choices_;
};

class TfrmRightUserEdit final : public HolderEdit {
public:
    using HolderEdit::HolderEdit;
    bool InitEditForm() override;
    bool LoadRecord(const TfwParams& params) override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    void SetReadOnly(bool readOnly) override;

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    QWidget* MakeDetails() override;
    void FillNewRecord(const TfwParams& params) override;

private:
    void ShowState();
    std::unique_ptr<PasswordFields> passwords_;
};

class TfrmRightGroupEdit final : public HolderEdit {
public:
    using HolderEdit::HolderEdit;

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    QWidget* MakeDetails() override;
};
