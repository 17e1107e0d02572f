/*
 * Draws events as bars on a time axis, with a row for each shown resource, and wraps that chart in
 * a panel with controls for view, zoom, calendar and resources. Load turns the rows of a DataSet
 * into resources and events, hands them to the chart and calls Rebuild, which assigns lanes,
 * prunes the selection and lets Settle work out the axis, the rows and the scroll ranges.
 * Painting, mouse hits and tooltips share RectOf, so they agree on where a bar stands. The
 * controls write to the panel's properties, and PropertyChanged brings controls and chart in line
 * with them.
 */
#include "forms/gantt_panel.h"
#include "base/formats.h"
#include "controls/access.h"
#include "controls/look.h"
#include "forms/forms.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include <QCalendarWidget>
#include <QCheckBox>
#include <QComboBox>
#include <QHBoxLayout>
#include <QHelpEvent>
#include <QLabel>
#include <QListWidget>
#include <QPainter>
#include <QScrollBar>
#include <QSlider>
#include <QTabWidget>
#include <QToolTip>
#include <algorithm>

namespace {

// A lane is a bar of 15 pixels and a gap of 2, so 17. The header is split in halves of 18: the
// group above, the units below. kResourcesPerPage sets the least height of a row.
constexpr int kEventHeight = 15, kLane = kEventHeight + 2, kHeader = 36, kResourceWidth = 150, kResourcesPerPage = 8, kDocumentsImage = 28;
// Load alternates them as it meets new resources, so a resource keeps its colour when others are
// hidden.
const QColor kResourceColours[] = {QColor(0xD9, 0xEA, 0xF7), QColor(0xC0, 0xDC, 0xF1)};

// What one column of the time axis stands for.
enum class Unit { Hour, Day, Week, Month };
// The zoom counts for the time line alone. Steps 1 and 2 both show days and differ in the width
// that UnitWidth gives them.
Unit UnitOf(GanttView view, int zoom)
{
    if (view == GanttView::Day) return Unit::Hour;
    if (view != GanttView::TimeLine) return Unit::Day;
    return zoom <= 2 ? Unit::Day : zoom == 3 ? Unit::Week : Unit::Month;
}

// Rounds down to the start of the column that holds the time.
QDateTime StartOf(QDateTime time, Unit unit)
{
    if (unit == Unit::Hour) return QDateTime(time.date(), QTime(time.time().hour(), 0));
    QDate day = time.date();
    // Weeks start on Monday: a Wednesday has dayOfWeek 3, so 1 - 3 goes back two days.
    if (unit == Unit::Week) day = day.addDays(1 - day.dayOfWeek());
    if (unit == Unit::Month) day = QDate(day.year(), day.month(), 1);
    // startOfDay rather than 0:00, which doesn't exist on a day whose clock change skips midnight.
    return day.startOfDay();
}

// Days, weeks and months are counted by the calendar, so a day of 23 or 25 hours is still one
// column. Hours are counted in elapsed seconds.
QDateTime Add(const QDateTime& start, Unit unit, int count)
{
    switch (unit) {
    case Unit::Hour: return start.addSecs(qint64(count) * 3600);
    case Unit::Day: return start.addDays(count);
    case Unit::Week: return start.addDays(qint64(count) * 7);
    case Unit::Month: return start.addMonths(count);
    }
    return start;
}

}

GanttChart::GanttChart(QWidget* parent)
    : QAbstractScrollArea(parent)
{
    setFocusPolicy(Qt::StrongFocus);
    // Without events as well, this gives first_ and the scroll ranges usable values, around the
    // current time.
    Rebuild();
}

// Where things stand

