// The small pictures that editors draw themselves; sharp at every size.
#pragma once
#include <QIcon>
QIcon CalendarGlyph();
QIcon CalculatorGlyph();
QIcon PictureGlyph();
QIcon TextGlyph();
