// A grid's view on paper or in a PDF: all its records, as they are arranged on the screen.
#pragma once
#include "controls/grid_view.h"
#include <functional>

class QPagedPaintDevice;
class QPrinter;

struct GridPrintOptions {
    QString title = {};
    QString origin = {}; // beside the title: whose list it is and of when
    bool pageNumbers = true;
};
// The usual font in pixels: points would follow the resolution of the paper, on top of the painter's scale.
QFont PaperFont();
// Lays the paper across for a wide list; whoever prints may turn it back.
void LayPaper(TfwGridView& view, QPagedPaintDevice& device);
// Answers how many pages there were. The device's page layout decides about paper and margins. A wide list gets smaller, to letters of
// 6 points at most; then its columns go on beside, with those that are fixed on every page.
int PrintGrid(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options = {});

// False: the print service has died, perhaps while a dialog was open. It would take all pages without a word. Files and previews need none.
bool IsPrinterThere(const QPrinter& printer);
void PrintOn(const QPrinter& printer, const std::function<void()>& print); // throws Error when nothing came of it
