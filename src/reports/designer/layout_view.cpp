/*
 * Shows a layout document on a zoomable page and turns mouse, keys and drops into changes of it.
 * Refresh reads each element of the bands into drawn_ and draws the unselected ones into resting_;
 * the selected ones are drawn anew at each paint, so a drag needn't rebuild the rest. While
 * elements, edges or a band are dragged, the document stays as it was: the change is kept in
 * change_ or bandHeight_, and FinishDrag hands it over on release. Lengths are drawing units and
 * meet pixels through scale_ and Corner, so whatever changes the layout or the selection must be
 * followed by Refresh.
 */
#include "reports/designer/layout_view.h"
#include "base/error.h"
#include "base/formats.h"
#include "reports/engine/letters.h"
#include <QApplication>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QRegularExpression>
#include <QScrollBar>
#include <algorithm>
#include <cmath>

namespace {

// Drawing units are hundredths of a millimetre, and an inch has 25.4 mm. At 96 dots per inch and
// 100 % this makes scale_ about 0.0378, so a millimetre takes 3.78 pixels.
constexpr double kUnitsPerInch = 2540;
// kReach counts to either side of a point, so a handle drawn 5 pixels wide can be caught within 4
// pixels of its middle. Being pixels, these have to be divided by scale_ before they are compared
// with places in the drawing.
constexpr int kRuler = 18, kGap = 10, kHandle = 5, kReach = 4; // pixels
constexpr int kMinZoom = 50, kMaxZoom = 300, kZoomStep = 10;
const QColor kBlue(38, 110, 190), kHeadingColour(232, 238, 245), kSelectedHeading(198, 218, 242), kFaint(205, 212, 220), kRed(200, 40, 40);

// Bands inside a list get the name of its data set in front, since several lists can have bands of
// the same kind.
QString BandCaption(const LayoutDocument& document, const NodePath& path)
{
    const QString list = document.ListOf(path), kind = PartCaption(document.At(path).kind);
    return list.isEmpty() ? kind : list + " – " + kind;
}

// Names of fields are longer than their values: without that of the set, and cut at the end, they still tell something.
void ShortenNames(PageItem& item, QString& text)
{
    // The set and its dot are dropped and a sum is kept: "[Orders.Total]" becomes "[Total]", and
    // "[sum(Orders.Total)]" becomes "[sum(Total)]". Brackets holding more than such a name stay as
    // they are.
    static const QRegularExpression kSet(R"(\[(sum\()?\w+\.(\w+\)?)\])");
    text.replace(kSet, "[\\1\\2]");
    // A text too wide for its element would lose its beginning if it were aligned right or
    // centred. The item is the caller's copy, so the element keeps its own alignment.
    if (FontCache::Of(item.style).Width(text) > item.at.width()) item.style.align = Qt::AlignLeft;
}

}

// A kind that is not in the table is returned as it is, so an unknown part still has a caption.
QString PartCaption(const QString& kind)
{
    struct Caption {
        const char *kind, *czech, *english;
    };
    constexpr Caption kCaptions[] = {{"FwReport", "Sestava", "Report"}, {"PageHeader", "Záhlaví stránky", "Page header"},
        {"PageFooter", "Zápatí stránky", "Page footer"}, {"Title", "Úvod", "Title"}, {"Summary", "Závěr", "Summary"},
        {"List", "Seznam", "List"}, {"Header", "Záhlaví", "Header"}, {"Row", "Řádek", "Row"},
        {"GroupHeader", "Záhlaví skupiny", "Group header"}, {"GroupFooter", "Zápatí skupiny", "Group footer"},
        {"Footer", "Zápatí", "Footer"}, {"Empty", "Když nejsou data", "Without data"}, {"Text", "Text", "Text"},
        {"Rich", "Formátovaný text", "Rich text"}, {"Line", "Čára", "Line"}, {"Box", "Rámeček", "Box"},
        {"Check", "Zaškrtávací pole", "Check box"}, {"Image", "Obrázek", "Image"}, {"Code", "Čárový nebo QR kód", "Bar or QR code"}};
    for (const Caption& known : kCaptions)
        if (kind == QLatin1StringView(known.kind)) return InLanguage(known.czech, known.english);
    return kind;
}

TfwLayoutView::TfwLayoutView(LayoutDocument& document, SampleTexts& samples, QWidget* parent)
    : QAbstractScrollArea(parent)
    , document_(document)
    , samples_(samples)
{
    setObjectName("layoutPage");
    setFocusPolicy(Qt::StrongFocus);
    // Without tracking, moves would come only while a button is held, and ShowCursor could not
    // react to what lies under the mouse.
    viewport()->setMouseTracking(true);
    viewport()->setAcceptDrops(true);
    setAcceptDrops(true);
    verticalScrollBar()->setSingleStep(30);
    horizontalScrollBar()->setSingleStep(30);
    SetZoom(100);
}

