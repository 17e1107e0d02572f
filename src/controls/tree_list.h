// Tree lists: records that hang below each other, painted, walked and edited like those of a grid.
//   TfwTreeList tree;                                   TfwDBTreeList tree;
//   auto& name = tree.CreateColumn("Název");            tree.Bind(&source, "Id", "ParentId");
//   const auto folder = tree.Add();                     tree.CreateColumn("Nazev");
//   folder.SetValue(name, "Mzdy");
//   tree.Add(folder).SetValue(name, "Výplatní páska");
#pragma once
#include "controls/check_box.h"
#include "controls/grid_site.h"

class TfwCustomTreeList;

// A node, named for as long as it exists; copies name the same one. False when it is gone or none was meant.
class TfwTreeListNode {
public:
    TfwTreeListNode() = default;
    explicit operator bool() const { return Record() >= 0; }
    bool operator==(const TfwTreeListNode&) const = default;
    int Record() const; // its place in the data controller, until nodes come or go

    TfwTreeListNode Parent() const;
    std::vector<TfwTreeListNode> Children() const; // as shown
    int Level() const; // 0: at the top
    bool HasChildren() const; // or may have: there is an expand button
    bool Expanded() const;
    bool SetExpanded(bool expanded) const; // false when it was refused
    void ExpandAll(bool expanded) const; // with everything below
    bool MakeVisible() const; // expands those above
    bool Focus() const; // and selects it alone

    const Variant& Value(const TfwGridColumn& column) const; // valid until the next call
    void SetValue(const TfwGridColumn& column, const Variant& value) const; // of a free node; others change in their data set

private:
    friend class TfwCustomTreeList;
    friend class TfwTreeList;
    TfwTreeListNode(const TfwCustomTreeList* tree, Bookmark id)
        : tree_(id == kNoBookmark ? nullptr : const_cast<TfwCustomTreeList*>(tree))
        , id_(id)
    {
    }
    TfwGridDataController& Data() const;
    TfwCustomTreeList* tree_ = nullptr;
    Bookmark id_ = kNoBookmark;
};

// Told after a node was expanded or collapsed.
class IfwTreeListHooks {
public:
    using NodesHook = std::function<void(QObject*)>;
    virtual ~IfwTreeListHooks() = default;
    virtual NodesHook GetCollapsedHook() const = 0;
    virtual NodesHook GetExpandedHook() const = 0;
    virtual void SetCollapsedHook(NodesHook hook) = 0;
    virtual void SetExpandedHook(NodesHook hook) = 0;
};

struct TreeListView { // made before the window that shows it
    explicit TreeListView(bool bound)
        : ownView(TfwGridView::Kind::Banded, bound)
    {
    }
    TfwGridView ownView;
};

// Columns, bands, options, footers and styles are those of View().
class TfwCustomTreeList : private TreeListView, public TfwGridSite, public IfwGridViewHook, public IfwTreeListHooks {
public:
    TfwGridColumn& CreateColumn(const QString& fieldName) { return View().CreateColumn(fieldName); }
    TfwGridColumn* GetColumnByFieldName(const QString& fieldName) const { return View().GetColumnByFieldName(fieldName); }

    TfwTreeListNode NodeOf(int record) const { return {this, View().DataController.BookmarkOf(record)}; }
    TfwTreeListNode NodeAt(const QPoint& point) { return NodeOf(HitTest(point).record); } // in the viewport's coordinates
    std::vector<TfwTreeListNode> TopNodes() const;
    TfwTreeListNode FocusedNode() const { return NodeOf(View().DataController.FocusedRecord()); }
    std::vector<TfwTreeListNode> SelectedNodes() const;
    void ExpandAll(bool expanded);

    std::function<bool(TfwTreeListNode)> OnExpanding, OnCollapsing; // false refuses; expanding may first load the children
    std::function<void(TfwTreeListNode)> OnExpanded, OnCollapsed;
    std::function<void(TfwCustomTreeList&)> OnFocusedNodeChanged;
    std::function<void(TfwCustomTreeList&, TfwTreeListNode)> OnExpandAllKey; // in place of expanding all below the node
    void SetOnGetNodeImage(std::function<QIcon(TfwTreeListNode)> image); // shown before the first column's text

    // A box before the first column's text, in place of an image. `clicked`, also by Space, changes what `state` answers; the focus stays.
    void SetMarks(std::function<CheckState(TfwTreeListNode)> state, std::function<void(TfwTreeListNode)> clicked);

