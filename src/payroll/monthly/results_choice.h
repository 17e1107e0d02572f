// What screens with the results of several months ask first: of which months, of which wage codes, whose.
//
//   ResultsChoice choice; // throws when nothing has been calculated yet
//   choice.Dialog.ShowCodes = false;
//   if (choice.Ask([](const ResultsChoice& chosen) { return PeopleOf(chosen.Periods().ids); })) Show(choice.Periods().ids, ...);
#pragma once
#include "payroll/core/select_periods.h"
#include <functional>

class ResultsChoice {
public:
    ResultsChoice();

    TfrmVpaVyberPar Dialog; // offers the calculated periods; wage codes are the screen's to add

    struct Changes {
        bool periods = false, codes = false, people = false;
        explicit operator bool() const { return periods || codes || people; }
    };
    // Asks the user. `offered` is the query of those whom he may pick, for the months and codes that he has just ticked: keys in "Id".
    Changes Ask(const std::function<QString(const ResultsChoice&)>& offered);

    using Checked = TfrmVpaVyberPar::Checked;
    const Checked& Periods() const { return periods_; }
    const Checked& Codes() const { return codes_; }
    QString PeopleCondition() const; // " AND vpa_kdaId IN (..)"; empty: everybody

private:
    bool Take(Checked& kept, CheckedKind kind);
    QString PickPeople(const QString& offered) const;

    Checked periods_, codes_;
    QString people_; // keys joined by ","; empty: everybody, "0": nobody
};
