// A stored list as a tree: the rows below a node are read when it is first opened.
#pragma once
#include "controls/tree_list.h"
#include "core/ds.h"

class TfwViewerLevel;

class ViewerTree {
public:
    ViewerTree(TfwViewerLevel& level, TfwTreeList& tree);
    TfwTreeList& List() const { return tree_; }

    void Fill(); // the top, from the level's open data set
    void Clear() { tree_.Clear(); }
    void ExpandAll(); // below the selected nodes, else below the focused one
    void CollapseAll();
    void ExpandOnlyBranch(); // as long as there is no choice
    void RefreshNode(); // the focused one from the database
    void ReloadChildren(); // of the focused node, when it is next opened
    bool LocateKey(const Variant& key); // also below nodes that were never opened

    TfwGridColumn& Column(const QString& field) const; // throws Error when there is none
    TfwGridColumn* FindColumn(const QString& field) const { return tree_.GetColumnByFieldName(field); }
    Variant KeyOf(TfwTreeListNode node) const { return node.Value(*key_); }
    std::vector<TfwTreeListNode> Selected(bool all) const; // `all` false: without those below another one

    // Which rows are wanted of the query: those below the key.
    QString ParentFilter(const Variant& parentKey) const;

    std::function<bool(TfwTreeListNode)> AcceptNode; // asked for nodes that are to be opened with all others

private:
    struct Rows;
    std::vector<TfwTreeListNode> AddRows(TfwTreeListNode parent, const Rows& rows);
    std::vector<TfwTreeListNode> LoadChildren(TfwTreeListNode parent);
    Rows ReadChildren(const Variant& parentKey);
    void AddWholeTree();
    QStringList KeysWithChildren(const Variant& parentKey);
    bool IsOnPath(TfwTreeListNode node, const Variant& key) const;
    bool Expanding(TfwTreeListNode node);
    bool HasParents() const;
    TfwTreeListNode FindChild(TfwTreeListNode parent, const Variant& key) const;
    TfwTreeListNode FindLoaded(const Variant& key) const;

    TfwViewerLevel& level_;
    TfwTreeList& tree_;
    TfwGridColumn* key_ = nullptr;
    bool whole_ = false; // the query brings all rows at once
};