// Keeps the point in the middle of the window where it is, as far as the scroll bars allow. Values
// outside the limits are clamped, so callers may add or subtract steps freely.
void TfwLayoutView::SetZoom(int percentage)
{
    zoom_ = std::clamp(percentage, kMinZoom, kMaxZoom);
    // This has to be read with the old scale, before the next line replaces it. On the first call
    // there is no scale yet, and so no middle to keep.
    const QPointF middle = scale_ > 0 ? ToDrawing(viewport()->rect().center()) : QPointF();
    scale_ = logicalDpiX() / kUnitsPerInch * zoom_ / 100;
    ArrangeBars();
    // The ranges must fit the new scale before the bars are moved, or their values would be cut to
    // the old ones. If the old middle now lies 120 pixels right of the centre, the bar goes 120
    // further.
    if (!middle.isNull()) {
        const QPointF now = ToView(middle) - viewport()->rect().center();
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + int(now.x()));
        verticalScrollBar()->setValue(verticalScrollBar()->value() + int(now.y()));
    }
    viewport()->update();
}

void TfwLayoutView::SetShowsValues(bool values)
{
    showsValues_ = values;
    Refresh();
}

// Has to run after each change of the layout or the selection: the paths in drawn_ are numbers of
// children, and resting_ leaves out just those elements that were selected at this time. It also
// ends a drag that is under way.
void TfwLayoutView::Refresh()
{
    drag_ = Drag::None;
    // The samples are prepared for the whole layout before single elements are asked for below.
    if (showsValues_) samples_.Prepare(document_.Layout());
    drawn_.clear();
    resting_.items.clear();
    for (const BandPlace& band : document_.Bands()) {
        const std::vector<LayoutNode>& elements = document_.At(band.path).children;
        for (size_t i = 0; i < elements.size(); ++i) {
            // Places of elements count from the margin and from the top of their band. This origin
            // is what PlaceOf adds to get places on the whole drawing.
            Drawn drawn{band.path, {}, {}, {document_.Margin(), band.top}};
            drawn.path.push_back(int(i));
            try {
                drawn.element = ReadElement(elements[i]);
            } catch (const Error& error) { // from a later version: it keeps its place
                // ReadElement gave nothing, so a plain text with only a place stands in. One
                // unreadable element thus doesn't keep the others from being shown, and it can
                // still be selected and moved.
                drawn.element.kind = LayoutElement::Text;
                drawn.element.item.at = PlaceIn(elements[i]);
                drawn.shown.error = error.Text();
            }
            if (drawn.shown.error.isEmpty()) {
                const QString text = elements[i].values.value("Text");
                // With values off, the text is the one written in the layout, with its field names
                // in brackets.
                drawn.shown = showsValues_ ? samples_.Of(elements[i]) : SampleTexts::Sample{text};
            }
            drawn_.push_back(std::move(drawn));
        }
    }
    for (Drawn& drawn : drawn_)
        if (!document_.IsSelected(drawn.path)) Draw(drawn, resting_.items);
    ArrangeBars();
    viewport()->update();
}

// As the printed page will have it. Fields that are empty in the first record show their names.
void TfwLayoutView::Draw(Drawn& drawn, std::vector<PageItem>& items) const
{
    // Works on a copy, because colour, stretching and alignment are changed below for the drawing
    // only.
    LayoutElement element = drawn.element;
    // PlaceOf includes both the origin and a drag under way. The origin is taken off again because
    // DrawElement gets it separately; otherwise it would count twice.
    element.item.at = PlaceOf(drawn).translated(-drawn.origin);
    const bool hasText = element.kind == LayoutElement::Text;
    QString text = drawn.shown.text;
    // Grey stands for a text without a value, red for an error. The text written in the layout is
    // shown in both cases if the sample has none, and the error's own words only if the layout has
    // no text either.
    if (!drawn.shown.error.isEmpty() || (hasText && text.isEmpty())) {
        element.item.style.color = drawn.shown.error.isEmpty() ? kFaint.darker(130).rgb() : kRed.rgb();
        element.stretch = false;
        if (text.isEmpty()) text = document_.At(drawn.path).values.value("Text", drawn.shown.error);
    }
    // Only names are shortened: either values are off, or the text above has just replaced an
    // empty value. Real values keep their alignment.
    if (hasText && (!showsValues_ || text != drawn.shown.text)) ShortenNames(element.item, text);
    const size_t before = items.size();
    try {
        DrawElement(element, drawn.origin, text, showsValues_ ? drawn.shown.value : Variant(), items);
    } catch (const Error&) { // no picture, or a text that no code can hold: the frame shows its place
        // Takes back what DrawElement may have added before it failed, so no half of an element is
        // painted.
        items.resize(before);
    }
}

