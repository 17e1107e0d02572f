// Piece work: orders with a rate and the units done, of one employment or of a group that shares its earnings.
#pragma once
#include "forms/edited_grid.h"
#include "payroll/monthly/entry_defaults.h"

enum class PieceWorkKind { OfEmployment = 1, OfGroup = 2 }; // mdvTyp

double PieceWorkTotal(const DataSet& row); // rounded as the payroll run does
void AddPieceWorkTotal(TfwDataSet& rows, const char* field); // a calculated field; its column is never typed into
bool IsNewWithoutPieceWork(const DataSet& row);
bool TakesPieceWorkOrders(); // code 1310 is booked by orders

class PieceWorkRows final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;

    void FitColumns(); // once the grid is registered
    void ShowEmployment(int kdaId); // 0: none
    void TakeDefaults() { defaults_ = DefaultsOfEmployment(employment_); } // the employment was changed

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;
    void InitNewRow(DataSet& row) override;
    bool IsWorthless(const DataSet& row) const override { return IsNewWithoutPieceWork(row); }
    void AfterPostHook(DataSet& row) override;
    void RowSaved() override { } // nothing in it depends on others
    bool CanAdd() const override { return employment_ != 0; }
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    int employment_ = 0;
    EntryDefaults defaults_;
};
