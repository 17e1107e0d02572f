// The texts of the dialogs that arrange grids and pivot tables. Their tables name settings and choices in English.
#pragma once
#include <QString>

QString SettingText(const QString& english); // in the program's language; what isn't known stays as it is
