// While a question is open: the status and progress windows, which stand before all others, would cover it.
#pragma once
#include "core/observer.h"

class QuestionGuard {
public:
    QuestionGuard()
    {
        GetStatusWin().Hide();
        GetProgressWin().Hide();
    }
    ~QuestionGuard()
    {
        GetStatusWin().Restore();
        GetProgressWin().Restore();
    }
    QuestionGuard(const QuestionGuard&) = delete;
};
