// One list of columns per table drives the struct of a row, its loading, its writing, the readers of case files and the
// check of the database's schema. A row is declared by define_row.h from a file in columns/.
#pragma once
#include <QDate>
#include <QDateTime>
#include <QString>
#include <optional>
#include <variant>

namespace payroll {

// Kinds of columns. NULL is read and written as: Id 0, Text empty, Date and Stamp invalid, IntN and NumN nullopt.
// Int, Num and Flag read NULL as 0 and write 0.
enum class ColumnKind { Id, Int, Num, Flag, Text, Date, Stamp, IntN, NumN };

namespace kind {
using Id = int; // a reference: 0 is none
using Int = int;
using Num = double; // hours, rates and amounts
using Flag = bool;
using Text = QString;
using Date = QDate;
using Stamp = QDateTime;
using IntN = std::optional<int>; // where a missing value means something else than 0
using NumN = std::optional<double>;
}

enum class ColumnSource {
    Own, // a column of the table
    Edited, // a column of the table that the run writes back into the loaded row
    Identity, // numbered by the database
    Joined // comes with the query from other tables, under this name
};

// Where a joined column comes from: the column in which people change it, as "cisStred.hsPremie", or one of these.
constexpr char kEarlierMonths[] = "results of earlier months";
constexpr char kOnlyShown[] = "names and numbers that no wage depends on";

template <typename Row> struct Column {
    const char* name;
    ColumnKind kind;
    ColumnSource source;
    std::variant<int Row::*, double Row::*, bool Row::*, QString Row::*, QDate Row::*, QDateTime Row::*, std::optional<int> Row::*,
        std::optional<double> Row::*>
        field;
    const char* from = nullptr; // of a joined one

    // Calls visitor(value) with a reference to the row's field.
    template <typename R, typename Visitor> decltype(auto) Visit(R& row, Visitor&& visitor) const
    {
        return std::visit([&](auto member) -> decltype(auto) { return visitor(row.*member); }, field);
    }
};

// RowInfo<WageSheet>::table is the table's name, RowInfo<WageSheet>::columns its columns in order.
template <typename Row> struct RowInfo;

} // namespace payroll
