// Settings that documents need and no company has from the beginning.
#pragma once
#include <QString>

enum class GlobalSetting { ReportGateway = 14002, EarningsNamespace = 14005, SalaryNamespace = 14006, PlantPhrase = 14007 };
QString RequireSetting(GlobalSetting setting); // throws Error(WhyMissing(setting)) where there is none
QString WhyMissing(GlobalSetting setting); // where it is filled in, and by whom
