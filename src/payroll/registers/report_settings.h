// The user's settings of reports: those that he chose last, selections that he keeps under names, printers.
#pragma once
#include "base/ini_file.h"

IniFile GetReportsIni();