void GanttChart::PlaceLanes()
{
    // The lane search below needs the events by start. Settle and Load rely on the same order when
    // they take the front event as the earliest.
    std::stable_sort(Events.begin(), Events.end(), [](const GanttEvent& a, const GanttEvent& b) { return a.start < b.start; });
    std::vector<std::vector<QDateTime>> free(Resources.size()); // from when on each lane is
    for (GanttEvent& event : Events) {
        std::vector<QDateTime>& lanes = free[size_t(event.resource)];
        // The first lane that is free by then is taken. Events of 8-10, 9-11 and 10-12 get lanes
        // 0, 1 and 0, because an end equal to the next start doesn't count as an overlap.
        const auto lane = std::find_if(lanes.begin(), lanes.end(), [&](const QDateTime& end) { return end <= event.start; });
        // Worked out before push_back, which may invalidate the iterator. When no lane is free
        // this is the index of the one about to be added.
        event.lane = int(lane - lanes.begin());
        if (lane == lanes.end())
            lanes.push_back(event.finish);
        else
            *lane = event.finish;
    }
}

// To be called after each change of Resources or Events; every event.resource must be a valid
// index into Resources. Lanes come first, because Settle derives the row heights from them.
void GanttChart::Rebuild()
{
    PlaceLanes();
    // Ids whose event is gone or whose resource is hidden drop out of the selection. OnSelect
    // isn't called for that.
    std::erase_if(selected_, [this](const Variant& id) {
        return std::none_of(Events.begin(), Events.end(),
            [&](const GanttEvent& event) { return event.id == id && Resources[size_t(event.resource)].shown; });
    });
    Settle();
}

void GanttChart::Show(GanttView view, int zoom)
{
    // Read before view_ and zoom_ change, as the scroll position counts columns of the old unit.
    // GoTo then finds the same time among the new columns.
    const QDateTime at = VisibleRange().first;
    view_ = view;
    zoom_ = zoom;
    Settle();
    GoTo(at);
}

int GanttChart::UnitWidth() const
{
    // At least 100, so that a very narrow window still gives a width above zero (100 / 31 = 3) and
    // Settle can divide by it.
    const int room = std::max(100, viewport()->width() - kResourceWidth);
    switch (view_) {
    case GanttView::Day: return room / 24;
    case GanttView::Week: return room / 7;
    case GanttView::Month: return room / 31;
    case GanttView::TimeLine: break;
    }
    // Pixels for zoom 1 to 4. The zoom comes from a property that may hold any number, hence the
    // clamp.
    constexpr int kWidths[] = {40, 15, 32, 32};
    return kWidths[std::clamp(zoom_, 1, 4) - 1];
}

// Works out everything that depends on the events, the view and the size of the viewport. Has to
// run again when one of these changes.
void GanttChart::Settle()
{
    const Unit unit = UnitOf(view_, zoom_);
    QDateTime from = QDateTime::currentDateTime(), till = from;
    if (!Events.empty()) {
        // Relies on the order made by PlaceLanes. The finish needs a search, since an early event
        // may last longest. Events of hidden resources count too, so the axis stays when a
        // resource is unticked.
        from = Events.front().start;
        till = std::max_element(Events.begin(), Events.end(), [](const auto& a, const auto& b) { return a.finish < b.finish; })->finish;
    }
    const int page = std::max(1, (viewport()->width() - kResourceWidth) / UnitWidth());
    // One spare column before the first event, and the + 2 below leaves one after the last. With
    // days and events from 10 to 12 March the axis starts on the 9th, UnitAt(till) is 3 and the 5
    // columns end with the 13th. first_ must be set before UnitAt is asked.
    first_ = StartOf(Add(from, unit, -1), unit);
    units_ = std::max(UnitAt(till) + 2, page);
    // The horizontal bar counts columns, the vertical one pixels. units_ is at least a page, so
    // the range can't be negative.
    horizontalScrollBar()->setRange(0, units_ - page);
    horizontalScrollBar()->setPageStep(page);

    rows_.clear();
    int top = 0;
    // With a viewport 436 high this is (436 - 36) / 8 = 50. A resource with three lanes needs 3 *
    // 17 + 4 = 55 and gets that instead.
    const int least = std::max(kLane + 4, (viewport()->height() - kHeader) / kResourcesPerPage);
    for (int i = 0; i < int(Resources.size()); ++i) {
        if (!Resources[size_t(i)].shown) continue;
        int lanes = 1;
        for (const GanttEvent& event : Events)
            if (event.resource == i) lanes = std::max(lanes, event.lane + 1);
        rows_.push_back({i, top, std::max(least, lanes * kLane + 4)});
        top += rows_.back().height;
    }
    const int height = viewport()->height() - kHeader;
    verticalScrollBar()->setRange(0, std::max(0, top - height));
    verticalScrollBar()->setPageStep(height);
    verticalScrollBar()->setSingleStep(kLane);
    viewport()->update();
}

