// Papers of a whole year: taxes, wage sheets, pension records.
#pragma once
#include "reports/manager/report_procedure.h"

extern const ReportProcedures kIncomeOverviews, kPensionPapers, kTaxCertificates, kTaxSettlements, kTaxStatements, kWageContributions,
    kWageSheets, kWageSheetsByMonth;
