/*
 * Draws tabs in the colours of their pages and decides which page may be shown and where the focus
 * goes. A sheet keeps its caption, colour and visibility and passes them to its tab with ShowTab,
 * so they can be set before it joins a control. A change of page arrives in CurrentChanged after
 * Qt has switched; it compares the index with shown_, the page last accepted, then goes back or
 * calls OnChange. GoToPage asks before the switch instead. After a click the focus follows through
 * the event queue.
 */
#include "controls/page_control.h"
#include <QApplication>
#include <QPainter>
#include <QScopedValueRollback>
#include <QToolButton>
#include <QVBoxLayout>
#include <algorithm>
#include <cmath>

namespace {
const QColor kTabFrame(0xC0, 0xC0, 0xC0);
constexpr double kLuminanceSteps = 240;
constexpr double kLuminanceShift = 20;
constexpr double kMiddleLuminance = 128;
}

QColor ShiftLuminance(const QColor& color)
{
    float hue, saturation, lightness;
    color.getHslF(&hue, &saturation, &lightness);
    // White, 240, becomes 220; black, 0, becomes 20; 128 already goes down, to 108.
    const double steps = std::round(lightness * kLuminanceSteps);
    const double shifted = steps < kMiddleLuminance ? steps + kLuminanceShift : steps - kLuminanceShift;
    return QColor::fromHslF(std::max(0.0f, hue), saturation, float(std::clamp(shifted / kLuminanceSteps, 0.0, 1.0))).toRgb();
}

// Sheets

TfwTabSheet::TfwTabSheet(QWidget* parent)
    : QWidget(parent)
{
    if (auto* control = dynamic_cast<TfwPageControl*>(parent)) SetPageControl(control);
}

void TfwTabSheet::ShowTab()
{
    // A sheet outside a control only remembers; SetPageControl calls this again once the tab
    // exists.
    if (!control_) return;
    const int index = control_->indexOf(this);
    control_->setTabText(index, caption_);
    control_->setTabVisible(index, TabVisible());
    control_->tabBar()->update();
}

void TfwTabSheet::SetCaption(const QString& caption)
{
    caption_ = caption;
    ShowTab();
}

void TfwTabSheet::SetTabColor(const QColor& color)
{
    tabColor_ = color;
    ShowTab();
}

void TfwTabSheet::SetTabVisible(bool visible)
{
    tabVisible_ = visible;
    ShowTab();
}

void TfwTabSheet::Deny()
{
    isDenied_ = true;
    ShowTab();
}

void TfwTabSheet::SetPageControl(TfwPageControl* control)
{
    if (control == control_) return;
    // Taking the tab out doesn't delete the page, so the sheet survives the move. Without a new
    // control it has no parent either, and the caller must own it.
    if (control_) control_->removeTab(control_->indexOf(this));
    control_ = control;
    if (control)
        control->addTab(this, caption_);
    else
        setParent(nullptr);
    // addTab knew only the caption; a hidden or denied sheet loses its tab here.
    ShowTab();
}

// Tabs

QSize FwTabBar::tabSizeHint(int index) const
{
    const int icon = tabIcon(index).isNull() ? 0 : iconSize().width() + 6;
    if (TabWidth > 0) return {TabWidth, fontMetrics().height() + 12};
    // The 24 are what paintEvent takes away, 2 for the gap and 11 and 9 for the margins, plus 2 to
    // spare. Keep both in step, or texts end in dots.
    return {fontMetrics().size(Qt::TextShowMnemonic, tabText(index)).width() + icon + 24, fontMetrics().height() + 12};
}

