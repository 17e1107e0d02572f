// The rows of a query one after another, read by the names of their columns:
// for (QueryRows row("SELECT hsId,hsU FROM cisStred"); row.Next();) codes[row.Int("hsId")] = row.Text("hsU");
#pragma once
#include "core/db.h"

class QueryRows {
public:
    explicit QueryRows(const QString& sql, const std::vector<SqlParameter>& parameters = {})
        : rows_(std::move(GetDB().Run(sql, parameters).sets.at(0)))
    {
    }
    int Count() const { return rows_.Rows(); }
    bool Next() { return ++row_ < Count(); } // to the first or next row
    const Variant& operator[](std::string_view column) { return rows_.At(row_, Place(column)); } // throws when the query lacks it
    int Int(std::string_view column) { return int((*this)[column].ToInt()); }
    double Number(std::string_view column) { return (*this)[column].ToDouble(); }
    bool Bool(std::string_view column) { return (*this)[column].ToBool(); }
    QString Text(std::string_view column) { return (*this)[column].ToText().trimmed(); }

private:
    int Place(std::string_view column)
    {
        for (const auto& [name, place] : places_)
            if (name == column) return place;
        const QString name = QString::fromUtf8(column.data(), qsizetype(column.size()));
        const int place = rows_.Find(name);
        if (place < 0) throw Error(QStringLiteral("Field '%1' not found").arg(name));
        places_.emplace_back(column, place);
        return place;
    }

    const ResultSet rows_;
    int row_ = -1;
    std::vector<std::pair<std::string, int>> places_; // of the columns asked for so far: few for many rows
};
