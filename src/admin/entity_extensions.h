// The fields that a company adds to its records: extensions, and below them the fields of the current one. Alone it shows those of all
// kinds of records, below the list of kinds those of the current kind.
#pragma once
#include "admin/two_lists.h"
#include "admin/typed_values.h"

class TfrmEntityExtMan final : public TwoListsForm {
public:
    using TwoListsForm::TwoListsForm;
    ~TfrmEntityExtMan() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;

private:
    void MakeExtensions();
    void MakeFields();
    void FollowChanges(); // in the tables that keep the values, too
    bool CanExtend() const; // there is a kind of records for a new extension
    void SetKind() const; // whose extensions are read
    void FollowMaster(Variant&);

    std::unique_ptr<TfwDataSet> entities_; // to choose from
    DataSource entitySource_;
    std::unique_ptr<TypedValueColumns> values_;
    QString before_; // what is being posted was called: a field, or the table of an extension
};
