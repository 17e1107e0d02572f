// The sample company in May 2026 without any inputs, with the screens of the month.
#pragma once
#include "core/app_status_controller.h"
#include "payroll/monthly/package.h"
#include <payroll_test.h>

struct MonthlyTest : PayrollTest {
    MonthlyTest()
        : PayrollTest({MonthlyPart()})
    {
        GetDB().Run("DELETE FROM mdaMesData");
    }
    static void SomebodyCloses(int obdId) // while windows are open here
    {
        GetDB().Run("EXEC acpObdobi_Insert @now, 0 UPDATE cisObdobi SET obdStav=CASE WHEN obdId<@now THEN 2 ELSE 0 END,obdAktualni=CASE "
                    "WHEN obdId=@now THEN 1 ELSE 0 END",
            {{"now", obdId + 1}});
        kit::answer("OK", [] { GetApp().NotifyPackages({}, kHeartbeat); });
    }
    static QString Inputs(const QString& columns) { return Rows("SELECT " + columns + " FROM mdaMesData ORDER BY mdaId").join(' '); }
};
