// "HR Database": a customer's extract of one calculated month, for his owner abroad.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/mdi_form.h"

class CustomEdit;
class TfwButton;
class TfwGrid;

QString StaffReportSQL(int obdId); // a row for each employment that lasts in the month

class TfrmKalindoReportHR1 final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmKalindoReportHR1() override;
    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;

private:
    void MakeBar();
    void Load();

    std::unique_ptr<TfwDataSet> rows_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    CustomEdit *cboObdobi_ = nullptr, *ckbSql_ = nullptr;
    TfwButton* btnNacist_ = nullptr;
};
