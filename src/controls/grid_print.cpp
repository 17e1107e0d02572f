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

class Pages {
public:
    Pages(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options)
        : view_(view)
        , device_(device)
        , options_(options)
        , theme_(PaperFont())
        , painter_(&device)
    {
        const QRectF paper = device.pageLayout().paintRect(QPageLayout::Inch);
        layout_.Arrange(view, theme_, int(paper.width() * kScreenDpi), true);
        layout_.groupBoxHeight = layout_.indicator = 0;
        const bool isCard = view.GetKind() == TfwGridView::Kind::Card;
        const double wanted = isCard ? 0 : layout_.ContentWidth();
        const double shrink = options.shrinkToPageWidth && wanted > paper.width() * kScreenDpi ? paper.width() * kScreenDpi / wanted : 1;
        painter_.scale(device.logicalDpiX() * shrink / kScreenDpi, device.logicalDpiY() * shrink / kScreenDpi);
        page_ = QRect(0, 0, int(paper.width() * kScreenDpi / shrink), int(paper.height() * kScreenDpi / shrink));
    }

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
        if (number_++ > 0) device_.newPage();
        y_ = 0;
        if (options_.pageNumbers) {
            painter_.setPen(theme_.quietText);
            theme_.DrawText(painter_, QRect(0, page_.height() - theme_.headerHeight, page_.width(), theme_.headerHeight),
                QString("Strana %1").arg(number_), Qt::AlignRight | Qt::AlignVCenter);
        }
        if (number_ > 1 || options_.title.isEmpty()) return;
        theme_.DrawPageTitle(painter_, page_.width(), options_.title, options_.origin);
        y_ = theme_.headerHeight + 6;
    }

    // Views wider than the paper go on beside: every block of lines is painted once for each strip of columns.
    void PrintLines(int bottom)
    {
        const auto& lines = view_.DataController.Lines();
        const int strips = options_.shrinkToPageWidth ? 1 : std::max(1, (layout_.ContentWidth() + page_.width() - 1) / page_.width());
        GridPainter painter(view_, layout_, theme_, page_.width());
        painter.onPaper = true;
        const int headers = layout_.bandHeight + layout_.headerHeight;
        for (size_t from = 0; from < lines.size() || from == 0;) {
            int height = y_ + headers;
            size_t to = from;
            while (to < lines.size() && (to == from || height + painter.LineHeight(lines[to]) <= bottom))
                height += painter.LineHeight(lines[to++]);
            const bool isLast = to >= lines.size(), footerFits = height + layout_.footerHeight <= bottom;
            for (int strip = 0; strip < strips; ++strip) {
                if (strip > 0) StartPage();
                painter.scroll = strip * page_.width();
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
            }
            if (isLast && layout_.footerHeight > 0 && !footerFits) {
                StartPage();
                painter.PaintFooter(painter_, QRect(0, y_, page_.width(), layout_.footerHeight));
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
            if (y_ > 0 && y_ + height > bottom) StartPage();
            for (int record : row) {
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
    QRect page_;
    int number_ = 0;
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

int PrintGrid(TfwGridView& view, QPagedPaintDevice& device, const GridPrintOptions& options)
{
    return Pages(view, device, options).Print();
}

bool IsPrinterThere(const QPrinter& printer)
{
    const bool isPreview = printer.paintEngine()->type() == QPaintEngine::Picture;
    if (isPreview || !printer.outputFileName().isEmpty()) return true;
    return printer.printerState() != QPrinter::Error && QPrinterInfo::availablePrinterNames().contains(printer.printerName());
}

void PrintOn(const QPrinter& printer, const std::function<void()>& print)
{
    const auto check = [&] {
        if (!IsPrinterThere(printer)) throw Error(QStringLiteral("Na tiskárně %1 nelze tisknout.").arg(printer.printerName()));
    };
    check();
    print();
    check();
}
