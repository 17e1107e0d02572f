// The page "Datové množiny sestav": all of them, and below each one the reports that print it.
#pragma once
#include "reports/designer/data_set_rows.h"

class DataSetsPage final : public CataloguePage {
public:
    DataSetsPage(TfwMDIForm& form, CatalogueLists& lists);
    ~DataSetsPage() override;
    QWidget* Grid() const override { return grid_; }
    std::vector<LevelRows*> Levels() override { return {&reports_, &dataSets_}; }
    void Enter() override;
    void UpdateActions() override;
    bool Run(const QString& action) override;
    void NewRecord() override;
    void DeleteRecord() override;
    void ArrangeColumns() { dataSets_.ShowCommandButtons(); } // once stored layouts have been laid over them

private:
    void MakeReports();
    bool ShowReports();
    void Reload(const Variant& dstID);
    void Copy();

    TfwGrid* grid_;
    DataSetRows dataSets_{DataSetRows::Of::All};
    LevelRows reports_;
};
