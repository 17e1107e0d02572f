/*
 * Prints a grid view on a paged device, shrinking wide lists down to a limit and then spreading
 * their columns over several pages. Pages measures the paper, settles the scale, arranges the
 * layout for it and then paints a whole-view picture, cards or lines through GridPainter.
 * Everything after the scale is set counts in layout pixels, and the current page number and
 * vertical position are shared by all the painting steps. LayPaper may turn the page, so it has to
 * run before PrintGrid, which reads the paper's size at its start.
 */
#include "controls/grid_print.h"
#include "base/error.h"
#include "controls/grid_painter.h"
#include <QApplication>
#include <QPageLayout>
#include <QPagedPaintDevice>
#include <QPaintEngine>
#include <QPrinter>
#include <QPrinterInfo>
#include <algorithm>

namespace {
constexpr int kScreenDpi = 96; // what layout and painter count in
// The paper font's 12 pixels at 96 to the inch are 9 points, hence 6 / 9.
constexpr double kMostShrunk = 6. / 9; // to letters of 6 points

QRectF PaperOf(const QPagedPaintDevice& device) // in the pixels of the layout
{
    return {QPointF(), device.pageLayout().paintRect(QPageLayout::Inch).size() * kScreenDpi};
}

void Arrange(GridLayout& layout, TfwGridView& view, const GridTheme& theme, int width)
{
    layout.Arrange(view, theme, width, true);
    // Cleared only after arranging, so that paper gives no room to the group box or the indicator.
    layout.groupBoxHeight = layout.indicator = 0;
}

// How much smaller the list must be for all its columns to fit.
double Shrink(GridLayout& layout, TfwGridView& view, const GridTheme& theme, const QPagedPaintDevice& device)
{
    const double width = PaperOf(device).width();
    Arrange(layout, view, theme, int(width));
    // Cards go on below in further rows, so they are never shrunk. A list is never enlarged
    // either, and the inner max keeps a layout without columns from dividing by zero.
    return view.GetKind() == TfwGridView::Kind::Card ? 1 : std::min(1., width / std::max(1, layout.ContentWidth()));
}

class Pages {
public:
    Pages(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options)
        : view_(view)
        , device_(device)
        , options_(options)
        , theme_(PaperFont())
    {
        const QRectF paper = PaperOf(device);
        if (std::min(paper.width(), paper.height()) < kScreenDpi) // an inch: or the list would take hundreds of pages
            throw Error(QStringLiteral("Okraje nenechávají na stránce místo. Zmenšete je v nastavení strany."));
        // Shrink leaves the layout arranged for the unshrunk paper, which is kept when the result
        // is 1. On paper 700 wide, content of 1000 gives 0.7 and fits; content of 1400 would need
        // 0.5, gets 0.667 and is divided into strips.
        const double shrink = std::max(Shrink(layout_, view, theme_, device), kMostShrunk);
        // The page grows as the scale falls: 700 / 0.7 is 1000. The width is rounded because
        // losing a pixel to truncation could split a list that just fits; the height is cut down
        // to stay on the paper.
        page_ = QRect(0, 0, qRound(paper.width() / shrink), int(paper.height() / shrink));
        if (shrink < 1) Arrange(layout_, view, theme_, page_.width());
        painter_.begin(&device);
        // From layout pixels to device dots: at 1200 dpi and a shrink of 0.7 one pixel becomes
        // 8.75 dots.
        painter_.scale(device.logicalDpiX() * shrink / kScreenDpi, device.logicalDpiY() * shrink / kScreenDpi);
    }

    // Returns the number of pages started. A view that paints itself whole takes just the first
    // one.
    int Print()
    {
        const int footer = options_.pageNumbers ? theme_.headerHeight : 0;
        StartPage();
        painter_.setFont(theme_.font);
        const int height = std::min(page_.height() - footer - y_, page_.width() * 2 / 3); // a chart is no tower
        if (view_.PaintWhole(painter_, QRect(0, y_, page_.width(), height))) return number_;
        if (view_.GetKind() == TfwGridView::Kind::Card)
            PrintCards(page_.height() - footer);
        else
            PrintLines(page_.height() - footer);
        return number_;
    }

private:
    void StartPage()
    {
        // The device already stands on its first page once painting begins, so only later ones are
        // asked for.
        if (number_++ > 0) device_.newPage();
        y_ = 0;
        if (options_.pageNumbers) {
            painter_.setPen(theme_.quietText);
            theme_.DrawText(painter_, QRect(0, page_.height() - theme_.headerHeight, page_.width(), theme_.headerHeight),
                QString("Strana %1").arg(number_), Qt::AlignRight | Qt::AlignVCenter);
        }
        // The title stands on the first page alone; elsewhere content starts at 0.
        if (number_ > 1 || options_.title.isEmpty()) return;
        theme_.DrawPageTitle(painter_, page_.width(), options_.title, options_.origin);
        y_ = theme_.headerHeight + 6;
    }