    // Dragging. Without handlers the selected nodes go below the one they are dropped on, on free space to the top.
    std::function<void(TfwCustomTreeList&)> OnStartDrag;
    std::function<bool(QObject* source, TfwTreeListNode target)> OnDragOver; // may it be dropped there? No node: the top
    std::function<bool(QObject* source, TfwTreeListNode target, const QPoint& at)> OnDragDrop; // true: done
    virtual bool MoveNode(TfwTreeListNode node, TfwTreeListNode parent) = 0; // behind the last child; false when refused

    void DeleteRecords() override; // with all that is below them; asks first, when the view says so

    Hook GetFocusedRecordHook() const override { return focusedHook_; }
    void SetFocusedRecordHook(Hook hook) override { focusedHook_ = std::move(hook); }
    NodesHook GetCollapsedHook() const override { return collapsedHook_; }
    NodesHook GetExpandedHook() const override { return expandedHook_; }
    void SetCollapsedHook(NodesHook hook) override { collapsedHook_ = std::move(hook); }
    void SetExpandedHook(NodesHook hook) override { expandedHook_ = std::move(hook); }
    void ViewChanged(int changes) override;

protected:
    TfwCustomTreeList(bool bound, QWidget* parent);
    virtual bool InsertBeside(TfwTreeListNode node) = 0; // a new one, with the focus
    virtual bool DeleteNodes(const std::vector<TfwTreeListNode>& nodes) = 0; // children come before their parents
    virtual bool MayDrop(QObject* source, TfwTreeListNode target) const; // the selected nodes; no target: the top
    std::vector<TfwTreeListNode> WithDescendants(const std::vector<TfwTreeListNode>& nodes) const; // children first
    void keyPressEvent(QKeyEvent* event) override;
    bool viewportEvent(QEvent* event) override;

private:
    bool TreeKey(const QKeyEvent& event);
    void Toggled(int record, bool expanded);
    void ExpandFrom(std::vector<TfwTreeListNode> nodes, bool expanded);
    std::vector<TfwTreeListNode> NodesOf(const std::vector<int>& records) const;

    bool MarkByMouse(const QMouseEvent& event); // true: it was on a box
    void StartDrag() override;
    bool DragEvent(QEvent& event);
    void DropNodes(QObject* source, TfwTreeListNode target, const QPoint& at);
    void PaintDropMark();

    std::function<void(TfwTreeListNode)> markClicked_;
    Hook focusedHook_;
    NodesHook collapsedHook_, expandedHook_;
    bool showingFocus_ = false;
    TfwTreeListNode target_;
    bool dropping_ = false;
    friend class TfwTreeListNode;
};

// Nodes made by the program. Fill it between BeginUpdate and EndUpdate of its view.
class TfwTreeList : public TfwCustomTreeList {
public:
    explicit TfwTreeList(QWidget* parent = nullptr);
    TfwTreeListNode Add(TfwTreeListNode parent = {}, TfwTreeListNode before = {}); // the last child, when no other is named
    void Delete(TfwTreeListNode node); // with all below it
    void DeleteChildren(TfwTreeListNode node);
    void Clear();
    void SetHasChildren(TfwTreeListNode node, bool has); // an expand button, although no children are there yet
    bool MoveNode(TfwTreeListNode node, TfwTreeListNode parent) override;

protected:
    bool InsertBeside(TfwTreeListNode node) override;
    bool DeleteNodes(const std::vector<TfwTreeListNode>& nodes) override;

private:
    struct Place {
        Bookmark parent = kNoBookmark;
        std::vector<Bookmark> children;
        bool mayHaveChildren = false;
    };
    void Arrange(std::vector<int>& records) const; // as they were hung, not as they were made
    QHash<Bookmark, Place> places_; // kNoBookmark holds the top
};

// The records of a data set, each below the one whose key its parent field holds. Records without a parent stand at the top,
// so do those whose parent is missing, and one record of every loop.
class TfwDBTreeList : public TfwCustomTreeList {
public:
    explicit TfwDBTreeList(QWidget* parent = nullptr);
    void Bind(DataSource* source, const QString& keyField, const QString& parentField, const Variant& rootValue = {});
    const QString& KeyField() const { return keyField_; }
    const QString& ParentField() const { return parentField_; }
    const Variant& RootValue() const { return rootValue_; } // what the parent field of top records holds
    bool MoveNode(TfwTreeListNode node, TfwTreeListNode parent) override;

protected:
    bool InsertBeside(TfwTreeListNode node) override;
    bool DeleteNodes(const std::vector<TfwTreeListNode>& nodes) override;

private:
    void ReadKeys();
    int ParentOf(int record) const;
    QString keyField_, parentField_;
    Variant rootValue_;
    int parentIndex_ = -1;
    QHash<QString, int> recordOfKey_;
};
