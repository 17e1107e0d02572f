// A document packed for those who hand it over themselves.
#pragma once
#include <QString>

bool ZabalitDoZip(const QString& file, const QString& zip); // false: there is no whole archive, and the file is as it was