void FwTabBar::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    for (int i = 0; i < count(); ++i) {
        if (!isTabVisible(i)) continue;
        const bool current = i == currentIndex();
        const QRect tab = tabRect(i).adjusted(0, current ? 0 : 2, -2, 0);
        const QColor own = TabColor ? TabColor(i) : QColor();
        const QColor plain = own.isValid() ? own : FwFaceColor;
        painter.setPen(kTabFrame);
        painter.setBrush(current ? ShiftLuminance(plain) : plain);
        painter.drawRect(tab.adjusted(0, 0, -1, 2));
        if (current) painter.fillRect(QRect(tab.left(), tab.top(), tab.width(), 2), palette().color(QPalette::Highlight));
        QRect inside = tab.adjusted(11, 0, -9, 0);
        if (!tabIcon(i).isNull()) {
            tabIcon(i).paint(
                &painter, QRect(inside.left(), inside.center().y() - iconSize().height() / 2, iconSize().width(), iconSize().height()));
            inside.setLeft(inside.left() + iconSize().width() + 6);
        }
        painter.setPen(palette().color(isTabEnabled(i) ? QPalette::Active : QPalette::Disabled, QPalette::WindowText));
        const QString text = fontMetrics().elidedText(tabText(i), Qt::ElideRight, inside.width(), Qt::TextShowMnemonic);
        painter.drawText(inside, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextShowMnemonic, text);
        if (!current || !hasFocus()) continue;
        painter.setPen(QPen(palette().color(QPalette::Highlight), 1, Qt::DotLine));
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(inside.adjusted(-4, 4, 2, -4));
    }
}

TfwPageControl::TfwPageControl(QWidget* parent)
    : QTabWidget(parent)
{
    auto* tabs = new FwTabBar(this);
    // Asked at each painting, so a new colour needs only an update of the bar. Pages that are no
    // sheets give an invalid colour and get the usual one.
    tabs->TabColor = [this](int index) { return GetPage(index) ? GetPage(index)->TabColor() : QColor(); };
    tabs->setExpanding(false);
    tabs->setDrawBase(false);
    for (QToolButton* arrow : tabs->findChildren<QToolButton*>()) arrow->setFocusPolicy(Qt::NoFocus); // they only scroll the tabs
    setTabBar(tabs);
    setDocumentMode(true);
    connect(this, &QTabWidget::currentChanged, this, [this](int index) { CurrentChanged(index); });
    connect(this, &QTabWidget::tabBarClicked, this, [this](int index) { // before the page changes
        clicked_ = true;
        // A click on the tab already in front changes no page, so CurrentChanged won't come to use
        // up the flag.
        if (index == currentIndex()) FollowClick();
    });
}

TfwTabSheet* TfwPageControl::GetPage(int index) const { return dynamic_cast<TfwTabSheet*>(widget(index)); }

void TfwPageControl::SetHideTabs(bool hide)
{
    hideTabs_ = hide;
    tabBar()->setVisible(!hide);
    if (!hide) return;
    setFocusPolicy(Qt::NoFocus);
    tabBar()->setFocusPolicy(Qt::NoFocus);
}

void TfwPageControl::SetTabWidth(int width)
{
    static_cast<FwTabBar*>(tabBar())->TabWidth = width;
    tabBar()->updateGeometry();
}

bool TfwPageControl::MayLeaveFor(int index)
{
    TfwTabSheet* const next = GetPage(index);
    return shown_ < 0 || shown_ >= count() || !next || !OnPageChanging || OnPageChanging(*this, *next);
}

void TfwPageControl::GoToPage(int index)
{
    if (index == currentIndex() || !MayLeaveFor(index)) return;
    // setCurrentIndex runs CurrentChanged before it returns; the flag keeps it from asking a
    // second time.
    const QScopedValueRollback asked(isAsked_, true);
    setCurrentIndex(index);
}

int TfwPageControl::WhereToStay() const
{
    if (shown_ >= 0 && shown_ < count() && isTabVisible(shown_)) return shown_;
    int first = 0;
    while (first < count() && !isTabVisible(first)) ++first;
    return first;
}

