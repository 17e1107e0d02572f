// Exports a grid to a file that the user chooses, or opens it at once with its program.
#pragma once
#include "controls/grid_export.h"

class TfwGrid;

void ExportGrid(TfwGrid& grid, GridExport format, bool open, const QString& title); // errors are shown
