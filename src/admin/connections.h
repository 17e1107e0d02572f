// The outside databases in which stored SQL commands may run.
#pragma once
#include "forms/single_grid.h"

class TfrmConnMan final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    bool InitForm(const TfwParams& params) override;
    bool DeleteCurrentRecord() override;
};
