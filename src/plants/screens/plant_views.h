// Screens of the headquarters that show for all plants what others show for one company.
#pragma once
#include "exports/screens/payment_orders.h"
#include "payroll/monthly/pay_items.h"
#include "payroll/screens/organisation.h"

// Its one difference from the base is the answer that it is central; all behaviour comes from
// TfrmOrganizBase.
class TfrmOrganizPZ final : public TfrmOrganizBase {
public:
    using TfrmOrganizBase::TfrmOrganizBase;

protected:
    bool IsCentral() const override { return true; }
};

// Adds only the mode letter to its base. ShowTakenOver looks for this very type to refresh open
// windows after an import.
class TfrmPrikazyPZ final : public TfrmPrikazyBase {
public:
    using TfrmPrikazyBase::TfrmPrikazyBase;
    char GetOrderMode() const override { return 'P'; }
};

// Overrides just the steps that supply data and columns; the base decides when they are called.
class TfrmPZVpaVyber final : public TfrmVpaVyberBase {
public:
    using TfrmVpaVyberBase::TfrmVpaVyberBase;

protected:
    bool HasMonths() const override;
    std::span<const GridColumn> GetColumns() const override;
    std::vector<const char*> GetSummedColumns() const override;
    void OfferMonthsAndCodes(TfrmVpaVyberPar& dialog) const override;
    QString GetItemsSQL(const PayItemChoice& choice) const override;
    QString GetEmploymentsSQL(const PayItemChoice& choice) const override;
    void FitColumns(const QString& codes) override;
};
