// What a closing knows and makes: everybody's rows in memory, edited by one function a person.
#pragma once
#include "base/variant.h"
#include "payroll/calc/state.h"

#define ROW ClosedPerson
#define ROW_TABLE "kdOsoba"
#define ROW_COLUMNS "payroll/calc/columns/closed_person.def"
#include "payroll/calc/define_row.h"

#define ROW ClosedSheet
#define ROW_TABLE "vkdMzdList"
#define ROW_COLUMNS "payroll/calc/columns/closed_sheet.def"
#include "payroll/calc/define_row.h"

#define ROW ClosedDeduction
#define ROW_TABLE "kdSrazky"
#define ROW_COLUMNS "payroll/calc/columns/closed_deduction.def"
#include "payroll/calc/define_row.h"

class Database;

namespace payroll {

// Rows of the master tables that the closing edits.
struct ClosedRows {
    Table<ClosedPerson, &ClosedPerson::kdoId> persons;
    Table<Employment, &Employment::kda_kdoId> employments; // of joined columns only CisPPVDruh is filled
    Table<ClosedDeduction, &ClosedDeduction::kds_kdoId> deductions; // those that the run looked at
    Table<SickDocument, &SickDocument::mdn_kdaId> sickDocuments;
};

struct ClosingData : ClosedRows {
    Table<Employment, &Employment::kdaId> calculated; // what the run made of them, in its working copies
    Table<ClosedDeduction, &ClosedDeduction::kdsId> calculatedDeductions;
    Table<ClosedSheet, &ClosedSheet::vkd_kdaId> sheets;
    Table<BenefitRow, &BenefitRow::vpn_kdaId> benefits; // of the month
};

// Somebody who has no employment left.
struct Leaver {
    int kdoId = 0;
    QDate lastDay{};
    bool losesReliefs = false;
};

// A value that the closing changed because an employment had ended, and what would stand there without the end.
struct EndedValue {
    int kdoId = 0;
    int kdaId = 0; // 0: the person's
    const char* table = "";
    const char* keyColumn = "";
    Variant key{};
    const char* column = "";
    Variant before{}, after{};
};

struct Closing {
    const RunContext& run;
    ClosingData& data;
    RunLog& log;
    double nextYearsWeeks = 0; // of vacation; set in December

    // What statements do for everybody at once, once all persons are through
    std::vector<Leaver> leavers{};
    std::vector<int> endedDeductions{}; // kdsId: their snapshot ends too
    std::vector<EndedValue> endedValues{};
    std::vector<std::pair<int, int>> changedInsurers{}; // kdoId, the former one
    std::vector<int> finishedDocuments{}; // mdnId
    std::vector<std::pair<int, int>> workedInSickness{}; // document number, calendar days
    std::vector<std::pair<int, QDate>> newSicknessAverages{}; // kdaId, since

    // Where it is, for the message about an error
    int kdoId = 0;
    int kdaId = 0;
    const char* step = "";
};

// closing_person.cpp: the month's end for one person, in memory.
void ClosePerson(Closing& closing, ClosedPerson& person);
// Once all are closed: what the ends of employments made of their rows. `loaded`: the rows as they were before.
void NoteEndedValues(Closing& closing, const ClosedRows& loaded);

// closing_data.cpp
ClosingData LoadClosingData(Database& database, const RunContext& run);
// `loaded`: the rows as they were before the persons were closed.
void WriteClosing(Database& database, Closing& closing, const ClosedRows& loaded);
// Whether somebody's tax is settled by another refund than the run paid. Nobody can pay it later.
bool AreRefundsOthers(Database& database, const RunContext& run);

} // namespace payroll
