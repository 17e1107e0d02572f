#include "forms/placed_fields.h"
#include "controls/label_edit.h"

namespace {

constexpr int kEditorLeft = 180, kEditorWidth = 180, kEditorHeight = 21, kLabelWidth = 170, kLabelLeft = 10;
constexpr int kRowHeight = 24, kFirstTop = 6, kTextBelowTop = 4; // of the editor, whose frame its label hasn't got
constexpr int kMargin = 10, kUsualWidth = 375;

QRect ReadPlace(const QString& place, int row)
{
    int left = kEditorLeft, top = row * kRowHeight + kFirstTop, width = kEditorWidth, height = kEditorHeight;
    const std::pair<QLatin1StringView, int*> parts[] = {{QLatin1StringView("left:"), &left}, {QLatin1StringView("top:"), &top},
        {QLatin1StringView("width:"), &width}, {QLatin1StringView("height:"), &height}};
    for (const QString& part : place.split(';'))
        for (const auto& [name, target] : parts)
            if (const QString text = part.trimmed(); text.startsWith(name, Qt::CaseInsensitive))
                if (const int value = text.mid(name.size()).toInt(); value > 0) *target = value;
    return {left, top, width, height};
}

}

void PlacedFields::Add(const QString& caption, QWidget& editor, const QString& place)
{
    const double scale = std::max(1.0, double(editor.minimumSizeHint().height()) / kEditorHeight); // users choose larger letters
    const auto put = [scale](QWidget& control, const QRect& at) {
        control.setGeometry(int(at.x() * scale), int(at.y() * scale), int(at.width() * scale), int(at.height() * scale));
    };
    const QRect at = ReadPlace(place, rows_++);
    put(editor, at);
    const int left = at.x() >= kEditorLeft ? at.x() - kLabelWidth : kLabelLeft;
    auto* const label = new TfwLabel(this);
    label->setObjectName("lbl" + editor.objectName());
    label->SetCaption(caption);
    label->SetBuddy(&editor);
    put(*label, {left, at.y() + kTextBelowTop, std::max(0, at.x() - left), kEditorHeight - kTextBelowTop});
    updateGeometry();
}

QSize PlacedFields::sizeHint() const
{
    const QRect used = childrenRect();
    return {std::max(kUsualWidth, used.right() + kMargin), std::max(rows_ * kRowHeight, used.bottom()) + kMargin};
}
