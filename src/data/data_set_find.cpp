// Finding records by the values of some fields.
#include "data/data_set_private.h"
#include "text/czech_order.h"
#include <algorithm>

namespace {

// Searching record by record is worth it until it has cost this many times the making of an index.
constexpr size_t kPatience = 4;
constexpr size_t kSmall = 64;

std::u16string_view Letters(const QString& text) { return {reinterpret_cast<const char16_t*>(text.utf16()), size_t(text.size())}; }

bool IsSameKey(const Variant& value, const Variant& wanted, int options)
{
    if (value.IsNull() || wanted.IsNull()) return value.IsNull() == wanted.IsNull();
    if (options & LocatePartialKey) {
        QString text = value.ToText(), start = wanted.ToText();
        return options & LocateCaseInsensitive ? text::StartsWith(Letters(text), Letters(start)) : text.startsWith(start);
    }
    bool exact = value.GetType() == Variant::Type::Text && !(options & LocateCaseInsensitive);
    return exact ? value.ToText() == wanted.ToText() : Variant::Compare(value, wanted) == 0;
}

}

DataSet::Private::Search& DataSet::Private::SearchFor(const QString& names)
{
    for (Search& search : searches)
        if (search.names == names) return search;
    Search search;
    search.names = names;
    search.fields = Resolve(names);
    if (search.fields.empty()) throw Error(QStringLiteral("Incorrect arguments number"));
    searches.push_back(std::move(search));
    return searches.back();
}

bool DataSet::Private::Indexed(Search& search)
{
    if (search.index) return true;
    if (records.all.size() < kSmall || search.effort < kPatience * records.all.size()) return false;
    for (int number : search.fields) {
        const Field& field = *q.fields_[size_t(number)];
        bool comparable =
            IsTextType(field.type_) || IsNumberType(field.type_) || IsDateType(field.type_) || field.type_ == FieldType::Boolean;
        if (field.kind_ != FieldKind::Data || !comparable) return false;
    }
    search.index = std::make_unique<KeyIndex>();
    search.index->Reserve(records.all.size());
    for (int slot : records.all) search.index->Add(slot, HashOf(search, Stored(slot)));
    return true;
}

size_t DataSet::Private::HashOf(const Search& search, const Row& row) const
{
    size_t hash = 0;
    for (int field : search.fields) hash = KeyHash(row[size_t(q.fields_[size_t(field)]->column_)], hash);
    return hash;
}

// False when one of the values can't stand in its field.
bool DataSet::Private::HashOf(const Search& search, const std::vector<Variant>& values, size_t& hash) const
{
    hash = 0;
    try {
        for (size_t i = 0; i < values.size(); ++i) hash = KeyHash(ConvertTo(q.fields_[size_t(search.fields[i])]->type_, values[i]), hash);
    } catch (const Error&) {
        return false;
    }
    return true;
}

bool DataSet::Private::Matches(const Search& search, int slot, const std::vector<Variant>& values, int options)
{
    for (size_t i = 0; i < values.size(); ++i) {
        const Field& field = *q.fields_[size_t(search.fields[i])];
        const Variant& value = field.kind_ == FieldKind::Data ? Stored(slot)[size_t(field.column_)] : ValueOf(slot, field.index_);
        if (!IsSameKey(value, values[i], options)) return false;
    }
    return true;
}

void DataSet::Private::Enter(int slot, const Row& row)
{
    for (Search& search : searches)
        if (search.index) search.index->Add(slot, HashOf(search, row));
}

void DataSet::Private::Leave(int slot, const Row& row)
{
    for (Search& search : searches)
        if (search.index) search.index->Remove(slot, HashOf(search, row));
}

int DataSet::Private::Find(const QString& names, const std::vector<Variant>& values, int options)
{
    Settle();
    Search& search = SearchFor(names);
    if (search.fields.size() != values.size()) throw Error(QStringLiteral("Incorrect arguments number"));
    int best = -1;
    if (!(options & LocatePartialKey) && Indexed(search)) {
        size_t hash = 0;
        if (!HashOf(search, values, hash)) return best;
        search.index->Find(hash, [&](int slot) {
            int place = Place(slot);
            if (place >= 0 && (best < 0 || place < best) && Matches(search, slot, values, options)) best = place;
            return true;
        });
        return best;
    }
    for (int place = 0; place < Size() && best < 0; ++place) {
        int slot = visible[size_t(place)];
        if (!(edit.isNew && Editing(slot)) && Matches(search, slot, values, options)) best = place;
    }
    search.effort += size_t(best < 0 ? Size() : best);
    return best;
}

bool DataSet::Locate(const QString& fields, const std::vector<Variant>& values, int options)
{
    if (!LeaveRecord()) return false;
    int place = d->Find(fields, values, options);
    return place >= 0 && GoTo(place);
}

std::vector<Variant> DataSet::Lookup(const QString& keyFields, const std::vector<Variant>& values, const QString& resultFields)
{
    std::vector<Variant> results;
    if (!Active()) return results;
    int place = d->Find(keyFields, values, LocateCaseInsensitive);
    if (place < 0) return results;
    int slot = d->visible[size_t(place)];
    for (int number : d->Resolve(resultFields)) {
        const Field& field = *fields_[size_t(number)];
        results.push_back(field.kind_ == FieldKind::Data ? d->Stored(slot)[size_t(field.column_)] : d->ValueOf(slot, number));
    }
    return results;
}

Variant DataSet::LookupValue(const QString& keyFields, const std::vector<Variant>& values, const QString& resultField)
{
    std::vector<Variant> results = Lookup(keyFields, values, resultField);
    return results.empty() ? Variant() : results.front();
}
