/*
 * Draws a centred picture on the background of an MDI area, behind its subwindows, and repaints
 * the whole viewport when the size changes.
 */
#include "shell/work_area.h"
#include "shell/image_list.h"
#include <QPainter>

namespace {
constexpr int kWatermarkSide = 260;
}

TfwWorkArea::TfwWorkArea(QWidget* parent)
    : QMdiArea(parent)
{
    setObjectName("WorkArea");
    setFrameShape(NoFrame);
    setBackground(palette().window());
    setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    setOption(DontMaximizeSubWindowOnActivation, false);
    setActivationOrder(ActivationHistoryOrder); // a closed window leaves the user where he was before
    watermark_ = GetPicture("watermark").pixmap(QSize(kWatermarkSide, kWatermarkSide), devicePixelRatio());
}

void TfwWorkArea::paintEvent(QPaintEvent* event)
{
    QMdiArea::paintEvent(event);
    QPainter painter(viewport());
    // The pixmap holds device pixels, up to 520 a side at a ratio of 2, but the painter counts
    // logical ones, 260 here: in a viewport 1000 wide the mark starts at 370.
    const QSize side = watermark_.deviceIndependentSize().toSize();
    painter.drawPixmap((viewport()->width() - side.width()) / 2, (viewport()->height() - side.height()) / 2, watermark_);
}

void TfwWorkArea::resizeEvent(QResizeEvent* event)
{
    QMdiArea::resizeEvent(event);
    viewport()->update(); // the mark moves
}
