// The hours entered for a month are filled up to those of the work calendar, for employments with overheads (codes 1313 and 1314): one row
// holds what is missing, or what is too much.
#pragma once
#include "payroll/calc/inputs.h"
#include <QStringList>
#include <map>
#include <memory>

class TdmoMorvikDopocetHodin {
public:
    struct Employment {
        int kdaId = 0, calendar = 0, costCentre = 0, profession = 0;
        QString number; // kdaCisPrac
        QDate from, to;
        int kind = 0, category = 0; // of the employment, of its profession
        double dailyHours = 0, statutoryHours = 0;
    };

    explicit TdmoMorvikDopocetHodin(int kdaId); // 0: all employments; throws
    const std::vector<Employment>& Employments() const { return employments_; }

    // False: the employment is left out, because its hours can't be worked out; LeftOut tells why.
    bool Run(const Employment& employment);
    int BatchNumber = 0; // mdaCisDavky of the new rows
    int InsertedRows() const { return inserted_; }
    const QStringList& LeftOut() const { return leftOut_; }

private:
    struct Calendar {
        payroll::DayTable days{};
        bool hasParent = false;
    };
    void TopUp(const Employment& employment);
    const Calendar& CalendarOf(const Employment& employment);
    payroll::DayTable DaysAtWork(const Employment& employment);
    void TakeSickness(const Employment& employment, payroll::DayTable& days) const;
    double EnteredHours(const Employment& employment, payroll::DayTable& days) const;
    void Insert(const Employment& employment, int mdkodId, double hours);

    QDate first_, last_; // of the month
    std::vector<Employment> employments_;
    std::map<int, Calendar> calendars_;
    int inserted_ = 0;
    QStringList leftOut_;
};

std::unique_ptr<TdmoMorvikDopocetHodin> CreateMorvikDopocetHodin(int kdaId); // nullptr after an error, which was shown
