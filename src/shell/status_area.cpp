/*
 * Arranges the main window's status bar in five panels, the first two of which are addressed by
 * kHint and kStatus, so the constructor has to add them in that order. A new text, picture, width
 * or font leads to Arrange, which sets the panel widths. The base class paints the panels and
 * calls PaintStatus for the owner-drawn one.
 */
#include "shell/status_area.h"
#include "core/app.h"
#include "core/db.h"
#include "shell/image_list.h"
#include <QEvent>
#include <QPainter>

namespace {
constexpr int kRoom = 15, kRoomAbove = 4, kPictureRoom = 5;
}

TfwStatusArea::TfwStatusArea(QWidget* parent)
    : TfwStatusBar(parent)
{
    setObjectName("stbMain");
    setSizeGripEnabled(false);
    AutoHint = true;
    TfwStatusPanel& hint = AddPanel();
    hint.Style = psEndEllipsis;
    hint.HintType = htParentHint;
    AddPanel().Style = psOwnerDraw;
    // Only one panel here is owner-drawn, so the handler needn't ask which one it got.
    OnDrawPanel = [this](QPainter& painter, TfwStatusPanel&, const QRect& rect) { PaintStatus(painter, rect); };
    AddTextPanel(GetDB().GetServerName() + '-' + GetDB().GetDatabaseName(), Qt::AlignRight);
    AddTextPanel(GetApp().GetUserName(), Qt::AlignHCenter);
    TfwStatusPanel& clock = AddPanel();
    clock.Style = psDateTime;
    clock.Alignment = Qt::AlignHCenter;
    clock.DateFormat = "ddddd";
    Arrange();
}

void TfwStatusArea::AddTextPanel(const QString& text, Qt::Alignment alignment)
{
    TfwStatusPanel& panel = AddPanel();
    panel.Text = text;
    panel.Alignment = alignment;
    panel.HintType = htTextHint;
}

void TfwStatusArea::SetStatusText(const QString& text)
{
    Panel(kStatus).Text = text;
    Arrange();
}

void TfwStatusArea::SetStatusImage(const TfwImageList& images, int index)
{
    const int side = fontMetrics().height();
    image_ = images.At(index).pixmap(QSize(side, side), devicePixelRatio());
    Arrange();
}

// Each panel takes what its text needs, a screen's own at most a third; the hint has the rest.
void TfwStatusArea::Arrange()
{
    // An empty text gets 0 and not kRoom, so an unused panel takes no room.
    const auto widthOf = [this](const QString& text) { return text.isEmpty() ? 0 : fontMetrics().horizontalAdvance(text) + kRoom; };
    const int picture = image_.isNull() ? 0 : fontMetrics().height() + kPictureRoom;
    setMinimumHeight(fontMetrics().height() + 2 * kRoomAbove);
    int rest = width();
    for (int i = kStatus; i < PanelCount(); ++i) {
        TfwStatusPanel& panel = Panel(i);
        // Example: in a bar 900 wide, a picture needing 21 and a text needing 415 make 436, which
        // is cut to 300. If the three panels after it need 370 together, the hint gets 230.
        panel.Width = i == kStatus ? std::min(picture + widthOf(panel.Text()), width() / 3) : widthOf(panel.ShownText());
        rest -= panel.Width();
    }
    Panel(kHint).Width = std::max(0, rest);
}

void TfwStatusArea::PaintStatus(QPainter& painter, const QRect& rect)
{
    QRect text = rect.adjusted(1, 0, -1, 0);
    if (!image_.isNull()) {
        const int side = fontMetrics().height();
        painter.drawPixmap(QRect(rect.left() + kPictureRoom, rect.center().y() - side / 2, side, side), image_);
        // With a side of 16 the text starts 26 from the left. Arrange gave the panel 36 more than
        // a text's own width, so the text is shortened only when the limit of a third applies.
        text.setLeft(rect.left() + kPictureRoom + side + kPictureRoom);
    }
    painter.drawText(text, Qt::AlignVCenter | Qt::TextSingleLine, fontMetrics().elidedText(GetStatusText(), Qt::ElideRight, text.width()));
}

void TfwStatusArea::resizeEvent(QResizeEvent* event)
{
    TfwStatusBar::resizeEvent(event);
    Arrange();
}

void TfwStatusArea::changeEvent(QEvent* event)
{
    TfwStatusBar::changeEvent(event);
    // Arrange writes to the panel kHint, so it can't run before panels exist.
    if (event->type() == QEvent::FontChange && PanelCount() > 0) Arrange();
}
