#include "controls/tree_list.h"
#include <QKeyEvent>
#include <QMessageBox>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QSet>
#include <algorithm>

// Nodes

TfwGridDataController& TfwTreeListNode::Data() const { return tree_->View().DataController; }
int TfwTreeListNode::Record() const { return tree_ ? Data().RecordOfBookmark(id_) : -1; }

TfwTreeListNode TfwTreeListNode::Parent() const { return tree_ ? tree_->NodeOf(Data().ParentRecord(Record())) : *this; }

std::vector<TfwTreeListNode> TfwTreeListNode::Children() const
{
    const int record = Record();
    return record < 0 ? std::vector<TfwTreeListNode>() : tree_->NodesOf(Data().ChildrenOf(record));
}

int TfwTreeListNode::Level() const
{
    int level = 0;
    for (TfwTreeListNode parent = Parent(); parent; parent = parent.Parent()) ++level;
    return level;
}

bool TfwTreeListNode::HasChildren() const { return tree_ && Data().HasChildren(Record()); }
bool TfwTreeListNode::Expanded() const { return HasChildren() && Data().IsNodeExpanded(Record()); }
bool TfwTreeListNode::SetExpanded(bool expanded) const { return tree_ && Data().SetNodeExpanded(Record(), expanded); }

void TfwTreeListNode::ExpandAll(bool expanded) const
{
    if (*this) tree_->ExpandFrom({*this}, expanded);
}

bool TfwTreeListNode::MakeVisible() const { return tree_ && Data().MakeVisible(Record()); }

bool TfwTreeListNode::Focus() const
{
    const int record = Record();
    return record >= 0 && Data().MakeVisible(record) && Data().GoToRow(Data().RowOfRecord(record));
}

const Variant& TfwTreeListNode::Value(const TfwGridColumn& column) const
{
    static const Variant kNone;
    return *this ? Data().Value(Record(), column.Data()) : kNone;
}

void TfwTreeListNode::SetValue(const TfwGridColumn& column, const Variant& value) const
{
    if (*this) Data().SetValue(Record(), column.Data(), value);
}

// What both kinds share

TfwCustomTreeList::TfwCustomTreeList(bool bound, QWidget* parent)
    : TreeListView(bound)
    , TfwGridSite(ownView, parent)
{
    TfwGridView& view = View();
    view.OptionsView.BandHeaders = false;
    view.OptionsData.Inserting = false;
    view.OptionsData.Deleting = false;
    view.DataController.BeforeExpand = [this](int record, bool expand) {
        const auto& asked = expand ? OnExpanding : OnCollapsing;
        return !asked || asked(NodeOf(record));
    };
    view.DataController.AfterExpand = [this](int record, bool expanded) { Toggled(record, expanded); };
    view.OnFocusedRecordChanged = [this](TfwGridView&) {
        if (OnFocusedNodeChanged) OnFocusedNodeChanged(*this);
    };
    view.SetFocusedRecordHook([this](QObject*) {
        if (const Hook hook = focusedHook_) hook(this);
    });
    viewport()->setAcceptDrops(true);
}

std::vector<TfwTreeListNode> TfwCustomTreeList::NodesOf(const std::vector<int>& records) const
{
    std::vector<TfwTreeListNode> nodes;
    for (int record : records) nodes.push_back(NodeOf(record));
    return nodes;
}

std::vector<TfwTreeListNode> TfwCustomTreeList::TopNodes() const { return NodesOf(View().DataController.ChildrenOf(-1)); }
std::vector<TfwTreeListNode> TfwCustomTreeList::SelectedNodes() const { return NodesOf(View().DataController.SelectedRecords()); }

void TfwCustomTreeList::SetOnGetNodeImage(std::function<QIcon(TfwTreeListNode)> image)
{
    View().OnGetNodeImage = {};
    if (image) View().OnGetNodeImage = [this, image = std::move(image)](int record) { return image(NodeOf(record)); };
    View().LayoutChanged();
}

