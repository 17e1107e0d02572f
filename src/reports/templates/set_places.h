// Where the sets of a report stand while a template is filled.
#pragma once
#include "reports/engine/report_set.h"
#include <optional>

class SetPlaces {
public:
    explicit SetPlaces(const std::vector<ReportSet>& sets); // throws Error for sets that are masters of each other
    SetPlaces(const SetPlaces&) = delete;

    struct Place {
        const ReportSet& set;
        Place* master = nullptr;
        int current = -1; // the record that is printed now; before any is, its first one counts
        DetailRecords details = {};
    };
    Place* Find(const QString& name); // also "dst" + name; nullptr: none
    static std::vector<int> RecordsOf(Place& place); // those that belong to the master's current record

    struct Cell {
        const Field* field;
        Variant value;
        QString Text() const { return field->TextOf(value, true); }
    };
    // Of a set's current record. The field's name may follow that of its set; of several the last set's counts, sets without rows don't.
    std::optional<Cell> FindCell(const QString& name);

private:
    static int CurrentOf(Place& place); // -1 without records
    std::vector<Place> places_;
};
