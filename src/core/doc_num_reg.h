// Number registers: series of document numbers, each with a prefix, a length and a first number.
#pragma once
#include "core/ds.h"
#include <map>

// How the numbers of one register are made.
struct TfwDNRItem {
    QString registerID;
    QString tableName;
    QString keyField; // the table's column that names the register
    QString numberField;
    QString prefix; // its macros are replaced for each number
    int length = 0; // of a number with its prefix
    qint64 minValue = 0;
    bool readOnly = false;
    QString validField; // only valid rows count; empty when the table has no such column
};

// The number registers of the default connection.
class IfwDocNumReg {
public:
    DataSet& GetRegisters(); // the open registers with their names, as filtered last

    // The next number, "UNK" for an unknown register. Call it in the transaction that posts the row: until that ends nobody else
    // gets a number of this register. Throws.
    QString NextNumber(const QString& registerID);
    const TfwDNRItem* GetItem(const QString& registerID); // nullptr when it is unknown or not complete
    bool IsReadOnly(const QString& registerID);
    QString GetExtInfo(const QString& registerID);

    // Registers may be split by a value of the numbered row. `extInfo`: "NULL" asks for registers without it, empty for all.
    Variant DefaultByValue(const QString& table, const Variant& value, const QString& extInfo = {});
    Variant DefaultByDataSet(const QString& table, const DataSet& row, const QString& extInfo = {});
    void FilterByValue(const QString& table, const Variant& value, const QString& extInfo = {});
    void FilterByDataSet(const QString& table, const DataSet& row, const QString& extInfo = {});
    void ResetFilter();
    void ClearCache() { items_.clear(); }

private:
    // Gives the value that decides between the registers, once its column is known.
    using DecidingValue = std::function<Variant(const QString& column)>;
    QString FilteredSQL(const QString& table, const DecidingValue& value, const QString& extInfo) const;
    Variant Default(const QString& sql) const;
    void Show(const QString& sql);

    std::unique_ptr<IfwDEO> registers_;
    std::map<QString, TfwDNRItem> items_; // by register
};
