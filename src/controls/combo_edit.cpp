#include "controls/combo_edit.h"
#include "controls/pick_list.h"
#include "controls/ticks.h"
#include <QKeyEvent>
#include <QPainter>
#include <QPixmap>

// Texts

int TfwComboBoxProperties::IndexOf(const QString& text) const
{
    const auto& items = Items();
    const auto it =
        std::find_if(items.begin(), items.end(), [&](const ComboItem& i) { return i.text.compare(text, Qt::CaseInsensitive) == 0; });
    return it == items.end() ? -1 : int(it - items.begin());
}

void TfwCustomComboBox::FillList(PickList& list)
{
    std::vector<PickRow> rows;
    for (const ComboItem& item : Active().Items()) rows.push_back({{item.text}});
    list.SetRows(std::move(rows));
    list.SetCurrent(ItemIndex());
}

void TfwCustomComboBox::Picked(int row)
{
    const QString text = Active().Items()[row].text;
    ClosePopup();
    Choose(text);
}

// Values with pictures

int TfwImageComboBoxProperties::IndexOf(const Variant& value) const
{
    const auto& items = Items();
    const auto it = std::find_if(items.begin(), items.end(), [&](const ImageComboItem& i) { return i.value == value; });
    return it == items.end() ? -1 : int(it - items.begin());
}

QString TfwImageComboBoxProperties::DisplayText(const Variant& value, const ValueContext&) const
{
    const int index = IndexOf(value);
    return index < 0 ? QString() : Items()[index].description;
}

QIcon TfwImageComboBoxProperties::ValueIcon(const Variant& value) const
{
    const int index = IndexOf(value);
    const int image = index < 0 ? -1 : Items()[index].imageIndex;
    return image >= 0 && image < int(images_.size()) ? images_[image] : QIcon();
}

void TfwImageComboBoxProperties::SetImages(std::vector<QIcon> images)
{
    images_ = std::move(images);
    Changed();
}

void TfwImageComboBoxProperties::Assign(const EditProperties& source)
{
    if (auto* same = dynamic_cast<const TfwImageComboBoxProperties*>(&source)) images_ = same->images_;
    KindProperties::Assign(source);
}

void TfwCustomImageComboBox::FillList(PickList& list)
{
    std::vector<PickRow> rows;
    for (const ImageComboItem& item : Active().Items()) rows.push_back({{item.description}, Active().ValueIcon(item.value)});
    list.SetRows(std::move(rows));
    list.SetCurrent(Active().IndexOf(EditValue()));
}

void TfwCustomImageComboBox::Picked(int row)
{
    const Variant value = Active().Items()[row].value;
    ClosePopup();
    Choose(value);
}

// Several ticked items

namespace {
Variant ValueOrNull(const std::vector<bool>& ticks)
{
    return std::find(ticks.begin(), ticks.end(), true) == ticks.end() ? Variant() : TicksValue(ticks);
}
}

QString TfwCheckComboBoxProperties::DisplayText(const Variant& value, const ValueContext&) const
{
    QStringList ticked;
    const std::vector<bool> ticks = TicksOf(value, Items().size());
    for (size_t i = 0; i < ticks.size(); ++i) {
        if (ticks[i]) ticked += Items()[i].description;
    }
    return ticked.isEmpty() ? EmptySelectionText() : ticked.join(Delimiter());
}

std::vector<bool> TfwCustomCheckComboBox::Ticks(const Variant& value) const { return TicksOf(value, Active().Items().size()); }

void TfwCustomCheckComboBox::SetChecked(int item, bool checked)
{
    std::vector<bool> ticks = Ticks(EditValue());
    ticks.at(size_t(item)) = checked;
    SetEditValue(ValueOrNull(ticks));
}

