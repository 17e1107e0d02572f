// "Nezdaněné benefity": benefits of all persons. A new one is entered for many at once.
#pragma once
#include "payroll/registers/benefits.h"
#include "payroll/screens/benefits.h"
#include "payroll/screens/mass_update.h"
#include "payroll/screens/select_people.h"

class CustomEdit;

// "Hromadný výběr": a benefit, and who gets it.
class TfrmBenefityVyberOsob final : public TfrmHromVybOsob {
public:
    explicit TfrmBenefityVyberOsob(const NewBenefit& proposed);
    ~TfrmBenefityVyberOsob() override;
    NewBenefit Chosen() const;

protected:
    void showEvent(QShowEvent* event) override;

private:
    void EnableOk();

    TfwDataSet codes_;
    DataSource srcCodes_;
    CustomEdit *cboVyberKod_ = nullptr, *cboVyberObd_ = nullptr, *edPocet_ = nullptr, *edSazba_ = nullptr, *edCastka_ = nullptr;
};

class TfrmBenefity final : public TfrmContainerBenefityBase {
public:
    using TfrmContainerBenefityBase::TfrmContainerBenefityBase;
    bool InitForm(const TfwParams& params) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void NewRecord() override;
    void DeleteRecord() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override { return BenefitsSQL(); }

private:
    int lastCode_ = 0, lastPeriod_ = 0; // proposed for the next one
    MassUpdateEntry massUpdate_{{"rdnbPocet", "rdnbSazba", "rdnbPen", "rdnbPopis"}};
};
