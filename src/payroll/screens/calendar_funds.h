// The page of planned yearly funds of working time: those that are stored, and below them what the calendars' months add up to.
#pragma once
#include "core/observer.h"
#include "payroll/screens/calendar_grids.h"

class CalendarFunds {
public:
    void Make(QWidget& parent); // both grids
    void Refresh();
    void Close();
    void PlanSelected(); // of the calendars and years selected below
    bool CanPlan() const; // the current one has all its months
    TfwGrid& Stored() const { return *funds_.grid; }
    TfwGrid& Counted() const { return *quarters_.grid; }

private:
    void MakeFunds(QWidget& parent);
    void MakeQuarters(QWidget& parent);
    void CountQuarters();
    bool PlanFund(int record, DialogResult& forAll); // false: the user stops it

    MemTable counted_;
    CalendarList funds_, quarters_;
};
