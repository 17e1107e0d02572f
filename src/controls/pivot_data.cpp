/*
 * Builds a cross table lazily: a change only marks it out of date, and the next reader of rows,
 * columns or cells runs Sync. That drops records with hidden values, sorts the rest into a tree of
 * nodes for each side, sums the cells and lays out the lines. A record points to its innermost
 * node on each side, or to -1 when left out; a cell is found by its pair of nodes, node 0 being
 * the grand total. Value and Text turn line numbers into nodes and read the finished sums.
 * Expanding or collapsing lays out lines again without summing anew.
 */
#include "controls/pivot_data.h"
#include "base/formats.h"
#include <algorithm>
#include <cmath>

QString PivotGroupsToText(const TfwPivotData& data); // pivot_fields.cpp
void PivotGroupsFromText(TfwPivotData& data, const QString& text);

// The property has no store of its own: reading writes the groups out as text, setting it parses
// them back. Both functions hold this object's address, so it must stay where it is.
TfwPivotData::TfwPivotData()
    : groupsLink_(std::make_unique<LinkedProperty>(
        this, "Groups", [this] { return Variant(PivotGroupsToText(*this)); },
        [this](const Variant& v) { PivotGroupsFromText(*this, v.ToText()); }))
{
}

// Members and bases are torn down after this body; a Refresh on the way finds no handler to call.
TfwPivotData::~TfwPivotData() { OnChange = {}; }

// Runs on opening and closing too, through ActiveChanged. What users expanded is kept by paths
// made of texts, not by node numbers, so it can outlive a rebuild.
void TfwPivotData::DataSetChanged()
{
    if (!OptionsData.SaveExpanding()) exceptions_.clear();
    Refresh();
}

// The mark is set even while updates are locked, so a read between BeginUpdate and EndUpdate gets
// fresh figures; just the notice to the window waits.
void TfwPivotData::Refresh()
{
    dirty_ = true;
    if (!locked_ && OnChange) OnChange();
}

// Calls nest, and the outermost one refreshes, whether or not anything changed. Each needs its
// BeginUpdate, or the count never comes back to 0.
void TfwPivotData::EndUpdate()
{
    if (--locked_ == 0) Refresh();
}

// Null without a data set, while it is closed, or when it has no such field; callers have to
// check.
const Field* TfwPivotData::SourceField(const TfwPivotField& field) const
{
    const DataSet* data = GetDataSet();
    return data && data->Active() ? data->FindField(field.FieldName()) : nullptr;
}

// Hands out a reference, so the empty value has to be static. A record of -1 is allowed: a Sum
// that met no value has it as least and most, and its minimum thus comes out empty.
const Variant& TfwPivotData::RawValue(int record, const TfwPivotField& field) const
{
    static const Variant kNone;
    const Field* source = SourceField(field);
    return source && record >= 0 ? GetDataSet()->ValueAt(record, source->Index()) : kNone;
}

// Groups of values