void TfwCustomTreeList::Toggled(int record, bool expanded)
{
    const TfwTreeListNode node = NodeOf(record);
    if (!node.HasChildren()) return;
    const auto& told = expanded ? OnExpanded : OnCollapsed;
    if (told) told(node);
    if (const NodesHook hook = node.Expanded() ? expandedHook_ : collapsedHook_) hook(this);
}

void TfwCustomTreeList::ExpandFrom(std::vector<TfwTreeListNode> nodes, bool expanded)
{
    View().BeginUpdate();
    const auto done = qScopeGuard([this] { View().EndUpdate(); });
    QSet<Bookmark> seen; // loading children may hand out the same ones again
    while (!nodes.empty()) {
        const TfwTreeListNode node = nodes.back();
        nodes.pop_back();
        if (!node.HasChildren() || seen.contains(node.id_) || !node.SetExpanded(expanded)) continue;
        seen.insert(node.id_);
        const auto children = node.Children();
        nodes.insert(nodes.end(), children.begin(), children.end());
    }
}

void TfwCustomTreeList::ExpandAll(bool expanded) { ExpandFrom(TopNodes(), expanded); }

void TfwCustomTreeList::ViewChanged(int changes)
{
    using Change = TfwGridDataController::Change;
    TfwGridDataController& data = View().DataController;
    // The data set may have gone to a record below closed ones.
    if ((changes & (Change::Focus | Change::Data)) && !showingFocus_ && data.IsBound() && data.SyncMode && data.FocusedRow() >= 0) {
        const QScopedValueRollback showing(showingFocus_, true);
        data.MakeVisible(data.GetDataSet()->RecNo() - 1);
    }
    TfwGridSite::ViewChanged(changes);
}

// Keys

void TfwCustomTreeList::keyPressEvent(QKeyEvent* event)
{
    bool used = false;
    Try([&] { used = TreeKey(*event); });
    if (!used) TfwGridSite::keyPressEvent(event);
}

bool TfwCustomTreeList::TreeKey(const QKeyEvent& event)
{
    const TfwTreeListNode node = FocusedNode();
    const bool isPlain = !(event.modifiers() & ~Qt::KeypadModifier);
    if (event.key() == Qt::Key_Asterisk && (event.modifiers() & Qt::KeypadModifier)) {
        if (!OnExpandAllKey)
            node.ExpandAll(true);
        else if (node)
            OnExpandAllKey(*this, node);
        return true;
    }
    if (!isPlain) return false;
    if (event.key() == Qt::Key_Space && markClicked_ && node) {
        TfwGridColumn* const item = View().Controller.FocusedItem();
        const std::vector<TfwGridColumn*> shown = View().VisibleItems();
        if (shown.empty()) return true; // nor can anybody see what would change
        if (!item || item == shown.front() || !View().OnCellClick)
            markClicked_(node);
        else
            View().OnCellClick(View(), {item, node.Record(), {}}); // other columns may have boxes of their own
        viewport()->update();
        return true;
    }
    if (event.key() == Qt::Key_Insert && View().OptionsData.Inserting() && View().OptionsData.Editing()) return InsertBeside(node);
    if (!node || View().OptionsSelection.CellSelect()) return false;
    if (event.key() == Qt::Key_Left && !node.Expanded()) return node.Parent().Focus();
    return event.key() == Qt::Key_Right && node.Expanded() && node.Children().front().Focus();
}

std::vector<TfwTreeListNode> TfwCustomTreeList::WithDescendants(const std::vector<TfwTreeListNode>& nodes) const
{
    std::vector<TfwTreeListNode> all;
    QSet<Bookmark> known;
    for (std::vector<TfwTreeListNode> open = nodes; !open.empty();) {
        const TfwTreeListNode node = open.back();
        open.pop_back();
        if (!node || known.contains(node.id_)) continue;
        known.insert(node.id_);
        all.push_back(node);
        const auto children = node.Children();
        open.insert(open.end(), children.begin(), children.end());
    }
    std::vector<std::pair<int, TfwTreeListNode>> byLevel;
    for (const TfwTreeListNode& node : all) byLevel.push_back({-node.Level(), node});
    std::ranges::stable_sort(byLevel, {}, [](const auto& entry) { return entry.first; });
    std::ranges::transform(byLevel, all.begin(), [](const auto& entry) { return entry.second; });
    return all;
}

