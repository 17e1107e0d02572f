// Writes a grid's view to a file: all its records, with the headings, groups and sums that it shows.
#pragma once
#include "controls/grid_view.h"

enum class GridExport { Workbook, Html, Xml, Text }; // menus hold these numbers
QString GridExportExtension(GridExport format); // "XLSX"

QStringList DistinctCaptions(const std::vector<TfwGridColumn*>& items); // equal ones with their band's before them

// Throws Error; then a file that was there before is still as it was.
void SaveGridAs(TfwGridView& view, GridExport format, const QString& file);
