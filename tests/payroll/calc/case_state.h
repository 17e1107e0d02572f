// A small company in memory for tests of single phases: one person with one ordinary employment, eight hours from Monday to
// Friday. Change the rows, then take the state with Start().
#pragma once
#include "payroll/calc/state.h"

namespace payroll {

inline Deduction DeductionRow(int mdkodId, double instalment = 0, double debt = 0)
{
    Deduction row;
    row.kdsId = mdkodId;
    row.kds_kdoId = 1;
    row.kds_mdkodId = mdkodId;
    row.kdsSplatka = instalment;
    row.kdsDluh = debt;
    return row;
}

class CaseState {
public:
    explicit CaseState(int obdId)
    {
        run.SetPeriod(obdId);
        run.parameters.prevailingDay = 8;
        run.parameters.vacationUnit = 'H';
        person.kdoId = 1;
        person.kdo_ppsId = 1;
        person.kdoDatNar = QDate(1980, 6, 15);
        person.kdoVztahPpd_cisId = 1;
        person.CisVztahPpd = 1;
        person.CisZvVZP = 1;
        person.CisZvSOZ = 1;
        person.PocPrimarniPP = 1;
        person.DtKonPPV = run.lastDay;
        employments.push_back(Ordinary(11));
        employments.front().kdaPrimarniPP = true;
        professions = {{.saaId = 5, .cisZvProf = 50}, {.saaId = 6, .cisZvProf = 60}};
        month = Weekdays(run.firstDay);
        previousMonth = Weekdays(run.firstDay.addMonths(-1));
    }

    static Employment Ordinary(int kdaId)
    {
        Employment e;
        e.kdaId = kdaId;
        e.kda_kdoId = 1;
        e.kdaCisPrac = kdaId;
        e.kdaDatVZPV = QDate(2015, 1, 1);
        e.CisPPVDruh = 1;
        e.CisPPVDoba = 1;
        e.kdaHs_hsId = 3;
        e.kda_saaId = 6; // paid by the month; 5 by the hour
        e.kda_pkaId = 7;
        e.kdaPdSkut = 8;
        e.kdaPdZakon = 8;
        e.kdaPdRozvrh = 5;
        return e;
    }

    static CalendarMonth Weekdays(QDate firstDay)
    {
        CalendarMonth calendar;
        calendar.pkaId = 7;
        calendar.cisTPK = 1;
        calendar.built = true;
        for (QDate day = firstDay; day.month() == firstDay.month(); day = day.addDays(1)) {
            if (day.dayOfWeek() > 5) continue;
            calendar.days[size_t(day.day())] = 8;
            ++calendar.pkbPocPd;
        }
        return calendar;
    }

    // Makes the state of the person from the rows; call it once.
    PersonState& Start()
    {
        Fill(run.professions, professions);
        Fill(run.wageCodes, codes);
        Fill(run.calendars, {month});
        Fill(run.previousCalendars, {previousMonth});
        Fill(data.employments, employments);
        Fill(data.persons, {person});
        Fill(data.monthlyInputs, inputs);
        Fill(data.standingRates, rates);
        Fill(data.employmentChanges, states);
        Fill(data.sickDocuments, sickDocuments);
        Fill(data.sicknessWork, sicknessWork);
        Fill(data.deductions, deductions);
        Fill(data.averageBases, averageBases);
        Fill(data.pastLines, pastLines);
        Fill(data.taxedBenefits, pastLines);
        state = std::make_unique<PersonState>(run, data, output, person);
        return *state;
    }

    bool Logged(const QString& text) const
    {
        return std::ranges::any_of(output.log.rows, [&](const ProtocolRow& row) { return row.zprZprava.contains(text); });
    }

    template <typename Row, int Row::*Key> static void Fill(Table<Row, Key>& table, std::vector<Row> rows)
    {
        table = Table<Row, Key>(std::move(rows));
    }

    RunContext run;
    RunData data; // what has no list below is filled here
    RunOutput output;
    Person person;
    std::vector<Employment> employments; // the first is primary and has id 11
    std::vector<Profession> professions;
    std::vector<WageCode> codes;
    CalendarMonth month, previousMonth;
    std::vector<MonthlyInput> inputs;
    std::vector<StandingRate> rates;
    std::vector<DatedCode> states; // out of register
    std::vector<SickDocument> sickDocuments;
    std::vector<SicknessWork> sicknessWork;
    std::vector<Deduction> deductions;
    std::vector<AverageBase> averageBases;
    std::vector<PastLine> pastLines;
    std::unique_ptr<PersonState> state;
};

} // namespace payroll
