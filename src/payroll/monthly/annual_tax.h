// "Daň z příjmů fyzických osob": everybody's income tax of a closed year, and who gets a refund.
#pragma once
#include "forms/edit_list.h"
#include "payroll/monthly/annual_tax_sheet.h"

class TfrmRokVyrDan final : public TfrmEditList {
public:
    explicit TfrmRokVyrDan(const FormCreation& creation);
    ~TfrmRokVyrDan() override;
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void RefreshFromMaster() override;
    void RefreshForm() override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool canStay) override;
    void NewRecord() override;
    void DeleteRecord() override;
    void SwitchPage(int page) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& data) override;
    std::vector<Node> MakeRecordPage() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    bool AskBeforePost(DataSet& row) override;
    bool CheckBeforePost(DataSet& row) override;
    void ApplyRowRules() override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    int GetOwnerKind() const override { return limits_.TaxesInsurance(); }
    void FitColumns(int ownerKind) override;

private:
    void MakeChoice();
    void MakeSheet();
    QWidget* MakeDetails();
    void ChooseYear();
    int CurrentPerson() const;
    void ShowDetails(bool again = false);
    void RowsRead(); // again
    void SettlementChanged(); // it was written past the screen's own rows
    bool MayAssemble(bool exist) const;
    void Assemble(const payroll::AnnualTaxPersons& persons);
    void AssembleAll();
    void AssembleCurrent();
    void MarkAll();
    void AssembleChildren();
    void TakeChildBenefit();
    QString WhatBenefitLacks() const; // empty: the settlement has what the children are entitled to
    void ShowWhatBenefitLacks();
    bool IsBenefitWanted() const; // asks, if it hasn't
    QStringList Choose(const QString& sql, const char* keyField, const char* numberField, const char* numberCaption);
    bool IsList() const { return GetMainGrid() == GetGrid(); }

    payroll::AnnualTaxLimits limits_; // of the year shown
    QStringList years_;
    AnnualIncomes incomes_;
    AnnualChildren children_;
    CustomEdit* cboRok_ = nullptr;
    QWidget *btnVyrovnatVsem_ = nullptr, *btnSestavitVsem_ = nullptr;
    class TfwButton* btnOpravy_ = nullptr;
    AnnualTaxSheet* sheet_ = nullptr;
    QWidget* details_ = nullptr;
    int shownPerson_ = 0;
    bool hasUnsettled_ = false;
};
