// Takes a company from its file to the firm's own server.
#pragma once
#include "data/upgrade.h"

// Everything that the file holds goes into an empty database, in one transaction. What an interrupted move has left there, the next one
// completes; until then nobody can work in it. Throws Error, also when rows or payslips differ in the end. The server's code page lacks
// some letters: answers which texts got others, a line for each.
QStringList MoveToServer(Database& file, const QString& scripts, const DatabaseOpening& open);
