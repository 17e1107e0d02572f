// Dated facts about a person: what was lent to him, injuries, obligations, memberships. Each is of a type, and a type says which lists its
// values come from.
#pragma once
#include "forms/edit_list.h"

// The types, kept by users.
class TfrmPerInfo final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& type) override;
    QString WhyKept() const override;
    bool ShowOnlyOpenByDefault() const override { return false; }
};

// A person's facts of one category. One class for all its pages: the form's name tells which.
class TfrmPerInfoBase final : public TfrmEditList {
public:
    explicit TfrmPerInfoBase(const FormCreation& creation);
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    bool GetParamValue(const QString& name, Variant& value) override;
    bool PrepareCalledForm(FormCall& call) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    std::vector<Node> MakeRecordPage() override;
    void InitNewRow(DataSet& fact) override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    void ApplyRowRules() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& fact) override;
    QString WhyKept() const override;
    bool CanAdd() const override;
    bool ShowOnlyOpenByDefault() const override { return false; }

private:
    Variant OfType(int record, const char* field) const; // of the type of that record's fact
    const int category_;
};
