// "Historie mzdových údajů": what one employment earned in all its calculated months. Users choose and arrange the columns, which is
// remembered on their machine.
#pragma once
#include <QString>

void ShowUVPHistorie(int kdaId, const QString& description = {}); // stands behind the window's caption; nothing is shown without a key