// Places

QPointF TfwLayoutView::Corner() const
{
    // The page is centred while it fits and otherwise follows the scroll bar: 600 pixels in a
    // window of 800 begin at 100. This depends on the range set by ArrangeBars, which must
    // therefore be up to date.
    const double width = PageWidth() * scale_, room = viewport()->width();
    const double left = horizontalScrollBar()->maximum() > 0 ? kGap - horizontalScrollBar()->value() : std::max(0., (room - width) / 2);
    // A whole pixel to the left keeps the page from lying between two. The first band begins below
    // the ruler, which covers the top of the window.
    return {std::floor(left), double(kRuler + kGap / 2 - verticalScrollBar()->value())};
}

void TfwLayoutView::ArrangeBars()
{
    const auto set = [](QScrollBar& bar, double needed, int room) {
        bar.setPageStep(room);
        // The range is only what doesn't fit: 1220.4 pixels needed in a room of 800 give 0 to 421.
        // If all fits it is 0 to 0, which Corner takes as the sign to centre the page.
        bar.setRange(0, std::max(0, int(std::ceil(needed)) - room));
    };
    set(*horizontalScrollBar(), PageWidth() * scale_ + 2 * kGap, viewport()->width());
    set(*verticalScrollBar(), (document_.Height() + BandPlace::kHeading) * scale_ + kRuler + 2 * kGap, viewport()->height());
}

// The place on the drawing as it is to be seen now. During a drag the selected elements are moved
// by change_ here, so that contents, frames and handles agree while the document still holds the
// old places.
QRectF TfwLayoutView::PlaceOf(const Drawn& drawn) const
{
    const QRectF place = drawn.element.item.at.translated(drawn.origin);
    const bool changes = (drag_ == Drag::Elements || drag_ == Drag::Edges) && document_.IsSelected(drawn.path);
    return changes ? change_.Apply(place) : place;
}

// Scrolls no further than needed to bring the first selected part into view. The report itself
// lies in no band, so nothing happens for it.
void TfwLayoutView::ShowSelected()
{
    if (document_.Selected().empty()) return;
    const NodePath& path = document_.Selected().front();
    const BandPlace* const band = document_.BandOf(path);
    if (!band) return;
    // A band is shown together with its heading. Its width here is of no matter, since only
    // elements are scrolled to sideways.
    const QRectF place =
        band->path == path ? QRectF(0, band->top - BandPlace::kHeading, 1, band->height + BandPlace::kHeading) : document_.PlaceOf(path);
    const QRectF shown(ToView(place.topLeft()), place.size() * scale_);
    const QRect room = viewport()->rect().adjusted(kGap, kRuler + kGap, -kGap, -kGap);
    const auto scroll = [](QScrollBar& bar, double from, double to, int start, int end) {
        if (from < start)
            bar.setValue(bar.value() - int(start - from));
        else if (to > end)
            bar.setValue(bar.value() + int(std::min(to - end, from - start)));
    };
    scroll(*verticalScrollBar(), shown.top(), shown.bottom(), room.top(), room.bottom());
    if (band->path != path) scroll(*horizontalScrollBar(), shown.left(), shown.right(), room.left(), room.right());
}

// Only the first selected element has handles; its values of -1, 0 and 1 mean left or top, middle,
// and right or bottom.
std::optional<TfwLayoutView::Handle> TfwLayoutView::HandleAt(QPointF view) const
{
    const std::vector<NodePath> elements = document_.SelectedElements();
    if (elements.empty()) return {};
    const QRectF place = document_.PlaceOf(elements.front());
    const QRectF shown(ToView(place.topLeft()), ToView(place.bottomRight()));
    // The order decides where handles overlap. Bottom and right come first, so a tiny element is
    // caught where it can be made larger, and corners come before the middles of the same side.
    for (const int vertical : {1, -1, 0})
        for (const int horizontal : {1, -1, 0}) {
            const QPointF middle(shown.center().x() + horizontal * shown.width() / 2, shown.center().y() + vertical * shown.height() / 2);
            if (!HasHandle(shown, horizontal, vertical)) continue;
            if (std::abs(view.x() - middle.x()) <= kReach && std::abs(view.y() - middle.y()) <= kReach) return Handle{horizontal, vertical};
        }
    return {};
}

