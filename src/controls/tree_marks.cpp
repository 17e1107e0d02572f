// Boxes before the nodes' texts.
#include "controls/grid_theme.h"
#include "controls/tree_list.h"
#include <QMouseEvent>

// An empty `state` takes the images away but `clicked` is stored either way, so removing the boxes
// takes two empty arguments.
void TfwCustomTreeList::SetMarks(std::function<CheckState(TfwTreeListNode)> state, std::function<void(TfwTreeListNode)> clicked)
{
    markClicked_ = std::move(clicked);
    if (state)
        SetOnGetNodeImage([state = std::move(state)](TfwTreeListNode node) { return CheckStateIcon(state(node)); });
    else
        SetOnGetNodeImage({});
}

bool TfwCustomTreeList::MarkByMouse(const QMouseEvent& event)
{
    // Qt reports the second press of a quick pair as a double click; without it that press would
    // not count.
    const bool isPress = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if (!markClicked_ || !isPress || event.button() != Qt::LeftButton) return false;
    const Hit hit = HitTest(event.pos());
    if (hit.area != Hit::Area::Cell || hit.record < 0 || !hit.item || View().VisibleItems().front() != hit.item) return false;
    // With a text at 40 and an indent of 16, x from 24 to 39 hits the box.
    const int text = CellRect(hit.record, hit.item).left() + GridTheme::kMargin;
    if (event.pos().x() >= text || event.pos().x() < text - GridTheme::kIndent) return false;
    markClicked_(NodeOf(hit.record));
    viewport()->update();
    return true;
}
