// Corrections of stored data that a database of earlier years asks for by name: its payroll parameters of type 1000. Each runs once.
#pragma once
#include <QString>
#include <functional>

// Hears of corrections that take long: a window, or nobody.
class AdjustmentObserver {
public:
    virtual ~AdjustmentObserver() = default;
    virtual void ShowAdjustmentProgress(bool) { }
    virtual void StepDetail(int, int) { } // rows done, rows in all
};

// Without a name all that are pending in the current period, in their order. One that fails is told to the user, changes nothing and
// stays pending; if it has a number, those behind it wait too. With a name only that one, whatever the parameters say.
// Answers whether any ran: what the program has read of the database may be old then.
bool RunEnabledSystemAdjustments(AdjustmentObserver& observer, const QString& name = {});

constexpr char kKeptPremiumsAdjustment[] = "NORDEM_NevyplacenePremie"; // the accounting system gets them after each closing

// What only a folder further down can do: its package hands it over. It asks, tells and writes by itself. False: it stays pending.
// It gets the closed month that its parameter names, else the last one.
void SetSystemAdjustment(const QString& name, std::function<bool(int closedMonth)> work);

// False: it failed, and the user knows.
bool RunSystemAdjustment(const QString& name, AdjustmentObserver& observer);
