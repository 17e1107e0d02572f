// What a person's annual tax is made of: the employer's own year with certificates of others, and the benefits of the children.
#pragma once
#include "payroll/screens/other_incomes.h"

class TfwButton;

class AnnualTaxList : public EditedGrid {
public:
    AnnualTaxList(TfwMDIForm& form, const payroll::AnnualTaxLimits& limits)
        : EditedGrid(form)
        , limits_(limits)
    {
    }
    void Show(int kdoId); // the person's rows
    std::function<void()> SettlementChanged;

protected:
    int Person() const { return kdoId_; }
    const payroll::AnnualTaxLimits& Limits() const { return limits_; }
    QString OfPerson(const char* year, const char* person) const; // the condition

private:
    const payroll::AnnualTaxLimits& limits_;
    int kdoId_ = 0;
};

class AnnualIncomes final : public AnnualTaxList {
public:
    using AnnualTaxList::AnnualTaxList;
    void Make(QWidget& parent);
    void FitToYear(); // after its columns were arranged
    bool IsOwnRow() const; // of this employer: nobody changes it
    const char* CountingText() const; // what the button does with the current row
    void Count();

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& row) override;
    bool AskBeforePost(DataSet& row) override;
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override;
    QString WhyKept() const override;
};

class AnnualChildren final : public AnnualTaxList {
public:
    using AnnualTaxList::AnnualTaxList;
    void Make(QWidget& parent);
    void Add(const QStringList& dependants); // kddId
    double Benefit() const; // of all
    QString OfferedSQL() const; // dependants who are not there yet

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& data) override;
    bool CheckBeforePost(DataSet& child) override;
};