TfwPivotData::GroupedValues TfwPivotData::GroupValues(const TfwPivotField& field) const
{
    // Ranks the distinct values, finds the group of each, ranks the groups, and gives each record
    // its group's rank. Group numbers therefore sort as the groups do, which SplitNodes relies on.
    GroupedValues grouped;
    const Field* source = SourceField(field);
    const DataSet* data = GetDataSet();
    const int count = data && data->Active() ? data->RecordCount() : 0;
    // Without a source field all records stay in group 0 with an empty text, so the field still
    // makes one node below each parent.
    grouped.group.assign(size_t(count), 0);
    grouped.texts = {QString()};
    if (!source) return grouped;
    const auto raw = [&](int record) -> const Variant& { return data->ValueAt(record, source->Index()); };
    ValueRanks values;
    values.Build(count, raw);
    // Only distinct values are looked at: what group they belong to, then the groups' own order.
    const PivotInterval interval = field.GroupInterval();
    // Read once, so that all values of one pass are grouped against the same day even if midnight
    // passes.
    const QDate today = QDate::currentDate();
    std::vector<Variant> groups(size_t(values.IdCount()));
    for (int id = 0; id < values.IdCount(); ++id) {
        const int sample = values.SampleOf(quint32(id));
        if (sample < 0) continue;
        // A custom interval without a handler falls through to PivotGroupValue like the others.
        groups[size_t(id)] = interval == PivotInterval::Custom && field.OnGetGroupValue
            ? field.OnGetGroupValue(raw(sample))
            : PivotGroupValue(interval, field.GroupIntervalRange(), raw(sample), today);
    }
    // Ranks group values, not their texts, so that 9 comes before 10. Values of the same group
    // share a rank and so become one group.
    ValueRanks order;
    order.Build(int(groups.size()), [&](int id) -> const Variant& { return groups[size_t(id)]; });
    // One place more than there are distinct values, so a rank equal to their number still fits.
    grouped.texts.assign(groups.size() + 1, QString());
    for (size_t id = 0; id < groups.size(); ++id) {
        QString& text = grouped.texts[order.Rank(int(id))];
        // Several values can share a group; the first text that isn't empty stays. Sync matches
        // hidden values by this text and SplitNodes makes paths from it, so another wording
        // changes what is hidden and what counts as expanded.
        if (!text.isEmpty() || values.SampleOf(quint32(id)) < 0) continue;
        const Variant& group = groups[id];
        if (group.IsEmpty())
            text = "(prázdné)";
        else if (!field.DisplayFormat().isEmpty() && field.Area() != PivotArea::Data)
            text = group.GetType() == Variant::Type::DateTime ? Formats::Current().FormatDateTime(group.ToDateTime(), field.DisplayFormat())
                : group.IsNumber()                            ? Formats::Current().FormatNumber(group.ToDouble(), field.DisplayFormat())
                                                              : group.ToText();
        else
            text = interval == PivotInterval::Default ? source->TextOf(group, true)
                                                      : PivotGroupText(interval, field.GroupIntervalRange(), group);
    }
    for (int record = 0; record < count; ++record) grouped.group[size_t(record)] = int(order.Rank(int(values.Id(record))));
    return grouped;
}

// Looks at all records, hidden or not, so that a value filtered out can still be offered. Groups
// without a record are left out, the others come in group order.
QStringList TfwPivotData::ValuesOf(const TfwPivotField& field) const
{
    QStringList values;
    const GroupedValues grouped = GroupValues(field);
    std::vector<char> used(grouped.texts.size());
    for (int group : grouped.group) used[size_t(group)] = true;
    for (size_t group = 0; group < used.size(); ++group)
        if (used[group]) values.push_back(grouped.texts[group]);
    return values;
}

// Rows and columns

void TfwPivotData::Sync() const
{
    // The order matters: rows drop records before columns are built, sums need the nodes of both
    // sides, and the lines come last.
    if (!dirty_) return;
    // Cleared before the work, so a group handler that reads the table meanwhile doesn't start a
    // second build inside this one.
    dirty_ = false;
    const DataSet* data = GetDataSet();
    const int count = data && data->Active() ? data->RecordCount() : 0;
    std::vector<char> kept(size_t(count), true);
    for (const auto& field : fields_) {
        // Fields of every area filter, not just those on an axis; one hidden value is enough to
        // drop a record.
        if (field->HiddenValues().isEmpty()) continue;
        const GroupedValues grouped = GroupValues(*field);
        const QSet<QString> hidden(field->HiddenValues().begin(), field->HiddenValues().end());
        std::vector<char> isHidden;
        // Texts are looked up once for each group, so the loop over records needs no hashing.
        for (const QString& text : grouped.texts) isHidden.push_back(hidden.contains(text));
        for (size_t record = 0; record < kept.size(); ++record)
            if (isHidden[size_t(grouped.group[record])]) kept[record] = false;
    }
    dataFields_ = FieldsIn(PivotArea::Data);
    BuildAxis(rows_, PivotArea::Row, kept);
    for (size_t record = 0; record < kept.size(); ++record) kept[record] = rows_.nodeOf[record] >= 0; // without what top values left out
    // Columns may drop more records. Rows are not rebuilt for that; SumCells skips a record that
    // lacks either node.
    BuildAxis(columns_, PivotArea::Column, kept);
    SumCells();
    BuildSide(rows_, true);
    BuildSide(columns_, false);
}