const BandPlace* TfwLayoutView::BandEdgeAt(QPointF view) const
{
    // The reach is one pixel less than for handles. Callers ask for elements first, so an element
    // at the lower edge of a band wins over the edge.
    for (const BandPlace& band : document_.Bands())
        if (std::abs(ToView({0, band.Bottom()}).y() - view.y()) <= kReach - 1) return &band;
    return nullptr;
}

// The mouse

void TfwLayoutView::ReadGuides()
{
    // Guides are the margins and the edges of all elements and bands. Selected elements are left
    // out, as they would otherwise snap to the places they are leaving.
    columns_ = {document_.Margin(), PageWidth() - document_.Margin()};
    rows_.clear();
    for (const Drawn& drawn : drawn_) {
        if (document_.IsSelected(drawn.path)) continue;
        const QRectF place = PlaceOf(drawn);
        columns_.insert(columns_.end(), {place.left(), place.right()});
        rows_.insert(rows_.end(), {place.top(), place.bottom()});
    }
    for (const BandPlace& band : document_.Bands()) rows_.insert(rows_.end(), {band.top, band.Bottom()});
}

// By how much to move so that one of the edges lies on a guide, else on a half millimetre.
double TfwLayoutView::Snap(
    std::initializer_list<double> edges, double by, const std::vector<double>& guides, std::optional<double>& shown) const
{
    constexpr double kGrid = kMillimetre / 2;
    // The grid counts from the margin and applies to the first edge only. With a margin of 1000,
    // an edge at 1030 and a move by 37, 67 is rounded to 50, so the result is 20 and the edge lies
    // at 1050.
    double nearest = kReach / scale_,
           snapped = std::round((*edges.begin() + by - document_.Margin()) / kGrid) * kGrid + document_.Margin() - *edges.begin();
    shown.reset();
    for (const double edge : edges)
        for (const double guide : guides) {
            const double distance = std::abs(edge + by - guide);
            // A guide within reach wins even if the grid is nearer, and the nearest guide wins
            // over the others. On a tie the one found first stays. As the reach is divided by the
            // scale, it is the same on the screen at any zoom.
            if (distance >= nearest) continue;
            nearest = distance;
            snapped = guide - edge;
            shown = guide;
        }
    return snapped;
}

// What is under the mouse is tried in a fixed order: handle, element, lower edge of a band, and
// last the band itself. ShowCursor asks in the same order, so both must be changed together.
void TfwLayoutView::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton && event->button() != Qt::RightButton) return;
    pressed_ = event->position();
    drag_ = Drag::None;
    const bool adds = event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier);
    const QPointF point = ToDrawing(pressed_);
    if (const auto handle = HandleAt(pressed_); handle && !adds && event->button() == Qt::LeftButton) {
        handle_ = *handle;
        drag_ = Drag::Edges;
        // Drag::Edges holds from the press on, so PlaceOf uses change_ before the mouse has moved.
        // A change left from the last drag would show at once.
        change_ = {};
        ReadGuides();
        return;
    }
    const std::optional<NodePath> element = document_.ElementAt(point, kReach / scale_);
    if (element) {
        pressedPath_ = *element;
        selectsOne_ = false;
        std::vector<NodePath> selected = document_.SelectedElements();
        if (adds) {
            if (document_.IsSelected(*element))
                std::erase(selected, *element);
            else
                selected.push_back(*element);
            document_.Select(selected);
        } else if (document_.IsSelected(*element))
            selectsOne_ = event->button() == Qt::LeftButton;
        else
            document_.Select({*element});
        // Set after the selection is changed, because a Refresh that follows such a change sets
        // drag_ back to None. An element just taken out of the selection isn't dragged.
        if (event->button() == Qt::LeftButton && document_.IsSelected(*element)) drag_ = Drag::Pressed;
        return;
    }
    if (const BandPlace* const band = BandEdgeAt(pressed_); band && event->button() == Qt::LeftButton) {
        document_.Select({band->path});
        pressedPath_ = band->path;
        bandHeight_ = band->height;
        // As above, this must come after Select.
        drag_ = Drag::Band;
        return;
    }
    // Applies to the right button too, so the band under the mouse is the selected one from then
    // on.
    if (!document_.Bands().empty()) document_.Select({document_.BandAt(point.y()).path});
    if (event->button() == Qt::LeftButton) {
        drag_ = Drag::Area;
        area_ = {point, QSizeF()};
    }
}

