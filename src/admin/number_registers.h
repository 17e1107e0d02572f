// "Číselné řady": the registers that number the records of a table, and below the series of the current one.
#pragma once
#include "admin/command_columns.h"
#include "admin/two_lists.h"
#include "forms/query_def.h"
#include "forms/stored_list.h"

class TfrmNumReg final : public TwoListsForm {
public:
    using TwoListsForm::TwoListsForm;
    ~TfrmNumReg() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;

private:
    void MakeRegisters();
    void MakeSeries();
    void FollowRegister(); // what the current one offers, and what its series are asked for

    List &registers_ = upper_, &series_ = lower_;
    std::unique_ptr<TfwDataSet> tables_; // to choose from
    DataSource srcTables_;
    CommandColumns commands_{"nrdID", qdListMode};
    StoredList decidingValues_;
};
