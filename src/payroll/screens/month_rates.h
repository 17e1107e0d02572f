// Standing monthly rates: what an employment is paid every month without further input, each with its wage code and dates.
#pragma once
#include "forms/edit_list.h"

// "Stálá mzda konta pracovní doby": shown where there are such accounts, for the rates that they are paid by.
void OfferFixedWage(IfwToolBar& toolbar, int wageCode);

class TfrmMesSazbyBase : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;

protected:
    virtual QString GetRatesSQL(const QString& ownerKey) const = 0; // without an order
    virtual QString GetFilteredSQL(const QString& ownerKey) const { return GetRatesSQL(ownerKey) + ValidityCondition(); }
    virtual QString GetOwnerKey() const = 0; // "0" without a master's record

    Setup GetSetup() const override;
    static std::span<const EditColumn> ColumnsWithoutDates(); // for rates that don't hold yet
    QString GetSQL() const override { return GetFilteredSQL(GetOwnerKey()) + " ORDER BY x_mdkodID, kdmDatZac, xID"; }
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void ApplyRowRules() override; // captions by the wage code of the current row
    bool CheckBeforePost(DataSet& rate) override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
};

class TfrmMesSazbyRO : public TfrmMesSazbyBase {
public:
    using TfrmMesSazbyBase::TfrmMesSazbyBase;
    bool InitForm(const TfwParams& params) override;
    void TreeStateChanged() override;

protected:
    virtual bool IsReadOnly() const { return true; }
};

// Of one employment, below it.
class TfrmPracPomerMesSazby final : public TfrmMesSazbyRO {
public:
    using TfrmMesSazbyRO::TfrmMesSazbyRO;
    void UpdateActionStates() override;
    bool DeleteCurrentRecord() override;

protected:
    QString GetRatesSQL(const QString& ownerKey) const override;
    bool IsReadOnly() const override { return false; }
    QString GetOwnerKey() const override { return KeyText(MasterValue("kdaId")); }
    void InitNewRow(DataSet& rate) override { rate.SetValue("kdm_kdaId", MasterValue("kdaId")); }
    bool CheckBeforePost(DataSet& rate) override;
};
