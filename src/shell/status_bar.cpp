/*
 * Draws a status bar made of panels and passes mouse, tooltip and menu events to the panel under
 * the pointer. A changed property goes from the panel to PanelChanged, which repaints that panel
 * or, for width and style, the whole bar. The styles also decide, in FollowStyles, whether a timer
 * and an application-wide event filter run. Both only ask for repainting: times and lock keys are
 * read anew while painting. Painting and mouse handling share PanelRect, so they agree on where a
 * panel is. Handlers set from outside are called inside Guarded.
 */
#include "shell/status_bar.h"
#include "base/formats.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/lock_keys.h"
#include <QApplication>
#include <QHelpEvent>
#include <QPainter>
#include <QStyle>
#include <QToolTip>
#include <algorithm>
#include <qdrawutil.h>

namespace {

constexpr int kPicture = 16, kGripRoom = 20, kEdge = 2;
// SetBoxCount ignores a higher number and keeps the old one.
constexpr int kMostBoxes = 50;
constexpr std::initializer_list<TStatusPanelStyle> kKeyStyles = {psCapsLock, psNumLock, psScrollLock};

bool ShowsKey(TStatusPanelStyle style) { return std::ranges::count(kKeyStyles, style) > 0; }

// Folders in the middle go first, the file's name stays.
QString CutPath(const QString& path, const QFontMetrics& font, int width)
{
    // Example, with each character and the ellipsis 10 wide: C:/Data/Reports/May.txt needs 230. In
    // a width of 170 the tail /May.txt takes 80, so the folders get 90 and the result is
    // C:/Data/…/May.txt. Without a folder, or when the name alone fills the width, the whole text
    // is cut at its end.
    const qsizetype name = std::max(path.lastIndexOf('/'), path.lastIndexOf('\\'));
    const int room = width - font.horizontalAdvance(path.mid(std::max<qsizetype>(name, 0)));
    if (name <= 0 || room <= 0 || font.horizontalAdvance(path) <= width) return font.elidedText(path, Qt::ElideRight, width);
    return font.elidedText(path.left(name), Qt::ElideRight, room) + path.mid(name);
}

}

// Progress

void TfwStatusProgressBar::SetMax(int max)
{
    max_ = max;
    // A lower maximum pulls the position down with it.
    if (position_() > max) position_ = max;
}

void TfwStatusProgressBar::SetPosition(int position)
{
    // A position outside the range is ignored, not moved to the nearest end.
    if (position >= min_() && position <= max_()) position_ = position;
}

void TfwStatusProgressBar::SetBoxCount(int count)
{
    // 0 is allowed and means that no boxes are painted.
    if (count >= 0 && count <= kMostBoxes) boxCount_ = count;
}

double TfwStatusProgressBar::Share() const
{
    // An empty or reversed range gives 0, which also avoids a division by zero. Example: from 0 to
    // 200, position 50 gives 0.25, and FilledBoxes makes 3 of 10 boxes from it, as 2.5 is rounded
    // up.
    return max_() > min_() ? std::clamp(double(position_() - min_()) / (double(max_()) - min_()), 0.0, 1.0) : 0;
}

// At the end one more, for the room that rounding leaves.
int TfwStatusProgressBar::FilledBoxes() const { return qRound(Share() * boxCount_()) + (Share() == 1 && boxCount_() > 0 ? 1 : 0); }

// Panels

void TfwStatusPanel::Assign(const TfwStatusPanel& source)
{
    AssignValues(source);
    PopupMenu = source.PopupMenu;
}

void TfwStatusPanel::PropertyChanged(const NamedProperty& property)
{
    // The property is recognised by its address. A width shifts the panels behind it and a style
    // can start or stop the timer and the key filter, so these two concern the whole bar.
    const bool moves = &property == &Width || &property == &Style;
    bar_.PanelChanged(*this, moves);
}

