#include "controls/edit_properties.h"
#include "controls/custom_edit.h"
#include "controls/edit_kinds.h"
#include <QPainter>
#include <algorithm>

EditProperties::EditProperties() = default;
EditProperties::~EditProperties() = default;

CustomEdit* EditProperties::CreateEdit(QWidget* parent) const
{
    CustomEdit* edit = FindEditKind(ClassName())->createFree(parent);
    edit->OwnProperties().Assign(*this);
    return edit;
}

std::unique_ptr<EditProperties> EditProperties::Clone() const
{
    auto copy = CreateEditProperties(ClassName());
    copy->Assign(*this);
    return copy;
}

void EditProperties::Assign(const EditProperties& source)
{
    if (&source == this) return;
    BeginUpdate();
    for (NamedProperty* mine : All()) {
        if (const NamedProperty* theirs = source.Find(QString::fromLatin1(mine->Name()))) mine->CopyFrom(*theirs);
    }
    if (source.ClassName() == ClassName()) access_ = source.access_;
    changed_ = true;
    EndUpdate();
}

QString EditProperties::DisplayText(const Variant& value, const ValueContext& context) const
{
    return context.field ? context.field->TextOf(value, !context.focused) : value.ToText();
}

bool EditProperties::ReadText(const QString& text, Variant& value, QString&, const ValueContext&) const
{
    value = text.isEmpty() ? Variant() : Variant(text);
    return true;
}

Qt::Alignment EditProperties::TextAlignment(const Field* field) const
{
    switch (Alignment()) {
    case HorzAlign::Left: return Qt::AlignLeft | Qt::AlignVCenter;
    case HorzAlign::Right: return Qt::AlignRight | Qt::AlignVCenter;
    case HorzAlign::Center: return Qt::AlignCenter;
    case HorzAlign::ByValue: break;
    }
    return UsualAlignment(field) | Qt::AlignVCenter;
}

Qt::Alignment EditProperties::UsualAlignment(const Field* field) const { return field ? field->Alignment : Qt::AlignLeft; }

void EditProperties::Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const
{
    QRect inside = cell.adjusted(4, 0, -4, 0);
    if (const QIcon icon = ValueIcon(value); !icon.isNull()) {
        const int side = std::min(painter.fontMetrics().height(), cell.height() - 2);
        icon.paint(&painter, inside.left(), cell.center().y() - side / 2 + 1, side, side);
        inside.adjust(side + 4, 0, 0, 0);
    }
    const QString line = DisplayText(value, {look.field}).section('\n', 0, 0);
    painter.setPen(look.textColor);
    painter.drawText(inside, int(TextAlignment(look.field)), painter.fontMetrics().elidedText(line, Qt::ElideRight, inside.width()));
}

void EditProperties::EndUpdate()
{
    if (--updating_ == 0 && changed_) Changed();
}

void EditProperties::Changed()
{
    changed_ = true;
    if (updating_ > 0) return;
    changed_ = false;
    const auto listeners = listeners_; // a listener may come or go meanwhile
    for (const auto& [who, changed] : listeners) {
        const auto same = [who = who](const auto& l) { return l.first == who; };
        if (std::any_of(listeners_.begin(), listeners_.end(), same)) changed();
    }
}

void EditProperties::Listen(const void* who, std::function<void()> changed) { listeners_.emplace_back(who, std::move(changed)); }

void EditProperties::Forget(const void* who)
{
    std::erase_if(listeners_, [&](const auto& l) { return l.first == who; });
}
