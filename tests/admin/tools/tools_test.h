// The sample company with the screens of the administration's tools.
#pragma once
#include "../../payroll/core/payroll_test.h"
#include "admin/package.h"
#include "admin/tools/package.h"
#include "payroll/monthly/package.h"

struct ToolsTest : PayrollTest {
    ToolsTest()
        : PayrollTest({MonthlyPart()})
    {
        RegisterAdministrationPackage({AdministrationToolsPart()});
    }
};