    struct Strip {
        int scroll = 0, end = 0; // of the middle columns; where its last one ends on the page
    };
    // The columns that a page takes whole, beside those that stand on every page.
    std::vector<Strip> Strips() const
    {
        using Part = GridLayout::Part;
        if (layout_.ContentWidth() <= page_.width()) return {{0, page_.width()}};
        std::vector<QRect> cells, bands;
        for (const GridLayout::Cell& cell : layout_.cells)
            if (cell.part == Part::Middle) cells.push_back(cell.rect);
        for (const GridLayout::Band& band : layout_.bands)
            if (band.part == Part::Middle) bands.push_back(band.rect);
        const auto areCut = [](const std::vector<QRect>& places, int x) {
            // An edge is no cut: a place from 100 to 199 is cut by 101 to 199, but not by 100 or
            // 200, as QRect's right is its last pixel.
            return std::ranges::any_of(places, [x](const QRect& place) { return place.left() < x && x <= place.right(); });
        };
        std::vector<Strip> strips;
        if (cells.empty()) return {{0, page_.width()}};
        const int first = std::ranges::min(cells, {}, &QRect::left).left(), last = std::ranges::max(cells, {}, &QRect::right).right() + 1;
        const int place = layout_.ToScreen(first, Part::Middle, 0, page_.width());
        // What is left for middle columns between the fixed parts; at least 1, so that the loop
        // below always moves on.
        const int room = std::max(1, layout_.PartArea(Part::Middle, page_.width(), page_).right() + 1 - place);
        for (int from = first; from < last;) {
            const auto farthest = [&](const std::vector<QRect>& whole) {
                int end = from;
                for (const QRect& cell : cells)
                    if (const int x = cell.right() + 1; x > end && x - from <= room && !areCut(cells, x) && !areCut(whole, x)) end = x;
                return end;
            };
            int to = farthest(bands);
            // With room for 600, bands that end after 250 are ignored and the strip is filled by
            // whole columns.
            if ((to - from) * 2 < room) to = farthest({}); // a band as wide as the page would leave others half empty
            // No column ends within the room, so it is cut: one of 1500 with room for 600 gives
            // strips at 0, 600 and 1200.
            if (to == from) to = from + room;
            strips.push_back({from - first, place + to - from});
            from = to;
        }
        return strips;
    }

    void PaintOn(const Strip& strip, GridPainter& painter, const std::function<void()>& paint)
    {
        painter.scroll = strip.scroll;
        painter_.save();
        // Hides the beginning of the next strip's column. With a fixed right part there is no
        // clipping, or those columns would vanish too.
        if (strip.end < page_.width() && layout_.PartArea(GridLayout::Part::Right, page_.width(), page_).isEmpty())
            painter_.setClipRect(QRect(0, 0, strip.end, page_.height()));
        paint();
        painter_.restore();
    }