// Works out the whole way from the press each time, not from the last move, so rounding doesn't
// add up. It needs at least one selected element; both kinds of drag that lead here begin with
// one.
void TfwLayoutView::DragTo(QPointF view, bool freely)
{
    const QPointF by = (view - pressed_) / scale_;
    // Snapping looks at the first selected element only, and the others follow by the same change.
    const QRectF place = document_.PlaceOf(document_.SelectedElements().front());
    column_.reset();
    row_.reset();
    if (drag_ == Drag::Elements) {
        const double x = freely ? by.x() : Snap({place.left(), place.right()}, by.x(), columns_, column_);
        const double y = freely ? by.y() : Snap({place.top(), place.bottom()}, by.y(), rows_, row_);
        // Adding the same to opposite edges moves the element and keeps its size.
        change_ = {{x, y, x, y}, true};
    } else {
        const double across = handle_.horizontal < 0 ? place.left() : place.right(),
                     down = handle_.vertical < 0 ? place.top() : place.bottom();
        const double x = !handle_.horizontal ? 0 : freely ? by.x() : Snap({across}, by.x(), columns_, column_);
        const double y = !handle_.vertical ? 0 : freely ? by.y() : Snap({down}, by.y(), rows_, row_);
        // Only the edges that the handle belongs to change: the left handle with x = 20 gives 20,
        // 0, 0, 0, which makes the element 20 narrower from the left.
        change_ = {
            {handle_.horizontal < 0 ? x : 0, handle_.vertical < 0 ? y : 0, handle_.horizontal > 0 ? x : 0, handle_.vertical > 0 ? y : 0},
            false};
    }
    Tell(change_.Apply(place));
    viewport()->update();
}

void TfwLayoutView::TellPlace() const
{
    const std::vector<NodePath> elements = document_.SelectedElements();
    if (!elements.empty()) Tell(document_.PlaceOf(elements.front()));
}

void TfwLayoutView::Tell(const QRectF& place) const
{
    if (!OnPlace || document_.Bands().empty()) return;
    const auto length = [](double units) { return Formats::Current().FormatNumber(units / kMillimetre, "0.0"); };
    // Left counts from the margin and top from the band nearest to the upper edge. Over a heading
    // the distance would be negative, so it is shown as 0.
    OnPlace(InLanguage("vlevo %1 mm, nahoře %2 mm, %3 × %4 mm", "left %1 mm, top %2 mm, %3 × %4 mm")
                .arg(length(place.left() - document_.Margin()), length(std::max(0., place.top() - document_.BandAt(place.top()).top)),
                    length(place.width()), length(place.height())));
}

void TfwLayoutView::mouseMoveEvent(QMouseEvent* event)
{
    const QPointF view = event->position();
    // A press becomes a drag only after the distance usual in the system, so a slightly shaky
    // click moves nothing. The guides are read once here, as the other elements stay put during
    // the drag.
    if (drag_ == Drag::Pressed && (view - pressed_).manhattanLength() >= QApplication::startDragDistance()) {
        drag_ = Drag::Elements;
        ReadGuides();
    }
    switch (drag_) {
    case Drag::Pressed: return;
    case Drag::None: return ShowCursor(view);
    case Drag::Elements:
    case Drag::Edges: return DragTo(view, event->modifiers() & (Qt::AltModifier | Qt::ControlModifier));
    case Drag::Band:
        // Starts from the height in the document, which doesn't change until the release, and
        // can't fall below 0. The next line rounds to half millimetres: 1234 becomes 1250.
        bandHeight_ = std::max(0., document_.BandOf(pressedPath_)->height + (view.y() - pressed_.y()) / scale_);
        bandHeight_ = std::round(bandHeight_ / (kMillimetre / 2)) * kMillimetre / 2;
        break;
    case Drag::Area: area_.setBottomRight(ToDrawing(view)); break;
    }
    viewport()->update();
}

void TfwLayoutView::FinishDrag()
{
    // The drag ends before the document is changed. Otherwise PlaceOf would apply change_ once
    // more to elements that have already been moved.
    const Drag drag = std::exchange(drag_, Drag::None);
    column_.reset();
    row_.reset();
    if (drag == Drag::Elements || drag == Drag::Edges) document_.MoveSelected(change_);
    if (drag == Drag::Pressed && selectsOne_) document_.Select({pressedPath_});
    if (drag == Drag::Band) document_.SetBandHeight(pressedPath_, bandHeight_);
    if (drag == Drag::Area) {
        // If the area holds no elements, the band selected at the press stays selected.
        const std::vector<NodePath> found = document_.ElementsIn(area_.normalized());
        if (!area_.size().isNull() && !found.empty()) document_.Select(found);
    }
    viewport()->update();
}

