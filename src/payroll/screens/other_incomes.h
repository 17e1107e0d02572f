// What a person earned with other employers: the annual settlement of his tax adds it up.
#pragma once
#include "payroll/calc/annual_tax.h"
#include "payroll/screens/owned_list.h"

void OnDatabase(const std::function<void(Database&)>& work); // of the program's connection

// A row of a data set as the calculation knows it.
template <typename Row> Row RowOf(const DataSet& data)
{
    Row row;
    for (const payroll::Column<Row>& column : payroll::RowInfo<Row>::columns) payroll::AssignColumn(row, column, data.Value(column.name));
    return row;
}

// Asks when the same certificate seems to be there already: its employer may be spelt otherwise.
bool IsIncomeWanted(const DataSet& income);
// An income entered is about to change, or to be deleted: a settlement that counts it follows. Throws what is wrong with its amounts.
void FollowChangedIncome(DataSet& income);
void FollowDeletedIncome(const DataSet& income);

class TfrmOsobaPodklRVD final : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& income) override;
    bool AskBeforePost(DataSet& income) override;
    bool CheckBeforePost(DataSet& income) override;
};
