// Layouts that users arrange: columns, options, sizes. Stored for a user, or as the default of an object group.
#pragma once
#include "forms/settings_storage.h"

class TfwGrid;
class TfwGridColumn;

class IfwFormStorage {
public:
    virtual ~IfwFormStorage() = default;
    virtual int StoreCount() const = 0; // 1 at first: store 0
    virtual int AddStore() = 0; // its number
    virtual void DeleteStore(int index) = 0;
    virtual bool IsComponentStored(const std::vector<int>& stores, const QObject& component) const = 0;
    virtual bool HasStoredLayout(const QString& objectID, int store, const QString& condition) = 0;

    // What a store keeps. Every object needs a name of its own within the store.
    virtual void AddGrid(TfwGrid& grid, int store = 0) = 0; // its views, columns and bands
    virtual void AddSize(QWidget& control, int store = 0) = 0;
    virtual void AddProperties(QObject& component, const QStringList& paths, int store = 0) = 0; // "OptionsView.Footer"
};
