// Standing monthly rates that a request brings, and those that its employment has now.
#pragma once
#include "payroll/screens/month_rates.h"

class TfrmPerEmtChMesSazby final : public TfrmMesSazbyBase {
public:
    using TfrmMesSazbyBase::TfrmMesSazbyBase;
    void UpdateActionStates() override;
    void DeleteRecord() override;

protected:
    Setup GetSetup() const override { return {"MesSazby", "pEtchMesSazby", "xID", ColumnsWithoutDates()}; }
    QString GetRatesSQL(const QString& ownerKey) const override;
    QString GetSQL() const override { return GetRatesSQL(GetOwnerKey()) + " ORDER BY x_mdkodID, xID"; }
    QString GetOwnerKey() const override { return KeyText(MasterValue("etchID")); }
    void InitNewRow(DataSet& rate) override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& rate) override;
    void RowSaved() override;
    QString WhyKept() const override;
    bool CanAdd() const override { return TfrmMesSazbyBase::CanAdd() && IsOpen(); }

private:
    bool IsOpen() const; // as the request is shown
    QString WhyClosed() const; // as it is stored; empty: it is open
};

class TfrmPerEmtChMesSazbyRO final : public TfrmMesSazbyRO {
public:
    using TfrmMesSazbyRO::TfrmMesSazbyRO;

protected:
    QString GetRatesSQL(const QString& ownerKey) const override;
    QString GetOwnerKey() const override { return KeyText(MasterValue("etch_kdaId")); }
    bool ShowOnlyOpenByDefault() const override { return false; }
    bool CanAdd() const override { return false; }
};
