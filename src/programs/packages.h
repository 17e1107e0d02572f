// What the program is made of. The test that looks through all of it takes the same.
#pragma once
#include "admin/package.h"
#include "admin/tools/overviews.h"
#include "admin/tools/package.h"
#include "efiling/screens/package.h"
#include "exports/screens/package.h"
#include "imports/screens/package.h"
#include "payroll/monthly/package.h"
#include "personnel/screens/package.h"
#include "plants/screens/package.h"
#include "reports/designer/package.h"
#include "reports/printing/program_reports.h"
#include "surveys/screens/package.h"

inline std::vector<PackagePart> PayrollParts()
{
    return {MonthlyPart(), ReportsPart(), ReportDesignPart(), ImportsPart(), ExportsPart(), FilingsPart(), SurveysPart(), PlantsPart()};
}

inline void RegisterOtherPackages() // behind the payroll's
{
    RegisterPersonnelPackage();
    RegisterAdministrationPackage({AdministrationToolsPart()});
    RegisterOverviewPackage();
}
