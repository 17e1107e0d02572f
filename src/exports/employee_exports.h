// A month's employees for attendance terminals, an attendance system, and an outside ERP system.
#pragma once
#include "exports/content.h"

enum class EmployeeExport { Terminals, Attendance, Interface };
std::vector<EmployeeExport> OfferedEmployeeExports(); // to this company; none: it has no such system

struct EmployeeChoice {
    EmployeeExport kind = EmployeeExport::Terminals;
    int period = 0;
    // Of terminals
    QList<int> categories = {}; // numbers in code list 100
    bool withSalaries = false; // also those of technical staff
    bool withContract = true, withoutContract = false;
};
EmployeeChoice LastEmployeeChoice(EmployeeExport kind); // without a period
QString LastEmployeeFile(EmployeeExport kind); // empty: there was none

QString EmployeesSQL(const EmployeeChoice& choice); // those whom the user may see, by kdaId

// Writes the chosen ones, in their order, and answers how many; throws Error.
int ExportEmployees(const EmployeeChoice& choice, const std::vector<int>& employments, const QString& file);
// To the ERP system: asks before anything is written. False: it failed or wasn't wanted, and the user knows.
bool ExportEmployeesToIfs(const EmployeeChoice& choice, const std::vector<int>& employments);

// Formats
constexpr char kTerminalFormat[] = "RPVT", kAttendanceFormat[] = "ANET";
ExportContent MakeTerminalLines(const ExportBatch& batch, const std::vector<int>& employments);
ExportContent MakeAttendanceLines(const ExportBatch& batch, const std::vector<int>& employments);

ResultSet ReadChosenEmployees(const EmployeeChoice& choice, const std::vector<int>& employments); // in their order
