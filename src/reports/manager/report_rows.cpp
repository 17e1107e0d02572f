#include "reports/manager/report_rows.h"
#include "reports/manager/row_store.h"
#include <QRegularExpression>
#include <QSet>
#include <algorithm>

Variant& ReportRow::operator[](const QString& column) const { return store_->rows[size_t(number_)][size_t(store_->Place(column))]; }

void ReportRow::Set(const ReportValues& values) const
{
    for (const auto& [column, value] : values) (*this)[column] = value;
}

bool ReportRow::Has(const QString& column) const { return store_->asWritten.contains(column) || store_->places.contains(column.toLower()); }

ReportRow ReportRows::At(int place) const
{
    ReportRow row;
    row.store_ = store_;
    row.number_ = numbers_.at(size_t(place));
    return row;
}

ReportRows ReportRows::Distinct(const QString& column) const
{
    ReportRows found;
    found.store_ = store_;
    QSet<QString> seen;
    for (const int number : numbers_) {
        const qsizetype before = seen.size();
        seen.insert(store_->rows[size_t(number)][size_t(store_->Place(column))].ToText());
        if (seen.size() > before) found.numbers_.push_back(number);
    }
    return found;
}

ReportRows ReportRows::Where(const ReportValues& values) const
{
    ReportRows found;
    found.store_ = store_;
    if (numbers_.size() == store_->rows.size()) {
        found.numbers_ = store_->Find(values);
        return found;
    }
    for (int i = 0; i < Count(); ++i) { // a few rows of many
        const ReportRow row = At(i);
        if (std::all_of(values.begin(), values.end(), [&](const auto& value) { return row[value.first] == value.second; }))
            found.numbers_.push_back(row.number_);
    }
    return found;
}

void ReportRows::HandOver(MemTable& table)
{
    const bool isLast = store_.use_count() == 1; // nobody else reads them: a report's rows can be most of its memory
    table.Define(store_->fields);
    table.Open();
    for (const int number : numbers_) {
        std::vector<Variant>& held = store_->rows[size_t(number)];
        std::vector<Variant> row = isLast ? std::move(held) : std::vector<Variant>(held);
        for (size_t i = 0; i < row.size(); ++i)
            if (store_->fields[i].type == FieldType::Float && !row[i].IsNull()) row[i] = row[i].ToDouble();
        table.AppendRow(std::move(row));
    }
    table.Resync();
    numbers_.clear();
    store_.reset();
}

std::vector<ReportRows> ReportRows::Runs(const QString& columns) const
{
    std::vector<ReportRows> runs;
    const std::vector<int> by = store_->Places(columns);
    for (const int number : numbers_) {
        if (runs.empty() || store_->Compare(by, runs.back().numbers_.back(), number) != 0) runs.emplace_back().store_ = store_;
        runs.back().numbers_.push_back(number);
    }
    return runs;
}

ReportRows ReportRows::Take(const QString& column, int value)
{
    ReportRows taken;
    taken.store_ = std::make_shared<RowStore>();
    taken.store_->fields = store_->fields;
    taken.store_->places = store_->places;
    std::erase_if(numbers_, [&, place = size_t(store_->Place(column))](int number) {
        std::vector<Variant>& row = store_->rows[size_t(number)];
        if (row[place].ToInt() != value) return false;
        taken.numbers_.push_back(taken.Count());
        taken.store_->rows.push_back(std::move(row));
        return true;
    });
    return taken;
}

QString SumsOf(const std::vector<ReportFigure>& figures, int decimals)
{
    QStringList sums;
    for (const auto& [name, caption, value, condition] : figures)
        sums.append("ROUND(SUM(" + (condition.isEmpty() ? value : "CASE WHEN " + condition + " THEN " + value + " END")
            + QStringLiteral("),%1) AS ").arg(decimals) + name);
    return sums.join(", ");
}

QString SheetValue(QString expression)
{
    static const QRegularExpression kColumn("(vkd\\w+)");
    return expression.replace(kColumn, "ISNULL(\\1,0)");
}
