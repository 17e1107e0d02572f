// A grid's view on paper or in a PDF: all its records, as they are arranged on the screen.
#pragma once
#include "controls/grid_view.h"

class QPagedPaintDevice;

struct GridPrintOptions {
    QString title = {};
    QString origin = {}; // beside the title: whose list it is and of when
    bool shrinkToPageWidth = true; // wide views get smaller; else their columns go on beside, page after page
    bool pageNumbers = true;
};
// The usual font in pixels: points would follow the resolution of the paper, on top of the painter's scale.
QFont PaperFont();
// Answers how many pages there were. The device's page layout decides about paper and margins.
int PrintGrid(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options = {});
