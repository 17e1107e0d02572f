// What the statisticians get of the surveys of earnings (src/surveys).
#pragma once
#include "exports/content.h"

constexpr char kEarningsFormat[] = "ISPV", kSalaryFormat[] = "ISP";
ExportContent MakeEarningsDocument(const ExportBatch& batch, const std::vector<int>& ids);
ExportContent MakeSalaryDocument(const ExportBatch& batch, const std::vector<int>& ids);

// As their schemas are called. Throws Error while the setting is empty, and names it: worth asking before the user types anything.
QString EarningsNamespace(int period);
QString SalaryNamespace(const QString& ofSurvey = {}); // which the employer's row may have