void TfwPivotData::BuildAxis(Axis& axis, PivotArea area, const std::vector<char>& kept) const
{
    // Starts with the grand total alone, holding every kept record; each field then splits the
    // innermost nodes one level deeper. Without fields all records stay on node 0.
    axis.nodes.assign(1, Node{});
    axis.nodeOf.resize(kept.size());
    for (size_t record = 0; record < kept.size(); ++record) axis.nodeOf[record] = kept[record] ? 0 : -1;
    int level = 0;
    for (const TfwPivotField* field : FieldsIn(area)) SplitNodes(axis, *field, level++);
}

// Gives every innermost node a child for each value of one more field.
void TfwPivotData::SplitNodes(Axis& axis, const TfwPivotField& field, int level) const
{
    const GroupedValues grouped = GroupValues(field);
    // The field sorted by need not be a data field: its sums are made here, apart from the cells.
    // An unknown name gives null, and the order by group applies.
    const TfwPivotField* sortField = field.SortBySummaryField().isEmpty() ? nullptr : FindField(field.SortBySummaryField());
    ValueRanks sortRanks;
    if (sortField) sortRanks.Build(int(axis.nodeOf.size()), [&](int record) -> const Variant& { return RawValue(record, *sortField); });
    // Nodes from here on belong to this level. groupOf, sums, keys and replaced are all indexed by
    // node number less this one.
    const int firstNew = int(axis.nodes.size());
    QHash<quint64, int> found;
    std::vector<int> groupOf;
    std::vector<Sum> sums;
    for (size_t record = 0; record < axis.nodeOf.size(); ++record) {
        int& node = axis.nodeOf[record];
        if (node < 0) continue;
        const int group = grouped.group[record];
        // Parent in the upper 32 bits, group in the lower: node 2 with group 5 gives 0x200000005.
        // A child of 0 means not made yet, as 0 is the grand total and nobody's child.
        int& child = found[quint64(node) << 32 | quint64(group)];
        if (child == 0) {
            child = int(axis.nodes.size());
            const QString& text = grouped.texts[size_t(group)];
            // Made from the text and the parent's path, so the same value under the same parents
            // keeps its path when nodes are renumbered, while equal texts under different parents
            // are told apart.
            const quint64 path = quint64(qHash(text, size_t(axis.nodes[size_t(node)].path * 0x9E3779B97F4A7C15u))) | 1;
            axis.nodes.push_back({.parent = node, .level = level, .text = text, .path = path});
            axis.nodes[size_t(node)].children.push_back(child);
            groupOf.push_back(group);
            if (sortField) sums.emplace_back();
        }
        node = child;
        if (sortField) Add(sums[size_t(child - firstNew)], int(record), *sortField, sortRanks);
    }
    const auto groupBefore = [&](int a, int b) { return groupOf[size_t(a - firstNew)] < groupOf[size_t(b - firstNew)]; };
    std::vector<Variant> keys;
    for (const Sum& sum : sums) keys.push_back(Summary(sum, field.SortBySummaryType(), *sortField));
    const auto sumBefore = [&](int a, int b) { return Variant::Compare(keys[size_t(a - firstNew)], keys[size_t(b - firstNew)]) < 0; };

    std::vector<int> replaced; // by node from firstNew on; nodes that top values leave out
    const int lastOld = firstNew;
    for (int parent = 0; parent < lastOld; ++parent) {
        auto& children = axis.nodes[size_t(parent)].children;
        // Skips nodes whose children are of an earlier level, and those that top values left
        // without records.
        if (children.empty() || children.front() < firstNew) continue;
        // The next sort is stable, so values with equal sums stay in ascending group order, also
        // when sums descend.
        if (sortField) std::ranges::stable_sort(children, groupBefore);
        // With no order and no sort field, children stay as their first records came.
        if (field.SortOrder() != SortOrder::None || sortField) {
            const bool descending = field.SortOrder() == SortOrder::Descending;
            const auto before = [&](int a, int b) { return sortField ? sumBefore(a, b) : groupBefore(a, b); };
            std::ranges::stable_sort(children, [&](int a, int b) { return descending ? before(b, a) : before(a, b); });
        }
        const int top = field.TopValueCount();
        if (top <= 0 || int(children.size()) <= top) continue;
        // Made at the first parent that has too many values, each node standing for itself at
        // first. Later -1 marks nodes whose records drop out.
        if (replaced.empty())
            for (int node = firstNew; node < firstNew + int(groupOf.size()); ++node) replaced.push_back(node);
        // With a top count of 3 and five children, two go here. They stay in nodes but in no list
        // of children, so their numbers remain valid though nothing leads to them.
        const std::vector<int> left(children.begin() + top, children.end());
        children.resize(size_t(top));
        int others = -1;
        if (field.TopValueShowOthers()) {
            // Added after the sort, so it stands last whatever the order. Records moved to it are
            // split further by the next field like those of any other node.
            others = int(axis.nodes.size());
            children.push_back(others);
            const quint64 path = axis.nodes[size_t(parent)].path * 31 + 7;
            axis.nodes.push_back({.parent = parent, .level = level, .text = "Ostatní", .path = path});
        }
        for (int node : left) replaced[size_t(node - firstNew)] = others;
    }
    if (!replaced.empty())
        for (int& node : axis.nodeOf)
            if (node >= firstNew) node = replaced[size_t(node - firstNew)];
    // Links neighbours under one parent, after sorting and cutting. The first child keeps -1, so a
    // variation does not reach across parents.
    for (const Node& parent : std::vector(axis.nodes.begin(), axis.nodes.begin() + lastOld))
        for (size_t i = 1; i < parent.children.size(); ++i) axis.nodes[size_t(parent.children[i])].before = parent.children[i - 1];
}

