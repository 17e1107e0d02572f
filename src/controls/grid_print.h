// A grid's view on paper or in a PDF: all its records, as they are arranged on the screen.
#pragma once
#include "controls/grid_view.h"

class QPagedPaintDevice;

struct GridPrintOptions {
    QString title;
    bool shrinkToPageWidth = true; // wide views get smaller; else their columns go on beside, page after page
    bool pageNumbers = true;
};
// Answers how many pages there were. The device's page layout decides about paper and margins.
int PrintGrid(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options = {});