QString TfwStatusPanel::ShownText() const
{
    const QString date = DateFormat().isEmpty() ? QStringLiteral("dddddd") : DateFormat();
    const QString time = TimeFormat().isEmpty() ? QStringLiteral("tt") : TimeFormat();
    const auto now = [](const QString& format) { return Formats::Current().FormatDateTime(DateTime::Now(), format); };
    switch (Style()) {
    case psCapsLock: return QStringLiteral("CAPS");
    case psNumLock: return QStringLiteral("NUM");
    case psScrollLock: return QStringLiteral("SCROLL");
    case psDate: return now(date);
    case psDateTime: return now(date + ' ' + time);
    case psTime: return now(time);
    default: return Text();
    }
}

// The bar

TfwStatusBar::TfwStatusBar(QWidget* parent)
    : QStatusBar(parent)
{
    // Without tracking, moves would arrive only while a button is held, and OnMouseMove would miss
    // the rest.
    setMouseTracking(true);
    clock_.callOnTimeout(this, [this] { Tick(); });
    // The signal also comes with an empty text when a message is removed, which clears the hint
    // again.
    connect(this, &QStatusBar::messageChanged, this, [this](const QString& text) {
        if (AutoHint()) Guarded([&] { ShowHint(text); });
    });
}

TfwStatusBar::~TfwStatusBar() { AutoHint = false; }

TfwStatusPanel& TfwStatusBar::AddPanel(int index)
{
    // A negative index or one beyond the end appends.
    const auto place = index < 0 || index > PanelCount() ? panels_.end() : panels_.begin() + index;
    // The vector holds pointers, so the returned reference stays valid when later panels are
    // added.
    TfwStatusPanel& panel = **panels_.insert(place, std::make_unique<TfwStatusPanel>(*this));
    update();
    return panel;
}

void TfwStatusBar::DeletePanel(int index)
{
    panels_.erase(panels_.begin() + index);
    // Both are indices, and after the removal they could mean a different panel.
    underMouse_ = pressed_ = kNothing;
    // The removed panel may have been the last one that needed the timer or the key filter.
    FollowStyles();
    update();
}

QRect TfwStatusBar::PanelRect(int index) const
{
    int left = 0;
    for (int i = 0; i < index; ++i) left += Panel(i).Width();
    // The last panel takes all that is left, whatever its Width. Example: widths 100, 50 and 80 in
    // a bar of 300 put the last one at 150, 150 wide. In a right-to-left layout the first one
    // starts at 200 instead of 0.
    const bool isLast = index == PanelCount() - 1;
    return QStyle::visualRect(
        layoutDirection(), rect(), QRect(left, 0, isLast ? std::max(0, width() - left) : Panel(index).Width(), height()));
}

int TfwStatusBar::PanelAt(const QPoint& point) const
{
    // In simple mode the panels aren't painted, so none can be hit.
    for (int i = 0; i < PanelCount() && !SimplePanel(); ++i)
        if (PanelRect(i).contains(point)) return i;
    return -1;
}

QString TfwStatusBar::HintOf(int index) const
{
    if (index < 0) return toolTip();
    const TfwStatusPanel& panel = Panel(index);
    // The other hint types give an empty text here and so end at the bar's own tooltip.
    const QString own = panel.HintType() == htTextHint ? panel.ShownText() : panel.HintType() == htSelfHint ? panel.Hint() : QString();
    return own.isEmpty() ? toolTip() : own;
}

void TfwStatusBar::PanelChanged(const TfwStatusPanel& panel, bool moves)
{
    const auto found = std::ranges::find(panels_, &panel, &std::unique_ptr<TfwStatusPanel>::get);
    // A panel that isn't in the list, as while AddPanel is constructing it, has no place to
    // repaint.
    if (found == panels_.end()) return;
    if (moves) FollowStyles();
    moves ? update() : update(PanelRect(int(found - panels_.begin())));
}

void TfwStatusBar::ShowHint(const QString& text)
{
    // OnHint replaces the display altogether. Otherwise the hint overwrites the text of the first
    // panel, or the simple text when no panel shows.
    if (OnHint)
        OnHint(text);
    else if (SimplePanel() || panels_.empty())
        SimpleText = text;
    else
        Panel(0).Text = text;
}

// Clock and keys

