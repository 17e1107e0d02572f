// Number registers: series of document numbers, each with a prefix, a length and a first number.
#pragma once
#include "base/variant.h"

class DataSet;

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

class IfwDocNumReg {
public:
    virtual ~IfwDocNumReg() = default;
    virtual DataSet& GetRegisters() = 0; // the open registers with their names, as filtered last

    // The next number, "UNK" for an unknown register. Call it in the transaction that posts the row: until that ends nobody else
    // gets a number of this register. Throws.
    virtual QString NextNumber(const QString& registerID) = 0;
    virtual const TfwDNRItem* GetItem(const QString& registerID) = 0; // nullptr when it is unknown or not complete
    virtual bool IsReadOnly(const QString& registerID) = 0;
    virtual QString GetExtInfo(const QString& registerID) = 0;

    // Registers may be split by a value of the numbered row. `extInfo`: "NULL" asks for registers without it, empty for all.
    virtual Variant DefaultByValue(const QString& table, const Variant& value, const QString& extInfo = {}) = 0;
    virtual Variant DefaultByDataSet(const QString& table, const DataSet& row, const QString& extInfo = {}) = 0;
    virtual void FilterByValue(const QString& table, const Variant& value, const QString& extInfo = {}) = 0;
    virtual void FilterByDataSet(const QString& table, const DataSet& row, const QString& extInfo = {}) = 0;
    virtual void ResetFilter() = 0;
    virtual void ClearCache() = 0;
};
