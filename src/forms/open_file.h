// Files for programs that the user has beside this one.
#pragma once
#include <QStringList>
#include <functional>

// Where to save something called so. Empty: he gave it up.
QString AskTargetFile(const QString& title, const QString& ending, const QString& filter = {});
// "file.ending". Empty: there is such a file, and the user keeps it; he was only asked about the name that he typed.
QString AddEnding(const QString& file, const QString& ending);
// In the program that the desktop has for such files. Without one the user may save it elsewhere.
void OpenFileOutside(const QString& file, const QString& title, const QString& filter = {});

// Starts a program that ends at once, or with the window that it opens. `failed` hears the exit code, -1 if it couldn't be started; what
// it answers after a while is its own affair.
void StartOutside(const QString& program, const QStringList& arguments, std::function<void(int)> failed);