// The document has not been touched during the drag, so forgetting the drag is enough to bring
// everything back. The release that follows finds Drag::None and changes nothing.
void TfwLayoutView::CancelDrag()
{
    drag_ = Drag::None;
    column_.reset();
    row_.reset();
    viewport()->update();
}

void TfwLayoutView::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton) FinishDrag();
}

void TfwLayoutView::mouseDoubleClickEvent(QMouseEvent* event)
{
    CancelDrag();
    if (event->button() == Qt::LeftButton && document_.ElementAt(ToDrawing(event->position()), kReach / scale_) && OnEdit) OnEdit();
}

void TfwLayoutView::ShowCursor(QPointF view)
{
    const auto handle = HandleAt(view);
    const bool isElement = document_.ElementAt(ToDrawing(view), kReach / scale_).has_value();
    // Where both directions have the same sign, the corner is top left or bottom right, and the
    // cursor slants that way.
    viewport()->setCursor(handle && handle->horizontal && handle->vertical
            ? (handle->horizontal == handle->vertical ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor)
            : handle && handle->horizontal ? Qt::SizeHorCursor
            : handle                       ? Qt::SizeVerCursor
            : isElement                    ? Qt::SizeAllCursor
            : BandEdgeAt(view)             ? Qt::SplitVCursor
                                           : Qt::ArrowCursor);
}

// Without Ctrl the wheel scrolls as usual. OnZoom is called only here, not in SetZoom, so whoever
// sets the zoom from outside isn't called back.
void TfwLayoutView::wheelEvent(QWheelEvent* event)
{
    if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
    SetZoom(zoom_ + (event->angleDelta().y() > 0 ? kZoomStep : -kZoomStep));
    if (OnZoom) OnZoom();
}

// Keys

bool TfwLayoutView::focusNextPrevChild(bool next)
{
    document_.SelectNext(next ? 1 : -1);
    ShowSelected();
    return true;
}

void TfwLayoutView::keyPressEvent(QKeyEvent* event)
{
    const bool isFine = event->modifiers() & Qt::ControlModifier, resizes = event->modifiers() & Qt::ShiftModifier;
    const double step = isFine ? kMillimetre / 10 : kMillimetre;
    const auto move = [&](double x, double y) {
        // With Shift only the right and lower edges move, so the upper left corner stays. A step
        // is 1 mm, or 0.1 mm with Ctrl.
        const PlaceChange change = resizes ? PlaceChange{{0, 0, x, y}, false} : PlaceChange{{x, y, x, y}, true};
        // Without selected elements there is nothing to move, so the arrows choose one: right and
        // down the next, left and up the one before.
        if (document_.SelectedElements().empty()) return document_.SelectNext(x + y > 0 ? 1 : -1);
        document_.MoveSelected(change, event->isAutoRepeat() ? LayoutDocument::MovedBy::HeldKey : LayoutDocument::MovedBy::Key);
        ShowSelected();
    };
    switch (event->key()) {
    case Qt::Key_Left: return move(-step, 0);
    case Qt::Key_Right: return move(step, 0);
    case Qt::Key_Up: return move(0, -step);
    case Qt::Key_Down: return move(0, step);
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (OnEdit) OnEdit();
        return;
    // Escape goes back one level at a time: first it gives up a drag, then it goes from the
    // elements to the band of the first one. With no elements selected the key is passed on.
    case Qt::Key_Escape:
        if (drag_ != Drag::None) return CancelDrag();
        if (document_.SelectedElements().empty()) break;
        return document_.Select({document_.BandOf(document_.SelectedElements().front())->path});
    }
    QAbstractScrollArea::keyPressEvent(event);
}

// Fields that are dragged here

QPointF TfwLayoutView::SnapDrop(QPointF drawing)
{
    // Read at every move of a dragged field, since no press on this view has come before to do it.
    ReadGuides();
    std::optional<double> guide;
    return drawing + QPointF(Snap({drawing.x()}, 0, columns_, guide), Snap({drawing.y()}, 0, rows_, guide));
}

void TfwLayoutView::dragEnterEvent(QDragEnterEvent* event)
{
    // Qt sends moves and the drop only if the entering is accepted, so other data are turned away
    // here.
    if (event->mimeData()->hasFormat(kFieldMime)) event->acceptProposedAction();
}

