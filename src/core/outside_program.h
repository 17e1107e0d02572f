// Programs of others that the system starts and waits for.
#pragma once
#include <QStringList>
#include <optional>

// The program and its arguments are taken apart: no shell reads them. Windows are painted meanwhile, nothing else happens in them.
// Answers the exit code; none when the program couldn't be started or crashed.
std::optional<int> RunOutsideProgram(const QString& program, const QStringList& arguments);
