// "Export zaměstnanců": a month's employees are listed, and handed over to attendance terminals or to another program.
#pragma once
#include "core/fw_data_set.h"
#include "exports/employee_exports.h"
#include "forms/mdi_form.h"

class CustomEdit;
class TfwButton;
class TfwGrid;
class TfwPageControl;

class TfrmExportZamest final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmExportZamest() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;

private:
    struct List { // of one kind
        EmployeeExport kind;
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwGrid* grid;
    };
    void BuildBar();
    void AddList(EmployeeExport kind);
    List& Current() const;
    bool IsForTerminals() const { return Current().kind == EmployeeExport::Terminals; }
    bool IsTicked(const CustomEdit* box) const;
    void ChooseKind();
    void ForgetEmployees(); // they were listed by another choice
    EmployeeChoice ReadChoice() const;
    std::vector<int> ListedEmployments() const; // in the order shown, without those who aren't wanted
    void UpdateButtons();
    void Compile();
    void Export();

    std::vector<std::unique_ptr<List>> lists_;
    TfwPageControl* pages_ = nullptr;
    CustomEdit *cboTypExp_ = nullptr, *cboObdobi_ = nullptr, *clbKateg_ = nullptr, *ckbKcThp_ = nullptr, *ckbAgentZam_ = nullptr,
               *ckbKmenZam_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnExport_ = nullptr;
    QList<int> categories_; // numbers of the list's items
};
