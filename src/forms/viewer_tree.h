// A stored list as a tree: the rows below a node are read when it is first opened.
#pragma once
#include "controls/tree_list.h"
#include "core/ds.h"
#include "data/database.h"
#include <QSet>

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

    std::vector<ResultSet> ReadAllBelowSelected(); // also what a filter hides; children come before their parents

    // Which rows are wanted of the query: those below the key.
    QString ParentFilter(const Variant& parentKey) const;

    std::function<bool(TfwTreeListNode)> AcceptNode; // asked for nodes that are to be opened with all others

private:
    struct Branches;
    QString ParentFilterFor(const QString& parents) const;
    void SortByParent(Branches& branches) const;
    void Hang(TfwTreeListNode top, std::vector<int> first, Branches& branches);
    QSet<QString> KeysWithChildren(const QString& parents);
    Branches ReadChildren(const QString& parents);
    ResultSet ReadAllBelow(TfwTreeListNode node, bool filtered);
    std::vector<TfwTreeListNode> LoadChildren(TfwTreeListNode parent);
    void NoteOpenNodes();
    std::vector<Variant> PlacesToReturnTo() const;
    void LoadOpenNodes();
    void OpenNodes(std::vector<TfwTreeListNode> nodes, const std::function<bool(const TfwTreeListNode&)>& opens);
    bool Expanding(TfwTreeListNode node);
    bool HasParents() const;
    TfwTreeListNode FindChild(TfwTreeListNode parent, const Variant& key) const;
    TfwTreeListNode FindLoaded(const Variant& key) const;

    TfwViewerLevel& level_;
    TfwTreeList& tree_;
    TfwGridColumn* key_ = nullptr;
    QHash<QString, Variant> open_; // keys of opened nodes, also of those that a filter hides
    bool whole_ = false; // the query brings all rows at once
};
