// Files for programs that the user has beside this one.
#pragma once
#include <QString>

// Where to save something called so; the ending is added to a name without one. Empty: he gave it up.
QString AskTargetFile(const QString& title, const QString& ending, const QString& filter = {});
// In the program that the desktop has for such files. Without one the user may save it elsewhere.
void OpenFileOutside(const QString& file, const QString& title, const QString& filter = {});