void TfwCustomTreeList::DeleteRecords()
{
    const std::vector<TfwTreeListNode> selected = SelectedNodes(), all = WithDescendants(selected);
    if (all.empty() || !View().DataController.CanEdit()) return;
    const QString question = all.size() > selected.size()
        ? QString("Smazat i všechny podřízené záznamy? Celkem jich zmizí %1.").arg(all.size())
        : all.size() > 1 ? "Smazat všechny vybrané záznamy?"
                         : "Smazat záznam?";
    const bool asks = View().OptionsData.DeletingConfirmation();
    if (asks && QMessageBox::question(this, window()->windowTitle(), question) != QMessageBox::Yes) return;
    View().BeginUpdate();
    const auto done = qScopeGuard([this] { View().EndUpdate(); });
    DeleteNodes(all);
}

// Free nodes

TfwTreeList::TfwTreeList(QWidget* parent)
    : TfwCustomTreeList(false, parent)
{
    TfwGridDataController& data = View().DataController;
    data.OnArrange = [this](std::vector<int>& records) { Arrange(records); };
    data.ParentOf = [this](int record) {
        const auto place = places_.constFind(View().DataController.BookmarkOf(record));
        return place == places_.constEnd() ? -1 : View().DataController.RecordOfBookmark(place->parent);
    };
    data.MayHaveChildren = [this](int record) {
        const auto place = places_.constFind(View().DataController.BookmarkOf(record));
        return place != places_.constEnd() && place->mayHaveChildren;
    };
    data.Refresh();
}

void TfwTreeList::Arrange(std::vector<int>& records) const
{
    records.clear();
    std::vector<Bookmark> open{kNoBookmark};
    while (!open.empty()) {
        const Bookmark id = open.back();
        open.pop_back();
        if (id != kNoBookmark) records.push_back(View().DataController.RecordOfBookmark(id));
        const auto place = places_.constFind(id);
        if (place != places_.constEnd()) open.insert(open.end(), place->children.rbegin(), place->children.rend());
    }
}

TfwTreeListNode TfwTreeList::Add(TfwTreeListNode parent, TfwTreeListNode before)
{
    TfwGridDataController& data = View().DataController;
    data.BeginUpdate();
    const auto done = qScopeGuard([&] { data.EndUpdate(); });
    const int record = data.RecordCount();
    data.SetRecordCount(record + 1);
    const Bookmark id = data.BookmarkOf(record);
    const Bookmark above = parent ? parent.id_ : kNoBookmark;
    places_[id].parent = above;
    std::vector<Bookmark>& children = places_[above].children;
    children.insert(before.id_ ? std::ranges::find(children, before.id_) : children.end(), id);
    return NodeOf(record);
}

bool TfwTreeList::DeleteNodes(const std::vector<TfwTreeListNode>& nodes)
{
    std::vector<int> records;
    for (const TfwTreeListNode& node : nodes)
        if (const int record = node.Record(); record >= 0) records.push_back(record);
    TfwGridDataController& data = View().DataController;
    data.BeginUpdate();
    const auto done = qScopeGuard([&] { data.EndUpdate(); });
    data.RemoveRecords(records);
    QHash<Bookmark, QSet<Bookmark>> gone; // by parent: a child of thousands is no search through all of them
    for (const TfwTreeListNode& node : nodes) gone[places_.take(node.id_).parent].insert(node.id_);
    for (auto at = gone.cbegin(); at != gone.cend(); ++at)
        if (const auto place = places_.find(at.key()); place != places_.end())
            std::erase_if(place->children, [&](Bookmark child) { return at->contains(child); });
    data.Refresh();
    return true;
}

void TfwTreeList::Delete(TfwTreeListNode node)
{
    if (node) DeleteNodes(WithDescendants({node}));
}

void TfwTreeList::DeleteChildren(TfwTreeListNode node)
{
    if (node) DeleteNodes(WithDescendants(node.Children()));
}

void TfwTreeList::Clear()
{
    places_.clear();
    View().DataController.SetRecordCount(0);
}