void TfwLayoutView::dragMoveEvent(QDragMoveEvent* event)
{
    if (!event->mimeData()->hasFormat(kFieldMime) || document_.Bands().empty()) return event->ignore();
    drop_ = SnapDrop(ToDrawing(event->position()));
    event->acceptProposedAction();
    viewport()->update();
}

void TfwLayoutView::dragLeaveEvent(QDragLeaveEvent*)
{
    drop_.reset();
    viewport()->update();
}

void TfwLayoutView::dropEvent(QDropEvent* event)
{
    // Cleared before anything is checked, so the frame disappears even if the drop is refused.
    drop_.reset();
    viewport()->update();
    const QString field = QString::fromUtf8(event->mimeData()->data(kFieldMime));
    if (field.isEmpty() || document_.Bands().empty() || !OnDropField) return;
    event->acceptProposedAction();
    // The band is the one under the mouse itself, not under the snapped point, which may lie
    // across an edge in the next band.
    const BandPlace& band = document_.BandAt(ToDrawing(event->position()).y());
    const QPointF at = SnapDrop(ToDrawing(event->position())) - QPointF(document_.Margin(), band.top);
    constexpr double kNearTop = 2 * kMillimetre; // one line, as most rows are
    // Near the top, or above it on the heading, the field goes to the very top: 150 below the edge
    // becomes 0, while 250 stays.
    OnDropField(field, band.path, {at.x(), at.y() < kNearTop ? 0 : at.y()});
}

// Painting

void TfwLayoutView::paintEvent(QPaintEvent*)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), palette().mid());
    painter.setRenderHints(QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    PaintBands(painter);
    PaintElements(painter);
    PaintSelection(painter);
    PaintRuler(painter);
}

void TfwLayoutView::PaintBands(QPainter& painter) const
{
    const double width = PageWidth();
    const auto shown = [&](double left, double top, double right, double bottom) {
        return QRectF(ToView({left, top}), ToView({right, bottom})).toAlignedRect();
    };
    QFont font = this->font();
    // The heading's text grows with the zoom only between 8 and 13 pixels. At 96 dots per inch,
    // 100 % gives 11, while 50 % would give 5 and is raised to 8.
    font.setPixelSize(std::clamp(int(BandPlace::kHeading * scale_ * 0.66), 8, 13));
    painter.setFont(font);
    for (const BandPlace& band : document_.Bands()) {
        const QRect heading = shown(0, band.top - BandPlace::kHeading, width, band.top);
        const QRect room = shown(0, band.top, width, band.Bottom());
        if (heading.top() > viewport()->height() || room.bottom() < 0) continue;
        painter.fillRect(room, Qt::white);
        painter.fillRect(heading, document_.IsSelected(band.path) ? kSelectedHeading : kHeadingColour);
        painter.setPen(kBlue.darker(120));
        painter.drawText(heading.adjusted(6, 0, -6, 0), Qt::AlignVCenter | Qt::AlignLeft, BandCaption(document_, band.path));
        painter.setPen(QPen(kFaint, 1, Qt::DotLine));
        for (const double margin : {document_.Margin(), width - document_.Margin()}) {
            const int x = int(ToView({margin, 0}).x());
            painter.drawLine(x, room.top(), x, room.bottom());
        }
        painter.setPen(kFaint);
        painter.drawLine(room.bottomLeft(), room.bottomRight());
    }
    // Only a line shows the new height during the drag; the bands below move once it is set on
    // release.
    if (drag_ == Drag::Band) {
        const int y = int(ToView({0, document_.BandOf(pressedPath_)->top + bandHeight_}).y());
        painter.setPen(kBlue);
        painter.drawLine(shown(0, 0, 0, 0).left(), y, shown(width, 0, width, 0).left(), y);
    }
}

void TfwLayoutView::PaintElements(QPainter& painter)
{
    painter.setPen(QPen(kFaint, 1, Qt::DotLine));
    painter.setBrush(Qt::NoBrush);
    const QRectF room = viewport()->rect();
    QList<QRectF> frames;
    for (const Drawn& drawn : drawn_) {
        const QRectF place = PlaceOf(drawn);
        const QRectF frame(ToView(place.topLeft()), ToView(place.bottomRight()));
        // Lines and boxes are visible by themselves. Other elements may be empty, so a dotted
        // frame shows where they are.
        if (drawn.element.kind != LayoutElement::Line && drawn.element.kind != LayoutElement::Box && frame.intersects(room))
            frames.append(frame.toAlignedRect().adjusted(0, 0, -1, -1));
    }
    painter.drawRects(frames);

    // The selected elements are missing from resting_ and are drawn here at their present places.
    // They are painted last and so lie over the others, whatever their order in the band.
    ReportPage moving;
    for (Drawn& drawn : drawn_)
        if (document_.IsSelected(drawn.path)) Draw(drawn, moving.items);
    // PaintPage works in drawing units. The old state must come back afterwards, since the
    // selection and the ruler are painted in pixels.
    painter.save();
    painter.translate(Corner());
    painter.scale(scale_, scale_);
    painter.setRenderHint(QPainter::Antialiasing);
    PaintPage(resting_, painter);
    PaintPage(moving, painter);
    painter.restore();
}

