// Reports as files. The ending says what a file becomes: PDF, HTML, a text for word processors, a workbook, or a picture of each page.
#pragma once
#include "reports/engine/pages.h"
#include <functional>

// A report's pages; tables (HTML, texts, workbooks) are written from endless ones.
using PagesSource = std::function<ReportPages(bool endless)>;

// Throws Error, also for an unknown ending. Pictures have their page's number before the ending. Answers the name of the first file.
QString SaveReport(const PagesSource& report, const QString& title, const QString& fileName, const QString& password = {});

// The same into a folder, named after the document; what an earlier export left under this name goes first. Types: 1 HTML, 2 RTF,
// 3 workbook, 4 BMP, 5 JPG, 6 TIF, 7 WMF, any other PDF.
QString ExportReportToFile(const PagesSource& report, const QString& documentName, int exportType, const QString& folder);
