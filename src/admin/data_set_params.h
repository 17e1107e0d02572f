// The parameters for which stored queries and reports ask.
#pragma once
#include "admin/typed_values.h"
#include "forms/single_grid.h"

class TfrmDataSetParams final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    ~TfrmDataSetParams() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void NewRecord() override; // asks for its type first
    void AfterInsertRecord(DataSet& row) override;

private:
    std::unique_ptr<TypedValueColumns> values_;
    int newType_ = 0; // index among the types, as chosen last
};