void TfwStatusBar::FollowStyles()
{
    constexpr int kSecond = 1000, kForDates = 100000;
    const auto count = [this](auto... styles) {
        return std::ranges::count_if(panels_, [=](const auto& panel) { return ((panel->Style() == styles) || ...); });
    };
    const auto before = std::exchange(clocks_, count(psDate, psDateTime, psTime));
    // Panels with a time need a tick each second. When one of them goes and only dates are left,
    // the long interval is enough: with a psTime and a psDate panel, deleting the first lowers the
    // count from 2 to 1 and sets 100000 ms.
    if (!clocks_)
        clock_.stop();
    else if (!clock_.isActive() || count(psDateTime, psTime))
        clock_.start(kSecond);
    else if (clocks_ < before)
        clock_.start(kForDates);
    shownDate_ = QDate::currentDate();

    const bool keys = count(psCapsLock, psNumLock, psScrollLock) > 0;
    // The filter sees the events of the whole application, so it is installed only while a panel
    // shows a lock key, and touched only when that changes.
    if (std::exchange(watchesKeys_, keys) == keys) return;
    keys ? qApp->installEventFilter(this) : qApp->removeEventFilter(this);
}

void TfwStatusBar::Tick()
{
    UpdatePanels({psDateTime, psTime});
    if (std::exchange(shownDate_, QDate::currentDate()) != shownDate_) UpdatePanels({psDate});
}

void TfwStatusBar::UpdatePanels(std::initializer_list<TStatusPanelStyle> styles)
{
    for (int i = 0; i < PanelCount(); ++i)
        if (std::ranges::count(styles, Panel(i).Style())) update(PanelRect(i));
}

// A lock goes on when its key is pressed and off when it is released, or while another program has the keyboard.
bool TfwStatusBar::eventFilter(QObject* watched, QEvent* event)
{
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    // Other events get 0, which equals none of the lock keys. The cast is valid only for key
    // events.
    const int key = isKey ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key == Qt::Key_CapsLock || key == Qt::Key_NumLock || key == Qt::Key_ScrollLock || event->type() == QEvent::ApplicationActivate)
        UpdatePanels(kKeyStyles);
    // The base class returns false, so the watched object still gets the event.
    return QStatusBar::eventFilter(watched, event);
}

// Painting

void TfwStatusBar::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), palette().window());
    if (SimplePanel()) {
        const auto alignment = QStyle::visualAlignment(layoutDirection(), Qt::AlignLeft | Qt::AlignVCenter);
        painter.drawText(rect().adjusted(kEdge, 0, -kEdge, 0), int(alignment) | Qt::TextSingleLine, SimpleText());
        return;
    }
    for (int i = 0; i < PanelCount(); ++i) {
        QRect rect = PanelRect(i);
        // The size grip lies in the bar's corner, so the last panel gives up 20 pixels at its
        // outer end, which is the left one in a right-to-left layout.
        if (isSizeGripEnabled() && i == PanelCount() - 1)
            rect = QStyle::visualRect(layoutDirection(), rect, rect.adjusted(0, 0, -kGripRoom, 0));
        // Clip, font and pen set for one panel must not reach the next. As Guarded ends before
        // restore, this holds for a throwing OnDrawPanel too.
        painter.save();
        painter.setClipRect(rect);
        Guarded([&] { PaintPanel(painter, Panel(i), rect); });
        painter.restore();
    }
}

void TfwStatusBar::PaintPanel(QPainter& painter, TfwStatusPanel& panel, QRect rect)
{
    if (panel.Color()) painter.fillRect(rect, *panel.Color());
    if (panel.Bevel() != StatusBevel::None) qDrawShadePanel(&painter, rect, palette(), panel.Bevel() == StatusBevel::Lowered);
    switch (panel.Style()) {
    case psLed: {
        // LedStatus is used as the index, so the names must keep the order of its values.
        constexpr const char* kLights[] = {"ledGreen", "ledYellow", "ledRed"};
        QRect light(0, 0, kPicture, kPicture);
        light.moveCenter(rect.center());
        GetPicture(QLatin1StringView(kLights[panel.LedStatus()])).paint(&painter, light);
        break;
    }
    case psProgress: PaintProgress(painter, panel, rect); break;
    case psOwnerDraw:
        if (OnDrawPanel) OnDrawPanel(painter, panel, rect);
        break;
    default: PaintText(painter, panel, rect);
    }
}

