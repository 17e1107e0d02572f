// The month's inputs of one employment, of any wage code.
#pragma once
#include "forms/edited_grid.h"
#include "payroll/monthly/entry_defaults.h"
#include "payroll/registers/wage_code_inputs.h"

class MonthlyRows final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;

    void FitColumns(); // once the grid is registered
    void ShowEmployment(int kdaId); // 0: none
    void TakeDefaults() { defaults_ = DefaultsOfEmployment(employment_); } // the employment was changed
    void ApplyRowRules() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void InitNewRow(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    bool IsWorthless(const DataSet& row) const override;
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    void RowSaved() override { } // nothing in it depends on others
    bool CanAdd() const override { return employment_ != 0; }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    const WageCodeInputs& CodeOf(const Variant& mdkodId) const;
    const WageCodeInputs& CodeAt(int record) const { return CodeOf(ValueAt(record, "mda_mdkodId")); }

    int employment_ = 0;
    bool hasAgreedAmount_ = false;
    EntryDefaults defaults_;
    mutable std::map<int, WageCodeInputs> codes_; // asked for each cell that is painted
    std::unique_ptr<EditProperties> hoursWithZero_;
};
