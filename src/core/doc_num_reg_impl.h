// The number registers of the default connection.
#pragma once
#include "core/doc_num_reg.h"
#include "core/ds.h"
#include <map>

// Holds two separate states: a data set of registers for browsing and a cache of items by
// register. ClearCache empties the second and leaves the first as it is.
class TfwDocNumReg final : public IfwDocNumReg {
public:
    DataSet& GetRegisters() override;
    QString NextNumber(const QString& registerID) override;
    const TfwDNRItem* GetItem(const QString& registerID) override;
    bool IsReadOnly(const QString& registerID) override;
    QString GetExtInfo(const QString& registerID) override;
    Variant DefaultByValue(const QString& table, const Variant& value, const QString& extInfo) override;
    Variant DefaultByDataSet(const QString& table, const DataSet& row, const QString& extInfo) override;
    void FilterByValue(const QString& table, const Variant& value, const QString& extInfo) override;
    void FilterByDataSet(const QString& table, const DataSet& row, const QString& extInfo) override;
    void ResetFilter() override;
    void ClearCache() override { items_.clear(); }

private:
    // Gives the value that decides between the registers, once its column is known.
    using DecidingValue = std::function<Variant(const QString& column)>;
    // Takes a callback, so that a plain value and a field of a row can go through the same
    // builder. It is const: it makes the text and leaves opening to others.
    QString FilteredSQL(const QString& table, const DecidingValue& value, const QString& extInfo) const;
    Variant Default(const QString& sql) const;
    void Show(const QString& sql);

    // Owned here alone, which also keeps the class from being copied.
    std::unique_ptr<IfwDEO> registers_;
    // A map keeps its elements in place while others are added, so a pointer to an item lasts
    // until ClearCache.
    std::map<QString, TfwDNRItem> items_; // by register
};
