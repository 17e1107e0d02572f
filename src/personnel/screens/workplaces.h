// "Struktura pracovišť": workplaces in a list, and with their people as a tree and as a chart.
#pragma once
#include "forms/edited_grid.h"
#include "forms/mdi_form.h"

class TfwDBTreeList;
class TfwOrgChart;
class TfwPageControl;

class WorkplaceList final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void InitNewRow(DataSet& workplace) override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& workplace) override;
    void RowSaved() override;
    QString WhyKept() const override;
};

class TfrmPerPracStru final : public TfwMDIForm {
public:
    explicit TfrmPerPracStru(const FormCreation& creation)
        : TfwMDIForm(creation)
        , list_(*this)
    {
    }
    ~TfrmPerPracStru() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void RefreshForm() override;
    void DeleteRecord() override;

private:
    bool IsList() const;
    void ShowPage();

    WorkplaceList list_;
    std::unique_ptr<TfwDataSet> tree_, chart_; // each is read when its page is first shown
    DataSource srcTree_, srcChart_;
    TfwPageControl* pages_ = nullptr;
    QPointer<TfwDBTreeList> dtrTree_;
    QPointer<TfwOrgChart> chaChart_;
};
