/*
 * Turns a value into text and paints it into a cell, either as wrapped text or as a bar with its
 * share filled. The properties classes do this without a widget of their own, getting cell, value
 * and look as arguments. The label widget takes its word wrap from the active properties, derives
 * its size from the current text and hands a mouse press on to its buddy.
 */
#include "controls/label_edit.h"
#include "base/formats.h"
#include <QLayout>
#include <QMouseEvent>
#include <QPainter>

void TfwLabelProperties::Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const
{
    if (!WordWrap()) return EditProperties::Paint(painter, cell, value, look);
    painter.setPen(look.textColor);
    painter.drawText(cell.adjusted(4, 0, -4, 0), int(TextAlignment(look.field)) | Qt::TextWordWrap, DisplayText(value, {look.field}));
}

TfwCustomLabel::TfwCustomLabel(QWidget* parent)
    : EditOf(parent)
{
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
    layout()->setContentsMargins(0, 0, 0, 0);
}

void TfwCustomLabel::ShowValue()
{
    // The size hint depends on the text, so the layout has to ask again whenever a new value is
    // shown.
    updateGeometry();
    FaceEdit::ShowValue();
}

QSize TfwCustomLabel::sizeHint() const
{
    const QFontMetrics letters = Input()->fontMetrics(); // bold ones are wider
    // Wrapped height is measured at the present width, but at no less than 120, so a label not yet
    // laid out doesn't count a line for each word.
    if (Active().WordWrap()) return {120, letters.boundingRect(0, 0, std::max(120, width()), 0, Qt::TextWordWrap, Text()).height() + 2};
    return {letters.horizontalAdvance(Text()) + 2, letters.height() + 8};
}

void TfwCustomLabel::PaintFace(QPainter& painter, const QRect& rect) { FaceEdit::PaintFace(painter, rect.adjusted(-4, 0, 4, 0)); }

bool TfwCustomLabel::MouseOnFace(QMouseEvent& event)
{
    // False leaves the event unhandled here. The buddy may have been destroyed meanwhile, which
    // makes the QPointer null.
    if (event.type() != QEvent::MouseButtonPress || !buddy_) return false;
    buddy_->setFocus(Qt::MouseFocusReason);
    return true;
}

QString TfwProgressBarProperties::DisplayText(const Variant& value, const ValueContext&) const
{
    if (value.IsNull() || ShowTextStyle() == ProgressText::None) return {};
    const double range = Max() - Min();
    // An empty or reversed range would divide by zero or turn the sign, so the plain number is
    // shown instead.
    if (ShowTextStyle() == ProgressText::Position || range <= 0) return Formats::Current().FormatNumber(value.ToDouble(), "0.##");
    // With Min 0 and Max 200, a value of 50 gives 25 %. The text isn't clamped: 300 reads 150 %
    // beside a full bar. The no-break space keeps number and sign together.
    return Formats::Current().FormatNumber((value.ToDouble() - Min()) / range * 100, "0") + QChar(0xA0) + "%";
}

void TfwProgressBarProperties::Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const
{
    const QRect bar = cell.adjusted(3, 3, -3, -3);
    const double range = Max() - Min();
    const double share = range > 0 ? std::clamp((value.ToDouble() - Min()) / range, 0.0, 1.0) : 0;
    const bool overload = ShowOverload() && value.ToDouble() >= OverloadValue();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xE3, 0xE7, 0xEB));
    painter.drawRoundedRect(bar, 2, 2);
    painter.setBrush(overload ? QColor(0xE8, 0xA0, 0x98) : QColor(0x9C, 0xC3, 0xE8));
    painter.drawRoundedRect(QRectF(bar.left(), bar.top(), bar.width() * share, bar.height()), 2, 2);
    painter.setPen(look.textColor);
    if (ShowText()) painter.drawText(bar, int(TextAlignment(look.field)), DisplayText(value));
    painter.restore();
}
