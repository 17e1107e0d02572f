// Boxes before the nodes' texts.
#include "controls/grid_theme.h"
#include "controls/tree_list.h"
#include <QMouseEvent>
#include <array>

namespace {

QIcon MarkIcon(CheckState state)
{
    static std::array<QIcon, 3> icons;
    QIcon& icon = icons[size_t(state)];
    if (icon.isNull()) {
        constexpr int kSize = 16, kSharp = 4; // for screens with finer dots
        QPixmap picture(kSize * kSharp, kSize * kSharp);
        picture.setDevicePixelRatio(kSharp);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        TfwCheckBoxProperties().PaintBox(painter, QRect(1, 1, kSize - 2, kSize - 2), state, {});
        painter.end();
        icon = QIcon(picture);
    }
    return icon;
}

}

void TfwCustomTreeList::SetMarks(std::function<CheckState(TfwTreeListNode)> state, std::function<void(TfwTreeListNode)> clicked)
{
    markClicked_ = std::move(clicked);
    if (state)
        SetOnGetNodeImage([state = std::move(state)](TfwTreeListNode node) { return MarkIcon(state(node)); });
    else
        SetOnGetNodeImage({});
}

bool TfwCustomTreeList::MarkByMouse(const QMouseEvent& event)
{
    const bool isPress = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if (!markClicked_ || !isPress || event.button() != Qt::LeftButton) return false;
    const Hit hit = HitTest(event.pos());
    if (hit.area != Hit::Area::Cell || hit.record < 0 || View().VisibleItems().front() != hit.item) return false;
    const int text = CellRect(hit.record, hit.item).left() + GridTheme::kMargin;
    if (event.pos().x() >= text || event.pos().x() < text - GridTheme::kIndent) return false;
    markClicked_(NodeOf(hit.record));
    viewport()->update();
    return true;
}
