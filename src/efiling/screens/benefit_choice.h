// "Výběr dávky NP": the benefits that a document can still tell the office about, from a month on.
#pragma once
#include "core/fw_data_set.h"
#include "efiling/documents/benefit_choice.h"
#include "forms/select_grid.h"

class TfrmCSSZNemPriVpnVyber final : public TfrmShdSelectGrid {
public:
    TfrmCSSZNemPriVpnVyber(const FilingType& type, int from);
    ~TfrmCSSZNemPriVpnVyber() override;

private:
    void ApplyPeriod();
    const FilingType& type_;
    TfwDataSet periods_, benefits_;
    DataSource srcPeriods_;
    CustomEdit* cboObdobi_ = nullptr;
};

QStringList ChooseBenefits(const FilingType& type, int from); // vpnId; empty: none
int TellBuilt(const BuiltFilings& built); // what was left out; answers the first new record, 0 without one
