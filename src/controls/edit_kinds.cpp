#include "controls/edit_kinds.h"
#include "controls/mask_edit.h"
#include "controls/memo.h"

namespace {
struct None {
    static constexpr const char* kClassName = nullptr;
};

// One row: properties, free control, bound control and repository item of a kind; None where it has no such flavour.
template <typename P, typename Free, typename Bound = None, typename Item = None> constexpr EditKind Kind()
{
    EditKind kind{P::kClassName, Free::kClassName, Bound::kClassName, Item::kClassName,
        []() -> std::unique_ptr<EditProperties> { return std::make_unique<P>(); },
        [](QWidget* parent) -> CustomEdit* { return new Free(parent); }, nullptr, nullptr};
    if constexpr (!std::is_same_v<Bound, None>) kind.createBound = [](QWidget* parent) -> CustomEdit* { return new Bound(parent); };
    if constexpr (!std::is_same_v<Item, None>) kind.createItem = [](QObject* owner) -> EditRepositoryItem* { return new Item(owner); };
    return kind;
}

const EditKind kKinds[] = {
    Kind<TfwMaskEditProperties, TfwMaskEdit, TfwDBMaskEdit, TfwEditRepositoryMaskItem>(),
    Kind<TfwButtonEditProperties, TfwButtonEdit, None, TfwEditRepositoryButtonItem>(),
    Kind<TfwMemoProperties, TfwMemo, TfwDBMemo, TfwEditRepositoryMemoItem>(),
};

bool Same(const char* name, const QString& wanted) { return name && wanted.compare(QLatin1String(name), Qt::CaseInsensitive) == 0; }
}

std::span<const EditKind> EditKinds() { return kKinds; }

const EditKind* FindEditKind(const QString& propertiesClass)
{
    for (const EditKind& kind : kKinds) {
        if (Same(kind.propertiesClass, propertiesClass)) return &kind;
    }
    return nullptr;
}

std::unique_ptr<EditProperties> CreateEditProperties(const QString& propertiesClass)
{
    const EditKind* kind = FindEditKind(propertiesClass);
    return kind ? kind->createProperties() : nullptr;
}

EditRepositoryItem* CreateRepositoryItem(const QString& itemClass, QObject* owner)
{
    for (const EditKind& kind : kKinds) {
        if (Same(kind.itemClass, itemClass)) return kind.createItem(owner);
    }
    return nullptr;
}

QWidget* CreateControl(const QString& controlClass, QWidget* parent)
{
    for (const EditKind& kind : kKinds) {
        if (Same(kind.freeClass, controlClass)) return kind.createFree(parent);
        if (Same(kind.boundClass, controlClass)) return kind.createBound(parent);
    }
    return nullptr;
}
