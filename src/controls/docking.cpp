#include "controls/docking.h"
#include "base/formats.h"
#include <QCloseEvent>
#include <QMenu>
#include <QPainter>
#include <QVBoxLayout>
#include <algorithm>

namespace {

const QColor kSilver(0xC0, 0xC0, 0xC0);
// Without a central widget one area has all the room. Sizes across several areas aren't kept.
constexpr Qt::DockWidgetArea kArea = Qt::TopDockWidgetArea;

class Caption : public QWidget { // it leaves the mouse to its panel
public:
    using QWidget::QWidget;
    QSize sizeHint() const override { return {0, fontMetrics().height() + 6}; }
    QSize minimumSizeHint() const override { return sizeHint(); }

private:
    void paintEvent(QPaintEvent*) override
    {
        const auto& panel = static_cast<const TfwDockPanel&>(*parentWidget());
        QPainter painter(this);
        TfwDockControlNETPainter::DrawCaption(painter, *this, panel.windowTitle(), panel.IsActive());
    }
};

class Content : public QWidget {
public:
    Content()
    {
        auto* const rows = new QVBoxLayout(this);
        rows->setContentsMargins(0, 0, TfwDockControlNETPainter::kBorder, 0);
    }

private:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        TfwDockControlNETPainter::DrawBorder(painter, rect());
    }
};

}

void TfwDockControlNETPainter::DrawBorder(QPainter& painter, const QRect& rect)
{
    painter.fillRect(rect.right() - kBorder + 1, rect.top(), kBorder, rect.height(), kSilver);
}

void TfwDockControlNETPainter::DrawCaption(QPainter& painter, const QWidget& caption, const QString& text, bool active)
{
    const QPalette& colours = caption.palette();
    const QRect rect = caption.rect();
    painter.fillRect(rect, colours.color(active ? QPalette::Highlight : QPalette::Button));
    painter.setPen(colours.color(active ? QPalette::HighlightedText : QPalette::ButtonText));
    const QRect inside = rect.adjusted(6, 0, -6, 0);
    painter.drawText(inside, Qt::AlignLeft | Qt::AlignVCenter, caption.fontMetrics().elidedText(text, Qt::ElideRight, inside.width()));
    DrawBorder(painter, rect);
    if (!active) return;
    painter.setPen(kSilver);
    painter.drawLine(rect.bottomLeft(), rect.bottomRight());
}

TfwDockPanel::TfwDockPanel(const QString& name, const QString& caption)
    : QDockWidget(caption)
{
    setObjectName(name);
    setFeatures(DockWidgetMovable | DockWidgetFloatable);
    setAllowedAreas(kArea);
    setTitleBarWidget(new Caption(this));
    setWidget(new Content);
    // Made while the main window isn't painted, it would stay blank.
    connect(this, &QDockWidget::topLevelChanged, this, [this](bool isWindow) {
        if (isWindow) setUpdatesEnabled(true);
    });
}

bool TfwDockPanel::event(QEvent* event)
{
    // Dragging hides it for a moment: the focus would go to another panel, and what is unsaved here would be asked for.
    if (event->type() == QEvent::MouseButtonPress) parentWidget()->setFocus();
    const bool used = QDockWidget::event(event);
    if (event->type() == QEvent::MouseButtonRelease && OnClicked) OnClicked();
    return used;
}

void TfwDockPanel::contextMenuEvent(QContextMenuEvent*) { static_cast<TfwDockingManager*>(parentWidget())->ShowPlaces(*this); }

void TfwDockPanel::closeEvent(QCloseEvent* event)
{
    event->ignore();
    setFloating(false);
}

TfwDockingManager::TfwDockingManager(QWidget* parent)
    : QMainWindow(parent)
    , DockLayout(
          this, "DockLayout", [this]() -> Variant { return QString::fromLatin1(saveState().toBase64()); },
          [this](const Variant& text) { LoadLayout(text.ToText()); })
{
    setWindowFlags(Qt::Widget);
    setContextMenuPolicy(Qt::PreventContextMenu); // it would offer to hide panels
    setDockOptions(AllowNestedDocks);
}

void TfwDockingManager::AddPanel(TfwDockPanel& panel) { DockAtBottom(panel); }

void TfwDockingManager::DockAtBottom(TfwDockPanel& panel)
{
    addDockWidget(kArea, &panel, Qt::Vertical);
    panel.setFloating(false);
    panel.show();
}

void TfwDockingManager::Activate(const TfwDockPanel* active)
{
    for (TfwDockPanel* panel : Panels()) {
        if (std::exchange(panel->active_, panel == active) == panel->active_) continue;
        panel->titleBarWidget()->update();
        if (panel->active_) panel->raise();
    }
}

std::vector<TfwDockPanel*> TfwDockingManager::Panels() const
{
    std::vector<TfwDockPanel*> panels;
    for (QDockWidget* panel : findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly))
        panels.push_back(static_cast<TfwDockPanel*>(panel));
    const auto place = [](const TfwDockPanel* panel) { return std::tuple(panel->isFloating(), panel->y(), panel->x()); };
    std::ranges::stable_sort(panels, {}, place);
    return panels;
}

void TfwDockingManager::ShowPlaces(TfwDockPanel& panel)
{
    const std::vector<TfwDockPanel*> panels = Panels();
    const auto at = std::ranges::find(panels, &panel);
    TfwDockPanel* const previous = at == panels.begin() ? nullptr : *std::prev(at);
    const auto dock = [&](Qt::Orientation orientation, bool besidePrevious) {
        panel.setFloating(false);
        if (besidePrevious)
            splitDockWidget(previous, &panel, orientation);
        else
            addDockWidget(kArea, &panel, orientation);
    };
    QMenu menu(this);
    if (previous && !previous->isFloating()) {
        menu.addAction(InLanguage("&Vedle předchozího", "Be&side the previous one"), [&] { dock(Qt::Horizontal, true); });
        menu.addAction(InLanguage("&Pod předchozí", "B&elow the previous one"), [&] { dock(Qt::Vertical, true); });
    }
    menu.addAction(InLanguage("Vpravo &od všech", "&Right of all"), [&] { dock(Qt::Horizontal, false); });
    menu.addAction(InLanguage("&Dole pod všemi", "&Below all"), [&] { dock(Qt::Vertical, false); });
    menu.addAction(InLanguage("&Samostatné okno", "&Window of its own"), [&] { panel.setFloating(true); });
    menu.exec(panel.mapToGlobal(panel.titleBarWidget()->geometry().bottomLeft()));
    if (panel.OnClicked) panel.OnClicked();
}

void TfwDockingManager::LoadLayout(const QString& text)
{
    if (text.isEmpty()) return;
    for (TfwDockPanel* panel : Panels()) removeDockWidget(panel);
    restoreState(QByteArray::fromBase64(text.toLatin1()));
    for (TfwDockPanel* panel : Panels())
        if (dockWidgetArea(panel) == Qt::NoDockWidgetArea && !panel->isFloating())
            DockAtBottom(*panel);
        else
            panel->show();
}
