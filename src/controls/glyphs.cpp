/*
 * Draws the icons in code instead of loading pictures. Each public function describes its picture
 * once in sheet units, and Drawn replays that at four pixel sizes, so Qt can pick the fitting one.
 * The icon is built on the first call and kept in a static. Pixmaps need a running GUI
 * application, so no glyph may be requested before it exists.
 */
#include "controls/glyphs.h"
#include <QPainter>
#include <QPixmap>
#include <functional>

namespace {
// Draws on a sheet of 16 by 16 units.
QIcon Drawn(const std::function<void(QPainter&)>& draw)
{
    QIcon icon;
    for (const int side : {16, 24, 32, 48}) {
        QPixmap sheet(side, side);
        sheet.fill(Qt::transparent);
        // A new painter for each size, so a pen or brush changed by draw does not carry over to
        // the next.
        QPainter painter(&sheet);
        painter.setRenderHint(QPainter::Antialiasing);
        // At 24 pixels the factor is 1.5, so a stroke 2 units long covers 3 pixels.
        painter.scale(side / 16.0, side / 16.0);
        painter.setPen(QPen(QColor(0x4A, 0x52, 0x5C), 1.1));
        draw(painter);
        // Painting must end before the sheet is handed to the icon.
        painter.end();
        icon.addPixmap(sheet);
    }
    return icon;
}
const QColor kAccent(0x2F, 0x6F, 0xB5);
}

QIcon CalendarGlyph()
{
    static const QIcon icon = Drawn([](QPainter& p) {
        p.setBrush(Qt::white);
        p.drawRoundedRect(QRectF(2.5, 3.5, 11, 10), 1, 1);
        p.fillRect(QRectF(3, 4, 10, 2.6), kAccent);
        p.drawLine(QPointF(5.5, 2), QPointF(5.5, 4.5));
        p.drawLine(QPointF(10.5, 2), QPointF(10.5, 4.5));
        for (int row = 0; row < 2; ++row) {
            for (int column = 0; column < 3; ++column)
                p.fillRect(QRectF(4.6 + 2.7 * column, 8.2 + 2.6 * row, 1.4, 1.4), QColor(0x4A, 0x52, 0x5C));
        }
    });
    return icon;
}

QIcon CalculatorGlyph()
{
    static const QIcon icon = Drawn([](QPainter& p) {
        p.setBrush(Qt::white);
        p.drawRoundedRect(QRectF(3.5, 1.5, 9, 13), 1, 1);
        p.fillRect(QRectF(5, 3.2, 6, 2.4), kAccent);
        for (int row = 0; row < 3; ++row) {
            for (int column = 0; column < 3; ++column)
                p.fillRect(QRectF(5 + 2.3 * column, 7.4 + 2.2 * row, 1.4, 1.2), QColor(0x4A, 0x52, 0x5C));
        }
    });
    return icon;
}

QIcon PictureGlyph()
{
    static const QIcon icon = Drawn([](QPainter& p) {
        p.setBrush(Qt::white);
        p.drawRoundedRect(QRectF(1.5, 2.5, 13, 11), 1, 1);
        p.setPen(QPen(kAccent, 1.2));
        p.drawPolyline(QPolygonF{{2.5, 11.5}, {6, 7}, {8.5, 10}, {10.5, 8}, {13.5, 11.5}});
        p.drawEllipse(QPointF(10.8, 5.4), 1.1, 1.1);
    });
    return icon;
}

QIcon TextGlyph()
{
    static const QIcon icon = Drawn([](QPainter& p) {
        p.setBrush(Qt::white);
        p.drawRoundedRect(QRectF(2.5, 1.5, 11, 13), 1, 1);
        // The lines stand at 4.8, 7.1, 9.4 and 11.7; the last ends at 9 instead of 11, like the
        // end of a paragraph.
        for (int line = 0; line < 4; ++line) p.drawLine(QPointF(5, 4.8 + 2.3 * line), QPointF(line == 3 ? 9 : 11, 4.8 + 2.3 * line));
    });
    return icon;
}
