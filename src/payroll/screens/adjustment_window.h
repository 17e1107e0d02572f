// Corrections of stored data that wait in this database, with a window for those that take long.
#pragma once

class QString;

void RunPendingAdjustments();
void RequestAdjustment(const QString& name); // for the month closed last; pending from now on, and run with the others
