// Values that new records start with. Users keep their own for each form view; who has none gets those of the view itself.
#pragma once
#include "data/data_set.h"
#include <map>
#include <optional>

// In stored values a text of several lines is one line.
QString ToStoredLine(QString text);
QString FromStoredLine(QString text);

class TfwDefValuesStore {
public:
    void SetFormView(const QString& formView); // its frvID; loads
    void SetForm(const QString& formName); // as the user sees it
    void Reload();

    // Into the record being inserted or edited. Lists of fields: "/kdoId/kdoOsCis/"; the condition tells several sets of values apart.
    void ApplyDefaults(DataSet& dataSet, bool onlyEmpty, const QString& exclude = {}, const QString& condition = {}) const;
    // Takes those of the current record. Administrators change what everybody gets.
    void SaveDefaults(DataSet& dataSet, const QString& condition = {}, const QString& include = {}, const QString& exclude = {});

    // As they are stored for a user of his own, or without one for everybody who has none. Nothing: there is no row for them.
    static std::optional<Variant> ReadImage(const QString& formView, const QString& user);
    static bool WriteImage(const QString& formView, const QString& user, const Variant& image); // false: there is no such view
    // From and to a flat table with the fields ID, Cond, Field, Value: its visible rows.
    static QByteArray ImportTable(const DataSet& table);
    static void ExportTable(DataSet& table, const Variant& image);

private:
    // By data set and condition: "field=value" lines.
    using Sets = std::map<std::pair<QString, QString>, QStringList>;
    static Sets Read(const Variant& image); // throws
    static QByteArray Write(const Sets& sets);
    Variant CurrentImage() const;

    QString formView_;
    Sets sets_;
    bool loaded_ = false;
};
