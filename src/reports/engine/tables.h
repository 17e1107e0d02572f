// Endless pages read as tables, for whatever has cells instead of places.
#pragma once
#include "reports/engine/pages.h"

struct TableCell {
    int column, span;
    const PageItem* item;
};
struct PageTable {
    std::vector<double> edges; // left ones of the columns
    std::vector<std::vector<TableCell>> rows;
    double width = 0;

    double Left(int column) const { return column < int(edges.size()) ? edges[size_t(column)] : width; }
};
PageTable ReadTable(const ReportPage& page);
ReportPage JoinPages(const ReportPages& pages); // endless ones, without the headings that they repeat

QByteArray MakeHtml(const ReportPages& pages, const QString& title);
QByteArray MakeRtf(const ReportPages& pages, const QString& title);
QByteArray MakeWorkbook(const ReportPages& pages, const QString& title);
