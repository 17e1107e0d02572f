// Standing monthly rates: what an employment is paid every month without further input, each with its wage code and dates.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "payroll/registers/rate_types.h"

class TfwGridBand;
class TfwGridColumn;

class TfrmMesSazbyBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmMesSazbyBase() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;

protected:
    virtual QString GetRatesSQL(const QString& ownerKey) const = 0; // without an order
    virtual bool CheckRateRow(DataSet& rate); // before a post; false: refused
    virtual void RegisterRatesGrid(); // the master has another record

    IfwDEO& Rates() const { return rates_->GetDataSet(); }
    TfwGridView& View() const;
    QString OwnerKey(const char* masterField) const; // "0" without a master's record
    void ShowRates(const QString& sql);
    void ApplyColumnRules(); // captions and columns that can be edited, by the wage code of the current row

private:
    void BuildRatesGrid();
    void FollowMasterRecord(Variant&) { RegisterRatesGrid(); }
    RateType TypeOf(int record) const;
    const TfwStyle* StyleOfCell(int record, const TfwGridColumn* column) const;

    std::unique_ptr<TfwDataSet> codes_, rates_;
    DataSource srcCodes_, srcMesSazby_;
    TfwGrid* grdMesSazby_ = nullptr;
};

// With a switch between all rates and those that haven't ended.
class TfrmMesSazbyRO : public TfrmMesSazbyBase {
public:
    using TfrmMesSazbyBase::TfrmMesSazbyBase;
    bool InitForm(const TfwParams& params) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void TreeStateChanged() override;

protected:
    virtual QString GetFilteredSQL(const QString& ownerKey) const;
    virtual bool IsReadOnly() const { return true; }
    virtual QString GetOwnerKey() const = 0;
    void RegisterRatesGrid() override;
    bool onlyNotEnded_ = true;

private:
    void ToggleNotEnded();
    void ShowValidityCaption();
};

// Of one employment, below it.
class TfrmPracPomerMesSazby final : public TfrmMesSazbyRO {
public:
    using TfrmMesSazbyRO::TfrmMesSazbyRO;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;

protected:
    QString GetRatesSQL(const QString& ownerKey) const override;
    bool IsReadOnly() const override { return false; }
    QString GetOwnerKey() const override { return OwnerKey("kdaId"); }
};
