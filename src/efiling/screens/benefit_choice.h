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

// The user chooses benefits, and is told which were left out. Answers the first new record; 0: none.
int BuildFromChosenBenefits(const FilingType& type, int from, const std::function<BuiltFilings(const QStringList& benefits)>& build);
