#include "shell/side_panels.h"
#include "shell/dialog.h"
#include "shell/image_list.h"
#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QMenuBar>
#include <QSplitter>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolButton>

namespace {
constexpr int kPanelWidth = 330; // nobody can make it narrower
}

TfwSidePanels::TfwSidePanels(QWidget* work, QWidget* parent)
    : QFrame(parent)
    , tabs_(new QTabBar(this))
    , sides_(new QSplitter(this))
    , frame_(new QFrame(this))
    , heading_(new QLabel(frame_))
    , pin_(new QToolButton(frame_))
    , panels_(new QStackedWidget(frame_))
    , work_(work)
{
    auto* columns = new QHBoxLayout(this);
    columns->setContentsMargins(0, 0, 0, 0);
    columns->setSpacing(0);
    tabs_->setShape(QTabBar::RoundedWest);
    tabs_->setDrawBase(false);
    tabs_->setExpanding(false);
    tabs_->setFocusPolicy(Qt::TabFocus);
    columns->addWidget(tabs_, 0, Qt::AlignTop);
    columns->addWidget(sides_, 1);
    sides_->setChildrenCollapsible(false);
    sides_->addWidget(work_);

    frame_->setObjectName("SidePanel");
    frame_->setAutoFillBackground(true);
    frame_->setFrameShape(QFrame::StyledPanel);
    frame_->setMinimumWidth(kPanelWidth);
    auto* rows = new QVBoxLayout(frame_);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    auto* top = new QHBoxLayout;
    const int room = fontMetrics().height() / 2;
    top->setContentsMargins(room * 3 / 2, room / 2, room / 2, room / 2);
    QFont bold = heading_->font();
    bold.setBold(true);
    heading_->setFont(bold);
    top->addWidget(heading_, 1);
    pin_->setAutoRaise(true);
    pin_->setObjectName("pin");
    connect(pin_, &QToolButton::clicked, this, [this] {
        const int open = OpenIndex();
        SetAutoHide(!autoHide_);
        OpenPanel(open);
    });
    top->addWidget(pin_);
    auto* close = new QToolButton(frame_);
    close->setAutoRaise(true);
    close->setText(QStringLiteral("×"));
    close->setToolTip(InLanguage("Skrýt panel", "Hide the panel"));
    connect(close, &QToolButton::clicked, this, &TfwSidePanels::ClosePanel);
    top->addWidget(close);
    rows->addLayout(top);
    rows->addWidget(panels_, 1);
    frame_->hide();
    connect(tabs_, &QTabBar::tabBarClicked, this, &TfwSidePanels::TabClicked);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* to) { FocusMoved(to); });
    work_->installEventFilter(this);
    frame_->installEventFilter(this);
    tabs_->installEventFilter(this);
    SetAutoHide(true);
}

TfwSidePanels::~TfwSidePanels()
{
    disconnect(qApp, nullptr, this, nullptr); // the focus moves while its parts go
    for (QWidget* part : {work_, static_cast<QWidget*>(frame_), static_cast<QWidget*>(tabs_)}) part->removeEventFilter(this);
}

void TfwSidePanels::AddPanel(const QString& caption, QWidget* panel)
{
    tabs_->addTab(caption);
    panels_->addWidget(panel);
}

int TfwSidePanels::OpenIndex() const { return frame_->isHidden() ? -1 : panels_->currentIndex(); }

void TfwSidePanels::SetAutoHide(bool autoHide)
{
    autoHide_ = autoHide;
    pin_->setText(autoHide ? QStringLiteral("⇥") : QStringLiteral("⇤"));
    pin_->setToolTip(autoHide ? InLanguage("Připnout panel", "Pin the panel") : InLanguage("Skrývat automaticky", "Hide automatically"));
    frame_->hide();
    if (autoHide)
        frame_->setParent(this);
    else
        sides_->insertWidget(0, frame_);
    sides_->setStretchFactor(sides_->indexOf(work_), 1);
}

void TfwSidePanels::Arrange()
{
    if (!autoHide_) return;
    const int left = tabs_->width();
    frame_->setGeometry(left, 0, std::min(width() - left, std::max(kPanelWidth, frame_->width())), height());
    frame_->raise();
}

void TfwSidePanels::OpenPanel(int index)
{
    if (index < 0 || index >= panels_->count()) return;
    tabs_->setCurrentIndex(index);
    panels_->setCurrentIndex(index);
    heading_->setText(tabs_->tabText(index).trimmed());
    frame_->show();
    Arrange();
    panels_->currentWidget()->setFocus();
}

void TfwSidePanels::ClosePanel()
{
    if (frame_->isAncestorOf(QApplication::focusWidget())) { // back to where the user was; left alone, it may wake another window
        QWidget* const last = work_->focusWidget();
        (last && last->isVisible() ? last : work_)->setFocus();
    }
    frame_->hide();
}

void TfwSidePanels::HideAutoHidePanels()
{
    if (autoHide_) ClosePanel();
}

void TfwSidePanels::TabClicked(int index)
{
    if (index < 0) return;
    if (index == OpenIndex())
        ClosePanel();
    else
        OpenPanel(index);
}

// Menus and dialogs that the panel itself opened leave it open.
void TfwSidePanels::FocusMoved(const QWidget* to)
{
    if (!autoHide_ || frame_->isHidden() || !to || to->window() != window() || qobject_cast<const QMenuBar*>(to)) return;
    if (to != tabs_ && to != frame_ && !frame_->isAncestorOf(to)) frame_->hide();
}

void TfwSidePanels::resizeEvent(QResizeEvent* event)
{
    QFrame::resizeEvent(event);
    Arrange();
}

bool TfwSidePanels::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonPress && receiver == work_) HideAutoHidePanels();
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (receiver == tabs_ && (key == Qt::Key_Return || key == Qt::Key_Space)) {
        TabClicked(tabs_->currentIndex());
        return true;
    }
    if (receiver == frame_ && key == Qt::Key_Escape) {
        ClosePanel();
        return true;
    }
    return false;
}
