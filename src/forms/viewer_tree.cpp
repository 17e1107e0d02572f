#include "forms/viewer_tree.h"
#include "core/db.h"
#include "forms/viewer.h"
#include "forms/viewer_level.h"
#include <QRegularExpression>
#include <QScopeGuard>
#include <QSet>

namespace {

constexpr QLatin1StringView kParentField("ParentId"), kHasChildren("HasChildren");

const char* EditorOf(const Field& field)
{
    switch (field.Type()) {
    case FieldType::Boolean: return "TfwCheckBoxProperties";
    case FieldType::Currency: return "TfwCurrencyEditProperties";
    case FieldType::Date:
    case FieldType::DateTime: return "TfwDateEditProperties";
    case FieldType::Time: return "TfwTimeEditProperties";
    default: return IsNumberType(field.Type()) ? "TfwNumberEditProperties" : "TfwMemoProperties";
    }
}

QString ConditionOn(const IfwSQLFormatter& formatter, const Variant& parentKey)
{
    return parentKey.IsNull() ? QStringLiteral(" IS NULL") : '=' + formatter.FormatVariant(parentKey);
}

// The query under the name OrigQuery, in front of another one.
QString AsNamedQuery(const QString& sql)
{
    const TfwSelectParser query(sql);
    static const QRegularExpression with(QStringLiteral("^\\s*WITH\\b"), QRegularExpression::CaseInsensitiveOption);
    const QString prefix = query.GetPrefix();
    return (prefix.contains(with) ? prefix + ',' : prefix + " WITH ") + "OrigQuery AS (" + query.GetSelect() + query.GetFrom()
        + query.GetWhere() + query.GetGroupBy() + ") ";
}

}

// Rows of a data set that stand below one parent.
struct ViewerTree::Rows {
    std::shared_ptr<DataSet> owner;
    const DataSet* data;
    std::vector<int> records;
    QStringList withChildren; // keys
};

ViewerTree::ViewerTree(TfwViewerLevel& level, TfwTreeList& tree)
    : level_(level)
    , tree_(tree)
{
    const IfwDEO& data = level.Data();
    TfwGridView& view = tree.View();
    for (int i = 0; i < data.FieldCount(); ++i) {
        const Field& field = data.GetField(i);
        TfwGridColumn& column = tree.CreateColumn(field.Name());
        column.setObjectName(tree.objectName() + field.Name());
        column.Caption = field.Label();
        column.SetPropertiesClass(QLatin1StringView(EditorOf(field)));
    }
    TfwViewer::HideTechnicalColumns(view);
    key_ = &Column(level.Info().keyField);
    const QString filter = level.Info().extInfo["TreeParentFilter"];
    whole_ = HasParents() && (filter.isEmpty() || level.Info().extInfo["TreeFullyLoaded"] == "1");
    tree.OnExpanding = [this](TfwTreeListNode node) { return Expanding(node); };
    tree.OnExpandAllKey = [this](TfwCustomTreeList&, TfwTreeListNode) { ExpandAll(); };
}

bool ViewerTree::HasParents() const { return level_.Data().FindField(kParentField); }

TfwGridColumn& ViewerTree::Column(const QString& field) const
{
    TfwGridColumn* const column = FindColumn(field);
    if (!column) throw Error(QStringLiteral("Field '%1' not found").arg(field));
    return *column;
}

QString ViewerTree::ParentFilter(const Variant& parentKey) const
{
    if (whole_) return {};
    return level_.Info().extInfo["TreeParentFilter"].replace(QLatin1StringView("%s"), ConditionOn(level_.Data().GetFactory(), parentKey));
}

// Reading

std::vector<TfwTreeListNode> ViewerTree::AddRows(TfwTreeListNode parent, const Rows& rows)
{
    std::vector<TfwTreeListNode> nodes;
    const TfwGridView& view = tree_.View();
    const Field* const key = rows.data->FindField(level_.Info().keyField);
    const Field* const hasChildren = rows.data->FindField(kHasChildren);
    for (const int record : rows.records) {
        const TfwTreeListNode node = tree_.Add(parent);
        for (int i = 0; i < view.ItemCount(); ++i)
            if (const Field* field = rows.data->FindField(view.Items(i).FieldName()))
                node.SetValue(view.Items(i), rows.data->ValueAt(record, field->Index()));
        if (hasChildren ? rows.data->ValueAt(record, hasChildren->Index()).ToBool()
                        : key && rows.withChildren.contains(rows.data->ValueAt(record, key->Index()).ToText()))
            tree_.SetHasChildren(node, true);
        nodes.push_back(node);
    }
    return nodes;
}

