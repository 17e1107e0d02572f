// "Organizační struktura (schéma)": positions at cost centres as a chart, with their people on demand. Pairs are dragged in from the list
// beside it.
#pragma once
#include "controls/org_chart.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "personnel/position_chart.h"

class TfrmPerOrgStruct final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPerOrgStruct() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool GetParamValue(const QString& name, Variant& value) override;
    void NewRecord() override;
    void DeleteRecord() override;
    void RefreshForm() override;

    TfwOrgChart& Chart() const { return *chart_; }

private:
    void Read(const Variant& selected); // null: the first top node
    void ShowBranch(const Variant& node); // null: all
    void OfferChartActions();
    QString TextOf(const DataSet& node) const;
    bool MayDrop(QObject* source, const Variant& node, bool below) const;
    void Drop(QObject* source, const Variant& node, bool below);
    void PlaceDragged(QObject& list, const Variant& superior);
    Variant SuperiorFor(const Variant& node, bool below) const; // of the node that is dropped there

    std::unique_ptr<TfwDataSet> nodes_;
    DataSource source_;
    QPointer<TfwOrgChart> chart_;
    ChartPeople people_;
    Variant branch_;
    bool showsPeople_ = false;
    QPointer<TfwAdvancedForm> pairs_; // the list that this screen has opened
    bool filled_ = false; // the work area, before both stood side by side
};

void RegisterPairsList(); // "frmWorkPlaceList"