void GanttChart::resizeEvent(QResizeEvent*)
{
    Settle();
    // Until the first painting each resize brings the single selected event back into view,
    // because the place found for a smaller window no longer fits. Focus gets a copy of the id, as
    // it overwrites the vector that holds it.
    if (!painted_ && selected_.size() == 1) Focus(Variant(selected_.front())); // a window that has yet to grow: nobody scrolled
}

QDateTime GanttChart::UnitStart(int unit) const { return Add(first_, UnitOf(view_, zoom_), unit); }

// The inverse of UnitStart: the column in which a time lies, counted from first_.
int GanttChart::UnitAt(const QDateTime& time) const
{
    switch (UnitOf(view_, zoom_)) {
    case Unit::Hour: return int(first_.secsTo(time) / 3600);
    case Unit::Day: return int(first_.daysTo(time));
    // Right because first_ is a Monday in this unit.
    case Unit::Week: return int(first_.daysTo(time) / 7);
    // From November 2024 to February 2025: 12 + 2 - 11 = 3.
    case Unit::Month: return (time.date().year() - first_.date().year()) * 12 + time.date().month() - first_.date().month();
    }
    return 0;
}

// Whole columns plus the elapsed part of the column, measured by its real length, so February and
// March are equally wide. With hours 30 pixels wide and first_ at 8:00, 9:30 gives (1 + 0.5) * 30
// = 45.
double GanttChart::XOf(const QDateTime& time) const
{
    const int unit = UnitAt(time);
    const QDateTime start = UnitStart(unit);
    return (unit + double(start.secsTo(time)) / double(std::max<qint64>(1, start.secsTo(UnitStart(unit + 1))))) * UnitWidth();
}

// In viewport coordinates, with both scroll positions taken off. An event of a hidden resource has
// no row and gets a null rectangle, which contains no point and intersects nothing. Very short
// events are still 4 pixels wide, to be seen and hit.
QRect GanttChart::RectOf(const GanttEvent& event) const
{
    const auto row = std::find_if(rows_.begin(), rows_.end(), [&](const Row& r) { return r.resource == event.resource; });
    if (row == rows_.end()) return {};
    const int origin = kResourceWidth - horizontalScrollBar()->value() * UnitWidth();
    const int left = origin + int(XOf(event.start)), right = origin + int(XOf(event.finish));
    return {left, kHeader + row->top + 2 + event.lane * kLane - verticalScrollBar()->value(), std::max(4, right - left), kEventHeight};
}

const GanttEvent* GanttChart::EventAt(const QPoint& point) const
{
    // Bars scrolled under the header or the resource captions still have rectangles there, but
    // can't be seen.
    if (point.y() < kHeader || point.x() < kResourceWidth) return nullptr;
    for (const GanttEvent& event : Events)
        if (RectOf(event).contains(point)) return &event;
    return nullptr;
}

// The second value is exclusive: the start of the first column after the page.
std::pair<QDateTime, QDateTime> GanttChart::VisibleRange() const
{
    const int from = horizontalScrollBar()->value();
    return {UnitStart(from), UnitStart(from + horizontalScrollBar()->pageStep())};
}

// The scroll bar limits the value, so a time outside the axis ends at its nearer edge.
void GanttChart::GoTo(const QDateTime& time) { horizontalScrollBar()->setValue(UnitAt(time)); }

