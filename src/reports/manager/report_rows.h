// Rows in memory that report procedures compute with.
#pragma once
#include "data/data_set.h"
#include <memory>

struct RowStore;
using ReportValues = std::vector<std::pair<QString, Variant>>; // by column: {{"vpa_kdaId", id}, {"vpa_obdId", period}}

// Names of columns have no letter case; one that doesn't exist throws Error.
class ReportRow {
public:
    Variant& operator[](const QString& column) const;
    double Number(const QString& column) const { return (*this)[column].ToDouble(); } // 0 for null
    int Int(const QString& column) const { return int((*this)[column].ToInt()); }
    QString Text(const QString& column) const { return (*this)[column].ToText(); }
    void Add(const QString& column, double number) const { (*this)[column] = Number(column) + number; }
    void Set(const ReportValues& values) const;
    bool Has(const QString& column) const;

private:
    friend class ReportRows;
    friend class ReportTable;
    std::shared_ptr<RowStore> store_;
    int number_ = 0;
};

// Rows in memory: for (const ReportRow& person : r.Rows("SELECT ...")) person["kdaId"]. A copy shows the same rows.
class ReportRows {
public:
    struct Iterator { // also for std::any_of and its like
        using iterator_category = std::input_iterator_tag;
        using value_type = ReportRow;
        using difference_type = int;
        using pointer = void;
        using reference = ReportRow;
        const ReportRows* rows;
        int place;
        ReportRow operator*() const { return rows->At(place); }
        Iterator& operator++() { return ++place, *this; }
        bool operator==(const Iterator& other) const { return place == other.place; }
    };
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, Count()}; }
    int Count() const { return int(numbers_.size()); }
    ReportRow At(int place) const;
    ReportRows Distinct(const QString& column) const; // the first row of each value
    ReportRows Where(const ReportValues& values) const; // by an index: details are read once and looked up
    void HandOver(MemTable& table); // which is opened with the same columns; none are left here
    std::vector<ReportRows> Runs(const QString& columns) const; // parted wherever one of the columns, joined by ";", changes
    ReportRows Take(const QString& column, int value); // those with this value. They leave, so that they are handed over without a copy.

protected:
    friend class TacContainer;
    std::shared_ptr<RowStore> store_;
    std::vector<int> numbers_;
};

// One figure of a form: the sum of a value over the rows that meet a condition, both in SQL.
struct ReportFigure {
    QString name;
    QString caption; // empty: only for stored layouts
    QString value, condition = {};
};
QString SumsOf(const std::vector<ReportFigure>& figures, int decimals = 2); // "SELECT " + SumsOf(kFigures) + " FROM ..."
QString SheetValue(QString expression); // of columns of vkdMzdList in SQL: those that a sheet leaves empty count as 0
