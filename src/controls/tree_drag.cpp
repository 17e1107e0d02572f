// Dragging nodes with the mouse, within a tree list and between windows.
#include "controls/tree_list.h"
#include <QApplication>
#include <QDragMoveEvent>
#include <QMimeData>
#include <algorithm>

bool TfwCustomTreeList::viewportEvent(QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: {
        bool used = false;
        Try([&] { used = MarkByMouse(*static_cast<QMouseEvent*>(event)); });
        return used || TfwGridSite::viewportEvent(event);
    }
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::DragLeave:
    case QEvent::Drop: {
        bool used = false;
        Try([&] { used = DragEvent(*event); });
        return used;
    }
    case QEvent::Paint: {
        const bool used = TfwGridSite::viewportEvent(event);
        PaintDropMark();
        return used;
    }
    default: return TfwGridSite::viewportEvent(event);
    }
}

void TfwCustomTreeList::StartDrag()
{
    if (OnStartDrag) OnStartDrag(*this);
    TfwGridSite::StartDrag();
}

bool TfwCustomTreeList::MayDrop(QObject* source, TfwTreeListNode target) const
{
    if (OnDragOver) return OnDragOver(source, target);
    const TfwGridDataController& data = View().DataController;
    return source == this && data.CanEdit() && std::ranges::none_of(data.SelectedRecords(), [&](int record) {
        return record == target.Record() || data.IsBelow(target.Record(), record);
    });
}

bool TfwCustomTreeList::DragEvent(QEvent& event)
{
    dropping_ = false;
    viewport()->update();
    if (event.type() == QEvent::DragLeave) return true;
    auto& drop = static_cast<QDropEvent&>(event);
    const QPoint at = drop.position().toPoint();
    target_ = NodeAt(at);
    constexpr int kScrollZone = 16;
    if (event.type() == QEvent::DragMove && at.y() < kScrollZone) SetTopLine(TopLine() - 1);
    if (event.type() == QEvent::DragMove && at.y() > viewport()->height() - kScrollZone) SetTopLine(TopLine() + 1);
    const bool allowed = (OnDragOver || drop.mimeData()->hasFormat(kDraggedRows)) && MayDrop(drop.source(), target_);
    drop.setDropAction(Qt::MoveAction);
    drop.setAccepted(allowed || event.type() == QEvent::DragEnter); // the next place may be allowed
    if (!allowed) return true;
    if (event.type() == QEvent::Drop)
        DropNodes(drop.source(), target_, at);
    else
        dropping_ = true;
    return true;
}

void TfwCustomTreeList::DropNodes(QObject* source, TfwTreeListNode target, const QPoint& at)
{
    if ((OnDragDrop && OnDragDrop(source, target, at)) || source != this) return;
    const TfwGridDataController& data = View().DataController;
    std::vector<TfwTreeListNode> moved; // what lies below another one moves with it
    for (int record : data.SelectedRecords())
        if (std::ranges::none_of(data.SelectedRecords(), [&](int other) { return data.IsBelow(record, other); }))
            moved.push_back(NodeOf(record));
    bool all = false;
    {
        View().BeginUpdate();
        const auto done = qScopeGuard([this] { View().EndUpdate(); });
        all = std::ranges::all_of(moved, [&](const TfwTreeListNode& node) { return MoveNode(node, target); });
    }
    if (all && !moved.empty()) moved.front().Focus();
}

void TfwCustomTreeList::PaintDropMark()
{
    const auto items = View().VisibleItems();
    if (!dropping_ || !target_ || items.empty()) return;
    const QRect cell = CellRect(target_.Record(), items.front());
    QPainter painter(viewport());
    painter.setPen(QPen(palette().color(QPalette::Highlight), 2));
    painter.drawRect(1, cell.top(), viewport()->width() - 3, cell.height() - 1);
}
