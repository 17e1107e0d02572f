// Rows that a run loads, and how they are found.
#pragma once
#include "payroll/calc/day_values.h"
#include "payroll/calc/results.h"
#include <algorithm>
#include <array>
#include <span>
#include <vector>

#define ROW Person
#define ROW_TABLE "kdOsoba"
#define ROW_COLUMNS "payroll/calc/columns/person.def"
#include "payroll/calc/define_row.h"

#define ROW Employment
#define ROW_TABLE "akdaPracPom"
#define ROW_COLUMNS "payroll/calc/columns/employment.def"
#include "payroll/calc/define_row.h"

#define ROW DatedCode
#define ROW_TABLE "kdcKdZmeny"
#define ROW_COLUMNS "payroll/calc/columns/dated_code.def"
#include "payroll/calc/define_row.h"

#define ROW Child
#define ROW_TABLE "kddRodPrisl"
#define ROW_COLUMNS "payroll/calc/columns/child.def"
#include "payroll/calc/define_row.h"

#define ROW InsurerChange
#define ROW_TABLE "kdZmenyPoj"
#define ROW_COLUMNS "payroll/calc/columns/insurer_change.def"
#include "payroll/calc/define_row.h"

#define ROW Deduction
#define ROW_TABLE "akdSrazky"
#define ROW_COLUMNS "payroll/calc/columns/deduction.def"
#include "payroll/calc/define_row.h"

#define ROW StandingRate
#define ROW_TABLE "kdMesSazby"
#define ROW_COLUMNS "payroll/calc/columns/standing_rate.def"
#include "payroll/calc/define_row.h"

#define ROW MonthlyInput
#define ROW_TABLE "mdaMesData"
#define ROW_COLUMNS "payroll/calc/columns/monthly_input.def"
#include "payroll/calc/define_row.h"

#define ROW PieceWork
#define ROW_TABLE "mdVydelky"
#define ROW_COLUMNS "payroll/calc/columns/piece_work.def"
#include "payroll/calc/define_row.h"

#define ROW Collective
#define ROW_TABLE "mdVydelky"
#define ROW_COLUMNS "payroll/calc/columns/collective.def"
#include "payroll/calc/define_row.h"

#define ROW SickDocument
#define ROW_TABLE "mdNemDav"
#define ROW_COLUMNS "payroll/calc/columns/sick_document.def"
#include "payroll/calc/define_row.h"

#define ROW SicknessWork
#define ROW_TABLE "SSZPracePriND"
#define ROW_COLUMNS "payroll/calc/columns/sickness_work.def"
#include "payroll/calc/define_row.h"

#define ROW Withheld
#define ROW_TABLE "mdZadrzeno"
#define ROW_COLUMNS "payroll/calc/columns/withheld.def"
#include "payroll/calc/define_row.h"

#define ROW AverageBase
#define ROW_TABLE "avkpPodklPrum"
#define ROW_COLUMNS "payroll/calc/columns/average_base.def"
#include "payroll/calc/define_row.h"

#define ROW Notice
#define ROW_TABLE "sszOZUSPOJ"
#define ROW_COLUMNS "payroll/calc/columns/notice.def"
#include "payroll/calc/define_row.h"

#define ROW Settlement
#define ROW_TABLE "rdaRokVyrDan"
#define ROW_COLUMNS "payroll/calc/columns/settlement.def"
#include "payroll/calc/define_row.h"

#define ROW PastLine
#define ROW_TABLE "vpaVyplPaska"
#define ROW_COLUMNS "payroll/calc/columns/past_line.def"
#include "payroll/calc/define_row.h"

#define ROW YearsBenefits
#define ROW_TABLE "rdnBenefity"
#define ROW_COLUMNS "payroll/calc/columns/years_benefits.def"
#include "payroll/calc/define_row.h"

#define ROW PastHours
#define ROW_TABLE "vkdMzdList"
#define ROW_COLUMNS "payroll/calc/columns/past_hours.def"
#include "payroll/calc/define_row.h"

#define ROW PreviousSheet
#define ROW_TABLE "vkdMzdList"
#define ROW_COLUMNS "payroll/calc/columns/previous_sheet.def"
#include "payroll/calc/define_row.h"

