// Changes the name, query and looks of an overview.
#pragma once
#include <QString>

class IfwParamProvider;

bool EditOverview(const QString& id, IfwParamProvider& macros); // saved at once; false: given up
