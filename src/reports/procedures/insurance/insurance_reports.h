// Reports about insurance and disabled employees, and papers for their offices.
#pragma once
#include "reports/manager/report_procedure.h"

extern const ReportProcedures kDisabledQuota, kDisabledCredit;
