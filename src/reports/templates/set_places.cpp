/*
 * Links the sets of a report to their masters and finds field values in their current records. A
 * detail set's records depend on its master's current one, so CurrentOf and RecordsOf call each
 * other up the chain of masters. Whoever fills a template moves the current record through Find.
 */
#include "reports/templates/set_places.h"
#include <numeric>

SetPlaces::SetPlaces(const std::vector<ReportSet>& sets)
{
    for (const ReportSet& set : sets) places_.push_back({.set = set});
    // Only once all places are added: a growing vector would move them, and a master may come
    // later in the list.
    for (Place& place : places_)
        if (!place.set.master.isEmpty()) place.master = Find(place.set.master);
    for (const Place& place : places_) {
        size_t above = 0;
        // Among n sets at most n - 1 can stand above one. Two that name each other reach 2 and
        // throw, which also keeps CurrentOf from recursing forever.
        for (const Place* master = place.master; master; master = master->master)
            if (++above >= places_.size()) throw Error(QStringLiteral("Datasety jsou si navzájem nadřízené: %1").arg(place.set.name));
    }
}

SetPlaces::Place* SetPlaces::Find(const QString& name)
{
    for (Place& place : places_)
        for (const QString& known : {name, "dst" + name})
            if (place.set.name.compare(known, Qt::CaseInsensitive) == 0) return &place;
    return nullptr;
}

std::vector<int> SetPlaces::RecordsOf(Place& place)
{
    if (place.master) {
        const int master = CurrentOf(*place.master);
        return master < 0 ? std::vector<int>() : place.details.Find(place.set, place.master->set, master);
    }
    std::vector<int> all(size_t(place.set.data->RecordCount()));
    std::iota(all.begin(), all.end(), 0);
    return all;
}

int SetPlaces::CurrentOf(Place& place)
{
    if (place.current >= 0) return place.current;
    if (!place.master) return place.set.data->RecordCount() > 0 ? 0 : -1;
    const std::vector<int> records = RecordsOf(place);
    return records.empty() ? -1 : records.front();
}

std::optional<SetPlaces::Cell> SetPlaces::FindCell(const QString& name)
{
    for (auto place = places_.rbegin(); place != places_.rend(); ++place) {
        const QString& set = place->set.name;
        const Field* field = place->set.data->FindField(name);
        // "OrdersTotal" finds the field "Total" of the set "Orders".
        if (!field && name.startsWith(set, Qt::CaseInsensitive)) field = place->set.data->FindField(name.mid(set.size()));
        const int record = field ? CurrentOf(*place) : -1;
        if (record >= 0) return Cell{field, place->set.data->ValueAt(record, field->Index())};
    }
    return {};
}
