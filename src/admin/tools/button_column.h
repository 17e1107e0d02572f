// Buttons in the rows of lists.
#pragma once
#include "controls/grid_view.h"

void DrawRowButton(QPainter& painter, const QRect& cell, const QString& caption);

// In a list that isn't edited. `click` acts on the row that has the focus. Rows for which `has` answers false have no button.
void AddButtonColumn(TfwGridView& view, const QString& caption, std::function<bool(int record)> has, std::function<void()> click);
