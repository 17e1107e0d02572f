// "Kolektivní výdělky": piece work of professions whose members share what the group earns.
#pragma once
#include "forms/edit_list.h"
#include "payroll/monthly/entry_defaults.h"

class TfrmKolVyd final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    ~TfrmKolVyd() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    bool CheckPendingChanges(bool) override { return PostPending(); } // without a question
    void RefreshFromMaster() override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;
    void InitNewRow(DataSet& row) override;
    bool IsWorthless(const DataSet& row) const override;
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    void RowSaved() override { } // nothing in it depends on others
    bool CanAdd() const override { return profession_ != 0; }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    void ChooseProfession();

    std::unique_ptr<TfwDataSet> professions_;
    DataSource srcProfessions_;
    CustomEdit* cboMaster_ = nullptr;
    int profession_ = 0; // 0: none
    EntryDefaults defaults_;
};
