// Changes the name, query and looks of an overview.
#pragma once
#include <QString>

bool EditOverview(const QString& id); // saved at once; false: given up