void TfwLayoutView::PaintSelection(QPainter& painter) const
{
    const std::vector<NodePath> elements = document_.SelectedElements();
    for (const Drawn& drawn : drawn_) {
        if (!document_.IsSelected(drawn.path)) continue;
        const QRectF place = PlaceOf(drawn);
        const QRectF frame(ToView(place.topLeft()), ToView(place.bottomRight()));
        painter.setPen(QPen(kBlue, 1));
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(frame);
        // Handles appear on the same element that HandleAt looks at, and DragTo snaps by it.
        if (drawn.path != elements.front()) continue; // others follow this one
        painter.setBrush(Qt::white);
        for (const int vertical : {-1, 0, 1})
            for (const int horizontal : {-1, 0, 1}) {
                if (!HasHandle(frame, horizontal, vertical)) continue;
                const QPointF middle(
                    frame.center().x() + horizontal * frame.width() / 2, frame.center().y() + vertical * frame.height() / 2);
                painter.drawRect(QRectF(middle - QPointF(kHandle / 2., kHandle / 2.), QSizeF(kHandle, kHandle)));
            }
    }
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(QColor(230, 120, 30), 1));
    // Set only while an edge lies on a guide; the line runs through the whole window to show what
    // it is aligned with.
    if (column_) painter.drawLine(QPointF(ToView({*column_, 0}).x(), 0), QPointF(ToView({*column_, 0}).x(), viewport()->height()));
    if (row_) painter.drawLine(QPointF(0, ToView({0, *row_}).y()), QPointF(viewport()->width(), ToView({0, *row_}).y()));
    if (drag_ == Drag::Area) {
        painter.setPen(QPen(kBlue, 1, Qt::DashLine));
        painter.drawRect(QRectF(ToView(area_.topLeft()), ToView(area_.bottomRight())).normalized());
    }
    // The frame's size is in drawing units and grows with the zoom, while its corner is where
    // SnapDrop would put the field.
    if (drop_) {
        painter.setPen(QPen(kBlue, 1));
        painter.setBrush(QColor(38, 110, 190, 60));
        painter.drawRect(QRectF(ToView(*drop_), QSizeF(2500, 336) * scale_));
    }
}

void TfwLayoutView::PaintRuler(QPainter& painter) const
{
    constexpr int kLong = 6, kMiddle = 4, kShort = 2;
    painter.fillRect(0, 0, viewport()->width(), kRuler, palette().window());
    QFont font = this->font();
    font.setPixelSize(10);
    painter.setFont(font);
    painter.setPen(palette().windowText().color());
    const int end = int((PageWidth() - document_.Margin()) / kMillimetre);
    // Zero is at the margin, not at the edge of the paper: a margin of 1000 starts the scale at
    // -10. The marks left of zero get no numbers.
    for (int millimetre = -int(document_.Margin() / kMillimetre); millimetre <= end; ++millimetre) {
        const int x = int(ToView({document_.Margin() + millimetre * kMillimetre, 0}).x());
        // Below 100 % single millimetres would lie too close together, so only every fifth is
        // drawn.
        if (millimetre % 5 != 0 && zoom_ < 100) continue;
        const int length = millimetre % 10 == 0 ? kLong : millimetre % 5 == 0 ? kMiddle : kShort;
        painter.drawLine(x, kRuler - length, x, kRuler - 1);
        // Numbers are centimetres, so the mark at 30 mm reads 3.
        if (millimetre >= 0 && millimetre % 10 == 0)
            painter.drawText(QRect(x - 15, 0, 30, kRuler - kLong), Qt::AlignCenter, QString::number(millimetre / 10));
    }
    painter.setPen(kFaint.darker(120));
    painter.drawLine(0, kRuler, viewport()->width(), kRuler);
}

// A new size changes what fits, and with it the ranges that Corner relies on.
void TfwLayoutView::resizeEvent(QResizeEvent*) { ArrangeBars(); }
// Everything is painted again instead of shifting the picture, because the ruler must stay at the
// top while the page moves under it.
void TfwLayoutView::scrollContentsBy(int, int) { viewport()->update(); }