#define ROW ClosedTax
#define ROW_TABLE "vkdMzdList"
#define ROW_COLUMNS "payroll/calc/columns/closed_tax.def"
#include "payroll/calc/define_row.h"

#define ROW InsurablePay
#define ROW_TABLE "vpaVyplPaska"
#define ROW_COLUMNS "payroll/calc/columns/insurable_pay.def"
#include "payroll/calc/define_row.h"

#define ROW ClosedState
#define ROW_TABLE "vpaVyplPaska"
#define ROW_COLUMNS "payroll/calc/columns/closed_state.def"
#include "payroll/calc/define_row.h"

#define ROW LateRow
#define ROW_TABLE "kdSrazky"
#define ROW_COLUMNS "payroll/calc/columns/late_row.def"
#include "payroll/calc/define_row.h"

#define ROW WageCode
#define ROW_TABLE "mdkodZVP"
#define ROW_COLUMNS "payroll/calc/columns/wage_code.def"
#include "payroll/calc/define_row.h"

#define ROW Profession
#define ROW_TABLE "saaProfese"
#define ROW_COLUMNS "payroll/calc/columns/profession.def"
#include "payroll/calc/define_row.h"

#define ROW PremiumStep
#define ROW_TABLE "sabPremRad"
#define ROW_COLUMNS "payroll/calc/columns/premium_step.def"
#include "payroll/calc/define_row.h"

#define ROW CostCentre
#define ROW_TABLE "cisStred"
#define ROW_COLUMNS "payroll/calc/columns/cost_centre.def"
#include "payroll/calc/define_row.h"

#define ROW MinimumWage
#define ROW_TABLE "parMinMzda"
#define ROW_COLUMNS "payroll/calc/columns/minimum_wage.def"
#include "payroll/calc/define_row.h"

namespace payroll {

// How a wage code is valued (cisVypocet).
constexpr int kByAverage = 1;
constexpr int kByProfession = 2; // by the rate of the profession's column
constexpr int kByTariff = 3;
constexpr int kLargerOfBoth = 4; // average or profession
constexpr int kFixedRate = 5;

// Rows kept by one number: all rows of a person or an employment, or the one row of an id. Rows of equal numbers keep the
// order in which they were loaded.
template <typename Row, int Row::*Key> class Table {
public:
    Table() = default;
    explicit Table(std::vector<Row> rows)
        : rows_(std::move(rows))
    {
        std::stable_sort(rows_.begin(), rows_.end(), [](const Row& a, const Row& b) { return a.*Key < b.*Key; });
    }

    std::span<Row> All() { return rows_; }
    std::span<const Row> All() const { return rows_; }
    std::span<Row> Of(int key) { return Range(rows_, key); }
    std::span<const Row> Of(int key) const { return Range(rows_, key); }
    const Row* Find(int key) const // nullptr when there is none
    {
        auto found = Of(key);
        return found.empty() ? nullptr : &found.front();
    }

private:
    static auto Range(auto& rows, int key)
    {
        auto from = std::lower_bound(rows.begin(), rows.end(), key, [](const Row& row, int k) { return row.*Key < k; });
        auto to = from;
        while (to != rows.end() && (*to).*Key == key) ++to;
        return std::span(from, to);
    }

    std::vector<Row> rows_;
};

// Day values of a month, used from 1 to 31. Above 0: the day's working hours; 0: a day off.
using DayTable = std::array<double, 32>;
constexpr double kAbsenceDay = -3; // already counted by an absence with dates
constexpr double kSickDay = -6; // already counted by a sick-leave document

// A work calendar in one period.
struct CalendarMonth {
    int pkaId = 0;
    int cisTPK = 0; // the calendar's number
    bool built = false; // the period has a schedule of it
    int pkbParent_pkaId = 0; // the reference calendar with the statutory hours
    int pkbPocPd = 0; // working days
    int pkbPocSv = 0; // public holidays
    std::array<double, 4> pkbSmena{}; // shift lengths
    DayTable days{};
};
using Calendars = Table<CalendarMonth, &CalendarMonth::pkaId>;

// An input of a member of a group that shares its earnings: a rate (900) or hours (131x).
struct CollectiveLine : MonthlyInput {
    double kdaTarif = 0;
};

// Sums that a run for selected persons needs of everybody else.
struct OtherPersons {
    double vkdZaklSozRiziko0 = 0, vkdZaklSozRiziko1 = 0, vkdZaklSozRiziko2 = 0;
    double vkdPenNahrNemDav = 0;
    double discountedBase = 0; // vkdZaklSOZ of wage sheets with a discount code
    std::vector<PastLine> employerLines{}; // of the period, per code: sumVpaPen without the entered amounts
};

// A part of the quarter's base of the liability insurance.
struct LiabilityBase {
    int hsId = 0;
    int saaId = 0;
    QString zakazka{};
    double base = 0;
};

// Everything that belongs to persons and employments. Edited columns are written back after the run.
struct RunData {
    Table<Person, &Person::kdoId> persons;
    Table<Employment, &Employment::kda_kdoId> employments;

