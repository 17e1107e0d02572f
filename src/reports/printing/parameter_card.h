// What a report asks for, a line each, in the editor that suits it.
#pragma once
#include "controls/settings_list.h"
#include "reports/manager/report_offer.h"

class QWidget;
class TfwGrid;

class ParameterCard {
public:
    explicit ParameterCard(QWidget& parent);
    ~ParameterCard();
    void Show(ReportParameters parameters); // what was being typed is given up
    const ReportParameters& Parameters() const { return parameters_; }
    bool Post(); // false: what is being typed was refused
    TfwGrid& Grid() const { return *grid_; }

private:
    SettingRow MakeRow(const ReportParameter& parameter);
    std::unique_ptr<EditProperties> MakeEditor(const ReportParameter& parameter);
    void Set(const ReportParameter& parameter, const Variant& value);
    void OfferOptions(); // again: what one list offers depends on the other
    void PickCodes(int id);
    void Fill();

    ReportParameters parameters_;
    std::vector<std::unique_ptr<EditProperties>> editors_; // one for each
    TfwGrid* grid_;
    std::unique_ptr<SettingsList> lines_;
};
