// Some companies let a program of their own make workbooks: it finds the request in the database and answers there.
#pragma once
#include "reports/manager/catalogue.h"
#include "reports/manager/report.h"

constexpr int kGeneratorSetting = 51; // of group 0: the program's path

// Answers where the workbook lies; empty when there is none, and then the user knows why.
QString OrderWorkbook(const QString& program, const StoredReport& stored, int language, const Report& report);
