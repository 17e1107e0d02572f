/*
 * Finds the printer for a report, opens it and paints the report's pages on it. OpenPrinter and
 * SetPaper prepare a QPrinter, and PrintPages then follows the range, order and copies set on it,
 * repeating pages itself where the printer can't. A missing printer, an empty choice of pages or a
 * refused job ends in an Error.
 */
#include "reports/printing/printers.h"
#include "base/error.h"
#include "base/ini_file.h"
#include "controls/grid_print.h"
#include "core/databases.h"
#include "core/tools.h"
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>
#include <algorithm>

namespace {

QString LastPrinters() { return QString::fromLatin1(kRegistryKey) + "\\LastPrinter"; }

// Page numbers count from 1. A range of 2 to 4 in a report of 10 pages gives 2, 3, 4, or 4, 3, 2
// with the last page first. A fromPage of 0 means that no range was set, and takes every page.
std::vector<int> ChosenPages(const QPrinter& printer, int count, int currentPage)
{
    std::vector<int> chosen;
    for (int page = 1; page <= count; ++page) {
        const bool isInRange = printer.fromPage() == 0 || (page >= printer.fromPage() && page <= printer.toPage());
        if (printer.printRange() == QPrinter::CurrentPage ? page == currentPage : printer.printRange() != QPrinter::PageRange || isInRange)
            chosen.push_back(page);
    }
    if (printer.pageOrder() == QPrinter::LastPageFirst) std::reverse(chosen.begin(), chosen.end());
    return chosen;
}

}

QString GetLastPrinter(const QString& reportCode, const QString& fallback)
{
    QString name = RegistryValues::ReadString(LastPrinters(), reportCode);
    if (name.isEmpty()) name = GetTools().ReadIniValue("DefaultPrinter", "Name").ToText();
    return name.isEmpty() ? fallback : name;
}

void KeepLastPrinter(const QString& reportCode, const QString& printer)
{
    // Deleted first, so that GetLastPrinter below answers with the usual printer and not with this
    // report's old one. Without a value of its own, the report follows later changes of the usual
    // printer.
    RegistryValues::DeleteValue(LastPrinters(), reportCode);
    if (printer.compare(GetLastPrinter(reportCode, GetSystemPrinter()), Qt::CaseInsensitive) != 0)
        RegistryValues::WriteString(LastPrinters(), reportCode, printer);
}

QString GetSystemPrinter()
{
    const QString chosen = QPrinterInfo::defaultPrinterName();
    return chosen.isEmpty() ? QPrinterInfo::availablePrinterNames().value(0) : chosen;
}

std::unique_ptr<QPrinter> OpenPrinter(const QString& name)
{
    const QStringList known = QPrinterInfo::availablePrinterNames();
    if (known.isEmpty()) throw Error(QStringLiteral("Na tomto počítači není žádná tiskárna."));
    if (!name.isEmpty() && !known.contains(name)) throw Error(QStringLiteral("Tiskárna %1 není k dispozici. Vyberte jinou.").arg(name));
    auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    if (!name.isEmpty()) printer->setPrinterName(name);
    return printer;
}

void SetPaper(QPrinter& printer, const ReportPages& pages)
{
    // The paper is given upright and turned by the orientation: a page of 29700 x 21000 hundredths
    // of a millimetre becomes 210 x 297 mm, Landscape.
    const bool isAcross = pages.size.width() > pages.size.height();
    const QPageSize paper((isAcross ? pages.size.transposed() : pages.size) / 100, QPageSize::Millimeter);
    printer.setFullPage(true);
    printer.setPageSize(paper);
    printer.setPageOrientation(isAcross ? QPageLayout::Landscape : QPageLayout::Portrait);
}

void PrintPages(const ReportPages& pages, const QString& documentName, QPrinter& printer, int currentPage)
{
    const std::vector<int> chosen = ChosenPages(printer, int(pages.pages.size()), currentPage);
    if (chosen.empty()) throw Error(QStringLiteral("Sestava nemá stránky, které se mají vytisknout."));
    const bool isFile = !printer.outputFileName().isEmpty();
    // Pages are repeated here only for a printer that can't make copies itself; a file gets one
    // copy.
    const int copies = printer.supportsMultipleCopies() || isFile ? 1 : printer.copyCount();
    // Three copies of pages 1 and 2: collated, three rounds give 1 2 1 2 1 2; otherwise one round
    // gives 1 1 1 2 2 2.
    const int times = printer.collateCopies() ? 1 : copies; // of each page in turn
    printer.setDocName(documentName);
    printer.setFullPage(true);
    const Error refused(QStringLiteral("Sestavu nelze vytisknout: %1").arg(isFile ? printer.outputFileName() : printer.printerName()));
    QPainter painter;
    if (!IsPrinterThere(printer) || !painter.begin(&printer)) throw refused;
    // From hundredths of a millimetre, 2540 to an inch, to dots: at 600 dpi a width of 21000
    // becomes about 4961.
    const double scale = printer.resolution() / 2540.;
    painter.scale(scale, scale);
    bool isFirst = true;
    for (int copy = 0; copy < copies / times; ++copy)
        for (const int page : chosen)
            for (int i = 0; i < times; ++i) {
                // begin() has already opened the first page, so newPage() is called before each
                // later one; calling it at once would leave a blank sheet.
                if (!std::exchange(isFirst, false) && !printer.newPage()) throw refused;
                PaintPage(pages.pages[size_t(page) - 1], painter);
            }
    if (!painter.end() || !IsPrinterThere(printer)) throw refused;
}