void TfwCustomCheckComboBox::FillList(PickList& list)
{
    std::vector<PickRow> rows;
    const std::vector<bool> ticks = Ticks(ShownValue());
    for (const CheckComboItem& item : Active().Items()) rows.push_back({{item.description}, {}, ticks[rows.size()], item.enabled});
    list.SetRows(std::move(rows));
    list.SetCurrent(0);
}

void TfwCustomCheckComboBox::Picked(int) { } // a click ticked the row; the value follows when the list closes

bool TfwCustomCheckComboBox::PopupKey(QKeyEvent& key)
{
    const int row = List().Current();
    if (key.key() == Qt::Key_Space && row >= 0 && List().Rows()[row].enabled) {
        List().SetChecked(row, !*List().Rows()[row].checked);
        return true;
    }
    if (key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter) return SearchListEdit::PopupKey(key);
    SetDroppedDown(false);
    return true;
}

void TfwCustomCheckComboBox::PopupClosed()
{
    std::vector<bool> ticks;
    for (const PickRow& row : List().Rows()) ticks.push_back(*row.checked);
    SearchListEdit::PopupClosed();
    if (ticks != Ticks(ShownValue())) Choose(ValueOrNull(ticks));
}

// Colours

QColor ColorFromValue(const Variant& value)
{
    qint64 number = 0;
    if (!value.ReadInt(number) || number < 0 || number > 0xFFFFFF) return {};
    return QColor(int(number & 0xFF), int(number >> 8 & 0xFF), int(number >> 16 & 0xFF));
}

qint64 ColorValue(const QColor& color) { return color.red() | color.green() << 8 | color.blue() << 16; }

std::vector<ColorItem> TfwColorComboBoxProperties::Colors() const
{
    if (!Items().empty()) return Items();
    static const std::vector<ColorItem> named = [] {
        std::vector<ColorItem> all;
        for (const QString& name : QColor::colorNames()) {
            if (name != "transparent") all.push_back({QColor(name), name});
        }
        return all;
    }();
    return named;
}

QString TfwColorComboBoxProperties::DisplayText(const Variant& value, const ValueContext&) const
{
    const QColor color = ColorFromValue(value);
    if (!color.isValid()) return DefaultDescription();
    if (!ShowDescriptions()) return {};
    const std::vector<ColorItem> colors = Colors();
    const auto it = std::find_if(colors.begin(), colors.end(), [&](const ColorItem& i) { return i.color == color; });
    return it == colors.end() ? color.name().toUpper() : it->description;
}

QIcon TfwColorComboBoxProperties::ValueIcon(const Variant& value) const
{
    const QColor color = ColorFromValue(value);
    if (!color.isValid()) return {};
    QPixmap swatch(32, 32);
    swatch.fill(Qt::transparent);
    QPainter painter(&swatch);
    painter.setPen(QPen(QColor(0x80, 0x80, 0x80), 2));
    painter.setBrush(color);
    painter.drawRect(2, 2, 28, 28);
    return QIcon(swatch);
}

void TfwCustomColorComboBox::FillList(PickList& list)
{
    listed_ = recent_;
    const std::vector<ColorItem> colors = Active().Colors();
    listed_.insert(listed_.end(), colors.begin(), colors.end());
    std::vector<PickRow> rows;
    int current = -1;
    const QColor now = ColorFromValue(ShownValue());
    for (const ColorItem& item : listed_) {
        if (item.color == now && current < 0) current = int(rows.size());
        rows.push_back({{item.description}, Active().ValueIcon(ColorValue(item.color))});
    }
    list.SetRows(std::move(rows));
    list.SetCurrent(current);
}

void TfwCustomColorComboBox::Picked(int row)
{
    const ColorItem item = listed_[row];
    std::erase(recent_, item);
    recent_.insert(recent_.begin(), item);
    if (int(recent_.size()) > Active().MaxMRUColors()) recent_.resize(std::max(0, Active().MaxMRUColors()), item);
    ClosePopup();
    Choose(ColorValue(item.color));
}
