/*
 * Lays the pages of a report below each other in a scrolling view, paints those in sight and finds
 * text in them. Places are kept in report units and multiplied by one scale to get pixels; Arrange
 * works out that scale and the scroll ranges again when pages, zoom or window size change.
 * Painting, the current page and jumps are derived from the scroll bar through the same page
 * height plus gap, so no page number is stored that could disagree with the view.
 */
#include "reports/printing/page_view.h"
#include "reports/engine/letters.h"
#include "shell/image_list.h"
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>
#include <cmath>

namespace {

constexpr int kGap = 12; // round the pages
constexpr double kUnitsPerInch = 2540;

// One letter for each, so that places stay the same.
QString Plain(QString text)
{
    // "Č" decomposes into C and a caron; the C is kept and folded to c, so "Čáp" becomes "cap"
    // with the same length.
    for (QChar& letter : text) {
        const QString parts = letter.decomposition();
        letter = (parts.isEmpty() ? letter : parts[0]).toCaseFolded();
    }
    return text;
}

}

std::vector<FoundText> FindInPages(const ReportPages& pages, const QString& text)
{
    std::vector<FoundText> found;
    // If nothing is left after trimming, the loop below doesn't start. An empty text would match
    // everywhere and the search would not move on.
    const QString wanted = Plain(text.trimmed());
    for (size_t page = 0; page < pages.pages.size() && !wanted.isEmpty(); ++page)
        for (const PageItem& item : pages.pages[page].items) {
            if (item.kind != PageItem::Text) continue;
            const QString letters = Plain(item.text);
            FontCache& font = FontCache::Of(item.style);
            // Goes on behind the last match, so matches don't overlap: "aa" in "aaaa" is found at
            // 0 and 2. Text that runs over two items isn't found.
            for (qsizetype at = letters.indexOf(wanted); at >= 0; at = letters.indexOf(wanted, at + wanted.size())) {
                // Places come from the plain text but widths are measured in the original, because
                // capitals and small letters differ in width.
                const double left = LeftOf(item) + font.Width(QStringView(item.text).left(at));
                const double width = font.Width(QStringView(item.text).mid(at, wanted.size()));
                found.push_back({int(page) + 1, QRectF(left, item.at.top(), width, font.height)});
            }
        }
    return found;
}

TfwPageView::TfwPageView(QWidget* parent)
    : QAbstractScrollArea(parent)
{
    setObjectName("pages");
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setCursor(QCursor(GetPicture("zoomPage").pixmap(24, 24), 10, 10));
    verticalScrollBar()->setSingleStep(40);
    horizontalScrollBar()->setSingleStep(40);
}

void TfwPageView::SetPages(const ReportPages* pages)
{
    // Arrange keeps the vertical place as far as the new pages reach; the horizontal one starts
    // again at the left edge.
    pages_ = pages;
    Arrange();
    horizontalScrollBar()->setValue(0);
}

double TfwPageView::FittingScale() const
{
    // At 96 dots per inch this is 96 / 2540, about 0.0378 pixels for a unit, so a page 21000 units
    // wide takes 794 pixels.
    const double usual = logicalDpiX() / kUnitsPerInch;
    if (!pages_ || zoom_ == Zoom::Percent100) return usual;
    if (zoom_ == Zoom::Percentage) return usual * percentage_ / 100;
    const QSizeF room = QSizeF(viewport()->size()) - QSizeF(2 * kGap, 2 * kGap);
    const double width = room.width() / pages_->size.width(), height = room.height() / pages_->size.height();
    // A window smaller than the two gaps would give a zero or negative scale; the limit of a
    // twentieth keeps it at 5 % or more.
    return std::max(zoom_ == Zoom::WholePage ? std::min(width, height) : width, usual / 20);
}

int TfwPageView::ZoomPercentage() const { return int(std::lround(scale_ * kUnitsPerInch / logicalDpiX() * 100)); }

void TfwPageView::SetZoomSetting(Zoom zoom)
{
    zoom_ = zoom;
    Arrange();
}

void TfwPageView::SetZoomPercentage(int percentage)
{
    zoom_ = Zoom::Percentage;
    percentage_ = percentage;
    Arrange();
}

// Counts from the gap above the first page, so page 1 gives 0. With pages 1000 pixels high, page 3
// gives 2 * 1012 = 2024; whoever needs the white sheet itself adds kGap.
double TfwPageView::TopOf(int page) const { return (page - 1) * (PageSize().height() + kGap); }

// What is read stays in view when its size changes.
void TfwPageView::Arrange(bool keepsMiddle)
{
    QScrollBar& down = *verticalScrollBar();
    QScrollBar& across = *horizontalScrollBar();
    // The place is taken as a number of pages, before scale_ changes: value 1518 with pages of
    // 1000 pixels is 1518 / 1012 = 1.5. At double size it comes back as 1.5 * 2012 = 3018.
    const double part = down.maximum() > 0 && scale_ > 0 && pages_ ? down.value() / (PageSize().height() + kGap) : 0;
    const double middle = (across.value() + across.pageStep() / 2.) / std::max(1, across.maximum() + across.pageStep());
    scale_ = FittingScale();
    // Without pages there is no size to work with, and PageSize would follow a null pointer.
    if (PageCount() == 0) return;
    const QSize room = viewport()->size();
    const int height = int(TopOf(PageCount() + 1)) + kGap, width = int(PageSize().width()) + 2 * kGap;
    down.setPageStep(room.height());
    down.setRange(0, std::max(height - room.height(), int(TopOf(PageCount())))); // also the last page can be brought to the top
    across.setPageStep(room.width());
    across.setRange(0, std::max(0, width - room.width()));
    // The ranges are set before the values, as a scroll bar cuts a value to its range. Moving a
    // bar can already call OnChange through scrollContentsBy; the call at the end covers a change
    // of size that moves nothing.
    down.setValue(int(std::lround(part * (PageSize().height() + kGap))));
    if (keepsMiddle) across.setValue(int(std::lround(middle * (across.maximum() + across.pageStep()) - across.pageStep() / 2.)));
    viewport()->update();
    if (OnChange) OnChange();
}