void TfwTreeList::SetHasChildren(TfwTreeListNode node, bool has)
{
    if (!node) return;
    places_[node.id_].mayHaveChildren = has;
    View().DataController.Restructure();
}

bool TfwTreeList::MoveNode(TfwTreeListNode node, TfwTreeListNode parent)
{
    if (!node || node == parent || View().DataController.IsBelow(parent.Record(), node.Record())) return false;
    const Bookmark before = places_.value(node.id_).parent;
    std::erase(places_[before].children, node.id_);
    places_[node.id_].parent = parent.id_;
    places_[parent.id_].children.push_back(node.id_);
    View().DataController.Refresh();
    return true;
}

bool TfwTreeList::InsertBeside(TfwTreeListNode node) { return Add(node.Parent()).Focus(); }

// Records of a data set

TfwDBTreeList::TfwDBTreeList(QWidget* parent)
    : TfwCustomTreeList(true, parent)
{
    View().DataController.OnArrange = [this](std::vector<int>&) { ReadKeys(); };
    View().DataController.ParentOf = [this](int record) { return ParentOf(record); };
}

void TfwDBTreeList::Bind(DataSource* source, const QString& keyField, const QString& parentField, const Variant& rootValue)
{
    keyField_ = keyField;
    parentField_ = parentField;
    rootValue_ = rootValue;
    View().DataController.KeyFieldNames = keyField;
    View().DataController.SetDataSource(source);
}

void TfwDBTreeList::ReadKeys()
{
    recordOfKey_.clear();
    parentIndex_ = -1;
    const DataSet* data = View().DataController.GetDataSet();
    const Field* key = data && data->Active() ? data->FindField(keyField_) : nullptr;
    const Field* parent = key ? data->FindField(parentField_) : nullptr;
    if (!parent) return;
    parentIndex_ = parent->Index();
    const int count = data->RecordCount();
    recordOfKey_.reserve(count);
    for (int record = count - 1; record >= 0; --record)
        recordOfKey_.insert(data->ValueAt(record, key->Index()).ToText().toCaseFolded(), record);
}

int TfwDBTreeList::ParentOf(int record) const
{
    if (parentIndex_ < 0) return -1;
    const Variant& parent = View().DataController.GetDataSet()->ValueAt(record, parentIndex_);
    if (parent.IsNull() || (!rootValue_.IsNull() && parent == rootValue_)) return -1;
    return recordOfKey_.value(parent.ToText().toCaseFolded(), -1);
}

bool TfwDBTreeList::MoveNode(TfwTreeListNode node, TfwTreeListNode parent)
{
    TfwGridDataController& data = View().DataController;
    DataSet* records = data.GetDataSet();
    if (!node || node == parent || data.IsBelow(parent.Record(), node.Record()) || !data.CanEdit()) return false;
    const Variant key = parent ? records->ValueAt(parent.Record(), records->FieldByName(keyField_).Index()) : rootValue_;
    if (!node.Focus() || !records->Edit()) return false;
    auto giveUp = qScopeGuard([&] { records->Cancel(); });
    if (!records->FieldByName(parentField_).SetValue(key) || !records->Post()) return false;
    giveUp.dismiss();
    return true;
}

bool TfwDBTreeList::InsertBeside(TfwTreeListNode node)
{
    TfwGridDataController& data = View().DataController;
    DataSet* records = data.GetDataSet();
    const Variant parent = node && parentIndex_ >= 0 ? records->ValueAt(node.Record(), parentIndex_) : rootValue_;
    if (!data.Insert()) return false;
    Field& field = records->FieldByName(parentField_);
    if (field.Value().IsNull() && !parent.IsNull()) field.SetValue(parent);
    data.Refresh();
    return true;
}

bool TfwDBTreeList::DeleteNodes(const std::vector<TfwTreeListNode>& nodes)
{
    DataSet* records = View().DataController.GetDataSet();
    return std::ranges::all_of(nodes, [&](const TfwTreeListNode& node) {
        return records->GotoBookmark(View().DataController.BookmarkOf(node.Record())) && records->Delete();
    });
}
