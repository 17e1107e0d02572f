// "Výběr parametrů" of standing monthly rates: the wage code, and the month that they are to hold in or to begin from.
#pragma once
#include <QString>

enum class RateMode { None, Current, Chosen, New };

struct RateChoice {
    int code = 0, obdId = 0;
    RateMode mode = RateMode::None;
    QString codeText, rateType; // NazevKod and mdkodKl_kdmTyp of the code
    bool operator==(const RateChoice&) const = default;
};

bool ChooseRates(RateChoice& choice); // which stands in the window at first. False: cancelled, nothing is changed