// Cells

void TfwPivotData::Add(Sum& sum, int record, const TfwPivotField& field, const ValueRanks& ranks) const
{
    // A null counts as a record but not as a value; Summary picks between the two counts.
    ++sum.records;
    const Variant& value = RawValue(record, field);
    if (value.IsNull()) return;
    ++sum.values;
    // Keeps the record, not the value; of equal ones the first stays.
    if (sum.least < 0 || ranks.Rank(record) < ranks.Rank(sum.least)) sum.least = record;
    if (sum.most < 0 || ranks.Rank(record) > ranks.Rank(sum.most)) sum.most = record;
    double number = 0;
    if (!value.ReadDouble(number)) return;
    sum.sum += number;
    // Running mean and squares, without a second pass: 2, 4, 9 give means 2, 3, 5 and squares 0,
    // 2, 26, the last step adding (9 - 3) * (9 - 5).
    const double distance = number - sum.mean;
    sum.mean += distance / sum.values;
    sum.squares += distance * (number - sum.mean);
}

// Joins two sums as if their records had been added one by one. For 2, 4 (mean 3, squares 2) and 9
// the distance is 6, squares become 2 + 36 * 2 * 1 / 3 = 26, the mean 3 + 6 / 3 = 5.
void TfwPivotData::Merge(Sum& into, const Sum& other, const ValueRanks& ranks)
{
    into.records += other.records;
    // Without values there is no least record to rank, and two empty sums would divide by 0.
    if (other.values == 0) return;
    if (into.least < 0 || ranks.Rank(other.least) < ranks.Rank(into.least)) into.least = other.least;
    if (into.most < 0 || ranks.Rank(other.most) > ranks.Rank(into.most)) into.most = other.most;
    into.sum += other.sum;
    const double distance = other.mean - into.mean, all = into.values + other.values;
    into.squares += other.squares + distance * distance * into.values * other.values / all;
    into.mean += distance * other.values / all;
    // Comes after the squares, which need the old count.
    into.values += other.values;
}

