// Layouts that users arrange: columns, options, sizes. Stored for a user, or as the default of an object group.
#pragma once
#include "forms/settings_storage.h"

class TfwCustomTreeList;
class TfwDBChart;
class TfwDBPivotGrid;
class TfwGrid;
class TfwGridColumn;
class TfwGridView;

class IfwFormStorage {
public:
    virtual ~IfwFormStorage() = default;
    virtual int StoreCount() const = 0; // 1 at first: store 0
    virtual int AddStore() = 0; // its number
    virtual void DeleteStore(int index) = 0;
    virtual bool IsComponentStored(const std::vector<int>& stores, const QObject& component) const = 0;
    virtual bool HasStoredLayout(const QString& objectID, int store, const QString& condition) = 0;

    // What a store keeps. Every object needs a name of its own within the store.
    virtual void AddGrid(TfwGrid& grid, int store = 0) = 0; // its views, columns, bands and how it is printed
    virtual void AddTreeList(TfwCustomTreeList& tree, int store = 0) = 0;
    virtual void AddPivotGrid(TfwDBPivotGrid& pivot, int store = 0) = 0;
    virtual void AddComponent(TfwDBChart& chart, int store = 0) = 0; // with all that users chose in it
    virtual void AddPrintPreview(QWidget& list, int store = 0) = 0; // only how it is printed
    virtual void AddSize(QWidget& control, int store = 0) = 0;
    virtual void AddProperties(QObject& component, const QStringList& paths, int store = 0) = 0; // "OptionsView.Footer"
};

// A file with layouts (.stg): the images of stores by their numbers.
struct LayoutFile {
    std::vector<std::pair<int, QByteArray>> stores;
    bool isLayout = false; // false: something else, or it can't be opened
    bool isWhole = false; // false: it is damaged behind these stores
};
QString AskLayoutFile(bool save); // empty: the user gave it up
LayoutFile ReadLayoutFile(const QString& name);
bool WriteLayoutFile(const QString& name, const std::vector<std::pair<int, QByteArray>>& stores);

// The layouts of one screen, edit form or container.
class TfwFormStorage : public TfwStorage, public IfwFormStorage {
public:
    explicit TfwFormStorage(const QString& formName);
    ~TfwFormStorage() override;

    int StoreCount() const override { return TfwStorage::StoreCount(); }
    int AddStore() override { return TfwStorage::AddStore(); }
    void DeleteStore(int index) override { TfwStorage::DeleteStore(index); }
    bool IsComponentStored(const std::vector<int>& stores, const QObject& component) const override
    {
        return TfwStorage::IsComponentStored(stores, component);
    }
    bool HasStoredLayout(const QString& objectID, int store, const QString& condition) override;
    void AddGrid(TfwGrid& grid, int store = 0) override;
    void AddTreeList(TfwCustomTreeList& tree, int store = 0) override;
    void AddPivotGrid(TfwDBPivotGrid& pivot, int store = 0) override;
    void AddComponent(TfwDBChart& chart, int store = 0) override;
    void AddPrintPreview(QWidget& list, int store = 0) override;
    void AddSize(QWidget& control, int store = 0) override;
    void AddProperties(QObject& component, const QStringList& paths, int store = 0) override;

    // `objectID`: the form view, else the form. Users keep their own; administrators keep the default of their object group. Errors
    // are shown and leave the screen as it is.
    void SaveStore(const QString& objectID, int store, const QString& condition);
    void LoadStore(const QString& objectID, int store, const QString& condition);
    void ResetStore(const QString& objectID, int store, const QString& condition);
    void SaveToFile(); // the user picks it
    void LoadFromFile();

protected:
    void StoreHook(Hook hook, QObject& component, QByteArray& bytes) override;

private:
    struct Places; // of columns, put right once all are read
    QStringList SharedEditorColumns() const;
    void ReadPlaces(TfwGridColumn& column, bool banded, const QByteArray& bytes);
    static QByteArray StoreBands(const TfwGridView& view);
    static void RestoreBands(TfwGridView& view, const QByteArray& bytes);
    void Restore(int store, const QByteArray& image);
    Variant FindImage(const QString& objectID, int store, const QString& condition);

    QString formName_;
    std::unique_ptr<Places> places_;
};
