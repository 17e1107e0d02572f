// The fields of a pivot, their places and their groups.
#include "controls/pivot_data.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <algorithm>

namespace {
QString TotalsToText(const std::vector<PivotCustomTotal>& totals)
{
    QJsonArray list;
    for (const PivotCustomTotal& total : totals)
        list.push_back(QJsonObject{{"type", kPivotSummaryNames[int(total.type)]}, {"format", total.format}});
    return QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}

// Text that is no JSON array gives an empty list. An entry with an unknown type name is dropped
// alone, and the others stay in their order.
std::vector<PivotCustomTotal> TotalsFromText(const QString& text)
{
    std::vector<PivotCustomTotal> totals;
    for (const QJsonValue& total : QJsonDocument::fromJson(text.toUtf8()).array()) {
        const int type = FindEnumName(kPivotSummaryNames, total["type"].toString());
        if (type >= 0) totals.push_back({PivotSummary(type), total["format"].toString()});
    }
    return totals;
}
}

TfwPivotField::TfwPivotField(TfwPivotData& data, const QString& fieldName)
    : data_(data)
    , fieldName_(fieldName)
{
    setObjectName(fieldName);
    // The getter and setter of a link capture this; linked_ owns the links, so they live no longer
    // than the field does.
    const auto link = [this](const char* name, std::function<Variant()> get, std::function<void(const Variant&)> set) {
        linked_.push_back(std::make_unique<LinkedProperty>(this, name, std::move(get), std::move(set)));
    };
    link(
        "Area", [this] { return Variant(kPivotAreaNames[int(area_)]); },
        [this](const Variant& v) {
            if (const int area = FindEnumName(kPivotAreaNames, v.ToText()); area >= 0) SetArea(PivotArea(area));
        });
    link(
        "AreaIndex", [this] { return Variant(AreaIndex()); }, [this](const Variant& v) { SetAreaIndex(int(v.ToInt())); });
    link(
        "GroupIndex", [this] { return Variant(GroupIndex()); }, [](const Variant&) {}); // groups are stored with the pivot
    link(
        "CustomTotals", [this] { return Variant(TotalsToText(CustomTotals())); },
        [this](const Variant& v) { CustomTotals = TotalsFromText(v.ToText()); });
    // The text is the field's name, a semicolon and the type's name. Reading splits at the last
    // semicolon, so "a;b;stSum" gives the field "a;b" and stSum. Text without a semicolon empties
    // the field name, and an unknown type keeps the one set before.
    link(
        "SortBySummaryInfo", [this] { return Variant(SortBySummaryField() + ';' + kPivotSummaryNames[int(SortBySummaryType())]); },
        [this](const Variant& v) {
            const QString text = v.ToText();
            SortBySummaryField = text.section(';', 0, -2);
            if (const int type = FindEnumName(kPivotSummaryNames, text.section(';', -1)); type >= 0) SortBySummaryType = PivotSummary(type);
        });
    // Both lambdas copy this vector, which ends with the constructor; the copies still point into
    // the field's own AllowedAreas.
    std::vector<NamedSwitch> areas;
    for (int area = 0; area < 4; ++area) areas.push_back({kPivotAreaNames[area], &AllowedAreas[area]});
    link(
        "AllowedAreas", [areas] { return Variant(SwitchesToText(areas)); },
        [areas](const Variant& v) { SwitchesFromText(areas, v.ToText()); });
}

void TfwPivotField::PropertyChanged(const NamedProperty&) { data_.Refresh(); }

QString TfwPivotField::DisplayCaption() const
{
    if (!Caption().isEmpty()) return Caption();
    const Field* field = data_.SourceField(*this);
    return field ? field->Label() : fieldName_;
}

int TfwPivotField::Index() const
{
    int index = 0;
    while (index < data_.FieldCount() && &data_.Fields(index) != this) ++index;
    return index;
}

void TfwPivotField::SetArea(PivotArea area)
{
    if (area != area_) data_.MoveField(*this, area, int(data_.places_[int(area)].size()));
}

int TfwPivotField::AreaIndex() const
{
    const auto& places = data_.places_[int(area_)];
    return int(std::ranges::find(places, this) - places.begin());
}

void TfwPivotField::SetAreaIndex(int index) { data_.MoveField(*this, area_, index); }

// The number comes from the group's address within groups_, which works because GroupOf returns a
// pointer into that vector and not to a copy.
int TfwPivotField::GroupIndex() const
{
    const PivotFieldGroup* group = data_.GroupOf(*this);
    return group ? int(group - data_.groups_.data()) : -1;
}

// Within a group a closed field hides those behind it but not itself: with year open and quarter
// closed, year and quarter are shown and month is not.
bool TfwPivotField::IsShown() const
{
    if (!Visible() || IsDenied) return false;
    const PivotFieldGroup* group = data_.GroupOf(*this);
    if (!group) return true;
    if (!group->visible) return false;
    for (const TfwPivotField* before : group->fields) {
        if (before == this) return true;
        if (!before->GroupExpanded()) return false;
    }
    return true;
}

// The pivot's side

TfwPivotField& TfwPivotData::AddField(const QString& fieldName)
{
    fields_.push_back(std::make_unique<TfwPivotField>(*this, fieldName));
    // A new field starts with area_ as Filter, so it has to stand in that list: AreaIndex and
    // MoveField look for a field in the list that its area_ names.
    places_[int(PivotArea::Filter)].push_back(fields_.back().get());
    Refresh();
    return *fields_.back();
}

