// The rows of a query one after another, read by the names of their columns.
#pragma once
#include "core/db.h"

class QueryRows {
public:
    explicit QueryRows(const QString& sql, const std::vector<SqlParameter>& parameters = {})
        : result_(GetDB().Run(sql, parameters))
    {
    }
    int Count() const { return result_.sets.at(0).Rows(); }
    bool Next() { return ++row_ < result_.sets.at(0).Rows(); }
    const Variant& operator[](const char* column) // null when the query has no such column
    {
        static const Variant none;
        const auto known = std::find_if(columns_.begin(), columns_.end(), [&](const auto& found) { return found.first == column; });
        const int place = known == columns_.end() ? Find(column) : known->second;
        return place < 0 ? none : result_.sets[0].At(row_, place);
    }
    int Int(const char* column) { return int((*this)[column].ToInt()); }
    QString Text(const char* column) { return (*this)[column].ToText().trimmed(); }
    bool Bool(const char* column) { return (*this)[column].ToBool(); }

private:
    int Find(const char* column) // a name's address serves as its mark: there are few in a loop, and many rows
    {
        columns_.emplace_back(column, result_.sets[0].Find(QString::fromLatin1(column)));
        return columns_.back().second;
    }

    const SqlResult result_;
    int row_ = -1;
    std::vector<std::pair<const char*, int>> columns_;
};
