// The period's payroll parameters as one value, and what follows from them.
#pragma once
#include <QStringList>
#include <variant>

namespace payroll {

enum class Holds { Lasts, EachYear, OftenLate };
enum class Reading { Number, Percent, PerMille, Flag, Letter, Text };

namespace reading {
using Number = double;
using Percent = double;
using PerMille = double;
using Flag = bool;
using Letter = char;
using Text = QString;
}

// Some parameters pack several values into one text, parted by ";". Their numbers have a comma, older ones a point.
inline double PackedNumber(const QStringList& items, int index) { return items.value(index).trimmed().replace(',', '.').toDouble(); }

// The loan year in which employees lend the employer a part of their pay.
struct LoanYear {
    int year = 0;
    int firstMonth = 0;
    double rate = 0; // share of the taxed pay
    int partMonth = 0;
    double partShare = 0;
    int lastMonth = 0;
    double interest = 0; // percent a year
};

// The numbers of single ones: parameter::pieceWork
namespace parameter {
enum Number {
#define PARAMETER(number, reads, name, missing, newer) name = number,
#include "payroll/calc/columns/parameters.def"
#undef PARAMETER
};
}

struct Parameters {
#define PARAMETER(number, reads, name, missing, newer) reading::reads name{missing};
#include "payroll/calc/columns/parameters.def"
#undef PARAMETER

    LoanYear loans; // wageReduction

    // Derived from the above by preparation.cpp
    double averageWage = 0; // of the social insurance
    double stateBase = 0; // what the state covers a month; 0 when it doesn't apply
    double benefitLimitFull = 0; // exempt benefits taxed in full; 0 up to 2024, where one limit holds for both kinds
    double benefitLimitHalf = 0;
    double deductibleAbove = 0; // net wage above which everything can be taken
    double protectedPerDebtor = 0;
    double protectedPerDependant = 0;
};

struct ParameterInfo {
    int number;
    int newer; // the number that holds over it when both are set
    Reading reading;
    Holds holds;
    std::variant<double Parameters::*, bool Parameters::*, char Parameters::*, QString Parameters::*> field;
};

constexpr ParameterInfo kParameters[] = {
#define PARAMETER(number, reads, name, missing, newer) {number, newer, Reading::reads, Holds::Lasts, &Parameters::name},
#define EACH_YEAR(number, reads, name, missing, newer) {number, newer, Reading::reads, Holds::EachYear, &Parameters::name},
#define OFTEN_LATE(number, reads, name, missing, newer) {number, newer, Reading::reads, Holds::OftenLate, &Parameters::name},
#include "payroll/calc/columns/parameters.def"
#undef PARAMETER
};

} // namespace payroll
