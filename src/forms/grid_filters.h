#pragma once
class QMenu;
class TfwGridColumn;
class TfwGridView;

// Adds to the popup menu of a grid what narrows its rows down by the values of a column, and the users' own entries.
void AddColumnFilters(TfwGridView& view, QMenu& menu, TfwGridColumn* column);
void CancelColumnFilters(TfwGridView& view);
void CancelColumnFilter(TfwGridView& view, int index); // after the present event
