#include "forms/settings_storage.h"
#include "base/error.h"
#include "base/texts.h"
#include <QDataStream>
#include <QIODevice>
#include <QWidget>
#include <algorithm>
#include <map>

namespace {

constexpr quint32 kImageMark = 0x4B565331; // "KVS1"
using Values = std::vector<std::pair<QString, QString>>; // path, value with its kind

// One row of an image.
struct StoredObject {
    QByteArray before, after;
    Values values;
};

QDataStream& operator<<(QDataStream& stream, const StoredObject& object)
{
    stream << object.before << object.after << quint32(object.values.size());
    for (const auto& [path, value] : object.values) stream << path << value;
    return stream;
}

QDataStream& operator>>(QDataStream& stream, StoredObject& object)
{
    quint32 count = 0;
    stream >> object.before >> object.after >> count;
    for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        QString path, value;
        stream >> path >> value;
        object.values.emplace_back(path, value);
    }
    return stream;
}

void Collect(const PropertyOwner& owner, const QString& path, Values& values)
{
    for (const NamedProperty* property : owner.All())
        if (const Variant value = property->Get(); !value.IsNull())
            values.emplace_back(path + '.' + QLatin1StringView(property->Name()), VarToTaggedStr(value));
    for (const PropertyOwner* part : owner.Parts()) Collect(*part, path + '.' + QLatin1StringView(part->PartName()), values);
}

// Of a plain control only its size is kept.
Variant SizeOf(const QWidget& control, const QString& path)
{
    if (path.compare(QLatin1StringView("Height"), Qt::CaseInsensitive) == 0) return control.height();
    if (path.compare(QLatin1StringView("Width"), Qt::CaseInsensitive) == 0) return control.width();
    return {};
}

Values Read(const TfwPropertiesStoreComponent& item)
{
    Values values;
    const PropertyOwner* const owner = item.settings;
    const auto* const control = qobject_cast<const QWidget*>(item.component);
    for (const QString& path : item.properties) {
        const NamedProperty* const property = owner ? owner->Find(path) : nullptr;
        const Variant value = property ? property->Get() : control ? SizeOf(*control, path) : Variant();
        if (!value.IsNull())
            values.emplace_back(path, VarToTaggedStr(value));
        else if (const PropertyOwner* part = owner && !property ? owner->FindPart(path) : nullptr)
            Collect(*part, path, values);
    }
    return values;
}

void Write(const TfwPropertiesStoreComponent& item, const Values& values)
{
    const PropertyOwner* const owner = item.settings;
    auto* const control = qobject_cast<QWidget*>(item.component);
    for (const auto& [path, text] : values) {
        const Variant value = TaggedStrToVar(text);
        if (NamedProperty* property = owner ? owner->Find(path) : nullptr)
            property->Set(value);
        else if (control && path.compare(QLatin1StringView("Height"), Qt::CaseInsensitive) == 0)
            control->resize(control->width(), int(value.ToInt()));
        else if (control && path.compare(QLatin1StringView("Width"), Qt::CaseInsensitive) == 0)
            control->resize(int(value.ToInt()), control->height());
    }
}

}

void TfwPropertiesStore::Add(QObject& component, const QStringList& properties, PropertyOwner* settings)
{
    const QString name = component.objectName();
    if (name.isEmpty()) throw Error(QStringLiteral("Blank Component.Name is not allowed!"));
    if (HasComponentNamed(name)) throw Error(QStringLiteral("Duplication of Component.Name ('%1') is not allowed!").arg(name));
    components_.push_back({&component, properties, settings ? settings : dynamic_cast<PropertyOwner*>(&component)});
}

bool TfwPropertiesStore::HasComponentNamed(const QString& name) const
{
    return std::any_of(components_.begin(), components_.end(), [&](const TfwPropertiesStoreComponent& item) {
        return item.component && item.component->objectName().compare(name, Qt::CaseInsensitive) == 0;
    });
}

QByteArray TfwPropertiesStore::Save()
{
    std::map<QString, StoredObject> objects;
    for (const TfwPropertiesStoreComponent& item : components_) {
        if (!item.component) continue;
        StoredObject& object = objects[item.component->objectName().toLower()];
        storage_.StoreHook(TfwStorage::Hook::BeforeStore, *item.component, object.before);
        object.values = Read(item);
        storage_.StoreHook(TfwStorage::Hook::AfterStore, *item.component, object.after);
    }
    QByteArray image;
    if (objects.empty()) return image;
    QDataStream stream(&image, QIODevice::WriteOnly);
    stream.setVersion(QDataStream::Qt_6_0);
    stream << kImageMark << quint32(objects.size());
    for (const auto& [name, object] : objects) stream << name << object;
    return image;
}

void TfwPropertiesStore::Load(const QByteArray& image)
{
    QDataStream stream(image);
    stream.setVersion(QDataStream::Qt_6_0);
    quint32 mark = 0, count = 0;
    stream >> mark >> count;
    std::map<QString, StoredObject> objects;
    for (quint32 i = 0; mark == kImageMark && i < count && stream.status() == QDataStream::Ok; ++i) {
        QString name;
        stream >> name;
        stream >> objects[name];
    }
    if (stream.status() != QDataStream::Ok) return;
    for (const TfwPropertiesStoreComponent& item : std::vector(components_)) {
        const auto found = item.component ? objects.find(item.component->objectName().toLower()) : objects.end();
        if (found == objects.end()) continue;
        StoredObject& object = found->second;
        storage_.StoreHook(TfwStorage::Hook::BeforeRestore, *item.component, object.before);
        Write(item, object.values);
        storage_.StoreHook(TfwStorage::Hook::AfterRestore, *item.component, object.after);
    }
}

TfwStorage::TfwStorage() { AddStore(); }
TfwStorage::~TfwStorage() = default;

int TfwStorage::AddStore()
{
    stores_.push_back(std::make_unique<TfwPropertiesStore>(*this));
    return StoreCount() - 1;
}

void TfwStorage::DeleteStore(int index) { stores_.erase(stores_.begin() + index); }

bool TfwStorage::IsComponentStored(const std::vector<int>& stores, const QObject& component) const
{
    return std::any_of(stores.begin(), stores.end(), [&](int index) { return Store(index).HasComponentNamed(component.objectName()); });
}
