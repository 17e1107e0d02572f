// Taking over the rows that a descendant loads.
#include "data/data_set_private.h"
#include <algorithm>
#include <array>

namespace {

// How a field of the type keeps its values.
Variant::Type StoredType(FieldType type)
{
    static const auto types = [] { // asked for every value that is loaded
        std::array<Variant::Type, size_t(FieldType::FormattedBcd) + 1> types;
        for (size_t i = 0; i < types.size(); ++i) {
            const auto t = FieldType(i);
            types[i] = IsTextType(t)      ? Variant::Type::Text
                : IsIntegerType(t)        ? Variant::Type::Integer
                : IsNumberType(t)         ? Variant::Type::Double
                : IsDateType(t)           ? Variant::Type::DateTime
                : t == FieldType::Boolean ? Variant::Type::Boolean
                                          : Variant::Type::Null;
        }
        return types;
    }();
    return size_t(type) < types.size() ? types[size_t(type)] : Variant::Type::Null;
}

}

// Values of another kind than the column's would sort and compare otherwise than the rest.
DataSet::Row DataSet::Private::Normal(Row row) const
{
    row.resize(q.fieldDefs_.size());
    for (size_t i = 0; i < row.size(); ++i) {
        if (row[i].IsNull()) continue;
        Variant::Type type = StoredType(q.fieldDefs_[i].type);
        if (type == Variant::Type::Null || row[i].GetType() == type) continue;
        try {
            row[i] = ConvertTo(q.fieldDefs_[i].type, row[i]);
        } catch (const Error&) { // what came from outside is shown as it is
        }
    }
    return row;
}

void DataSet::Private::Load(Records& into)
{
    struct Guard {
        Records*& target;
        ~Guard() { target = nullptr; }
    } guard{loading};
    loading = &into;
    if (!prepared) return q.LoadRows();
    q.ReserveRows(int(prepared->size()));
    for (Row& row : *prepared) q.AddRow(std::move(row));
}

// Records with a known key take the slot that they had, so that bookmarks go on naming them.
void DataSet::Private::Adopt(Records fresh, bool sameColumns)
{
    Search key;
    if (sameColumns) key.fields = KeyNumbers();
    if (key.fields.empty()) {
        fresh.first = records.first + Bookmark(records.rows.size());
        records = std::move(fresh);
        ++opening;
    } else {
        KeyIndex old;
        old.Reserve(records.all.size());
        for (int slot : records.all) old.Add(slot, HashOf(key, records.rows[size_t(slot)]));
        std::vector<Row> rows(records.rows.size());
        for (int& number : fresh.all) {
            Row& row = fresh.rows[size_t(number)];
            int slot = -1;
            old.Find(HashOf(key, row), [&](int candidate) {
                const Row& before = records.rows[size_t(candidate)];
                bool same = rows[size_t(candidate)].empty();
                for (int field : key.fields) {
                    size_t column = size_t(q.fields_[size_t(field)]->column_);
                    same = same && Variant::Compare(before[column], row[column]) == 0;
                }
                if (same) slot = candidate;
                return !same;
            });
            if (slot < 0) {
                slot = int(rows.size());
                rows.emplace_back();
            }
            rows[size_t(slot)] = std::move(row);
            number = slot;
        }
        records.rows = std::move(rows);
        records.all = std::move(fresh.all);
        records.ascending = std::is_sorted(records.all.begin(), records.all.end());
    }
    visible = records.all;
    current = visible.empty() ? -1 : 0;
    placesValid = false;
    pending = 0;
    searches.clear();
    calculated.clear();
    changed.clear();
    ++version;
}

void DataSet::ReloadRows()
{
    std::vector<FieldDef> defs = fieldDefs_;
    Private::Records fresh;
    bool same = true;
    try {
        d->Load(fresh);
        same = std::equal(defs.begin(), defs.end(), fieldDefs_.begin(), fieldDefs_.end(),
            [](const FieldDef& a, const FieldDef& b) { return a.name == b.name && a.type == b.type; });
        if (!same) {
            if (d->automatic) d->DropFields(d->dropped);
            d->BindFields();
        }
    } catch (...) {
        fieldDefs_ = std::move(defs);
        if (!same) {
            if (!d->dropped.empty()) fields_ = std::move(d->dropped);
            d->BindFields();
        }
        throw;
    }
    d->Adopt(std::move(fresh), same);
    d->otherFields = !same;
}

void DataSet::SetFieldDefs(std::vector<FieldDef> defs)
{
    // Joined tables may bring a name twice, computed columns none.
    for (size_t i = 0; i < defs.size(); ++i) {
        if (defs[i].name.isEmpty()) defs[i].name = QStringLiteral("Field%1").arg(i + 1);
        auto taken = [&](const QString& name) {
            return std::any_of(defs.begin(), defs.begin() + std::ptrdiff_t(i),
                [&](const FieldDef& other) { return other.name.compare(name, Qt::CaseInsensitive) == 0; });
        };
        QString name = defs[i].name;
        for (int number = 1; taken(defs[i].name); ++number) defs[i].name = QStringLiteral("%1_%2").arg(name).arg(number);
    }
    fieldDefs_ = std::move(defs);
}

Bookmark DataSet::AddRow(Row row)
{
    Private::Records& records = d->loading ? *d->loading : d->records;
    int slot = int(records.rows.size());
    records.rows.push_back(d->Normal(std::move(row)));
    records.all.push_back(slot);
    if (!d->loading) {
        d->Enter(slot, records.rows.back());
        ++d->pending;
        ++d->version;
    }
    return records.first + slot;
}

void DataSet::ReserveRows(int count)
{
    Private::Records& records = d->loading ? *d->loading : d->records;
    records.rows.reserve(records.rows.size() + size_t(count));
    records.all.reserve(records.all.size() + size_t(count));
}

std::vector<DataSet::Row> DataSet::TakeRows()
{
    if (d->edit.slot >= 0) d->GiveUp();
    std::vector<Row> rows;
    rows.reserve(d->records.all.size());
    for (int slot : d->records.all) rows.push_back(std::move(d->records.rows[size_t(slot)]));
    d->Adopt({}, false);
    d->bof = d->eof = true;
    return rows;
}

void DataSet::ReplaceRow(Row row)
{
    d->Settle();
    int slot = d->CurrentSlot();
    if (slot < 0 || d->Editing(slot)) throw Error(QStringLiteral("There is no record to replace"));
    Row& stored = d->records.rows[size_t(slot)];
    d->Leave(slot, stored);
    stored = d->Normal(std::move(row));
    d->Enter(slot, stored);
    d->Recalculate(slot);
    ++d->version;
    Notify({DataChange::Record});
}