// Makes the event the whole selection and scrolls to it, without calling OnSelect. An unknown id
// changes nothing.
bool GanttChart::Focus(const Variant& id)
{
    const auto event = std::find_if(Events.begin(), Events.end(), [&](const GanttEvent& e) { return e.id == id; });
    if (event == Events.end()) return false;
    selected_ = {id};
    GoTo(event->start);
    // Scrolls vertically just when the bar isn't fully in view, and then puts it right below the
    // header: a bar at 700 adds 700 - 36 = 664.
    if (const QRect rect = RectOf(*event); rect.top() < kHeader || rect.bottom() > viewport()->height())
        verticalScrollBar()->setValue(verticalScrollBar()->value() + rect.top() - kHeader);
    viewport()->update();
    return true;
}

// Painting

QString GanttChart::UnitText(int unit) const
{
    const QDateTime start = UnitStart(unit);
    switch (UnitOf(view_, zoom_)) {
    case Unit::Hour: return start.toString("H");
    case Unit::Day: return start.toString("d.");
    // The ISO week, which starts on Monday as StartOf has it.
    case Unit::Week: return QString::number(start.date().weekNumber());
    case Unit::Month: return start.toString("M.");
    }
    return {};
}

// Painted from back to front: rows and captions, then header and column lines, then the bars.
void GanttChart::paintEvent(QPaintEvent*)
{
    painted_ = true;
    QPainter painter(viewport());
    const QPalette& colours = palette();
    const int width = viewport()->width(), height = viewport()->height(), unitWidth = UnitWidth(), first = horizontalScrollBar()->value();
    painter.fillRect(viewport()->rect(), colours.base());
    const QPen line(QColor(0xD5, 0xDA, 0xDF));

    // Keeps rows that are scrolled up out of the header.
    painter.setClipRect(0, kHeader, width, height - kHeader);
    for (const Row& row : rows_) {
        const QRect rect(0, kHeader + row.top - verticalScrollBar()->value(), width, row.height);
        // The rectangle spans the whole width; adding kResourceWidth - width to its right edge
        // leaves the caption column.
        painter.fillRect(rect.adjusted(0, 0, kResourceWidth - width, 0), Resources[size_t(row.resource)].colour);
        painter.setPen(colours.text().color());
        painter.drawText(rect.adjusted(6, 2, kResourceWidth - width - 4, -2), Qt::AlignVCenter | Qt::TextWordWrap,
            Resources[size_t(row.resource)].caption);
        painter.setPen(line);
        painter.drawLine(rect.bottomLeft(), rect.bottomRight());
    }
    painter.setClipping(false);
    QString above;
    for (int unit = first; kResourceWidth + (unit - first) * unitWidth < width; ++unit) {
        const int x = kResourceWidth + (unit - first) * unitWidth;
        painter.setPen(line);
        painter.drawLine(x, kHeader / 2, x, height);
        painter.setPen(colours.text().color());
        // Columns narrower than a number show every other one, which may spill into the empty
        // neighbour. The parity is that of the absolute column, so a column keeps its label while
        // scrolling.
        if (constexpr int kNumber = 18; unitWidth >= kNumber || unit % 2 == 0)
            painter.drawText(QRect(x, kHeader / 2, std::max(unitWidth, kNumber), kHeader / 2), Qt::AlignCenter, UnitText(unit));
        const Unit kind = UnitOf(view_, zoom_);
        const QString group = UnitStart(unit).toString(kind == Unit::Month ? "yyyy" : kind == Unit::Hour ? "d.M.yyyy" : "M/yyyy");
        // The group is written where it differs from the column before. As above starts empty, the
        // leftmost visible column has one too.
        if (group != std::exchange(above, group)) painter.drawText(x + 4, kHeader / 2 - 5, group);
    }
    painter.setPen(line);
    painter.drawLine(0, kHeader, width, kHeader);

    painter.setClipRect(kResourceWidth, kHeader + 1, width - kResourceWidth, height - kHeader);
    for (const GanttEvent& event : Events) {
        const QRect rect = RectOf(event);
        if (!rect.intersects(viewport()->rect())) continue;
        const bool selected = std::find(selected_.begin(), selected_.end(), event.id) != selected_.end();
        painter.fillRect(rect, selected ? colours.highlight().color() : event.colour.isValid() ? event.colour : QColor(0xC9, 0xDD, 0xF2));
        painter.setPen(selected              ? colours.highlightedText().color()
                : event.textColour.isValid() ? event.textColour
                                             : colours.text().color());
        // Taken afresh for each event, so that bold doesn't carry over to the next.
        QFont font = this->font();
        font.setBold(event.bold);
        painter.setFont(font);
        QRect text = rect.adjusted(3, 0, 0, 0);
        // The image list belongs to the main form; without one the caption is drawn alone.
        if (event.documents && GetMainFormIntf()) {
            GetMainFormIntf()->GetImageList().At(kDocumentsImage).paint(&painter, QRect(text.topLeft(), QSize(kEventHeight, kEventHeight)));
            text.setLeft(text.left() + kEventHeight + 2);
        }
        painter.drawText(text, Qt::AlignVCenter, event.caption);
    }
}

