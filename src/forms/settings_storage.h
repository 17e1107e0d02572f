// Keeps chosen settings of chosen objects as an image of bytes, and puts them back.
#pragma once
#include "controls/named_properties.h"
#include <QPointer>
#include <QStringList>
#include <memory>

class QWidget;
class TfwStorage;

// One object of a store and the dotted paths of its settings: "OptionsView.Footer", "Properties.DisplayFormat".
struct TfwPropertiesStoreComponent {
    QPointer<QObject> component;
    QStringList properties;
    PropertyOwner* settings; // the object's own, or a part that lives as long; nullptr: a plain control
};

class TfwPropertiesStore {
public:
    explicit TfwPropertiesStore(TfwStorage& storage)
        : storage_(storage)
    {
    }
    // Throws Error for an object without a name, or with one that is taken.
    void Add(QObject& component, const QStringList& properties, PropertyOwner* settings = nullptr);
    bool HasComponentNamed(const QString& name) const; // letter case ignored
    QByteArray Save();
    void Load(const QByteArray& image); // what it doesn't know stays as it is; a damaged image changes nothing

private:
    TfwStorage& storage_;
    std::vector<TfwPropertiesStoreComponent> components_;
};

class TfwStorage {
public:
    TfwStorage();
    virtual ~TfwStorage();
    TfwPropertiesStore& Store(int index) const { return *stores_.at(size_t(index)); }
    int StoreCount() const { return int(stores_.size()); }
    int AddStore();
    void DeleteStore(int index);
    bool IsComponentStored(const std::vector<int>& stores, const QObject& component) const;

protected:
    friend class TfwPropertiesStore;
    // Round each object: what its plain settings can't hold.
    enum class Hook { BeforeRestore, AfterRestore, BeforeStore, AfterStore };
    virtual void StoreHook(Hook, QObject&, QByteArray&) { }

private:
    std::vector<std::unique_ptr<TfwPropertiesStore>> stores_;
};
