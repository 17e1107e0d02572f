// Filings: what the program's start needs of them.
#pragma once
#include "payroll/screens/package.h"

PackagePart FilingsPart();