QStringList ViewerTree::KeysWithChildren(const Variant& parentKey)
{
    QStringList keys;
    if (!HasParents() || FindColumn(kHasChildren)) return keys;
    const std::unique_ptr<IfwDEO> all = level_.CloneData({});
    IfwDSFactory& factory = all->GetFactory();
    const QString key = factory.QuoteName(level_.Info().keyField);
    const SqlResult result = factory.Run(AsNamedQuery(all->GetExpandedSQL()) + "SELECT DISTINCT T." + key
        + " FROM OrigQuery T INNER JOIN OrigQuery C ON C.ParentId=T." + key + " WHERE T.ParentId" + ConditionOn(factory, parentKey));
    const ResultSet& rows = result.sets.at(0);
    for (int row = 0; row < rows.Rows(); ++row) keys.append(rows.At(row, 0).ToText());
    return keys;
}

ViewerTree::Rows ViewerTree::ReadChildren(const Variant& parentKey)
{
    std::shared_ptr<IfwDEO> data = level_.CloneData(ParentFilter(parentKey));
    data->Open();
    Rows rows{data, data.get(), {}, KeysWithChildren(parentKey)};
    for (int record = 0; record < data->RecordCount(); ++record) rows.records.push_back(record);
    return rows;
}

void ViewerTree::Fill()
{
    const IfwDEO& data = level_.Data();
    TfwGridView& view = tree_.View();
    view.BeginUpdate();
    const auto done = qScopeGuard([&] { view.EndUpdate(); });
    tree_.Clear();
    if (whole_) return AddWholeTree();
    Rows rows{nullptr, &data, {}, {}};
    for (int record = 0; record < data.RecordCount(); ++record) rows.records.push_back(record);
    if (!rows.records.empty()) rows.withChildren = KeysWithChildren(level_.GetRootValue());
    AddRows({}, rows);
}

// Every row once, from the top down: what hangs in a loop is below no top row.
void ViewerTree::AddWholeTree()
{
    const IfwDEO& data = level_.Data();
    const int parentField = data.FieldByName(kParentField).Index(), keyField = data.FieldByName(level_.Info().keyField).Index();
    QHash<QString, std::vector<int>> below;
    for (int record = 0; record < data.RecordCount(); ++record) {
        const Variant& parent = data.ValueAt(record, parentField);
        below[(parent.IsNull() ? level_.GetRootValue() : parent).ToText()].push_back(record);
    }
    std::vector<std::pair<TfwTreeListNode, QString>> open{{TfwTreeListNode(), level_.GetRootValue().ToText()}};
    while (!open.empty()) {
        const auto [parent, parentKey] = open.back();
        open.pop_back();
        const Rows rows{nullptr, &data, below.take(parentKey), {}};
        const std::vector<TfwTreeListNode> nodes = AddRows(parent, rows);
        for (size_t i = 0; i < nodes.size(); ++i) open.emplace_back(nodes[i], data.ValueAt(rows.records[i], keyField).ToText());
    }
}

std::vector<TfwTreeListNode> ViewerTree::LoadChildren(TfwTreeListNode parent)
{
    TfwGridView& view = tree_.View();
    view.BeginUpdate();
    const auto done = qScopeGuard([&] { view.EndUpdate(); });
    Rows rows = ReadChildren(KeyOf(parent));
    const Field* const key = rows.data->FindField(level_.Info().keyField);
    std::erase_if(rows.records, [&](int record) { return IsOnPath(parent, rows.data->ValueAt(record, key->Index())); });
    const std::vector<TfwTreeListNode> nodes = AddRows(parent, rows);
    tree_.SetHasChildren(parent, false); // they are here now, or there are none
    return nodes;
}

// A loop in the data: the row stands above itself.
bool ViewerTree::IsOnPath(TfwTreeListNode node, const Variant& key) const
{
    for (; node; node = node.Parent())
        if (KeyOf(node) == key) return true;
    return false;
}

bool ViewerTree::Expanding(TfwTreeListNode node)
{
    if (!node.HasChildren() || !node.Children().empty()) return true;
    const CursorGuard cursor;
    return !LoadChildren(node).empty();
}

// Opening and closing

