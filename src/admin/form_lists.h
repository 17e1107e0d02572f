// Below the record of a form: its lists, for which filters and rights are kept, and their stored filters.
#pragma once
#include "forms/single_grid.h"

class TfrmFormDst final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    static std::unique_ptr<TfwDataSet> BuildDataSet();
    bool InitForm(const TfwParams& params) override;
    void AfterInsertRecord(DataSet& list) override;
    void UpdateActionStates() override;
    bool DeleteCurrentRecord() override;

private:
    bool MayChange() const; // whoever may change the form
};

class TfrmFormFilters final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    bool InitForm(const TfwParams& params) override;
    bool BeforePostRecord(DataSet& filter) override;
};