// Adds each record to its innermost cell once, then merges those cells into the totals, so records
// are not read again for every level.
void TfwPivotData::SumCells() const
{
    const int count = int(rows_.nodeOf.size());
    const size_t width = dataFields_.size();
    ranks_.assign(width, {});
    for (size_t data = 0; data < width; ++data)
        ranks_[data].Build(count, [&](int record) -> const Variant& { return RawValue(record, *dataFields_[data]); });
    cells_.clear();
    sums_.clear();
    if (width == 0) return;
    const auto cell = [&](int row, int column) {
        int& at = cells_[quint64(row) << 32 | quint64(column)]; // counted from 1: 0 is a new one
        if (at == 0) {
            at = int(sums_.size() / width) + 1;
            sums_.resize(sums_.size() + width);
        }
        // An index rather than a pointer, since a later call may grow sums_ and move it. With
        // three data fields, cell 2 starts at 3.
        return size_t(at - 1) * width;
    };
    for (int record = 0; record < count; ++record) {
        if (columns_.nodeOf[size_t(record)] < 0 || rows_.nodeOf[size_t(record)] < 0) continue;
        const size_t at = cell(rows_.nodeOf[size_t(record)], columns_.nodeOf[size_t(record)]);
        for (size_t data = 0; data < width; ++data) Add(sums_[at + data], record, *dataFields_[data], ranks_[data]);
    }
    // What lies in a cell lies in the totals of all values round it.
    std::vector<std::pair<quint64, int>> innermost;
    // Copied out because cell() adds totals to cells_ during the loop, and a total merged upwards
    // again would count twice.
    for (auto c = cells_.cbegin(); c != cells_.cend(); ++c) innermost.emplace_back(c.key(), c.value());
    std::ranges::sort(innermost, {}, &std::pair<quint64, int>::second); // sums must not depend on a hash's order
    for (const auto& [key, place] : innermost)
        for (int row = int(key >> 32); row >= 0; row = rows_.nodes[size_t(row)].parent)
            for (int column = int(key & 0xFFFFFFFF); column >= 0; column = columns_.nodes[size_t(column)].parent) {
                // The cell already holds its own records. A row two levels deep and a column one
                // level deep make 3 * 2 pairs, so five totals are merged into.
                if ((quint64(row) << 32 | quint64(column)) == key) continue;
                const size_t at = cell(row, column);
                for (size_t data = 0; data < width; ++data) Merge(sums_[at + data], sums_[size_t(place - 1) * width + data], ranks_[data]);
            }
}

// Null where no record falls; looking does not create a cell.
const TfwPivotData::Sum* TfwPivotData::SumAt(int rowNode, int columnNode, int data) const
{
    const auto at = cells_.constFind(quint64(rowNode) << 32 | quint64(columnNode));
    return at == cells_.cend() ? nullptr : &sums_[size_t(*at - 1) * dataFields_.size() + size_t(data)];
}

