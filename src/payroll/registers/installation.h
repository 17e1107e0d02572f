// What depends on the customer beside his rules (payroll/calc/customer_rules.h): his wage codes, his accounting interface, and settings of
// reports.
#pragma once
#include "base/ini_file.h"

class DataSet;

QString GetKodZakaznika(); // "4ALL" for most
bool UpdateWageCodeVisibility(); // mdkodKl_Zobraz of the codes that only some customers have; false after an error, which was shown
IniFile GetReportsIni(); // the user's settings of reports
bool IsIfsItem(const QString& item); // the outside accounting system takes it
bool IsDataSetFiltered(DataSet& dataSet);
