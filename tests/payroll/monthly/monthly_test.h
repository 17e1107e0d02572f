// The sample company in May 2026 without any inputs, with the screens of the month.
#pragma once
#include "../core/payroll_test.h"
#include "payroll/monthly/package.h"

struct MonthlyTest : PayrollTest {
    MonthlyTest()
        : PayrollTest({MonthlyPart()})
    {
        GetDB().Run("DELETE FROM mdaMesData");
    }
    static void SeeOnly(const QString& hsCislo) // the people of one cost centre
    {
        GetDB().Run(
            "INSERT INTO _Params "
            "(paramId,paramGroup,paramValType,paramType,paramCode,paramValFkKod,paramValText,paramValidityFrom,paramValidityTo) SELECT "
            "REPLACE(NEWID(),'-',''),10,1,1,1010,@user,hsId,'2000-01-01','2100-01-01' FROM cisStred WHERE hsCislo=@centre",
            {{"user", GetApp().GetUserID()}, {"centre", hsCislo}});
        ShdGlob().LoadSettings();
    }
    static QString Inputs(const QString& columns) { return Rows("SELECT " + columns + " FROM mdaMesData ORDER BY mdaId").join(' '); }
};