// Repaints everything instead of shifting pixels: the header and the captions don't move in both
// directions, and one horizontal step is a whole column.
void GanttChart::scrollContentsBy(int, int) { viewport()->update(); }

// Mouse and keys

void GanttChart::Select(const GanttEvent& event, bool adds)
{
    // Without adds the event replaces the selection. With it a known event is taken out, unless it
    // is the only one.
    const Variant id = event.id;
    if (!adds) selected_.clear();
    if (const auto known = std::find(selected_.begin(), selected_.end(), id); known == selected_.end())
        selected_.push_back(id);
    else if (selected_.size() > 1) // one always is
        selected_.erase(known);
    viewport()->update();
    // Tells the last of the selection, which isn't always the clicked event: taking B out of A and
    // B tells A. It is a copy, so the handler may load other rows while it uses the id.
    if (OnSelect) OnSelect(Variant(selected_.back()));
}

void GanttChart::mousePressEvent(QMouseEvent* event)
{
    // A click beside the bars leaves the selection as it is.
    if (const GanttEvent* hit = EventAt(event->pos())) Select(*hit, event->modifiers() & Qt::ControlModifier);
}

void GanttChart::mouseDoubleClickEvent(QMouseEvent* event)
{
    const GanttEvent* const hit = EventAt(event->pos());
    if (hit && OnDoubleClick) OnDoubleClick(hit->id);
}

void GanttChart::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return event->ignore(); // the screen opens the record
    QAbstractScrollArea::keyPressEvent(event);
}

bool GanttChart::viewportEvent(QEvent* event)
{
    if (event->type() != QEvent::ToolTip) return QAbstractScrollArea::viewportEvent(event);
    const auto& help = static_cast<QHelpEvent&>(*event);
    const GanttEvent* const hit = EventAt(help.pos());
    const QString format = QStringLiteral("d.M.yyyy H:mm");
    // An empty text hides a tip that is still shown from another bar.
    QToolTip::showText(
        help.globalPos(), hit ? hit->caption + '\n' + hit->start.toString(format) + " - " + hit->finish.toString(format) : QString(), this);
    return true;
}

// The panel

