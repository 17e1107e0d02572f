// The sample company's month in hand, calculated as by a clerk who agrees to everything.
#pragma once
#include "core/app.h"
#include "core/factory.h"
#include "payroll/calc/run.h"
#include <gtest/gtest.h>

inline void CalculateMonth()
{
    struct : payroll::RunObserver {
        bool Ask(const QString&) override { return true; }
    } clerk;
    static_cast<TfwDSFactory&>(*GetDBSys().GetDefaultFactory()).With([&](Database& database) {
        const payroll::RunResult result =
            payroll::Run({.userId = GetApp().GetUserID(), .userName = "admin", .sessionId = "0"}, database, clerk);
        EXPECT_EQ(result.outcome, payroll::RunOutcome::Done) << result.messages.join('\n').toStdString();
    });
}