    // by person
    Table<DatedCode, &DatedCode::kdc_kdoId> personChanges; // code lists 200, 220 and 300, newest first
    Table<Child, &Child::kdd_kdoId> children;
    Table<Child, &Child::kdd_kdoId> sharedChildren; // another person gets their benefit, too
    Table<InsurerChange, &InsurerChange::kdzp_kdoId> insurerChanges;
    Table<Deduction, &Deduction::kds_kdoId> deductions; // valid in the period, by code and delivery date; of suspended ones only loans
    Table<LateRow, &LateRow::kdoId> lateRows; // entered since the last closing for closed months
    Table<ClosedTax, &ClosedTax::vkd_kdoId> closedTaxes; // by period
    Table<Settlement, &Settlement::rda_kdoId> settlements; // only in the month of the settlement
    Table<Notice, &Notice::ozuspoj_kdoId> notices; // only when the discount is claimed

    // by employment
    Table<DatedCode, &DatedCode::kdc_kdaId> employmentChanges; // code list 170, newest first, those of the month before, too
    Table<StandingRate, &StandingRate::kdm_kdaId> standingRates; // by code and start, 1350 included
    Table<MonthlyInput, &MonthlyInput::mda_kdaId> monthlyInputs; // by cost centre, profession, order and code
    Table<PieceWork, &PieceWork::mdv_kdaId> pieceWork;
    Table<SickDocument, &SickDocument::mdn_kdaId> sickDocuments; // by start and code
    Table<SicknessWork, &SicknessWork::pnd_kdaId> sicknessWork;
    Table<Withheld, &Withheld::mdz_kdaId> withheld; // by period
    Table<AverageBase, &AverageBase::vkp_kdaId> averageBases; // by period
    Table<PastLine, &PastLine::vpa_kdaId> pastLines; // by period
    Table<PastLine, &PastLine::vpa_kdoId> taxedBenefits; // those of them that taxed benefits, by person: archived employments, too
    Table<YearsBenefits, &YearsBenefits::rdnb_kdoId> benefits; // this year's and earlier ones
    Table<PastHours, &PastHours::vkd_kdaId> pastHours;
    Table<InsurablePay, &InsurablePay::vpa_kdaId> insurablePay; // of those who are paid after an end
    Table<PreviousSheet, &PreviousSheet::vkd_kdaId> previousSheets;
    Table<ClosedState, &ClosedState::vpa_kdaId> closedStates;
    Table<BenefitRow, &BenefitRow::vpn_kdaId> pastBenefits; // of this year, the previous period; of last year with an open document

    Table<SupportPeriod, &SupportPeriod::vpdCisDoklad> supportPeriods; // by document, of earlier periods

    std::vector<CollectiveLine> collectiveLines{}; // of everybody, by employment and code; only when groups share earnings
    OtherPersons others;
    std::vector<LiabilityBase> liabilityBases; // the quarter's earlier months, and this one's of the persons not calculated
    std::optional<int> coveredCentre{}; // where somebody worked in them whom the insurance covers; only when they have no base
    std::vector<int> archivedWithSettlement{}; // employments of archived persons whose tax settlement is open
};

} // namespace payroll