// For 10, 20 and a null, Count is 2 and Average 15 when nulls are ignored, else 3 and 10.
// Deviations and variances go by values either way, and the sample ones need two.
Variant TfwPivotData::Summary(const Sum& sum, PivotSummary type, const TfwPivotField& field) const
{
    const int counted = OptionsData.SummaryNullIgnore() ? sum.values : sum.records;
    switch (type) {
    case PivotSummary::Count: return counted;
    case PivotSummary::Sum: return sum.sum;
    case PivotSummary::Min: return RawValue(sum.least, field);
    case PivotSummary::Max: return RawValue(sum.most, field);
    case PivotSummary::Average: return counted ? Variant(sum.sum / counted) : Variant();
    case PivotSummary::StdDev: return sum.values > 1 ? Variant(std::sqrt(sum.squares / (sum.values - 1))) : Variant();
    case PivotSummary::StdDevP: return sum.values ? Variant(std::sqrt(sum.squares / sum.values)) : Variant();
    case PivotSummary::Variance: return sum.values > 1 ? Variant(sum.squares / (sum.values - 1)) : Variant();
    case PivotSummary::VarianceP: return sum.values ? Variant(sum.squares / sum.values) : Variant();
    // Needs the values themselves, which a Sum doesn't keep; ValueOf sends it to CustomSummary.
    case PivotSummary::Custom: break;
    }
    return {};
}

// Relies on a parent having a lower number than its children. On the way 9, 4, 1, 0 a search for 4
// stops there and succeeds; one for 3 stops at 1 and fails.
bool TfwPivotData::LiesIn(const Axis& axis, int node, int ancestor)
{
    while (node > ancestor) node = axis.nodes[size_t(node)].parent;
    return node == ancestor;
}

// Goes through all records for each cell asked for, and passes nulls on to the handler whatever
// the options say.
Variant TfwPivotData::CustomSummary(int rowNode, int columnNode, const TfwPivotField& field) const
{
    if (!field.OnCustomSummary) return {};
    std::vector<Variant> values;
    for (size_t record = 0; record < rows_.nodeOf.size(); ++record)
        if (rows_.nodeOf[record] >= 0 && columns_.nodeOf[record] >= 0 && LiesIn(rows_, rows_.nodeOf[record], rowNode)
            && LiesIn(columns_, columns_.nodeOf[record], columnNode))
            values.push_back(RawValue(int(record), field));
    return field.OnCustomSummary(values);
}

Variant TfwPivotData::ValueOf(int rowNode, int columnNode, int data, PivotSummary type) const
{
    const Sum* sum = SumAt(rowNode, columnNode, data);
    // Ends here for cells without records, so a custom handler isn't called with an empty list.
    if (!sum) return {};
    const TfwPivotField& field = *dataFields_[size_t(data)];
    return type == PivotSummary::Custom ? CustomSummary(rowNode, columnNode, field) : Summary(*sum, type, field);
}

int TfwPivotData::DataAt(const Line& row, const Line& column) const
{
    // The row's data field goes first, then the column's; if neither names one, the first field is
    // meant. -1 says there are no data fields.
    const int data = row.data >= 0 ? row.data : std::max(0, column.data);
    return data < int(dataFields_.size()) ? data : -1;
}

// Where a row total crosses a column total, the row's wins. The level of the line's node picks the
// field, so a line with a custom total must not be the grand total.
const PivotCustomTotal* TfwPivotData::TotalAt(const Line& row, const Line& column) const
{
    for (const auto& [line, axis] : {std::pair(&row, &rows_), std::pair(&column, &columns_)}) {
        if (line->total < 0) continue;
        const TfwPivotField* field =
            FieldsIn(axis == &rows_ ? PivotArea::Row : PivotArea::Column)[size_t(axis->nodes[size_t(line->node)].level)];
        return &field->CustomTotals()[size_t(line->total)];
    }
    return nullptr;
}

TfwPivotField* TfwPivotData::DataFieldAt(int row, int column) const
{
    const int data = DataAt(Rows().lines[size_t(row)], Columns().lines[size_t(column)]);
    return data < 0 ? nullptr : dataFields_[size_t(data)];
}

