// Which settings of views and columns users keep.
#pragma once
#include <QStringList>

class TfwGridView;

QStringList StoredViewSettings(const TfwGridView& view);
QStringList StoredColumnSettings(bool ownEditor); // without one its format comes from the item repository
QStringList StoredTreeSettings();
QStringList StoredTreeColumnSettings(bool ownEditor);
QStringList StoredSeriesSettings(); // of charts
QStringList StoredPivotSettings();
QStringList StoredPivotFieldSettings(); // their places are kept beside them
