// The list of registered tables. Its tick "Log" starts the log of a table's changes.
#pragma once
#include "forms/single_grid.h"

class TfrmTablesFields final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    static std::unique_ptr<TfwDataSet> BuildDataSet();
    bool InitForm(const TfwParams& params) override;
    bool GetParamValue(const QString& name, Variant& value) override; // ":tblID"
    void NewRecord() override; // chooses among the tables of the database
};
