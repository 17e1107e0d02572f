// Settings that documents need and no company has from the beginning.
#pragma once
#include <QString>

enum class GlobalSetting { EarningsNamespace = 14005, SalaryNamespace = 14006, PlantPhrase = 14007 };
QString RequireSetting(GlobalSetting setting); // throws Error that says where it is filled in, and by whom