std::vector<TfwTreeListNode> ViewerTree::Selected(bool all) const
{
    std::vector<TfwTreeListNode> nodes = tree_.SelectedNodes();
    if (nodes.empty() && tree_.FocusedNode()) nodes.push_back(tree_.FocusedNode());
    if (all) return nodes;
    const std::vector<TfwTreeListNode> every = nodes;
    std::erase_if(nodes, [&](const TfwTreeListNode& node) {
        for (TfwTreeListNode above = node.Parent(); above; above = above.Parent())
            if (std::find(every.begin(), every.end(), above) != every.end()) return true;
        return false;
    });
    return nodes;
}

void ViewerTree::ExpandAll()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    const TfwTreeListNode focused = tree_.FocusedNode();
    TfwGridView& view = tree_.View();
    view.BeginUpdate();
    const auto done = qScopeGuard([&] { view.EndUpdate(); });
    std::vector<TfwTreeListNode> open = Selected(false);
    while (!open.empty()) {
        const TfwTreeListNode node = open.back();
        open.pop_back();
        if (!node.HasChildren() || (AcceptNode && !AcceptNode(node)) || !node.SetExpanded(true)) continue;
        const std::vector<TfwTreeListNode> children = node.Children();
        open.insert(open.end(), children.begin(), children.end());
    }
    focused.Focus();
}

void ViewerTree::CollapseAll()
{
    const TfwTreeListNode focused = tree_.FocusedNode();
    for (const TfwTreeListNode& node : Selected(true)) node.SetExpanded(false);
    focused.Focus();
}

void ViewerTree::ExpandOnlyBranch()
{
    for (std::vector<TfwTreeListNode> nodes = tree_.TopNodes(); nodes.size() == 1 && nodes[0].HasChildren(); nodes = nodes[0].Children())
        if (!nodes[0].Expanded() && !nodes[0].SetExpanded(true)) return;
}

// One node

void ViewerTree::RefreshNode()
{
    const TfwTreeListNode node = tree_.FocusedNode();
    if (!node) return;
    const std::unique_ptr<IfwDEO> data = level_.CloneData({});
    data->GetSQLIntf().SetRecordKey(KeyOf(node));
    data->Open();
    if (data->IsEmpty()) return;
    const TfwGridView& view = tree_.View();
    for (int i = 0; i < view.ItemCount(); ++i)
        if (const Field* field = data->FindField(view.Items(i).FieldName())) node.SetValue(view.Items(i), field->Value());
}

void ViewerTree::ReloadChildren()
{
    const TfwTreeListNode node = tree_.FocusedNode();
    if (!node || whole_) return;
    node.SetExpanded(false);
    tree_.DeleteChildren(node);
    tree_.SetHasChildren(node, true);
}

TfwTreeListNode ViewerTree::FindChild(TfwTreeListNode parent, const Variant& key) const
{
    for (const TfwTreeListNode& node : parent ? parent.Children() : tree_.TopNodes())
        if (KeyOf(node) == key) return node;
    return {};
}

TfwTreeListNode ViewerTree::FindLoaded(const Variant& key) const
{
    const TfwGridDataController& data = tree_.View().DataController;
    for (int record = 0; record < data.RecordCount(); ++record)
        if (data.Value(record, key_->Data()) == key) return tree_.NodeOf(record);
    return {};
}

bool ViewerTree::LocateKey(const Variant& key)
{
    if (const TfwTreeListNode loaded = FindLoaded(key)) {
        loaded.MakeVisible();
        return loaded.Focus();
    }
    const QString parentSQL = whole_ ? QString() : level_.ReplaceLevelMacros(level_.Info().extInfo["GetParentSQL"]);
    if (parentSQL.isEmpty()) return false;
    IfwDSFactory& factory = level_.Data().GetFactory();
    const Variant root = level_.GetRootValue();
    std::vector<Variant> path{key};
    for (;;) {
        Variant parent;
        if (!factory.GetValue(QString(parentSQL).replace(QLatin1StringView("%s"), factory.FormatVariant(path.back())), parent))
            return false;
        if (parent.IsNull() || parent == root) break;
        if (std::find(path.begin(), path.end(), parent) != path.end()) return false; // a loop in the data
        path.push_back(parent);
    }
    TfwTreeListNode node;
    for (auto step = path.rbegin(); step != path.rend(); ++step) {
        if (node && !node.Expanded() && !node.SetExpanded(true)) return false;
        node = FindChild(node, *step);
        if (!node) return false;
    }
    node.MakeVisible();
    return node.Focus();
}