void TfwStatusBar::PaintText(QPainter& painter, const TfwStatusPanel& panel, QRect rect)
{
    // Set before any measuring, as the cuts below use the painter's font.
    painter.setFont(UseSystemFont() ? font() : panel.Font());
    const Qt::Alignment alignment = QStyle::visualAlignment(layoutDirection(), panel.Alignment());
    rect.adjust(kEdge, 0, -kEdge, 0);
    if (const QIcon image = Images ? Images->At(panel.ImageIndex()) : QIcon(); !image.isNull()) {
        const bool right = alignment & Qt::AlignRight;
        // Only right-aligned text has its picture at the right. Example: a panel from 0 to 99
        // leaves 2 to 97; the picture then takes 82 to 97 and the text ends at 80. At the left it
        // takes 2 to 17 and the text starts at 19.
        QRect place(right ? rect.right() + 1 - kPicture : rect.left(), 0, kPicture, kPicture);
        place.moveTop(rect.center().y() - kPicture / 2);
        image.paint(&painter, place);
        right ? rect.setRight(place.left() - kEdge) : rect.setLeft(place.right() + kEdge);
    }
    QString text = panel.ShownText();
    // Cut only now, when the picture has taken its share of the width.
    if (panel.Style() == psEndEllipsis) text = painter.fontMetrics().elidedText(text, Qt::ElideRight, rect.width());
    if (panel.Style() == psPathEllipsis) text = CutPath(text, painter.fontMetrics(), rect.width());

    const auto draw = [&](const QRect& place, const QColor& colour) {
        painter.setPen(colour);
        painter.drawText(place, int(alignment | Qt::AlignVCenter) | Qt::TextSingleLine, text);
    };
    const QColor grey = palette().color(QPalette::Disabled, QPalette::WindowText);
    // The difference turns the style into a LockKey, so the three key styles must follow each
    // other in the order of LockKey. ShowsKey is asked first and keeps other styles out of the
    // conversion.
    const bool isOff = ShowsKey(panel.Style()) && !IsLocked(LockKey(panel.Style() - psCapsLock));
    const bool isPlain = panel.Style() == psText || panel.Style() == psEndEllipsis || panel.Style() == psPathEllipsis;
    // The white copy lies one pixel lower and to the right, under the grey text. Times and key
    // names ignore Enabled.
    if (!panel.Enabled() && isPlain) draw(rect.translated(1, 1), Qt::white); // engraved
    draw(rect, isOff || (!panel.Enabled() && isPlain) ? grey : palette().color(QPalette::WindowText));
}

void TfwStatusBar::PaintProgress(QPainter& painter, const TfwStatusPanel& panel, const QRect& rect)
{
    const TfwStatusProgressBar& progress = panel.ProgressBar;
    const auto colour = [this](const QColor& own, QPalette::ColorRole usual) { return own.isValid() ? own : palette().color(usual); };
    painter.fillRect(rect, colour(progress.Color, QPalette::Button));
    QRegion filled;
    if (progress.BoxCount() > 0) {
        // The rounded step can leave a gap at the end. Example: 10 boxes in a width of 104 have a
        // step of 10 and cover 100; at full share FilledBoxes gives 11, and the last one is
        // clipped to the rest. In a width of 106 the step is 11 and the extra box falls outside.
        const int step = qRound(double(rect.width()) / progress.BoxCount());
        for (int box = 0; box < progress.FilledBoxes(); ++box)
            filled += QRect(rect.left() + 1 + box * step, rect.top() + 3, step - 2, rect.height() - 6) & rect;
    }
    for (const QRect& box : filled) painter.fillRect(box, colour(progress.ProgressColor, QPalette::Highlight));
    if (!progress.ShowStatus()) return;
    painter.setFont(UseSystemFont() ? font() : panel.Font());
    // Left alignment is taken as centred for the percentage.
    const Qt::Alignment alignment = panel.Alignment() == Qt::AlignLeft ? Qt::AlignHCenter : panel.Alignment();
    // The same text is drawn twice, outside the boxes and inside them, so a digit half covered by
    // a box changes colour at its edge.
    const auto draw = [&](const QRegion& where, const QColor& pen) {
        painter.setClipRegion(where);
        painter.setPen(pen);
        painter.drawText(rect, int(alignment | Qt::AlignVCenter), QString::number(qRound(progress.Share() * 100)) + '%');
    };
    draw(QRegion(rect) - filled, palette().color(QPalette::WindowText));
    draw(filled, colour(progress.TextColor, QPalette::HighlightedText));
}

