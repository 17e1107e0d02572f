// Document numbers: series, each with a prefix, a length and a first number. A register binds those of a table to the column that they
// number.
#pragma once
#include "core/ds.h"
#include <map>

// How the numbers of one series are made.
struct TfwDNRItem {
    QString seriesID;
    QString tableName;
    QString keyField; // the table's column that names the series
    QString numberField;
    QString prefix; // its macros are replaced for each number
    int length = 0; // of a number with its prefix
    qint64 minValue = 0;
    bool readOnly = false;
    QString validField; // only valid rows count; empty when the table has no such column
};

// The number series of the default connection.
class IfwDocNumReg {
public:
    DataSet& GetSeries(); // the open series with their names, as filtered last

    // The next number, "UNK" for an unknown series. Call it in the transaction that posts the row: until that ends nobody else
    // gets a number of this series. Throws.
    QString NextNumber(const QString& seriesID);
    const TfwDNRItem* GetItem(const QString& seriesID); // nullptr when it is unknown or not complete
    bool IsReadOnly(const QString& seriesID);
    QString GetExtInfo(const QString& seriesID);

    // A register may be split by a value of the numbered row. `extInfo`: "NULL" asks for series without it, empty for all.
    Variant DefaultByValue(const QString& table, const Variant& value, const QString& extInfo = {});
    Variant DefaultByDataSet(const QString& table, const DataSet& row, const QString& extInfo = {});
    void FilterByValue(const QString& table, const Variant& value, const QString& extInfo = {});
    void FilterByDataSet(const QString& table, const DataSet& row, const QString& extInfo = {});
    void ResetFilter();
    void ClearCache() { items_.clear(); }

private:
    // Gives the value that decides between the series, once its column is known.
    using DecidingValue = std::function<Variant(const QString& column)>;
    QString FilteredSQL(const QString& table, const DecidingValue& value, const QString& extInfo) const;
    Variant Default(const QString& sql) const;
    void Show(const QString& sql);

    std::unique_ptr<IfwDEO> series_;
    std::map<QString, TfwDNRItem> items_; // by series
};
