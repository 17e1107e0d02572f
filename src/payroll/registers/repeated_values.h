// Values of persons and employments stand in other records, too: in those for offices until they leave, and in the months' copies.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <functional>
#include <map>
#include <vector>

class DataSet;

// Before a row of kdOsoba or kdaPracPom is posted, in its transaction. What equals a value that is being changed gets the new one, also in
// the row itself; what differs, differs on purpose. A new surname is a marriage, which earlier months know nothing of, unless it corrects
// the former one.
void PassOnChanges(DataSet& row, bool isSurnameCorrected = false);
void PassOnAddress(DataSet& address); // a row of cisAdresy, also before it is deleted
void PassOnEntry(DataSet& row, const Variant& person); // the same for what else stands beside him, as a pension
void ChangeRegister(const Variant& person, const QStringList& columns, const std::function<void()>& change); // the same for SQL

// Records that the office has in another form: copies, to correct them, and those that it refused. They say what the register says now.
void RepeatValuesIn(const QString& table, const QStringList& records); // one at least

// Who makes records for offices works out what takes more than a value of the register, and says what they lack. In the transaction.
struct WorkedOutRecord {
    QString table, key; // its column
    int id = 0;
    std::map<QString, Variant> values{}; // by column
};
struct OfficeRecords {
    std::function<std::vector<WorkedOutRecord>(const Variant& person)> workOut; // those that haven't left
    std::function<void(const QString& table, const std::vector<int>& records)> check; // they have changed
};
void SetOfficeRecords(OfficeRecords records);
