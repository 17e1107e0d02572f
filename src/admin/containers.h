// Windows that show several forms at once, the forms in each, and the context views that a form offers.
#pragma once
#include "forms/single_grid.h"

class TfrmContainers final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    ~TfrmContainers() override;
    bool InitForm(const TfwParams& params) override;
    bool BeforePostRecord(DataSet& row) override;

private:
    void SetUpColumns();
    void EditProperties();
    std::unique_ptr<TfwDataSet> objectGroups_;
};

class TfrmContainerRegister final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    bool InitForm(const TfwParams& params) override;
};

class TfrmContextViews final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    bool InitForm(const TfwParams& params) override;
};
