#include "base/properties.h"
#include <algorithm>

namespace {

template <typename Items> int IndexOfNamed(const Items& items, const QString& name)
{
    for (size_t i = 0; i < items.size(); ++i)
        if (items[i].name.compare(name, Qt::CaseInsensitive) == 0) return int(i);
    return -1;
}

}

int TfwBaseProperties::Find(const QString& name) const { return IndexOfNamed(items_, name); }

void TfwBaseProperties::Assign(const TfwBaseProperties* source)
{
    if (!source || source == this) return;
    for (const TfwProperty& item : source->items_) SetValue(item.name, item.value);
}

Variant TfwBaseProperties::GetValue(const QString& name) const
{
    int index = Find(name);
    return index < 0 ? Variant() : items_[index].value;
}

void TfwBaseProperties::SetValue(const QString& name, const Variant& value)
{
    int index = Find(name);
    if (index < 0)
        items_.push_back({name, value});
    else
        items_[index].value = value;
}

int TfwProperties::FindEvent(const QString& name) const { return IndexOfNamed(events_, name); }

void TfwProperties::Assign(const TfwBaseProperties* source)
{
    TfwBaseProperties::Assign(source);
    const auto* properties = dynamic_cast<const TfwProperties*>(source);
    if (!properties || properties == this) return;
    for (const Event& event : properties->events_)
        for (const Callback& callback : event.callbacks) Add(event.name, callback);
}

int TfwProperties::Add(const QString& name, const Callback& callback)
{
    int index = FindEvent(name);
    if (index < 0) {
        events_.push_back({name, {callback}});
        return int(events_.size()) - 1;
    }
    auto& callbacks = events_[index].callbacks;
    for (size_t i = 0; i < callbacks.size(); ++i)
        if (callbacks[i]->IsSame(*callback)) return int(i) + 1;
    callbacks.push_back(callback);
    return int(callbacks.size()) - 1;
}

void TfwProperties::Remove(const QString& name, const TfwEventData& callback)
{
    int index = FindEvent(name);
    if (index < 0) return;
    auto& callbacks = events_[index].callbacks;
    std::erase_if(callbacks, [&](const Callback& item) { return item->IsSame(callback); });
    if (callbacks.empty()) events_.erase(events_.begin() + index);
}

void TfwProperties::FireCallbacks(const QString& name, Variant& parameter) const
{
    int index = FindEvent(name);
    if (index < 0) return;
    // A callback may remove itself or others, whose objects may be gone then.
    const std::vector<Callback> callbacks = events_[index].callbacks;
    for (const Callback& callback : callbacks) {
        index = FindEvent(name);
        if (index < 0) return;
        const auto& now = events_[index].callbacks;
        if (std::find(now.begin(), now.end(), callback) != now.end()) callback->Call(parameter);
    }
}

void TfwParams::Assign(const TfwBaseProperties* source)
{
    TfwBaseProperties::Assign(source);
    if (const auto* params = dynamic_cast<const TfwParams*>(source)) Text = params->Text;
}