TfwGanttPanel::TfwGanttPanel(QWidget* parent, const Setup& setup)
    : QWidget(parent)
    , chart_(new GanttChart(this))
    , view_(new QComboBox(this))
    , zoom_(new QSlider(Qt::Horizontal, this))
    , calendar_(new QCalendarWidget(this))
    , side_(new QTabWidget(this))
    , resources_(new QListWidget(this))
    , range_(new QLabel(this))
    , showCalendar_(new QCheckBox(InLanguage("Kalendář", "Show calendar"), this))
    , showResources_(new QCheckBox(InLanguage("Zdroje", "Show resources"), this))
    , hasSidePanel_(setup.sidePanel)
{
    // The order here is the order in the box. Each item carries its GanttView as data, since its
    // index depends on what is offered. The month is always there, so the box is never empty.
    const struct {
        bool offered;
        QString caption;
        GanttView view;
    } views[] = {{setup.timeLine, InLanguage("Časová osa", "Time line"), GanttView::TimeLine},
        {setup.day, InLanguage("Den", "Day view"), GanttView::Day}, {setup.week, InLanguage("Týden", "Week view"), GanttView::Week},
        {true, InLanguage("Měsíc", "Month view"), GanttView::Month}};
    for (const auto& view : views)
        if (view.offered) view_->addItem(view.caption, int(view.view));
    view_->setFixedWidth(ForLetters(140));
    zoom_->setRange(1, 4);
    zoom_->setFixedSize(150, 23);
    // Must stay the first tab: PropertyChanged shows and hides it by index 0.
    side_->addTab(resources_, InLanguage("Zdroje", "Resources"));
    if (setup.sidePanel) side_->addTab(setup.sidePanel, setup.sideCaption);

    auto* const bar = new QHBoxLayout;
    bar->setContentsMargins(6, 4, 6, 4);
    bar->addWidget(new QLabel(InLanguage("Zobrazit", "Show"), this));
    for (QWidget* item : std::initializer_list<QWidget*>{view_, zoom_, range_}) bar->addWidget(item);
    bar->addStretch();
    bar->addWidget(showCalendar_);
    bar->addWidget(showResources_);
    auto* const right = new QVBoxLayout;
    right->addWidget(calendar_);
    right->addWidget(side_, 1);
    auto* const body = new QHBoxLayout;
    body->addWidget(chart_, 1);
    body->addLayout(right);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(bar);
    column->addLayout(body, 1);

    // activated comes from the user alone, while valueChanged and toggled below also come when
    // PropertyChanged sets the controls. applying_ keeps that from starting another round.
    connect(view_, &QComboBox::activated, this, [this] { ViewType = view_->currentData().toInt(); });
    connect(zoom_, &QSlider::valueChanged, this, [this](int zoom) { TimeLineZoom = zoom; });
    connect(showCalendar_, &QCheckBox::toggled, this, [this](bool on) { ShowCalendar = on; });
    connect(showResources_, &QCheckBox::toggled, this, [this](bool on) { ShowControlBox = on; });
    connect(calendar_, &QCalendarWidget::selectionChanged, this, [this] {
        chart_->GoTo(calendar_->selectedDate().startOfDay());
        TellRange();
    });
    connect(resources_, &QListWidget::itemChanged, this, [this](QListWidgetItem* item) {
        // Load ticks the new items while the chart still has the old Resources, whose indexes
        // needn't match.
        if (applying_) return;
        // The list and Resources are filled in the same order, so the row is the index.
        chart_->Resources[size_t(resources_->row(item))].shown = item->checkState() == Qt::Checked;
        chart_->Rebuild();
    });
    ViewType = view_->itemData(0).toInt();
    // Brings all controls and the chart to the initial values at once.
    PropertyChanged(ViewType);
}

// Applies all the properties whichever one changed, as several of them decide together what is
// visible.
void TfwGanttPanel::PropertyChanged(const NamedProperty&)
{
    if (applying_) return;
    applying_ = true;
    const int offered = view_->findData(ViewType());
    // findData gives -1 for a view that isn't offered, and the first one is shown. The view is
    // then read from the box; ViewType keeps its stored value.
    view_->setCurrentIndex(std::max(0, offered)); // a stored one may not be offered any more
    const auto view = GanttView(view_->currentData().toInt());
    zoom_->setValue(TimeLineZoom());
    zoom_->setVisible(view == GanttView::TimeLine);
    showCalendar_->setChecked(ShowCalendar());
    showResources_->setChecked(ShowControlBox());
    calendar_->setVisible(ShowCalendar());
    calendar_->setFixedSize(std::max(160, DateNavigatorWidth()), std::max(120, DateNavigatorHeight()));
    // The side is there for the resources, for the caller's panel or for both. The tabs to choose
    // by appear just when there are both.
    side_->setVisible(ShowControlBox() || hasSidePanel_);
    side_->setTabVisible(0, ShowControlBox());
    side_->tabBar()->setVisible(ShowControlBox() && hasSidePanel_);
    side_->setFixedWidth(std::max(160, DateNavigatorWidth()));
    chart_->Show(view, TimeLineZoom());
    applying_ = false;
}

