// The records of a selection report, to pick several of them.
#pragma once
#include "forms/single_grid.h"
#include "reports/manager/report_tree.h"

class TfrmRepManagerSelect final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    static TfrmRepManagerSelect* Open(const OfferedReport& report, const QString& sql); // nullptr: refused, the user was told
    std::vector<int> PickedRows() const; // the current one when none is selected

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
};