void TfwPivotData::CreateAllFields()
{
    const DataSet* data = GetDataSet();
    BeginUpdate();
    for (int i = 0; data && i < data->FieldCount(); ++i) {
        const Field& source = data->GetField(i);
        TfwPivotField& field = AddField(source.Name());
        field.Visible = source.Visible;
        field.Hidden = !source.Visible;
        // The default summary is a sum, which suits numbers; fields of other types are counted
        // instead.
        if (!IsNumberType(source.Type())) field.SummaryType = PivotSummary::Count;
    }
    EndUpdate();
}

// Places and groups hold plain pointers, so the field is taken out of both before it is destroyed.
// An index out of range throws at fields_.at, before anything has changed.
void TfwPivotData::DeleteField(int index)
{
    TfwPivotField* field = fields_.at(size_t(index)).get();
    for (auto& places : places_) std::erase(places, field);
    for (PivotFieldGroup& group : groups_) std::erase(group.fields, field);
    dirty_ = true;
    fields_.erase(fields_.begin() + index);
    Refresh();
}

TfwPivotField* TfwPivotData::FindField(const QString& fieldName) const
{
    const auto found =
        std::ranges::find_if(fields_, [&](const auto& f) { return f->fieldName_.compare(fieldName, Qt::CaseInsensitive) == 0; });
    return found == fields_.end() ? nullptr : found->get();
}

std::vector<TfwPivotField*> TfwPivotData::FieldsIn(PivotArea area) const
{
    std::vector<TfwPivotField*> fields;
    std::ranges::copy_if(places_[int(area)], std::back_inserter(fields), &TfwPivotField::IsShown);
    return fields;
}

const PivotFieldGroup* TfwPivotData::GroupOf(const TfwPivotField& field) const
{
    for (const PivotFieldGroup& group : groups_)
        if (std::ranges::find(group.fields, &field) != group.fields.end()) return &group;
    return nullptr;
}

// The index counts places after the moved fields are taken out: moving A to 1 in A, B, C leaves B,
// C and gives B, A, C. An index outside the list is brought to its nearer end.
void TfwPivotData::MoveField(TfwPivotField& field, PivotArea area, int index)
{
    const PivotFieldGroup* group = GroupOf(field);
    const std::vector<TfwPivotField*> moved = group ? group->fields : std::vector{&field};
    for (TfwPivotField* member : moved) {
        std::erase(places_[int(member->area_)], member);
        member->area_ = area;
    }
    // A place between two fields of another group slides behind that group: in Y, Q, M, X, with
    // the first three grouped, index 1 becomes 3.
    auto& places = places_[int(area)];
    // Fields of one group stay side by side.
    auto at = places.begin() + std::clamp(index, 0, int(places.size()));
    while (at != places.begin() && at != places.end() && GroupOf(**at) && GroupOf(**at) == GroupOf(**(at - 1))) ++at;
    places.insert(at, moved.begin(), moved.end());
    Refresh();
}

// A field belongs to one group at most: null entries and fields already taken are skipped, so the
// first group that names a field keeps it. A group left empty stays in the list, which keeps the
// numbers of the groups after it.
void TfwPivotData::SetGroups(std::vector<PivotFieldGroup> groups)
{
    groups_.clear();
    std::vector<const TfwPivotField*> taken;
    for (PivotFieldGroup& group : groups) {
        std::vector<TfwPivotField*> fields;
        for (TfwPivotField* field : group.fields) {
            if (!field || std::ranges::find(taken, field) != taken.end()) continue;
            taken.push_back(field);
            fields.push_back(field);
        }
        group.fields = std::move(fields);
        groups_.push_back(std::move(group));
    }
    // Moving the first field to its own place pulls the rest of its group in behind it, even from
    // other areas. With A and C grouped, A, B, C becomes A, C, B.
    for (const PivotFieldGroup& group : groups_)
        if (!group.fields.empty()) MoveField(*group.fields.front(), group.fields.front()->Area(), group.fields.front()->AreaIndex());
    Refresh();
}

QString PivotGroupsToText(const TfwPivotData& data)
{
    QJsonArray groups;
    for (const PivotFieldGroup& group : data.Groups()) {
        QJsonArray fields;
        for (const TfwPivotField* field : group.fields) fields.push_back(field->FieldName());
        groups.push_back(QJsonObject{{"caption", group.caption}, {"visible", group.visible}, {"fields", fields}});
    }
    return QString::fromUtf8(QJsonDocument(groups).toJson(QJsonDocument::Compact));
}

// FindField gives null for a name that no field has, and SetGroups drops it. A group stored
// without "visible" counts as visible.
void PivotGroupsFromText(TfwPivotData& data, const QString& text)
{
    std::vector<PivotFieldGroup> groups;
    for (const QJsonValue& stored : QJsonDocument::fromJson(text.toUtf8()).array()) {
        PivotFieldGroup& group = groups.emplace_back(PivotFieldGroup{stored["caption"].toString(), stored["visible"].toBool(true)});
        for (const QJsonValue& field : stored["fields"].toArray()) group.fields.push_back(data.FindField(field.toString()));
    }
    data.SetGroups(std::move(groups));
}