void TfwPageControl::CurrentChanged(int index)
{
    if (index >= 0 && !isTabVisible(index) && WhereToStay() < count()) { // whoever hid it doesn't want it to be seen
        {
            // Quiet, or the switch back would enter this method again; the bar's own signals still
            // move the page. With page 1 shown and hidden page 3 asked for, index becomes 1 and
            // nothing is reported.
            const QSignalBlocker quiet(this);
            setCurrentIndex(WhereToStay());
        }
        index = currentIndex();
    }
    if (index == shown_) return;
    if (!isAsked_ && !MayLeaveFor(index)) {
        const QSignalBlocker quiet(this);
        // Qt has switched already, so a refusal switches back; shown_ is valid here, since
        // MayLeaveFor refuses nothing without it.
        setCurrentIndex(shown_);
        clicked_ = false;
        return;
    }
    // Set before OnChange, whose handler may switch pages and come back in here.
    shown_ = index;
    if (OnChange) OnChange(*this);
    if (clicked_) FollowClick();
}

// Else the keys would go on to where they went before, such as an amount beside the pages.
void TfwPageControl::FollowClick()
{
    clicked_ = false;
    const auto enter = [this] {
        const QWidget* const focus = QApplication::focusWidget();
        if (QWidget* const page = currentWidget(); page && !(focus && page->isAncestorOf(focus))) FocusFirstEditor(*page);
    };
    // Queued, so that the click and the change of page are finished first. If the control is
    // deleted meanwhile, Qt drops the call.
    QMetaObject::invokeMethod(this, enter, Qt::QueuedConnection);
}

PageArea::PageArea(QWidget* page)
    : QScrollArea(page)
{
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setWidgetResizable(true);
    setWidget(new QWidget);
    viewport()->setAutoFillBackground(false);
    // After setWidget, which turns the filling on.
    widget()->setAutoFillBackground(false);
    auto* const column = new QVBoxLayout(page);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (now && isAncestorOf(now)) ensureWidgetVisible(now);
    });
}

void ShowPageOf(const QWidget& control)
{
    if (control.isWindow() || !control.parentWidget()) return;
    // Outermost first: an inner control counts as visible only when the page round it is shown.
    ShowPageOf(*control.parentWidget());
    auto* const page = dynamic_cast<const TfwTabSheet*>(&control);
    TfwPageControl* const pages = page ? page->PageControl() : nullptr;
    if (pages && pages->isVisible() && !pages->HideTabs()) pages->setCurrentIndex(pages->indexOf(page));
}

void FocusFirstEditor(QWidget& panel)
{
    const auto isEditor = [&](const QWidget& found) {
        // Visibility is judged relative to the panel, which may itself still be hidden. A tab
        // widget hands its focus to its tab bar, so the proxy is checked as well.
        return panel.isAncestorOf(&found) && found.isVisibleTo(&panel) && found.isEnabled() && (found.focusPolicy() & Qt::TabFocus)
            && !qobject_cast<const QTabBar*>(found.focusProxy() ? found.focusProxy() : &found);
    };
    // The chain is a ring; back at the panel there is no editor, and the panel itself is asked to
    // take the focus.
    QWidget* first = panel.nextInFocusChain();
    while (first != &panel && !isEditor(*first)) first = first->nextInFocusChain();
    first->setFocus();
}

void TfwPageControl::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const bool below = tabPosition() == South;
    const int edge = below ? tabBar()->y() : tabBar()->height() - 1, top = hideTabs_ || below ? 0 : edge;
    painter.fillRect(rect().adjusted(0, top, 0, 0), FwFaceColor);
    if (hideTabs_) return;
    painter.setPen(kTabFrame);
    painter.drawLine(0, edge, width(), edge);
}

TfwTabControl::TfwTabControl(QWidget* parent)
    : FwTabBar(parent)
{
    setExpanding(false);
    setDrawBase(false);
    connect(this, &QTabBar::currentChanged, this, [this] {
        if (OnChange) OnChange(*this);
    });
}

// OnChange may run while the list is replaced: removing the current tab and adding the first one
// both change the current index.
void TfwTabControl::SetTabs(const QStringList& tabs)
{
    while (count() > 0) removeTab(0);
    for (const QString& tab : tabs) addTab(tab);
}
