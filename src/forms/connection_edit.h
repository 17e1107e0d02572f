// The text, login and password of a stored connection to an outside database (_Connections).
#pragma once
#include <QString>

class DataSet;

bool EditConnectionRecord(DataSet& row); // of the current record, which then waits to be saved; false: cancelled
bool EditConnectionByID(const QString& connection); // saved at once; false: cancelled, or refused
