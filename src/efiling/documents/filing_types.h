// The documents that can be filed.
#pragma once
#include "efiling/filing.h"
#include "payroll/registers/repeated_values.h"

const FilingType& LookupFilingType(const QString& code); // letter case doesn't matter; throws Error for an unknown one
OfficeRecords RecordsThatFollow(); // the register
