// Values that new records start with. Users keep their own for each form view; who has none gets those of the view itself.
#pragma once
#include "data/data_set.h"
#include <map>

class TfwDefValuesStore {
public:
    void SetFormView(const QString& formView); // its frvID; loads
    void Reload();

    // Into the record being inserted or edited. Lists of fields: "/kdoId/kdoOsCis/"; the condition tells several sets of values apart.
    void ApplyDefaults(DataSet& dataSet, bool onlyEmpty, const QString& exclude = {}, const QString& condition = {}) const;
    // Takes those of the current record. Administrators change what everybody gets.
    void SaveDefaults(DataSet& dataSet, const QString& condition = {}, const QString& include = {}, const QString& exclude = {});

    // To and from a flat table with the fields ID, Cond, Field, Value.
    static void ImportTable(DataSet& table, Field& image);
    static void ExportTable(DataSet& table, const Field& image);

private:
    // By data set and condition: "field=value" lines.
    using Sets = std::map<std::pair<QString, QString>, QStringList>;
    static Sets Read(const Variant& image); // throws
    static QByteArray Write(const Sets& sets);
    Variant ReadImage(bool ownFirst) const;

    QString formView_;
    Sets sets_;
    bool loaded_ = false;
};