// Mouse

bool TfwStatusBar::event(QEvent* event)
{
    // Tooltips are handled here because the hint depends on the panel under the pointer, not on
    // the widget alone.
    if (event->type() != QEvent::ToolTip) return QStatusBar::event(event);
    const auto& help = static_cast<QHelpEvent&>(*event);
    const QString hint = HintOf(PanelAt(help.pos()));
    hint.isEmpty() ? QToolTip::hideText() : QToolTip::showText(help.globalPos(), hint, this);
    return true;
}

void TfwStatusBar::TellPanel(TfwStatusPanel::Mouse TfwStatusPanel::*handler, QMouseEvent& event)
{
    const int index = PanelAt(event.pos());
    if (index < 0 || !Panel(index).Enabled() || !(Panel(index).*handler)) return;
    // The handler gets the point relative to its panel: 130 in a panel that starts at 100 becomes
    // 30.
    Guarded([&] { (Panel(index).*handler)(Panel(index), event, event.pos() - PanelRect(index).topLeft()); });
}

void TfwStatusBar::Clicked(TfwStatusPanel::Click TfwStatusPanel::*ofPanel, const std::function<void()>& ofBar, const QPoint& at)
{
    // The panel's handler runs before the bar's, and if it throws the bar's is left out. The bar's
    // is also called for a disabled panel and for a point outside the panels.
    Guarded([&] {
        if (const int index = PanelAt(at); index >= 0 && Panel(index).Enabled() && Panel(index).*ofPanel)
            (Panel(index).*ofPanel)(Panel(index));
        if (ofBar) ofBar();
    });
}

void TfwStatusBar::mousePressEvent(QMouseEvent* event)
{
    // Pressing another button while the left one is held therefore cancels the click.
    pressed_ = event->button() == Qt::LeftButton ? PanelAt(event->pos()) : kNothing;
    TellPanel(&TfwStatusPanel::OnMouseDown, *event);
}

void TfwStatusBar::mouseMoveEvent(QMouseEvent* event)
{
    if (const int now = PanelAt(event->pos()); std::exchange(underMouse_, now) != now) QToolTip::hideText(); // it was another one's
    TellPanel(&TfwStatusPanel::OnMouseMove, *event);
}

void TfwStatusBar::mouseReleaseEvent(QMouseEvent* event)
{
    TellPanel(&TfwStatusPanel::OnMouseUp, *event);
    // A click needs press and release over the same panel. Both outside the panels count too, as
    // -1 equals -1, and then only the bar's OnClick is called.
    if (event->button() == Qt::LeftButton && std::exchange(pressed_, kNothing) == PanelAt(event->pos()))
        Clicked(&TfwStatusPanel::OnClick, OnClick, event->pos());
}

void TfwStatusBar::mouseDoubleClickEvent(QMouseEvent* event)
{
    // The second press arrives here and not in mousePressEvent, so pressed_ stays kNothing and the
    // release after it makes no second click on the panel.
    if (event->button() == Qt::LeftButton) Clicked(&TfwStatusPanel::OnDblClick, OnDblClick, event->pos());
}

void TfwStatusBar::contextMenuEvent(QContextMenuEvent* event)
{
    const int index = PanelAt(event->pos());
    // Enabled isn't asked, so a disabled panel still opens its menu. A panel without one uses the
    // bar's.
    QMenu* const own = index >= 0 ? Panel(index).PopupMenu.data() : nullptr;
    if (QMenu* const menu = own ? own : PopupMenu.data()) menu->popup(event->globalPos());
}
