// The sample company in May 2026 without any inputs, with the screens of the month.
#pragma once
#include "payroll/monthly/package.h"
#include <payroll_test.h>

struct MonthlyTest : PayrollTest {
    MonthlyTest()
        : PayrollTest({MonthlyPart()})
    {
        GetDB().Run("DELETE FROM mdaMesData");
    }
    static QString Inputs(const QString& columns) { return Rows("SELECT " + columns + " FROM mdaMesData ORDER BY mdaId").join(' '); }
};
