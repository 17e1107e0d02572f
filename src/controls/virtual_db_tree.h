// A tree list with more ways to hang, to show and to follow the records of a data set:
//   TfwVirtualDBTree tree;
//   tree.CreateColumn("Nazev");
//   tree.Bind(&source, {.KeyFieldName = "Id", .ParentFieldName = "ParentId", .ViewFieldName = "Nazev"});
// Records without their parent, without a key and those with a key that another one has are not shown.
#pragma once
#include "controls/tree_list.h"

// Stored as one number.
enum TDBVTOption : quint16 {
    dboAllowChecking = 1 << 0, // users may tick boxes, while there are any
    dboAllowStructureChange = 1 << 1, // stored, without effect
    dboAlwaysStructured = 1 << 2, // the list, too, leaves out what has no place in the tree
    dboCheckChildren = 1 << 3, // with their parent
    dboCheckDBStructure = 1 << 4, // stored, without effect
    dboListView = 1 << 5, // a flat list
    dboParentStructure = 1 << 6, // hung by the parent field
    dboPathStructure = 1 << 7, // hung by the path field: keys from the top down to the parent, "1.3"
    dboReadOnly = 1 << 8,
    dboShowChecks = 1 << 9, // boxes; without dboViewAll only ticked nodes and those above them are shown
    dboTrackActive = 1 << 10, // reads the data set when it opens
    dboTrackChanges = 1 << 11, // ... and follows its records; else it waits for RefreshTree
    dboTrackCursor = 1 << 12, // focused node and current record are the same
    dboViewAll = 1 << 13,
    dboWriteLevel = 1 << 14, // moving a node also writes its level
    dboWriteSecondary = 1 << 15 // ... and both the parent and the path
};
using TDBVTOptions = int; // values of TDBVTOption together

enum TDBVTChangeMode { dbcmEdit, dbcmInsert, dbcmStructure }; // a node's text, a new node, a node's place

struct TDBVTFields { // those that there are
    QString KeyFieldName = {}, ParentFieldName = {}, PathFieldName = {}, LevelFieldName = {};
    QString ViewFieldName = {}; // the text; what is typed goes there
};

class TfwVirtualDBTree : public TfwDBTreeList {
public:
    explicit TfwVirtualDBTree(QWidget* parent = nullptr);
    void Bind(DataSource* source, const TDBVTFields& fields); // throws Error for a field that an open data set doesn't have

    TDBVTOptions DBOptions() const { return options_; }
    void SetDBOptions(TDBVTOptions options); // some need or exclude others: DBOptions() tells what has become of them
    void RefreshTree(); // looks for records that came or went
    void ReloadTree(); // from the start: no node is ticked
    TfwTreeListNode FindNodeByKey(const Variant& key) const; // none: it isn't shown

    bool IsChecked(TfwTreeListNode node) const;
    bool SetChecked(TfwTreeListNode node, bool checked); // false: refused

    std::function<bool()> OnOpeningDataSet; // false: it is not read
    std::function<void(TfwTreeListNode)> OnReadNodeFromDB; // once for each record; it may tick the node whatever the options say
    std::function<void(QString&path)> OnReadPathFromDB, OnWritePathToDB;
    std::function<bool(TfwTreeListNode)> OnWritingDataSet; // false: its text can't be changed
    std::function<bool(TfwTreeListNode)> OnChecking; // false: the box stays
    std::function<void(TfwTreeListNode)> OnChecked;
    // Moving a branch writes many records. A screen whose data set writes to a database runs the steps in a transaction.
    std::function<bool(const std::function<bool()>& steps)> RunTogether;

    // `node` is edited, or gets another one below it; none: the top.
    bool CanWriteToDataSet(TfwTreeListNode node, TDBVTChangeMode mode) const;
    bool MoveNode(TfwTreeListNode node, TfwTreeListNode parent) override;

protected:
    bool InsertBeside(TfwTreeListNode node) override;
    bool MayDrop(QObject* source, TfwTreeListNode target) const override;

private:
    class TfwVirtualDBTreeDataLink : public DataLink {
    public:
        explicit TfwVirtualDBTreeDataLink(TfwVirtualDBTree& tree)
            : tree_(tree)
        {
        }
        void ActiveChanged() override { tree_.LinkActiveChanged(); }
        void DataSetChanged() override { tree_.LinkDataSetChanged(); }

    private:
        TfwVirtualDBTree& tree_;
    };
    struct Place { // of a record that moves
        Bookmark record;
        Variant parent;
        QString path;
        int level;
    };

    bool Has(TDBVTOption option) const { return options_ & option; }
    bool HangsNothing() const { return Has(dboListView) && !Has(dboAlwaysStructured); } // neither parents nor paths matter
    const QString& StructureField() const { return Has(dboPathStructure) ? fields_.PathFieldName : fields_.ParentFieldName; }
    void RequireFields(const DataSource* source) const; // throws when one is missing
    bool CanReadDataSet() const;
    void LinkActiveChanged();
    void LinkDataSetChanged();

    void Arrange(std::vector<int>& records);
    void Hang(std::vector<int>& records);
    void KeepChecked(std::vector<int>& records) const;

    void AddPlaces(TfwTreeListNode node, const Place& place, std::vector<Place>& places) const;
    QString KeyText(TfwTreeListNode node) const;
    bool WritePlace(const Place& place);
    void PostEdited();

    TDBVTFields fields_;
    TDBVTOptions options_ = dboAlwaysStructured | dboCheckDBStructure | dboParentStructure | dboTrackActive | dboTrackChanges
        | dboTrackCursor | dboViewAll | dboWriteLevel | dboWriteSecondary;
    QSet<Bookmark> known_, checked_; // read; ticked
    std::vector<int> parents_; // by record, -1: at the top
    bool isRead_ = false, isReading_ = false;
    bool readingPending_ = false; // something changed that wasn't followed
    TfwVirtualDBTreeDataLink link_{*this};
};
