// "Úplná výplatní páska": everybody's calculated months, and below them what the month in hand was made of.
#pragma once
#include "core/fw_data_set.h"
#include "payroll/screens/month_detail.h"

class TfwButton;

class TfrmUVP final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmUVP() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void UpdateActionStates() override;

private:
    void LayOut();
    void ChooseParameters();
    void Requery();
    void TellDetails();

    QString periods_; // keys joined by ","; empty: nothing was chosen yet
    QString people_; // employments, in the same way; empty: everybody, "0": nobody
    std::unique_ptr<TfwDataSet> months_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    TfwButton* btnVyberPar_ = nullptr;
    CustomEdit* memObdobi_ = nullptr;
};

class TfrmUVPDetail final : public TfrmUVPDetailBase {
public:
    using TfrmUVPDetailBase::TfrmUVPDetailBase;
    ~TfrmUVPDetail() override;

    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void OpenMesic() override;
    void UpdateActionStates() override;

protected:
    MonthKeys GetMonthKeys() const override;
    void MakeInputPages() override;

private:
    std::unique_ptr<TfwDataSet> inputs_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
};
