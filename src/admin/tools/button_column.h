// A button in each row of a list that isn't edited.
#pragma once
#include "controls/grid_view.h"

// `click` acts on the row that has the focus. Rows for which `has` answers false have no button.
void AddButtonColumn(TfwGridView& view, const QString& caption, std::function<bool(int record)> has, std::function<void()> click);
