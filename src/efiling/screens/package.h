// Filings: what the program's start needs of them.
#pragma once
#include "payroll/core/package.h"

PackagePart FilingsPart();
