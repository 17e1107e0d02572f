// The list behind a lookup editor or column, and small things that forms do to any control.
#pragma once
#include "controls/lookup_edit.h"

// Of an editor, a grid column, or the focused column of a grid's view; nullptr: it looks nothing up.
DataSet* GetLookupDataSet(QObject* control);
Field* GetLookupKeyField(QObject* control); // of that list

// "60;200": one width for each column of the list; a missing or bad one keeps the column's. The list opens as wide as all together.
void SetLookupColumnWidths(LookupProperties& properties, const QString& widths);

void SetControlReadOnly(QObject* control, bool readOnly); // beside what data and rights say
