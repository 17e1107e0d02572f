// Every list of columns in payroll/calc/columns: a new one has to stand here, or a test says so.
#pragma once
#include "payroll/calc/annual_tax.h"
#include "payroll/calc/closing.h"

template <typename... Rows> struct RowTypes {
    static constexpr int count = sizeof...(Rows);
    template <typename Visitor> static void ForEach(Visitor&& visitor) { (visitor(payroll::RowInfo<Rows>()), ...); }
};

using ResultRows = RowTypes<payroll::WageSheet, payroll::PayslipLine, payroll::BenefitRow, payroll::ChildBenefit, payroll::ProtocolRow,
    payroll::AnnualTaxRow, payroll::ChildYear, payroll::ClosedPerson, payroll::ClosedSheet, payroll::ClosedDeduction>;
// What earlier months left. People can't change it.
using PastRows = RowTypes<payroll::PastLine, payroll::PastHours, payroll::PreviousSheet, payroll::ClosedTax, payroll::ClosedState,
    payroll::InsurablePay, payroll::LateRow>;
using InputRows = RowTypes<payroll::Person, payroll::Employment, payroll::DatedCode, payroll::Child, payroll::InsurerChange,
    payroll::Deduction, payroll::StandingRate, payroll::MonthlyInput, payroll::PieceWork, payroll::Collective, payroll::SickDocument,
    payroll::SicknessWork, payroll::Withheld, payroll::AverageBase, payroll::SupportPeriod, payroll::Notice, payroll::Settlement,
    payroll::YearsBenefits, payroll::WageCode, payroll::Profession, payroll::PremiumStep, payroll::CostCentre, payroll::MinimumWage>;