// Told after a load with events and after a day is picked in the calendar, for the sake of the
// side panel; without one nothing is told.
void TfwGanttPanel::TellRange()
{
    if (!hasSidePanel_ || !OnRangeChanged) return;
    const auto [from, till] = chart_->VisibleRange();
    OnRangeChanged(from, till);
}

// Collects everything in local vectors first and then replaces the chart's data in one go.
void TfwGanttPanel::Load(const DataSet& rows, const QDateTime& centre)
{
    std::vector<GanttResource> resources;
    std::vector<GanttEvent> events;
    const auto value = [&](int row, const char* name) {
        const Field* const field = rows.FindField(QLatin1StringView(name));
        // A column that isn't there reads as an empty value, which is how the optional ones may be
        // left out.
        return field ? rows.ValueAt(row, field->Index()) : Variant();
    };
    for (int row = 0; row < rows.RecordCount(); ++row) {
        const Variant id = value(row, "ResourceID");
        auto resource = std::find_if(resources.begin(), resources.end(), [&](const GanttResource& r) { return r.id == id; });
        if (resource == resources.end()) {
            resources.push_back({id, value(row, "ResourceCaption").ToText(), kResourceColours[resources.size() % 2]});
            // Found again, because push_back may have moved the elements.
            resource = resources.end() - 1;
        }
        GanttEvent event{.id = value(row, "ItemID"),
            .caption = value(row, "ItemCaption").ToText(),
            .resource = int(resource - resources.begin()),
            .start = value(row, "DateFrom").ToDateTime().ToQDateTime(),
            .finish = value(row, "DateTill").ToDateTime().ToQDateTime(),
            .documents = value(row, "DMSCount").ToInt() > 0,
            .colour = {},
            .textColour = {}};
        // The last day counts in full: an event from 3 to 5 March ends on the 6th at 0:00. A
        // finish before the start is treated as the start, which gives one day.
        if (value(row, "AllDayEvent").ToBool()) event.finish = std::max(event.finish, event.start).date().addDays(1).startOfDay();
        if (const TfwStyle* style = GetForms()->GetStyle(value(row, "FS__").ToText()); style && !value(row, "FS__").IsEmpty()) {
            event.colour = style->Color.value_or(QColor());
            event.textColour = style->TextColor.value_or(QColor());
            event.bold = style->Bold.value_or(false);
        }
        events.push_back(std::move(event));
    }
    // Without rows the chart still shows one blank row.
    if (resources.empty()) resources.push_back({{}, {}, kResourceColours[0]});

    applying_ = true;
    resources_->clear();
    for (const GanttResource& resource : resources) {
        auto* const item = new QListWidgetItem(resource.caption, resources_);
        item->setCheckState(Qt::Checked);
    }
    applying_ = false;
    chart_->Resources = std::move(resources);
    chart_->Events = std::move(events);
    // Sorts the events, so the front one below is the earliest.
    chart_->Rebuild();
    range_->clear();
    if (chart_->Events.empty()) return;
    const auto distance = [&](const GanttEvent& event) { return std::abs(centre.secsTo(event.start)); };
    const std::vector<GanttEvent>& all = chart_->Events;
    const QDateTime till =
        std::max_element(all.begin(), all.end(), [](const auto& a, const auto& b) { return a.finish < b.finish; })->finish;
    range_->setText(all.front().start.toString("d.M.yyyy") + " - " + till.toString("d.M.yyyy"));
    // Selects the event that starts nearest to centre, before or after it: with centre on 10
    // March, one of the 12th wins over one of the 7th. TellRange follows, since this scrolls the
    // chart.
    chart_->Focus(std::min_element(all.begin(), all.end(), [&](const auto& a, const auto& b) { return distance(a) < distance(b); })->id);
    TellRange();
}
