#include "reports/engine/tables.h"
#include "richtext/rtf.h"
#include <algorithm>
#include <map>

namespace {

constexpr double kSameRow = 150; // texts whose heights differ less stand in one row

}

// A left edge that only one text has, as beside the title, makes no column: the text goes into the one that it begins in.
PageTable ReadTable(const ReportPage& page)
{
    PageTable table;
    std::vector<const PageItem*> items;
    std::map<int, int> uses;
    for (const PageItem& item : page.items) {
        if (item.kind == PageItem::Line || item.kind == PageItem::Box) continue;
        items.push_back(&item);
        ++uses[int(item.at.left())];
    }
    for (const auto& [left, count] : uses)
        if (count > 1 || table.edges.empty()) table.edges.push_back(left);
    for (const PageItem* item : items) // the last column is as wide as its own texts, not as the heading above it
        if (int(item->at.left()) == int(table.edges.back())) table.width = std::max(table.width, item->at.right());
    std::stable_sort(items.begin(), items.end(), [](const PageItem* a, const PageItem* b) { return a->at.top() < b->at.top(); });
    for (auto begin = items.begin(); begin != items.end();) {
        const double top = (*begin)->at.top();
        const auto end = std::find_if(begin, items.end(), [&](const PageItem* item) { return item->at.top() >= top + kSameRow; });
        std::stable_sort(begin, end, [](const PageItem* a, const PageItem* b) { return a->at.left() < b->at.left(); });
        std::vector<TableCell>& row = table.rows.emplace_back();
        for (; begin != end; ++begin) {
            const auto edge = std::upper_bound(table.edges.begin(), table.edges.end(), (*begin)->at.left());
            const int column = std::max(int(edge - table.edges.begin()) - 1, row.empty() ? 0 : row.back().column + 1);
            if (!row.empty()) row.back().span = std::min(row.back().span, column - row.back().column);
            const auto end = std::lower_bound(edge, table.edges.end(), (*begin)->at.right());
            row.push_back({column, std::max(1, int(end - table.edges.begin()) - column), *begin});
        }
    }
    return table;
}

ReportPage JoinPages(const ReportPages& pages)
{
    ReportPage joined;
    size_t number = 0;
    for (const ReportPage& page : pages.pages) {
        const size_t headings = number < pages.headings.size() ? pages.headings[number] : 0;
        joined.items.insert(joined.items.end(), page.items.begin() + qsizetype(headings), page.items.end());
        ++number;
    }
    return joined;
}

QByteArray MakeHtml(const ReportPages& pages, const QString& title)
{
    QString text = "<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\"><title>" + title.toHtmlEscaped()
        + "</title><style>\ntable{border-collapse:collapse;font:9pt sans-serif}td{padding:1px 6px;vertical-align:top}\n"
          ".r{text-align:right}.c{text-align:center}.b{font-weight:bold}</style></head><body>\n";
    text += "<table>\n";
    const ReportPage joined = JoinPages(pages);
    for (const std::vector<TableCell>& row : ReadTable(joined).rows) {
        text += "<tr>";
        int next = 0;
        for (const auto& [column, span, item] : row) {
            for (; next < column; ++next) text += "<td></td>";
            next = column + span;
            QString look = item->style.align == Qt::AlignRight ? "r" : item->style.align == Qt::AlignHCenter ? "c" : "";
            if (item->style.bold) look += look.isEmpty() ? "b" : " b";
            text += "<td";
            if (span > 1) text += QStringLiteral(" colspan=\"%1\"").arg(span);
            if (!look.isEmpty()) text += " class=\"" + look + '"';
            text += '>' + item->text.toHtmlEscaped().replace('\n', "<br>");
            if (item->kind == PageItem::Image)
                text += QStringLiteral("<img style=\"width:%1mm;height:%2mm\" src=\"data:image/png;base64,%3\">")
                            .arg(item->at.width() / 100)
                            .arg(item->at.height() / 100)
                            .arg(QString::fromLatin1(EncodePicture(item->picture, "PNG").toBase64()));
            text += "</td>";
        }
        text += "</tr>\n";
    }
    return (text + "</table>\n</body></html>\n").toUtf8();
}

QByteArray MakeRtf(const ReportPages& pages, const QString& title)
{
    constexpr double kTwips = 1440 / 2540.;
    constexpr int kMargin = 1000;
    QString text =
        "{\\rtf1\\ansi\\ansicpg1250\\uc1\\deff0{\\fonttbl{\\f0\\fswiss Liberation Sans;}}{\\info{\\title " + EscapeRtf(title) + "}}\n";
    const double width = pages.size.width(), height = pages.size.height();
    text +=
        QStringLiteral("\\paperw%1\\paperh%2").arg(int(width * kTwips)).arg(int(height * kTwips)) + (width > height ? "\\landscape" : "");
    for (const char* side : {"l", "r", "t", "b"}) text += QStringLiteral("\\marg%1%2").arg(side).arg(int(kMargin * kTwips));
    text += "\\fs16\n"; // empty cells too, else they make their rows higher
    bool isFirst = true;
    for (const ReportPage& page : pages.pages) {
        if (!std::exchange(isFirst, false)) text += "{\\pard\\fs2\\page\\par}\n";
        const PageTable table = ReadTable(page);
        for (const std::vector<TableCell>& row : table.rows) {
            // Cells, not tabs: a text that is too long for its place would move the figures behind it into other columns.
            QString edges, cells;
            int next = 0, edge = 0;
            const auto endCell = [&](int column, double right = 0) {
                if (column < int(table.edges.size())) right = table.Left(column);
                edge = std::max(edge + 1, int((right - table.Left(0)) * kTwips));
                edges += QStringLiteral("\\cellx%1").arg(edge);
                cells += "\\cell";
                next = column;
            };
            for (const auto& [column, span, item] : row) {
                if (column > next) {
                    cells += "\\pard\\intbl";
                    endCell(column);
                }
                const char* const align = item->style.align == Qt::AlignRight ? "\\qr"
                    : item->style.align == Qt::AlignHCenter                   ? "\\qc"
                                                                              : "";
                cells +=
                    QStringLiteral("\\pard\\intbl%1{\\fs%2%3 ").arg(align).arg(item->style.size * 2).arg(item->style.bold ? "\\b" : "");
                if (item->kind == PageItem::Image)
                    cells += QStringLiteral("{\\pict\\pngblip\\picwgoal%1\\pichgoal%2 ")
                                 .arg(int(item->at.width() * kTwips))
                                 .arg(int(item->at.height() * kTwips))
                        + QString::fromLatin1(EncodePicture(item->picture, "PNG").toHex()) + '}';
                cells += EscapeRtf(item->text) + '}';
                endCell(column + span, item->at.right());
            }
            text += "\\trowd\\trgaph30" + edges + cells + "\\row\n";
        }
    }
    text += "\\pard\\par";
    return (text + '}').toLatin1();
}
