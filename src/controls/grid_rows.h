// What a grid's controller works out from its records: their order, groups and lines. Only the controller's files see it.
#pragma once
#include "controls/grid_controller.h"
#include <QHash>

struct TfwGridDataController::Rows {
    bool recordsDirty = true; // filter, order and groups
    bool linesDirty = true;
    std::vector<int> order;
    std::vector<GridGroup> groups;
    std::vector<int> parents, firstChild, nextSibling; // of a tree, by record; the last place holds the top
    std::vector<GridLine> lines;
    std::vector<int> lineOfRow;
    std::vector<int> rowOfRecord;
    int focusedRow = -1;
    int detailRecord = -1;
    QHash<std::pair<int, const TfwGridTableSummaryItem*>, Variant> sums; // by group, -1 for the footer
    std::vector<int> selected;
    bool selectedKnown = false;

    void ForgetOrder() // the same records as before
    {
        recordsDirty = linesDirty = true;
        selectedKnown = false;
        sums.removeIf([](const auto& sum) { return sum.key().first >= 0; });
    }
    void ForgetRecords()
    {
        ForgetOrder();
        sums.clear();
    }
};
