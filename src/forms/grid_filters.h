// What narrows the rows of a grid down by the values of a column.
#pragma once
#include "core/ds.h"

class QMenu;
class TfwGridColumn;
class TfwGridView;

void AddColumnFilters(TfwGridView& view, QMenu& menu, TfwGridColumn* column); // to its popup menu
// These work after the present event.
void CancelColumnFilters(TfwGridView& view);
void CancelColumnFilter(TfwGridView& view, int index);

// For lists that come in parts: a search in vain among the first rows becomes a filter when the user agrees, since the database is quicker.
void SearchInDatabase(TfwGridView& view);

// A condition on a column of a table that lives in memory.
class TfwMemDSFilter {
public:
    // `typed` counts for MatchLoaded and NotMatchLoaded; the others take the value of the current record. Throws Error with a text for
    // the user.
    TfwMemDSFilter(FilterKind kind, TfwGridColumn& column, const QString& typed = {});
    const QString& Notice() const { return notice_; } // what the user has to know of it
    bool operator()(const DataSet& record) const { return !record.FindField(field_) || accepts_(record); } // it may have others now

private:
    QString field_;
    std::function<bool(const DataSet&)> accepts_;
    QString notice_;
};
