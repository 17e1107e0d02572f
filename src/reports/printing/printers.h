// Reports on paper: their printers, of which each report remembers its own.
#pragma once
#include "reports/engine/pages.h"

class QPrinter;

// The one chosen last for this report, else the user's own for reports, else `fallback`.
QString GetLastPrinter(const QString& reportCode, const QString& fallback = {});
void KeepLastPrinter(const QString& reportCode, const QString& printer); // only where it isn't the user's usual one

QString GetSystemPrinter(); // empty: there is none
// An empty name is the system's printer. Throws Error when there is no such printer.
std::unique_ptr<QPrinter> OpenPrinter(const QString& name);
void SetPaper(QPrinter& printer, const ReportPages& pages);
// The pages, order and copies that the printer is set to. Throws Error when it takes nothing.
void PrintPages(const ReportPages& pages, const QString& documentName, QPrinter& printer, int currentPage = 1);
