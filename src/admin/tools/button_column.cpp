/*
 * Shows buttons in a grid column without making widgets: the column's cells are painted as
 * buttons, and a click on such a cell counts as a press. `has` is asked both when painting and
 * when clicking, so a row without a button doesn't react either.
 */
#include "admin/tools/button_column.h"
#include <QGuiApplication>
#include <QPainter>
#include <QPalette>

void DrawRowButton(QPainter& painter, const QRect& cell, const QString& caption)
{
    const QPalette colours = QGuiApplication::palette();
    const QRect button = cell.adjusted(3, 2, -4, -3);
    // The painter is the grid's own, so its pen, brush and hints are put back at the end.
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(colours.color(QPalette::Mid));
    painter.setBrush(colours.color(QPalette::Button));
    painter.drawRoundedRect(button, 2, 2);
    painter.setPen(colours.color(QPalette::ButtonText));
    painter.drawText(button, Qt::AlignCenter, caption);
    painter.restore();
}

void AddButtonColumn(TfwGridView& view, const QString& caption, std::function<bool(int record)> has, std::function<void()> click)
{
    constexpr int kWidth = 70;
    TfwGridColumn& column = view.CreateColumn();
    column.setObjectName(view.objectName() + "Button");
    column.Caption = caption;
    column.Width = kWidth;
    column.Options.Focusing = false;
    // Both handlers belong to the whole view, so a second call would replace those of the first
    // column. For this column the answer is true even without a button, so such a cell stays
    // blank.
    view.OnCustomDrawCell = [&column, has](QPainter& painter, TfwGridView&, const GridCell& cell) {
        if (cell.item != &column) return false;
        if (has(cell.record)) DrawRowButton(painter, cell.rect, QStringLiteral("…"));
        return true;
    };
    view.OnCellClick = [&column, has, click](TfwGridView&, const GridCell& cell) {
        const bool isButton = cell.item == &column && has(cell.record);
        if (isButton) click();
        return isButton;
    };
}
