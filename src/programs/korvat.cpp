// The program that payroll offices work with.
#include "admin/package.h"
#include "admin/tools/overviews.h"
#include "admin/tools/package.h"
#include "efiling/screens/package.h"
#include "exports/screens/package.h"
#include "forms/forms_impl.h"
#include "imports/screens/package.h"
#include "payroll/monthly/package.h"
#include "personnel/screens/package.h"
#include "plants/screens/package.h"
#include "reports/designer/package.h"
#include "reports/printing/program_reports.h"
#include "shell/start.h"
#include "surveys/screens/package.h"
#include <QApplication>

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    RegisterPayrollPackage(
        {MonthlyPart(), ReportsPart(), ReportDesignPart(), ImportsPart(), ExportsPart(), FilingsPart(), SurveysPart(), PlantsPart()});
    RegisterPersonnelPackage();
    RegisterAdministrationPackage({AdministrationToolsPart()});
    RegisterOverviewPackage();
    return RunProgram(app, {.screens = CreateFormRegistry, .reportManager = CreateReportManager});
}
