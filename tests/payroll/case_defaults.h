// What a case leaves open: its persons and employments are completed as ordinary ones.
#pragma once
#include "case_file.h"

namespace cases {

constexpr int kFirstAgreement = 6; // kinds of employment from here on are agreements

struct EmploymentDraft {
    CaseRow row;
    QMap<QString, QString> entered{}; // what of the row an earlier month holds
    std::vector<CaseRow> rows; // rates, inputs, sickness
    int kind = 1;
    bool isHourly = false;
    bool isPiecework = false;
};

struct PersonDraft {
    CaseRow row;
    QMap<QString, QString> entered{};
    std::vector<EmploymentDraft> employments;
    std::vector<CaseRow> rows; // deductions, changes
    std::vector<int> reliefs; // code-list rows
    bool hasBasicRelief = true; // where a declaration allows it
    int children = 0;
    bool hasPayout = false;
};

void SetDefault(CaseRow& row, const char* column, const QString& value);
// The row of a code list by its word or number; throws Error.
int CodeOf(int list, const QString& text);
// Moves what is new since the last call into the month's rows.
void CompleteCase(Case& ready, std::vector<PersonDraft>& persons);

} // namespace cases