Variant TfwPivotData::Value(int rowIndex, int columnIndex) const
{
    // Rows and Columns bring the table up to date; the nodes and data fields used below depend on
    // it.
    const Line &row = Rows().lines[size_t(rowIndex)], &column = Columns().lines[size_t(columnIndex)];
    const int data = DataAt(row, column);
    if (data < 0) return {};
    const TfwPivotField& field = *dataFields_[size_t(data)];
    const PivotCustomTotal* total = TotalAt(row, column);
    const PivotSummary type = total ? total->type : field.SummaryType();
    const Variant value = ValueOf(row.node, column.node, data, type);
    // Custom totals are shown as they are, without variation.
    if (field.SummaryVariation() == PivotVariation::None || total) return value;
    // Against the column before; where all stands in one column, against the row before.
    const bool byRow = columns_.nodes.size() == 1;
    const int before = byRow ? rows_.nodes[size_t(row.node)].before : columns_.nodes[size_t(column.node)].before;
    if (before < 0 || value.IsNull()) return {};
    const Variant last = byRow ? ValueOf(before, column.node, data, type) : ValueOf(row.node, before, data, type);
    double now = 0, then = 0;
    if (!value.ReadDouble(now) || !last.ReadDouble(then)) return {};
    if (field.SummaryVariation() == PivotVariation::Absolute) return now - then;
    // 120 after 80 gives 50. Dividing by the absolute value keeps the sign that of the change: 40
    // after -80 gives 150, not -150.
    return then == 0 ? Variant() : Variant((now - then) / std::fabs(then) * 100);
}

QString TfwPivotData::Text(int row, int column) const
{
    const Variant value = Value(row, column);
    if (value.IsNull()) return {};
    // Not null here, since Value has found a data field.
    const TfwPivotField& field = *DataFieldAt(row, column);
    const PivotCustomTotal* total = TotalAt(Rows().lines[size_t(row)], Columns().lines[size_t(column)]);
    const PivotSummary type = total ? total->type : field.SummaryType();
    // A custom total's format goes before the field's; the source field's and a general one fill
    // in further down.
    QString format = total && !total->format.isEmpty() ? total->format : field.DisplayFormat();
    const Field* source = SourceField(field);
    if (value.GetType() == Variant::Type::DateTime && !format.isEmpty())
        return Formats::Current().FormatDateTime(value.ToDateTime(), format);
    if (!value.IsNumber()) return source ? source->TextOf(value, true) : value.ToText();
    if (!total && field.SummaryVariation() == PivotVariation::Percent)
        return Formats::Current().FormatNumber(value.ToDouble(), ",0.0") + " %";
    // A count is a whole number whatever the values are, so the field's format is passed over;
    // just a custom total's own format is kept.
    if (type == PivotSummary::Count && (!total || total->format.isEmpty())) format = ",0";
    if (format.isEmpty() && source && IsNumberType(source->Type()) && type != PivotSummary::Count) format = source->DisplayFormat;
    if (format.isEmpty()) format = source && source->Type() == FieldType::Currency ? ",0.00" : ",0.##";
    return Formats::Current().FormatNumber(value.ToDouble(), format);
}

// The node number must come from the current layout, as Sync may renumber nodes. Sums exist for
// collapsed nodes too, so only the lines are laid out again.
void TfwPivotData::SetExpanded(bool ofRows, int node, bool expanded)
{
    Sync();
    const Node& changed = (ofRows ? rows_ : columns_).nodes[size_t(node)];
    if (IsExpanded(changed) == expanded) return;
    // Only departures from the common state are stored: with everything expanded, collapsing a
    // node adds its path and expanding it removes it.
    if (expanded == expanded_)
        exceptions_.remove(changed.path);
    else
        exceptions_.insert(changed.path);
    BuildSide(ofRows ? rows_ : columns_, ofRows);
    if (OnChange) OnChange();
}

void TfwPivotData::ExpandAll(bool expanded)
{
    Sync();
    expanded_ = expanded;
    // Without exceptions every node follows the new state, also those that appear with later data.
    exceptions_.clear();
    BuildSide(rows_, true);
    BuildSide(columns_, false);
    if (OnChange) OnChange();
}
