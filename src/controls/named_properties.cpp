#include "controls/named_properties.h"
#include <QStringList>
#include <algorithm>

namespace {
bool SameName(const char* a, const QString& b) { return b.compare(QLatin1String(a), Qt::CaseInsensitive) == 0; }
}

PropertyOwner::PropertyOwner(PropertyOwner* whole, const char* part)
    : whole_(whole)
    , part_(part)
{
    if (whole_) whole_->parts_.push_back(this);
}

PropertyOwner::~PropertyOwner()
{
    if (whole_) std::erase(whole_->parts_, this);
}

PropertyOwner* PropertyOwner::PartNamed(const QString& name) const
{
    const auto part = std::ranges::find_if(parts_, [&](const PropertyOwner* p) { return SameName(p->part_, name); });
    return part == parts_.end() ? nullptr : *part;
}

PropertyOwner* PropertyOwner::FindPart(const QString& path) const
{
    const qsizetype dot = path.indexOf('.');
    PropertyOwner* part = PartNamed(path.left(dot));
    return part && dot >= 0 ? part->FindPart(path.mid(dot + 1)) : part;
}

NamedProperty* PropertyOwner::Find(const QString& path) const
{
    const auto own = std::ranges::find_if(all_, [&](const NamedProperty* p) { return SameName(p->Name(), path); });
    if (own != all_.end()) return *own;
    const qsizetype dot = path.indexOf('.');
    const PropertyOwner* part = dot < 0 ? nullptr : PartNamed(path.left(dot));
    return part ? part->Find(path.mid(dot + 1)) : nullptr;
}

void PropertyOwner::AssignValues(const PropertyOwner& source)
{
    for (NamedProperty* property : all_)
        if (const NamedProperty* other = source.Find(QString::fromLatin1(property->Name()))) property->CopyFrom(*other);
    for (PropertyOwner* part : parts_)
        if (const PropertyOwner* other = source.FindPart(QString::fromLatin1(part->part_))) part->AssignValues(*other);
}

void PropertyOwner::PropertyChanged(const NamedProperty& property)
{
    if (whole_) whole_->PropertyChanged(property);
}

NamedProperty::NamedProperty(PropertyOwner& owner, const char* name)
    : owner_(owner)
    , name_(name)
{
    owner.all_.push_back(this);
}

int FindEnumName(const char* const* names, const QString& name)
{
    for (int i = 0; names[i]; ++i)
        if (SameName(names[i], name)) return i;
    return -1;
}

QString SwitchesToText(const std::vector<NamedSwitch>& switches)
{
    QStringList set;
    for (const NamedSwitch& s : switches)
        if (*s.value) set.push_back(QString::fromLatin1(s.name));
    return '[' + set.join(',') + ']';
}

void SwitchesFromText(const std::vector<NamedSwitch>& switches, const QString& text)
{
    const QStringList set = QString(text).remove('[').remove(']').remove(' ').split(',');
    for (const NamedSwitch& s : switches) *s.value = set.contains(QLatin1String(s.name), Qt::CaseInsensitive);
}
