#include "admin/tools/button_column.h"
#include <QPainter>

void AddButtonColumn(TfwGridView& view, const QString& caption, std::function<bool(int record)> has, std::function<void()> click)
{
    constexpr int kWidth = 70, kSide = 4;
    constexpr qreal kCorner = 3;
    TfwGridColumn& column = view.CreateColumn();
    column.setObjectName(view.objectName() + "Button");
    column.Caption = caption;
    column.Width = kWidth;
    column.Options.Focusing = false;
    view.OnCustomDrawCell = [&column, has](QPainter& painter, TfwGridView&, const GridCell& cell) {
        if (cell.item != &column) return false;
        if (!has(cell.record)) return true;
        painter.setPen(QPen(Qt::gray));
        painter.setBrush(Qt::white);
        painter.drawRoundedRect(cell.rect.adjusted(kSide, 2, -kSide - 1, -kSide), kCorner, kCorner);
        painter.setPen(QPen(Qt::black));
        painter.drawText(cell.rect.adjusted(0, 0, 0, -kSide), Qt::AlignCenter, QStringLiteral("…"));
        return true;
    };
    view.OnCellClick = [&column, has, click](TfwGridView&, const GridCell& cell) {
        const bool isButton = cell.item == &column && has(cell.record);
        if (isButton) click();
        return isButton;
    };
}