    // Views wider than the paper go on beside: every block of lines is painted once for each strip of columns.
    void PrintLines(int bottom)
    {
        const auto& lines = view_.DataController.Lines();
        const std::vector<Strip> strips = Strips();
        GridPainter painter(view_, layout_, theme_, page_.width());
        painter.onPaper = true;
        const int headers = layout_.bandHeight + layout_.headerHeight;
        // An empty list still gets a page with headers; the loop ends by the return below.
        for (size_t from = 0; from < lines.size() || from == 0;) {
            int height = y_ + headers;
            size_t to = from;
            // The first line is taken even if it is higher than the page, or the loop would never
            // get past it. With headers of 40, lines of 20 and a bottom at 1000, 48 lines fit.
            while (to < lines.size() && (to == from || height + painter.LineHeight(lines[to]) <= bottom))
                height += painter.LineHeight(lines[to++]);
            const bool isLast = to >= lines.size(), footerFits = height + layout_.footerHeight <= bottom;
            for (const Strip& strip : strips) {
                // The first strip has scroll 0 and uses the page already started. Later ones begin
                // at the top of their own, without the title.
                if (strip.scroll > 0) StartPage();
                PaintOn(strip, painter, [&] {
                    int y = y_;
                    painter.PaintHeaders(painter_, QRect(0, y, page_.width(), headers));
                    y += headers;
                    for (size_t line = from; line < to; ++line) {
                        const int lineHeight = painter.LineHeight(lines[line]);
                        painter.PaintLine(painter_, lines[line], QRect(0, y, page_.width(), lineHeight));
                        y += lineHeight;
                    }
                    if (isLast && layout_.footerHeight > 0 && footerFits)
                        painter.PaintFooter(painter_, QRect(0, y, page_.width(), layout_.footerHeight));
                });
            }
            // A footer that did not fit below the last lines gets further pages, one for each
            // strip and without headers.
            for (const Strip& strip : strips) {
                if (!isLast || layout_.footerHeight == 0 || footerFits) break;
                StartPage();
                PaintOn(strip, painter, [&] { painter.PaintFooter(painter_, QRect(0, y_, page_.width(), layout_.footerHeight)); });
            }
            if (isLast) return;
            from = to;
            StartPage();
        }
    }

    void PrintCards(int bottom)
    {
        GridPainter painter(view_, layout_, theme_, page_.width());
        painter.onPaper = true;
        const size_t across = size_t(layout_.CardsAcross(page_.width()));
        const std::vector<int>& records = view_.DataController.Order();
        for (size_t from = 0; from < records.size(); from += across) {
            const std::span row(records.data() + from, std::min(across, records.size() - from));
            int height = 0, x = 0;
            for (int record : row) height = std::max(height, painter.CardHeight(record));
            // At the top of a page a row is painted even if it is too high, since a new page would
            // give it no more room.
            if (y_ > 0 && y_ + height > bottom) StartPage();
            for (int record : row) {
                // Each card keeps its own height; the tallest one only decides where the next row
                // starts.
                painter.PaintCard(painter_, record, QRect(x, y_, layout_.cardWidth, painter.CardHeight(record)));
                x += layout_.cardWidth + layout_.cardGap;
            }
            y_ += height + layout_.cardGap;
        }
    }

    TfwGridView& view_;
    QPagedPaintDevice& device_;
    const GridPrintOptions& options_;
    GridTheme theme_;
    GridLayout layout_;
    QPainter painter_;
    // In layout pixels, already enlarged by the shrink, with its origin at the printable area's
    // corner.
    QRect page_;
    int number_ = 0;
    // Where the next content goes on the current page; StartPage resets it.
    int y_ = 0;
};
}

QFont PaperFont()
{
    constexpr int kPixels = 12; // however large the letters on the screen are
    QFont font = QApplication::font();
    font.setPixelSize(kPixels);
    return font;
}

void LayPaper(TfwGridView& view, QPagedPaintDevice& device)
{
    GridLayout layout;
    // Turned only when the strongest shrinking would still not fit all columns. Cards report 1 and
    // so leave the orientation alone.
    if (Shrink(layout, view, GridTheme(PaperFont()), device) < kMostShrunk) device.setPageOrientation(QPageLayout::Landscape);
}

int PrintGrid(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options)
{
    // The temporary ends its painter as it is destroyed, so the document is finished when the page
    // count reaches the caller.
    return Pages(view, device, options).Print();
}

bool IsPrinterThere(const QPrinter& printer)
{
    // While a print preview gathers its pages, the printer's engine is a picture; neither that nor
    // output to a file needs a device.
    const bool isPreview = printer.paintEngine()->type() == QPaintEngine::Picture;
    if (isPreview || !printer.outputFileName().isEmpty()) return true;
    return printer.printerState() != QPrinter::Error && QPrinterInfo::availablePrinterNames().contains(printer.printerName());
}

// Throws when the printer is unavailable before or after printing, so an error may come when some
// pages are already out. An exception from print itself passes through and skips the second check.
void PrintOn(const QPrinter& printer, const std::function<void()>& print)
{
    const auto check = [&] {
        if (!IsPrinterThere(printer)) throw Error(QStringLiteral("Na tiskárně %1 nelze tisknout.").arg(printer.printerName()));
    };
    check();
    print();
    check();
}