int TfwPageView::CurrentPage() const
{
    if (PageCount() == 0) return 0;
    // The page under a point half a page, or half a window if that is less, below the top edge
    // counts. With pages of 1000 and a window of 600 pixels, value 711 gives 1011 / 1012 and page
    // 1, while 712 gives page 2.
    const double seen = std::min(PageSize().height(), double(viewport()->height())) / 2;
    return std::clamp(int((verticalScrollBar()->value() + seen) / (PageSize().height() + kGap)) + 1, 1, PageCount());
}

void TfwPageView::GoToPage(int page)
{
    // Rounded up, since a pixel short of the top would still belong to the page before. Clamping
    // lets callers pass one page too many or too few.
    if (PageCount() > 0) verticalScrollBar()->setValue(int(std::ceil(TopOf(std::clamp(page, 1, PageCount())))));
}

void TfwPageView::ShowFound(const std::vector<FoundText>& found, int current)
{
    found_ = found;
    currentFound_ = current;
    viewport()->update();
    if (current < 0 || current >= int(found.size())) return;
    const FoundText& shown = found[size_t(current)];
    const QRectF place(kGap + shown.at.left() * scale_, TopOf(shown.page) + kGap + shown.at.top() * scale_, shown.at.width() * scale_,
        shown.at.height() * scale_);
    // A direction is scrolled only if the place isn't wholly in sight there, and then the place
    // goes to the middle: 2000 to 2020 in a window of 600 gives (4020 - 600) / 2 = 1710.
    for (const auto& [bar, from, to] :
        {std::tuple(verticalScrollBar(), place.top(), place.bottom()), std::tuple(horizontalScrollBar(), place.left(), place.right())})
        if (from < bar->value() || to > bar->value() + bar->pageStep()) bar->setValue(int((from + to - bar->pageStep()) / 2));
}

void TfwPageView::PaintFound(QPainter& painter, int page) const
{
    // Filled before the page is painted and in report units, as the painter is already scaled. The
    // letters therefore lie on top of the colour.
    for (size_t i = 0; i < found_.size(); ++i)
        if (found_[i].page == page)
            painter.fillRect(found_[i].at, int(i) == currentFound_ ? QColor(255, 150, 0, 130) : QColor(255, 230, 0, 90));
}

void TfwPageView::paintEvent(QPaintEvent*)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), palette().mid());
    if (PageCount() == 0) return;
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    const QSizeF size = PageSize();
    const int top = verticalScrollBar()->value();
    const double left = horizontalScrollBar()->maximum() > 0 ? kGap - horizontalScrollBar()->value()
                                                             : std::max(0., (viewport()->width() - size.width()) / 2);
    // Starts at the page that reaches the top edge and stops at the first one below the window, so
    // a long report costs no more to paint than a short one.
    for (int page = std::clamp(int(top / (size.height() + kGap)) + 1, 1, PageCount()); page <= PageCount(); ++page) {
        // Whole pixels keep the edges of the sheet sharp under antialiasing.
        const QPointF corner(std::floor(left), std::floor(TopOf(page) + kGap - top));
        if (corner.y() > viewport()->height()) break;
        painter.save();
        painter.translate(corner);
        painter.fillRect(QRectF({}, size), Qt::white);
        painter.setClipRect(QRectF({}, size));
        painter.scale(scale_, scale_);
        PaintFound(painter, page);
        PaintPage(pages_->pages[size_t(page) - 1], painter);
        painter.restore();
    }
}

// The horizontal value stays as it is, cut to the new range, instead of being centred anew.
void TfwPageView::resizeEvent(QResizeEvent*) { Arrange(false); }

void TfwPageView::scrollContentsBy(int, int)
{
    viewport()->update();
    if (OnChange) OnChange();
}

void TfwPageView::mouseReleaseEvent(QMouseEvent* event)
{
    // A button released outside the view doesn't count, so a click can be given up by dragging
    // away.
    if (viewport()->rect().contains(event->pos()) && OnClick) OnClick(event->button());
}

void TfwPageView::keyPressEvent(QKeyEvent* event)
{
    // If a whole page fits, or Ctrl is held, the keys turn pages; otherwise the scroll area moves
    // by its page step, so that no part of a large page is skipped.
    const bool wholePages = event->modifiers() & Qt::ControlModifier || PageSize().height() <= viewport()->height();
    switch (event->key()) {
    case Qt::Key_Home: return GoToPage(1);
    case Qt::Key_End: return GoToPage(PageCount());
    case Qt::Key_PageDown:
        if (wholePages) return GoToPage(CurrentPage() + 1);
        break;
    case Qt::Key_PageUp:
        if (wholePages) return GoToPage(CurrentPage() - 1);
        break;
    }
    QAbstractScrollArea::keyPressEvent(event);
}
