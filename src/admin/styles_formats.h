// The styles that colour rows and cells of lists, and the formats in which columns show their values.
#pragma once
#include "controls/label_edit.h"
#include "forms/single_grid.h"

class TfrmStyleRepository final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    bool BeforePostRecord(DataSet& row) override;

private:
    void PickColor(const QString& field);
    void OfferColors();
    std::vector<QColor> ownColors_; // in use or picked here; any can be picked again
};

class TfrmFormatRepository final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    bool InitForm(const TfwParams& params) override;

private:
    bool HasSettings(int record) const;
    void EditFormat();
    TfwLabelProperties noSettings_;
};
