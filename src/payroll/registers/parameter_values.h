// The dated values of payroll parameters: one at most holds in a month, and each holds for whole months.
#pragma once
#include "core/ds.h"
#include <array>

enum class ParameterKind { Text = 1, Date, YesNo, Number, Entry }; // sysTypMzdParams.tpValType

const char* ValueField(ParameterKind kind); // the column of mzdParams that holds the value

// In the transaction that posts the row. False: its `Refusal` says why. A new value holds until the next one begins.
bool CompleteParameterValue(IfwDEO& value, ParameterKind kind);
void EndFormerValue(const DataSet& value); // after a new one: the value before it ends the day before
void ContinueFormerValue(const DataSet& value); // before one is deleted: the value that it ended goes on in its place
bool HaveValuesOverlap(int tpId);

// Packed values

QString PackNumbers(const std::vector<Variant>& values); // joined by ";", with a decimal comma whatever the language

constexpr const char* kVacationKinds[] = {"MIN", "BEZ", "DAL", "DOD"}; // last year's, this year's, further, additional
using VacationOrder = std::array<int, 4>; // the place of each kind, from 1
VacationOrder ReadVacationOrder(const QString& packed); // the usual one when it isn't whole
QString PackVacationOrder(const VacationOrder& places); // empty: not each place once

struct WageReduction { // a part of the wage is lent to the employer and paid back within the year
    int month = 0; // 0: not given
    double percent = 0;
    int firstPaymentMonth = 0;
    double firstPaymentPercent = 0;
    int lastPaymentMonth = 0;
    double interest = 0;

    static WageReduction Read(const QString& packed);
    QString Pack() const;
    bool IsValid() const;
};
